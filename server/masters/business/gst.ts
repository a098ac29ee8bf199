import type { VoucherKind } from '../../../src/app/core/constants/voucher-kinds.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { dashedDay } from '../../../src/app/kit/dates.ts';
import type { Store } from '../../basics/store.ts';
import { dayOf, later, today } from '../../basics/time.ts';
import { number } from '../../basics/values.ts';
import { setup } from './settings.ts';

/** The rate rows of all GST classes, the oldest first. */
const allRates = (store: Store): Data[] =>
  store.list('GSTRate').sort((one, other) => String(one.ApplicableFrom).localeCompare(String(other.ApplicableFrom)));

/** The rate rows of one class, the oldest first. */
export const ratesOf = (store: Store, classID: unknown): Data[] =>
  allRates(store).filter((row) => row.GSTClassID === Number(classID));

/**
 * The rate row of each class that holds on a day, by the class. Bills of earlier days are often typed after a class was made: its first
 * row holds for them, too.
 */
export function ratesOn(store: Store, day = today()): ReadonlyMap<unknown, Data> {
  const rates = new Map<unknown, Data>();
  for (const row of allRates(store))
    if (!rates.has(row.GSTClassID) || dayOf(row.ApplicableFrom) <= day) rates.set(row.GSTClassID, row);
  return rates;
}

/** Whether the business charges cess. Until it has decided that, it does if any goods carry some. */
export const chargesCess = (store: Store): boolean =>
  isOn(setup(store).Company.EnableTax3 ?? allRates(store).some((row) => Number(row.Tax3Rate) > 0));

/** Whether the business is under GST: on a day, or at all. */
export function isUnderGST(store: Store, day?: string): boolean {
  const { EnableGST = true, GSTStartDate } = setup(store).Company;
  return isOn(EnableGST) && (!day || dayOf(GSTStartDate) <= day);
}

/** What is left of a class's taxes on a day: none before the business came under GST, and cess only where it is charged. */
export function taxesInUse(store: Store, day: string): (taxes: Data) => Data {
  const taxed = isUnderGST(store, day);
  const cess = taxed && chargesCess(store);
  return ({ GSTRate, Tax3Rate }) => ({ GSTRate: taxed ? GSTRate : 0, Tax3Rate: cess ? Tax3Rate : 0 });
}

/** How many times higher a price is that holds the tax of a product. */
export const taxFactor = ({ GSTRate, Tax3Rate }: Data): number => 1 + (number(GSTRate) + number(Tax3Rate)) / 100;

/** What tells a class from others of the same rate: its cess, and the rate that its goods had before. */
function marksOf(store: Store, classID: unknown, day: string): string[] {
  const [last, before] = ratesOf(store, classID)
    .filter((row) => dayOf(row.ApplicableFrom) <= day)
    .reverse();
  const until = last && dashedDay(later(dayOf(last.ApplicableFrom), -1));
  return [
    ...(Number(last?.Tax3Rate) ? [`cess ${last.Tax3Rate}%`] : []),
    ...(before && before.IGSTRate !== last.IGSTRate ? [`${before.IGSTRate}% until ${until}`] : []),
  ];
}

/** The GST classes as pick lists show them, by the rate of a day. Inactive ones are marked, for goods that have them. */
export function gstClasses(store: Store, day = today()): Data[] {
  const rates = ratesOn(store, day);
  const rateOf = ({ GSTClassID }: Data): number => rates.get(GSTClassID)?.IGSTRate ?? 0;
  const sharing = Map.groupBy(store.list('GSTClass'), rateOf);
  return store.list('GSTClass').map((entry) => {
    const { GSTClassID, GSTClassName, IsDefault, IsInactive } = entry;
    const isAlone = sharing.get(rateOf(entry))!.length === 1;
    const name = [GSTClassName, ...(isAlone ? [] : marksOf(store, GSTClassID, day))].join(', ');
    return {
      GSTClassID,
      GSTClassName,
      GSTClass: `${rateOf(entry)}% (${name})`,
      ...(isOn(IsDefault) && { IsDefault }),
      ...(isOn(IsInactive) && { IsInactive }),
    };
  });
}

/** The ledger that a class names for its goods, by what is done with them and whether they cross a border. */
export function ledgerOf(rate: Data | undefined, { trade }: VoucherKind, interstate: boolean): number {
  const side = trade === 'sells' ? 'Sales' : 'Purchase';
  return Number(rate?.[`${interstate ? 'IGST' : ''}${side}AccountID`]) || 0;
}
