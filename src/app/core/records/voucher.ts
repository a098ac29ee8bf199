import type { Data } from '../../kit/data.ts';
import type { BillType, GSTStatType } from '../constants/vocabulary.ts';
import type { PartyKind } from '../gst-taxes.ts';
import { AMDTO } from './masters.ts';
import { type Day, off } from './presets.ts';

/*
 * The records of a voucher name each field that they have, so that the compiler finds a misspelled one on both sides.
 */

/** The transaction header of one voucher. */
export interface TDTO extends Partial<ReturnType<typeof headerFlags>> {
  VouID?: number;
  VouNo?: number;
  /** The whole number as the server displays it, such as "26-27/00101". */
  QueryVouNo?: string | number;
  /** The person chose the number. Otherwise the save gives the next free one. */
  IsVouNoTyped?: boolean;
  /** The same through every try to save this voucher. */
  SaveKey?: string;
  VouDate?: Day;
  VoucherTypeID?: number;
  LocationCompanyID?: number;
  AccountID?: number;
  ContraID?: number;
  ContraAccountName?: string;
  Amount?: number;
  Discount?: number;
  CurrencyID?: number;
  ForexRate?: number;
  /** The currency that the party brought. */
  PartyCurrencyID?: number;
  /** What the party brought, so that it gives way to what the next one brings. */
  PartyTerms?: Partial<TDTO>;
  DocNo?: string;
  Remarks?: string;
  BankName?: string;
  ChequeNo?: string;
  /** What a cheque was worth that came back. */
  ChequeAmount?: number;
  SalesPersonUserID?: number;
  ProductBrandID?: number;
  /** 0 while none is chosen. */
  GSTStatType?: GSTStatType | 0;
  /** A journal about an import paid for the goods, too. New ones pay the tax alone. */
  PaysGoods?: boolean;
  ReferenceVouID?: number;
  /** By which mode the cheque had paid a bill that an entry takes back; of an advance, how it was paid. */
  ModeOfPaymentID?: number;
  CancelledReasonID?: number;
  CancelledRemarks?: string;
  /** For which period a journal of the program enters depreciation. */
  DepreciationFrom?: string;
  DepreciationTo?: string;
  /** How much of what a year end enters for the stock its goods are worth more from then on, or less. */
  BorneByGoods?: number;
}
export const TDTO = (): TDTO => headerFlags();
const headerFlags = () =>
  off(`
    IsTransferEntry Flag IsApproved IsCancelled IsAudited IsDraft OnHold IsMonitor IsInUse IsChequeReturn
    IsCashEntry IsRounded
  `);

/** The bill master of one voucher. */
export interface BMDTO {
  VouID?: number;
  /** "" while it is still to be chosen. */
  BillType?: BillType | '';
  TaxCodeID?: number;
  TaxHead?: string;
  InvoiceDate?: Day;
  CDRate?: number;
  SPDRate?: number;
  Round?: number;
  Expenses?: number;
  Advance?: number;
  BillingAddressID?: number;
  ShippingAddressID?: number;
  LocationTransferID?: number;
  AmountReceived?: number;
  AmountRefund?: number;
  /** Goods came back for others: nothing was paid out for them. The server writes it. */
  IsExchanged?: boolean;
  /** What the party brought, so that it gives way to what the next one brings. */
  PartyTerms?: Partial<BMDTO>;
}
export const BMDTO = (): BMDTO => ({});

/** The bill master details of one voucher. */
export interface BMDDTO extends Partial<ReturnType<typeof detailFlags>> {
  VouID?: number;
  LRNo?: string;
  LRDate?: Day;
  TransportID?: number;
  TransportGST?: string;
  VehicleNo?: string;
  FreightAmount?: number;
  FreightToPayPaid?: string;
  Cases?: number;
  DocumentsThrough?: string;
  eWayBillNo?: string;
  /** The customs papers of an export. */
  PortCode?: string;
  ShippingBillNo?: string;
  ShippingBillDate?: Day;
  PONo?: string;
  PODate?: Day;
  DCNo?: string;
  DCDate?: Day;
  DueDate?: Day;
  DueDays?: number;
  Reference?: string;
  Advance?: number;
  AdvanceBalance?: number;
  Taxation?: number;
  PricelistID?: number;
  FromWarehouseID?: number;
  ToWarehouseID?: number;
  ApplicableFrom?: Day;
  ApplicableUpTo?: Day;
  AssignedToUserID?: number;
  /** How a job stands. */
  CurrentStatus?: string;
  /** What the party brought, so that it gives way to what the next one brings. */
  PartyTerms?: Partial<BMDDTO>;
}
export const BMDDTO = (): BMDDTO => ({ LRDate: null, ...detailFlags() });
const detailFlags = () =>
  off(`
    Delivered Despatched Received InstructionsFollowed ReprintRequired LRPrinted NoTax DoNotAffectStock IsTaxInclusive
    TaxOnExpenses AdjustInNextBill IsMultipleJobwork InchWiseBilling IsIGST IsSelfDelivery
  `);

