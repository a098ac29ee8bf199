import type { Data } from '../../../src/app/kit/data.ts';
import { fixedText } from '../../../src/app/kit/numbers.ts';
import { dayOf, dayText, firstDayOf, later, yearOf } from '../../basics/time.ts';
import { accountGroups, groupPlaces, groupsBelow } from '../../masters/business/groups.ts';
import { ledgers } from '../../masters/business/program-ledgers.ts';
import { stockValues } from '../../vouchers/stock/stock-values.ts';
import { among, rowsWhere } from '../shared/clauses.ts';
import { type Entries, since, until } from '../shared/entry.ts';
import { add, type Report, type Request, round } from '../shared/request.ts';
import { placeAsked } from '../shared/voucher-registers.ts';
import { chargesOnPurchases, unboughtNote } from '../stock/sold-goods.ts';
import { balancesOn, yearStart } from './balances.ts';
import { postedUntil } from './posted-until.ts';
import { type Side, sideBySide, sideOf } from './side-by-side.ts';

/**
 * The accounts that fit and stand on one side, each group as a heading with its accounts below. The heading names the sum of
 * its group in words: an amount of its own would count twice.
 */
function sideWith(
  { accounts, context }: Request,
  balances: ReadonlyMap<number, number>,
  sign: 1 | -1,
  fits: (account: Data) => boolean,
): Side[] {
  const balance = (account: Data) => (balances.get(account.AccountID) ?? 0) * sign;
  const own = [...accounts.values()].filter((account) => balance(account) > 0 && fits(account));
  const places = groupPlaces(context.store);
  const groups = [...Map.groupBy(own, ({ GroupID }) => GroupID as number)];
  groups.sort(([one], [other]) => places.get(one)! - places.get(other)!);
  return groups.flatMap(([, members]) => {
    // Customers and vendors that the caller's role leaves out have no name here, and stand together.
    const [named, others] = [true, false].map((is) => members.filter(({ AccountName }) => !!AccountName === is));
    const lines = named.map((account) => sideOf(account, balance(account)));
    const rest = round(others.reduce((sum, account) => sum + balance(account), 0));
    if (rest) lines.push({ text: 'Others', amount: rest });
    return [{ text: `${members[0].GroupName}: ${fixedText(totalOf(lines), 2)}`, amount: 0 }, ...lines];
  });
}

const totalOf = (side: readonly Side[]): number => round(side.reduce((sum, { amount }) => sum + amount, 0));

/** The side that is short takes the difference, named as a profit or a loss. */
const closed = (debits: Side[], credits: Side[], name: string): [debits: Side[], credits: Side[], profit: number] => {
  const profit = round(totalOf(credits) - totalOf(debits));
  const rest = { text: `${name} ${profit < 0 ? 'Loss' : 'Profit'}`, amount: Math.abs(profit) };
  return [profit >= 0 ? [...debits, rest] : debits, profit < 0 ? [...credits, rest] : credits, profit];
};

/** What was earned and spent in the period, by account; debit positive. */
function movedIn(request: Request): Map<number, number> {
  const { context, accounts, from, to } = request;
  const nominal = groupsBelow(context.store, accountGroups.income, accountGroups.expenses);
  const own = [...accounts.values()].filter(({ GroupID }) => nominal.has(GroupID)).map(({ AccountID }) => AccountID);
  const [posted, ...values] = postedUntil(request, [later(from, -1), to]);
  const rows = rowsWhere(
    context,
    [`SELECT AccountID, round(sum(Debit - Credit), 2) AS moved FROM ${posted}`, ...values],
    [among('AccountID', own), ['CompanyID = ? AND VouDate BETWEEN ? AND ?', context.place.CompanyID, from, to]],
    'GROUP BY AccountID',
  );
  return new Map(rows.map(({ AccountID, moved }) => [AccountID, moved]));
}

