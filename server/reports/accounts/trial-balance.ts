import type { Screen } from '../../../src/app/core/constants/screens.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { later } from '../../basics/time.ts';
import { accountGroups, groupPlaces, groupsBelow } from '../../masters/business/groups.ts';
import { sellersOfAccounts } from '../../masters/parties/accounts.ts';
import { sidesOfParties } from '../../masters/parties/sides-of-parties.ts';
import { seriesUnder } from '../../vouchers/record/series.ts';
import { among, rowsWhere } from '../shared/clauses.ts';
import { type Entries, type Entry, inPeriod, options, parties } from '../shared/entry.ts';
import { none } from '../shared/filters.ts';
import { add, type Report, type Request, round } from '../shared/request.ts';
import { placeAsked } from '../shared/voucher-registers.ts';
import { balancesOnDays } from './balances.ts';
import { debitsAndCredits } from './ledger-entries.ts';
import { sideBySide, sideOf } from './side-by-side.ts';

/** The two sides of a balance: one of them is 0. */
export const debit = (balance: number): number => Math.max(0, balance);
export const credit = (balance: number): number => Math.max(0, -balance);

const amounts = [
  'OpeningDr',
  'OpeningCr',
  'NetOpening',
  'AmountDr',
  'AmountCr',
  'ClosingDr',
  'ClosingCr',
  'NetClosing',
];

/** Some rows as one; its two sides stay apart, so that both still add up. */
const together = (rows: readonly Data[], AccountName: string): Data => ({
  ...rows[0],
  AccountID: 0,
  AccountName,
  City: '',
  PhoneNos: '',
  ...Object.fromEntries(amounts.map((field) => [field, round(add(rows, field))])),
});

/** Groups stand as a statement has them, those that were asked for by city or subgroup by their names. */
function inOrder({ DTO, context }: Request, rows: Data[]): Data[] {
  const places = groupPlaces(context.store);
  const named = DTO.Grouping === 'City Wise' || DTO.Grouping === 'SubGroup Wise';
  const flat = DTO.Grouping === 'Alphabetical';
  const heading = (row: Data) => (flat ? 0 : (places.get(row.GroupID) ?? Infinity));
  const text = ({ GroupName, AccountName, City }: Data) =>
    [named && GroupName, isOn(DTO.SortByCityName) && City, AccountName].filter((part) => part !== false).join('\t');
  return rows.sort((one, other) => (named ? 0 : heading(one) - heading(other)) || text(one).localeCompare(text(other)));
}

const trialBalance: Report = (request) => {
  const { DTO, name, chosenAccounts, context, from, to } = request;
  const place = placeAsked(request);
  const [openings, closings] = balancesOnDays(request, [later(from, -1), to]);
  const moved = debitsAndCredits(request);
  // An account that came to nothing shows only where its way there does.
  const wide = isOn(DTO.ShowTransactions) || isOn(DTO.ShowOpeningBalance) || DTO.ReportType === 'Opening';
  const list = { DebtorsList: accountGroups.customers, CreditorsList: accountGroups.vendors }[name as string];
  const sides = sidesOfParties(context.store);
  /** The balance that this list tells. */
  const told = DTO.ReportType === 'Opening' ? 'NetOpening' : 'NetClosing';
  const left =
    isOn(DTO.ExcludeIncomeAndExpenses) && groupsBelow(context.store, accountGroups.income, accountGroups.expenses);
  const rows = [...chosenAccounts.values()]
    .filter(({ GroupID }) => !(left && left.has(GroupID)))
    .map((account) => {
      const { AccountID, AccountName, GroupName, GroupID, City, PhoneNos, SubGroup } = account;
      const [opening, closing] = [openings.get(AccountID) ?? 0, closings.get(AccountID) ?? 0];
      const { AmountDr = 0, AmountCr = 0 } = moved.get(AccountID) ?? {};
      const heading = { 'City Wise': City, 'SubGroup Wise': SubGroup }[DTO.Grouping as string];
      return {
        ...place,
        side: sides(account, told === 'NetOpening' ? opening : closing),
        Heading: heading || none,
        AccountID,
        AccountName,
        GroupID,
        GroupName: heading || GroupName,
        City,
        PhoneNos,
        AmountDr,
        AmountCr,
        OpeningDr: debit(opening),
        OpeningCr: credit(opening),
        NetOpening: opening,
        ClosingDr: debit(closing),
        ClosingCr: credit(closing),
        NetClosing: closing,
      };
    })
    .filter((row) => !list || row.side === list)
    .filter((row) => row.NetClosing || (wide && (row.NetOpening || row.AmountDr || row.AmountCr)));

  const parties = isOn(DTO.ShowDrsAndCrsSummary) ? [accountGroups.customers, accountGroups.vendors] : [];
  const kindOf = (row: Data) => parties.indexOf(row.side);
  const shown = inOrder(request, [
    ...rows.filter((row) => kindOf(row) < 0),
    ...['All Debtors', 'All Creditors'].flatMap((text, kind) => {
      const own = rows.filter((row) => kindOf(row) === kind);
      return own.length ? [together(own, text)] : [];
    }),
  ]);
  const grouped = DTO.Status_Sort === 'Summary' || DTO.Grouping === 'Show Group Names Only';
  const lines = grouped
    ? [...Map.groupBy(shown, (row) => row.GroupName as string)].map(([text, own]) => together(own, text))
    : shown;
  return isOn(DTO.ShowIndianStyle) ? twoSided(lines, told) : lines;
};

