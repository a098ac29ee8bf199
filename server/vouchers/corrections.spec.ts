import { afterAll, beforeAll, expect, test } from 'vitest';
import { VVDTO as blank } from '../../src/app/core/records/voucher-state.ts';
import type { BDDTO } from '../../src/app/core/records/voucher.ts';
import { sumOfCharges } from '../../src/app/core/session/values.ts';
import { type Data, isOn } from '../../src/app/kit/data.ts';
import { divide, roundTo } from '../../src/app/kit/numbers.ts';
import { dayText, later, today } from '../basics/time.ts';
import { only } from '../basics/values.ts';
import { accountGroups } from '../masters/business/groups.ts';
import { seriesAt } from '../masters/business/settings.ts';
import { withRatesAt } from '../masters/goods/products.ts';
import { type Goods, startClerk } from '../testing/clerk.ts';
import { consumed, produced } from '../../src/app/core/constants/voucher-kinds.ts';

/*
 * Old papers are corrected and returned against after the business has changed its rules, or by somebody who sits elsewhere. In
 * every table of the book they have to become what they would have become without that.
 */

const { ask, database, dated, goTo, open, stop, store, type } = await startClerk();
afterAll(stop);

const day = later(today(), -2);
const VouDate = `${day}T06:00:00.000Z`;
const [shop, branch] = [1, 2];
const [lamp, switches, board] = [1, 2, 3];
const papers: Record<string, number> = {};
let [dollar, customer, vendor, list] = [0, 0, 0, 0];

const change = (kind: string, id: number, more: Data) => store.put(kind, { ...store.get(kind, id), ...more });
const setting = (part: string, more: Data) => {
  const all = store.get('Setting', 1)!;
  store.put('Setting', { ...all, [part]: { ...all[part], ...more } });
};
const series = (name: string) => store.find('VoucherType', name)!.VoucherTypeID;
const settings = (name: string, more: Data) =>
  store.put('VoucherSettings', { ...store.get('VoucherSettings', series(name)), VoucherTypeID: series(name), ...more });
const party = (id: number, more: Data, address: Data = {}) => {
  const account = store.get('Account', id)!;
  const Addresses = [{ ...account.Addresses[0], ...address }];
  store.put('Account', { ...account, ...more, Detail: { ...account.Detail, ...more.Detail }, Addresses });
};

/** Rows as their screen has them once all are calculated, and what the paper comes to. */
async function calculated(body: Data): Promise<Data> {
  const { VVDTO } = body;
  const price = async (row: BDDTO) => {
    const { BDDTO } = await ask('CalculateAllValues', { BDJSON: JSON.stringify([row]), VVDTO });
    return { ...row, ...BDDTO };
  };
  const rows: BDDTO[] = await Promise.all(body.BDList.map(price));
  const charges = sumOfCharges(VVDTO.ExpensesCombo);
  const shares = divide(
    isOn(VVDTO.VSets.EnableTaxOnExpenses) ? charges : 0,
    rows.map((row) => row.TaxableAmount!),
  );
  const BDList = await Promise.all(rows.map((row, index) => price({ ...row, ExpenseAmount: shares[index] })));
  const total = BDList.reduce((sum, row) => sum + row.NetAmount! + 0, charges);
  const isOwn = VVDTO.TDTO.ForexRate === 1;
  VVDTO.TDTO.Amount = isOwn ? Math.round(total) : roundTo(total, 2);
  return { ...body, BDList };
}

async function save(body: Data): Promise<number> {
  const { Message, Transaction } = await ask('SaveVoucher', body);
  expect(Message).toBe('');
  return Transaction.VouID;
}

async function write(name: string, party: number, goods: Goods[], more: Data = {}): Promise<number> {
  const { header, freight, ...rest } = more;
  const typed = await type(name, party, { goods, header: { VouDate, ...header }, ...rest });
  if (freight) typed.VVDTO.ExpensesCombo[0].Amount = freight;
  return save(typed.VVDTO.VT.Expenses?.length ? await calculated(typed) : typed);
}

