import type { VoucherKind } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { Party, PartyKind, Trade } from '../../../src/app/core/gst-taxes.ts';
import type { VVDTO } from '../../../src/app/core/records/voucher-state.ts';
import type { BDDTO, VoucherRecords } from '../../../src/app/core/records/voucher.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { firstDayOf, later, yearOf } from '../../basics/time.ts';
import type { DefaultLedgers, voucherSettings } from '../../masters/business/settings.ts';

/** The day from which on a voucher counts: what a year begins with is there the day before. */
export const dayOfEntry = ({ kind, VouDate }: Pick<Voucher, 'kind' | 'VouDate'>): string =>
  kind.opening ? later(firstDayOf(yearOf(VouDate)), -1) : VouDate;

/** What a screen says of the voucher on it. A request may leave out any part of that. */
export type ScreenState = Partial<VVDTO>;

/** Both sides of a voucher as GST sees them. */
export interface Sides extends Party {
  /** The state of the business, by its code, and the number under which it charged GST there. */
  HomeState: string;
  OwnGSTNo: string;
  /** They are those of before, and papers name both sides as they did. */
  areKept?: boolean;
}

/** The settings by which a voucher is written, as far as its money follows from them. */
export interface Settings {
  /** Those of its series. */
  series: ReturnType<typeof voucherSettings>;
  /** The charges that can stand at its foot. */
  Expenses: Data[];
  /** Where taxes and roundings go. */
  Ledgers: DefaultLedgers;
  /** Charges go to the ledgers of the goods. */
  ChargesToGoods: boolean;
}

/** A voucher as it is stored: what every report needs as columns, and the client's own records. */
export interface Voucher {
  VouID?: number;
  VoucherTypeID: number;
  kind: VoucherKind;
  CompanyID: number;
  LocationID: number;
  FinYear: number;
  VouDate: string;
  VouNo: number;
  /** The whole number and its frame, where they are more than `VouNo`. See numbers.ts. */
  FullNo?: string;
  Frame?: string;
  AccountID: number;
  ContraID: number;
  SalesPersonUserID: number;
  Amount: number;
  /** Bills of the party are followed one by one. */
  billwise: boolean;
  /** Those of today unless told otherwise. */
  sides?: Sides;
  /** Those of its series, unless told otherwise. */
  settings?: Settings;
  DueDate: string;
  records: VoucherRecords;
  /** Where taxes and roundings go. */
  defaults: DefaultLedgers;
  items: BDDTO[];
  /** The rows of a journal or contra, or the balance with which an account begins. */
  entries: Data[];
  payments: Data[];
  expenses: Data[];
  /** The charges of a purchase go to the ledgers of its goods, not to those of their own. */
  chargesToGoods?: boolean;
  /** Which bills the voucher settles. */
  references: Data[];
  /** What its party had been let off for goods that come back, in the money of the books. Those who are paid get that less. */
  letOff?: Data[];
  /** It takes back another one: the bills that this had settled are open again. */
  reopens?: true;
  /** The program writes it, as part of what the caller does elsewhere: his role need not name its series. */
  byProgram?: true;
  /** When it was entered, if not now. */
  LogTime?: string;
  /** The voucher from which this one was made, and with which it goes. */
  SourceVouID?: number;
  /** How rows are divided over warehouses and batches. */
  splits: Data[];
}

/** A voucher as its table has it. */
export interface VoucherRow {
  VouID: number;
  VoucherTypeID: number;
  VoucherType: string;
  CompanyID: number;
  LocationID: number;
  FinYear: number;
  VouDate: string;
  VouNo: number;
  FullNo: string;
  Frame: string;
  AccountID: number;
  ContraID: number;
  SalesPersonUserID: number;
  Amount: number;
  IsCancelled: number;
  PrintCount: number;
  LogTime: string;
  GSTNo: string;
  PartyKind: PartyKind;
  StateCode: string;
  HomeState: string;
  OwnGSTNo: string;
  GSTTrade: Trade | '';
  /** See masters/parties/paper-heads.ts. */
  BusinessHead: number | null;
  PartyHead: number | null;
  SourceVouID: number | null;
  /** See stock/between-own-numbers.ts; null in all vouchers with others. */
  SentVouID: number | null;
  data: string;
}
export interface StoredVoucher extends VoucherRow {
  kind: VoucherKind;
  records: VoucherRecords;
}
/** A stored voucher with its rows, as it was before somebody changes it. */
export interface VoucherBefore extends StoredVoucher {
  items: BDDTO[];
}

/** What of a voucher makes its goods move. */
export type Moving = Pick<
  Voucher,
  'VoucherTypeID' | 'kind' | 'CompanyID' | 'LocationID' | 'VouDate' | 'items' | 'expenses' | 'splits' | 'records'
>;
