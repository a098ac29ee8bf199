import { ScreenIDs } from '../../../core/constants/screen-ids.ts';
import { RoundValue, ZeroIfNull } from '../../../core/session/values.ts';
import { type Data, isOn } from '../../../kit/data.ts';
import type { VoucherFormEngine } from './voucher-form-engine.ts';

/** The last entry names the field in which the person mends it, or leads there. */
type Place = string | ((form: VoucherFormEngine) => void);
type Rule = [message: string, broken: (form: VoucherFormEngine) => unknown, place?: Place];

export const sum = (rows: readonly Data[], field: string) =>
  rows.reduce((total, row) => total + ZeroIfNull(row[field]), 0);

/** Money counts as equal when it is so in the currency's own decimals. */
export const differ = (form: VoucherFormEngine, one: number, other: number) =>
  RoundValue(one - other, Math.max(2, form.company.CurrencyDecimal ?? 2)) !== 0;

/** What the payments leave for the bill: who pays by a card may be charged for that, too. */
export const paidFor = ({ ListOfBMPDTO: payments }: VoucherFormEngine) =>
  sum(payments, 'Amount') - sum(payments, 'SCAmount');

const withoutQty = ({ rows, BDList }: VoucherFormEngine) => BDList.find((row) => rows.lacksQty(row));

/** What a voucher must be before it is saved. The first broken rule is the one that is told. */
const rules: Rule[] = [
  [
    'Permission denied.',
    (form) =>
      ZeroIfNull(form.VVDTO.TDTO.VouID) === 0 &&
      !form.rights.may('CanAdd') &&
      !(form.app.IsAccountLogin && form.VoucherType === 'Sale Order'),
  ],
  [
    'Account is required',
    ({ VVDTO, VoucherType }) =>
      VoucherType !== 'Journal' &&
      !isOn(VVDTO.IsBranchInOutVoucher) &&
      isOn(VVDTO.TabAccountInfoVisible) &&
      !VVDTO.AMDto.AccountID &&
      !(isOn(VVDTO.IsPOSMode) && !isOn(VVDTO.AccountNameRequired)),
    'VVDTO.AMDto.AccountName',
  ],
  [
    'Dr/Cr Amount cannot be zero.',
    (form) => form.isLedgerOnly() && (!sum(form.LedgerList, 'Debit') || !sum(form.LedgerList, 'Credit')),
  ],
  [
    'Debit And Credit Should Be Equal',
    (form) => form.isLedgerOnly() && differ(form, sum(form.LedgerList, 'Debit'), sum(form.LedgerList, 'Credit')),
  ],
  [
    'Profit & Loss Account Cannot Be Used In Regular Entries',
    (form) =>
      form.isLedgerOnly() &&
      !isOn(form.VVDTO.TDTO.IsTransferEntry) &&
      form.LedgerList.some((row) => row.AccountID && row.AccountID === form.company.ProfitLossAccountID),
  ],
  [
    'Voucher should have atleast one item.',
    (form) => !form.IsAccountingVoucher() && !form.BDList.some((row) => ZeroIfNull(row.ProductID) > 0),
  ],
  ['Qty is required.', withoutQty, (form) => form.toRow(withoutQty(form)!, 'Qty')],
  [
    'Amount cannot be zero.',
    ({ VVDTO, app }) =>
      ZeroIfNull(VVDTO.TDTO.Amount) === 0 &&
      !isOn(VVDTO.VSets?.AllowZeroValueInVoucher) &&
      !isOn(VVDTO.VSets?.HideRateAndAmountOptions) &&
      !app.IsAccountLogin,
  ],
  [
    "Amount doesnot matches with supplier's invoice amount",
    (form) =>
      form.VoucherType === 'Purchase' &&
      !isOn(form.company.DisableSupplierBillAmountCheck) &&
      differ(form, form.InvoiceAmount, ZeroIfNull(form.VVDTO.TDTO.Amount)),
    'InvoiceAmount',
  ],
  [
    'Enter P.O.Details',
    (form) =>
      isOn(form.company.PODetailsRequired) &&
      !form.VVDTO.BMDDTO.PONo &&
      form.behaviour === 1 &&
      isOn(form.VVDTO.MainTransactionTypeIsSales),
  ],
  [
    'Sales Person is required.',
    ({ VVDTO }) =>
      isOn(VVDTO.VSets?.SalesPersonRequired) && isOn(VVDTO.LblSalespersonVisible) && !VVDTO.TDTO.SalesPersonUserID,
    'VVDTO.TDTO.SalesPersonUserID',
  ],
  ['Invalid Document Number.', (form) => form.ShowInvoiceNo && !form.VVDTO.TDTO.DocNo, 'VVDTO.TDTO.DocNo'],
];

/** Rules that stand before all others and end a save even where nothing could be saved. */
const gstJournalRules: Rule[] = [
  ['Account is required.', ({ VVDTO }) => !VVDTO.AMDto.AccountID],
  ['Expense / Asset account is required.', ({ VVDTO }) => !VVDTO.TDTO.ContraID],
  ['Stat Type is required.', ({ VVDTO }) => !VVDTO.TDTO.GSTStatType],
  [
    'This Account Doesnot Have GST No. It Should Be A Reverse Charge Entry.',
    ({ VVDTO }) =>
      VVDTO.ScreenID === ScreenIDs.ID_ButtonGSTInward && !VVDTO.AMDto.QueryGSTNo && VVDTO.TDTO.GSTStatType === 5,
  ],
  ['Doc No. is required.', ({ VVDTO }) => !VVDTO.TDTO.DocNo],
  ['Amount cannot be zero.', ({ VVDTO }) => !VVDTO.TDTO.Amount],
];
const typeRules: Rule[] = [
  [
    'From/To Warehouse is required.',
    ({ VoucherType, VVDTO: { BMDDTO } }) =>
      VoucherType === 'Stock Transfer' && !(BMDDTO.FromWarehouseID && BMDDTO.ToWarehouseID),
    'VVDTO.BMDDTO.FromWarehouseID',
  ],
  [
    'From/To Warehouse cannot be same.',
    ({ VoucherType, VVDTO: { BMDDTO } }) =>
      VoucherType === 'Stock Transfer' && BMDDTO.FromWarehouseID === BMDDTO.ToWarehouseID,
    'VVDTO.BMDDTO.ToWarehouseID',
  ],
  [
    'Cannot Save Location Inward Voucher directly. Use Location Outward to generate Location Inward entry.',
    ({ VoucherType }) => VoucherType === 'Location Inward',
  ],
];

const firstBroken = (list: readonly Rule[], form: VoucherFormEngine): string =>
  list.find(([, broken]) => broken(form))?.[0] ?? '';

/** What makes a save pointless before anything is calculated or asked; "" for nothing. */
export const earlyProblem = (form: VoucherFormEngine): string =>
  firstBroken([...(form.isGstJournal() ? gstJournalRules : []), ...typeRules], form);

/** What is wrong with a calculated voucher; "" for nothing. */
export const problemOf = (form: VoucherFormEngine): string => firstBroken(rules, form);

/** Where the person mends a problem. */
export const placeOf = (problem: string): Place | undefined =>
  [...typeRules, ...rules].find(([message]) => message === problem)?.[2];
