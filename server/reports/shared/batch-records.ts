import type { Data } from '../../../src/app/kit/data.ts';
import type { Context } from '../../basics/context.ts';
import { expiryOf } from '../../masters/goods/batches.ts';
import { among, rowsWhere } from './clauses.ts';

/** The records of some batches, by their ids. Most that ever were are gone, so not all are read. */
export function batchRecords(context: Context, ids: ReadonlySet<unknown>): Map<unknown, Data> {
  const records = rowsWhere(context, ['SELECT data FROM records'], [["kind = 'Batch'"], among('id', ids)]);
  return new Map(records.map(({ data }) => JSON.parse(data)).map((batch: Data) => [batch.BatchID, batch]));
}

/**
 * What a batch says of its goods: two makers can make one medicine, and fill it into other packs. Where a batch says nothing, its
 * product does.
 */
export function saidByBatches({ store }: Context): (batch: Data) => Data {
  const [makers, packings] = [store.names('Mfr'), store.names('Packing')];
  return (batch) => {
    const [MfrName, Packing] = [makers.get(batch.MfrID), packings.get(batch.PackingID)];
    return {
      ...{ MfgDate: batch.MfgDate, Expiry: expiryOf(batch) },
      ...(MfrName && { MfrName }),
      ...(Packing && { Packing }),
    };
  };
}
