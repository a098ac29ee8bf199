import type { Screen } from '../../src/app/core/constants/screens.ts';
import { type Data, isOn } from '../../src/app/kit/data.ts';
import { Refusal } from '../context.ts';
import { accountGroups, groupsBelow } from '../masters/groups.ts';
import { dayText, later } from '../time.ts';
import { number } from '../values.ts';
import { moneyGroups } from '../vouchers/posting.ts';
import { seriesUnder } from '../vouchers/series.ts';
import { balancesOn } from './balances.ts';
import { among, rowsWhere } from './clauses.ts';
import { add, counted, filtersAccounts, monthOf, type Report, type Request, round } from './request.ts';
import { sideBySide, sideOf } from './sides.ts';
import { placeOf, placesOf } from './voucher-registers.ts';

const balanceOf = (postings: readonly Data[]): number => round(add(postings, 'Debit') - add(postings, 'Credit'));
const debit = (balance: number): number => Math.max(0, balance);
const credit = (balance: number): number => Math.max(0, -balance);

/** What was posted in the period to these accounts, or to all, with both accounts and the voucher. */
export function postingsOf(
  request: Request,
  only: ReadonlyMap<number, Data> = request.accounts,
  types?: readonly string[],
): Data[] {
  const { context, accounts, from, to } = request;
  const places = placesOf(request);
  return rowsWhere(
    context,
    [
      `SELECT postings.*, VoucherType, VouNo, LocationID, LogTime, data->>'$.TDTO.Remarks' AS Remarks
       FROM postings JOIN vouchers USING (VouID)`,
    ],
    [
      ['postings.CompanyID = ? AND postings.VouDate BETWEEN ? AND ?', context.place.CompanyID, from, to],
      ...(only.size < accounts.size ? [among('postings.AccountID', only.keys())] : []),
      ...(types ? [among('VoucherTypeID', seriesUnder(context, ...types))] : []),
      ...counted(request, 'postings'),
    ],
    'ORDER BY postings.VouDate, VouID, PostingID',
  ).map(({ VouDate, VouNo, LogTime, Remarks, ...row }) => ({
    ...row,
    ...places(row.LocationID),
    day: VouDate,
    VouDate: dayText(VouDate),
    VouTime: LogTime,
    Month: monthOf(VouDate),
    Day: dayText(VouDate),
    DocNo: String(VouNo),
    Remarks: Remarks ?? '',
    AccountName: accounts.get(row.AccountID)?.AccountName,
    GroupID: accounts.get(row.AccountID)?.GroupID,
    ContraName: accounts.get(row.ContraID)?.AccountName ?? '',
  }));
}

/** Both sides of every account over the period. */
function sidesOf(request: Request): Map<number, Data> {
  const { context, from, to } = request;
  const rows = rowsWhere(
    context,
    ['SELECT AccountID, round(sum(Debit), 2) AS AmountDr, round(sum(Credit), 2) AS AmountCr FROM postings'],
    [['CompanyID = ? AND VouDate BETWEEN ? AND ?', context.place.CompanyID, from, to], ...counted(request, 'postings')],
    'GROUP BY AccountID',
  );
  return new Map(rows.map((row) => [Number(row.AccountID), row]));
}

const withRemarks = (DTO: Data, text: string, remarks: string): string =>
  isOn(DTO.ShowRemarks) && remarks ? `${text} (${remarks})` : text;

