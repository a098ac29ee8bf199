import { afterAll, expect, test } from 'vitest';
import { idOf } from '../../src/app/core/constants/screens.ts';
import { VVDTO as blank } from '../../src/app/core/records/voucher-state.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { dayText, later, today } from '../basics/time.ts';
import { seriesAt } from '../masters/business/settings.ts';
import { withRatesAt } from '../masters/goods/products.ts';
import { type Action, correcting, differences } from '../testing/correcting.ts';
import { board, branch, day, lamp, seller, shop, switches, writeOldPapers } from '../testing/old-papers.ts';

/*
 * Old papers are corrected, copied and returned against after the business has changed its rules, or by somebody who sits
 * elsewhere. In every table of the book they have to become what they would have become without that.
 */

const archive = await writeOldPapers();
afterAll(archive.stop);
const { change, customer, database, dollar, goTo, list, papers, party, series, setting, settings, store, vendor } =
  archive;
const { book, outcome } = correcting(archive);

const inside: Action[] = ['remark', 'quantity', 'date'];
const all: Action[] = [...inside, 'copy', 'return'];
/** What can be done with each paper. */
const possible: Record<string, Action[]> = {
  invoice: all,
  dollars: all,
  purchase: all,
  counter: [...inside, 'copy'],
  order: [...inside, 'copy'],
  advance: inside,
  transfer: inside,
  count: inside,
  production: inside,
  receipt: ['remark'],
};
const sales = 'invoice dollars counter';
const trade = `${sales} purchase`;
const goods = `${trade} count production transfer`;

const company = (more: Data) => () => setting('Company', more);
const product = (more: Data) => () => [lamp, switches].map((id) => change('Product', id, more));
const rates = { SalesRate: 500, PurchaseRate: 400, CostRate: 300, MRP: 900 };
const charges = (name: string) => () => change('VoucherType', series(name), { Expenses: [] });
const freight: Data[] = store.find('VoucherType', 'GST Invoice')!.Expenses;
const warehouse = { Details: [{ LocationID: shop, InwardWarehouseID: 2, OutwardWarehouseID: 2 }] };
const terms = { CDRate: 5, SPDRate: 2, Taxation: 1, CurrencyID: dollar, CreditDays: 7 };