beforeAll(async () => {
  dollar = store.put('Currency', { CurrencyName: 'US Dollar', CurrencySymbol: '$', DefaultRate: 80 }).CurrencyID;
  const [known] = [store.get('Account', 103)!];
  const made = (AccountName: string, GroupID: number, GSTNo: string) =>
    store.put('Account', {
      ...known,
      AccountID: 0,
      AccountName,
      GroupID,
      IsBillwiseOn: true,
      Detail: { GSTNo, CreditDays: 30 },
      Addresses: [{ ...known.Addresses[0], State: 'Tamil Nadu', Country: 'India' }],
    }).AccountID;
  customer = made('Old Customer', accountGroups.customers, '33AABFS4821K1ZA');
  vendor = made('Old Vendor', accountGroups.vendors, '33AABCR4862J1ZT');
  change('LocationCompany', branch, { State: 'Kerala', GSTNo: '32AAKFM4821P1ZZ' });
  change('Location', branch, { State: 'Kerala' });
  for (const id of [lamp, switches, board])
    store.put('Product', withRatesAt(store, store.get('Product', id)!, branch, { SalesRate: 999, PurchaseRate: 888 }));
  const priced = { PricelistVoucherType: 'Sale', ApplicableFrom: '2020-04-01', CurrencyID: 1, IsRounded: false };
  list = store.put('PriceList', { PricelistName: 'Friends', ...priced }).PricelistID;
  database
    .prepare(
      `INSERT INTO price_rows (PricelistID, SNo, ProductID, GroupID, CategoryID, BrandID, ApplicableOn, Method, Rate)
       VALUES (?, 1, ?, 0, 0, 0, 'SALES RATE', 'RATE', 60)`,
    )
    .run(list, lamp);
  party(customer, { PricelistID: list });

  papers.invoice = await write(
    'GST Invoice',
    customer,
    [
      [lamp, 10],
      [switches, 5],
    ],
    { freight: 100 },
  );
  papers.dollars = await write('GST Invoice', customer, [[lamp, 5, { Rate: 75, IsRateTyped: true }]], {
    header: { CurrencyID: dollar, ForexRate: 80 },
    freight: 10,
  });
  papers.purchase = await write(
    'Purchase',
    vendor,
    [
      [lamp, 50],
      [switches, 100],
    ],
    { header: { DocNo: 'A 1' }, freight: 200 },
  );
  papers.count = await write('Physical Stock', 0, [[lamp, 1, { CountedQty: 20 }]]);
  papers.production = await write('Production', 0, [
    [board, 2, { ListName: produced }],
    [switches, 6, { ListName: consumed }],
  ]);
});

const tables = ['vouchers', 'items', 'postings', 'movements', 'bills'];
/** Given anew at each save, or told by the clock. */
const passing = ['LogTime', 'PostingID', 'MovementID', 'BillID', 'HeadID'];

const readable = (row: Data): Data => {
  const { data, ...columns } = row;
  // A return is a new paper: it names its party as it is called now, and has its terms.
  if (/Return$/.test(columns.VoucherType))
    return only('VoucherType AccountID Amount GSTNo PartyKind StateCode', columns);
  for (const column of passing) delete columns[column];
  if (!data) return columns;
  const { PricelistID: _, ExpensesCombo, ...records } = JSON.parse(data);
  // Screens show a charge beside which nothing stands only as long as the series has it.
  return { ...columns, data: { ...records, charges: ExpensesCombo?.filter(({ Amount }: Data) => Amount) } };
};
const book = (): Data => ({
  ...Object.fromEntries(tables.map((name) => [name, database.prepare(`SELECT * FROM ${name}`).all().map(readable)])),
});
const masters = () => database.prepare('SELECT kind, id, data FROM records').all();

/** The rows of two states of the book that are not the same, each as it is in both. */
const differences = (one: Data, other: Data): unknown[] =>
  tables.flatMap((table) => {
    const rows = Array.from({ length: Math.max(one[table].length, other[table].length) }, (_, index) => index);
    return rows.flatMap((index) => fieldsApart(table, one[table][index] ?? {}, other[table][index] ?? {}));
  });

/** Such as ["items.data.Rate", 60, 72]. */
const fieldsApart = (path: string, one: Data, other: Data): unknown[] =>
  Object.keys({ ...one, ...other }).flatMap((field) => {
    const [own, theirs] = [one[field], other[field]];
    const isRecord = own && theirs && typeof own === 'object' && typeof theirs === 'object';
    if (isRecord) return fieldsApart(`${path}.${field}`, own, theirs);
    return own === theirs ? [] : [[`${path}.${field}`, own, theirs]];
  });

const goodsBack = { invoice: 'Sales Return', dollars: 'Sales Return', purchase: 'Purchase Return' };

