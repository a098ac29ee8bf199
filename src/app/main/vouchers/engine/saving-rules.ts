import { expenseOf, isOnWrongSide, rightSide } from '../../../core/gst-journals.ts';
import { type JudgedVoucher, type RuleName, voucherRules } from '../../../core/voucher-rules.ts';
import { RoundValue, sum, ZeroIfNull } from '../../../core/session/values.ts';
import { isOffered, isOn } from '../../../kit/data.ts';
import type { VoucherFormEngine } from './voucher-form-engine.ts';

/** The last entry names the field in which the person mends it, or leads there. */
type Place = string | ((form: VoucherFormEngine) => unknown);
type Rule = [message: string, broken: (form: VoucherFormEngine) => unknown, place?: Place];

/** Money counts as equal when it is so in the currency's own decimals. */
export const differ = (form: VoucherFormEngine, one: number, other: number) =>
  RoundValue(one - other, Math.max(2, form.company.CurrencyDecimal ?? 2)) !== 0;

/** What the payments leave for the bill: who pays by a card may be charged for that, too. */
export const paidFor = ({ ListOfBMPDTO: payments }: VoucherFormEngine) =>
  sum(payments, 'Amount') - sum(payments, 'SCAmount');

const withoutQty = (form: VoucherFormEngine) => form.BDList.find((row) => form.rows.lacksQty(row));

/** The first row whose rate is open; any, if what it comes to was taken off again. */
const unpriced = ({ rows }: VoucherFormEngine) =>
  rows.filled().find(({ Rate }) => !ZeroIfNull(Rate)) ?? rows.filled()[0];

/** The first row that takes something off the bill. */
const below = ({ rows }: VoucherFormEngine) => rows.filled().find(({ Qty }) => ZeroIfNull(Qty) < 0) ?? rows.filled()[0];

/** The voucher on the screen as the rules see it that both sides know. */
const judged = (form: VoucherFormEngine): JudgedVoucher => {
  const { kind, VVDTO, rows, LedgerList, company, SalesPersonList } = form;
  return {
    kind,
    isCounter: isOn(VVDTO.IsPOSMode),
    party: ZeroIfNull(VVDTO.AMDto.AccountID),
    partyGSTNo: VVDTO.AMDto.QueryGSTNo ?? '',
    TDTO: VVDTO.TDTO,
    BMDDTO: VVDTO.BMDDTO,
    items: rows.filled(),
    entries: LedgerList,
    settings: VVDTO.VSets,
    company,
    sellers: SalesPersonList.filter(isOffered).length,
    mayChangeRates: form.app.mayChangeRates(),
  };
};

/** When the screen asks a rule that the server asks, too, and where it is mended. */
interface Asked {
  /** Before anything is calculated: of GST journals, or of all. Otherwise at the save. */
  early?: 'taxes' | 'all';
  /** Customers who enter their own orders are not asked for it. */
  ofStaff?: true;
  place?: Place;
}
const asked: Record<RuleName, Asked> = {
  party: { place: 'VVDTO.AMDto.AccountName' },
  bothSides: {},
  equalSides: {},
  profitAndLoss: {},
  item: { place: (form) => form.toBlankRow() },
  qty: { place: (form) => form.toRow(withoutQty(form)!, 'Qty') },
  amount: {},
  worth: { ofStaff: true, place: (form) => form.toRow(unpriced(form), 'Rate') },
  belowZero: { place: (form) => form.toRow(below(form), 'Qty') },
  order: { ofStaff: true, place: (form) => form.header.ShowOtherDetails('PONo') },
  seller: { ofStaff: true, place: 'VVDTO.TDTO.SalesPersonUserID' },
  statType: { early: 'taxes', place: 'VVDTO.TDTO.GSTStatType' },
  registered: { early: 'taxes', place: 'VVDTO.TDTO.GSTStatType' },
  warehouses: { early: 'all', place: 'VVDTO.BMDDTO.FromWarehouseID' },
  otherWarehouse: { early: 'all', place: 'VVDTO.BMDDTO.ToWarehouseID' },
  sentBefore: { early: 'all' },
};
const known = (name: RuleName): Rule => {
  const { message, isBroken } = voucherRules[name];
  const { ofStaff, place } = asked[name];
  return [message, (form) => !(ofStaff && form.app.IsAccountLogin) && isBroken(judged(form)), place];
};
const shared = (early?: Asked['early']): Rule[] =>
  (Object.keys(asked) as RuleName[]).filter((name) => asked[name].early === early).map(known);

