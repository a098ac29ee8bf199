/*
 * Builds the ledgers of accounts and registers them with the day book and their options. For a
 * ledger, the postings of all chosen accounts are read and described together, then grouped by
 * account and given a running balance that starts from the balance of the day before the period.
 * Only after that are entries filtered, gathered into months or days, or cut to the last round, so
 * that balances stay those of the whole account. The two-sided form is made last, from the
 * finished rows.
 */
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { dayText as shortDay } from '../../../src/app/kit/dates.ts';
import { amountText } from '../../../src/app/kit/numbers.ts';
import { Refusal } from '../../basics/context.ts';
import { dayText, later } from '../../basics/time.ts';
import { number } from '../../basics/values.ts';
import { account, type Entries, inPeriod, options, parties } from '../shared/entry.ts';
import { add, monthOf, type Report, type Request, round } from '../shared/request.ts';
import { placeAsked } from '../shared/voucher-registers.ts';
import { pendingCheques } from './accounting-registers.ts';
import { balancesOn } from './balances.ts';
import { billTexts, goodsOf } from './bill-details.ts';
import { dayBook } from './day-book.ts';
import { forexOf } from './forex.ts';
import { postingsOf } from './ledger-entries.ts';
import { sideBySide } from './side-by-side.ts';
import { credit, debit } from './trial-balance.ts';

/** The entries that the option "Vouchers" keeps. */
const kinds: Record<string, (row: Data) => boolean> = {
  'Debit Entries Only': (row) => row.Debit > 0,
  'Credit Entries Only': (row) => row.Credit > 0,
  'Trading Vouchers Only': (row) => /^(Sale|Purchase)/.test(row.VoucherType),
  'Accounting Vouchers Only': (row) => !/^(Sale|Purchase)/.test(row.VoucherType),
  'Receipts/Payments Only': (row) => /^(Receipt|Payment)$/.test(row.VoucherType),
  'Net Sales': (row) => /^Sale/.test(row.VoucherType),
  'Net Purchase': (row) => /^Purchase/.test(row.VoucherType),
};

/** The months or days of an account in place of its entries. */
const byPeriod = (rows: readonly Data[], period: 'Month' | 'Day'): Data[] =>
  [...Map.groupBy(rows, (row) => row[period]).values()].map((group) => ({
    ...group[0],
    VouID: 0,
    DocNo: '',
    VoucherType: '',
    Remarks: '',
    Currency: '',
    ForexRate: undefined,
    ForexAmount: undefined,
    PONo: '',
    ProductDetails: '',
    Description: period === 'Month' ? group[0].Month : shortDay(group[0].VouDate),
    Debit: round(add(group, 'Debit')),
    Credit: round(add(group, 'Credit')),
    Balance: group.at(-1)!.Balance,
  }));

/** One line without an amount that tells what was bought. What was paid for a bill at once stands on its other side. */
function purchases(rows: readonly Data[]): Data[] {
  // These are the entries that the option "Vouchers" has kept, so a ledger of sales alone tells of
  // no purchases.
  const own = rows.filter(({ VoucherType }) => /^Purchase/.test(VoucherType));
  if (!own.length) return [];
  const bills = [...Map.groupBy(own, ({ VouID }) => VouID).values()].map((entries) => {
    // A bill of 500 paid at once has 500 on both sides. The larger side gives 500, where the
    // difference would give 0 and the sum 1,000.
    const amount = Math.max(add(entries, 'Debit'), add(entries, 'Credit'));
    return { bought: entries[0].VoucherType === 'Purchase Return' ? -amount : amount };
  });
  // Returns lower the amount but count as bills: a purchase of 1,000 and a return of 200 are told
  // as 800 in 2 bills.
  const bought = amountText(round(add(bills, 'bought')));
  return [{ Description: `Purchases: ${bought} in ${bills.length} bills`, Debit: 0, Credit: 0 }];
}

/** Cheques that wait, by their account. They are no money yet, so that each is told in words and moves no balance. */
const chequeLines = (request: Request): Map<number, Data[]> =>
  Map.groupBy(
    pendingCheques(request).map(({ VouID, AccountID, VouDate, DocNo, VoucherType, Amount, records }): Data => {
      const { ChequeNo = '' } = records.TDTO ?? {};
      const Description = `Post-dated cheque ${ChequeNo}: ${amountText(Amount)}`;
      return { VouID, AccountID, VouDate, DocNo, VoucherType, Description, Debit: 0, Credit: 0 };
    }),
    ({ AccountID }) => AccountID,
  );

