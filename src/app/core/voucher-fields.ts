import { isRemaking, type KindName, type VoucherKind } from './constants/voucher-kinds.ts';
import type { Sort, SortOf } from './field-sorts.ts';
import { all } from './records/presets.ts';
import type { BMDDTO, BMDTO, TDTO } from './records/voucher.ts';

/*
 * What a person may say of a voucher, beside its rows: by what its rows are, and for which kinds. Screens can have no other
 * fields of the records that are stored, which the compiler sees to, and of a request the server takes nothing else. All the
 * rest is the server's own: what a party brings, and what only the program writes.
 */

type Rows = VoucherKind['rows'];
type Test = (kind: VoucherKind) => boolean;
type StoredPath = `TDTO.${keyof TDTO}` | `BMDTO.${keyof BMDTO}` | `BMDDTO.${keyof BMDDTO}`;

const always: Test = () => true;
const only =
  (...names: KindName[]): Test =>
  ({ name }) =>
    names.includes(name);
/** Goods are bought or sold, for a price and from or to somebody. */
const traded: Test = ({ internal }) => !internal;
/** Goods travel, with papers of their own. */
const travels: Test = (kind) => kind.name === 'Production' || !(isRemaking(kind) || kind.name === 'Job Card');
/** Goods can leave the country. */
const exported: Test = ({ trade, internal }) => trade === 'sells' && !internal;
/** Money moves between a party and an account that the head names. */
const moves = only('Receipt', 'PDC Receipt', 'Payment', 'PDC Payment');

const head = {
  'TDTO.VoucherTypeID': always,
  'TDTO.VouDate': always,
  'TDTO.VouNo': always,
  'TDTO.IsVouNoTyped': always,
  'TDTO.Remarks': always,
  'TDTO.Amount': always,
} satisfies Partial<Record<StoredPath, Test>>;

/** How goods travel, and the papers that belong to them. */
const papers = {
  'BMDDTO.LRNo': travels,
  'BMDDTO.LRDate': travels,
  'BMDDTO.TransportID': travels,
  'BMDDTO.TransportGST': travels,
  'BMDDTO.VehicleNo': travels,
  'BMDDTO.eWayBillNo': travels,
  'BMDDTO.Cases': travels,
  'BMDDTO.DocumentsThrough': travels,
  'BMDDTO.FreightToPayPaid': travels,
  'BMDDTO.FreightAmount': travels,
  'BMDDTO.DueDays': travels,
  'BMDDTO.DueDate': (kind) => travels(kind) || kind.name === 'Job Card',
  'BMDDTO.PONo': travels,
  'BMDDTO.PODate': travels,
  'BMDDTO.DCNo': travels,
  'BMDDTO.DCDate': travels,
  'BMDDTO.Reference': travels,
  'BMDDTO.PortCode': exported,
  'BMDDTO.ShippingBillNo': exported,
  'BMDDTO.ShippingBillDate': exported,
} satisfies Partial<Record<StoredPath, Test>>;

const fields = {
  items: {
    ...head,
    ...papers,
    'TDTO.AccountID': traded,
    'TDTO.DocNo': only('Purchase', 'Sale Challan Return', 'Purchase Challan Return', 'Stock Inward'),
    'TDTO.SalesPersonUserID': (kind) => traded(kind) || kind.name === 'Location Outward',
    'TDTO.ProductBrandID': travels,
    'TDTO.CurrencyID': traded,
    'TDTO.ForexRate': traded,
    'BMDTO.BillType': ({ ledger }) => !!ledger,
    'BMDTO.InvoiceDate': only('Purchase'),
    'BMDTO.CDRate': traded,
    'BMDTO.SPDRate': traded,
    'BMDTO.Round': traded,
    'BMDTO.BillingAddressID': traded,
    'BMDTO.ShippingAddressID': traded,
    'BMDTO.LocationTransferID': only('Location Outward', 'Purchase Order'),
    // Such codes are from before GST. A party can bring one still.
    'BMDTO.TaxCodeID': () => false,
    'BMDTO.AmountReceived': ({ pos }) => !!pos,
    'BMDTO.AmountRefund': ({ pos }) => !!pos,
    'BMDDTO.Advance': ({ advance }) => !!advance,
    'BMDDTO.Taxation': traded,
    'BMDDTO.PricelistID': traded,
    'BMDDTO.FromWarehouseID': always,
    'BMDDTO.ToWarehouseID': only('Stock Transfer', 'Location Outward'),
    'BMDDTO.AssignedToUserID': only('Job Card'),
    'BMDDTO.CurrentStatus': only('Job Card'),
  },
  amount: {
    ...head,
    'TDTO.AccountID': always,
    'TDTO.ContraID': moves,
    'TDTO.BankName': moves,
    'TDTO.ChequeNo': moves,
    'TDTO.Discount': moves,
    'TDTO.GSTStatType': only('Payment'),
  },
  ledger: { ...head, 'TDTO.BankName': always, 'TDTO.ChequeNo': always },
  taxes: {
    ...head,
    'TDTO.AccountID': always,
    'TDTO.ContraID': always,
    'TDTO.DocNo': always,
    'TDTO.GSTStatType': always,
    'BMDTO.Expenses': always,
    'BMDTO.Round': always,
    'BMDDTO.DCDate': always,
  },
  balances: { ...head, 'TDTO.AccountID': always },
  none: { ...head, 'TDTO.AccountID': always },
} satisfies Record<Rows, Partial<Record<StoredPath, Test>>>;

