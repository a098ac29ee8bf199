import { afterAll, expect, onTestFinished, test } from 'vitest';
import { idOf, type Screen } from '../../../src/app/core/constants/screens.ts';
import { inWholeRupees } from '../../../src/app/core/whole-rupees.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { today } from '../../basics/time.ts';
import { ratesOn } from '../../masters/business/gst.ts';
import { defaultLedgers } from '../../masters/business/settings.ts';
import { type Goods, startClerk } from '../../testing/clerk.ts';

const { ask, one, save, stock, store, type, stop } = await startClerk();
afterAll(stop);

test('charges are shared by what each row comes to, in bills of whole rupees, too', async () => {
  const { VoucherTypeID } = store.find('VoucherType', 'GST Invoice')!;
  store.put('VoucherSettings', { VoucherTypeID, RoundedTaxableAmountAndTax: true });
  onTestFinished(() => store.remove('VoucherSettings', VoucherTypeID));
  const goods: Goods[] = [38.5, 99.99].map((Rate, index) => [index + 3, 1, { Rate, IsRateTyped: true }]);
  const { VVDTO, BDList } = await type('GST Invoice', 103, { goods });
  Object.assign(VVDTO.ExpensesCombo[0], { AddLess: '+', Amount: 50 });
  const { BDCombo } = await ask('ReCalculateAllDetails', { VVDTO, BDListJSON: JSON.stringify(BDList) });
  const rows = inWholeRupees(BDCombo as Data[]);
  VVDTO.TDTO.Amount = rows.reduce((total, row) => total + row.NetAmount, 50);
  expect((await ask('SaveVoucher', { VVDTO, BDList: rows })).Message).toBe('');
});

test('charges on a sale bear the tax of its goods', async () => {
  const body = await type('GST Invoice', 103, { goods: [[1, 10, { Rate: 100 }]] });
  const [charge] = body.VVDTO.ExpensesCombo;
  Object.assign(charge, { AddLess: '+', Amount: 100 });
  body.VVDTO.TDTO.Amount = 1280;
  expect((await ask('SaveVoucher', body)).Message).toMatch(/charges are not shared/);
  const row = { ...body.BDList[0], ExpenseAmount: 100 };
  const { BDDTO } = await ask('CalculateAllValues', { BDJSON: JSON.stringify([row]), VVDTO: body.VVDTO });
  expect(BDDTO).toMatchObject({ TaxableAmount: 1000, Tax1Amount: 99, Tax2Amount: 99 });
  body.VVDTO.TDTO.Amount = 1298;
  const saved = await ask('SaveVoucher', { ...body, BDList: [{ ...row, ...BDDTO }] });
  expect(saved.Message).toBe('');
  const { VouID } = saved.Transaction;
  expect(one(`SELECT TaxableValue FROM items WHERE VouID = ${VouID}`)).toBe(1100);

  const shares = (rows: Data[]) => rows.map(({ ExpenseAmount }) => ExpenseAmount);
  const copying = { ...body.VVDTO, ImportMode: true, CopyMode: true, TDTO: { VouID } };
  const copy = await ask('FillVoucherDetails', { VVDTO: copying });
  expect(shares(copy.VMDTO.BDList)).toEqual([100]);
  // One more row bears its part at once, and goods that come back bring none along.
  const rows = [row, { ...row, BillingID: 0, Qty: 30 }];
  const joined = await ask('ReCalculateAllDetails', { VVDTO: copy.VVDTO, BDListJSON: JSON.stringify(rows) });
  expect(shares(joined.BDCombo)).toEqual([25, 75]);
  const { VVDTO: state } = await type('Sales Return', 103, {});
  const { ReportData } = await ask('LoadVoucherAccountComboValues', { VVDTO: state, BDJSON: '[]' });
  const ListOfRData = [{ ...ReportData.find((line: Data) => line.BillingID), ImportQty: 1 }];
  const back = await ask('PendingItemsValidateAndProceed', { VVDTO: state, ListOfRData, BDJSON: '[]' });
  expect(shares(back.BDCombo)).toEqual([0]);
});

test.each([
  ['another series of invoices', { VoucherName: 'Branch Invoice', Kind: 'Sale', VoucherType: 'Sale' }],
  ['orders that got charges later', store.find('VoucherType', 'Sales Order')!],
])('charges bear tax on %s, too', async (_, series) => {
  const { Expenses } = store.find('VoucherType', 'GST Invoice')!;
  const { VoucherName } = store.put('VoucherType', { ...series, Expenses });
  const { VVDTO } = await type(VoucherName, 103, {});
  expect([VVDTO.VSets.EnableTaxOnExpenses, VVDTO.ExpAmountVisible]).toEqual([true, true]);
});

