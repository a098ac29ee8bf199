import { needsAccount, PaymentTypes } from '../../../src/app/core/constants/vocabulary.ts';
import { isReturn, type VoucherKind } from '../../../src/app/core/constants/voucher-kinds.ts';
import { isExchanged } from '../../../src/app/core/voucher-rules.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { amountText, roundTo } from '../../../src/app/kit/numbers.ts';
import { type Context, Refusal } from '../../basics/context.ts';
import { number } from '../../basics/values.ts';
import { specialRights } from '../../masters/business/roles.ts';
import { setup, voucherSettings } from '../../masters/business/settings.ts';
import { currencyOf } from '../record/currency.ts';
import { kindOfSeries } from '../record/series.ts';
import { sum } from '../record/sums-of-rows.ts';
import type { Voucher, VoucherBefore } from '../record/voucher.ts';
import { linesBilled, openAdvances } from './advances.ts';
import { settledBy } from './double-entry.ts';

/** How a bill is paid: by modes that the business keeps, each with an account and with what it asks for. */

/**
 * Whether whoever writes a bill wants all that is left of it to be paid in cash. How a stored one was paid, its type does not
 * tell: `howPaid` does.
 */
export const isWantedInCash = ({ BMDTO, BMPList }: Data): boolean => BMDTO?.BillType === 'CASH' && !BMPList?.length;

/**
 * Whether returned goods are exchanged, and nothing is paid out for them. A stored return stays what it was as long as it is that
 * of the same party: money that has left the till does not come back with a setting.
 */
export const isForExchange = (
  { store }: Context,
  { kind, AccountID }: Payer,
  before?: Pick<VoucherBefore, 'AccountID' | 'records'>,
): boolean =>
  before?.AccountID === AccountID
    ? isOn(before.records.BMDTO?.IsExchanged)
    : isExchanged(kind, AccountID, setup(store).Company);

/** The modes that a voucher offers, in their order. Those by which it was paid already stay on it. An advance is money. */
export function offeredModes({ store }: Context, VoucherTypeID: number, paid: readonly Data[]): Data[] {
  const settings = voucherSettings(store, VoucherTypeID);
  const { advance } = kindOfSeries(store, VoucherTypeID);
  const place = ({ SortOrder, ModeOfPaymentID }: Data) => number(SortOrder) || ModeOfPaymentID;
  const isOffered = ({ IsInactive, ModeOfPaymentType }: Data) =>
    !isOn(IsInactive) &&
    !isOn(settings[`Block${ModeOfPaymentType as 'Card' | 'Cash'}ModeOfPayments`]) &&
    (!advance || needsAccount(ModeOfPaymentType));
  return store
    .list('ModeOfPayment')
    .filter((mode) => isOffered(mode) || paid.some((row) => row.ModeOfPaymentID === mode.ModeOfPaymentID))
    .sort((one, other) => place(one) - place(other) || one.ModeOfPaymentID - other.ModeOfPaymentID);
}

/** What customers pay on top when they choose this mode. Nobody is charged for what stays owed or goes back. */
export const chargeRate = (mode: Data, kind: VoucherKind): number =>
  kind.ledger && kind.trade === 'sells' && !isReturn(kind) && needsAccount(mode.ModeOfPaymentType)
    ? number(mode.ServiceCharge)
    : 0;
/*
 * Clients know a payment by what is taken from the card, the charge for it included. Books keep the part of the bill that it
 * pays, and the charge beside it.
 */

export const asTaken = (row: Data): Data => ({ ...row, Amount: roundTo(number(row.Amount) + number(row.SCAmount), 2) });

export const asKept = (row: Data): Data => ({ ...row, Amount: roundTo(number(row.Amount) - number(row.SCAmount), 2) });

interface Payer {
  kind: VoucherKind;
  AccountID: number;
}

/**
 * The payments as they are stored: where the money goes, and what it costs to pay so, is the mode's affair. Payments that
 * the voucher `before` had keep their terms. Refuses what a mode asks for and did not get.
 */
export function paymentsOf(
  { store }: Context,
  { kind, AccountID: party }: Payer,
  rows: readonly Data[],
  before: readonly Data[] = [],
): Data[] {
  return rows.map((row) => {
    const mode = store.get('ModeOfPayment', row.ModeOfPaymentID);
    if (!mode) throw new Refusal('This mode of payment does not exist any more.');
    const { ModeOfPaymentName } = mode;
    const known = before.find((other) => other.ModeOfPaymentID === row.ModeOfPaymentID);
    if (!known) checkDemands(mode, row, party);
    const moves = needsAccount(mode.ModeOfPaymentType);
    const AccountID = moves ? number(known?.AccountID) || number(mode.AccountID) : 0;
    if (moves && !AccountID) throw new Refusal(`The mode of payment "${ModeOfPaymentName}" has no account yet.`);
    const SCRate = known ? number(known.SCRate) : chargeRate(mode, kind);
    const SCAmount = roundTo((number(row.Amount) * SCRate) / 100, 2);
    return { ...row, ModeOfPaymentName, AccountID, SCRate, SCAmount };
  });
}

