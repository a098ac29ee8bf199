import { afterAll, expect, test } from 'vitest';
import { BVDTO } from '../../../src/app/core/records/voucher-dialogs.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { withRatesAt } from '../../masters/goods/products.ts';
import { goldByTheGram } from '../../steps/gold-by-the-gram.ts';
import { lateGold } from '../../steps/late-gold.ts';
import { Records } from '../../steps/records.ts';
import { startClerk } from '../../testing/clerk.ts';
import { sum } from '../record/sums-of-rows.ts';

// Chains are sold by the gram at 7,200. One weighs 8.4 g, another one 10 g, of which 0.5 g are stones.

const { ask, database, one, stop, store, type } = await startClerk();
afterAll(stop);

const setting = store.get('Setting', 1)!;
store.put('Setting', { ...setting, Company: { ...setting.Company, BusinessVertical: 'JEWELLERY (RETAIL)' } });
const { ComboID: UnitID } = store.put('UnitName', { ComboName: 'GM' });
const known = { ...store.get('Product', 1), ProductID: 0, Barcode: '', Units: undefined, UnitID, Unit: 1, Decimals: 3 };
const chain = { ...known, ProductName: 'Chain', AliasName: 'CHAIN', ProductType: 'MANUAL TRACKING' };
const { ProductID } = store.put('Product', withRatesAt(store, chain, 1, { SalesRate: 7200, MRP: 0 }));

const lies = () =>
  ['QtyIn - QtyOut', 'GrossWeight * sign(QtyIn - QtyOut)', 'NetWeight * sign(QtyIn - QtyOut)'].map((what) =>
    one(`SELECT round(sum(${what}), 4) FROM movements WHERE ProductID = ${ProductID}`),
  );

/** Types a cell of a batch, as the dialog of a purchase does. */
async function typed(VVDTO: Data, batch: Data, column: string, more: Data): Promise<Data> {
  const opened = await ask('LoadInitialBatchValues', {
    VVDTO,
    BVDTO: BVDTO(),
    BatchInwardJSON: [],
    BDJSON: [{ ProductID }],
  });
  const codes = { ...opened.BVDTO, CurrentCol: opened.BVDTO[column] };
  return (await ask('BatchCellValueChanged', { VVDTO, BVDTO: codes, BatchInwardJSON: [{ ...batch, ...more }] }))
    .BatchDTO;
}

const bought = await type('Purchase', 201, { goods: [[ProductID, 17.9, { Rate: 6000 }]] });
const [{ BillingID }] = bought.BDList;
const begun = { BillingID, ProductID, QueryWarehouseID: 1 };
const first = await typed(bought.VVDTO, { ...begun, BatchName: 'CH-1' }, 'ColQty', { Qty: 8.4 });
const weighed = await typed(bought.VVDTO, { ...begun, BatchName: 'CH-2' }, 'ColGrossWeight', { GrossWeight: 10 });
const second = await typed(bought.VVDTO, weighed, 'ColStoneWeight', { StoneWeight: 0.5 });

test('weight and quantity of a piece that is bought by the gram are one', async () => {
  expect([first, second]).toMatchObject([
    { Qty: 8.4, GrossWeight: 8.4, NetWeight: 8.4 },
    { Qty: 9.5, GrossWeight: 10, NetWeight: 9.5 },
  ]);
  expect((await ask('SaveVoucher', { ...bought, BatchInwardJSON: [first, second] })).Message).toBe('');
  expect(lies()).toEqual([17.9, 18.4, 17.9]);
  // In older books each gram weighed as much as the whole piece.
  database.exec(`UPDATE movements SET GrossWeight = 70.56 WHERE ProductID = ${ProductID}`);
  goldByTheGram(new Records(database));
  expect(lies()).toEqual([17.9, 18.4, 17.9]);
});