/** What has changed, which papers it may not touch, and what is done with them where that is not all. */
const changes: [what: string, papers: string, change: () => unknown, actions?: Action[]][] = [
  // A new paper belongs to where it is written, under the number that the place has by now.
  ['he sits at the branch', `${goods} order advance receipt`, () => goTo(branch), inside],
  [
    'the shop got another number',
    `${trade} transfer`,
    () => change('LocationCompany', shop, { GSTNo: '33AABFS4821K1ZA' }),
    [...inside, 'copy'],
  ],
  ['the shop is called otherwise', trade, () => change('LocationCompany', shop, { PrintName: 'New Name' })],
  ['the branch got another number', 'transfer', () => change('LocationCompany', branch, { GSTNo: '32AABFS4821K1ZC' })],
  ['the shop has moved', trade, () => change('LocationCompany', shop, { State: 'Kerala' }), inside],

  ['the customer has moved', sales, () => party(customer, { Detail: { GSTNo: '' } }, { State: 'Kerala' })],
  ['the customer registered as an SEZ', sales, () => party(customer, { Detail: { RegistrationType: 'SEZ' } })],
  ['the customer has other terms', `${sales} order`, () => party(customer, { PricelistID: 0, Detail: terms }), inside],
  ['the customer is a supplier, too', sales, () => change('Account', customer, { GroupID: 25 })],
  ['the vendor went to composition', 'purchase', () => party(vendor, { Detail: { RegistrationType: 'Composition' } })],
  ['the vendor gave up its number', 'purchase', () => party(vendor, { Detail: { GSTNo: '' } })],
  ['his bills are followed no more', `${sales} receipt`, () => party(customer, { IsBillwiseOn: false }), inside],
  ['no bills are followed any more', `${sales} receipt`, company({ DisableBillwise: true })],
  ['he may owe nothing more', sales, () => party(customer, { Detail: { CreditLimit: 1 } }), ['remark', 'date']],

  ['other currencies are switched off', 'dollars', () => settings('GST Invoice', { EnableMultipleCurrency: false })],
  ['a dollar is worth more', 'dollars', () => change('Currency', dollar, { DefaultRate: 90 }), [...inside, 'return']],
  ['invoices have no freight any more', 'invoice dollars', charges('GST Invoice'), [...inside, 'return']],
  [
    'freight is taken off the bill',
    'invoice dollars',
    () =>
      change('VoucherType', series('GST Invoice'), { Expenses: freight.map((charge) => ({ ...charge, Less: true })) }),
    inside,
  ],
  ['purchases have no freight any more', 'purchase', charges('Purchase'), [...inside, 'return']],
  ['charges bear no tax any more', 'invoice', () => settings('GST Invoice', { EnableTaxOnExpenses: false })],
  ['charges of purchases bear tax', 'purchase', () => settings('Purchase', { EnableTaxOnExpenses: true })],
  ['rows are in whole rupees', 'invoice', () => settings('GST Invoice', { RoundedTaxableAmountAndTax: true }), inside],
  ['totals are multiples of ten', trade, company({ RoundGrandTotalTo: 10 }), ['remark', 'date']],
  ['rests are rounded off', 'receipt', company({ EnableRoundOffInReceiptPayment: true })],
  ['rates hold the tax', trade, () => setting('PMSetup', { EnableTaxInclusiveOption: true })],
  ['numbers of orders are wanted', sales, company({ PODetailsRequired: true }), inside],
  ['the seller earns more', 'invoice', () => change('User', seller, { CommissionRate: 9 }), inside],
  ['sellers are wanted', sales, () => settings('GST Invoice', { SalesPersonRequired: true }), inside],

  [
    'taxes, discounts and roundings go to other ledgers',
    `${trade} receipt`,
    () => setting('Ledgers', { CGSTAccountID: 21, SGSTAccountID: 22, RoundOffAccountID: 23, DiscountAccountID: 24 }),
    inside,
  ],
  [
    'its class has other ledgers',
    trade,
    () => change('GSTRate', 4, { SalesAccountID: 21, PurchaseAccountID: 22 }),
    inside,
  ],
  [
    'products have ledgers of their own',
    trade,
    () => {
      setting('Company', { EnableMultipleTrading: true, PostPurchaseExpensesToTradingAccount: true });
      change('Product', lamp, { TradingAccountID: 2 });
    },
    inside,
  ],

  ['the business left GST', trade, company({ EnableGST: false })],
  ['the lamp is in another class', trade, () => change('Product', lamp, { GSTClassID: 3 })],
  [
    'the tax rises tomorrow',
    trade,
    () => {
      const { GSTMasterID: _, ...rate } = store.list('GSTRate').find(({ IGSTRate }) => IGSTRate === 18)!;
      store.put('GSTRate', { ...rate, IGSTRate: 28, ApplicableFrom: dayText(later(today(), 1)) });
    },
  ],
  ['a piece weighs more', goods, product({ Unit: 4 }), [...inside, 'return']],
  ['the goods have another name and code', trade, product({ ProductName: 'Old Lamp', HSNCode: '99' }), inside],
  [
    'the lamp has other prices',
    goods,
    () => store.put('Product', withRatesAt(store, store.get('Product', lamp)!, shop, rates)),
  ],
  ['the price list is closed', 'invoice', () => change('PriceList', list, { ApplicableUpTo: later(day, -10) })],
  ['the price list has other prices', 'invoice', () => database.exec('UPDATE price_rows SET Rate = 33')],
  ['no price lists are used', 'invoice', company({ EnablePriceList: false })],
  [
    'prices follow from the cost',
    'purchase',
    () => setting('PMSetup', { EnableMarginBasedSalesRate: true }),
    ['remark', 'date'],
  ],

  ['no stock is kept any more', goods, company({ DisableInventory: true }), inside],
  ['the goods are no articles any more', trade, product({ NoInventory: true }), inside],
  ['the goods are kept in batches', trade, product({ MaintainBatchwise: true }), ['remark', 'date']],
  ['nobody sells the goods any more', trade, product({ StopTransactions: true }), ['remark', 'date']],
  ['another warehouse is the usual one', goods, () => change('Warehouse', 2, { SetAsDefault: true }), inside],
  ['there is one warehouse only', goods, company({ EnableMultipleWarehouse: false })],
  [
    'the goods have a warehouse of their own',
    trade,
    () => {
      setting('Company', { FixInwardWarehouseAsPerProductMaster: true, FixOutwardWarehouseAsPerProductMaster: true });
      product(warehouse)();
    },
    inside,
  ],
  [
    'numbers have another prefix',
    'invoice dollars',
    () =>
      store.put('VoucherTypeLocation', {
        ...seriesAt(store, series('GST Invoice'), shop),
        VTPrefixSuffixList: [{ Prefix: 'X', Suffix: '', ApplicableFrom: '' }],
      }),
  ],
  [
    'another bill of materials holds',
    'production',
    () => store.put('BOM', { ProductID: board, Qty: 1, Materials: [{ ProductID: lamp, Qty: 9 }], ByProducts: [] }),
  ],
];

