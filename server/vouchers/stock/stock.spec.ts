import { afterAll, expect, it, vi } from 'vitest';
import { idOf, type Screen } from '../../../src/app/core/constants/screens.ts';
import { isReturn, type KindName, voucherKinds } from '../../../src/app/core/constants/voucher-kinds.ts';
import { VVDTO } from '../../../src/app/core/records/voucher-state.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { dayText, later, today, yearOf } from '../../basics/time.ts';
import { booksOfGoods } from '../../testing/books-of-goods.ts';
import { freshNumbers, startDice } from '../../testing/chance.ts';
import { startTestServer } from '../../testing/server.ts';
import { followProduct } from './cost-of-made-goods.ts';
import { stockWorth } from './worth.ts';

// Some goods are made the day before, which has to lie in the same year.
vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-23T12:00:00+05:30') });
const { book, call, meanAll, signIn, stop, ...server } = await startTestServer();
afterAll(stop);
// The same goods are counted again and again here.
meanAll();
const { database, store } = book;
// A company of its own, so that its shelves hold nothing but what is entered here.
store.put('Company', { CompanyID: 2, CompanyName: 'Workshop', FirstYear: yearOf(today()), GSTNo: '33AAKFM4821P1ZX' });
store.put('LocationCompany', { LocationCompanyID: 9, CompanyID: 2, LocationID: 1, LocationCompanyName: 'Main' });
store.put('LocationCompany', { LocationCompanyID: 10, CompanyID: 2, LocationID: 2, LocationCompanyName: 'Branch' });
const user = await signIn('administrator');
const at = (LocationID: number) => ({
  ...user,
  Company: { CompanyID: 2, LocationID, YearFrom: `${yearOf(today())}-04-01T00:00:00` },
});
const ask = (operation: string, body: Data = {}, place = 1) => server.ask(operation, { ...at(place), ...body });

let names = 0;
const product = (CostRate = 0, more: Data = {}): number =>
  store.put('Product', { ProductName: `Product ${++names}`, AliasName: `P-${names}`, UnitID: 1, CostRate, ...more })
    .ProductID;
const lying = (id: number, place = 0): number =>
  Number(
    database
      .prepare(
        `SELECT round(coalesce(sum(QtyIn - QtyOut), 0), 4) AS stock FROM movements
         WHERE ProductID = ? AND CompanyID = 2 AND ? IN (0, LocationID)`,
      )
      .get(id, place)!.stock,
  );
const worth = (): number => stockWorth(database, 2, [today()])[0];

/** Saves a voucher, or changes one, and answers its id; what the server refuses is thrown. */
async function save(
  name: KindName,
  rows: Data[],
  { id = 0, place = 1, day = today(), ...more }: Data = {},
): Promise<number> {
  const VT = store.list('VoucherType').find((series) => series.Kind === name)!;
  const Amount = rows.reduce((total, { NetAmount = 0 }) => total + NetAmount, 0);
  const TDTO = { VouDate: `${day}T00:00:00`, VoucherTypeID: VT.VoucherTypeID, VouID: id, Amount };
  const asked = { ...VVDTO(), VT, TDTO, ScreenID: idOf(voucherKinds[name].screens[0]) };
  const state = id ? asked : await ask('GetMaximumVouNo', { VVDTO: asked }, place);
  if (id) state.TDTO.VouNo = database.prepare('SELECT VouNo FROM vouchers WHERE VouID = ?').get(id)!.VouNo;
  const BDList = rows.map((row, index) => ({ SNo: index + 1, BillingID: -1 - index, ...row }));
  const reply = await ask('SaveVoucher', { BDList, VVDTO: { ...state, ...more } }, place);
  if (reply.Message) throw new Error(reply.Message);
  return reply.Transaction.VouID;
}