/** One item row of a voucher. */
export interface BDDTO extends Partial<ReturnType<typeof rowFlags>> {
  SNo?: number;
  BillingID?: number;
  /** The id that the row had before an edit began. */
  OldBillingID?: number;
  /** The row of another voucher with which this one goes on. */
  RefBillingID?: number;
  POBillingID?: number;

  ProductID?: number;
  ProductName?: string;
  /** What papers call the goods, where that is another name. */
  PrintName?: string;
  ProductCode?: string;
  HSNCode?: string;
  BatchID?: number;
  BatchName?: string;
  /** The warehouse from which its goods leave unless the row says more: what lies there, and the most in another one. */
  Source?: { WarehouseID: number; pieces: number; elsewhere: number };
  /** Nothing of it lies on a shelf. */
  NoInventory?: boolean;
  SalesPersonUserID?: number;
  /** When a service is booked. */
  DeliveryDateTime?: Day;
  Remarks?: string;
  /** The columns that a business has named by itself. */
  [custom: `Custom${number}`]: string | undefined;

  UnitID?: number;
  /** The units from which the row can choose. */
  Units?: readonly Data[];
  /** How many of the product's first unit one of the row's holds. */
  Conversion?: number;
  Unit?: number;
  RateFor?: number;
  Qty?: number;
  Free?: number;
  ActualQty?: number;
  ApprovedQty?: number;
  Nos?: number;
  GrossWeight?: number;
  NetWeight?: number;

  Rate?: number;
  /** How much of the rate is for the metal alone, where a piece is sold by the gram that also bears charges. */
  MetalRate?: number;
  IsRateTyped?: boolean;
  /** The price list and the currency from which the rate came. */
  PricelistID?: number;
  CurrencyID?: number;
  ForexRate?: number;
  /** By what the MRP was divided from which a list reckons the rate; 0 where it reckons from something else. */
  TaxInMRP?: number;
  Amount?: number;
  BasicAmount?: number;
  /** Which of the three fields of a discount was typed. */
  DiscountBy?: unknown;
  DiscountRate?: number;
  DiscountAmount?: number;
  DiscountPerQty?: number;
  SchemeBy?: unknown;
  SchemeRate?: number;
  SchemeAmount?: number;
  /** What the discounts of the whole bill take off the row. */
  CDRate?: number;
  CDAmount?: number;
  SPDRate?: number;
  SPDAmount?: number;
  /** The row's share of the charges. */
  ExpenseAmount?: number;
  PurchaseExpenses?: number;
  /** What material of a production costs besides its worth, such as its cutting. */
  Expenses?: number;

  GSTRate?: number;
  TaxableAmount?: number;
  TaxAmount?: number;
  Tax1Rate?: number;
  Tax1Amount?: number;
  Tax2Rate?: number;
  Tax2Amount?: number;
  Tax3Rate?: number;
  Tax3Amount?: number;
  /** The cess on its goods, also where the voucher bears none. */
  CessRate?: number;
  IGSTRate?: number;
  IGSTAmount?: number;
  TaxRate?: number;
  AdditionalTaxRate?: number;
  SurchargeRate?: number;
  NetAmount?: number;
  /** The ledger of its sale or purchase. */
  TradingAccountID?: number;

  CostRate?: number;
  /** Whether the cost was typed, and which of mark-up and sales rate. */
  CostBy?: unknown;
  MarkUpBy?: unknown;
  /** What this purchase has changed of the rates at which its goods are sold. */
  NewRates?: { SalesRate?: number; MRP?: number };
  /** What all pieces of the row have cost. */
  CostValue?: number;
  PurchaseRate?: number;
  MarkUp?: number;
  SalesRate?: number;
  MRP?: number;