/** The entries of one account with the balance after each; or its months or days, as the view asks. */
function entriesOf(
  request: Request,
  account: Data,
  postings: readonly Data[],
  opening: number,
  cheques: readonly Data[] = [],
): Data[] {
  const { DTO, from } = request;
  const { AccountID, GroupName } = account;
  // The balance is the one that the account had, also where only some of its entries are shown.
  let closing = opening;
  // Needs the postings in order of their days. From an opening of 100, a debit of 50 and a credit
  // of 30 give 150 and 120. Rounding at each step keeps tiny remainders away, which would spoil
  // the tests for a zero balance below.
  const all = postings.map((row): Data => ({ ...row, Balance: (closing = round(closing + row.Debit - row.Credit)) }));
  // A choice that kinds does not list, such as "All Vouchers", keeps every entry.
  const own = all.filter(kinds[DTO.Vouchers] ?? (() => true));
  // This asks for the balance after all postings, also those filtered out. An account at zero is
  // left out as a whole, with its waiting cheques.
  if (isOn(DTO.HideNILBalanceLedgers) && !closing) return [];

  // 1 shows months and 2 days; 0 and other numbers show the entries themselves.
  const period = ([undefined, 'Month', 'Day'] as const)[number(DTO.ReportView)];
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
  const place = placeAsked(request);
  const AccountName = [
    account.AccountName,
    isOn(DTO.ShowCityName) && account.City,
    isOn(DTO.ShowBillingAddress) && account.BillingAddress,
  ]
    .filter(Boolean)
    .join(', ');
  // What served only to describe and sort a posting is dropped. The row's own place wins over the
  // one asked for, while the name with city and address replaces the plain one.
  const rows = (period ? byPeriod(own, period) : own).map(
    ({ ContraName: _, ContraID: __, day: ___, ...row }): Data => ({
      ...place,
      ...row,
      AccountID,
      AccountName,
      GroupName,
    }),
  );
  const shared = { ...place, AccountID, AccountName, GroupName };
  const begins = { ...shared, ...first, Balance: opening };
  // Whoever settles everything now and then begins a new round after that.
  const settled = isOn(DTO.ShowLedgerFromLastRound) ? rows.slice(0, -1).findLastIndex(({ Balance }) => !Balance) : -1;
  // A round that begins after a zero needs no opening line. Purchases and cheques stand at the end
  // and repeat the closing balance, as they do not change it.
  return [
    ...(opening && settled < 0 && isOn(DTO.ShowOpeningBalance) ? [begins] : []),
    ...rows.slice(settled + 1),
    ...(isOn(DTO.ShowLedgerPurchaseSummary)
      ? purchases(own).map((row) => ({ ...shared, ...row, Balance: closing }))
      : []),
    ...cheques.map((row) => ({ ...shared, ...row, Balance: closing })),
  ];
}

/** What else a ledger tells of its vouchers, read only where it was asked for. */
function described(request: Request, postings: Data[]): Data[] {
  const { DTO, context } = request;
  const vouchers = new Set(postings.map(({ VouID }) => VouID as number));
  const settled = isOn(DTO.ShowBillwise) ? billTexts(context, postings) : undefined;
  const goods = isOn(DTO.ShowProductDetails) ? goodsOf(context, vouchers) : undefined;
  const forex = isOn(DTO.ShowForexColumns) || isOn(DTO.ShowForexRates) ? forexOf(context, vouchers) : undefined;
  // The foreign amount keeps its sign, with credits below zero: a debit of 8,300 at a rate of 83
  // becomes 100. Vouchers in the company's own currency get no such fields.
  return postings.map((row) => ({
    ...row,
    Description: [
      row.ContraName || row.VoucherType,
      row.isReturned && '- Cheque Return',
      settled?.get(`${row.AccountID} ${row.VouID}`),
      isOn(DTO.ShowRemarks) && row.Remarks && `(${row.Remarks})`,
    ]
      .filter(Boolean)
      .join(' '),
    ...(goods && { ProductDetails: goods.get(row.VouID)?.ProductDetails ?? '' }),
    ...forex?.(row.VouID, { ForexAmount: row.Debit - row.Credit }),
  }));
}

/**
 * Debits and credits of an account beside each other, with the balance on the side that is short. Some entries alone, or
 * those without what was there before, do not add up to a balance.
 */
