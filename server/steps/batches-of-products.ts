import type { Records } from './records.ts';

/** Rows ask for the batches of their product, and a shop for clothes has one for each size and colour of each article. */
export function batchesOfProducts({ database }: Records): void {
  database.exec("CREATE INDEX batches_of_products ON records (data ->> '$.ProductID') WHERE kind = 'Batch'");
}