/** Tells whoever sells to a known customer how the rest can stay owed. Owners may have given up the mode for it. */
export function howToOwe(context: Context, VoucherTypeID: number, { kind, AccountID }: Payer): string {
  const isCredit = ({ ModeOfPaymentType }: Data) => ModeOfPaymentType === PaymentTypes.CREDIT;
  const isSale = kind.ledger && kind.trade === 'sells' && !isReturn(kind);
  if (!isSale || !AccountID) return '';
  const mode = offeredModes(context, VoucherTypeID, []).find(isCredit);
  return mode
    ? ` What the customer is to owe stands beside "${mode.ModeOfPaymentName}".`
    : ' To let the customer owe it, add a mode of payment of the type "Credit".';
}

/** How much of a bill is paid by credit notes of the party. */
export const paidByNotes = ({ store }: Context, payments: readonly Data[]): number => {
  const { CreditNoteMOPID } = setup(store).Company;
  return sum(
    payments.filter((row) => row.ModeOfPaymentID === CreditNoteMOPID),
    'Amount',
  );
};

/** What a customer hands over and gets back. What stays owed was not received. */
export function handedOver({ store }: Context, typed: readonly Data[], due: number): Data {
  const isMoney = ({ ModeOfPaymentID }: Data) =>
    needsAccount(store.get('ModeOfPayment', ModeOfPaymentID)?.ModeOfPaymentType);
  const AmountReceived = Math.max(0, sum(typed.filter(isMoney), 'Amount'));
  return { AmountReceived, AmountRefund: Math.max(0, roundTo(AmountReceived - due, 2)) };
}

/** Refuses to take more for paid than the chosen credit notes are worth. What was paid so before stays. */
export function checkNotes(context: Context, voucher: Voucher, before?: VoucherBefore): void {
  const { AccountID, items, payments, references, records } = voucher;
  const typed = paidByNotes(context, payments);
  if (typed <= 0 || typed === paidByNotes(context, before?.records.BMPList ?? [])) return;
  // What was paid in advance for its goods, a new bill takes by itself.
  const taken = before ? [] : openAdvances(context.database, linesBilled(items), AccountID).map(({ VouID }) => VouID);
  const chosen = references.filter(({ RefType, RefVouID }) => RefType === 'AR' && !taken.includes(RefVouID));
  const worth = roundTo(
    chosen.reduce((total, note) => total + settledBy(note), 0),
    2,
  );
  // Notes are worth rupees. In another currency they pay as much, to the nearest cent.
  const { ForexRate } = currencyOf(context.store, records.TDTO);
  const paid = roundTo(typed * ForexRate, 2);
  if (Math.abs(paid - worth) > (ForexRate === 1 ? 0 : ForexRate / 200))
    throw new Refusal(
      `The chosen credit notes pay ${amountText(worth)}, not ${amountText(paid)}. Please choose them again.`,
    );
}

/**
 * Money is given back only by those whom the business trusts with it, and for goods: whoever books a card for more than a bill
 * could else take the rest out of the till.
 */
export function checkRefunds(context: Context, payments: readonly Data[]): void {
  if (context.isAdmin || !payments.some(({ Amount }) => number(Amount) < 0)) return;
  if (!isOn(specialRights(context).CanAllowRefundInPOS))
    throw new Refusal('Amount cannot be negative: your role does not let you give money back.');
  if (payments.some(({ Amount }) => number(Amount) > 0))
    throw new Refusal('Nobody pays and gets money back by one bill. Enter only what is left to pay.');
}

/**
 * Over the counter people type what they are handed, which may be more than is due. The till keeps only what the other ways
 * to pay leave open.
 */
export function withoutChange({ store }: Context, rows: readonly Data[], due: number, isStored = false): Data[] {
  const change = roundTo(sum(rows, 'Amount') - due, 2);
  if (change <= 0 || due < 0) return [...rows];
  const isCash = ({ ModeOfPaymentID }: Data) =>
    store.get('ModeOfPayment', ModeOfPaymentID)?.ModeOfPaymentType === 'Cash';
  const cash = rows.find((row) => isCash(row) && row.Amount >= change);
  if (!cash) {
    const refused = `Only cash can be given back, and ${amountText(change)} too much is paid otherwise.`;
    // Whoever typed less beside the card, and opened the till, would have a till that the books do not know.
    const way =
      ' Leave this bill as it is, and take the goods back on a new one with the type "RETURN": it pays out the cash.';
    throw new Refusal(refused + (isStored ? way : ''));
  }
  const kept = { ...cash, Amount: roundTo(cash.Amount - change, 2) };
  return rows.map((row) => (row === cash ? kept : row)).filter(({ Amount }) => Amount);
}

function checkDemands(mode: Data, { Remarks }: Data, party: number): void {
  const { ModeOfPaymentName, ModeOfPaymentType, IsCustomerNameRequired, IsBankNameRequired, IsDocNoRequired } = mode;
  if (!party && (isOn(IsCustomerNameRequired) || !needsAccount(ModeOfPaymentType)))
    throw new Refusal(`Choose the customer who pays by "${ModeOfPaymentName}".`);
  const asked = [isOn(IsBankNameRequired) && 'bank', isOn(IsDocNoRequired) && 'document number'].filter(Boolean);
  if (asked.length && !String(Remarks ?? '').trim())
    throw new Refusal(`"${ModeOfPaymentName}" requires the ${asked.join(' and the ')}: type it into "Remarks".`);
}
