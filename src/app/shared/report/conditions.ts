import { idOf, type Screen } from '../../core/constants/screens.ts';
import { pharmacies } from '../../core/constants/vocabulary.ts';
import type { RptDTO } from '../../core/records/report.ts';
import type { Company } from '../../core/records/session.ts';
import { ZeroIfNull } from '../../core/session/values.ts';
import { type Data, isOn } from '../../kit/data.ts';

/** Everything that decides how a report looks. */
export interface Shown {
  screen: number;
  title: string;
  /** The report's parameters, as the server completed them. */
  DTO: RptDTO;
  /** The screen's layout record. */
  RDTO: Data;
  /** What kind of report ran, and the levels by which it is grouped; -1 for none. */
  register: Data;
  company: Company;
  user: Data;
}
export type Condition = (shown: Shown) => boolean;

const isSet = (value: unknown) =>
  isOn(value) || ZeroIfNull(value) !== 0 || (typeof value === 'string' && value !== '' && value !== '0');
const same = (value: unknown, texts: readonly string[]) => {
  const text = String(value ?? '').toLowerCase();
  return texts.some((other) => other.toLowerCase() === text);
};

export const all =
  (...conditions: Condition[]): Condition =>
  (shown) =>
    conditions.every((holds) => holds(shown));
export const any =
  (...conditions: Condition[]): Condition =>
  (shown) =>
    conditions.some((holds) => holds(shown));
export const not =
  (condition: Condition): Condition =>
  (shown) =>
    !condition(shown);

export const screen =
  (...screens: Screen[]): Condition =>
  (shown) =>
    screens.some((name) => idOf(name) === shown.screen);
export const title =
  (text: string): Condition =>
  (shown) =>
    shown.title === text;
/** A report parameter is one of these texts. */
export const is =
  (field: string, ...texts: string[]): Condition =>
  ({ DTO }) =>
    same(DTO[field], texts);
export const type = (...texts: string[]): Condition => is('RegisterType', ...texts);
export const status = (...texts: string[]): Condition => is('Status_Sort', ...texts);
export const summary = (...texts: string[]): Condition => is('SummaryType', ...texts);
export const on =
  (field: string): Condition =>
  ({ DTO }) =>
    isSet(DTO[field]);
export const off = (field: string): Condition => not(on(field));

export const flag =
  (name: string): Condition =>
  ({ register }) =>
    !!register[name];
/** The report is grouped at this level of the screen. */
export const index =
  (name: string): Condition =>
  ({ register }) =>
    register[name] >= 0;
export const layout =
  (name: string): Condition =>
  ({ RDTO }) =>
    isSet(RDTO[name]);
export const company =
  (setting: keyof Company, ...texts: string[]): Condition =>
  (shown) =>
    texts.length ? same(shown.company[setting], texts) : isSet(shown.company[setting]);
export const user =
  (right: string): Condition =>
  (shown) =>
    isSet(shown.user[right]);

// Conditions that several layouts share.
export const gold = all(company('IsJewel'), company('GoldStockAccountID'));
export const silver = all(company('IsJewel'), company('SilverStockAccountID'));
export const pharma = is('BusinessVertical', ...pharmacies);
/** Lists of orders tell account holders nothing of what lies in stock. */
export const toStaff = not(user('IsAccountHolder'));
export const costs = all(user('CanViewCostRate'), on('ShowProfits'));
export const profits = all(user('CanViewProfits'), on('ShowProfits'));
export const opening = all(off('ShowTransactions'), any(is('ReportType', 'Opening'), on('ShowOpeningBalance')));
export const closing = all(off('ShowTransactions'), not(is('ReportType', 'Opening')));
export const periods = type(
  'Daily Payment Summary',
  'Monthly Payment Summary',
  'Daily Hourly Summary',
  'Daily Tax Summary',
);
/** Lists of accounts that are all somebody's, with his city and telephone. */
export const partyLists = screen('DebtorsList', 'CreditorsList');
export const balances = any(
  flag('TrialBalance'),
  all(
    partyLists,
    any(on('ShowTransactions'), is('ReportType', 'Opening'), on('ShowOpeningBalance'), on('ShowIndianStyle')),
  ),
);
const quantities = all(on('ShowQty'), not(flag('ShowSplQty')));
export const qty = all(quantities, not(on('MaintainInventoryByWeightForJewel')));
export const splQty = all(on('ShowQty'), flag('ShowSplQty'));
export const grossWeight = all(quantities, any(on('ShowAlternateUnit'), company('IsJewel')));
export const netWeight = all(quantities, company('IsJewel'));
export const rates = all(on('ShowRate'), user('CanViewCostRate'));
export const values = all(on('ShowAmount'), not(user('CannotViewStockValues')));
export const weights = any(
  all(company('GrossWeightRequired'), on('ShowAlternateUnit')),
  company('MaintainInventoryByWeightForJewel'),
);
export const balanceQty = all(
  not(on('MaintainInventoryByWeightForJewel')),
  not(all(company('EnableMultipleUnit'), not(company('ShowPrimaryUnitInInventory')))),
);
