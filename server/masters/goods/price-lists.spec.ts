import { afterAll, expect, onTestFinished, test } from 'vitest';
import { idOf } from '../../../src/app/core/constants/screens.ts';
import { SalesPrices } from '../../../src/app/core/constants/vocabulary.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { startTestServer } from '../../testing/server.ts';

const { book, call, signIn, stop } = await startTestServer();
afterAll(stop);
const { store } = book;
const person = await signIn('administrator');
const ask = (operation: string, body: Data) =>
  call(operation, { ...person, Company: { CompanyID: 1, LocationID: 1 }, ...body });

const lamp = store.find('Product', 'LED Bulb 9 W B22 Cool White')!;
const lamps = store.find('ProductGroup', lamp.GroupName)!.ComboID;
const row = (more: Data) => ({ SNo: 1, ApplicableOn: 'SALES RATE', Method: 'RATE', Rate1: 60, ...more });
const save = (PLMasterDTO: Data, rows: Data[], gone: number[] = []) =>
  ask('SavePriceList', {
    PLMasterDTO: { AliasName: 'X', PricelistVoucherType: 'Sale', ...PLMasterDTO },
    ListOfPLDetailsDTO: rows,
    ListOfDeletedIDs: gone,
  });
const fill = async (name: string) => {
  const { PricelistID } = store.find('PriceList', name)!;
  return ask('FillPriceList', { IDFieldValue: PricelistID });
};

test.each<[reason: string, list: Data, rows: Data[]]>([
  ['Name is required.', {}, []],
  ['Alias is required.', { PricelistName: 'Spring', AliasName: '' }, []],
  [
    'The period ends before it begins.',
    { PricelistName: 'Spring', ApplicableFrom: '2026-05-01T00:00:00', ApplicableUpTo: '2026-04-01T00:00:00' },
    [],
  ],
  [
    `A discount cannot be above 100 %: "${lamp.ProductName}".`,
    { PricelistName: 'Spring' },
    [row({ ProductID: lamp.ProductID, Method: 'DISCOUNT %', Rate1: 110 })],
  ],
  [
    'The rate is for no goods yet. Choose a product, group, category or brand in its row.',
    { PricelistName: 'Spring' },
    [row({})],
  ],
  [
    '"Lamps" stands in the list twice.',
    { PricelistName: 'Spring' },
    [row({ GroupID: lamps }), row({ GroupID: lamps, Rate1: 5 })],
  ],
])('%s', async (reason, list, rows) => {
  expect(await save(list, rows)).toBe(reason);
  expect(store.find('PriceList', 'Spring')).toBeUndefined();
});

test('a list of all products is stored but for its empty row, and each edit changes its own row', async () => {
  const priced = (one: Data) => row({ ...one, Rate1: one.SalesRate });
  const { PLDetailsCombo: proposed } = await ask('PriceListLoadAllProducts', { RptDTO: {}, IDFieldValue: 0 });
  expect(proposed).toHaveLength(store.list('Product').length);
  expect(await save({ PricelistName: 'Dealers' }, [...proposed.map(priced), row({})])).toBe('');
  const { PLDetailsCombo: stored, PListTable } = await fill('Dealers');
  expect(stored).toHaveLength(proposed.length);
  const own = stored.find((one: Data) => one.ProductID === lamp.ProductID);
  expect(own).toMatchObject({ Rate1: lamp.SalesRate, GroupID: lamps, ProductCode: lamp.AliasName });

  // Each edit changes its own row, and what was taken out is gone.
  const [first, second, third] = stored;
  const rest = stored.filter((one: Data) => one !== second);
  const edited = rest.map((one: Data) => (one === third ? { ...one, Rate1: 7 } : one));
  expect(await save(PListTable, edited, [second.PricelistDetailID])).toBe('');
  const after = (await fill('Dealers')).PLDetailsCombo;
  expect(after).toHaveLength(stored.length - 1);
  expect(after.slice(0, 2).map(({ ProductID, Rate1 }: Data) => [ProductID, Rate1])).toEqual([
    [first.ProductID, first.Rate1],
    [third.ProductID, 7],
  ]);
});

