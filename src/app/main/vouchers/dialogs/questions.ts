import { RptDTO } from '../../../core/records/report.ts';
import type { SLDTO } from '../../../core/records/voucher.ts';
import { dialogKind } from '../../../kit/dialog/dialog.ts';
import type { Dialogs } from '../../../kit/dialog/dialogs.ts';
import { printPreview } from '../../../shared/dialogs/print-preview.ts';
import { dateFilter } from '../../../shared/dialogs/searches.ts';
import type * as Ask from '../engine/questions.ts';
import { unitOf } from './unit-of-batches.ts';

const bills = dialogKind<Ask.BillsQuestion, Ask.BillsAnswer>({
  title: ({ state }) => `Outstanding: ${state.AMDto.AccountName}`,
  size: ['1900px', '90vh'],
  expected: false,
  load: () => import('./billwise.ts').then((m) => m.AdjustmentDialog),
});
const expectedBills = { ...bills, expected: true };
const payments = dialogKind<Ask.PaymentsQuestion, Ask.PaymentsAnswer>({
  title: 'Payment Details',
  size: ['720px', '620px'],
  expected: false,
  load: () => import('./payments.ts').then((m) => m.MopListDialog),
});
const expectedPayments = { ...payments, expected: true };
const warehouses = dialogKind<Ask.WarehousesQuestion, SLDTO[]>({
  title: ({ row }) => `Stock: ${row.ProductName}`,
  size: ['600px', '480px'],
  expected: false,
  load: () => import('./warehouses.ts').then((m) => m.WarehouseInwardDialog),
});
const expectedWarehouses = { ...warehouses, expected: true };
const batches = dialogKind<Ask.BatchesQuestion, true>({
  title: (question) => [`Stock: ${question.row.ProductName}`, unitOf(question)].filter(Boolean).join(', '),
  size: ['100vw', '85vh'],
  expected: false,
  load: () => import('./batches.ts').then((m) => m.BatchInwardDialog),
});
const expectedBatches = { ...batches, expected: true };
const pending = dialogKind<Ask.PendingQuestion, Ask.PendingAnswer>({
  title: 'Pending Details',
  size: ['80vw', '80vh'],
  load: () => import('./pending.ts').then((m) => m.PendingDetailsDialog),
});
const expectedPending = { ...pending, expected: true };
const booking = dialogKind<Ask.BookingQuestion, Ask.Booking>({
  title: ({ ProductName }) => ProductName,
  size: ['1800px', '640px'],
  expected: false,
  load: () => import('../counter/booking-dialog.ts').then((m) => m.AppointmentPopupDialog),
});
const printOptions = dialogKind<Ask.PrintOptionsQuestion, true>({
  title: 'Print Options',
  size: ['400px'],
  expected: false,
  load: () => import('./print-options.ts').then((m) => m.PrintOptionsDialog),
});
const expectedPrintOptions = { ...printOptions, expected: true };
const otherDetails = dialogKind<Ask.OtherDetailsQuestion, true>({
  title: 'Other Details',
  size: ['900px'],
  load: () => import('./other-details.ts').then((m) => m.OtherDetailsDialog),
});
const cancellation = dialogKind<Ask.CancellationQuestion, Ask.CancellationReason>({
  title: 'Cancellation Reason',
  size: ['50vw'],
  load: () => import('./cancel-voucher.ts').then((m) => m.CancelVoucherDialog),
});

/** Dialogs that answer the questions of a voucher. Each is loaded when it is first asked. */
export const askInDialogs = (dialogs: Dialogs): Ask.Questions => ({
  bills: (question, typed) => dialogs.open(question.isExpected ? expectedBills : bills, question, typed),
  payments: (question) => dialogs.open(question.isExpected ? expectedPayments : payments, question),
  warehouses: (question, typed) =>
    dialogs.open(question.isExpected ? expectedWarehouses : warehouses, { ...question, counting: !!typed }, typed),
  batches: (question, typed) =>
    dialogs.open(question.isExpected ? expectedBatches : batches, { ...question, counting: !!typed }, typed),
  pending: (question) => dialogs.open(question.isExpected ? expectedPending : pending, question),
  booking: (question) => dialogs.open(booking, question),
  printOptions: (question) => dialogs.open(question.isExpected ? expectedPrintOptions : printOptions, question),
  print: (document) => dialogs.open(printPreview, document),
  otherDetails: (question) => dialogs.open(otherDetails, question),
  cancellation: (question) => dialogs.open(cancellation, question),
  copyInto: async (VoucherType) =>
    (await dialogs.open(dateFilter, { ...RptDTO(), VoucherType, DeliveryMode: 1 }))?.VoucherType || undefined,
});
