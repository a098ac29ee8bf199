import { idOf, type Screen } from '../../../../core/constants/screens.ts';
import type { Data } from '../../../../kit/data.ts';
import { cents } from './reckoning.testing.ts';

/** Asks the server as a screen does. */
export type Ask = (operation: string, body: Data) => Promise<any>;

/** The rows of a report, with what its screen begins with. */
async function rowsOf(ask: Ask, screen: Screen, more: Data = {}): Promise<Data[]> {
  const ScreenID = idOf(screen);
  const { RDTO, RegDTO } = await ask('LoadReportComboValues', { ScreenID, RptDTO: {} });
  const [RegisterType, Status_Sort] = [RegDTO.RegisterTypeCombo[0], RDTO.Status_Sort || RegDTO.StatusCombo[0]];
  const reply = await ask('report', { ScreenID, RptDTO: { ...RDTO, RegisterType, Status_Sort, ...more } });
  return reply.ReportData ?? JSON.parse(reply.Matrix1Text);
}

const sum = (rows: readonly Data[], field: string): number =>
  cents(rows.reduce((total, row) => total + (Number(row[field]) || 0), 0));
/** What stands on a side of a statement. The balance sheet calls it by another name than the others. */
const textOf = (row: Data, side: string): string => row[`${side}Description`] ?? row[`${side}AccountName`] ?? '';
/** The amount that stands beside a text in a statement. */
const beside = (rows: readonly Data[], text: string): number => {
  for (const row of rows) for (const side of ['Debit', 'Credit']) if (textOf(row, side) === text) return row[side];
  return 0;
};
const plain = (text: string): number => Number(text.replaceAll(',', ''));
/** The sum of a group, which its heading names in words. */
const ofGroup = (rows: readonly Data[], group: string): number => {
  const texts = rows.flatMap((row) => [textOf(row, 'Debit'), textOf(row, 'Credit')]);
  const heading = texts.find((text) => text.startsWith(`${group}: `)) ?? '';
  return plain(heading.replace(/^.*: /, ''));
};
/** Where a figure stands: the place, and how much is told there. */
type Told = Record<string, (ask: Ask) => Promise<number>>;
const summed = (screen: Screen, field: string, more?: Data) => async (ask: Ask) =>
  sum(await rowsOf(ask, screen, more), field);

export const figures: Record<'sales' | 'taxes' | 'cost' | 'stock' | 'worth' | 'debts', Told> = {
  sales: {
    'sales register': async (ask) =>
      sum(await rowsOf(ask, 'SalesRegister'), 'Amount') - sum(await rowsOf(ask, 'SalesReturnRegister'), 'Amount'),
    'business summary': summed('BusinessSummary', 'TotalSale'),
    'monthly analysis': async (ask) =>
      (await rowsOf(ask, 'TradingMonthlyAnalysis')).find(({ Description }) => Description === 'Sales')!.Total,
    'home page, less returns': async (ask) =>
      (await ask('GetDashboardCardSummary', {})).ThisMonthSale -
      sum(await rowsOf(ask, 'SalesReturnRegister'), 'Amount'),
    'analysis by account': summed('AccountWiseNormal', 'NetAmount'),
    'analysis by product': summed('ProductGroupWiseWithAccount', 'NetAmount'),
    'trading history': summed('TradingHistory', 'NetAmount'),
    'sales analysis': summed('SmartSalesAnalysis', 'NetAmount'),
    'top customers': summed('TopNReports', 'Amount', { TopBottomValue: 1000 }),
  },
  taxes: {
    'business summary': summed('BusinessSummary', 'OutputTax'),
    'analysis by account': summed('AccountWiseNormal', 'TaxAmount'),
    'trading history': summed('TradingHistory', 'TaxAmount'),
    'GST form 3B': async (ask) => {
      const rows = (await rowsOf(ask, 'GSTForm3B')).filter(({ Section }) => Section.startsWith('3.1'));
      return cents(['IGST', 'CGST', 'SGST'].reduce((total, field) => total + sum(rows, field), 0));
    },
    'balance sheet': async (ask) => ofGroup(await rowsOf(ask, 'BalanceSheet'), 'Duties And Taxes'),
  },
  cost: {
    'business summary': summed('BusinessSummary', 'CostValue'),
    'batch movement': summed('BatchMovement', 'CostValue', { Status_Sort: 'All' }),
    'track report': summed('TrackReport', 'CostValue'),
    'analysis by account': summed('AccountWiseNormal', 'CostValue'),
  },
  stock: {
    'stock summary': summed('StockSummary', 'Stock'),
    'batch movement': summed('BatchMovement', 'ClQty', { Status_Sort: 'All' }),
    'track report': summed('TrackReport', 'ClQty'),
    ageing: summed('StockAgeingAnalysis', 'Stock'),
  },
  worth: {
    'stock summary': summed('StockSummary', 'ClAmount'),
    'stock and sales': summed('StockAndSales', 'ClAmount'),
    'batch movement': summed('BatchMovement', 'ClAmount', { Status_Sort: 'All' }),
    'track report': summed('TrackReport', 'ClAmount'),
    ageing: summed('StockAgeingAnalysis', 'Amount'),
    'profit and loss': async (ask) => beside(await rowsOf(ask, 'ProfitLoss'), 'Closing Stock'),
    'balance sheet': async (ask) => beside(await rowsOf(ask, 'BalanceSheet'), 'Closing Stock'),
    'home page': async (ask) => (await ask('GetDashboardCardSummary', {})).StockValue,
  },
  debts: {
    'bills receivable': summed('BillsReceivable', 'Balance'),
    'list of debtors': async (ask) => {
      const rows = await rowsOf(ask, 'DebtorsList');
      return sum(rows, 'ClosingDr') - sum(rows, 'ClosingCr');
    },
    'trial balance': async (ask) => {
      const rows = await rowsOf(ask, 'TrialBalance');
      return sum(
        rows.filter(({ GroupName }) => GroupName === 'Sundry Debtors'),
        'NetClosing',
      );
    },
    'home page': async (ask) => (await ask('GetDashboardCardSummary', {})).Debtors,
  },
};