test.each<[string, Data, number]>([
  ['one ring of 3.8 g', { GrossWeight: 3.8, Qty: 1 }, 3.8],
  ['one ring of 0.9 g', { GrossWeight: 0.9, Qty: 1 }, 0.9],
  ['ten coins of 8 g', { GrossWeight: 80, AvgWeight: 8, Qty: 10 }, 80],
  ['coins of 8 g, which are 80 g', { AvgWeight: 8, Qty: 80 }, 80],
  ['a gram', { Qty: 1 }, 1],
  ['one ring with stones', { GrossWeight: 3.8, Qty: 1, StoneWeight: 0.3 }, 3.5],
])('a piece is as much as it weighs, whatever is typed beside that: %s', async (_, cells, grams) => {
  let batch: Data = { ...begun, BatchName: 'NEW' };
  for (const [field, value] of Object.entries(cells))
    batch = await typed(bought.VVDTO, batch, field === 'AvgWeight' ? 'ColAvgWgt' : `Col${field}`, { [field]: value });
  expect([batch.Qty, batch.NetWeight]).toEqual([grams, grams]);
});

test('a scanned chain costs what it weighs, comes back whole, and is counted as one', async () => {
  const { VVDTO: begun } = await type('Counter Sale', 0, {});
  const scan = (code: string, CmbTypeText: string, bill: Data = {}) =>
    ask('POSSelectProduct', {
      VVDTO: { ...begun, CmbTypeText, TxtProductCodeText: code },
      BDListJSON: bill.BDCombo ?? [],
      BatchInwardJSON: bill.BatchCombo ?? [],
    });
  const save = async ({ VVDTO, BDCombo: BDList, BatchCombo: BatchInwardJSON }: Data) => {
    VVDTO.TDTO.Amount = Math.round(sum(BDList, 'NetAmount'));
    expect((await ask('SaveVoucher', { VVDTO, BDList, BatchInwardJSON })).Message).toBe('');
  };
  const sold = await scan('CH-2', 'SALES', await scan('CH-1', 'SALES'));
  expect(sold.BDCombo).toMatchObject([
    { Qty: 8.4, Rate: 7200, Amount: 60480, GrossWeight: 8.4 },
    { Qty: 9.5, Rate: 7200, Amount: 68400, GrossWeight: 10 },
  ]);
  await save(sold);
  expect(lies()).toEqual([0, 0, 0]);
  const back = await scan('CH-1', 'RETURN');
  expect(back.BDCombo).toMatchObject([{ Qty: -8.4, GrossWeight: -8.4, RefBillingID: expect.any(Number) }]);
  await save(back);
  expect(lies()).toEqual([8.4, 8.4, 8.4]);

  const { VVDTO } = await type('Physical Stock', 0, {});
  const { BatchID } = store.find('Batch', 'CH-1')!;
  const row = { SNo: 1, ProductID, BatchID, BatchName: 'CH-1', CountedBatchID: BatchID };
  const counted = await ask('FillVoucherProductDetails', { BDJSON: [row], VVDTO, BDListJSON: [] });
  expect(counted.BDDTO).toMatchObject({ CountedQty: 8.4, Qty: 0 });
});

test('a chain that nobody has weighed leaves whole, too', async () => {
  const { BatchID, ...batch } = store.find('Batch', 'CH-1')!;
  store.put('Batch', { ...batch, BatchID, GrossWeight: 0, NetWeight: 0 });
  const { VVDTO } = await type('Counter Sale', 0, {});
  const asked = { ...VVDTO, TxtProductCodeText: 'CH-1' };
  const sold = await ask('POSSelectProduct', { VVDTO: asked, BDListJSON: [], BatchInwardJSON: [] });
  expect(sold.BDCombo).toMatchObject([{ Qty: 8.4, Amount: 60480 }]);
  store.put('Batch', { ...batch, BatchID });
});

