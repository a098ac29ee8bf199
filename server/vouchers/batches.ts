import type { Data } from '../../src/app/kit/data.ts';
import type { Context } from '../context.ts';

/** The fields of a batch that stay when it is sold. */
const kept = (batch: Data): Data => {
  const { Qty: _, Free: __, BillingID: ___, SNo: ____, Stock: _____, Amount: ______, ...record } = batch;
  return record;
};

/** Gives the batches of a voucher their ids; those that came in with it are new. */
export function storeBatches({ store }: Context, batches: readonly Data[]): Data[] {
  return batches.map((batch) => {
    if (Number(batch['BatchID'])) return batch;
    const known = store
      .list('Batch', batch['BatchName'])
      .find(({ ProductID, BatchName }) => ProductID === batch['ProductID'] && BatchName === batch['BatchName']);
    return { ...batch, BatchID: (known ?? store.put('Batch', kept(batch)))['BatchID'] };
  });
}