/** What somebody does with an old paper. */
const actions: Record<string, (id: number, paper: string) => Promise<unknown>> = {
  remark: async (id) => {
    const body = await open(id);
    body.VVDTO.TDTO.Remarks = 'Corrected';
    return save({ ...body, ListOfOutstandingsDTO: body.references });
  },
  quantity: async (id, paper) => {
    const body = await open(id);
    const [row] = body.BDList;
    if (paper === 'count') row.CountedQty += 1;
    else row.Qty += 1;
    if (paper === 'production') {
      const { BDCombo } = await ask('GetProductionParts', { BDJSON: JSON.stringify([row]) });
      expect(BDCombo).toMatchObject([{ ProductID: switches, Qty: 9 }]);
      body.BDList[1].Qty = 9;
    }
    const changed = await calculated(body);
    return save(changed);
  },
  date: async (id) => {
    const body = await open(id);
    const { TDTO } = body.VVDTO;
    const { Amount } = TDTO;
    const moved = await dated(body, dayText(later(day, -1)));
    moved.VVDTO.TDTO.Amount = Amount;
    return save(moved);
  },
  return: async (id, paper) => {
    const name = goodsBack[paper as keyof typeof goodsBack];
    const { AccountID, FullNo } = database.prepare('SELECT * FROM vouchers WHERE VouID = ?').get(id) as Data;
    const { VVDTO } = await type(name, AccountID, {});
    const { ReportData } = await ask('LoadVoucherAccountComboValues', { VVDTO, BDJSON: '[]' });
    const line = ReportData.find(({ DocNo }: Data) => DocNo.endsWith(` ${FullNo}`));
    const chosen = { VVDTO, ListOfRData: [{ ...line, ImportQty: 1 }], BDJSON: '[]' };
    const { VVDTO: state, BDCombo, Message } = await ask('PendingItemsValidateAndProceed', chosen);
    expect(Message).toBe('');
    return save(await calculated({ VVDTO: state, BDList: BDCombo }));
  },
};

/** Does something with a paper, and answers what the book holds then. Nothing of it stays. */
async function outcome(paper: string, action: string, before = () => {}): Promise<Data> {
  database.exec('BEGIN');
  try {
    before();
    const known = masters();
    await actions[action](papers[paper], paper);
    expect(masters()).toEqual(known);
    return book();
  } finally {
    database.exec('ROLLBACK');
    goTo(shop);
  }
}

const all = Object.keys(actions);
const inside = all.filter((action) => action !== 'return');
const trade = ['invoice', 'dollars', 'purchase'];

