import { ContractDTO, type ContractRecurrenceDTO } from '../../../core/records/organisation.ts';
import type { Data } from '../../../kit/data.ts';
import type { RecordScreen } from '../../../shared/record-screen/record-screen.ts';

/** A contract with its lists, as the server tells them. */
export interface Contract extends Data {
  ContractDTO: ContractDTO;
  ContractRecurrenceList: ContractRecurrenceDTO[];
  RelatedContractList: Data[];
  ContractBookList: Data[];
  /** The backups of its books. */
  ReportData: Data[];
}

export const newContract = (ContractDTO: ContractDTO): Contract => ({
  ContractDTO,
  ContractRecurrenceList: [],
  RelatedContractList: [],
  ContractBookList: [],
  ReportData: [],
});

export type ContractScreen = RecordScreen<Contract>;

/** Charges and the inner side of a contract are for administrators. */
export const isInner = ({ app }: Pick<ContractScreen, 'app'>): boolean => app.isAdmin();
export const isStaff = ({ app }: Pick<ContractScreen, 'app'>): boolean => !app.IsAccountLogin;