/** The entries of one account with the balance after each; or its months or days, as the view asks. */
function entriesOf(request: Request, account: Data, postings: readonly Data[], opening: number): Data[] {
  const { DTO, from } = request;
  const { AccountID, AccountName, GroupName } = account;
  const place = placeOf(request);
  const kinds: Record<string, (row: Data) => boolean> = {
    'Debit Entries Only': (row) => row.Debit > 0,
    'Credit Entries Only': (row) => row.Credit > 0,
    'Trading Vouchers Only': (row) => /^(Sale|Purchase)/.test(row.VoucherType),
    'Accounting Vouchers Only': (row) => !/^(Sale|Purchase)/.test(row.VoucherType),
    'Receipts/Payments Only': (row) => /^(Receipt|Payment)$/.test(row.VoucherType),
    'Net Sales': (row) => /^Sale/.test(row.VoucherType),
    'Net Purchase': (row) => /^Purchase/.test(row.VoucherType),
  };
  const own = postings.filter(kinds[DTO.Vouchers] ?? (() => true));
  const period = [undefined, 'Month', 'Day'][number(DTO.ReportView)];
  const rows = period
    ? [...Map.groupBy(own, (row) => row[period]).values()].map((group) => ({
        ...group[0],
        VouID: 0,
        DocNo: '',
        VoucherType: '',
        Remarks: '',
        Description: period === 'Month' ? group[0].Month : group[0].day.split('-').reverse().join('/'),
        Debit: round(add(group, 'Debit')),
        Credit: round(add(group, 'Credit')),
      }))
    : own.map((row): Data => ({
        ...row,
        Description: withRemarks(DTO, row.ContraName || row.VoucherType, row.Remarks),
      }));
  const first = {
    VouDate: dayText(from),
    VouTime: dayText(from),
    Month: monthOf(from),
    Day: dayText(from),
    DocNo: '',
    Description: 'Opening Balance',
    VoucherType: '',
    Debit: debit(opening),
    Credit: credit(opening),
    Remarks: '',
  };
  let balance = 0;
  return [...(opening ? [first] : []), ...rows].map(({ ContraName: _, ContraID: __, day: ___, ...row }: Data) => {
    balance = round(balance + row.Debit - row.Credit);
    return { ...place, ...row, AccountID, AccountName, GroupName, Balance: balance };
  });
}

const groupLedger: Report = (request) => {
  const { chosenAccounts, from } = request;
  const openings = balancesOn(request, later(from, -1), chosenAccounts);
  const postings = Map.groupBy(postingsOf(request, chosenAccounts), (posting) => posting.AccountID);
  return [...chosenAccounts.values()].flatMap((account) => {
    const { AccountID } = account;
    return entriesOf(request, account, postings.get(AccountID) ?? [], openings.get(AccountID) ?? 0);
  });
};

const ledger: Report = (request) => {
  if (!filtersAccounts(request)) throw new Refusal('Invalid Account Name.');
  return groupLedger(request);
};