test('freight that goes to the ledgers of bought goods bears no tax with them', async () => {
  const settings = store.get('Setting', 1)!;
  const { VoucherTypeID } = store.find('VoucherType', 'Purchase')!;
  const own = store.get('VoucherSettings', VoucherTypeID);
  onTestFinished(() => {
    store.put('Setting', settings);
    if (own) store.put('VoucherSettings', own);
    else store.remove('VoucherSettings', VoucherTypeID);
  });
  const Company = { ...settings.Company, EnableMultipleTrading: true, PostPurchaseExpensesToTradingAccount: true };
  store.put('Setting', { ...settings, Company });
  store.put('VoucherSettings', { ...own, VoucherTypeID, EnableTaxOnExpenses: true });
  const body = await type('Purchase', 201, { goods: [[1, 10, { Rate: 50 }]] });
  Object.assign(body.VVDTO.ExpensesCombo[0], { AddLess: '+', Amount: 100 });
  body.VVDTO.TDTO.Amount = 690;
  expect((await ask('SaveVoucher', body)).Message).toBe('');
});

test('a row in boxes costs and moves what the boxes hold', async () => {
  const unit = (name: string) =>
    (store.find('UnitName', name) ?? store.put('UnitName', { ComboName: name, PrintName: name })).ComboID;
  const [piece, box, carton] = ['PCS', 'BOX', 'CARTON'].map(unit);
  const PMDTO = { ...store.get('Product', 1), ProductID: 0, AliasName: '', ProductName: 'Cable Tie', UnitID: piece };
  const rates = { PurchaseRate: 1, CostRate: 1, SalesRate: 2, MRP: 3 };
  const PUJSON = JSON.stringify([
    { ProductUnitID: 1, UnitID: piece, Unit: 1, Conversion: 1, ...rates },
    { UnitID: carton, ParentUnitID: box, Unit: 10 },
    { UnitID: box, ParentUnitID: piece, Unit: 100, SalesRate: 180 },
  ]);
  const PULJSON = JSON.stringify([{ LocationID: 1, ProductUnitID: 1, ...rates }]);
  expect(await ask('SaveProduct', { PMDTO, PUJSON, PULJSON, PDJSON: '[]' })).toMatchObject({ Message: '' });
  const { ProductID } = store.find('Product', 'Cable Tie')!;

  const { VVDTO: state, BDList } = await type('GST Invoice', 103, { goods: [[ProductID, 2]] });
  const choose = async (UnitID: number) => {
    const BDJSON = JSON.stringify([{ ...BDList[0], UnitID }]);
    return ask('CalculateAllValues', { BDJSON, VVDTO: state, StartsFromSpecificColum: state.ColUnitID });
  };
  expect(BDList[0].Units.map((row: Data) => row.ComboName)).toEqual(['PCS', 'CARTON', 'BOX']);
  expect((await choose(carton)).BDDTO).toMatchObject({ Rate: 2000, Amount: 4000, Conversion: 1000 });
  expect((await choose(unit('COIL'))).Message).toBe('COIL is no unit of "Cable Tie".');
  const { BDDTO } = await choose(box);
  expect(BDDTO).toMatchObject({ Rate: 180, Amount: 360, Conversion: 100 });

  state.TDTO.Amount = Math.round(BDDTO.NetAmount);
  const row = { ...BDList[0], UnitID: box, ...BDDTO };
  const saved = await ask('SaveVoucher', { VVDTO: state, BDList: [row] });
  expect(saved.Message).toBe('');
  expect(stock(ProductID)).toBe(-200);
  const RptDTO = { RegisterType: 'GSTR-1', Status_Sort: 'HSN Code Summary', FromDate: today(), ToDate: today() };
  const counted = async () =>
    (await ask('report', { ScreenID: idOf('GSTReports'), RptDTO })).ReportData.find(
      (goods: Data) => goods.HSNCode === row.HSNCode && goods.UnitName === 'PCS',
    ).Qty;
  const before = await counted();
  await ask('DeleteVoucher', { VouID: saved.Transaction.VouID });
  expect(before - ((await counted().catch(() => 0)) as number)).toBe(200);
});

