import { idOf, type Screen } from '../../../core/constants/screens.ts';
import { checkCrDr, sum, ZeroIfNull } from '../../../core/session/values.ts';
import { plain } from '../../../kit/grid/value-text.ts';
import type { Data } from '../../../kit/data.ts';
import { dashedDay, timeText } from '../../../kit/dates.ts';
import { fixedText } from '../../../kit/numbers.ts';
import { placeOf } from '../../../shared/report/kinds.ts';
import type { Entry, Figure } from './entry.ts';
import { profitAndLoss, profitOf } from './profit-and-loss.ts';

/** How a report reads on a phone. */
export interface Card {
  /** The report is about one account or product, whose name is its title. */
  about?: 'Account' | 'Product';
  /** It shows how things stand on the last day, not what happened in a period. */
  asOn?: boolean;
  /** What this card needs of the report, whatever was chosen elsewhere. */
  asks?: Data;
  /** The field in which the search box looks. */
  search?: string;
  /** What it tells of the rows. `asked` are the parameters of the report. */
  entries: (rows: readonly Data[], asked: Data) => Entry[];
  /** Account groups stand as panels, closed at first, each with this figure. */
  panel?: (rows: readonly Data[], asked: Data) => Figure;
  /** A tap opens the voucher, the bills of the account or the movements of the product. */
  opens?: 'voucher' | 'Account' | 'Product';
  headline?: (rows: readonly Data[]) => string;
  totals?: (rows: readonly Data[], asked: Data) => { caption: string; figure: Figure }[];
  /** The totals are what is there in the end: they are those of all rows, whatever is searched. */
  closes?: true;
}

/** Days are short here: 05-03-26. */
export const shortDay = (value: unknown): string => dashedDay(value).replace(/\d\d(\d\d)$/, '$1');
const joined = (...parts: unknown[]): string => parts.filter(Boolean).join(' | ');
const remarks = ({ Remarks }: Data): string[] => (Remarks ? [`Remarks: ${Remarks}`] : []);

/** Who comes for an appointment, and when. Other orders have no hour. */
const appointment = ({ DeliveryDueDate, SalesPerson }: Data): string[] => {
  const hour = timeText(DeliveryDueDate).slice(11);
  return hour && hour !== '00:00' ? [joined(`${shortDay(DeliveryDueDate)} ${hour}`, SalesPerson)] : [];
};

const sided = (amount: unknown): Figure => {
  const text = checkCrDr(amount);
  return { text, tone: text.endsWith('Cr') ? 'bad' : 'good' };
};
const bothSides = (debit: unknown, credit: unknown): Figure[] => [
  ...(ZeroIfNull(debit) ? [{ text: `${fixedText(debit, 2)} Dr`, tone: 'good' } as const] : []),
  ...(ZeroIfNull(credit) ? [{ text: `${fixedText(credit, 2)} Cr`, tone: 'bad' } as const] : []),
];
const companyOf = (row: Data): string => placeOf(row).company;
const shopOf = (row: Data): string => Object.values(placeOf(row)).join(', ');
/** The last rows of each company, or of each of its places: together they tell what is there in the end. */
const lastOfEach = (rows: readonly Data[], place: (row: Data) => string): Data[] => [
  ...new Map(rows.map((row) => [place(row), row])).values(),
];
/** After some entries alone may stand others that changed what is there. */
const tellsAll = ({ Vouchers }: Data): boolean => !Vouchers || Vouchers === 'All Vouchers';

const each = (entry: (row: Data) => Entry) => (rows: readonly Data[]) => rows.map(entry);
const band = (text: string, ...figures: Figure[]): Entry => ({ text, figures, look: 'band' });

const ledger: Card = {
  about: 'Account',
  asks: { ShowIndianStyle: false, ShowOpeningBalance: true },
  opens: 'voucher',
  entries: each((row) =>
    row.Description === 'Opening Balance'
      ? band(row.Description, sided(row.Balance))
      : {
          row,
          text: plain(row.Description),
          figures: bothSides(row.Debit, row.Credit),
          detail: joined(shortDay(row.VouDate), row.VoucherType, row.DocNo),
          beside: checkCrDr(row.Balance),
          more: remarks(row),
        },
  ),
  totals: (rows, asked) =>
    tellsAll(asked) ? [{ caption: 'Closing Balance', figure: sided(sum(lastOfEach(rows, companyOf), 'Balance')) }] : [],
};