function twoSided(rows: readonly Data[], balance: string): Data[] {
  const { Company, CompanyName, Location, LocationName } = rows[0] ?? {};
  return sideBySide(
    rows.filter((row) => row[balance] > 0).map((row) => sideOf(row, row[balance])),
    rows.filter((row) => row[balance] < 0).map((row) => sideOf(row, -row[balance])),
    { Company, CompanyName, Location, LocationName },
  );
}

/** What a cheque had let off that a journal takes back. */
const takenBack = `(SELECT cheque.data ->> '$.TDTO.Discount' FROM vouchers AS cheque
  WHERE cheque.VouID = vouchers.data ->> '$.TDTO.ReferenceVouID' AND cheque.VoucherType = 'Receipt')`;

/** What each account was let off with its payments in the period, less what has come back with cheques. */
function discountsOf({ context, companies, from, to, vouchers }: Request): Map<unknown, number> {
  const [isMoney, series] = among('VoucherTypeID', seriesUnder(context, 'Receipt', 'Payment'));
  return new Map(
    rowsWhere(
      context,
      [
        `SELECT AccountID, sum(iif(VoucherType = 'Journal', -${takenBack}, data ->> '$.TDTO.Discount')) AS Discount
         FROM vouchers`,
      ],
      [
        [
          `VoucherType IN ('Receipt', 'Payment', 'Journal') AND (${isMoney} OR data ->> '$.TDTO.IsChequeReturn')`,
          series!,
        ],
        among('CompanyID', companies),
        ['NOT IsCancelled AND VouDate BETWEEN ? AND ?', from, to],
        ...vouchers,
      ],
      'GROUP BY AccountID',
    ).map(({ AccountID, Discount }) => [AccountID, round(Discount ?? 0)]),
  );
}

/** The analyses of accounts: everything between opening and closing, whatever was asked elsewhere. */
const movedAccounts =
  (name: Screen): Report =>
  (request) => {
    const discounts = discountsOf(request);
    const sellers = sellersOfAccounts(request.context.store);
    const DTO = { FromDate: request.DTO.FromDate, ShowTransactions: true };
    return trialBalance({ ...request, name, DTO }).map((row) => ({
      ...row,
      Discount: discounts.get(row.AccountID) ?? 0,
      SalesPerson: sellers.get(row.AccountID),
    }));
  };

const ofBalances = options('ReportType Grouping ShowOpeningBalance ShowTransactions SortByCityName ShowIndianStyle');
/** What debtors and creditors need not be asked: each is a party, and stands there with city and telephone. */
const ofAccounts = options('ShowPhoneDetails ShowCityName ShowDrsAndCrsSummary ExcludeIncomeAndExpenses');

const partyList: Entry = {
  rows: trialBalance,
  options: [...inPeriod, parties, ofBalances],
  DTO: { Grouping: 'Alphabetical', ReportType: 'Closing', Status_Sort: 'Detailed' },
};
const bySalesPerson = { parts: { ProductWise: '' }, more: { ChkProductwiseText: 'Sales Person Wise' } };

export const balanceReports = {
  TrialBalance: {
    rows: trialBalance,
    options: [...inPeriod, parties, ofBalances, ofAccounts],
    status: ['Detailed', 'Summary'],
    DTO: { Grouping: 'Scheduled Trial Balance', ReportType: 'Closing' },
  },
  DebtorsList: partyList,
  CreditorsList: partyList,
  SmartLedgerAnalysis: { rows: movedAccounts('TrialBalance'), options: inPeriod },
  SmartDebtorAnalysis: { rows: movedAccounts('DebtorsList'), options: inPeriod, ...bySalesPerson },
  SmartCreditorsAnalysis: { rows: movedAccounts('CreditorsList'), options: inPeriod, ...bySalesPerson },
} satisfies Entries;
