import { isReturn } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { BDDTO } from '../../../src/app/core/records/voucher.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { amountText, roundTo } from '../../../src/app/kit/numbers.ts';
import type { Context } from '../../basics/context.ts';
import { prepared } from '../../basics/database.ts';
import { number } from '../../basics/values.ts';
import { accountScreens } from '../../masters/business/groups.ts';
import { piecesFor } from '../earlier/open-lines.ts';
import { paidForOne } from '../earlier/sold-lines.ts';
import { storedRow } from '../record/stored-rows.ts';
import type { Voucher } from '../record/voucher.ts';
import { firstOf } from './what-changed.ts';
import { titleOf, whatItSays } from './what-it-says.ts';

/*
 * Money leaves the till for goods that nobody has brought, and the bill that they name is a true one. Nothing but the person himself
 * could tell a false refund from a true one, so the log tells all of them, and owners read them in their list.
 */

/**
 * What a new voucher gives back to a customer, in words for its log: goods that came back, whatever became of their worth, and money
 * that is paid to him or that he owes no more. Undefined where it gives nothing back.
 */
export function whatIsGivenBack(context: Context, id: number, voucher: Voucher): string | undefined {
  const { kind, AccountID, byProgram } = voucher;
  const isOfGoods = kind.trade === 'sells' && !!kind.stock && !kind.internal;
  const rows = isOfGoods ? rowsBack(context, id, isReturn(kind)) : [];
  const { GroupID } = context.store.get('Account', AccountID) ?? {};
  const isRefund =
    ['Payment', 'Credit Note'].includes(kind.type) &&
    !byProgram &&
    accountScreens(context.store, GroupID)[0] === 'Customer';
  if (!rows.length && !isRefund) return undefined;
  if (kind.type === 'Credit Note') return `${amountText(voucher.Amount)} let off`;

  const paidOut = [...whatItSays(context, id).accounts.values()]
    .filter(({ isMoney, amount }) => isMoney && amount < 0)
    .map(({ name, amount }) => `${amountText(-amount)} from ${name}`);
  const above = roundTo(
    rows.reduce((total, row) => total + Math.max(0, row.above), 0),
    2,
  );
  const goods = firstOf(rows.map(({ text }) => text));
  const money = paidOut.join(' and ');
  const told = money && goods ? `${money} for ${goods}` : money || `${goods} came back`;
  // Amounts are rounded to a rupee here and there.
  return above > 1 ? `${amountText(above)} more than was paid: ${told}` : told;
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
      const pieces = roundTo(Math.abs(number(row.Qty)) * (number(row.Conversion) || 1), 4);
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
