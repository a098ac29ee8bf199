import { ExceedActions } from '../../../src/app/core/constants/vocabulary.ts';
import { type Data, isOffered, isOn, words } from '../../../src/app/kit/data.ts';
import { type Context, type Handler, Refusal } from '../../basics/context.ts';
import { transaction } from '../../basics/database.ts';
import { kindOf, type Store } from '../../basics/store.ts';
import { only } from '../../basics/values.ts';
import { isUnderGST } from '../../masters/business/gst.ts';
import { ledgersOf } from '../../masters/business/groups.ts';
import { replace, revisionOf } from '../../masters/business/keeping.ts';
import { demand } from '../../masters/business/rights.ts';
import { type Setting, settingGroups, special } from '../../masters/business/setting-groups.ts';
import { isJeweller, productSetup, setup, voucherSettings } from '../../masters/business/settings.ts';
import { salesPersons } from '../../masters/business/users.ts';
import { refuseLooseGoods, weighLate } from '../../masters/goods/batches.ts';
import { classifyLate } from '../../masters/goods/product-saving.ts';
import { companyVariables } from '../../masters/parties/company.ts';
import { askAboutClosedYears } from '../../vouchers/checks/closed-years.ts';
import { parties } from '../../vouchers/checks/credit-limits.ts';
import { moveLate } from '../../vouchers/stock/stock-switched-on.ts';

const yes = 'Yes';
const no = 'No';

/** The records of which one can be chosen for a setting. */
const among: Record<'ledgers' | 'sellers', (store: Store) => Data[]> = {
  ledgers: ledgersOf,
  sellers: (store) => salesPersons(store, 'sells').filter(isOffered),
};

/** What can be chosen for a setting, as people read it and as it is stored. Undefined where they type. */
function choicesFor(store: Store, { type }: Setting): Map<string, unknown> | undefined {
  if (type === 'flag')
    return new Map([
      [yes, true],
      [no, false],
    ]);
  if (typeof type === 'string') return undefined;
  if (!('kind' in type)) return new Map(type.map((value) => [value, value]));
  const { id, name } = kindOf(type.kind);
  return new Map([
    ['', undefined],
    ...among[type.among](store).map((record): [string, unknown] => [record[name], record[id]]),
  ]);
}

/** The value of a setting as people read it. */
function shownValue(store: Store, { type, field }: Setting, values: Data): unknown {
  if (type === 'flag') return isOn(values[field]) ? yes : no;
  const isRecord = typeof type === 'object' && 'kind' in type;
  return (isRecord ? store.names(type.kind).get(values[field]) : values[field]) ?? '';
}

/** Settings as the grid shows them, with their values. */
const rowsOf = (store: Store, settings: readonly Setting[], values: Data): Data[] =>
  settings
    .map((setting) => ({
      SettingName: setting.name ?? words(setting.field),
      SettingValue: shownValue(store, setting, values),
      DataType: setting.type === 'number' ? 'Number' : 'Text',
      ComboList: [...(choicesFor(store, setting)?.keys() ?? [])],
      Description: setting.says,
      Field: setting.field,
    }))
    .sort((one, other) => one.SettingName.localeCompare(other.SettingName, 'en', { numeric: true }))
    .map((row, index) => ({ SerialNo: index + 1, ...row }));

/** The values that the person changed, as they are stored. */
function changesIn(store: Store, settings: readonly Setting[], rows: readonly Data[]): Data {
  const changed = rows
    .filter((row) => row.IsChanged)
    .map(({ Field, SettingValue }) => {
      const setting = settings.find(({ field }) => field === Field);
      if (!setting) throw new Refusal('This setting does not exist.');
      const { type, field, name = words(field) } = setting;
      const value = String(SettingValue ?? '').trim();
      const choices = choicesFor(store, setting);
      if (choices && !choices.has(value)) throw new Refusal(`"${value}" cannot be chosen for ${name}.`);
      if (choices) return [field, choices.get(value)];
      if (type === 'number' && !(Number(value) >= 0)) throw new Refusal(`${name} is a number from 0 on.`);
      // An emptied number is none, which may mean something else than 0.
      if (type === 'number') return [field, value === '' ? undefined : Number(value)];
      return [field, value];
    });
  return Object.fromEntries(changed);
}

/** Goods that are sold while no stock is kept never leave it, and would lie there for ever once it is kept again. */
function refuseLostStock({ store, database }: Context, { DisableInventory }: Data): void {
  if (!isOn(DisableInventory) || isOn(setup(store).Company.DisableInventory)) return;
  if (database.prepare('SELECT 1 FROM movements LIMIT 1').get())
    throw new Refusal('Goods have moved already, so their stock is kept: "Disable Inventory" stays off.');
}

