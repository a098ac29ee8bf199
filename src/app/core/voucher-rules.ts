import { type Data, isOn } from '../kit/data.ts';
import { roundTo } from '../kit/numbers.ts';
import { isReturn, type VoucherKind } from './constants/voucher-kinds.ts';
import { GSTStatTypes, POSWorkflows } from './constants/vocabulary.ts';
import { isEmptyRow } from './gst-journals.ts';
import type { Company } from './records/session.ts';
import type { BDDTO, BMDDTO, TDTO } from './records/voucher.ts';
import type { VoucherSettingsDTO } from './records/voucher-type.ts';
import { sum, ZeroIfNull } from './session/values.ts';

/*
 * What a voucher must be before it is saved. Screens say it first and lead to the field where it is mended. The server asks
 * the same again: a window may have been open when a setting changed, and not every request comes from a screen.
 */

/** A voucher as its rules see it. */
export interface JudgedVoucher {
  kind: VoucherKind;
  /** It is entered at the counter. */
  isCounter: boolean;
  party: number;
  partyGSTNo: string;
  TDTO: TDTO;
  BMDDTO: BMDDTO;
  /** The rows that hold a product. */
  items: readonly BDDTO[];
  /** The rows of a journal. */
  entries: readonly Data[];
  settings: VoucherSettingsDTO;
  company: Company;
  /** How many people there are to choose from as sales person. */
  sellers: number;
  /** Whoever writes it may say at what rates goods are sold. */
  mayChangeRates: boolean;
}

export interface VoucherRule {
  message: string;
  isBroken: (voucher: JudgedVoucher) => boolean;
}

const rule = (message: string, isBroken: VoucherRule['isBroken']): VoucherRule => ({ message, isBroken });

/** Whether a row lacks the quantity that it needs. Goods that become others say it in their own way. */
export const lacksQty = ({ kind, settings }: Pick<JudgedVoucher, 'kind' | 'settings'>, { Qty, Free }: BDDTO): boolean =>
  kind.rows === 'items' &&
  kind.behaviour !== 0 &&
  !isOn(settings.AllowNegativeQty) &&
  !ZeroIfNull(Qty) &&
  !ZeroIfNull(Free);

/** Whether a row can have a quantity below zero. At the counter these are goods that come back on the bill. */
export const takesMinus = (
  { kind, settings }: Pick<JudgedVoucher, 'kind' | 'settings'>,
  { IsReturn }: BDDTO,
): boolean => !kind.behaviour || isOn(settings.AllowNegativeQty) || (!!kind.pos && isOn(IsReturn));

/**
 * Whether goods may cost nothing: a gift is "Free", or has a rate of 0 that was typed. What goes back has the price of its bill, whatever
 * that is, and a piece of little worth brings nothing where totals are rounded to more than it costs.
 */
const isGiven = (kind: VoucherKind, { Qty, Rate, IsRateTyped, IsReturn, RefBillingID }: BDDTO): boolean =>
  !ZeroIfNull(Qty) ||
  (!ZeroIfNull(Rate) && isOn(IsRateTyped)) ||
  ((isReturn(kind) || isOn(IsReturn)) && !!ZeroIfNull(RefBillingID));

/** Whether goods of a bill would change hands for nothing, though nobody has said so. */
export const lacksRate = ({ kind, settings }: Pick<JudgedVoucher, 'kind' | 'settings'>, row: BDDTO): boolean =>
  kind.rows === 'items' &&
  !!kind.ledger &&
  !ZeroIfNull(row.Rate) &&
  !isGiven(kind, row) &&
  !isOn(settings.AllowZeroValueInVoucher) &&
  !isOn(settings.HideRateAndAmountOptions);

/** Who sells over the counter need not know to whom. */
export const needsParty = ({ internal, rows, ledger }: VoucherKind, isCounter: boolean): boolean =>
  !internal && rows !== 'ledger' && !(isCounter && ledger && rows === 'items');

/** Whether each bill says how it was paid, also one on credit. */
export const tellsPayments = ({ trade, ledger }: VoucherKind, company: Company): boolean =>
  trade === 'sells' && !!ledger && isOn(company.ShowProductGroupTaxSummaryInDayGlance);

/** The cash discount that a shop grants everybody, in per cent. Whether delivery notes of the counter have it is its choice. */
export const discountForAll = (type: string, isCounterNote: boolean, company: Company): number =>
  type === 'Sale' || (isCounterNote && company.POSWorkFlowSetup !== POSWorkflows.DirectSave)
    ? Math.max(0, ZeroIfNull(company.FixedCashDiscountForPOS))
    : 0;

/** Whether what a purchase charges goes to the ledgers that its goods name. It then bears no tax together with them. */
export const chargesGoWithGoods = ({ trade, behaviour }: VoucherKind, company: Company): boolean =>
  trade === 'buys' &&
  behaviour === -1 &&
  isOn(company.EnableMultipleTrading) &&
  isOn(company.PostPurchaseExpensesToTradingAccount);

/** Whether goods that come back are exchanged: nothing is paid out, and they stand to the credit of the party. */
export const isExchanged = ({ name }: VoucherKind, party: unknown, company: Company): boolean => {
  const exchange = ZeroIfNull(company.ExchangeAccountID);
  const always = isOn(company.MaintainSalesReturnWithExchangeAccount);
  return name === 'Sale Return' && exchange > 0 && (always || party === exchange);
};

/** Goods that are exchanged for others of the same worth leave nothing to pay. */
const isEvenExchange = ({ items }: JudgedVoucher): boolean =>
  items.some(({ Qty }) => ZeroIfNull(Qty) < 0) && items.some(({ Qty }) => ZeroIfNull(Qty) > 0);