/** A correction without a change. */
async function saveAgain(VouID: number): Promise<void> {
  const { VVDTO: state, VMDTO } = await ask('FillVoucherDetails', { VVDTO: { ...VVDTO(), TDTO: { VouID } } });
  const { BDList } = await ask('EditVoucher', { VouID });
  const opened = { ...state, TDTO: VMDTO.T, BMDTO: VMDTO.BM, BMDDTO: VMDTO.BMD };
  const body = { VVDTO: opened, BDList, ListOfOutstandingsDTO: VMDTO.OutstandingList };
  expect((await ask('SaveVoucher', body)).Message).toBe('');
}

const row = (ProductID: number, InwardOutward: string, Qty: number, Rate = 0): Data => ({
  ProductID,
  ProductName: store.get('Product', ProductID)!.ProductName,
  InwardOutward,
  Qty,
  Rate,
});
const begin = (ProductID: number, Qty: number, Rate: number, place = 1) =>
  save('Stock Journal', [row(ProductID, 'Inward', Qty, Rate)], { place });

it('a stock journal moves goods by the direction of each row, and its edits and deletion move them back', async () => {
  const [a, b] = [product(48), product(48)];
  await begin(a, 100, 48);
  await begin(b, 20, 48);
  const before = worth();
  const id = await save('Stock Journal', [row(a, 'Outward', 10, 48), row(b, 'Inward', 4, 120)]);
  expect([lying(a), lying(b)]).toEqual([90, 24]);
  // Goods that become others are worth what they were.
  expect(worth()).toBe(before);
  await save('Stock Journal', [row(a, 'Outward', 10, 48), row(b, 'Outward', 4, 48)], { id });
  expect([lying(a), lying(b)]).toEqual([90, 16]);
  await ask('DeleteVoucher', { VouID: id });
  expect([lying(a), lying(b), worth()]).toEqual([100, 20, before]);
});

it.each([
  [
    'a quantity without a product',
    () => ({ InwardOutward: 'Inward', Qty: 3 }),
    'Row 1 has a quantity, but no product.',
  ],
  ['no direction', () => row(product(), '', 3), /come in or go out/],
  ['no quantity', () => row(product(), 'Inward', 0), /Enter the quantity/],
  ['less than nothing', () => row(product(), 'Inward', -3), /cannot be negative/],
])('a stock journal is refused in words: %s', async (_, make, message) => {
  await expect(save('Stock Journal', [make()])).rejects.toThrow(message);
});

it('a count brings the stock of its own location to what was counted', async () => {
  const [lamp, wire] = [product(48), product(10)];
  await begin(lamp, 127, 48);
  await begin(lamp, 50, 48, 2);
  await begin(wire, 5, 10);
  const count = (ProductID: number, CountedQty?: number) => ({ ...row(ProductID, '', 0, 48), CountedQty });
  const moved = () => database.prepare('SELECT count(*) AS rows FROM movements').get()!.rows;

  const before = moved();
  await save('Physical Stock', [count(lamp, 127)]);
  expect(moved()).toBe(before);

  // The same goods lie on two shelves; what was sold between count and save counts too.
  const id = await save('Physical Stock', [count(lamp, 100), count(wire, 0), count(lamp, 20)]);
  expect([lying(lamp, 1), lying(lamp, 2), lying(wire)]).toEqual([120, 50, 0]);
  await save('Physical Stock', [count(lamp, 130), count(wire, 6)], { id });
  expect([lying(lamp, 1), lying(lamp, 2), lying(wire)]).toEqual([130, 50, 6]);
  await expect(save('Physical Stock', [count(lamp)])).rejects.toThrow(/Enter the counted quantity/);
});

it('a count of one warehouse is compared with that warehouse, and puts it right', async () => {
  const lamp = product(48);
  const inGodown = { BMDDTO: { FromWarehouseID: 2 } };
  const shelves = () =>
    [1, 2].map(
      (id) =>
        database
          .prepare('SELECT sum(QtyIn - QtyOut) AS pieces FROM movements WHERE ProductID = ? AND WarehouseID = ?')
          .get(lamp, id)!.pieces,
    );
  await begin(lamp, 70, 48);
  await save('Stock Journal', [row(lamp, 'Inward', 300, 48)], inGodown);
  expect(shelves()).toEqual([70, 300]);
  await save('Physical Stock', [{ ...row(lamp, '', 0, 48), CountedQty: 295 }], inGodown);
  expect(shelves()).toEqual([70, 295]);
});

