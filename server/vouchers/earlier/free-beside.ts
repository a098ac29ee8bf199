import { isReturn, type VoucherKind } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { BDDTO } from '../../../src/app/core/records/voucher.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import type { Context } from '../../basics/context.ts';
import { prepared } from '../../basics/database.ts';
import { number } from '../../basics/values.ts';
import { sum } from '../record/sums-of-rows.ts';
import { itemsOf } from '../record/stored-rows.ts';
import { openLine } from './open-lines.ts';
import { leftBeside } from './sold-lines.ts';

/**
 * What comes along unasked with the lines that somebody takes from earlier documents: goods that were free there, in rows of their own.
 * They leave with the first of what was sold beside them, and come back with the last. `rows` are those of the voucher in hand, and
 * `except` is its id.
 */
export function freeBeside(
  context: Context,
  kind: VoucherKind,
  asked: readonly Data[],
  rows: readonly BDDTO[],
  except: number,
): Data[] {
  const document = prepared(context.database, 'SELECT VouID FROM items WHERE BillingID = ?');
  const documents = new Set(asked.map(({ BillingID }) => number(document.get(number(BillingID))?.VouID)));
  return [...documents].flatMap((VouID) => {
    const items = itemsOf(context, VouID);
    if (items.every(({ Qty }) => number(Qty))) return [];
    const lines = items.map((row) => {
      const { BillingID } = row;
      const here = rows.filter(({ RefBillingID }) => RefBillingID === BillingID);
      const own = asked.filter((line) => line.BillingID === BillingID);
      const { Pending } = openLine(context, BillingID, except);
      const left = leftBeside(Pending - sum(own, 'ImportQty', 4), row, here);
      return { BillingID, left, isFree: !number(row.Qty), isTaken: here.length + own.length > 0 };
    });
    if (isReturn(kind) && lines.some(({ isFree, left }) => !isFree && left > 0)) return [];
    return lines
      .filter(({ isFree, isTaken, left }) => isFree && !isTaken && left > 0)
      .map(({ BillingID, left }) => ({ BillingID, ImportQty: left }));
  });
}