const changes: [what: string, papers: string[], actions: string[], change: () => void][] = [
  ['he sits at the branch', [...trade, 'count', 'production'], inside, () => goTo(branch)],
  [
    'the customer has moved',
    ['invoice', 'dollars'],
    all,
    () => party(customer, { Detail: { GSTNo: '' } }, { State: 'Kerala' }),
  ],
  [
    'the customer registered as an SEZ',
    ['invoice'],
    all,
    () => party(customer, { Detail: { RegistrationType: 'SEZ' } }),
  ],
  [
    'the vendor went to composition',
    ['purchase'],
    all,
    () => party(vendor, { Detail: { RegistrationType: 'Composition' } }),
  ],
  ['the vendor gave up its number', ['purchase'], all, () => party(vendor, { Detail: { GSTNo: '' } })],
  ['the shop got another number', trade, inside, () => change('LocationCompany', shop, { GSTNo: '33AABFS4821K1ZA' })],
  ['the shop is called otherwise', trade, inside, () => change('LocationCompany', shop, { PrintName: 'New Name' })],

  [
    'other currencies are switched off',
    ['dollars'],
    all,
    () => settings('GST Invoice', { EnableMultipleCurrency: false }),
  ],
  ['a dollar is worth more', ['dollars'], all, () => change('Currency', dollar, { DefaultRate: 90 })],
  [
    'the series has no freight any more',
    ['invoice'],
    all,
    () => change('VoucherType', series('GST Invoice'), { Expenses: [] }),
  ],
  [
    'purchases have no freight any more',
    ['purchase'],
    all,
    () => change('VoucherType', series('Purchase'), { Expenses: [] }),
  ],
  ['charges bear no tax any more', ['invoice'], all, () => settings('GST Invoice', { EnableTaxOnExpenses: false })],
  ['charges of purchases bear tax', ['purchase'], all, () => settings('Purchase', { EnableTaxOnExpenses: true })],
  [
    'bills are in whole rupees',
    ['invoice'],
    inside,
    () => settings('GST Invoice', { RoundedTaxableAmountAndTax: true }),
  ],
  [
    'totals are multiples of ten',
    ['invoice', 'purchase'],
    ['remark', 'date'],
    () => setting('Company', { RoundGrandTotalTo: 10 }),
  ],
  [
    'the bills of the customer are followed no more',
    ['invoice'],
    inside,
    () => party(customer, { IsBillwiseOn: false }),
  ],
  [
    'taxes and roundings go to other ledgers',
    trade,
    inside,
    () => setting('Ledgers', { CGSTAccountID: 21, SGSTAccountID: 22, RoundOffAccountID: 23 }),
  ],
  [
    'its class has other ledgers',
    trade,
    inside,
    () => change('GSTRate', 4, { SalesAccountID: 21, PurchaseAccountID: 22 }),
  ],
  [
    'products have ledgers of their own',
    ['invoice', 'purchase'],
    inside,
    () => {
      setting('Company', { EnableMultipleTrading: true, PostPurchaseExpensesToTradingAccount: true });
      change('Product', lamp, { TradingAccountID: 2 });
    },
  ],
  [
    'no stock is kept any more',
    [...trade, 'count', 'production'],
    inside,
    () => setting('Company', { DisableInventory: true }),
  ],
  ['the lamp is no article any more', trade, inside, () => change('Product', lamp, { NoInventory: true })],
  ['the business left GST', trade, all, () => setting('Company', { EnableGST: false })],
  ['the lamp is in another class', trade, all, () => change('Product', lamp, { GSTClassID: 3 })],
  [
    'the lamp has another name and code',
    trade,
    inside,
    () => change('Product', lamp, { ProductName: 'Old Lamp', PrintName: 'Old Lamp', HSNCode: '99' }),
  ],
  [
    'the lamp has other prices',
    [...trade, 'count', 'production'],
    inside,
    () =>
      store.put(
        'Product',
        withRatesAt(store, store.get('Product', lamp)!, shop, {
          SalesRate: 500,
          PurchaseRate: 400,
          CostRate: 300,
          MRP: 900,
        }),
      ),
  ],
  ['the price list is closed', ['invoice'], all, () => change('PriceList', list, { ApplicableUpTo: later(day, -10) })],
  ['the price list has other prices', ['invoice'], all, () => database.exec('UPDATE price_rows SET Rate = 33')],
  ['no price lists are used', ['invoice'], all, () => setting('Company', { EnablePriceList: false })],
  [
    'the customer has other terms',
    ['invoice', 'dollars'],
    inside,
    () =>
      party(customer, {
        PricelistID: 0,
        Detail: { CDRate: 5, SPDRate: 2, Taxation: 1, CurrencyID: dollar, CreditDays: 7 },
      }),
  ],
  [
    'another warehouse is the usual one',
    [...trade, 'count', 'production'],
    inside,
    () => change('Warehouse', 2, { SetAsDefault: true }),
  ],
  [
    'numbers have another prefix',
    trade,
    inside,
    () =>
      store.put('VoucherTypeLocation', {
        ...seriesAt(store, series('GST Invoice'), 1),
        VTPrefixSuffixList: [{ Prefix: 'X', Suffix: '', ApplicableFrom: '' }],
      }),
  ],
  [
    'another bill of materials holds',
    ['production'],
    inside,
    () =>
      store.put('BOM', {
        ProductID: board,
        ProductName: 'x',
        Qty: 1,
        Materials: [{ ProductID: lamp, Qty: 9 }],
        ByProducts: [],
      }),
  ],
];

const plain = new Map<string, Promise<Data>>();
/** What the book holds if nothing has changed before. */
async function expected(paper: string, action: string): Promise<Data> {
  const key = `${paper} ${action}`;
  if (!plain.has(key)) plain.set(key, outcome(paper, action));
  return plain.get(key)!;
}

test.each(
  changes.flatMap(([what, names, actions, change]) =>
    names.flatMap((paper) => actions.map((action) => ({ what, paper, action, change }))),
  ),
)('$what, then: $paper, $action', async ({ paper, action, change }) => {
  const usual = await expected(paper, action);
  expect(differences(await outcome(paper, action, change), usual)).toEqual([]);
});

test('a copy is worth the same where its currency is in use no more, also its freight', async () => {
  settings('GST Invoice', { EnableMultipleCurrency: false });
  const VT = store.find('VoucherType', 'GST Invoice')!;
  const TDTO = { VouID: papers.dollars, VouDate, VoucherTypeID: VT.VoucherTypeID };
  const how = { ImportMode: true, CopyMode: true };
  const { VVDTO, VMDTO } = await ask('FillVoucherDetails', { VVDTO: { ...blank(), VT, ...how, TDTO } });
  const state = { ...VVDTO, TDTO: { ...VMDTO.T, VouID: 0 }, BMDTO: VMDTO.BM, BMDDTO: VMDTO.BMD };
  const copy = await save(await calculated({ VVDTO: state, BDList: VMDTO.BDList }));
  const worth = database.prepare('SELECT Amount, LocationID FROM vouchers WHERE VouID = ?');
  expect(worth.get(copy)).toEqual(worth.get(papers.dollars));
});
