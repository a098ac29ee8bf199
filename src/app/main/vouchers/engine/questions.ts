import type { BatchDTO } from '../../../core/records/masters.ts';
import type { Day } from '../../../core/records/presets.ts';
import type { BDDTO, BMDDTO, SLDTO } from '../../../core/records/voucher.ts';
import type { VVDTO } from '../../../core/records/voucher-state.ts';
import type { Data } from '../../../kit/data.ts';
import type { Printed } from '../../../shared/dialogs/print-preview.ts';

/**
 * What has to be asked while a voucher is entered. The dialogs answer, and a test can answer in their place; undefined
 * says that nothing was decided. Dialogs ask the server for what they show, but only the engine changes the voucher.
 * `typed` is the key that led to the question: it counts as the first one there.
 */
export interface Questions {
  /** Which open bills of a party does this amount settle? */
  bills: (question: BillsQuestion, typed?: string) => Promise<BillsAnswer | undefined>;
  /** How was the voucher paid? */
  payments: (question: PaymentsQuestion) => Promise<PaymentsAnswer | undefined>;
  /** From which warehouses do the goods of a row come, or where do they go? */
  warehouses: (question: WarehousesQuestion, typed?: string) => Promise<SLDTO[] | undefined>;
  /** Which batches are they? */
  batches: (question: BatchesQuestion, typed?: string) => Promise<true | undefined>;
  /** How much of the party's open orders comes into this voucher? */
  pending: (question: PendingQuestion) => Promise<PendingAnswer | undefined>;
  /** Who does the work of a product, and when? */
  booking: (question: BookingQuestion) => Promise<Booking | undefined>;
  /** In which format, and for whom, is the voucher printed? */
  printOptions: (question: PrintOptionsQuestion) => Promise<true | undefined>;
  /** Shows a document that the server has made. */
  print: (document: Printed) => Promise<true | undefined>;
  /** How do the goods travel? What is typed is in the record at once. */
  otherDetails: (question: OtherDetailsQuestion) => Promise<true | undefined>;
  /** Why is the voucher cancelled? */
  cancellation: (question: CancellationQuestion) => Promise<CancellationReason | undefined>;
  /** Into which type is a voucher of this one copied? */
  copyInto: (voucherType: string) => Promise<string | undefined>;
}

interface Question {
  /** The voucher's state, which most requests carry. */
  state: VVDTO;
  /** The voucher is only looked at. */
  locked: boolean;
}

export interface BillsQuestion extends Question {
  /** Signed as a posting to the party, who stands in the state. */
  amount: number;
  /** The number of the ledger entry whose bills are meant; "1" where the voucher has one party. */
  entry: string;
  /** What the whole voucher settles so far. */
  references: Data[];
  /** The goods of a bill from which money in advance is taken off already: that is no credit note for it besides. */
  rows: readonly BDDTO[];
  salesPersons: readonly Data[];
  /** Credit notes are chosen to pay a voucher. */
  paying: boolean;
  /** The person has typed an amount, or asked for the bills, and may go on typing before they are there. */
  isExpected: boolean;
}
export interface BillsAnswer {
  references: Data[];
  /** What chosen credit notes pay. */
  paid: number;
}

export interface BookingQuestion {
  ProductID: number;
  ProductName: string;
  /** Who can do the work. */
  people: readonly Data[];
  /** The voucher also takes goods, which need nobody's time. */
  sellsGoods: boolean;
  /** Who was to come until now. */
  UserID?: number;
  /** The rows of this voucher: nobody is free at the times for which they are booked. */
  rows: readonly BDDTO[];
  /** This voucher, if it is saved already: the times that its rows have given up are free again. */
  VouID?: number;
}
export interface Booking {
  UserID: number;
  /** By the shop's clock: "2026-12-27T11:00:00". */
  time: string;
}

export interface PaymentsQuestion extends Question {
  /** The person wants to tell them, and may go on typing before the question is there. */
  isExpected: boolean;
  /** What has to be paid now. */
  due: number;
  payments: Data[];
  /** Lets the person choose credit notes for so much, and answers what they pay. */
  notes: (amount: number, typed?: string) => Promise<number | undefined>;
}
export interface PaymentsAnswer {
  payments: Data[];
  /** What the server changed in the voucher's state. */
  state: Data;
}

export interface WarehousesQuestion extends Question {
  row: BDDTO;
  /** How the row is divided so far. */
  splits: SLDTO[];
  warehouses: readonly Data[];
  /** How many pieces of the same goods other rows of the voucher take from each warehouse. */
  taken: ReadonlyMap<number, number>;
  /** The person wants to say it, and may go on typing before the question is there. */
  isExpected: boolean;
  /** The person has begun to type the quantity. */
  counting?: boolean;
}

export interface BatchesQuestion extends Question {
  row: BDDTO;
  /** The batches of all rows. */
  batches: BatchDTO[];
  /** The batch whose label brought the row its product. */
  labelled?: Pick<BatchDTO, 'BatchID' | 'BatchName'>;
  /** How many pieces of a batch other rows take from its warehouse. */
  takenOf: (batch: BatchDTO) => number;
  warehouses: readonly Data[];
  packings: readonly Data[];
  makers: readonly Data[];
  /** The person has begun to type the quantity. */
  counting?: boolean;
  /** Batches are picked for an article of the counter: a single piece of one, unless somebody types how many. */
  picks?: boolean;
  /** The person has typed a quantity or a code, and may go on typing before the question is there. */
  isExpected: boolean;
  /** Puts the chosen batches into the row; false when that was refused, and the person has to choose again. */
  take: (batches: BatchDTO[]) => Promise<boolean>;
}

export interface PendingQuestion extends Question {
  /** The person has begun to type how much of them comes. */
  isExpected?: boolean;
  /** They came with the party, and nothing waits for them: this is called when the next article is scanned instead. */
  passed?: () => void;
  lines: Data[];
  rows: BDDTO[];
}

export interface PendingAnswer {
  /** All rows that the voucher now has. */
  rows: BDDTO[];
  /** In which batches the goods come back that are taken over. */
  batches: BatchDTO[];
  /** The voucher's state, which may have taken over the terms of the first document. */
  state: VVDTO;
}

export interface PrintOptionsQuestion {
  formats: readonly Data[];
  /** The person wants to print, and may go on typing before the question is there. */
  isExpected: boolean;
  /** Has the document made and shows it; false when the server could not be asked. */
  print: (formatID: number, copies: readonly string[]) => Promise<boolean>;
}

export interface OtherDetailsQuestion {
  /** The field that is missing, if somebody was led here for it. */
  missing?: keyof BMDDTO;
  details: BMDDTO;
  /** The voucher is only looked at. */
  locked: boolean;
  /** The goods leave the country. */
  isExport: boolean;
  /** The day of the voucher. */
  date: Day | undefined;
  transports: readonly Data[];
}

export interface CancellationQuestion {
  reasons: readonly Data[];
}
export interface CancellationReason {
  CancelledReasonID?: number;
  CancelledRemarks?: string;
}
