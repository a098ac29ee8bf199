import { isReturn, takesInactive, type VoucherKind } from '../../../src/app/core/constants/voucher-kinds.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { dayText } from '../../../src/app/kit/dates.ts';
import { amountText, roundTo } from '../../../src/app/kit/numbers.ts';
import { askFirst, type Context, Refusal } from '../../basics/context.ts';
import { prepared } from '../../basics/database.ts';
import type { Store } from '../../basics/store.ts';
import { dayOf, today } from '../../basics/time.ts';
import { number } from '../../basics/values.ts';
import { accountGroups, groupsBelow } from '../../masters/business/groups.ts';
import { setup } from '../../masters/business/settings.ts';
import { unbilledWorth } from '../earlier/open-lines.ts';
import { postingsOf } from '../money/double-entry.ts';
import { daysOpen, isDated, openBills, withoutCredit } from '../money/open-bills.ts';
import { isWantedInCash } from '../money/payments.ts';
import { inBooks } from '../record/currency.ts';
import { rowsBefore } from '../record/stored-rows.ts';
import { sum } from '../record/sums-of-rows.ts';
import type { ScreenState, Voucher, VoucherBefore } from '../record/voucher.ts';
import { hasMoved } from '../stock/where-goods-lie.ts';

/** Whom one can buy from and sell to: customers, vendors, accounts that are used as both, and who pays cash. */
export function parties(store: Store): (account: Data) => boolean {
  const groups = groupsBelow(store, accountGroups.customers, accountGroups.vendors, accountGroups.cash);
  return ({ GroupID, UseAsDrCr }) => groups.has(GroupID) || isOn(UseAsDrCr);
}

/** Refuses accounts that are nobody to trade with, and those with whom the business has stopped to. */
function refuseStranger({ store, caller }: Context, kind: VoucherKind, account: Data): void {
  if (kind.rows !== 'items' || kind.internal) return;
  const { AccountName, Detail = {} } = account;
  if (!parties(store)(account)) throw new Refusal(`"${AccountName}" is no customer or vendor.`);
  // From whom the business has stopped to buy or sell, it still wants its goods back.
  if (isReturn(kind)) return;
  // The reason is for the staff.
  const reason = caller.kind === 'User' && Detail.Reason;
  if (isOn(Detail.StopTransactions))
    throw new Refusal(['Transactions are stopped for', `"${AccountName}".`, reason].filter(Boolean).join(' '));
}

/** Refuses goods that are bought and sold no more. `isTraded` is false where they come or go back, or are moved and counted. */
export function refuseStopped({ ProductName, StopTransactions }: Data, isTraded: boolean): void {
  if (isTraded && isOn(StopTransactions)) throw new Refusal(`Transactions are stopped for "${ProductName}".`);
}

/** What a customer will owe by a sale, if he does not pay at once. `except` is the voucher in hand as it was stored. */
interface Credit {
  owed: number;
  except?: number;
  /** The rows of the voucher in hand. What they bill of delivery notes is owed by them already. */
  rows?: readonly Data[];
}

type Setting = 'CreditLimitExceed' | 'CreditDaysExceed' | 'DLExpiryExceed';

/** What speaks against a sale to this customer, by the setting that says what follows from it. */
function problems(context: Context, account: Data, credit?: Credit): [Setting, string][] {
  const { AccountID, Detail = {} } = account;
  const [limit, days] = [number(Detail.CreditLimit), number(Detail.CreditDays)];
  const found: [Setting, string][] = [];
  if (credit && limit) {
    const { balance } = context.database
      .prepare(
        `SELECT round(coalesce(sum(Debit - Credit), 0), 2) AS balance FROM postings
         WHERE AccountID = ? AND CompanyID = ? AND VouID <> ?`,
      )
      .get(AccountID, context.place.CompanyID, credit.except ?? 0)!;
    const sent = unbilledWorth(context, AccountID, credit.rows, credit.except);
    const owed = roundTo(number(balance) + sent + credit.owed, 2);
    if (owed > limit)
      found.push(['CreditLimitExceed', `Credit limit exceeded: ${amountText(owed)} of ${amountText(limit)}.`]);
  }
  if (credit && days) {
    const bills = withoutCredit(openBills(context, AccountID, credit.except), 'Pending');
    const oldest = bills.find((bill) => !bill.isOnAccount && isDated(bill));
    const age = oldest ? daysOpen(oldest, oldest.VouDate, today()) : 0;
    if (age > days) found.push(['CreditDaysExceed', `Credit days exceeded: ${age} of ${days}.`]);
  }
  const licence = dayOf(Detail.DLExpiry);
  if (licence && licence < today()) found.push(['DLExpiryExceed', `Drug licence expired on ${dayText(licence)}.`]);
  return found;
}