/** Credit of one tax that is set off against another leaves nothing to pay either. */
const isSetOff = ({ TDTO, items }: JudgedVoucher): boolean =>
  TDTO.GSTStatType === GSTStatTypes.GSTAccountAdjustment && items.some((row) => !isEmptyRow(row));

/** Whether a voucher comes to nothing, and may not. */
const isWorthless = (voucher: JudgedVoucher): boolean =>
  !ZeroIfNull(voucher.TDTO.Amount) &&
  !isEvenExchange(voucher) &&
  !isSetOff(voucher) &&
  // Half-finished goods have no price, wherever they are carried. What lies there when the books begin was paid for.
  (!voucher.kind.internal || !!voucher.kind.opening) &&
  !isOn(voucher.settings.AllowZeroValueInVoucher) &&
  !isOn(voucher.settings.HideRateAndAmountOptions);

/** Whether goods leave without a bill, and with somebody who can say no rate. Half-finished ones have none, and a bill will ask for it. */
const isLeftOpen = ({ kind, mayChangeRates }: JudgedVoucher): boolean =>
  !mayChangeRates && kind.trade === 'sells' && !!kind.stock && !kind.ledger;

export const voucherRules = {
  party: rule('Account is required', ({ kind, isCounter, party }) => !party && needsParty(kind, isCounter)),
  bothSides: rule(
    'Dr/Cr Amount cannot be zero.',
    ({ kind, entries }) => kind.rows === 'ledger' && (!sum(entries, 'Debit') || !sum(entries, 'Credit')),
  ),
  equalSides: rule(
    'Debit And Credit Should Be Equal',
    ({ kind, entries }) => kind.rows === 'ledger' && roundTo(sum(entries, 'Debit') - sum(entries, 'Credit'), 2) !== 0,
  ),
  profitAndLoss: rule(
    'Profit & Loss Account Cannot Be Used In Regular Entries',
    ({ kind, TDTO, entries, company }) =>
      kind.rows === 'ledger' &&
      !isOn(TDTO.IsTransferEntry) &&
      entries.some(({ AccountID }) => AccountID && AccountID === company.ProfitLossAccountID),
  ),
  item: rule('Voucher should have atleast one item.', ({ kind, items }) => kind.rows === 'items' && !items.length),
  qty: rule('Qty is required.', (voucher) => voucher.items.some((row) => lacksQty(voucher, row))),
  amount: rule('Amount cannot be zero.', (voucher) => voucher.kind.rows !== 'items' && isWorthless(voucher)),
  // A spare part that is changed under warranty stands alone in its bill.
  worth: rule(
    'Amount cannot be zero. Type the rate of the goods, or 0 where they cost nothing.',
    (voucher) =>
      voucher.kind.rows === 'items' &&
      isWorthless(voucher) &&
      !isLeftOpen(voucher) &&
      !voucher.items.every((row) => isGiven(voucher.kind, row)),
  ),
  belowZero: rule(
    'This bill comes to less than nothing. Take goods back by a return.',
    ({ kind, TDTO, items, settings }) =>
      // Elsewhere no row can be below zero, and that is said first.
      isOn(settings.AllowNegativeQty) &&
      kind.rows === 'items' &&
      !!kind.ledger &&
      ZeroIfNull(TDTO.Amount) < 0 &&
      // Over the counter goods come back on the bill.
      !items.some(({ IsReturn }) => isOn(IsReturn)),
  ),
  order: rule(
    'Enter P.O.Details',
    ({ kind, party, BMDDTO, company }) =>
      isOn(company.PODetailsRequired) &&
      // Who walks in from the street has no order.
      !!party &&
      kind.trade === 'sells' &&
      kind.behaviour === 1 &&
      !kind.internal &&
      !BMDDTO.PONo,
  ),
  seller: rule(
    'Sales Person is required.',
    ({ kind, TDTO, items, settings, sellers }) =>
      isOn(settings.SalesPersonRequired) &&
      !kind.internal &&
      !isReturn(kind) &&
      // Where one person sells, nobody has to be chosen.
      sellers > 1 &&
      !TDTO.SalesPersonUserID &&
      // Each row can name its own. What comes back may have been sold by nobody.
      !(items.length && items.every((row) => row.SalesPersonUserID || isOn(row.IsReturn))),
  ),

  statType: rule('Stat Type is required.', ({ kind, TDTO }) => kind.rows === 'taxes' && !TDTO.GSTStatType),
  registered: rule(
    'This Account Doesnot Have GST No. It Should Be A Reverse Charge Entry.',
    ({ kind, partyGSTNo, TDTO, company }) =>
      kind.name === 'GST Inward' &&
      !partyGSTNo &&
      TDTO.GSTStatType === GSTStatTypes.GSTInward_Purchase &&
      // Without GST an entry holds what was paid, and is in no return.
      isOn(company.EnableGST ?? true),
  ),
  warehouses: rule(
    'From/To Warehouse is required.',
    ({ kind, BMDDTO }) => kind.name === 'Stock Transfer' && !(BMDDTO.FromWarehouseID && BMDDTO.ToWarehouseID),
  ),
  otherWarehouse: rule(
    'From/To Warehouse cannot be same.',
    ({ kind, BMDDTO }) => kind.name === 'Stock Transfer' && BMDDTO.FromWarehouseID === BMDDTO.ToWarehouseID,
  ),
  sentBefore: rule(
    'Cannot Save Location Inward Voucher directly. Use Location Outward to generate Location Inward entry.',
    ({ kind }) => kind.name === 'Location Inward',
  ),
} satisfies Record<string, VoucherRule>;

/** Each side says by name when it asks a rule: the compiler finds one that is asked on the other alone. */
export type RuleName = keyof typeof voucherRules;