/** Where each account says for itself from now on what follows from its limits, those that have not said it keep what held for all. */
function keepLimits(store: Store, before: Data = {}, changes: Data): void {
  const { AccountWise } = ExceedActions;
  const left = Object.keys(changes).filter(
    (limit) => before[limit] && before[limit] !== AccountWise && changes[limit] === AccountWise,
  );
  if (!left.length) return;
  for (const account of store.list('Account').filter(parties(store))) {
    const unsaid = left.filter((limit) => !account[limit]);
    if (unsaid.length) store.put('Account', { ...account, ...only(unsaid.join(' '), before) });
  }
}

/** Where the values of a group are stored. */
const parts: Record<string, 'Company' | 'PMSetup' | 'AMSetup'> = {
  GlobalCompanySettings: 'Company',
  ProductMasterSetup: 'PMSetup',
  AccountMasterSetup: 'AMSetup',
};

function valuesOf({ store }: Context, mode: string, series: number): Data {
  if (mode === 'VoucherSettings') return voucherSettings(store, series);
  if (mode === 'ProductMasterSetup') return productSetup(store);
  return setup(store)[parts[mode]] ?? {};
}

/** What the business, its voucher types and its roles decide, as lists of settings. Only administrators change them. */
export const settingOperations: Record<string, Handler> = {
  LoadCompanySettingComboValues: ({ SetupMode, VoucherTypeID }, context) => {
    demand(context, 'CanView');
    const values = valuesOf(context, SetupMode, Number(VoucherTypeID));
    return { Message: '', CompanySettingsCombo: rowsOf(context.store, settingGroups[SetupMode] ?? [], values) };
  },

  SaveCompanySettingComboValues: ({ SetupMode, VoucherTypeID, CompanySettingComboList }, context) => {
    demand(context, 'CanEdit');
    const { store, database, place } = context;
    const changes = changesIn(store, settingGroups[SetupMode] ?? [], CompanySettingComboList ?? []);
    refuseLostStock(context, changes);
    transaction(database, () => {
      if (SetupMode === 'VoucherSettings') {
        const series = Number(VoucherTypeID);
        if (!store.get('VoucherType', series)) throw new Refusal('This voucher type does not exist.');
        store.put('VoucherSettings', { ...store.get('VoucherSettings', series), VoucherTypeID: series, ...changes });
      } else if (parts[SetupMode]) {
        const settings = store.get('Setting', 1)!;
        const part = parts[SetupMode];
        const isNew =
          changes.MaintainBatchwiseForAllProducts && !isOn(settings.Company.MaintainBatchwiseForAllProducts);
        if (isNew) refuseLooseGoods(context);
        const [wasJeweller, wasUnderGST] = [isJeweller(store), isUnderGST(store)];
        store.put('Setting', { ...settings, [part]: { ...settings[part], ...changes } });
        if (part === 'AMSetup') keepLimits(store, settings.AMSetup, changes);
        if (isJeweller(store) && !wasJeweller) weighLate(context);
        if (isUnderGST(store) && !wasUnderGST) classifyLate(store);
        const isStockedNow = 'DisableInventory' in changes && !isOn(changes.DisableInventory);
        if (isStockedNow && isOn(settings.Company.DisableInventory))
          askAboutClosedYears(context, () => moveLate(database));
      }
    });
    return companyVariables(store, place);
  },

  LoadRoleSpecialPermissionsComboValues: (_, context) => {
    demand(context, 'CanView');
    const roles = context.store.list('Role').map(({ RoleID, RoleName }) => ({ RoleID, RoleName }));
    return { RoleCombo: roles, CopyRoleCombo: roles };
  },

  /** Rows that are copied from another role replace what this one has, whatever that was. */
  FillRoleSpecialPermissions: ({ IDFieldValue, CopyMode }, context) => {
    demand(context, 'CanView');
    const role = context.store.get('Role', IDFieldValue);
    if (!role) throw new Refusal('This role does not exist.');
    const Revision = CopyMode ? undefined : revisionOf(role.Special);
    return {
      CompanySettingsCombo: rowsOf(context.store, special, role.Special ?? {}).map((row) => ({ ...row, Revision })),
    };
  },

  /** All rows are told: those that were copied from another role are no changes, but hold for this one now. */
  SaveRoleSpecialPermissions: ({ IDFieldValue, CompanySettingComboList }, context) => {
    demand(context, 'CanEdit');
    const { store } = context;
    const role = store.get('Role', IDFieldValue);
    if (!role) throw new Refusal('This role does not exist.');
    const told: Data[] = (CompanySettingComboList ?? []).map((row: Data) => ({ ...row, IsChanged: true }));
    const stored = () => store.get('Role', IDFieldValue)?.Special;
    replace(context, role.RoleName, told[0]?.Revision, stored, () =>
      store.put('Role', { ...role, Special: { ...role.Special, ...changesIn(store, special, told) } }),
    );
    return '';
  },
};