test('boxes that hold fewer pieces now take fewer along, and cartons of them as well', async () => {
  const units = ['PCS', 'BOX', 'CARTON', 'COIL'].map((name) => store.find('UnitName', name)!.ComboID);
  const PMDTO: Data = { ...store.get('Product', 1), ProductID: 0, AliasName: '', ProductName: 'Wall Plug' };
  PMDTO.UnitID = units[0];
  // The coil holds 480, whatever a carton holds: somebody has counted them.
  const sizes = [1, 100, 10, 5].map((Unit, index) => ({
    ...{ UnitID: units[index], ParentUnitID: units[index - 1], Unit, Conversion: [1, 0, 0, 480][index] },
  }));
  const save = async (ProductDTO: Data, PUJSON: Data[]) => {
    const PULJSON = JSON.stringify([{ LocationID: 1, SalesRate: 2 }]);
    const body = { PMDTO: ProductDTO, PUJSON: JSON.stringify(PUJSON), PULJSON, PDJSON: '[]' };
    expect(await ask('SaveProduct', body)).toMatchObject({ Message: '' });
    return store.find('Product', 'Wall Plug')!;
  };
  const plug = await save(PMDTO, sizes);
  const holds = ({ Units }: Data) => Units.map(({ Conversion }: Data) => Conversion);
  expect(holds(plug)).toEqual([1, 100, 1000, 480]);
  const smaller = plug.Units.map((unit: Data) => (unit.Unit === 100 ? { ...unit, Unit: 50 } : unit));
  const now = await save(plug, smaller);
  expect(holds(now)).toEqual([1, 50, 500, 480]);

  // Nobody buys a carton for the price of one piece, because its boxes are gone.
  const rest = now.Units.filter(({ UnitID }: Data) => UnitID !== units[1]);
  const without = (PUJSON: Data[]) =>
    ask('SaveProduct', { PMDTO: now, PUJSON: JSON.stringify(PUJSON), PULJSON: '[]', PDJSON: '[]' });
  expect((await without(rest)).Message).toMatch(/^What does a CARTON hold/);
  expect((await without([...now.Units, rest[1]])).Message).toMatch(/^Two rows have the same unit/);
  const counted = rest.map((unit: Data) => (unit.UnitID === units[2] ? { ...unit, Conversion: 600 } : unit));
  expect(await without(counted)).toMatchObject({ Message: '' });
  expect(holds(store.find('Product', 'Wall Plug')!)).toEqual([1, 600, 480]);
});

test('reports count boxes in pieces, as the stock does', async () => {
  const [piece, box] = ['PCS', 'BOX'].map((name) => store.find('UnitName', name)!.ComboID);
  const Units = [
    { UnitID: piece, Unit: 1, Conversion: 1 },
    { UnitID: box, ParentUnitID: piece, Unit: 20, Conversion: 20 },
  ];
  const clip = {
    ...store.get('Product', 1),
    ProductID: 0,
    ProductName: 'Clip',
    AliasName: 'CLIP',
    UnitID: piece,
    Units,
  };
  const { ProductID } = store.put('Product', clip);
  const boxes = (Qty: number) => ({ goods: [[ProductID, Qty, { UnitID: box, Conversion: 20, Rate: 1400 }] as Goods] });
  await save('Sales Order', 103, boxes(3));
  const bill = await save('GST Invoice', 103, boxes(2));
  const told = async (screen: Screen, RegisterType: string) => {
    const RptDTO = { RegisterType, FromDate: today(), ToDate: today() };
    const { ReportData } = await ask('report', { ScreenID: idOf(screen), RptDTO });
    return ReportData.find((row: Data) => row.ProductName === 'Clip');
  };
  expect(await told('PendingSalesOrder', 'Pending Order Details')).toMatchObject({ PendingQty: 60, Stock: -40 });
  const variance = 'Sales Rate Variance From Product Master Rate';
  expect(await told('ExceptionsReport', variance)).toMatchObject({ Qty: 40, Rate: 70, RateDifference: -2 });
  const RptDTO = { SummaryOn: 'Detailed', AccountIDs: '103', ShowTotalQty: true, ShowProductDetails: true };
  const { ReportData } = await ask('report', { ScreenID: idOf('BillsReceivable'), RptDTO });
  const open = ReportData.find((row: Data) => row.VouID === bill);
  expect(open).toMatchObject({ ProductDetails: 'Clip × 40', TotalQty: 40 });
});

test('cess is charged, posted and told in the returns once a class names it', async () => {
  const rate = ratesOn(store).get(store.get('Product', 56)!.GSTClassID)!;
  store.put('GSTRate', { ...rate, Tax3Rate: 12 });
  const VouID = await save('GST Invoice', 103, { goods: [[56, 1, { BatchID: 1 }]] });
  // Who may not charge it is no reason to refuse the goods.
  const supplier = store.put('Account', { AccountName: 'Village potter', GroupID: store.get('Account', 201)!.GroupID });
  await save('Purchase', supplier.AccountID, { goods: [[56, 1, { BatchID: 1 }]] });
  store.put('GSTRate', rate);
  const cess = 0.12 * store.get('Product', 56)!.SalesRate;
  expect(one(`SELECT Credit FROM postings WHERE VouID = ${VouID} AND AccountID = ${defaultLedgers(store).Cess}`)).toBe(
    cess,
  );
  const RptDTO = { RegisterType: 'GSTR-1', Status_Sort: 'GST Summary' };
  const { ReportData } = await ask('report', { ScreenID: idOf('GSTReports'), RptDTO });
  expect(ReportData.reduce((all: number, row: Data) => all + row.Cess, 0)).toBe(cess);
});