it('goods lie in a warehouse of their place, and a closed one takes in no more', async () => {
  const lamp = product(48);
  const annexe = store.put('Warehouse', { WarehouseName: 'Annexe', LocationID: 2, SetAsDefault: true });
  const lies = () =>
    database.prepare('SELECT WarehouseID FROM movements WHERE ProductID = ? ORDER BY MovementID DESC').get(lamp);
  await begin(lamp, 5, 48, 2);
  expect(lies()).toEqual({ WarehouseID: annexe.WarehouseID });
  store.put('Warehouse', { ...annexe, IsInactive: true });
  await begin(lamp, 5, 48, 2);
  expect(lies()).toEqual({ WarehouseID: 1 });
  const move = (FromWarehouseID: number, ToWarehouseID: number) =>
    save('Stock Transfer', [{ ...row(lamp, '', 2, 48), NetAmount: 96 }], {
      place: 2,
      BMDDTO: { FromWarehouseID, ToWarehouseID },
    });
  await move(annexe.WarehouseID, 1);
  await expect(move(1, annexe.WarehouseID)).rejects.toThrow('"Annexe" is closed');
});

it('a warehouse for all becomes that of one place when no other has goods in it; the others then get their own', async () => {
  const [lamp, shop] = [product(48), store.put('Location', { LocationName: 'Shop' }).LocationID];
  store.put('LocationCompany', { CompanyID: 2, LocationID: shop, LocationCompanyName: 'Shop' });
  const shared = store.put('Warehouse', { WarehouseName: 'Yard' });
  const WarehouseDTO = { ...shared, LocationID: 1 };
  await begin(lamp, 5, 48, shop);
  database.prepare('UPDATE movements SET WarehouseID = ? WHERE ProductID = ?').run(shared.WarehouseID, lamp);
  expect(await ask('SaveWarehouse', { WarehouseDTO })).toMatch('Goods of "Shop" lie in "Yard"');
  database.prepare('DELETE FROM movements WHERE ProductID = ?').run(lamp);
  expect(await ask('SaveWarehouse', { WarehouseDTO })).toBe('');
  for (const other of store.list('Warehouse'))
    if (!other.LocationID) store.put('Warehouse', { ...other, LocationID: 1 });
  await begin(lamp, 5, 48, shop);
  const { WarehouseID } = database.prepare('SELECT WarehouseID FROM movements WHERE ProductID = ?').get(lamp)!;
  expect(store.get('Warehouse', WarehouseID)).toMatchObject({ WarehouseName: 'Shop', LocationID: shop });
});

it('a count is what was counted, at the time when it was counted', async () => {
  const lamp = product(48);
  await begin(lamp, 100, 48);
  const VT = store.list('VoucherType').find(({ Kind }) => Kind === 'Physical Stock')!;
  const state = { ...VVDTO(), VT, TDTO: { VouDate: `${today()}T00:00:00`, VoucherTypeID: VT.VoucherTypeID } };
  const typed = { ...row(lamp, '', 0), CountedQty: 95 };
  const { BDDTO } = await ask('CalculateAllValues', { BDJSON: [typed], VVDTO: state });
  await save('Stock Journal', [row(lamp, 'Outward', 10)]);
  const id = await save('Physical Stock', [{ ...typed, ...BDDTO }]);
  expect(lying(lamp)).toBe(85);
  // It was mistyped: so many were there then.
  const { BDList } = await ask('EditVoucher', { VouID: id });
  const edited = { ...state, TDTO: { ...state.TDTO, VouID: id } };
  const { ColQty } = await ask('GetMaximumVouNo', { VVDTO: state });
  const corrected = { ...BDList[0], CountedQty: 96 };
  const reply = await ask('CalculateAllValues', {
    BDJSON: [corrected],
    VVDTO: edited,
    StartsFromSpecificColum: ColQty,
  });
  await save('Physical Stock', [{ ...corrected, ...reply.BDDTO }], { id });
  expect(lying(lamp)).toBe(86);
});