test.each([
  [1, /You sell 1 GM of "CH-1". One piece weighs 8.4 GM/],
  [2, /^$/],
])('whoever types %i for a chain is asked whether he means a gram', async (Qty, question) => {
  const { BatchID } = store.find('Batch', 'CH-1')!;
  const body = await type('GST Invoice', 104, { goods: [[ProductID, Qty]] });
  const [{ BillingID }] = body.BDList;
  const BatchInwardJSON = [{ BillingID, ProductID, BatchID, BatchName: 'CH-1', Qty, QueryWarehouseID: 1 }];
  expect((await ask('SaveVoucher', { ...body, BatchInwardJSON })).Message).toMatch(question);
});

test('a chain has one label', async () => {
  const { VouID } = database.prepare('SELECT min(VouID) AS VouID FROM movements WHERE ProductID = ?').get(ProductID)!;
  const { ReportData } = await ask('BarcodeReport', { RptDTO: { VouIDs: String(VouID) } });
  expect(ReportData.map(({ PrintCopies }: Data) => PrintCopies)).toEqual([1, 1]);
});

test('pieces that were entered before the business said that it is a jeweller have their weight from then on', async () => {
  const say = async (vertical: string) => {
    const asked = { SetupMode: 'GlobalCompanySettings' };
    const { CompanySettingsCombo } = await ask('LoadCompanySettingComboValues', asked);
    const row = CompanySettingsCombo.find(({ Field }: Data) => Field === 'BusinessVertical');
    const CompanySettingComboList = [{ ...row, SettingValue: vertical, IsChanged: true }];
    await ask('SaveCompanySettingComboValues', { ...asked, CompanySettingComboList });
  };
  await say('OTHER');
  const own = { ...chain, ProductName: 'Bangle', AliasName: 'BANGLE' };
  const bangle = store.put('Product', withRatesAt(store, own, 1, { SalesRate: 7200, MRP: 0 })).ProductID;
  const body = await type('Purchase', 201, { goods: [[bangle, 13, { Rate: 6000 }]] });
  const each = { BillingID: body.BDList[0].BillingID, ProductID: bangle, QueryWarehouseID: 1 };
  const BatchInwardJSON = [
    { ...each, BatchName: 'BA-1', Qty: 9, MCPerPC: 400 },
    // Of this one somebody has told the stones.
    { ...each, BatchName: 'BA-2', Qty: 4, GrossWeight: 5, NetWeight: 4 },
  ];
  expect((await ask('SaveVoucher', { ...body, BatchInwardJSON })).Message).toBe('');
  const { VVDTO } = await type('Counter Sale', 0, {});
  const asked = { ...VVDTO, TxtProductCodeText: 'BA-1' };
  const scan = () => ask('POSSelectProduct', { VVDTO: asked, BDListJSON: [], BatchInwardJSON: [] });
  // A gram of the first one is sold before.
  const { BDCombo: BDList, BatchCombo, VVDTO: state } = await scan();
  state.TDTO.Amount = Math.round(sum(BDList, 'NetAmount'));
  expect((await ask('SaveVoucher', { VVDTO: state, BDList, BatchInwardJSON: BatchCombo })).Message).toBe('');
  await say('JEWELLERY (RETAIL)');
  const sold = await scan();
  expect(sold.BDCombo).toMatchObject([{ Qty: 8, Amount: 8 * 7200 + 400, GrossWeight: 8 }]);
  const weighed = () => one(`SELECT sum(GrossWeight) FROM movements WHERE ProductID = ${bangle}`);
  expect(weighed()).toBe(15);
  // In older books such pieces had stayed without any.
  store.put('Batch', { ...store.find('Batch', 'BA-1'), GrossWeight: 0, NetWeight: 0 });
  database.exec(`UPDATE movements SET GrossWeight = 0, NetWeight = 0 WHERE ProductID = ${bangle}`);
  lateGold(new Records(database));
  expect([store.find('Batch', 'BA-1')!.GrossWeight, weighed()]).toEqual([9, 15]);
});
