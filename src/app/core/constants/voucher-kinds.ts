import type { Data } from '../../kit/data.ts';
import { idOf, type Screen } from './screens.ts';
import type { VoucherType } from './vocabulary.ts';

/**
 * What each document is, for client and server. No other list of kinds exists: whoever needs to know whether goods move,
 * what the rows are or which right counts asks here. Several kinds may share a type text: a post-dated receipt is a
 * "Receipt" too. So a voucher's kind is known by its numbered series (the `VoucherType` master), never by that text alone.
 */
export interface VoucherKind extends Traits {
  name: KindName;
}

interface Traits {
  /** The text by which requests and registers know it. */
  type: VoucherType;
  /** The name of its first numbered series; a business can add others. */
  series: string;
  /** What its numbers begin with, unless the business says otherwise. In a ledger it tells whether "12" is a receipt. */
  prefix: string;
  /** The screens that open it. A right on one of them is a right on its vouchers. */
  screens: readonly Screen[];
  /** What is typed row by row; "amount" stands for one amount between two accounts. */
  rows: 'items' | 'ledger' | 'amount' | 'taxes' | 'balances' | 'none';
  /** Goods leave and the party owes (1), goods come in and the party is owed (-1), or each row says it (0). */
  behaviour: 1 | -1 | 0;
  /** Whether the prices, ledgers and rights of selling count, or those of buying. */
  trade?: 'sells' | 'buys';
  /** Posts to the ledger. */
  ledger?: true;
  /** Moves goods. */
  stock?: true;
  /** Its goods change hands only when they are billed. */
  unbilled?: true;
  /** The lists into which its rows fall, by their `ListName`. */
  parts?: readonly string[];
  /** No party, prices or taxes: goods only change their place or become others. */
  internal?: true;
  /** Entered in point-of-sale mode, as requests call it. */
  pos?: true;
  /** Holds a cheque of a later date, and posts nothing before that is passed. */
  postDated?: true;
  /** Is there when the books begin, and is entered in their first year only. */
  opening?: true;
  /** The customer can pay something before he gets his goods. */
  advance?: true;
  /** What "Make Invoice" can make of it; between two of them the person chooses. */
  becomes?: readonly ('Sale' | 'Sale Order' | 'Purchase' | 'Purchase Order')[];
  /** Whose open lines "Pending Details" offers. */
  takesFrom?: readonly VoucherType[];
}

const sells = { rows: 'items', behaviour: 1, trade: 'sells' } as const;
const takesBack = { rows: 'items', behaviour: -1, trade: 'sells' } as const;
const buys = { rows: 'items', behaviour: -1, trade: 'buys' } as const;
const givesBack = { rows: 'items', behaviour: 1, trade: 'buys' } as const;
const receives = { rows: 'amount', behaviour: -1, ledger: true } as const;
const pays = { rows: 'amount', behaviour: 1, ledger: true } as const;
const entries = { rows: 'ledger', behaviour: 0, ledger: true } as const;
const taxes = { rows: 'taxes', type: 'Journal', ledger: true, pos: true } as const;

const goods = { stock: true } as const;
const note = { stock: true, unbilled: true } as const;
const invoice = { stock: true, ledger: true } as const;
const inside = { stock: true, internal: true } as const;
const remakes = { rows: 'items', behaviour: 0, trade: 'buys', stock: true, internal: true } as const;

/** The name of the first series, the screen or screens, and the traits. A kind that names no type is its own. */
const kind = (series: string, screens: Screen | readonly Screen[], ...traits: Partial<Traits>[]): Partial<Traits> =>
  Object.assign({ series, screens: [screens].flat() }, ...traits);

