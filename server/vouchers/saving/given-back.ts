import { isReturn } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { BDDTO } from '../../../src/app/core/records/voucher.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { amountText, roundTo } from '../../../src/app/kit/numbers.ts';
import type { Context } from '../../basics/context.ts';
import { prepared } from '../../basics/database.ts';
import { number } from '../../basics/values.ts';
import { accountScreens } from '../../masters/business/groups.ts';
import { isMoney } from '../../masters/business/program-ledgers.ts';
import { piecesFor } from '../earlier/open-lines.ts';
import { paidForOne } from '../earlier/sold-lines.ts';
import { postingsOf } from '../money/double-entry.ts';
import { inBooks } from '../record/currency.ts';
import { storedRow } from '../record/stored-rows.ts';
import { piecesOf, sum } from '../record/sums-of-rows.ts';
import type { Voucher } from '../record/voucher.ts';
import { firstOf } from './what-changed.ts';
import { titleOf, whatItSays } from './what-it-says.ts';

/*
 * Money leaves the till for goods that nobody has brought, and the bill that they name is a true one. Nothing but the person himself
 * could tell a false refund from a true one, so the log tells all of them, and owners read them in their list.
 */

/** What a new voucher gives back to customers, in words for its log. Undefined where it gives nothing back. */
export function whatIsGivenBack(context: Context, id: number, voucher: Voucher): string | undefined {
  const { kind } = voucher;
  if (kind.rows !== 'items') return withoutGoods(context, voucher);
  return kind.trade === 'sells' && kind.stock && !kind.internal ? withGoods(context, id, voucher) : undefined;
}

/** Goods that came back, whatever became of their worth. */
function withGoods(context: Context, id: number, { kind }: Voucher): string | undefined {
  const rows = rowsBack(context, id, isReturn(kind));
  if (!rows.length) return undefined;
  const paidOut = [...whatItSays(context, id).accounts.values()]
    .filter(({ isMoney, amount }) => isMoney && amount < 0)
    .map(({ name, amount }) => `${amountText(-amount)} from ${name}`);
  const above = roundTo(
    rows.reduce((total, row) => total + Math.max(0, row.above), 0),
    2,
  );
  const goods = firstOf(rows.map(({ text }) => text));
  const told = paidOut.length ? `${paidOut.join(' and ')} for ${goods}` : `${goods} came back`;
  // Amounts are rounded to a rupee here and there.
  return above > 1 ? `${amountText(above)} more than was paid: ${told}` : told;
}

/**
 * Money that customers got, and debts that are gone though nobody has paid them. The ledger tells both, whatever somebody has
 * entered for it: a payment, a credit note or a journal. What a receipt lets off stands in the list of discounts.
 */
function withoutGoods({ store }: Context, voucher: Voucher): string | undefined {
  const { kind, byProgram } = voucher;
  if (byProgram || kind.opening || kind.type === 'Receipt') return undefined;
  const sides = postingsOf(inBooks(voucher)).map(({ AccountID, amount }) => {
    const account = store.get('Account', AccountID) ?? {};
    const isCustomer = accountScreens(store, account.GroupID)[0] === 'Customer';
    return { name: account.AccountName, amount, isCustomer, isMoney: isMoney(account) };
  });
  /** What some of the accounts got, or gave, and how they are called. */
  const moved = (of: 'isCustomer' | 'isMoney', sign: 1 | -1) => {
    const own = sides.filter((side) => side[of] && side.amount * sign > 0);
    return { amount: Math.abs(sum(own, 'amount')), names: firstOf([...new Set(own.map(({ name }) => name))]) };
  };
  const [payers, till] = [moved('isCustomer', -1), moved('isMoney', -1)];
  const receivers = moved('isCustomer', 1);
  const refund = Math.min(receivers.amount, till.amount);
  const unpaid = roundTo(payers.amount - moved('isMoney', 1).amount, 2);
  const told = [
    ...(refund > 0 ? [`${amountText(refund)} from ${till.names} to ${receivers.names}`] : []),
    ...(unpaid > 0 ? [`${amountText(unpaid)} less is owed by ${payers.names}`] : []),
  ];
  return told.join(', ') || undefined;
}

/** The rows by which goods come back, each with its bill, and by how much it is worth more than was paid there. */
function rowsBack(context: Context, id: number, isAll: boolean): { text: string; above: number }[] {
  return prepared(
    context.database,
    `SELECT own.data, sold.data AS sold, sold.VouID, VoucherType, FullNo FROM items AS own
     LEFT JOIN items AS sold ON sold.BillingID = own.RefBillingID LEFT JOIN vouchers ON vouchers.VouID = sold.VouID
     WHERE own.VouID = ? AND (? OR own.Qty < 0) ORDER BY own.SNo`,
  )
    .all(id, Number(isAll))
    .map((found: Data) => {
      const row: BDDTO = storedRow(found.data);
      const pieces = piecesOf({ Qty: Math.abs(number(row.Qty)), Conversion: row.Conversion });
      const name = `${pieces} ${titleOf(row)}`;
      if (!found.sold) return { text: `${name} of no bill`, above: 0 };
      const sold: BDDTO = storedRow(found.sold);
      const paid = paidForOne(context, { VouID: found.VouID, row: sold }).net * piecesFor(row, sold);
      const given = paidForOne(context, { VouID: id, row }).net;
      return {
        text: `${name} of ${found.VoucherType} ${found.FullNo}`,
        above: (given - paid) * Math.abs(number(row.Qty)),
      };
    });
}
