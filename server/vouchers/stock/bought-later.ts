import type { DatabaseSync } from 'node:sqlite';
import type { KindName } from '../../../src/app/core/constants/voucher-kinds.ts';
import { prepared } from '../../basics/database.ts';

/*
 * Goods can be used before they are bought: wood comes with a receipt note, becomes furniture, and its bill is written weeks later.
 * Such pieces have cost what the next ones did that the business got, in the order in which they were used.
 */

/** So many pieces that are missing, and what is known of their cost. */
export interface Later {
  cost: number;
  /** These have not been bought yet. */
  unknown: number;
}

/** Goods that only change their place are none that the business gets. */
const moves: readonly KindName[] = ['Stock Transfer', 'Location Outward', 'Location Inward'];

/** What pieces have cost that were missing at the end of a day: those from the first up to the last, counted from the oldest. */
export function boughtLater(
  database: DatabaseSync,
  company: number,
  { ProductID, BatchID }: Record<'ProductID' | 'BatchID', number>,
  day: string,
  first: number,
  last: number,
): Later {
  const came = prepared(
    database,
    `SELECT Owned, Cost FROM movements CROSS JOIN vouchers USING (VouID)
     WHERE movements.CompanyID = ? AND ProductID = ? AND BatchID = ? AND movements.VouDate > ? AND Owned > 0
       AND VoucherType NOT IN (${moves.map((kind) => `'${kind}'`).join()})
     ORDER BY movements.VouDate, VouID, MovementID`,
  );
  const later: Later = { cost: 0, unknown: last - first };
  let pieces = 0;
  for (const { Owned, Cost } of came.iterate(company, ProductID, BatchID, day)) {
    if (pieces >= last) break;
    const until = pieces + Number(Owned);
    const taken = Math.max(0, Math.min(until, last) - Math.max(pieces, first));
    // What came back from a customer, or was found, tells no cost.
    if (Cost !== null) {
      later.cost += (Number(Cost) * taken) / Number(Owned);
      later.unknown -= taken;
    }
    pieces = until;
  }
  return later;
}