it('a typed count answers the difference to what lies here, at cost', async () => {
  const lamp = product(48, { SalesRate: 72 });
  await begin(lamp, 127, 48);
  await begin(lamp, 50, 48, 2);
  const VT = store.list('VoucherType').find(({ Kind }) => Kind === 'Physical Stock')!;
  const state = { ...VVDTO(), VT, TDTO: { VouDate: `${today()}T00:00:00`, VoucherTypeID: VT.VoucherTypeID } };
  const { BDDTO } = await ask('FillVoucherProductDetails', { BDJSON: [{ ProductID: lamp }], VVDTO: state });
  expect(BDDTO).toMatchObject({ Rate: 48, Stock: 127, Qty: 0 });
  const reply = await ask('CalculateAllValues', { BDJSON: [{ ...BDDTO, CountedQty: 120 }], VVDTO: state });
  expect(reply.BDDTO).toMatchObject({ Qty: 7, InwardOutward: 'Outward', OutwardQty: 7, OutwardAmount: 336 });
});

it('a production makes its products of material, expenses on it and charges, less what the scrap is worth', async () => {
  const [board, switches, scrap] = [product(), product(40, { SalesRate: 60 }), product(480)];
  await begin(switches, 100, 40);
  const before = worth();
  const made = { ...row(board, '', 5), ListName: 'Production List', SalesRate: 500 };
  const used = { ...row(switches, '', 40, 40), ListName: 'Consumption List', Expenses: 25 };
  const series = store.find('VoucherType', 'Production')!;
  store.put('VoucherType', { ...series, Expenses: [{ AccountID: 8, AccountName: 'Freight', Less: false }] });
  const id = await save('Production', [made, used, { ...row(scrap, '', 0.5, 480), ListName: 'By Product List' }], {
    ExpensesCombo: [{ AccountID: 8, Amount: 100 }],
  });
  expect([lying(board), lying(switches), lying(scrap)]).toEqual([5, 60, 0.5]);
  expect(worth()).toBe(before + 125);
  const costs = database
    .prepare("SELECT data ->> '$.CostValue' AS cost FROM items WHERE VouID = ? ORDER BY SNo")
    .all(id);
  expect(costs.map(({ cost }) => cost)).toEqual([1485, 1600, 240]);
  await ask('CancelVoucher', { VouID: id });
  expect([lying(board), lying(switches), lying(scrap), worth()]).toEqual([0, 100, 0, before]);
});

/** What the goods have cost that a voucher has made of others. */
const borne = (id: number) =>
  database
    .prepare('SELECT Cost FROM movements WHERE VouID = ? AND Owned > 0 ORDER BY MovementID')
    .all(id)
    .map(({ Cost }) => Cost);

it.each<[what: string, table: Data, frame: Data, costs: number[]]>([
  ['what they sell for', { SalesRate: 12000 }, { SalesRate: 800 }, [7500, 2500]],
  ['what they are expected to cost', { SalesRate: 12000, CostRate: 5000 }, { CostRate: 1000 }, [5000, 5000]],
  [
    'what is expected of the tables, and the frames bear the rest',
    { SalesRate: 12000, CostRate: 3000 },
    {},
    [6000, 4000],
  ],
  ['what is expected of the tables, and there is no rest', { SalesRate: 12000, CostRate: 6000 }, {}, [10000, 0]],
  ['the piece, where nobody expects anything', { SalesRate: 12000 }, {}, [1666.67, 8333.33]],
])('2 tables and 10 frames of one production share its cost by %s', async (_, table, frame, costs) => {
  const [wood, ...made] = [product(), product(0, table), product(0, frame)];
  await begin(wood, 10, 1000);
  const rows = [table, frame].map(({ SalesRate = 0, CostRate = 0 }, index) => ({
    ...row(made[index], '', [2, 10][index]),
    ...{ ListName: 'Production List', SalesRate, CostRate },
  }));
  const id = await save('Production', [...rows, { ...row(wood, '', 10), ListName: 'Consumption List' }]);
  expect(borne(id)).toEqual(costs);
});

