import type { Data } from '../../../src/app/kit/data.ts';
import type { Context } from '../../basics/context.ts';

/*
 * Each batch has a code of its own on its labels. Names such as "M" belong to many articles, and change; what hangs on goods
 * means the same goods for ever.
 */

/** The batch that a label belongs to; 0 for a text that stands on none. */
export const batchLabelled = ({ database }: Context, code: string): number =>
  Number(database.prepare('SELECT BatchID FROM labels WHERE Code = ?').get(code)?.BatchID ?? 0);

/** What stands on the labels of a batch, once some were printed. */
export const labelOf = ({ database }: Context, BatchID: unknown): string | undefined =>
  database
    .prepare('SELECT Code FROM labels WHERE BatchID = ? AND IsOwn ORDER BY Code LIMIT 1')
    .get(Number(BatchID) || 0)?.Code as string | undefined;

/** Gives codes to the batches that have none yet. Whatever means something else already stays with that. */
export function giveLabels(context: Context, batches: readonly Data[]): void {
  const { database, store } = context;
  const insert = database.prepare('INSERT INTO labels VALUES (?, ?, 1)');
  const isTaken = (code: string) =>
    !!batchLabelled(context, code) || store.productsCoded(code).length > 0 || store.namesakes('Batch', code).length > 0;
  for (const { BatchID } of batches) {
    if (labelOf(context, BatchID)) continue;
    // Screens know a scanner by how fast it types, and take fewer letters for those of a person.
    const own = `B${String(BatchID).padStart(5, '0')}`;
    let code = own;
    for (let more = 1; isTaken(code); more += 1) code = `${own}-${more}`;
    insert.run(code, BatchID);
  }
}
