import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { type Context, Refusal } from '../../basics/context.ts';
import type { Store } from '../../basics/store.ts';
import { ids } from '../../basics/values.ts';
import { groupsBelow } from './groups.ts';
import { refuseLoop } from './record-rules.ts';
import { special, type SpecialRight } from './setting-groups.ts';

/** What a role works with: the fields that hold the ids and the names, and the kind. */
const lists = [
  ['AccountIDs', 'SelectedAccountNames', 'Account'],
  ['AccountGroupIDs', 'SelectedAccountGroupNames', 'AccountGroup'],
  ['VoucherTypeIDs', 'SelectedVoucherTypeNames', 'VoucherType'],
] as const;

/** The role of the caller. One that is inactive grants nothing. */
export function roleOf({ store, caller }: Context): Data | undefined {
  const role = caller.kind === 'User' ? store.get('Role', store.get('User', caller.id)?.RoleID) : undefined;
  return role?.IsInactive ? undefined : role;
}

/** The caller's record, with what his role lets him do beside opening screens, such as seeing costs. */
export const personOf = (context: Context): Data => ({
  ...context.store.get(context.caller.kind, context.caller.id),
  ...roleOf(context)?.Special,
});

/** What his role lets the caller do beside opening screens, by names that exist. */
export const specialRights = (context: Context): Partial<Record<SpecialRight, unknown>> => personOf(context);

/** The same as his screens know it. What he may not do any more is named as well, so that they forget it. */
export const specialRightsTold = (context: Context): Data => {
  const granted = specialRights(context);
  return Object.fromEntries(special.map(({ field }) => [field, granted[field] ?? null]));
};

/** Whether the caller may sell at other rates than those of the business. */
export const mayChangeRates = (context: Context): boolean =>
  context.isAdmin || isOn(specialRights(context).AllowRateChangeWhileBilling);

/** A role as its own screen shows it. What it may do on screens is kept elsewhere, and the names follow their records. */
export function toldRole({ Screens: _, Special: __, ...role }: Data, { store }: Context): Data {
  for (const [field, written, kind] of lists) {
    if (!role[field]) continue;
    const names = store.names(kind);
    role[written] = ids(role[field])
      .map((id) => names.get(id))
      .filter(Boolean)
      .join(', ');
  }
  return role;
}

export function roleAsTold({ Screens: _, Special: __, IsAdmin: ___, ...role }: Data, context: Context): Data {
  refuseLoop(context, 'Role', 'ParentRoleID', role);
  const own = roleOf(context)?.RoleID === role.RoleID || context.store.get('Role', role.RoleID)?.IsAdmin;
  if (own && role.IsInactive) throw new Refusal('You cannot take away your own access.');
  return role;
}

/** The accounts with which the caller works, by their ids; undefined where his role leaves none out. */
export function ownAccounts(context: Context): ReadonlySet<number> | undefined {
  const role = context.isAdmin ? undefined : roleOf(context);
  if (!ids(role?.AccountIDs).length && !ids(role?.AccountGroupIDs).length) return undefined;
  const own = context.store.list('Account').filter(scopeOf(context).account);
  return new Set(own.map(({ AccountID }) => AccountID));
}

/** With which accounts and voucher types the caller works: with all, unless his role names some. */
export function scopeOf(context: Context): { account(record: Data): boolean; series(id: unknown): boolean } {
  const role = context.isAdmin ? undefined : roleOf(context);
  const [accounts, groups, series] = lists.map(([field]) => ids(role?.[field]));
  const below = groups.length ? groupsBelow(context.store as Store, ...groups) : undefined;
  return {
    account: ({ AccountID, GroupID }) =>
      (!accounts.length && !below) || accounts.includes(AccountID) || !!below?.has(GroupID),
    series: (id) => !series.length || series.includes(Number(id)),
  };
}