it('the frame of a chair that is taken apart bears what its screws and the dust do not', async () => {
  const [chair, frame, screw, dust] = [product(), product(), product(2), product()];
  await begin(chair, 1, 1022.62);
  const worthless = { ...row(dust, 'Inward', 3), IsRateTyped: true };
  const parts = [row(frame, 'Inward', 1), row(screw, 'Inward', 8, 2), worthless];
  expect(borne(await save('Stock Journal', [row(chair, 'Outward', 1), ...parts]))).toEqual([1006.62, 16, 0]);
  // Where all of them are worth nothing, none is worth more than another.
  await begin(chair, 1, 1000);
  const rubbish = [row(frame, 'Inward', 1), row(dust, 'Inward', 3)].map((part) => ({ ...part, IsRateTyped: true }));
  expect(borne(await save('Stock Journal', [row(chair, 'Outward', 1), ...rubbish]))).toEqual([250, 750]);
});

it('what was made costs what its material cost, however late that is told', async () => {
  const [switches, board, panel] = [product(50), product(), product()];
  const [before, day] = [worth(), later(today(), -1)];
  const using = (id: number, Qty: number) => ({ ...row(id, '', Qty), ListName: 'Consumption List' });
  const making = (id: number) => ({ ...row(id, '', 1), ListName: 'Production List' });
  await save('Production', [making(panel), using(board, 1)]);
  await save('Production', [making(board), using(switches, 10)], { day });
  // Nobody knows yet what the switches cost: the product's own rate stands for it.
  expect(worth() - before).toBe(500);
  const bill = await save('Stock Journal', [row(switches, 'Inward', 10, 60)], { day });
  expect([lying(panel), worth() - before]).toEqual([1, 600]);
  await save('Stock Journal', [row(switches, 'Inward', 10, 70)], { day, id: bill });
  expect(worth() - before).toBe(700);
  await ask('DeleteVoucher', { VouID: bill });
  expect(worth() - before).toBe(500);
});

it('what was made costs what its bills say, in whatever order they are entered', async () => {
  // Wood becomes boards, and these become tables; some of both is used before its bill is dated.
  const steps: [used: number, made: number, pieces: number, cost: number][] = [
    [-1, 0, 4, 60],
    [0, 1, 10, 0],
    [1, 2, 12, 0],
    [-1, 0, 10, 70],
    [0, 1, 6, 0],
    [-1, 1, 3, 200],
    [-1, 0, 5, 90],
    [1, 2, 5, 0],
    [-1, 0, 9, 55],
  ];
  const enter = async (order: readonly number[]) => {
    const [goods, before] = [[product(50), product(80), product()], worth()];
    for (const index of order) {
      const [used, made, pieces, cost] = steps[index];
      const day = later(today(), index - steps.length);
      if (used < 0) await save('Stock Journal', [row(goods[made], 'Inward', pieces, cost)], { day });
      else {
        const part = { ...row(goods[used], '', pieces), ListName: 'Consumption List' };
        await save('Production', [{ ...row(goods[made], '', pieces), ListName: 'Production List' }, part], { day });
      }
    }
    return worth() - before;
  };
  const paid = steps.reduce((total, [, , pieces, cost]) => total + pieces * cost, 0);
  for (const order of [
    [0, 1, 2, 3, 4, 5, 6, 7, 8],
    [8, 7, 6, 5, 4, 3, 2, 1, 0],
    [2, 7, 1, 4, 8, 0, 6, 3, 5],
  ])
    expect(await enter(order)).toBe(paid);
});

