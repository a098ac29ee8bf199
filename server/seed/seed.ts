import type { Book } from '../books.ts';
import { transaction } from '../database.ts';
import { seedCompany } from './sample-company.ts';
import { seedContracts } from './sample-contracts.ts';
import { seedMasters } from './sample-masters.ts';
import { seedVouchers } from './sample-vouchers.ts';

/** Fills a new book with a business that can be worked in at once. */
export function seed({ database, store }: Book): void {
  transaction(database, () => {
    seedCompany(store);
    seedMasters(store);
    seedContracts(store);
    seedVouchers(database, store);
  });
}
