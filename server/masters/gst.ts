import type { Data } from '../../src/app/kit/data.ts';
import type { Store } from '../store.ts';
import { dayOf, today } from '../time.ts';

/** The rate rows of a GST class, the oldest first. */
export const ratesOf = (store: Store, classID: unknown): Data[] =>
  store
    .list('GSTRate')
    .filter((row) => row['GSTClassID'] === Number(classID))
    .sort((one, other) => String(one['ApplicableFrom']).localeCompare(String(other['ApplicableFrom'])));

/** The row that holds on a day; undefined before the first. */
export const rateOn = (store: Store, classID: unknown, day = today()): Data | undefined =>
  ratesOf(store, classID).findLast((row) => dayOf(row['ApplicableFrom']) <= day);

/** The GST classes as pick lists show them, by the rate of today. */
export const gstClasses = (store: Store): Data[] =>
  store
    .list('GSTClass')
    .filter((entry) => !entry['IsInactive'])
    .map(({ GSTClassID, GSTClassName }) => ({
      GSTClassID,
      GSTClassName,
      GSTClass: `${rateOn(store, GSTClassID)?.['IGSTRate'] ?? 0}% (${GSTClassName})`,
    }));

/** The ledger to which goods of a class are posted, by what is done with them and whether they cross a border. */
export function ledgerOf(
  store: Store,
  classID: unknown,
  day: string,
  voucherType: string,
  interstate: boolean,
): number {
  const trade = voucherType.startsWith('Sale') ? 'Sales' : 'Purchase';
  return Number(rateOn(store, classID, day)?.[`${interstate ? 'IGST' : ''}${trade}AccountID`]) || 0;
}