it('materials that become one give what was made of them its cost at once', async () => {
  const [copper, brass, tap] = [product(), product(), product()];
  const before = worth();
  await begin(copper, 10, 100);
  await begin(brass, 10, 300);
  const id = await save('Production', [
    { ...row(tap, '', 10), ListName: 'Production List' },
    { ...row(copper, '', 5), ListName: 'Consumption List' },
  ]);
  const merge = (from: number, to: number) =>
    ask('MergeEntries', { MergeFromID: from, MergeToID: to, ComboType: 'Product' });
  expect(await merge(brass, copper)).toMatchObject({ Message: '' });
  const merged = worth() - before;
  const { VVDTO: state, VMDTO } = await ask('FillVoucherDetails', { VVDTO: { ...VVDTO(), TDTO: { VouID: id } } });
  const body = { VVDTO: { ...state, TDTO: VMDTO.T, BMDTO: VMDTO.BM, BMDDTO: VMDTO.BMD }, BDList: VMDTO.BDList };
  expect((await ask('SaveVoucher', body)).Message).toBe('');
  expect(merged).toBe(worth() - before);
  expect(merged).toBe(4000);
});

it('a cancelled voucher keeps the reason', async () => {
  const id = await begin(product(48), 2, 48);
  const { ComboID, ComboName } = store.put('Reason', { ComboName: 'Not worth it' });
  await ask('CancelVoucher', { VouID: id, CancelledReasonID: ComboID, CancelledRemarks: 'Broken twice' });
  const stored = database.prepare("SELECT data ->> '$.TDTO.CancelledRemarks' AS remarks FROM vouchers WHERE VouID = ?");
  expect(stored.get(id)!.remarks).toBe('Broken twice');
  const told = database.prepare("SELECT Remarks FROM actions WHERE VouID = ? AND Action = 'Cancelled'").get(id)!;
  expect(told.Remarks).toContain(`${ComboName}, Broken twice`);
  const asked = { RegisterType: 'Cancelled Vouchers', FromDate: '2000-01-01', ToDate: '2099-12-31' };
  const { ReportData } = await ask('report', { ScreenID: idOf('ExceptionsReport'), RptDTO: asked });
  expect(ReportData.find(({ VouID }: Data) => VouID === id).CancelledReason).toBe(`${ComboName}, Broken twice`);
});

it('people who may not know what goods cost see no worth, and take none away', async () => {
  const [lamp, board] = [product(48), product()];
  await begin(lamp, 100, 40);
  const id = await save('Stock Journal', [row(lamp, 'Outward', 10, 40), row(board, 'Inward', 4, 100)]);
  const before = worth();
  const role = store.get('Role', store.find('User', 'Arun Selvam')!.RoleID)!;
  const ScreenID = idOf('StockJournal');
  store.put('Role', { ...role, Screens: [...role.Screens, { ScreenID, CanView: true, CanAdd: true, CanEdit: true }] });
  const clerk = { ...(await signIn('clerk')), Company: at(1).Company };

  const { VVDTO: shown, VMDTO } = await call('FillVoucherDetails', { ...clerk, VVDTO: { TDTO: { VouID: id } } });
  expect([shown.RateVisible, VMDTO.T.Amount]).toEqual([false, 0]);
  const { BDList } = await call('EditVoucher', { ...clerk, VouID: id });
  const told = [...VMDTO.BDList, ...BDList].flatMap(({ Rate, Amount, CostRate = 0 }) => [Rate, Amount, CostRate]);
  expect(new Set(told)).toEqual(new Set([0]));
  const state = { ...shown, TDTO: VMDTO.T, BMDTO: VMDTO.BM, BMDDTO: VMDTO.BMD };
  expect((await call('SaveVoucher', { ...clerk, BDList, VVDTO: state })).Message).toBe('');
  expect(worth()).toBe(before);
});

/** What is traded, and whether it comes in or goes out. */
const trades = new Map<KindName, 1 | -1>([
  ['Purchase', 1],
  ['Sale', -1],
  ['Sale Return', 1],
  ['Purchase Return', -1],
]);