const profitAndLoss: Report = (request) => {
  const { context, accounts, from, to } = request;
  const moved = movedIn(request);
  const trading = groupsBelow(context.store, accountGroups.purchase, accountGroups.sales);
  const trade = ({ GroupID }: Data) => trading.has(GroupID);
  const rest = ({ GroupID }: Data) => !trading.has(GroupID);
  // The stock is worth more by what its purchases charged for freight, which else would look like a profit.
  const charged = [...Map.groupBy(chargesOnPurchases(request), ({ AccountID }) => AccountID as number)].map(
    ([id, own]) => ({ account: accounts.get(id)!, amount: round(add(own, 'amount')) }),
  );
  for (const { account, amount } of charged)
    moved.set(account.AccountID, round((moved.get(account.AccountID) ?? 0) - amount));
  const charges = (sign: 1 | -1) =>
    charged
      .filter(({ amount }) => amount * sign > 0)
      .map(({ account, amount }) => ({
        ...sideOf(account, amount * sign),
        text: `${account.AccountName} On Purchases`,
      }));
  const [opening, closing] = stockValues(context.database, context.place.CompanyID, [later(from, -1), to]);

  const [debits, credits, gross] = closed(
    [{ text: 'Opening Stock', amount: opening }, ...sideWith(request, moved, 1, trade), ...charges(1)],
    [...sideWith(request, moved, -1, trade), ...charges(-1), { text: 'Closing Stock', amount: closing }],
    'Gross',
  );
  const brought = { text: gross < 0 ? 'Gross Loss' : 'Gross Profit', amount: Math.abs(gross) };
  const [costs, incomes] = closed(
    [...(gross < 0 ? [brought] : []), ...sideWith(request, moved, 1, rest)],
    [...(gross < 0 ? [] : [brought]), ...sideWith(request, moved, -1, rest)],
    'Net',
  );
  const place = placeAsked(request);
  return [
    ...sideBySide(debits, credits, { ...place, Section: 'Trading Account' }),
    ...sideBySide([...costs, ...unboughtNote(request).map((text) => ({ text, amount: 0 }))], incomes, {
      ...place,
      Section: 'Profit And Loss Account',
    }),
  ];
};

/**
 * Liabilities stand on the credit side, assets on the debit side. Stock counts at its value today. "Net Profit" is what
 * the year of the last day has earned until then, less what was already given away of it.
 */
const balanceSheet: Report = (asked) => {
  // People choose the last day alone, be it of another year than that in which they work. What they open from here has its year.
  if (dayOf(asked.DTO.ToDate)) {
    asked.from = firstDayOf(yearOf(asked.to));
    asked.DTO.FromDate = dayText(asked.from);
  }
  // Whoever is bound to some places would see their accounts beside the goods and the profit of all.
  const request = asked.vouchers.length ? { ...asked, vouchers: [] } : asked;
  const { context, accounts, to } = request;
  const balances = balancesOn(request, to);
  const { broughtForward } = ledgers;
  const earlier = balancesOn(
    request,
    later(yearStart(request), -1),
    new Map([[broughtForward, accounts.get(broughtForward)!]]),
  );
  balances.set(broughtForward, earlier.get(broughtForward) ?? 0);
  const nominal = groupsBelow(context.store, accountGroups.income, accountGroups.expenses);
  const real = ({ GroupID, AccountID }: Data) => !nominal.has(GroupID) && AccountID !== ledgers.stock;
  const [assets, liabilities] = ([1, -1] as const).map((sign) => sideWith(request, balances, sign, real));
  const stock = { text: 'Closing Stock', amount: stockValues(context.database, context.place.CompanyID, [to])[0] };
  const [debits, credits] = closed([...liabilities], [...assets, stock], 'Net');
  return sideBySide(credits, debits, placeAsked(request));
};

/** They are about the whole company, and can be asked only for their days. */
const statement = { more: { LayoutOptionsVisible: false } };

export const statementReports = {
  ProfitLoss: { rows: profitAndLoss, options: [since, until], ...statement },
  EstimatedProfitLoss: { rows: profitAndLoss, options: [since, until], ...statement },
  BalanceSheet: { rows: balanceSheet, options: [until], ...statement },
} satisfies Entries;
