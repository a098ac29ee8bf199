import { accountGroups } from '../../core/constants/account-groups.ts';
import type { Screen } from '../../core/constants/screens.ts';
import { ZeroIfNull } from '../../core/session/values.ts';
import type { Data } from '../../kit/data.ts';
import type { Column } from '../../kit/grid/column.ts';
import type { Paint } from '../../kit/grid/report-grid.ts';
import { isScreen } from '../../shared/report/kinds.ts';
import { groupLineOf, type StatementSide } from './group-line.ts';

type Painter = (field: string, row: Data, group: number) => Paint | undefined;

/** Cells that say nothing stay as they are. Quantities may be told in words, such as "3 BOX 20 PCS". */
const isTold = (value: unknown): boolean => !!value && Number(value) !== 0;

const backgrounds = (table: Record<string, string>): Painter => {
  const byField = new Map(
    Object.entries(table).flatMap(([color, fields]) => fields.split(' ').map((field) => [field, color])),
  );
  return (field, row) => (byField.has(field) && isTold(row[field]) ? { background: byField.get(field) } : undefined);
};
const sides = backgrounds({ MediumAquamarine: 'Debit', YellowGreen: 'Credit' });
const sign = (good: boolean): Paint => ({ color: good ? 'green' : 'red' });

/** Groups whose accounts hold the company's own money: there a debit is good. */
const money = [accountGroups.bank, accountGroups.cash];

const ledger: Painter = (field, row, group) => {
  if (field === 'GoldBalance' || field === 'SilverBalance') return sign(ZeroIfNull(row[field]) >= 0);
  const balance = ZeroIfNull(row.Balance);
  if (field === 'Balance') return sign(money.includes(group) ? balance >= 0 : balance <= 0);
  if (field === 'Description' && String(row[field] ?? '').indexOf('Cheque Return') > 0) return { color: 'red' };
  return sides(field, row, group);
};

/** Customers and vendors whom the person may not see stand together, as the last of their group. */
const isOthers = (text: unknown): boolean => text === 'Others';

/** Lines of the two-sided statements that have no account of their own tell what is left, or what lies in stock. */
const lines: Painter = (field, row, group) => {
  const side = /^(Credit|Debit)(?:Description|AccountName)$/.exec(field)?.[1];
  if (!side) return sides(field, row, group);
  const account = ZeroIfNull(row[side === 'Credit' ? 'CrAccountID' : 'DrAccountID']) > 0;
  return { bold: ZeroIfNull(row[side]) === 0, color: account || isOthers(row[field]) ? undefined : 'green' };
};

/** The same where accounts stand below the name of their group: its sum stands above their amounts. */
const groupedLines: Painter = (field, row, group) => {
  const side = /^(?:Credit|Debit)/.exec(field)?.[0] as StatementSide | undefined;
  const heading = side && groupLineOf(row, side);
  if (heading) return { bold: true, text: field === side ? heading.sum : heading.name };
  const look = lines(field, row, group);
  const name = side && (row[`${side}Description`] ?? row[`${side}AccountName`]);
  if (!name) return undefined;
  const isPart = ZeroIfNull(row[side === 'Credit' ? 'CrAccountID' : 'DrAccountID']) > 0 || isOthers(name);
  // What has no account, such as a profit, stands among the groups.
  if (!isPart) return { ...look, bold: true };
  return field === side ? look : { ...look, inset: true };
};

const dayBook: Painter = (field, row, group) => {
  const look = sides(field, row, group);
  return /^(Opening|Closing) Balance/.test(String(row.Description ?? '')) ? { ...look, bold: true } : look;
};

const painters: [screens: Screen[], painter: Painter][] = [
  [['ProfitLoss', 'EstimatedProfitLoss', 'BalanceSheet'], groupedLines],
  [['TrialBalance', 'DebtorsList', 'CreditorsList'], lines],
  [['Ledger', 'GroupLedger'], ledger],
  [['DayBook'], dayBook],
  [
    ['StockSummary'],
    backgrounds({
      Turquoise: 'OpQty OpGWgt OpNWgt OpFine OpSpl OpRate OpAmount',
      YellowGreen: 'InwQty InGWgt InNWgt InFine InwSpl InwRate InwAmount InwExp',
      LightPink: 'OutQty OutGWgt OutNWgt OutFine OutSpl OutDiscountAmount OutRate OutAmount',
      Gold: 'Stock ClGWgt ClNWgt ClFine ClSpl ClRate ClAmount',
    }),
  ],
  [
    ['StockRegister'],
    backgrounds({
      MediumAquamarine: 'OutQty OutSpl OutRate OutAmount',
      YellowGreen: 'InwQty InwSpl InwRate InwAmount',
      Gold: 'ClQty ClSpl',
    }),
  ],
];

/** How the cells of a screen stand out; `group` is the account group of the ledger on the screen. */
export function painterOf(
  screen: number,
  group: () => number,
): ((column: Column, row: Data) => Paint | undefined) | undefined {
  const painter = painters.find(([screens]) => isScreen(screen, ...screens))?.[1];
  return painter && ((column, row) => painter(column.field, row, group()));
}
