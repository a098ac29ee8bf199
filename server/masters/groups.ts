import type { Screen } from '../../src/app/core/constants/screens.ts';
import type { Data } from '../../src/app/kit/data.ts';
import type { Store } from '../store.ts';

/** Groups that other parts of the book rely on. */
export const accountGroups = {
  assets: 1,
  income: 3,
  expenses: 4,
  purchase: 14,
  sales: 15,
  otherExpenses: 16,
  otherIncome: 19,
  customers: 22,
  vendors: 25,
};

/** A group and those above it, up to the top. */
export function lineOf(store: Store, groupID: unknown): Data[] {
  const line: Data[] = [];
  for (let id = groupID; id && !line.some((group) => group.GroupID === id); id = line.at(-1)!.ParentGroupID) {
    const group = store.get('AccountGroup', id);
    if (!group) break;
    line.push(group);
  }
  return line;
}

/** These groups and all that stand below them. */
export const groupsBelow = (store: Store, ...above: number[]): ReadonlySet<unknown> =>
  new Set(
    store
      .list('AccountGroup')
      .map((group) => group.GroupID)
      .filter((id) => lineOf(store, id).some((group) => above.includes(group.GroupID))),
  );

/** The order of a statement: what the business owes and owns, then what it earned and spent. */
const statement = [2, 13, 26, 25, 12, 1, 8, 22, 17, 18, 3, 15, 19, 4, 14, 16];

/** The place of every group in a statement. Groups that people added follow the one above them. */
export function groupPlaces(store: Store): Map<unknown, number> {
  const rank = (id: number) => (statement.includes(id) ? statement.indexOf(id) : 100 + id);
  const paths = store.list('AccountGroup').map(({ GroupID }) => ({
    GroupID,
    path: lineOf(store, GroupID)
      .reverse()
      .map((group) => String(rank(group.GroupID)).padStart(9, '0'))
      .join(' '),
  }));
  paths.sort((one, other) => (one.path < other.path ? -1 : 1));
  return new Map(paths.map(({ GroupID }, place) => [GroupID, place]));
}

/** The ledgers in which goods are bought and sold. */
export function tradingAccounts(store: Store): Data[] {
  const groups = groupsBelow(store, accountGroups.sales, accountGroups.purchase);
  return store.list('Account').filter(({ GroupID }) => groups.has(GroupID));
}

/** Every group with the one right below the top of its line. */
export const groupsWithRoots = (store: Store): Data[] =>
  store
    .list('AccountGroup')
    .map((group) => ({ ...group, RootParentID: lineOf(store, group.GroupID).at(-2)?.GroupID ?? 0 }));

/** The screens on which the accounts of a group are kept. */
export function accountScreens(store: Store, groupID: unknown): readonly Screen[] {
  const line = lineOf(store, groupID).map((group) => group.GroupID);
  const own = line.includes(accountGroups.customers)
    ? 'Customer'
    : line.includes(accountGroups.vendors)
      ? 'Vendor'
      : 'OtherAccounts';
  return [own, 'AccountMaster'];
}