/** Who has no GST number need not write an invoice, such as somebody who brings his old gold. If there is one, it has a number. */
const hasInvoice = ({ VVDTO }: VoucherFormEngine) => !!VVDTO.TDTO.DocNo || VVDTO.Sides?.PartyKind !== 'Unregistered';
const lacksTheirNo = ({ ShowInvoiceNo, VVDTO }: VoucherFormEngine) => ShowInvoiceNo && !VVDTO.TDTO.DocNo;

/** What a voucher must be before it is saved. The first broken rule is the one that is told. */
const rules: Rule[] = [
  [
    'Permission denied.',
    (form) =>
      ZeroIfNull(form.VVDTO.TDTO.VouID) === 0 &&
      !form.rights.may('CanAdd') &&
      !(form.app.IsAccountLogin && form.VoucherType === 'Sale Order'),
  ],
  ...shared(),
  [
    "Amount doesnot matches with supplier's invoice amount",
    (form) =>
      form.VoucherType === 'Purchase' &&
      !isOn(form.company.DisableSupplierBillAmountCheck) &&
      hasInvoice(form) &&
      differ(form, form.InvoiceAmount, ZeroIfNull(form.VVDTO.TDTO.Amount)),
    'InvoiceAmount',
  ],
  [
    'Enter "Invoice No": the number of the paper that came with the goods.',
    (form) => lacksTheirNo(form) && form.behaviour === -1 && hasInvoice(form),
    'VVDTO.TDTO.DocNo',
  ],
  [
    'Enter "Invoice No": the number of the paper with which the goods go back.',
    (form) => lacksTheirNo(form) && form.behaviour !== -1,
    'VVDTO.TDTO.DocNo',
  ],
];

/** Rules that stand before all others and end a save even where nothing could be saved. */
const gstJournalRules: Rule[] = [
  ['Account is required.', ({ VVDTO }) => !VVDTO.AMDto.AccountID, 'VVDTO.AMDto.AccountName'],
  // An older one stays as it was written.
  [
    rightSide,
    ({ VVDTO }) => isOn(VVDTO.IsNew) && isOnWrongSide(VVDTO.TDTO, isOn(VVDTO.AMDto.IsSupplier)),
    'VVDTO.TDTO.GSTStatType',
  ],
  [
    'Expense / Asset account is required.',
    ({ VVDTO, BDList }) => !VVDTO.TDTO.ContraID && expenseOf(VVDTO.TDTO, BDList, VVDTO.BMDTO),
    'VVDTO.ContraAccountName',
  ],
  ...shared('taxes'),
  // A paper of our own bears its own number.
  ['Doc No. is required.', ({ VVDTO, kind }) => kind.trade === 'buys' && !VVDTO.TDTO.DocNo, 'VVDTO.TDTO.DocNo'],
  known('amount'),
];
const earlyRules = shared('all');

const firstBroken = (list: readonly Rule[], form: VoucherFormEngine): string =>
  list.find(([, broken]) => broken(form))?.[0] ?? '';

/** What makes a save pointless before anything is calculated or asked; "" for nothing. */
export const earlyProblem = (form: VoucherFormEngine): string =>
  firstBroken([...(form.isGstJournal() ? gstJournalRules : []), ...earlyRules], form);

/** Stands among the messages for a bill that does not tell how it was paid. */
const unpaid = 'payments';

/** What a stored voucher lacks by the rules of today. It may have been written before the business wanted that. */
export const lackedBefore = (form: VoucherFormEngine): string[] => [
  ...rules.flatMap(([message, broken]) => (broken(form) ? message : [])),
  ...(isUntold(form) ? [unpaid] : []),
];

/** Whether nobody has said how a bill, or the advance on an order, was paid. */
const isUntold = ({ VVDTO, ListOfBMPDTO }: VoucherFormEngine): boolean =>
  !ListOfBMPDTO.length && (isOn(VVDTO.AffectLedger) || !!ZeroIfNull(VVDTO.BMDDTO.Advance));

/** Whether a stored voucher lacked something when it was opened to be changed. Nobody is asked for that. */
const lacked = ({ vouID, VVDTO, LackedBefore }: VoucherFormEngine, what: string): boolean =>
  !!vouID && !isOn(VVDTO.IsNew) && LackedBefore.includes(what);

/** Whether a bill on credit, or an advance, need not tell how it was paid, though today's settings want that. */
export const mayLackPayments = (form: VoucherFormEngine): boolean => lacked(form, unpaid);

/** What is wrong with a calculated voucher; "" for nothing. */
export const problemOf = (form: VoucherFormEngine): string =>
  firstBroken(
    rules.filter(([message]) => !lacked(form, message)),
    form,
  );

/** Where the person mends a problem. */
export const placeOf = (problem: string): Place | undefined =>
  [...gstJournalRules, ...earlyRules, ...rules].find(([message]) => message === problem)?.[2];
