import type { Data } from '../../kit/data.ts';
import type { DocumentType } from '../constants/vocabulary.ts';
import { AADTO, ADDTO } from './masters.ts';
import { type Day, off } from './presets.ts';

/** A company. */
export type CMDTO = Data;
export const CMDTO = (): CMDTO =>
  off(`
    IsFixed IsInactive ImportDataFromOtherCompany ImportCustomers ImportVendors ImportGeneralLedger
  `);

/** The details of a company at one location (a location-company). */
export interface LCMDTO extends Data {
  LocationID?: number;
  CompanyID?: number;
  LocationCompanyID?: number;
}
export const LCMDTO = (): LCMDTO => ({ IsInactive: false });

/** A location. */
export type LMDTO = Data;
export const LMDTO = (): LMDTO =>
  off(`
    IsFixed IsInactive IsHeadOffice MaintainSessions CanSync EnableSubLocations IsFranchise ImportProducts
    ImportFromOtherLocation
  `);

/** A warehouse. */
export type WarehouseDTO = Data;
export const WarehouseDTO = (): WarehouseDTO => off('IsFixed IsInactive IsSection IsDamageWarehouse SetAsDefault');

/** A division. */
export type DivDTO = Data;
export const DivDTO = (): DivDTO => ({ IsFixed: false, IsInactive: false });

/** A role. */
export type RMDTO = Data;
export const RMDTO = (): RMDTO => ({ IsFixed: false });

/** A user (also a sales person, who is a user with IsSalesPerson true). */
export interface UserDTO extends Data {
  UserName?: string;
  AliasName?: string;
  PrintName?: string;
  RoleID?: number;
  MobileNo?: string;
  EMail?: string;
  Password?: string;
  RePassword?: string;
  DefaultCompanyID?: number;
  DefaultLocationID?: number;
  DefaultScreenID?: number;
  EmailAccount?: string;
  EmailPassword?: string;
  FromName?: string;
  ReplyTo?: string;
  CCEmailIDs?: string;
  BCCEmailIDs?: string;
  PortNo?: number;
  EmailSignature?: string;
  DefaultEmailBody?: string;
  UserID?: number;
  UserCompanies?: string;
  UserLocations?: string;
  UserDivisions?: string;
}
export const UserDTO = (): UserDTO =>
  off(`
    IsSuperUser IsAuditor IsCashier IsInactive IsFixed AuthenticationRequired SSLRequired CanSync CanAccessOnMobile
    DisableNotification IsSalesPerson IsNotOnPayroll IsOfflineUser
  `);

/** The address of a user or sales person. */
export interface UADTO extends Data {
  DoorNo?: string;
  Street?: string;
  Address1?: string;
  Address2?: string;
  Area?: string;
  City?: string;
  PostalCode?: string;
}
export const UADTO = (): UADTO => ({});

/** The company setup switches. */
export type CSDTO = Data;
export const CSDTO = (): CSDTO =>
  off(`
    TimeIn12Hours EnableMultipleTrading EnableTerminals EnableDivisions EnableExcise EnableTDS EnableServiceTax
    EnableCostCenter EnableMultipleUnit DisableBillwise DisableInventory EnableDayClosing StartFromOne DC
    EnableApproval EnableIGST EnableTax1 EnableTax2 EnableTax3 EnableGST0 EnableGST3 EnableGST5 EnableGST12
    EnableGST18 EnableGST28
  `);

/** A barcode label layout. */
export type BCMDTO = Data;
export const BCMDTO = (): BCMDTO =>
  off('Continue SkipLine SkipOne PrintBarcodeUsingBarcodePrinter LaserPrinter SetAsDefault IsInactive');

/** A barcode generator. */
export type BCGDTO = Data;
export const BCGDTO = (): BCGDTO => ({ IsFixed: false, IsInactive: false });

/** An SMS gateway. */
export type SMSDTO = Data;
export const SMSDTO = (): SMSDTO => ({ IsDefault: false });

/** The SMS and e-mail template of one screen: when a message is sent and to whom. */
export type CommunicationDTO = Data;
export const CommunicationDTO = (): CommunicationDTO =>
  off(`
    AskConfirmation SendToAdmin SendToEmployee SendToAccount SendToUser SendToSupervisor AttachPDF IsInactive
  `);

/** A customer contract with its billing address and account details. */
export interface ContractDTO extends Data {
  /** Which of its recurring charges are listed. */
  ReportType: 'Pending' | 'Cleared' | 'All';
  AddressDTO: AADTO;
  DetailDTO: ADDTO;
}
export const ContractDTO = (): ContractDTO => ({
  IsInActive: false,
  Disabled: false,
  ReportType: 'Pending',
  AddressDTO: AADTO(),
  DetailDTO: ADDTO(),
  CloudDoNotSendFailureAlerts: false,
  CloudDisableBackup: false,
  CloudDisableRestore: false,
});

/** One recurring charge of a contract. */
export type ContractRecurrenceDTO = Data;
export const ContractRecurrenceDTO = (): ContractRecurrenceDTO => off('Cleared HideReminder Changed');

/** A project. */
export type ProjectDTO = Data;
export const ProjectDTO = (): ProjectDTO => off('IsInActive SetAsDefault IsPrivate');

/** A project task. */
export interface PTDTO extends Data {
  TaskID?: number;
  TaskName?: string;
  ProjectID?: number;
  TaskCategoryID?: number;
  PriorityID?: number;
  StatusID?: number;
  AccountID?: number;
  ContractID?: number;
  ContractDetails?: string;
  AssignedToUserID?: number;
  CreatedByUserID?: number;
  CreatedDateTime?: Day;
  DueDateTime?: Day;
  FollowUpDateTime?: Day;
  Points?: number;
  BusinessValue?: number;
  Description?: string;
  Notes?: string;
  TaskContact?: string;
  TaskEmailID?: number;
  TaskMobileNo?: string;
}
export const PTDTO = (): PTDTO => ({});

/** One response recorded on a task. */
export interface TaskResponseDTO extends Data {
  Response?: string;
  RespondedByUserID?: number;
  ResponseDateTime?: Day;
}
export const TaskResponseDTO = (): TaskResponseDTO => ({ ResponseID: 0, IsPrivate: false });

/** A news item shown to users. */
export interface NewsDTO extends Data {
  NewsDate?: Day;
  NewsType?: 'Alert' | 'Info' | 'URL' | 'Release Notes';
  NewsExpiryDate?: Day;
  NewsTitle?: string;
  NewsURL?: string;
  NewsDescription?: string;
  NewsID?: number;
}
export const NewsDTO = (): NewsDTO => ({});

/** A frequently asked question. */
export interface FAQDTO extends Data {
  ProductID?: number;
  SubCategoryID?: number;
  Subject?: string;
  Description?: string;
}
export const FAQDTO = (): FAQDTO => ({ IsInternal: false });

/** A document or picture uploaded for a record. */
export interface DocDTO extends Data {
  DocumentType?: DocumentType;
  IDFieldValue?: string;
  Remarks?: string;
}
export const DocDTO = (): DocDTO => ({ IsPrimary: false });

/** One day of a user's appointment schedule. */
export interface UserScheduleDayDTO extends Data {
  SDate?: Day;
}
export const UserScheduleDayDTO = (): UserScheduleDayDTO => ({ UserScheduleList: [] });