/** The cash that a day began or ended with. The closing one stands on the other side, where it evens out the day. */
const cashOf = ({ Description, Debit, Credit }: Data): number =>
  (ZeroIfNull(Debit) - ZeroIfNull(Credit)) * (Description === 'Closing Balance' ? -1 : 1);

const dayBook: Card = {
  asks: { ShowIndianStyle: false },
  search: 'Description',
  closes: true,
  opens: 'voucher',
  entries: each((row) =>
    !row.VoucherType
      ? { ...band(row.Description, sided(cashOf(row))), detail: shortDay(row.VouDate) }
      : {
          row,
          text: plain(row.Description),
          figures: bothSides(row.Debit, row.Credit),
          detail: joined(shortDay(row.VouDate), row.VoucherType, row.DocNo),
          more: remarks(row),
        },
  ),
  totals: (rows, { CompanyIDs }) => {
    const last = lastOfEach(rows, companyOf);
    // A company without entries has cash, too, and does not tell it.
    if (last.length < String(CompanyIDs ?? '').split(',').length) return [];
    return [{ caption: 'Closing Balance', figure: sided(last.reduce((cash, row) => cash + cashOf(row), 0)) }];
  },
};

const documents = (caption: string, more: (row: Data) => string[] = () => []): Card => ({
  search: 'AccountName',
  opens: 'voucher',
  entries: each((row) => ({
    row,
    text: plain(row.AccountName),
    figures: [sided(row.Amount)],
    // A document of one's own has the same number twice.
    detail: joined(shortDay(row.VouDate), [...new Set([row.DocNo, row.InvoiceNo])].filter(Boolean).join(' ')),
    more: [...more(row), ...remarks(row)],
  })),
  totals: (rows) => [{ caption, figure: sided(sum(rows, 'Amount')) }],
});
const register = documents('Total Amount');
const pending = documents('Total Pending Orders', appointment);

/** Open bills, counted by those who owe them: what the business owes stands on the other side of its books. */
const openBills = (side: 1 | -1): { byAccount: Card; ofAccount: Card } => ({
  byAccount: {
    asOn: true,
    asks: { Status_Sort: 'Amount Wise', SummaryOn: 'Summary', ShowOutstandingTillDate: true },
    search: 'Name',
    opens: 'Account',
    headline: (rows) => checkCrDr(side * sum(rows, 'Balance')),
    entries: each((row) => ({
      row,
      text: plain(row.Name),
      figures: [sided(side * ZeroIfNull(row.Balance))],
      detail: [row.City, row.PhoneNos].filter(Boolean).join(' '),
      more: [`O/D: ${ZeroIfNull(row.OD)}   No Of Bills: ${ZeroIfNull(row.Bills)}`, ...remarks(row)],
    })),
  },
  ofAccount: {
    about: 'Account',
    asOn: true,
    asks: { SummaryOn: 'Detailed', ShowOutstandingTillDate: true },
    opens: 'voucher',
    entries: each((row) => ({
      row,
      text: row.ReferenceNo || row.DocNo,
      figures: [sided(side * ZeroIfNull(row.Balance))],
      detail: joined(shortDay(row.VouDate), row.Type, row.SalesPerson),
      beside: checkCrDr(side * ZeroIfNull(row.RunTotal)),
    })),
    totals: (rows) => [{ caption: 'Total Outstanding', figure: sided(side * sum(rows, 'Balance')) }],
  },
});
const receivable = openBills(1);
const payable = openBills(-1);

/** The balances that a list of accounts was asked for. */
const balanceFields = ({ ReportType }: Data) =>
  ReportType === 'Opening' ? (['OpeningDr', 'OpeningCr'] as const) : (['ClosingDr', 'ClosingCr'] as const);

const trialBalance: Card = {
  asks: { ShowIndianStyle: false },
  panel: (rows, asked) => {
    const [debit, credit] = balanceFields(asked);
    return sided(sum(rows, debit) - sum(rows, credit));
  },
  entries: (rows, asked) => {
    const [debit, credit] = balanceFields(asked);
    return [
      ...rows.map((row) => ({ text: row.AccountName, figures: bothSides(row[debit], row[credit]) })),
      band('Total', ...bothSides(sum(rows, debit), sum(rows, credit))),
    ];
  },
  totals: (rows, asked) => [{ caption: 'Total', figure: { text: fixedText(sum(rows, balanceFields(asked)[0]), 2) } }],
};

