import { captionOf, idOf, type Screen } from '../../../src/app/core/constants/screens.ts';
import { ScreenPermission } from '../../../src/app/core/records/screens.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { buildMenu } from '../../../src/app/layout/menu/build.ts';
import { menu } from '../../../src/app/layout/menu/tree.ts';
import { type Context, type Handler, Refusal } from '../../basics/context.ts';
import { groupsWithRoots } from '../../masters/business/groups.ts';
import { replace, revisionOf } from '../../masters/business/keeping.ts';
import { demand } from '../../masters/business/rights.ts';
import { companyVariables } from '../../masters/parties/company.ts';
import { reportNames } from '../../reports/all-reports.ts';

const roles = ({ store }: Context): Data[] => store.list('Role').map(({ RoleID, RoleName }) => ({ RoleID, RoleName }));

/** Screens with a right of their own to which other ways lead than a menu: commands, drill-down, the home page. */
const elsewhere: readonly Screen[] = ['AccountMaster', 'Merge', ...reportNames];

/** Every screen that a menu offers, with its group as category, and the others that need a right. */
const allScreens = ({ store, place }: Context): Data[] => {
  const company = companyVariables(store, place);
  // Some screens stand in the menus of tablets alone.
  const offered: Data[] = (['desktop', 'tablet'] as const).flatMap(
    (device) => buildMenu(menu, { admin: true, screens: new Set(), company, device, debug: false }).screens,
  );
  const others = elsewhere.map((name) => ({ ScreenID: idOf(name), ScreenName: captionOf(name), Category: 'Others' }));
  return [...offered, ...others];
};

const rights = Object.keys(ScreenPermission());

/** What a role may do on each screen. Only administrators decide that. */
export const roleOperations: Record<string, Handler> = {
  LoadRoleMasterComboValues: (_, context) => {
    demand(context, 'CanView');
    const { store } = context;
    return {
      RoleMasterCombo: roles(context),
      VoucherTypeCombo: store.list('VoucherType'),
      AllAccountsCombo: store.list('Account').map(({ AccountID, AccountName }) => ({ AccountID, AccountName })),
      AccountGroupCombo: groupsWithRoots(store),
    };
  },

  LoadRoleScreenSettingComboValues: (_, context) => {
    demand(context, 'CanView');
    return { RoleMasterCombo: roles(context), CopyRoleCombo: roles(context) };
  },

  /** The client tells the screens of its menu that it knows as such; those of the other groups are added here. */
  FillRoleScreenSettings: ({ IDFieldValue, RoleScreenSettingComboList }, context) => {
    demand(context, 'CanView');
    const role = context.store.get('Role', IDFieldValue);
    if (!role) throw new Refusal('This role does not exist.');
    const granted = new Map(((role.Screens ?? []) as Data[]).map((screen) => [screen.ScreenID, screen]));
    const Revision = revisionOf(role.Screens);
    const rows = new Map<number, Data>();
    const names = new Set<string>();
    for (const { ScreenID, ScreenName, Category } of [...RoleScreenSettingComboList, ...allScreens(context)]) {
      if (rows.has(ScreenID)) continue;
      // Rows are known by their names.
      const name = names.has(ScreenName) ? `${ScreenName} (${Category})` : ScreenName;
      names.add(name);
      const own = { ScreenID, ScreenName: name, Category, RoleID: role.RoleID, Revision };
      rows.set(ScreenID, { ...ScreenPermission(), ...granted.get(ScreenID), ...own });
    }
    // Screens of one group stand together, on whatever device they are offered.
    const groups = Map.groupBy(rows.values(), ({ Category }) => Category);
    return { RoleScreenSettingCombo: [...groups.values()].flat() };
  },

  SaveRoleScreenSettings: ({ RoleScreenSettingComboList }, context) => {
    demand(context, 'CanEdit');
    const told = RoleScreenSettingComboList as Data[];
    const { store } = context;
    const role = store.get('Role', told[0]?.RoleID);
    if (!role) throw new Refusal('This role does not exist.');
    const kept = ((role.Screens ?? []) as Data[]).filter(
      ({ ScreenID }) => !told.some((row) => row.ScreenID === ScreenID),
    );
    const granted = told
      .filter((row) => rights.some((right) => row[right]))
      .map((row) => ({
        ScreenID: row.ScreenID,
        ...Object.fromEntries(rights.map((right) => [right, !!row[right]])),
      }));
    const stored = () => store.get('Role', role.RoleID)?.Screens;
    replace(context, role.RoleName, told[0].Revision, stored, () =>
      store.put('Role', { ...role, Screens: [...kept, ...granted] }),
    );
    return '';
  },
};