it.each([7, 19, ...freshNumbers])(
  'all stock reports agree after a mix of saves, edits, cancellations and deletions (%d)',
  async (seed) => {
    const dice = startDice(seed);
    const goods = [product(10), product(12), product(15)];
    const AMDto = store.list('Account').find(({ AccountName }) => /Rajes/.test(String(AccountName)))!;
    // With whom nothing was traded before, any goods can go back.
    const other = store.put('Account', { ...AMDto, AccountID: 0, AccountName: `Somebody else ${seed}` });
    /** What each voucher brought or took of each product. */
    const moved = new Map<number, number[]>();
    const left = (index: number, except = 0) =>
      [...moved].reduce((total, [id, own]) => total + (id === except ? 0 : own[index]), 0);

    const write = async (name: KindName, id = 0) => {
      const [own, rows] = [goods.map(() => 0), [] as Data[]];
      const add = (sign: number, more: Data) => {
        const [index, quantity] = [dice(goods.length), 1 + dice(9)];
        own[index] += sign * quantity;
        rows.push({ ...row(goods[index], sign > 0 ? 'Inward' : 'Outward', quantity, 5 + dice(20)), ...more });
      };
      if (name === 'Physical Stock') {
        const [index, CountedQty] = [dice(goods.length), dice(60)];
        own[index] = CountedQty - left(index, id);
        rows.push({ ...row(goods[index], '', 0, 10), CountedQty });
      } else if (name === 'Production') {
        add(1, { ListName: 'Production List', SalesRate: 90 });
        add(-1, { ListName: 'Consumption List' });
        add(1, { ListName: 'By Product List' });
      } else if (trades.has(name)) {
        add(trades.get(name)!, { GSTRate: 0 });
        const Amount = rows[0].Qty * rows[0].Rate;
        Object.assign(rows[0], { Amount, TaxableAmount: Amount, NetAmount: Amount });
      } else for (let n = 1 + dice(3); n; n--) add(dice(2) * 2 - 1, {});
      moved.set(
        await save(name, rows, {
          id,
          ...(trades.has(name) && { AMDto: isReturn(voucherKinds[name]) ? other : AMDto }),
        }),
        own,
      );
      return name;
    };
    const written = new Map<number, KindName>();
    const books = () => booksOfGoods(database, 2, [today()], goods);
    const kinds: KindName[] = ['Stock Journal', 'Physical Stock', 'Production', ...trades.keys()];
    for (let step = 0; step < 40; step++) {
      const [id, name] = [...written][dice(written.size || 1)] ?? [];
      const action = dice(6);
      const before = books();
      if (!id || action < 3) {
        const fresh = await write(kinds[dice(kinds.length)]);
        const VouID = [...moved.keys()].at(-1)!;
        const now = books();
        await saveAgain(VouID);
        expect(books(), `${step}: ${fresh}, saved again`).toEqual(now);
        if (dice(4)) written.set(VouID, fresh);
        else {
          await ask('DeleteVoucher', { VouID });
          moved.delete(VouID);
          expect(books(), `${step}: ${fresh}, deleted again`).toEqual(before);
        }
      } else if (action < 5) await write(name!, id);
      else {
        await ask(dice(2) ? 'CancelVoucher' : 'DeleteVoucher', { VouID: id });
        written.delete(id);
        moved.delete(id);
      }
    }

    const costs = () =>
      database
        .prepare(
          `SELECT BillingID, Cost FROM movements JOIN vouchers USING (VouID)
           WHERE VoucherType IN ('Production', 'Stock Journal') AND Cost IS NOT NULL ORDER BY BillingID`,
        )
        .all();
    const kept = costs();
    for (const id of goods) followProduct(database, id);
    expect(costs()).toEqual(kept);

    const day = dayText(today());
    const RptDTO = { FromDate: day, ToDate: day, ProductIDs: goods.join(), IncludeNilStock: true };
    const report = async (name: Screen) => (await ask('report', { ScreenID: idOf(name), RptDTO })).ReportData as Data[];
    const reports = await Promise.all(
      (['StockSummary', 'StockAndSales', 'BatchMovement', 'StockRegister', 'StockJournalRegister'] as const).map(
        report,
      ),
    );
    goods.forEach((id, index) => {
      const [[summary], [trade], [movement], register, journal] = reports.map((rows) =>
        rows.filter(({ ProductID }) => ProductID === id),
      );
      // Of goods whose vouchers are all gone again reports have nothing to tell.
      if (!register.length) return expect([left(index), summary?.ClQty ?? 0]).toEqual([0, 0]);
      const sum = (field: string) => journal.reduce((total, line) => total + line[field], 0);
      const closing = [summary, trade, movement, register.at(-1)!].map(({ ClQty }) => ClQty);
      expect(closing).toEqual(closing.map(() => left(index)));
      expect([trade.ProducedQty, trade.ConsumedQty]).toEqual([sum('InwQty'), sum('OutQty')]);
      expect([trade.ClAmount, movement.ClAmount]).toEqual([summary.ClAmount, summary.ClAmount]);
      // What went back to the supplier or became other goods was not sold.
      expect(movement.SalesQty).toBe((trade.SalesQty ?? 0) - (trade.SalesReturnQty ?? 0));
    });
  },
);