function twoSided(rows: readonly Data[], balance: number): Data[] {
  // Needs at least one row, from which the account and its place are taken.
  const { Company, CompanyName, Location, LocationName, AccountID, AccountName, GroupName } = rows[0];
  // An opening of 100, a debit of 50 and a credit of 30 close at 120. With the opening line
  // hidden, the rows come to 20 only, and no closing balance is written.
  const closes = round(add(rows, 'Debit') - add(rows, 'Credit')) === balance;
  // Lines without an amount, such as cheques and the summary of purchases, fall on neither side
  // and are not shown in this form.
  const side = (name: 'Debit' | 'Credit', rest: number) => [
    ...rows
      .filter((row) => row[name])
      .map((row) => ({
        text: [row.VouID && shortDay(row.VouDate), row.Description, row.DocNo].filter(Boolean).join(' '),
        amount: row[name] as number,
        VouID: row.VouID ?? 0,
      })),
    ...(rest && closes ? [{ text: 'Closing Balance', amount: rest, VouID: 0 }] : []),
  ];
  // A debit balance is written among the credits, and a credit balance among the debits, so that
  // both sides reach the same sum.
  const [debits, credits] = [side('Debit', credit(balance)), side('Credit', debit(balance))];
  const shared = { Company, CompanyName, Location, LocationName, AccountID, AccountName, GroupName };
  // The vouchers are found by position, which relies on sideBySide keeping the order of both
  // lists. The shorter side gets 0.
  return sideBySide(debits, credits, shared).map((row, index) => ({
    ...row,
    DrVouID: debits[index]?.VouID ?? 0,
    CrVouID: credits[index]?.VouID ?? 0,
  }));
}

const groupLedger: Report = (request) => {
  const { DTO, chosenAccounts, from } = request;
  const openings = balancesOn(request, later(from, -1), chosenAccounts);
  // Describing before grouping reads bills, goods and currencies once for all accounts, not again
  // for each.
  const postings = Map.groupBy(described(request, postingsOf(request, chosenAccounts)), ({ AccountID }) => AccountID);
  const cheques = isOn(DTO.ShowPDCEntries) ? chequeLines(request) : undefined;
  return [...chosenAccounts.values()].flatMap((account) => {
    const { AccountID } = account;
    // An account without postings still goes on, as it may have an opening balance or waiting
    // cheques to show.
    const [own, opening] = [postings.get(AccountID) ?? [], openings.get(AccountID) ?? 0];
    const rows = entriesOf(request, account, own, opening, cheques?.get(AccountID));
    if (!rows.length || !isOn(DTO.ShowIndianStyle)) return rows;
    // The balance comes from all postings of the account, even if rows holds only some; twoSided
    // compares the two.
    return twoSided(rows, round(opening + add(own, 'Debit') - add(own, 'Credit')));
  });
};

const ledger: Report = (request) => {
  // Without this, a ledger for which no account was chosen would go on as a group ledger.
  if (!request.someAccounts) throw new Refusal('Invalid Account Name.');
  return groupLedger(request);
};

const ofEntries = options(
  `Vouchers ShowIndianStyle ReportView ShowOpeningBalance ShowBillwise ShowRemarks ShowTime ShowMonthlyTotal ShowDailyTotal
   ShowBillingAddress ShowCityName ShowProductDetails ShowLedgerVoucherTypeWise ShowLedgerPurchaseSummary ShowPONo
   ShowPDCEntries HideNILBalanceLedgers ShowLedgerFromLastRound ShowForexColumns ShowForexRates ShowAccountGroupTotal`,
);
const allEntries = { Vouchers: 'All Vouchers', ShowOpeningBalance: true };

export const ledgerReports = {
  Ledger: {
    rows: ledger,
    options: [...inPeriod, ofEntries],
    parts: account,
    views: ['Pending Bills'],
    DTO: allEntries,
  },
  GroupLedger: { rows: groupLedger, options: [...inPeriod, parties, ofEntries], DTO: allEntries },
  DayBook: {
    rows: dayBook,
    options: [
      ...inPeriod,
      options(
        `ShowJournalEntries ShowBankEntries ShowCreditEntries ShowRemarks ShowIndianStyle ShowDayBookSalesSummary
         ShowBillwise ShowGrouped`,
      ),
    ],
    DTO: { ShowBankEntries: true, ShowCreditEntries: true, ShowJournalEntries: true },
    since: 'month',
  },
} satisfies Entries;
