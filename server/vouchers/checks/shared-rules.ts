import { PaymentTypes } from '../../../src/app/core/constants/vocabulary.ts';
import { type JudgedVoucher, type RuleName, voucherRules } from '../../../src/app/core/voucher-rules.ts';
import { type Data, isOffered, isOn } from '../../../src/app/kit/data.ts';
import { type Context, Refusal } from '../../basics/context.ts';
import { ledgers } from '../../masters/business/program-ledgers.ts';
import { mayChangeRates } from '../../masters/business/roles.ts';
import { defaultLedgers, setup, voucherSettings } from '../../masters/business/settings.ts';
import { salesPersons } from '../../masters/business/users.ts';
import { howPaid, paidNow } from '../money/how-paid.ts';
import type { PaidBy } from '../money/modes-of-bills.ts';
import { offeredModes } from '../money/payments.ts';
import type { Voucher, VoucherBefore } from '../record/voucher.ts';
import { refuseUnpriced } from './rate-checks.ts';

/** The points of a save at which rules are asked. */
type Stage = 'first' | 'accounting' | 'newAccounting' | 'money' | 'entries' | 'places' | 'finished';

/** What only screens asked could be left out by whoever sends a request without one. */
const asked: Record<RuleName, readonly Stage[]> = {
  party: ['first'],
  sentBefore: ['first'],
  item: ['first'],
  qty: ['first'],
  statType: ['accounting'],
  registered: ['newAccounting'],
  amount: ['money'],
  worth: ['finished'],
  belowZero: ['finished'],
  bothSides: ['entries'],
  equalSides: ['entries'],
  profitAndLoss: ['entries'],
  warehouses: ['places'],
  otherWarehouse: ['places'],
  order: ['finished'],
  seller: ['finished'],
};

/** A voucher as rules judge it, one that is about to be saved or one that is stored. */
type Judged = Pick<Voucher, 'kind' | 'AccountID' | 'items' | 'records' | 'VoucherTypeID' | 'CompanyID' | 'LocationID'> &
  Partial<Pick<Voucher, 'entries' | 'defaults'>>;

function judged(context: Context, voucher: Judged): JudgedVoucher {
  const { store } = context;
  const { kind, AccountID, items, entries = [], defaults = defaultLedgers(store), records, VoucherTypeID } = voucher;
  return {
    kind,
    isCounter: !!kind.pos,
    // Who buys at the counter without a name stands for the till.
    party: kind.pos && kind.rows === 'items' && AccountID === defaults.Cash ? 0 : AccountID,
    partyGSTNo: store.get('Account', AccountID)?.Detail?.GSTNo ?? '',
    TDTO: records.TDTO,
    BMDDTO: records.BMDDTO,
    items,
    entries,
    settings: voucherSettings(store, VoucherTypeID),
    company: { ...setup(store).Company, ProfitLossAccountID: ledgers.broughtForward },
    sellers: salesPersons(store, kind.trade, voucher).filter(isOffered).length,
    mayChangeRates: mayChangeRates(context),
  };
}

/** Refuses a voucher that breaks a rule of this stage. What `before` lacked already, nobody is asked for. */
export function keepRules(voucher: Voucher, context: Context, stage: Stage, before?: VoucherBefore): void {
  const [now, then] = [judged(context, voucher), before && judged(context, before)];
  const names = (Object.keys(asked) as RuleName[]).filter((name) => asked[name].includes(stage));
  const broken = names.find((name) => {
    const { isBroken } = voucherRules[name];
    return isBroken(now) && !(then && isBroken(then));
  });
  if (broken) throw new Refusal(voucherRules[broken].message);
}

/**
 * Refuses a voucher without what the business wants people to say in it. Screens ask for it before they save, but a window
 * may have been open when the setting changed. What the program writes by itself is not asked.
 */
export function refuseUnfinished(voucher: Voucher, context: Context, before?: VoucherBefore): void {
  const { kind, records, VoucherTypeID } = voucher;
  if (context.caller.kind !== 'User') return;
  refuseCash(voucher, context, before);
  if (kind.rows !== 'items') return;
  const refuse = (broken: unknown, message: string) => {
    if (broken) throw new Refusal(message);
  };

  // Goods without a price are named before their sum is told.
  refuseUnpriced(voucher, context, before);
  // An old bill may have been written before the business wanted that.
  keepRules(voucher, context, 'finished', before);

  const paid: Data[] = records.BMPList ?? [];
  const offered = offeredModes(context, VoucherTypeID, before?.records.BMPList ?? []);
  const other = paid.find((row) => !offered.some((mode) => mode.ModeOfPaymentID === row.ModeOfPaymentID));
  // An advance says by itself how it can be paid.
  refuse(other && !kind.advance, `"${other?.ModeOfPaymentName}" is not taken in vouchers of this series.`);
}

/** Refuses cash where the series takes none, unless the voucher was paid so before. */
function refuseCash(voucher: Voucher, { store, database }: Context, before?: VoucherBefore): void {
  const isBlocked = isOn(voucherSettings(store, voucher.VoucherTypeID).BlockCashModeOfPayments);
  if (!voucher.kind.ledger || !isBlocked) return;
  const isCash = ({ type }: PaidBy) => type === PaymentTypes.CASH;
  const wasCash = before && howPaid(database, [before.VouID]).get(before.VouID)!.modes.some(isCash);
  if (!wasCash && paidNow(database, voucher).some(isCash))
    throw new Refusal('Cash is not taken in vouchers of this series.');
}