it('a scanned batch is counted by itself, a product with all that lies of it', async () => {
  const shirt = product(300, { ProductType: 'MANUAL TRACKING', AliasName: 'SHIRT' });
  const [m, l] = ['M / Red', 'L / Red'].map((BatchName) => store.put('Batch', { ProductID: shirt, BatchName }).BatchID);
  const inBatch = (BatchID: number, more: Data) => ({ ...row(shirt, '', 0, 300), BatchID, ...more });
  await save(
    'Stock Journal',
    [m, l].map((id) => inBatch(id, { InwardOutward: 'Inward', Qty: 5 })),
  );
  const left = () =>
    [m, l].map((id) => database.prepare('SELECT sum(Qty) AS pieces FROM lying WHERE BatchID = ?').get(id)!.pieces);
  const found = await ask('GetProductByCode', { SearchString: 'm / red' });
  expect(found).toMatchObject({ ProductID: shirt, BatchID: m });

  const scanned = inBatch(m, { CountedBatchID: m, BatchName: 'M / Red', CountedQty: 2 });
  const VT = store.list('VoucherType').find(({ Kind }) => Kind === 'Physical Stock')!;
  const state = { ...VVDTO(), VT, TDTO: { VouDate: `${today()}T00:00:00`, VoucherTypeID: VT.VoucherTypeID } };
  const { BDDTO } = await ask('FillVoucherProductDetails', { BDJSON: [scanned], VVDTO: state });
  expect(BDDTO).toMatchObject({ Stock: 5, Qty: 3, InwardOutward: 'Outward', GrossWeight: 3, EnableBatchPopup: false });
  // Nobody types how many telephones have one number.
  const phone = product(300, { ProductType: 'IMEI TRACKING', AliasName: 'PHONE' });
  const { BatchID } = store.put('Batch', { ProductID: phone, BatchName: 'SN-7' });
  const device = { ...row(phone, '', 0, 300), CountedBatchID: BatchID };
  const counted = await ask('FillVoucherProductDetails', { BDJSON: [device], VVDTO: state });
  expect(counted.BDDTO).toMatchObject({ CountedQty: 1, Qty: 1, InwardOutward: 'Inward' });
  const whole = { ...row(shirt, '', 0, 300), CountedQty: 10 };
  await expect(save('Physical Stock', [scanned, whole])).rejects.toThrow(/once more/);
  // Two of it lie on one shelf, and one on another.
  const id = await save('Physical Stock', [scanned, { ...scanned, CountedQty: 1 }]);
  expect(left()).toEqual([3, 5]);
  await save('Physical Stock', [{ ...scanned, CountedQty: 6 }], { id });
  expect(left()).toEqual([6, 5]);
  // Nobody has said yet which of them are missing.
  await expect(save('Physical Stock', [{ ...whole, CountedQty: 8 }])).rejects.toThrow(/Choose the batch/);
});
