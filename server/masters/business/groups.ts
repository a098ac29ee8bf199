import { accountGroups } from '../../../src/app/core/constants/account-groups.ts';
import type { Screen } from '../../../src/app/core/constants/screens.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { Refusal } from '../../basics/context.ts';
import type { Store } from '../../basics/store.ts';
import { choicesOf } from './lookups.ts';

export { accountGroups };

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

/** Whether a group belongs to the balance sheet: the others make up profit and loss. */
export const isInBalance = (store: Store, groupID: unknown): boolean =>
  [accountGroups.assets, accountGroups.liabilities].includes(lineOf(store, groupID).at(-1)?.GroupID);

/** Whether accounts of a group mostly stand in debit: what the business owns or has spent, not what it owes or has earned. */
export const isDebited = (store: Store, groupID: unknown): boolean =>
  [accountGroups.assets, accountGroups.expenses].includes(lineOf(store, groupID).at(-1)?.GroupID);

const sides = { true: 'assets and liabilities', false: 'income and expenses' };

/** Refuses to carry a group or account of the books over to the other side: what is owed would become a loss. */
export function refuseOtherSide(store: Store, name: unknown, from: unknown, to: unknown): void {
  const before = isInBalance(store, from);
  if (isInBalance(store, to) !== before) throw new Refusal(`"${name}" stays within ${sides[`${before}`]}.`);
}

/** Refuses a place in the tree of groups in which a group would falsify the books. Those of the system stay as they are. */
export function checkGroup(store: Store, sent: Data): void {
  const before = store.get('AccountGroup', sent.GroupID);
  const group: Data = { ...before, ...sent, IsFixed: before?.IsFixed };
  const { GroupID, GroupName, ParentGroupID, IsFixed } = group;
  const above = lineOf(store, ParentGroupID).map((group) => group.GroupID);
  if (GroupID && above.includes(GroupID)) throw new Refusal('A group cannot stand below itself.');
  if (!IsFixed && !above.length) throw new Refusal('Parent Group is required.');
  if (!before) return;
  const stays = (Number(ParentGroupID) || 0) === (Number(before.ParentGroupID) || 0);
  if (IsFixed && !(stays && String(GroupName).trim() === before.GroupName))
    throw new Refusal(`"${before.GroupName}" is part of the system and keeps its name and its place.`);
  if (!IsFixed) refuseOtherSide(store, before.GroupName, before.ParentGroupID, ParentGroupID);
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
const { liabilities, capital, partners, vendors, taxes, assets, fixedAssets, customers, bank, cash } = accountGroups;
const { income, sales, otherIncome, expenses, purchase, otherExpenses } = accountGroups;
const statement = [
  ...[liabilities, capital, partners, vendors, taxes],
  ...[assets, fixedAssets, customers, bank, cash],
  ...[income, sales, otherIncome],
  ...[expenses, purchase, otherExpenses],
];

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
  return choicesOf(store, 'Account', 'AliasName GroupID', store.accountsIn(groups));
}

/** The ledgers of the business itself: neither customers nor vendors. */
export function ledgersOf(store: Store): Data[] {
  const parties = groupsBelow(store, accountGroups.customers, accountGroups.vendors);
  return store.list('Account').filter(({ GroupID, IsInActive }) => !parties.has(GroupID) && !IsInActive);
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