  /** Where goods come in and go out by one document: the side on which the row stands, and what stands there. */
  InwardOutward?: 'Inward' | 'Outward' | '';
  InwardQty?: number;
  InwardAmount?: number;
  OutwardQty?: number;
  OutwardAmount?: number;
  /** What lay there when somebody counted, what he counted, on which day, and in which warehouse. */
  Stock?: number | string;
  /** How much of it counts had found too much or too little by then. */
  Found?: number;
  CountedQty?: number | string | null;
  CountedOn?: string;
  CountedIn?: number;
  /** The one batch that was counted, if it was not all of the product. */
  CountedBatchID?: number;
  /** How many pieces further rows have of the same goods, and whether an earlier row bears the difference of them all. */
  CountedBeside?: number;
  IsCountedAbove?: boolean;
  /** The list of a production to which the row belongs, and whether the bill of materials brought it. */
  ListName?: string;
  IsFromBill?: boolean;
  /** How many pieces of the same material the rows above use. */
  UsedAbove?: number;
  /** What the made products of the row sell for. */
  SalesValue?: number;
  /** Goods that come back on the bill of others. */
  IsReturn?: boolean;
  /** Which tax was charged for them, where that is known. They take back the same, whatever this bill bears. */
  TaxedAs?: 'IGST' | 'GST' | 'none';
  /**
   * What the foot of their bill had left of one rupee. It lessened no tax, so that comes back whole: they bear tax on so much more than
   * their taxable amount.
   */
  KeptAtFoot?: number;
  TaxedBeside?: number;
  /** What the buyer was on their bill, and where, if that was something else than on this one. */
  SoldKind?: PartyKind;
  SoldState?: string;

  /** The rows of a GST journal hold amounts under a tax. */
  ReferenceDetails?: string;
  GSTClassID?: number;

  /** The amounts in the currency in which they were typed, where the books keep another one. */
  Typed?: Partial<BDDTO>;
}
export const BDDTO = (): BDDTO => rowFlags();
const rowFlags = () =>
  off(`
    MaintainBatchwise IsMarked Flag IsDeleted IsEdited QueryIsInward IsSaved QueryGrossWeightEnabled
    QueryHasMultipleUnit IsOfferProduct QueryIsProductReturnable IsToughened H1 H2 W1 W2 IsUsed EnableBatchPopup
    EnableWarehousePopup ProceedClicked FromContract
  `);

/** A field of an item row, by which columns name it. */
export type ItemField = keyof BDDTO & string;

/** What a seller earns with a voucher: so many per cent of its taxable value, or so much for each piece. */
export interface Commission {
  SalesPersonUserID: number;
  CommissionRate: number;
  ApplyCommissionPerPC: boolean;
}

/** The records of a voucher as books keep them. */
export interface VoucherRecords {
  TDTO: TDTO;
  BMDTO: BMDTO;
  BMDDTO: BMDDTO;
  /** The charges of the whole voucher. */
  ExpensesCombo?: Data[];
  /** How it is paid. */
  BMPList?: Data[];
  /** The bills that it settles. */
  OutstandingList?: Data[];
  /** What its party had been let off for goods that come back by it, by bill and account. */
  LetOffList?: Data[];
  /** What its party is let off with money, by bill. */
  DiscountList?: Data[];
  /** How its rows are divided over warehouses and batches. */
  WIList?: Data[];
  BIList?: Data[];
  LedgerList?: Data[];
  /** What was agreed with its sellers, and which interest its party owes on it. */
  Commissions?: Commission[];
  InterestRate?: number;
}

/** A cheque as lists show it that somebody passes or takes back. */
export interface ListedCheque {
  VouID: number;
  /** The mode by which it has paid a bill over the counter. Others came by a receipt. */
  ModeOfPaymentID?: number;
  SNo: number;
  AccountID: number;
  AccountName: string;
  ContraName: string;
  PDCNo: string;
  PDCDate: string;
  Date: string;
  ChequeNo: string;
  /** Nobody has to type the number of a post-dated cheque. */
  isCheque: boolean;
  BankName: string;
  Amount: number;
  Discount: number;
  Remarks: string;
  UserName: string;
  /** What somebody ticks on the screen. */
  Ticked?: boolean;
  Returned?: boolean;
}

/** One ledger row of a journal, contra or opening-balance voucher. */
export interface LedgerEntryDTO extends Data {
  SNo?: number;
  DrCr?: 'Dr' | 'Cr';
  VouID?: number;
  AccountID?: number;
  Amount?: number;
  AccountDTO: AMDTO;
  Credit: number;
  Debit: number;
}
export const LedgerEntryDTO = (): LedgerEntryDTO => ({
  AccountDTO: AMDTO(),
  Balance: '',
  Credit: 0,
  Debit: 0,
  CurrencyID: 0,
  ForexRate: 0,
  AccountName: '',
  IsBillwiseOn: false,
  IsCostCenterOn: false,
  IsUsed: false,
  GroupID: 0,
});

/** One warehouse split row of an item row (which warehouse takes how much of the row). */
export interface SLDTO extends Data {
  BillingID?: number;
  WarehouseID?: number;
  Qty?: number;
  Free?: number;
}
export const SLDTO = (): SLDTO => ({ ID: 0 });

/** The balance of the voucher's party account. */
export interface AccountBalanceDTO extends Data {
  QueryAccountBalance?: string;
}
export const AccountBalanceDTO = (): AccountBalanceDTO => ({});