/** What the book holds if nothing has changed before. */
const usual = new Map<string, Promise<Data>>();
function expected(paper: string, action: Action): Promise<Data> {
  const key = `${paper} ${action}`;
  if (!usual.has(key)) usual.set(key, outcome(paper, action));
  return usual.get(key)!;
}

test.each(
  changes.flatMap(([what, names, change, actions = all]) =>
    names.split(' ').map((paper) => ({ what, paper, change, actions })),
  ),
)('$what: $paper', async ({ paper, change, actions }) => {
  for (const action of possible[paper].filter((name) => actions.includes(name))) {
    const known = await expected(paper, action);
    expect(differences(await outcome(paper, action, change), known), action).toEqual([]);
  }
});

test.each(['invoice', 'dollars', 'purchase'])(
  'who chooses the party again leaves what was agreed: %s',
  async (paper) => {
    const known = await expected(paper, 'party');
    const changed = await outcome(paper, 'party', () => {
      for (const id of [customer, vendor]) party(id, { PricelistID: 0, SalesPersonUserID: 1, Detail: terms });
      for (const id of [lamp, switches])
        store.put('Product', withRatesAt(store, store.get('Product', id)!, shop, rates));
      change('PriceList', list, { ApplicableUpTo: later(day, -10) });
      change('Currency', dollar, { DefaultRate: 90 });
    });
    expect(differences(changed, known)).toEqual([]);
  },
);

test.each(Object.keys(papers))('a remark on an old paper changes nothing else: %s', async (paper) => {
  const remark = ['vouchers.data.TDTO.Remarks', 'Corrected', undefined];
  // What came in elsewhere has the remarks of what was sent.
  const changed = paper === 'transfer' ? [remark, remark] : [remark];
  expect(differences(await outcome(paper, 'remark'), book())).toEqual(changed);
});

test('whoever only looks at an old paper sees it as it was written', async () => {
  const shown = async () => {
    const { VVDTO, VMDTO } = await archive.ask('FillVoucherDetails', {
      VVDTO: { ...blank(), TDTO: { VouID: papers.dollars } },
    });
    const { AMDto, IGSTAmountVisible, VSets } = VVDTO;
    const charges = VMDTO.ExpenseList.filter(({ Amount }: Data) => Amount);
    return [AMDto.QueryGSTNo, IGSTAmountVisible, VSets.EnableMultipleCurrency, VMDTO.T.Amount, charges];
  };
  const before = await shown();
  party(customer, { Detail: { GSTNo: '' } }, { State: 'Kerala' });
  settings('GST Invoice', { EnableMultipleCurrency: false });
  charges('GST Invoice')();
  goTo(branch);
  expect(await shown()).toEqual(before);
});

test('registers tell under which number and for which state an old bill was written', async () => {
  const sold = async () => {
    const RptDTO = { FromDate: dayText(day), ToDate: dayText(today()), AccountIDs: String(customer) };
    const { ReportData } = await archive.ask('report', { ScreenID: idOf('SalesRegister'), RptDTO });
    return ReportData.map(({ GST, GSTNo, PlaceOfSupply }: Data) => [GST, GSTNo, PlaceOfSupply]);
  };
  const number = '33AABFS4821K1ZA';
  party(customer, { Detail: { GSTNo: '' } }, { State: 'Kerala' });
  expect(await sold()).toEqual(Array(2).fill([number, number, 'Tamil Nadu']));
});

test('a ledger that was merged since takes what an old paper posted to it', async () => {
  const { ask, saved, type } = archive;
  const tax = store.get('Account', store.get('Setting', 1)!.Ledgers.CGSTAccountID);
  const ledger = (AccountName: string): number =>
    store.put('Account', { ...tax, AccountID: 0, AccountName, IsFixed: false }).AccountID;
  const [own, next, usual] = ['Tax of the Shop', 'Tax of the State', 'Tax from now on'].map(ledger);
  setting('Ledgers', { CGSTAccountID: own });
  const VouID = await saved(await type('GST Invoice', customer, { goods: [[lamp, 1]] }));
  const ledgers = () => database.prepare('SELECT AccountID FROM postings WHERE VouID = ? ORDER BY 1').all(VouID);
  setting('Ledgers', { CGSTAccountID: usual });
  const { Message } = await ask('MergeEntries', { MergeFromID: own, MergeToID: next, ComboType: 'AccountName' });
  expect(Message).toBe('');
  const merged = ledgers();
  expect(merged).toContainEqual({ AccountID: next });
  await saved(await archive.open(VouID));
  expect(ledgers()).toEqual(merged);
});
