import type { Data } from '../../src/app/kit/data.ts';
import { type Context, Refusal } from '../context.ts';

/** What a voucher says of a batch; everything else belongs to the batch itself. */
const passing = ['Qty', 'Free', 'BillingID', 'SNo', 'Stock', 'Amount'];

/** Gives the batches of a voucher their ids. Only goods that come in can bring new ones. */
export function storeBatches({ store }: Context, batches: readonly Data[], behaviour: 1 | -1): Data[] {
  return batches.map((batch) => {
    if (Number(batch['BatchID'])) return batch;
    const known = store
      .list('Batch', batch['BatchName'])
      .find(({ ProductID, BatchName }) => ProductID === batch['ProductID'] && BatchName === batch['BatchName']);
    if (!known && behaviour === 1) throw new Refusal(`Batch "${batch['BatchName']}" does not exist.`);
    const fresh = Object.fromEntries(Object.entries(batch).filter(([field]) => !passing.includes(field)));
    return { ...batch, BatchID: (known ?? store.put('Batch', fresh))['BatchID'] };
  });
}