test('of two people who change the same list, the slower one is told', async () => {
  await save({ PricelistName: 'Two' }, [row({ ProductID: lamp.ProductID }), row({ GroupID: lamps })]);
  const { PListTable, PLDetailsCombo: stored } = await fill('Two');
  const priced = (lampRate: number, groupRate: number) => [
    { ...stored[0], Rate1: lampRate },
    { ...stored[1], Rate1: groupRate },
  ];
  const rates = async () => (await fill('Two')).PLDetailsCombo.map(({ Rate1 }: Data) => Rate1);
  expect(await save(PListTable, priced(61, 60))).toBe('');
  expect(await save(PListTable, priced(60, 51))).toMatch(/^Somebody has changed "Two"/);
  // A save whose reply was lost is sent again as it was.
  expect(await save(PListTable, priced(61, 60))).toBe('');
  expect(await rates()).toEqual([61, 60]);

  // The rates of a product can be changed beside it.
  const opened = (await fill('Two')).PListTable;
  const { PULDTO, PLDetailsCombo } = await ask('LoadChangeRatesComboValues', { ProductID: lamp.ProductID });
  const PLDetailsDT = PLDetailsCombo.map((one: Data) => (one.PricelistName === 'Two' ? { ...one, Rate1: 62 } : one));
  expect(await ask('SaveChangeRates', { PULDTO, PLDetailsDT })).toMatchObject({ Message: '' });
  expect(await save(opened, priced(61, 50))).toMatch(/^Somebody has changed "Two"/);
  expect(await rates()).toEqual([62, 60]);
});

test('lists follow merged groups, and keep no product from being deleted', async () => {
  store.put('ProductGroup', { ComboName: 'Torches' });
  const torches = store.find('ProductGroup', 'Torches')!.ComboID;
  await save({ PricelistName: 'Groups' }, [row({ GroupID: torches })]);
  const drop = () => ask('DeleteCombo', { ComboID: torches, ComboType: 'ProductGroup' });
  expect(await drop()).toBe('"Torches" is in use and cannot be deleted.');
  await ask('MergeEntries', { MergeFromID: torches, MergeToID: lamps, ComboType: 'ProductGroup' });
  expect((await fill('Groups')).PLDetailsCombo).toMatchObject([{ GroupID: lamps }]);

  const { ProductID } = store.put('Product', { ProductName: 'Old Torch', GroupName: 'Lamps' });
  await save({ PricelistName: 'One' }, [row({ ProductID })]);
  expect(await ask('DeleteProduct', { PMDTO: { ProductID } })).toBe('');
  expect((await fill('One')).PLDetailsCombo).toEqual([]);
});

test('a list that a customer has stays', async () => {
  const { PricelistID } = store.find('PriceList', 'Dealers')!;
  store.put('Account', { ...store.get('Account', 102), PricelistID });
  const drop = () => ask('DeletePriceList', { IDFieldValue: PricelistID });
  expect(await drop()).toBe('"Dealers" is in use and cannot be deleted.');
  store.put('Account', { ...store.get('Account', 102), PricelistID: 0 });
  expect(await drop()).toBe('');
});

test('the register tells what each product costs by a list', async () => {
  await save({ PricelistName: 'Register' }, [
    row({ GroupID: lamps, Method: 'DISCOUNT %', Rate1: 10 }),
    row({ ProductID: lamp.ProductID }),
  ]);
  const read = async (): Promise<Data[]> => {
    const { ReportData } = await ask('report', { ScreenID: idOf('PriceListRegister'), RptDTO: {} });
    return ReportData.filter(({ PriceListName }: Data) => PriceListName === 'Register');
  };
  const own = await read();
  expect(new Set(own.map(({ Group }) => Group))).toEqual(new Set(['Lamps']));
  const rates = Object.fromEntries(own.map(({ ProductName, Rate, NetRate }) => [ProductName, [Rate, NetRate]]));
  expect(rates).toMatchObject({ [lamp.ProductName]: [60, 70.8], 'LED Bulb 7 W B22 Warm White': [57.6, 67.97] });

  // Nobody pays the tax twice, or one that is not charged.
  const setting = store.get('Setting', 1)!;
  onTestFinished(() => void store.put('Setting', setting));
  for (const changed of [{ SalesPrices: SalesPrices.WithTax }, { EnableGST: false }]) {
    store.put('Setting', { ...setting, Company: { ...setting.Company, ...changed } });
    expect((await read()).filter(({ Rate, NetRate }) => Rate !== NetRate)).toEqual([]);
  }
});