const trialBalance: Report = (request) => {
  const { DTO, name, chosenAccounts, context, from, to } = request;
  const place = placeOf(request);
  const [openings, closings] = [balancesOn(request, later(from, -1)), balancesOn(request, to)];
  const moved = sidesOf(request);
  // An account that came to nothing shows only where its way there does.
  const wide = isOn(DTO.ShowTransactions) || isOn(DTO.ShowOpeningBalance) || DTO.ReportType === 'Opening';
  const list = { DebtorsList: accountGroups.customers, CreditorsList: accountGroups.vendors }[name as string];
  const wanted = list && groupsBelow(context.store, list);
  const left =
    isOn(DTO.ExcludeIncomeAndExpenses) && groupsBelow(context.store, accountGroups.income, accountGroups.expenses);
  const rows = [...chosenAccounts.values()]
    .filter(({ GroupID }) => (!wanted || wanted.has(GroupID)) && !(left && left.has(GroupID)))
    .map((account) => {
      const { AccountID, AccountName, GroupName, GroupID, City, PhoneNos, SubGroup } = account;
      const [opening, closing] = [openings.get(AccountID) ?? 0, closings.get(AccountID) ?? 0];
      const { AmountDr = 0, AmountCr = 0 } = moved.get(AccountID) ?? {};
      const heading = { 'City Wise': City, 'SubGroup Wise': SubGroup }[DTO.Grouping as string];
      return {
        ...place,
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
    .filter((row) => row.NetClosing || (wide && (row.NetOpening || row.AmountDr || row.AmountCr)));
  const grouped = DTO.Status_Sort === 'Summary' || DTO.Grouping === 'Show Group Names Only';
  const shown = grouped ? byGroup(rows) : rows;
  return isOn(DTO.ShowIndianStyle) ? twoSided(shown) : shown;
};

/** One row for each account group; its two sides stay apart, so that both still add up. */
function byGroup(rows: readonly Data[]): Data[] {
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
  return [...Map.groupBy(rows, (row) => row.GroupName).values()].map((group) => ({
    ...group[0],
    AccountID: 0,
    AccountName: group[0].GroupName,
    ...Object.fromEntries(amounts.map((field) => [field, round(add(group, field))])),
  }));
}

function twoSided(rows: readonly Data[]): Data[] {
  const { Company, CompanyName, Location, LocationName } = rows[0] ?? {};
  return sideBySide(
    rows.filter(({ NetClosing }) => NetClosing > 0).map((row) => sideOf(row, row.NetClosing)),
    rows.filter(({ NetClosing }) => NetClosing < 0).map((row) => sideOf(row, -row.NetClosing)),
    { Company, CompanyName, Location, LocationName },
  );
}

/** Every day from the cash it began with to the cash that was left; sales on credit and journals may stand between. */
const dayBook: Report = (request) => {
  const { DTO, accounts, from } = request;
  const place = placeOf(request);
  const isCash = (id: number) => accounts.get(id)?.GroupID === moneyGroups.cash;
  const isBank = (id: number) => accounts.get(id)?.GroupID === moneyGroups.bank;
  const openings = balancesOn(request, later(from, -1));
  let cash = round([...openings].filter(([id]) => isCash(id)).reduce((total, [, balance]) => total + balance, 0));

  const days = [...Map.groupBy(postingsOf(request), (posting) => posting.day).values()];
  const rows = days.flatMap((postings) => {
    const { VouDate } = postings[0];
    const opening = cash;
    cash = round(cash + balanceOf(postings.filter(({ AccountID }) => isCash(AccountID))));
    const entries = [...Map.groupBy(postings, (posting) => posting.VouID).values()].filter((own) => {
      const touches = (test: (id: number) => boolean) => own.some(({ AccountID }) => test(AccountID));
      if (touches(isCash)) return true;
      if (touches(isBank)) return isOn(DTO.ShowBankEntries);
      return isOn(DTO[/^(Sale|Purchase)/.test(own[0].VoucherType) ? 'ShowCreditEntries' : 'ShowJournalEntries']);
    });
    const balance = (Description: string, amount: number) => ({
      ...place,
      VouDate,
      Description,
      VoucherType: '',
      DocNo: '',
      Debit: debit(amount),
      Credit: credit(amount),
    });
    return [
      balance('Opening Balance', -opening),
      ...entries
        .flat()
        .filter(({ AccountID }) => !isCash(AccountID))
        .map(({ ContraID: _, ContraName: __, day: ___, AccountName, Remarks, ...row }) => ({
          ...place,
          ...row,
          Remarks,
          Description: withRemarks(DTO, AccountName, Remarks),
        })),
      balance('Closing Balance', cash),
    ] as Data[];
  });
  if (!isOn(DTO.ShowIndianStyle)) return rows;
  return [...Map.groupBy(rows, (row) => row.VouDate)].flatMap(([VouDate, own]) => {
    const side = (name: 'Debit' | 'Credit') =>
      own
        .filter((row) => row[name])
        .map((row) => ({ ...sideOf(row, row[name]), text: row.Description, VouID: row.VouID }));
    const [debits, credits] = [side('Debit'), side('Credit')];
    return sideBySide(debits, credits, { ...place, VouDate }).map((row, index) => ({
      ...row,
      DrVouID: debits[index]?.VouID ?? 0,
      CrVouID: credits[index]?.VouID ?? 0,
    }));
  });
};

/** The analyses of accounts: everything between opening and closing, whatever was asked elsewhere. */
const movedAccounts =
  (name: Screen): Report =>
  (request) =>
    trialBalance({ ...request, name, DTO: { FromDate: request.DTO.FromDate, ShowTransactions: true } });

export const bookReports: Partial<Record<Screen, Report>> = {
  Ledger: ledger,
  GroupLedger: groupLedger,
  TrialBalance: trialBalance,
  DebtorsList: trialBalance,
  CreditorsList: trialBalance,
  SmartLedgerAnalysis: movedAccounts('TrialBalance'),
  SmartDebtorAnalysis: movedAccounts('DebtorsList'),
  SmartCreditorsAnalysis: movedAccounts('CreditorsList'),
  DayBook: dayBook,
};