const table = {
  Sale: kind('GST Invoice', 'Sales', sells, invoice, { takesFrom: ['Sale Order', 'Job Card', 'Sale Challan'] }),
  'Counter Sale': kind('Counter Sale', ['POS', 'TouchPOS', 'Sales'], sells, invoice, {
    type: 'Sale',
    prefix: 'C',
    pos: true,
    takesFrom: ['Sale Order', 'Job Card', 'Sale Challan'],
  }),
  'Sale Return': kind('Sales Return', 'SalesReturn', takesBack, invoice, { prefix: 'SR-', takesFrom: ['Sale'] }),
  'Sale Challan': kind('Delivery Note', 'SalesChallan', sells, note, {
    becomes: ['Sale'],
    takesFrom: ['Sale Order'],
  }),
  'Sale Challan Return': kind('Delivery Return', 'SalesChallanReturn', takesBack, note, {
    takesFrom: ['Sale Challan'],
  }),
  'Sale Order': kind('Sales Order', 'SalesOrder', sells, { advance: true, becomes: ['Sale'] }),
  'Sale Quotation': kind('Quotation', 'SalesQuotation', sells, { becomes: ['Sale', 'Sale Order'] }),
  Proforma: kind('Proforma Invoice', 'ProformaInvoice', sells, { becomes: ['Sale'] }),
  'Job Card': kind('Job Card', 'JobCard', sells, { advance: true, becomes: ['Sale'] }),

  Purchase: kind('Purchase', 'Purchase', buys, invoice, {
    prefix: 'PUR-',
    takesFrom: ['Purchase Order', 'Purchase Challan', 'Stock Inward'],
  }),
  'Purchase Return': kind('Purchase Return', 'PurchaseReturn', givesBack, invoice, {
    prefix: 'PR-',
    takesFrom: ['Purchase'],
  }),
  'Purchase Challan': kind('Receipt Note', 'PurchaseChallan', buys, note, {
    becomes: ['Purchase'],
    takesFrom: ['Purchase Order'],
  }),
  'Purchase Challan Return': kind('Receipt Note Return', 'PurchaseReturnChallan', givesBack, note, {
    takesFrom: ['Purchase Challan'],
  }),
  'Purchase Order': kind('Purchase Order', 'PurchaseOrder', buys, { becomes: ['Purchase'] }),
  'Purchase Quotation': kind('Purchase Quotation', 'PurchaseQuotation', buys, {
    becomes: ['Purchase', 'Purchase Order'],
  }),

  'Stock Inward': kind('Stock Inward', 'StockInward', buys, goods),
  'Stock Outward': kind('Stock Outward', 'StockOutward', sells, goods),
  'Opening Stock': kind('Opening Stock', 'OpeningStock', buys, inside, { opening: true }),
  'Stock Transfer': kind('Stock Transfer', 'StockTransfer', sells, inside),
  'Location Outward': kind('Location Outward', 'LocationOutward', sells, inside),
  'Location Inward': kind('Location Inward', 'LocationInward', takesBack, inside),
  'Stock Journal': kind('Stock Journal', 'StockJournal', remakes),
  'Physical Stock': kind('Physical Stock', 'PhysicalStockTaking', remakes, { type: 'Stock Journal', prefix: 'PS-' }),
  Production: kind('Production', 'Production', remakes, {
    // The names are those of `produced`, `consumed` and `byProducts` below.
    parts: ['Production List', 'Consumption List', 'By Product List'],
  }),

  Receipt: kind('Receipt', 'Receipts', receives, { prefix: 'REC-' }),
  'PDC Receipt': kind('PDC Receipt', 'PDCReceipt', receives, { type: 'Receipt', prefix: 'PDC-', postDated: true }),
  Payment: kind('Payment', 'Payments', pays, { prefix: 'PAY-' }),
  'PDC Payment': kind('PDC Payment', 'PDCPayment', pays, { type: 'Payment', prefix: 'PDC-', postDated: true }),
  'Debit Note': kind('Debit Note', 'DebitNotes', pays, { prefix: 'DN-' }),
  'Credit Note': kind('Credit Note', 'CreditNotes', receives, { prefix: 'CN-' }),
  Journal: kind('Journal', 'Journal', entries, { prefix: 'JV-' }),
  Contra: kind('Contra', 'Contras', entries, { prefix: 'CON-' }),
  'GST Inward': kind('GST Inward', 'GSTInward', taxes, { behaviour: -1, trade: 'buys', prefix: 'GI-' }),
  'GST Outward': kind('GST Outward', 'GSTOutward', taxes, { behaviour: 1, trade: 'sells', prefix: 'GO-' }),
  'Reference Adjustment': kind('Reference Adjustment', 'ReferenceAdjustment', { rows: 'none', behaviour: 0 }),
  'Opening Balance': kind('Opening Balance', 'OpeningBalance', {
    rows: 'balances',
    behaviour: 0,
    ledger: true,
    opening: true,
  }),
};

export type KindName = keyof typeof table;

export const voucherKinds = Object.fromEntries(
  Object.entries(table).map(([name, traits]) => [name, { name, type: name, prefix: '', ...traits }]),
) as Record<KindName, VoucherKind>;

const all = Object.values(voucherKinds);

/** Goods go back to whom they came from, on the terms on which they came. */
export const isReturn = ({ trade, behaviour, internal }: VoucherKind): boolean =>
  !internal && (trade === 'sells' ? behaviour === -1 : trade === 'buys' && behaviour === 1);

/** Whether whoever writes it tells what goods cost. */
export const tellsCosts = ({ trade, behaviour }: VoucherKind): boolean => trade === 'buys' && behaviour !== 0;

/** Whether a supplier or a customer pays for the goods, now or when they are billed. */
export const isBilled = ({ ledger, unbilled }: VoucherKind): boolean => !!ledger || !!unbilled;

/** Whether goods can stand in it that are inactive: nobody buys or sells them, but they are sent back, moved and written off. */
export const takesInactive = (kind: VoucherKind): boolean => !!kind.internal || isReturn(kind);

/** Whether the rows say each for itself if goods come or go: journals of the stock, counts and productions. */
export const isRemaking = ({ stock, behaviour }: VoucherKind): boolean => !!stock && !behaviour;

/** Whether the goods of a row leave (1) or come in (-1); 0 as long as nothing says it. */
export function directionOf({ behaviour, parts }: VoucherKind, { ListName, InwardOutward }: Data): 1 | -1 | 0 {
  if (behaviour) return behaviour;
  if (parts) return ListName === consumed ? 1 : -1;
  return InwardOutward === 'Outward' ? 1 : InwardOutward === 'Inward' ? -1 : 0;
}

/** The three lists of a production. */
export const [produced, consumed, byProducts] = ['Production List', 'Consumption List', 'By Product List'] as const;

/** Whether a document can take over rows of another one. */
export const follows = (next: VoucherKind, source: VoucherKind): boolean =>
  !!next.takesFrom?.includes(source.type) || !!source.becomes?.some((type) => type === next.type);

/**
 * The kind of a numbered series, known by name where the series does not say it. Undefined stands for a document that
 * nobody knows: refuse it, never take it for another.
 */
export function kindOf({ Kind, VoucherType, VoucherName }: Series = {}): VoucherKind | undefined {
  if (Kind) return all.find(({ name }) => name === Kind);
  const own = all.filter(({ type }) => type === VoucherType);
  return own.find(({ series }) => series === VoucherName) ?? own[0];
}

interface Series {
  Kind?: unknown;
  VoucherType?: unknown;
  VoucherName?: unknown;
}

/** The kinds that a screen opens; the first is the one that it enters unless told otherwise. */
export const kindsOfScreen = (screenID: unknown): VoucherKind[] =>
  all.filter(({ screens }) => screens.some((screen) => idOf(screen) === Number(screenID)));
