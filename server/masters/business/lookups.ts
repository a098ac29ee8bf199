import { lookupLists } from '../../../src/app/core/constants/lookup-lists.ts';
import type { Screen } from '../../../src/app/core/constants/screens.ts';
import { ComboTypes } from '../../../src/app/core/constants/vocabulary.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { Refusal } from '../../basics/context.ts';
import { kindOf, type Store } from '../../basics/store.ts';
import { only } from '../../basics/values.ts';
import { isInactive } from '../../people/secrets.ts';
import { setup } from './settings.ts';

const kinds: readonly string[] = Object.values(ComboTypes);

/** The number of a lookup list; 0 for none. */
export const listNumber = (kind: string): number => kinds.indexOf(kind) + 1;

/** Lists that have a screen but no kind of their own among the others. */
const unnamed: Record<string, Screen> = {
  BankName: 'MergeBanks',
  Freight: 'FreightMaster',
  CostCenter: 'CostCenters',
};

/** The screens on which a lookup list is kept; a list without one is left to those who may merge. */
export function lookupScreens(kind: unknown): readonly Screen[] {
  const name = String(kind);
  if (!kinds.includes(name) && !Object.hasOwn(unnamed, name)) throw new Refusal('This list does not exist.');
  return [lookupLists.find(([, , list]) => list === name)?.[0] ?? unnamed[name] ?? 'Merge'];
}

/**
 * The entries of a lookup list as pick lists carry them: the name also under the name of the list. Inactive ones are marked:
 * nobody can choose them any more, but older records still show their names.
 */
export const entriesOf = (store: Store, kind: string): Data[] =>
  store.list(kind).map(({ ComboID, ComboName, IsInactive }) => ({
    ComboID,
    ComboName,
    [kind]: ComboName,
    ...(isOn(IsInactive) && { IsInactive }),
  }));

/**
 * The masters of a kind as pick lists carry them, each with its id, its name and further fields. Inactive ones are marked as
 * the entries above are.
 */
export const choicesOf = (
  store: Store,
  kind: string,
  more = '',
  records: readonly Data[] = store.list(kind),
): Data[] => {
  const { id, name } = kindOf(kind);
  return records.map((record) => ({
    ...only(`${id} ${name} ${more}`, record),
    ...(isInactive(record) && { IsInactive: true }),
  }));
};

/** The entries of a list that says how goods are taxed, with what it says. New products take it over. */
export const taxedEntries = (store: Store, kind: 'ProductGroup' | 'HSNCode'): Data[] =>
  entriesOf(store, kind).map((entry) => {
    const { HSNCodeID, TaxClassID } = store.get(kind, entry.ComboID)!;
    return { ...entry, HSNCodeID, TaxClassID };
  });

/** Names that people type into other masters join their lists, so that the next person can pick them. */
export function learn(store: Store, names: Record<string, unknown>): void {
  if (setup(store).Company.DisableDynamicMasterCreation) return;
  for (const [kind, name] of Object.entries(names)) {
    const ComboName = String(name ?? '').trim();
    if (ComboName && !store.find(kind, ComboName)) store.put(kind, { ComboName, PrintName: ComboName });
  }
}

/**
 * A record with its names as their lists spell them: whoever types "fans " means the group "Fans", and reports know no other one. `lists`
 * tells the list of each field, where that is called otherwise.
 */
export function asListed(
  store: Store,
  record: Data,
  fields: string,
  lists: Readonly<Record<string, string>> = {},
): Data {
  const names = fields.split(' ').flatMap((field) => {
    const name = String(record[field] ?? '').trim();
    return name ? [[field, store.find(lists[field] ?? field, name)?.ComboName ?? name]] : [];
  });
  return { ...record, ...Object.fromEntries(names) };
}