test.each([
  ['GST Invoice', 950],
  ['Sales Return', 950],
  ['Purchase', 700],
  ['Purchase Return', 700],
])('%s: the rate of a row comes from its batch', async (series, Rate) => {
  // With somebody new no earlier bill says what the goods have cost.
  const { AccountID } = store.put('Account', { ...store.get('Account', 103), AccountID: 0, AccountName: series });
  const { VVDTO: state, BDList } = await type(series, AccountID, { goods: [[56, 2]] });
  const { BillingID } = BDList[0];
  const known = store.get('Batch', 1)!;
  onTestFinished(() => void store.put('Batch', known));
  const batch = { ...store.put('Batch', { ...known, SalesRate: 950 }), BillingID, Qty: 2, PurchaseRate: 700 };
  // That is so, too, where other rows keep their rate.
  const VVDTO = { ...state, DontUpdateRates: series === 'Purchase Return' };
  const body = { VVDTO, BDJSON: JSON.stringify(BDList), BatchInwardJSON: JSON.stringify([batch]) };
  expect((await ask('BatchAfterUpdateBehaviourWise', body)).BDDTO).toMatchObject({ Qty: 2, Rate, Amount: 2 * Rate });
});

test.each(['MANUAL TRACKING', 'MATERIAL', 'MATERIAL MANUAL TRACKING', 'METAL'])(
  'goods of the kind %s name their batch, and a new one is sold at the rates of its product',
  async (ProductType) => {
    const product = store.get('Product', 1)!;
    onTestFinished(() => void store.put('Product', product));
    store.put('Product', { ...product, ProductType });
    const body = await type('Purchase', 201, { goods: [[1, 2]] });
    expect((await ask('SaveVoucher', body)).Message).toMatch(/Choose the batch/);
    const typed = { ProductID: 1, BatchName: `New ${ProductType}` };
    const call = { VVDTO: body.VVDTO, BVDTO: { CurrentCol: 1, ColBatchName: 1 } };
    const named = async (batch: Data) =>
      (await ask('BatchCellValueChanged', { ...call, BatchInwardJSON: JSON.stringify([batch]) })).BatchDTO;
    const { SalesRate, MRP } = product;
    expect(await named(typed)).toMatchObject({ SalesRate, MRP });
    expect(await named({ ...typed, SalesRate: 99 })).toMatchObject({ SalesRate: 99, MRP });
  },
);

test('batches keep their names on the way to another place', async () => {
  const [BatchID, product] = [Number(store.list('Batch')[0].BatchID), 56];
  const at = (LocationID: number, WarehouseID: number) =>
    one(`SELECT coalesce(sum(QtyIn - QtyOut), 0) FROM movements
         WHERE BatchID = ${BatchID} AND LocationID = ${LocationID} AND WarehouseID = ${WarehouseID}`);
  const send = async (series: string, Qty: number) => {
    const details = { FromWarehouseID: 1, ToWarehouseID: 2 };
    const body = await type(series, 0, { goods: [[product, Qty]], bill: { LocationTransferID: 2 }, details });
    const [{ BillingID, EnableBatchPopup }] = body.BDList;
    expect(EnableBatchPopup).toBe(true);
    body.BatchInwardJSON = [{ BillingID, ProductID: product, BatchID, QueryWarehouseID: 1, Qty }];
    expect((await ask('SaveVoucher', body)).Message).toBe('');
  };
  const before = at(1, 1);
  await send('Stock Transfer', 3);
  await send('Location Outward', 2);
  expect([at(1, 1), at(1, 2), at(2, 2)]).toEqual([before - 5, 3, 2]);
  // Over there people read who has sent them.
  expect(
    one("SELECT data ->> '$.BMDTO.LocationTransferID' FROM vouchers WHERE LocationID = 2 ORDER BY VouID DESC"),
  ).toBe(1);
  // Nobody sells what somebody else has taken in the meantime.
  const body = await type('GST Invoice', 103, { goods: [[product, before]] });
  const [{ BillingID }] = body.BDList;
  body.BatchInwardJSON = [{ BillingID, ProductID: product, BatchID, QueryWarehouseID: 1, Qty: before }];
  expect((await ask('SaveVoucher', body)).Message).toMatch(`Only ${before - 5} of batch`);
});