/** The stored fields that a screen can have whose rows are of this sort. */
export type SaidPath<R extends Rows = Rows> = R extends Rows ? keyof (typeof fields)[R] : never;

type Records = { TDTO: TDTO; BMDTO: BMDTO; BMDDTO: BMDDTO };
type ValueAt<Path> = Path extends `${infer Name extends keyof Records}.${infer Field}`
  ? Field extends keyof Records[Name]
    ? Records[Name][Field]
    : never
  : never;

/** What sort of value stands in each of these fields. */
export const sortOf: Readonly<Record<SaidPath, Sort>> = {
  ...all(
    'text',
    `TDTO.Remarks TDTO.DocNo TDTO.BankName TDTO.ChequeNo BMDTO.BillType BMDDTO.LRNo BMDDTO.TransportGST BMDDTO.VehicleNo
    BMDDTO.eWayBillNo BMDDTO.DocumentsThrough BMDDTO.FreightToPayPaid BMDDTO.PONo BMDDTO.DCNo BMDDTO.Reference
    BMDDTO.PortCode BMDDTO.ShippingBillNo BMDDTO.CurrentStatus`,
  ),
  ...all(
    'day',
    `TDTO.VouDate BMDTO.InvoiceDate BMDDTO.LRDate BMDDTO.DueDate BMDDTO.PODate BMDDTO.DCDate BMDDTO.ShippingBillDate`,
  ),
  ...all('flag', 'TDTO.IsVouNoTyped'),
  ...all(
    'number',
    `TDTO.VoucherTypeID TDTO.VouNo TDTO.Amount TDTO.AccountID TDTO.ContraID TDTO.Discount TDTO.SalesPersonUserID
    TDTO.ProductBrandID TDTO.CurrencyID TDTO.ForexRate TDTO.GSTStatType BMDTO.CDRate BMDTO.SPDRate BMDTO.Round
    BMDTO.BillingAddressID BMDTO.ShippingAddressID BMDTO.LocationTransferID BMDTO.TaxCodeID BMDTO.AmountReceived
    BMDTO.AmountRefund BMDTO.Expenses BMDDTO.TransportID BMDDTO.Cases BMDDTO.FreightAmount BMDDTO.DueDays BMDDTO.Advance
    BMDDTO.Taxation BMDDTO.PricelistID BMDDTO.FromWarehouseID BMDDTO.ToWarehouseID BMDDTO.AssignedToUserID`,
  ),
} satisfies { [Path in SaidPath]: SortOf<ValueAt<Path>> };

/** What a person may say of a voucher of this kind, such as "TDTO.Remarks". */
export const saidOf = (kind: VoucherKind): string[] =>
  Object.entries<Test>(fields[kind.rows]).flatMap(([path, test]) => (test(kind) ? [path] : []));

/** Customers order by their rows. What else holds for an order, the business knows. */
export const saidByCustomers: readonly SaidPath<'items'>[] = ['TDTO.VoucherTypeID', 'TDTO.Remarks'];