/** Names the place of each line where there are several. */
const withPlaces =
  (entry: (row: Data) => Entry) =>
  (rows: readonly Data[]): Entry[] => {
    const several = new Set(rows.map((row) => placeOf(row).location)).size > 1;
    return rows.map((row) => ({ ...entry(row), ...(several && { more: [placeOf(row).location] }) }));
  };

const stockSummary: Card = {
  search: 'ProductName',
  opens: 'Product',
  entries: withPlaces((row) => ({
    row,
    // Two wires may differ in their last word.
    text: String(row.ProductName ?? ''),
    figures: [{ text: row.ClSpl ?? String(ZeroIfNull(row.Stock)), tone: 'bad' }],
    // Whoever may not know what goods cost, or are worth, gets no such figure.
    detail: joined(row.Warehouse, row.ClRate && `Rate: ${fixedText(row.ClRate, 2)}`),
    beside: fixedText(row.ClAmount, 2),
  })),
  totals: (rows) => {
    const [pieces, worth] = [sum(rows, 'Stock'), sum(rows, 'ClAmount')];
    return [
      { caption: 'Total Qty', figure: { text: fixedText(pieces, 2) } },
      ...(worth ? [{ caption: 'Total Value', figure: { text: fixedText(worth, 2) } }] : []),
    ];
  },
};
/** "3 BOX 20 PCS" where goods have several units. */
const stockAfter = (row?: Data): string => row?.ClSpl ?? String(ZeroIfNull(row?.ClQty));

const stockRegister: Card = {
  about: 'Product',
  opens: 'voucher',
  entries: withPlaces((row) => ({
    row,
    text: plain(row.Description),
    figures: [
      ...(ZeroIfNull(row.InwQty) ? [{ text: `${row.InwQty} In`, tone: 'good' } as const] : []),
      ...(ZeroIfNull(row.OutQty) ? [{ text: `${row.OutQty} Out`, tone: 'bad' } as const] : []),
    ],
    detail: joined(shortDay(row.VouDate), row.VoucherType, row.VNo),
    beside: stockAfter(row),
  })),
  totals: (rows, asked) => {
    if (!tellsAll(asked)) return [];
    // Each place has its own stock at the end of its lines.
    const last = lastOfEach(rows, shopOf);
    const text = last.length === 1 ? stockAfter(last[0]) : `${sum(last, 'ClQty')} ${last[0]?.UnitName ?? ''}`;
    return [{ caption: 'Closing Stock', figure: { text: text.trim() } }];
  },
};

const profitLoss: Card = {
  entries: profitAndLoss,
  totals: (rows) => {
    const profit = profitOf(rows, 'Net');
    const tone = profit < 0 ? 'bad' : 'good';
    return [
      { caption: profit < 0 ? 'Net Loss' : 'Net Profit', figure: { text: fixedText(Math.abs(profit), 2), tone } },
    ];
  },
};

const cards: Partial<Record<Screen, Card>> = {
  Ledger: ledger,
  DayBook: dayBook,
  BillsReceivable: receivable.byAccount,
  BillsPayable: payable.byAccount,
  TrialBalance: trialBalance,
  ProfitLoss: profitLoss,
  StockSummary: stockSummary,
  StockRegister: stockRegister,
  PendingSalesOrder: pending,
  PendingPurchaseOrder: pending,
  PendingProforma: pending,
};

/** The card of a report; bills of one account have another one than those of all. Registers share theirs. */
export function cardOf(screen: number, ofAccount: boolean): Card {
  const name = (Object.keys(cards) as Screen[]).find((name) => idOf(name) === screen);
  const card = (name && cards[name]) ?? register;
  const bills = [receivable, payable].find(({ byAccount }) => byAccount === card);
  return bills && ofAccount ? bills.ofAccount : card;
}

/** The rows by their headings. Those of panels are account groups, of which each company has its own. */
export function inSections({ panel }: Card, rows: readonly Data[]): Map<string, Data[]> {
  const several = new Set(rows.map(companyOf)).size > 1;
  const groupOf = (row: Data) => [several && companyOf(row), row.GroupName].filter(Boolean).join(': ');
  return Map.groupBy(rows, panel ? groupOf : companyOf);
}
