import { expect, test } from 'vitest';
import { idOf, type Screen } from '../../../core/constants/screens.ts';
import { RegDTO } from '../../../core/records/report-layout.ts';
import { RptDTO } from '../../../core/records/report.ts';
import type { Data } from '../../../kit/data.ts';
import { carried } from '../../../shared/report/carried.ts';
import { noPlaces, registerOf } from '../../../shared/report/kinds.ts';
import { type Card, cardOf, inSections } from './cards.ts';

/** The fields of a row that a card looks at, whether they hold something or not. */
function readBy({ entries, panel, headline, totals, search, opens }: Card, asked: Data): Set<string> {
  const read = new Set([search, opens && opens !== 'voucher' ? `${opens}ID` : 'VouID'].flatMap((field) => field ?? []));
  const rowOf = (value?: string) =>
    new Proxy<Data>({}, { get: (_, field) => (typeof field === 'string' && read.add(field) ? value : undefined) });
  // Two rows with figures of their own, and one that knows nothing.
  for (const rows of [[rowOf('1'), rowOf('2')], [rowOf()]])
    for (const tell of [entries, panel, headline, totals]) tell?.(rows, asked);
  // A place has two names, of which a report knows one.
  return new Set([...read].filter((field) => !/^(Company|Location)/.test(field)));
}

test.each<[Screen, Data, ofAccount?: boolean]>([
  ['SalesRegister', { RegisterType: 'General Register' }],
  ['Ledger', {}],
  ['DayBook', {}],
  ['BillsReceivable', {}],
  ['BillsPayable', {}, true],
  ['TrialBalance', { Status_Sort: 'Detailed' }],
  ['TrialBalance', { Status_Sort: 'Detailed', ReportType: 'Opening' }],
  ['ProfitLoss', {}],
  ['StockSummary', { RegisterType: 'Closing Stock Summary', WithWarehouse: true }],
  ['StockRegister', {}],
  ['PendingSalesOrder', { RegisterType: 'Voucher Wise Details' }],
  ['PendingProforma', {}],
])('the rows of %s bring all that phones tell of them', (name, asked, ofAccount = false) => {
  const screen = idOf(name);
  const card = cardOf(screen, ofAccount);
  const DTO = { ...RptDTO(), ...asked, ...card.asks };
  const RDTO = { ...RegDTO(), IsTradingRegister: name === 'SalesRegister' };
  const shown = { screen, title: '', DTO, RDTO, register: {}, company: {}, user: {} };
  const known = Object.fromEntries([...readBy(card, asked)].map((field) => [field, '1']));
  const register = registerOf(screen, DTO, RDTO, {}, noPlaces());
  const [row] = carried({ ...shown, register }, [known]);
  expect(Object.keys(known).filter((field) => !Object.hasOwn(row, field))).toEqual([]);
});

test('a phone names no rate and no worth of goods to whoever may not know them', () => {
  const { entries, totals } = cardOf(idOf('StockSummary'), false);
  const rows = [{ ProductName: 'Torch', Stock: 3, ClRate: null, ClAmount: null }];
  expect(entries(rows, {})).toMatchObject([{ text: 'Torch', detail: '', beside: '' }]);
  expect(totals!(rows, {})).toEqual([{ caption: 'Total Qty', figure: { text: '3.00' } }]);
});

const shop = { Company: 'Marudham', Location: 'Madurai' };
const other = { ...shop, Company: 'Kurinji' };
test.each<[string, Screen, Data[], Data, string[]]>([
  [
    'of an account',
    'Ledger',
    [
      { ...shop, Balance: 5 },
      { ...shop, Balance: -70 },
    ],
    {},
    ['70.00 Cr'],
  ],
  [
    'of two companies',
    'Ledger',
    [
      { ...shop, Balance: 100 },
      { ...other, Balance: -30 },
    ],
    {},
    ['70.00 Dr'],
  ],
  ['after some entries alone', 'Ledger', [{ ...shop, Balance: 100 }], { Vouchers: 'Credit Entries Only' }, []],
  [
    'of two places called alike',
    'StockRegister',
    [
      { ...shop, ClQty: 7 },
      { ...other, ClQty: 3 },
    ],
    {},
    ['10'],
  ],
  ['after what came in', 'StockRegister', [{ ...shop, ClQty: 7 }], { Vouchers: 'Inward Vouchers Only' }, []],
  [
    'of two tills',
    'DayBook',
    [
      { ...shop, Debit: 40 },
      { ...other, Debit: 2 },
    ],
    { CompanyIDs: '1,2' },
    ['42.00 Dr'],
  ],
  ['of a till without entries', 'DayBook', [{ ...shop, Debit: 40 }], { CompanyIDs: '1,2' }, []],
])('the last line is what is there in the end, or nothing: %s', (_, name, rows, asked, told) => {
  const totals = cardOf(idOf(name), false).totals!(rows, { Vouchers: 'All Vouchers', ...asked });
  expect(totals.map(({ figure }) => figure.text)).toEqual(told);
});

test('two companies have panels of their own, because a customer of both stands in each', () => {
  const debtors = { GroupName: 'Debtors', AccountName: 'Vel Stores' };
  const headings = (...rows: Data[]) => [...inSections(cardOf(idOf('TrialBalance'), false), rows).keys()];
  expect(headings({ ...shop, ...debtors })).toEqual(['Debtors']);
  expect(headings({ ...shop, ...debtors }, { ...other, ...debtors })).toEqual([
    `${shop.Company}: Debtors`,
    `${other.Company}: Debtors`,
  ]);
});
