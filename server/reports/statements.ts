/*
 * Builds the profit and loss statement and the balance sheet, each as two columns of lines.
 * Balances of accounts come from balancesOn, debits above zero and credits below, and sideWith
 * turns them into the lines of one side. closed then gives the difference to the side that is
 * short, so that both come to the same total, and sideBySide makes rows of the two. The worth of
 * stock comes from stockValue and goes in as a line of its own.
 */
import type { Screen } from '../../src/app/core/constants/screens.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { accountGroups, groupsBelow } from '../masters/groups.ts';
import { later } from '../time.ts';
import { balancesOn } from './ledger-reports.ts';
import { type Report, type Request, round } from './request.ts';
import { type Side, sideBySide, sideOf } from './sides.ts';
import { stockValue } from './movements.ts';
import { placeOf } from './voucher-registers.ts';

/** The accounts that fit and stand on one side, each group as a heading with its accounts below. */
function sideWith(
  { accounts }: Request,
  balances: ReadonlyMap<number, number>,
  sign: 1 | -1,
  fits: (account: Data) => boolean,
): Side[] {
  // With a sign of -1 a balance of -250 becomes 250 and passes the test below. An account without
  // a balance counts as 0 and stands on neither side.
  const balance = (account: Data) => (balances.get(account.AccountID) ?? 0) * sign;
  const own = [...accounts.values()].filter((account) => balance(account) > 0 && fits(account));
  // Headings carry an amount of 0, so that totalOf can add up a whole side without counting a
  // group twice.
  return [...Map.groupBy(own, (account) => account.GroupName as string)].flatMap(([text, members]) => [
    { text, amount: 0 },
    ...members.map((account) => sideOf(account, balance(account))),
  ]);
}

const totalOf = (side: readonly Side[]): number => round(side.reduce((sum, { amount }) => sum + amount, 0));

/** The side that is short takes the difference, named as a profit or a loss. */
const closed = (debits: Side[], credits: Side[], name: string): [debits: Side[], credits: Side[], profit: number] => {
  // Credits of 700 against debits of 550 make a profit of 150, which goes to the debits. The other
  // way round, the credits take a loss of 150. Equal sides still get a line, a profit of 0.
  const profit = round(totalOf(credits) - totalOf(debits));
  const rest = { text: `${name} ${profit < 0 ? 'Loss' : 'Profit'}`, amount: Math.abs(profit) };
  return [profit >= 0 ? [...debits, rest] : debits, profit < 0 ? [...credits, rest] : credits, profit];
};

const profitAndLoss: Report = (request) => {
  const { context, from, to } = request;
  // The day before the period, since the balances of its first day would already hold what moved
  // on it.
  const before = balancesOn(request, later(from, -1));
  const moved = new Map(
    [...balancesOn(request, to)].map(([id, balance]) => [id, round(balance - (before.get(id) ?? 0))]),
  );
  const trading = groupsBelow(context.store, accountGroups.purchase, accountGroups.sales);
  const nominal = groupsBelow(context.store, accountGroups.income, accountGroups.expenses);
  const trade = ({ GroupID }: Data) => trading.has(GroupID);
  // Trading groups are left out, because the gross result brought down below holds them already.
  const rest = ({ GroupID }: Data) => nominal.has(GroupID) && !trading.has(GroupID);
  const stock = (text: string, day: string): Side => ({ text, amount: stockValue(request, day) });

  const [debits, credits, gross] = closed(
    [stock('Opening Stock', later(from, -1)), ...sideWith(request, moved, 1, trade)],
    [...sideWith(request, moved, -1, trade), stock('Closing Stock', to)],
    'Gross',
  );
  // The gross result changes sides: a profit of 150 closed the debits above and opens the incomes
  // here.
  const brought = { text: gross < 0 ? 'Gross Loss' : 'Gross Profit', amount: Math.abs(gross) };
  const [costs, incomes] = closed(
    [...(gross < 0 ? [brought] : []), ...sideWith(request, moved, 1, rest)],
    [...(gross < 0 ? [] : [brought]), ...sideWith(request, moved, -1, rest)],
    'Net',
  );
  const place = placeOf(request);
  return [
    ...sideBySide(debits, credits, { ...place, Section: 'Trading Account' }),
    ...sideBySide(costs, incomes, { ...place, Section: 'Profit And Loss Account' }),
  ];
};

/** Liabilities stand on the credit side, assets on the debit side. Stock counts at its value, and so does its profit. */
const balanceSheet: Report = (request) => {
  const { context, to } = request;
  const balances = balancesOn(request, to);
  const nominal = groupsBelow(context.store, accountGroups.income, accountGroups.expenses);
  const real = ({ GroupID }: Data) => !nominal.has(GroupID);
  // An account goes by its balance and not by its group: a customer who paid too much stands among
  // the liabilities.
  const [assets, liabilities] = ([1, -1] as const).map((sign) => sideWith(request, balances, sign, real));
  const stock = { text: 'Closing Stock', amount: stockValue(request, to) };
  // The liabilities go in first, so that assets beyond them count as a profit and are added to the
  // liabilities. The names are therefore crosswise here, and the next line swaps them back to put
  // assets first.
  const [debits, credits] = closed([...liabilities], [...assets, stock], 'Net');
  return sideBySide(credits, debits, placeOf(request));
};

export const statementReports: Partial<Record<Screen, Report>> = {
  ProfitLoss: profitAndLoss,
  EstimatedProfitLoss: profitAndLoss,
  BalanceSheet: balanceSheet,
};
