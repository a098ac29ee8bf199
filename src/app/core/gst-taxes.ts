import type { VoucherKind } from './constants/voucher-kinds.ts';

/*
 * Which taxes a paper bears: by who its party is, where that lies, and what the paper is about. Bills, notes, returns and journals of
 * GST ask here, while they are typed and when they are saved.
 */

/** What a party is to GST. It decides which tax a bill bears and where the returns tell of it. */
export type PartyKind = 'Regular' | 'Composition' | 'Unregistered' | 'SEZ' | 'Overseas';

/** A party as GST sees it. Every voucher keeps it: a customer who moves or registers changes no old return. */
export interface Party {
  GSTNo: string;
  PartyKind: PartyKind;
  /** The state where it is supplied, by its code; see `abroad`. */
  StateCode: string;
}

/** The code that returns give to all places outside of India. */
export const abroad = '96';

/** What GST counts a voucher as. */
export type Trade =
  'Sale' | 'Sale Return' | 'Debit Note' | 'Purchase' | 'Purchase Return' | 'Import' | 'Other Credit' | 'Reverse Charge';

/** The papers that returns list by their numbers: those that a business gives to its buyers. */
export const issued = ['Sale', 'Sale Return', 'Debit Note'] as const satisfies Trade[];
export const isIssued = (trade: unknown): boolean => (issued as readonly unknown[]).includes(trade);

/** Notes to buyers change what an invoice has said. */
export const isNoteToBuyer = (trade: Trade | ''): boolean => trade === 'Sale Return' || trade === 'Debit Note';

/** What journals are to GST, by the stat type that was chosen. Payments and set-offs are nothing to it. */
export const journals: Record<string, Trade | undefined> = {
  1: 'Import',
  3: 'Other Credit',
  5: 'Purchase',
  6: 'Reverse Charge',
  7: 'Sale Return',
  8: 'Sale',
  9: 'Purchase Return',
};

/**
 * What GST counts a voucher as; "" for nothing. A debit note to a supplier takes back what was bought, one to a customer adds to what he
 * was billed.
 */
export function tradeOf({ type, rows, stock }: VoucherKind, statType: unknown, isToCustomer = false): Trade | '' {
  if (rows === 'taxes') {
    const trade = journals[String(statType)] ?? '';
    return isToCustomer && trade === 'Purchase Return' ? 'Debit Note' : trade;
  }
  const isBill = type === 'Sale' || type === 'Sale Return' || type === 'Purchase' || type === 'Purchase Return';
  return isBill && stock ? type : '';
}

/** The taxation of bills whose rates hold the tax already. */
export const taxIncluded = 1;
/** The taxation of sales to SEZs and abroad that bear no tax, because the business gave an undertaking for it. */
export const underLut = 2;
export const mayGoUntaxed = ({ PartyKind }: Pick<Party, 'PartyKind'>): boolean =>
  PartyKind === 'SEZ' || PartyKind === 'Overseas';

/** Above this value an unregistered buyer in another state is named one by one. */
export const largeInvoice = 100_000;

/** Whether a paper belongs to what the business sells. Journals say by their `trade` what they are about, not by their screen. */
export const isOfSales = ({ rows, trade: side }: VoucherKind, trade: Trade | ''): boolean =>
  rows === 'taxes' ? isIssued(trade) : side === 'sells';

/** Whether a paper belongs to what suppliers charge. Under reverse charge and to customs the business owes the tax itself. */
const isOfPurchases = ({ rows, trade: side }: VoucherKind, trade: Trade | ''): boolean =>
  rows === 'taxes' ? trade === 'Purchase' || trade === 'Purchase Return' : side !== 'sells';

/**
 * Whether a paper bears tax, and whether that is the one tax across a border. Of suppliers only regular ones charge any.
 * What goes to an SEZ or abroad crosses a border, wherever in the country it lies.
 */
export function taxesOf(
  party: Pick<Party, 'PartyKind' | 'StateCode'>,
  home: string,
  kind: VoucherKind,
  taxation?: unknown,
  trade: Trade | '' = '',
): { taxed: boolean; interstate: boolean } {
  const [isFree, sells] = [mayGoUntaxed(party), isOfSales(kind, trade)];
  const isUntaxed =
    (sells && isFree && taxation === underLut) || (isOfPurchases(kind, trade) && party.PartyKind !== 'Regular');
  return { taxed: !kind.internal && !isUntaxed, interstate: party.StateCode !== home || (sells && isFree) };
}