interface Warning {
  setting: Setting;
  text: string;
}

/**
 * Refuses a sale that is to be blocked, and answers what the person should know about it otherwise. While the party is only
 * being chosen, nobody knows yet whether it pays at once: then nothing is refused for the sake of its credit.
 */
function warnings(context: Context, account: Data, credit: Credit | undefined, isChosen: boolean): Warning[] {
  const { AMSetup } = setup(context.store);
  const found = problems(context, account, credit).map(([setting, text]) => {
    const action = AMSetup[setting] === 'AccountWise' ? account[setting] : AMSetup[setting];
    const isBlocked = action === 'Block' && !(isChosen && setting !== 'DLExpiryExceed');
    return { isBlocked, action, setting, text };
  });
  const blocked = found.filter(({ isBlocked }) => isBlocked);
  if (blocked.length) throw new Refusal(`"${account.AccountName}": ${blocked.map(({ text }) => text).join(' ')}`);
  return found.filter(({ action }) => action === 'Alert' || action === 'Block');
}

const textOf = (warnings: readonly Warning[]) => warnings.map(({ text }) => text).join(' ');

/** Goods leave or are billed. Orders and quotations promise them only. */
const gives = ({ trade, behaviour, internal, ledger, stock }: VoucherKind): boolean =>
  trade === 'sells' && behaviour === 1 && !internal && !!(ledger || stock);

/** What to tell somebody who has just chosen this party for a voucher. */
export function greeting(context: Context, kind: VoucherKind, account: Data, { TDTO, BMDTO }: ScreenState): string {
  refuseStranger(context, kind, account);
  const credit = isWantedInCash({ BMDTO }) ? undefined : { owed: 0, except: number(TDTO?.VouID) };
  return gives(kind) ? textOf(warnings(context, account, credit, true)) : '';
}

/** What the party of a saved voucher owes by it. */
const owedBy = ({ database }: Context, { VouID, AccountID }: Data): number =>
  Number(
    prepared(
      database,
      'SELECT round(coalesce(sum(Debit - Credit), 0), 2) AS owed FROM postings WHERE VouID = ? AND AccountID = ?',
    ).get(VouID, AccountID)!.owed,
  );

/** Limits hold for what is new in a voucher: an old bill can be corrected, whatever has become of the party since. */
export function checkLimits(voucher: Voucher, context: Context, before?: VoucherBefore): void {
  const { kind, items, AccountID, Amount } = voucher;
  const { database, store } = context;
  if (kind.rows !== 'items') return;
  const saved = rowsBefore(before);
  // What has left or come with a note has to be billed.
  const fresh = items.filter((row) => !hasMoved(database, row.RefBillingID, kind));
  for (const row of fresh) {
    const old = saved.get(row.BillingID);
    if (old?.ProductID !== row.ProductID || number(row.Qty) > number(old!.Qty))
      refuseStopped(store.get('Product', row.ProductID)!, !takesInactive(kind) && !isOn(row.IsReturn));
  }
  const account = store.get('Account', AccountID);
  const isSame = before?.AccountID === AccountID;
  if (!account || !fresh.length) return;
  const booked = inBooks(voucher);
  const own = postingsOf(booked).filter((posting) => posting.AccountID === AccountID);
  const owed = kind.ledger ? sum(own, 'amount') : booked.Amount;
  // A bill of the same amount owes more when it is paid no more.
  if (isSame && Amount <= before!.Amount && (!kind.ledger || owed <= owedBy(context, before!))) return;
  refuseStranger(context, kind, account);
  if (!gives(kind)) return;
  const credit = owed > 0 ? { owed, rows: items, except: before?.VouID } : undefined;
  const found = warnings(context, account, credit, false);
  // How late a party is, its screen told when somebody chose it. What it will owe is known only now.
  const limit = found.filter(({ setting }) => setting === 'CreditLimitExceed');
  if (limit.length && !voucher.byProgram) askFirst(context, `"${account.AccountName}": ${textOf(limit)}`);
}
