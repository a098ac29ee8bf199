/*
 * Draws price lists, customers and acts on a bill by dice, has the server carry them out, and
 * holds the rows against a small reckoning of its own in rateOf and amountOf. A seed sets up the
 * shop, writes a bill or lets the customer order, saves and opens it, and goes on with it as a
 * correction, copy, invoice or return. The acts take the bill from the server's replies and move
 * buyer, day and series beside it, from which the expected prices come. The seeds share one store
 * and one clock, so each begins by clearing the lists and setting the day.
 */
import { afterAll, expect, test, vi } from 'vitest';
import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { freshNumbers, startDice } from '../../testing/chance.ts';
import { seriesAtID } from '../../masters/business/settings.ts';
import { startClerk } from '../../testing/clerk.ts';

// Customers have lists, discounts and taxes of their own. Whoever writes a bill takes the wrong one, the wrong day or the wrong
// taxation on the way, and goes on with old orders: what he adds always costs what plain arithmetic says.

const dayAt = (day: number) => `2026-12-${String(day).padStart(2, '0')}`;
const goTo = (day: number) => void vi.setSystemTime(new Date(`${dayAt(day)}T12:00:00+05:30`));
// The clock stands still before the server starts, so that it knows no other day than those of
// this December. Only Date is replaced; timers run on.
vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${dayAt(1)}T12:00:00+05:30`) });
const { ask, database, dated, open, store, stop, type } = await startClerk();
afterAll(stop);

/** The tax on lamps falls on the 12th. */
const taxOn = (day: number) => (day < 12 ? 18 : 5);
/**
 * The ID, units, rates and details of the first product are dropped. The rest, with its group and
 * tax class, is the pattern for both articles.
 */
const { ProductID: _, Units: __, Rates: ___, Details: ____, ...known } = store.get('Product', 1)!;
const tax = { GSTClassID: known.GSTClassID, Tax1Rate: 2.5, Tax2Rate: 2.5, IGSTRate: 5, Tax3Rate: 0 };
store.put('GSTRate', { ...tax, ApplicableFrom: dayAt(12) });

const [piece, box] = ['PCS', 'BOX'].map((name): number => store.find('UnitName', name)!.ComboID);
/** A box of ten costs less than ten pieces. */
const usual = { [piece]: { SalesRate: 100, MRP: 130 }, [box]: { SalesRate: 900, MRP: 1250 } };
/**
 * By position: the first article has no discount, the second 10 %. amountOf finds it by the index
 * in articles, so both arrays must keep one order.
 */
const discounts = [0, 10];
const articles = ['Lantern', 'Torch'].map((ProductName, index): number => {
  const own = { UnitID: piece, ...usual[piece], PurchaseRate: 0, CostRate: 0 };
  const Units = [
    { ProductUnitID: 1, Unit: 1, Conversion: 1, ...own },
    { ProductUnitID: 2, UnitID: box, ParentUnitID: piece, Unit: 10, Conversion: 10, ...usual[box] },
  ];
  const Details = [{ LocationID: 1, DiscountRate: discounts[index] }];
  const named = { ProductName, AliasName: ProductName, Barcode: '' };
  return store.put('Product', { ...known, ...own, ...named, Units, Details }).ProductID;
});
/**
 * Both articles have taken over this group, so a row for the group holds for either of them.
 */
const lamps = store.find('ProductGroup', known.GroupName)!.ComboID;

interface List {
  from: number;
  upTo: number;
  rows: { ProductID: number; Method: string; ApplicableOn: string; Rate1: number }[];
}

interface Customer {
  AccountID: number;
  CDRate: number;
  SPDRate: number;
  Taxation: number;
  /** Those that begin last come first. */
  lists: List[];
}
const nobody: Customer = { AccountID: 0, CDRate: 0, SPDRate: 0, Taxation: 0, lists: [] };

/**
 * Both ends count: a list from 5 up to 5 holds on the 5th alone.
 */
const holdsOn =
  (day: number) =>
  ({ from, upTo }: List) =>
    from <= day && day <= upTo;

const latestFirst = (one: List, other: List) => other.from - one.from;

/** What one of an article costs by some lists on a day, in a bill whose rates hold the tax or not. */
function rateOf(lists: readonly List[], day: number, isInclusive: boolean, { ProductID, UnitID }: Data): number {
  const { SalesRate, MRP } = usual[UnitID];
  // Lists are asked in their order. Within one, the article's own row beats that of the group,
  // which has ProductID 0. A list with neither gives undefined, and the next one is asked.
  const row = lists
    .filter(holdsOn(day))
    .map(({ rows }) => rows.find((own) => own.ProductID === ProductID) ?? rows.find((own) => !own.ProductID))
    .find((own) => own);
  if (!row) return SalesRate;
  // The agreed rate is that of a piece, and a box follows in proportion to the usual rates: 50
  // makes 50 * 900 / 100 = 450, not 500.
  if (row.Method === 'RATE') return roundTo((row.Rate1 * SalesRate) / usual[piece].SalesRate, 2);
  // The MRP holds the tax, so a bill without tax in its rates takes it out first. A piece at 10 %
  // off comes to 130 / 1.18 * 0.9 = 99.15 on the 5th, to 130 / 1.05 * 0.9 = 111.43 on the 12th,
  // and to 117 where rates hold the tax.
  const base = row.ApplicableOn === 'MRP' ? MRP / (isInclusive ? 1 : 1 + taxOn(day) / 100) : SalesRate;
  return roundTo(base * (1 + (row.Method === 'MARKUP %' ? row.Rate1 : -row.Rate1) / 100), 2);
}

/** What a row comes to with its tax. */
function amountOf({ SPDRate }: Customer, cash: number, day: number, isInclusive: boolean, row: Data): number {
  const off = [discounts[articles.indexOf(row.ProductID)], cash, SPDRate];
  // Discounts are taken one after the other, not summed: 2 torches at 100 with 10, 5 and 3 % off
  // come to 200 * 0.9 * 0.95 * 0.97 = 165.87, and with 18 % tax to 195.73.
  const value = off.reduce((left, discount) => left * (1 - discount / 100), row.Qty * row.Rate);
  return isInclusive ? value : value * (1 + taxOn(day) / 100);
}

const clerk = store.find('Role', 'Billing Clerk')!;
// Bills go back as far as the 1st while the clock stands at the 28th, which 99 days cover. Special
// is replaced as a whole, so it names no other right.
store.put('Role', { ...clerk, Special: { TradingVoucherEditingDays: 99 } });

/** What becomes of each, and in which series. At a counter the rates of a copy are told as all others are there. */
const ways: Record<string, Record<string, string>> = {
  'GST Invoice': { corrected: '', copied: 'GST Invoice', returned: 'Sales Return' },
  'Sales Order': { corrected: '', copied: 'Sales Order', billed: 'GST Invoice' },
  'Delivery Note': { corrected: '', copied: 'Delivery Note', billed: 'GST Invoice' },
  'Counter Sale': { corrected: '' },
};

const holder = store.list('Account').find(({ Login }) => Login)!;

test.each([1, 2, 3, 4, 5, 6, ...freshNumbers])('each customer pays what was agreed with him (%d)', async (seed) => {
  // What varies below is drawn from these dice, and the title of the test shows the seed that
  // starts them.
  const dice = startDice(seed * 7919);
  const oneOf = <T>(choices: readonly T[]): T => choices[dice(choices.length)];
  const setting = store.get('Setting', 1)!;
  // Either a list names its customer by AccountID, and he may have up to three, or his account
  // points to a single list by its PricelistID.
  const isForEach = !!dice(2);
  const forAll = oneOf([0, 3]);
  const Company = { ...setting.Company, EnablePriceList: true, MaintainCustomerWisePriceList: isForEach };
  store.put('Setting', { ...setting, Company: { ...Company, FixedCashDiscountForPOS: forAll } });
  // Lists of an earlier seed could still hold for the account with a login, which is used again
  // and again.
  database.exec("DELETE FROM price_rows; DELETE FROM records WHERE kind = 'PriceList'");
  goTo(28);

  const priced = (ProductID: number) => {
    const Method = oneOf(['RATE', 'DISCOUNT %', 'MARKUP %']);
    // Rate1 runs from 1 to 60. A 0 would count as no price at all.
    return { ProductID, Method, ApplicableOn: oneOf(['SALES RATE', 'MRP']), Rate1: 1 + dice(60) };
  };
  async function listOf(PricelistName: string, AccountID = 0): Promise<List> {
    // A list begins between the 1st and the 15th and ends on the 31st or at most 11 days after its
    // beginning, so some have run out by the 28th.
    const from = 1 + dice(15);
    const goods = oneOf([[0], [articles[0]], [articles[1]], [0, articles[1]]]);
    const list = { from, upTo: oneOf([31, from + dice(12)]), rows: goods.map(priced) };
    const ListOfPLDetailsDTO = list.rows.map((row) => ({ ...row, GroupID: row.ProductID ? 0 : lamps }));
    const period = { ApplicableFrom: dayAt(from), ApplicableUpTo: dayAt(list.upTo) };
    const named = { PricelistName, AliasName: PricelistName, PricelistVoucherType: 'Sale', AccountID };
    const sent = { PLMasterDTO: { ...named, ...period }, ListOfPLDetailsDTO, ListOfDeletedIDs: [] };
    expect(await ask('SavePriceList', sent)).toBe('');
    return list;
  }
  /** What anybody pays in each series for goods that no list of his own names. */
  const ofSeries: Record<string, List[]> = {};
  for (const name of Object.keys(ways)) {
    ofSeries[name] = dice(2) ? [await listOf(`${name} ${seed}`)] : [];
    // Written even where the series has no list, because its entry may still name one of an
    // earlier seed, which is deleted by now.
    store.put('VoucherTypeLocation', {
      VoucherTypeLocationID: seriesAtID(store.find('VoucherType', name)!.VoucherTypeID, 1),
      PriceListID: store.find('PriceList', `${name} ${seed}`)?.PricelistID ?? 0,
    });
  }
  async function customer(of: Data, name: string): Promise<Customer> {
    const terms = { CDRate: oneOf([0, 5]), SPDRate: oneOf([0, 3]), Taxation: dice(2) };
    const isNew = of !== holder;
    const own = { ...of, ...(isNew && { AccountID: 0, AccountName: `${name} ${seed}` }), Detail: terms };
    const { AccountID } = store.put('Account', own);
    const lists: List[] = [];
    // Counts down and puts each new list in front. The sort below is stable, so of two lists that
    // begin on the same day the one saved last comes first. A single list gets the number 1, by
    // which it is found below.
    for (let n = isForEach ? dice(4) : dice(2); n > 0; n--)
      lists.unshift(await listOf(`${name} ${seed} ${n}`, isForEach ? AccountID : 0));
    const { PricelistID = 0 } = lists.length ? store.find('PriceList', `${name} ${seed} 1`)! : {};
    store.put('Account', { ...store.get('Account', AccountID), PricelistID: isForEach ? 0 : PricelistID });
    return { AccountID, ...terms, lists: lists.sort(latestFirst) };
  }
  const plain = { ...store.get('Account', 103), Detail: {} };
  // One after the other, since both draw from the same dice.
  const [own, other] = [await customer(dice(3) ? plain : holder, 'Own'), await customer(plain, 'Other')];

  const done: string[] = [];
  let [bill, buyer, day]: [Data, Customer, number] = [{}, nobody, 1];
  /** Rows that came from an order, or are in the books, keep their rate. */
  let agreed = new Map<number, number>();
  let series = oneOf(Object.keys(ways));
  // Reads buyer and series at the moment of the call. The customer's own lists come before that of
  // the series.
  const lists = () => [...buyer.lists, ...ofSeries[series]];
  /** What everybody gets off an invoice, or more where somebody has better terms. */
  const hasAll = () => ['GST Invoice', 'Counter Sale'].includes(series);
  // The better rate counts, not the sum: 5 % of his own and 3 % for all make 5. It is a variable
  // because it is fixed once the document is saved.
  let cash = () => Math.max(buyer.CDRate, hasAll() ? forAll : 0);
  const isInclusive = () => bill.VVDTO.BMDDTO.Taxation === 1;

  const acts = {
    adds: async () => {
      // No act takes rows out, so the number stays unique and can be the key of agreed.
      const row = { SNo: bill.BDList.length + 1, ProductID: oneOf(articles) };
      const { VVDTO } = bill;
      const { BDDTO } = await ask('FillVoucherProductDetails', { BDJSON: [row], VVDTO, BDListJSON: bill.BDList });
      let typed = { ...row, ...BDDTO, Qty: 1 + dice(20) };
      // Reckons the row from one column on, as if somebody had typed there. The reply is laid over
      // the row, and what it leaves out stays.
      const type = async (column: string) => {
        const asked = { BDJSON: [typed], VVDTO, StartsFromSpecificColum: VVDTO[column] };
        typed = { ...typed, ...(await ask('CalculateAllValues', asked)).BDDTO };
      };
      await type('ColQty');
      typed.UnitID = oneOf([piece, box]);
      await type('ColUnitID');
      bill.BDList.push(typed);
    },
    chooses: async (party: Customer) => {
      const VVDTO = { ...bill.VVDTO, AMDto: { AccountID: party.AccountID } };
      const reply = await ask('LoadVoucherAccountComboValues', { VVDTO, BDJSON: bill.BDList });
      [bill, buyer] = [{ VVDTO: reply.VVDTO, BDList: reply.BDCombo }, party];
    },
    dates: async (to: number) => {
      bill = await dated(bill, dayAt(to));
      day = to;
    },
    /** The screen of invoices also writes bills of the counter. */
    moves: async () => {
      const into = { 'GST Invoice': 'Counter Sale', 'Counter Sale': 'GST Invoice' }[series];
      // Orders and delivery notes do not move, nor does a sale to nobody, so an invoice has a
      // customer whenever it is checked.
      if (!into || !buyer.AccountID) return;
      series = into;
      const VT = store.find('VoucherType', series)!;
      const { VVDTO } = bill;
      const moved = { ...VVDTO, VT, TDTO: { ...VVDTO.TDTO, VoucherTypeID: VT.VoucherTypeID } };
      bill = await dated({ ...bill, VVDTO: await ask('GetMaximumVouNo', { VVDTO: moved }) }, dayAt(day));
    },
    taxes: async (Taxation: number) => {
      const VVDTO = { ...bill.VVDTO, BMDDTO: { ...bill.VVDTO.BMDDTO, Taxation } };
      const reply = await ask('ReCalculateAllDetails', { VVDTO, BDListJSON: bill.BDList });
      bill = { VVDTO: reply.VVDTO, BDList: reply.BDCombo };
    },
  };
  // Looks at the whole bill after an act, not just at the row that it touched. Rates must match
  // exactly; amounts may be off by less than 0.06, as amountOf rounds nothing.
  const check = (what: string) => {
    done.push(what);
    const rows: Data[] = bill.BDList;
    const rates = rows.map((row) => agreed.get(row.SNo) ?? rateOf(lists(), day, isInclusive(), row));
    const told = `${done.join(', ')} ${JSON.stringify({ own, other })}`;
    expect(
      rows.map(({ Rate }) => Rate),
      told,
    ).toEqual(rates);
    for (const row of rows)
      expect(Math.abs(row.NetAmount - amountOf(buyer, cash(), day, isInclusive(), row)), told).toBeLessThan(0.06);
  };
  const save = async (): Promise<number> => {
    bill.VVDTO.TDTO.Amount = Math.round(bill.BDList.reduce((sum: number, row: Data) => sum + row.NetAmount, 0));
    // Nobody who may not change rates is told that he has changed what the program says. He may lack another right.
    const byClerk = await ask('SaveVoucher', bill, 'clerk');
    expect(byClerk.Message, done.join(', ')).not.toMatch(/the rate of/);
    // If the clerk is refused for another reason, the same bill is sent without him, so that the
    // run can go on.
    const { Message, Transaction } = byClerk.Message ? await ask('SaveVoucher', bill) : byClerk;
    expect(Message, done.join(', ')).toBe('');
    return Transaction.VouID;
  };

  /** The customer himself orders on the 10th. */
  async function orderedByHimself(): Promise<number> {
    goTo(10);
    const { VoucherTypeID } = store.find('VoucherType', 'Sales Order')!;
    // The rate of 1, the 90 % off and the Taxation of 2 must not come through: the check after
    // opening reckons with his own lists and terms.
    const BDList = [1, 2].map((SNo) => ({ SNo, ProductID: oneOf(articles), Qty: 1 + dice(20), Rate: 1 }));
    const VVDTO = { TDTO: { VoucherTypeID, CurrencyID: 0 }, BMDTO: { CDRate: 90 }, BMDDTO: { Taxation: 2 } };
    const { Message, Transaction } = await ask('SaveVoucher', { VVDTO, BDList }, 'customer');
    expect(Message).toBe('');
    goTo(28);
    [buyer, day] = [own, 10];
    return Transaction.VouID;
  }

  /** Somebody writes a bill or an order, with mistakes. */
  async function written(): Promise<number> {
    [bill, buyer, day] = [await type(series, 0, { bill: hasAll() ? { CDRate: forAll } : {} }), nobody, 28];
    await acts.chooses(own);
    for (let step = 0; step < 8; step++) {
      const act = oneOf(['adds', 'adds', 'adds', 'chooses', 'dates', 'taxes', 'moves'] as const);
      if (act === 'chooses') await acts.chooses(oneOf([other, own, series === 'Counter Sale' ? nobody : own]));
      else if (act === 'dates') await acts.dates(1 + dice(28));
      else if (act === 'taxes') await acts.taxes(dice(2));
      else if (act === 'moves') await acts.moves();
      else await acts.adds();
      check(`${step} ${act}`);
    }
    if (!bill.BDList.length) await acts.adds();
    return save();
  }

  const isOwn = own.AccountID === holder.AccountID && !!dice(2);
  // Set before the order is written, as lists and ways go by the series.
  if (isOwn) series = 'Sales Order';
  const VouID = isOwn ? await orderedByHimself() : await written();
  // The list by which the document was written, if any held. Merging and sorting keep the same
  // objects, so indexOf still finds it afterwards.
  const first = lists().find(holdsOn(day));
  // What goes on with a document has its discount.
  const agreedCash = cash();
  cash = () => agreedCash;
  if (isForEach && !isOwn && buyer.AccountID && !dice(3)) {
    // Two customers turn out to be one, who has the prices of both.
    const both = { MergeFromID: other.AccountID, MergeToID: own.AccountID, ComboType: 'AccountName' };
    expect(await ask('MergeEntries', both)).toMatchObject({ Message: '' });
    done.push('merged');
    buyer = { ...buyer, lists: [...other.lists, ...own.lists].sort(latestFirst) };
  }
  const saved = await open(VouID);
  if (isOwn) {
    bill = saved;
    // Nothing is agreed yet, so the saved rates are held against the lists themselves.
    check('ordered by himself');
    expect(isInclusive()).toBe(!!own.Taxation);
  }

  // What is added later costs what holds then, and what was agreed stays.
  agreed = new Map(saved.BDList.map(({ SNo, Rate }: Data) => [SNo, Rate]));
  const [way, next] = oneOf(Object.entries(ways[series]));
  if (way === 'corrected') {
    bill = saved;
    // Say that A and B are his lists, S is that of the series, and B held. On a new day within B,
    // B and S are asked and A is left out, even if it holds then. On a day outside B all three are
    // asked again.
    await acts.dates(1 + dice(28));
    // It keeps its list as long as that holds.
    if (first && holdsOn(day)(first)) buyer = { ...buyer, lists: lists().slice(lists().indexOf(first)) };
  } else {
    series = next;
    const CopyMode = way === 'copied';
    const { VVDTO: state } = await type(next, 0, {});
    // The blank voucher carries the VouID of the old document to say what is brought in. Below it
    // gets VouID 0 again, so that saving writes a new one.
    const asked = { ...state, ImportMode: true, CopyMode, TDTO: { ...state.TDTO, VouID } };
    const { VVDTO, VMDTO } = await ask('FillVoucherDetails', { VVDTO: asked });
    const TDTO = { ...VMDTO.T, VouID: 0, VoucherTypeID: state.VT.VoucherTypeID, VouDate: dayAt(28) };
    const head = { ...VVDTO, TDTO, BMDTO: VMDTO.BM, BMDDTO: VMDTO.BMD };
    [bill, day] = [{ VVDTO: head, BDList: VMDTO.BDList }, 28];
  }
  if (way === 'returned') {
    // What goes back brings what was paid for it, whatever it costs today.
    const worth = ({ BDList }: Data) => BDList.reduce((sum: number, row: Data) => sum + row.NetAmount, 0);
    expect(worth(bill), done.join(', ')).toBeCloseTo(worth(saved), 1);
    return void (await save());
  }
  await acts.adds();
  check(`${way}, and added later`);
  await save();
});
