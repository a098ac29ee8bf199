import type { DatabaseSync } from 'node:sqlite';
import type { Data } from '../../src/app/kit/data.ts';
import { roundTo } from '../../src/app/kit/numbers.ts';
import { locationCompanyOf } from '../company.ts';
import { defaultLedgers } from '../settings.ts';
import type { Store } from '../store.ts';
import { today, yearOf } from '../time.ts';
import { numberingOf } from '../vouchers/numbers.ts';
import { post, type Voucher } from '../vouchers/posting.ts';
import { price, sum } from '../vouchers/pricing.ts';
import { kindOf } from '../../src/app/core/constants/voucher-kinds.ts';

/** The same sequence of chances at every start. */
function dice(seed: number): (sides: number) => number {
  return (sides) => {
    seed = (seed * 1664525 + 1013904223) % 2 ** 32;
    return Math.floor((seed / 2 ** 32) * sides);
  };
}

/** Trade up to today, at least some months of it: stock comes in, is sold, and is paid for. */
export function seedVouchers(database: DatabaseSync, store: Store): void {
  const roll = dice(7);
  const now = Date.parse(`${today()}T00:00:00Z`);
  const year = yearOf(new Date(now - 120 * 86_400_000).toISOString());
  const products = store.list('Product');
  const parties = (group: number) => store.list('Account').filter((account) => account.GroupID === group);
  const tracked = products.filter((product) => product.ProductType !== 'GENERAL');
  const batches = new Map(
    tracked.map(({ ProductID, SalesRate, MRP, CostRate }) => [
      ProductID,
      store.put('Batch', { BatchName: '2026-A', ProductID, SalesRate, MRP, CostRate, PurchaseRate: CostRate }).BatchID,
    ]),
  );
  const [customers, vendors] = [parties(22), parties(25)];
  const defaults = defaultLedgers(store);
  const types = new Map(store.list('VoucherType').map((type) => [type.VoucherName, type]));
  const numbers = new Map<string, number>();
  const place = locationCompanyOf(store, { CompanyID: 1, LocationID: 1 });
  const start = Date.parse(`${year}-04-01T00:00:00Z`);
  const days = (now - start) / 86_400_000;
  const dayAt = (index: number) =>
    new Date(start + Math.max(0, Math.min(index, days)) * 86_400_000).toISOString().slice(0, 10);
  let billing = 0;

  const voucher = (name: string, day: string, party: Data | undefined, more: Partial<Voucher>): Voucher => {
    const type = types.get(name)!;
    const FinYear = yearOf(day);
    const series = `${type.VoucherTypeID} ${FinYear}`;
    const VouNo = (numbers.get(series) ?? 0) + 1;
    numbers.set(series, VouNo);
    const number = numberingOf(store, type.VoucherTypeID, place, day).whole(VouNo);
    const { VoucherTypeID } = type;
    // A purchase bears the number of the supplier's own bill.
    const DocNo = name === 'Purchase' ? `${year}/${640 + VouNo * 17}` : '';
    const TDTO = { VouNo, QueryVouNo: number.FullNo, DocNo, VoucherTypeID, CurrencyID: 1, ForexRate: 1 };
    const result: Voucher = {
      VoucherTypeID,
      kind: kindOf(type)!,
      CompanyID: 1,
      LocationID: 1,
      FinYear,
      VouDate: day,
      LogTime: `${day}T${10 + (VouNo % 9)}:${10 + (VouNo % 50)}:00`,
      ...number,
      AccountID: party?.AccountID ?? 0,
      ContraID: 0,
      SalesPersonUserID: 2,
      Amount: 0,
      billwise: !!party?.IsBillwiseOn,
      DueDate: day,
      records: { TDTO: {}, BMDTO: {}, BMDDTO: {} },
      items: [],
      entries: [],
      payments: [],
      expenses: [],
      references: [],
      splits: [],
      defaults,
      ...more,
    };
    const { Amount, AccountID, ContraID } = result;
    result.records = {
      TDTO: { ...TDTO, VouDate: `${day}T00:00:00`, Amount, AccountID, ContraID, SalesPersonUserID: 2 },
      BMDTO: {
        BillType: 'CREDIT',
        Round: result.items.length ? roundTo(Amount - sum(result.items, 'NetAmount'), 2) : 0,
      },
      BMDDTO: {},
      ExpensesCombo: [],
      BMPList: [],
      WIList: [],
      BIList: [],
      OutstandingList: result.references,
      LedgerList: result.entries,
    };
    return result;
  };

  const row = (product: Data, Qty: number, inward: boolean, interstate: boolean): Data => {
    const { ProductID, ProductName, AliasName, UnitID, HSNCode, GSTRate, CostRate, SalesRate, MRP } = product;
    const line = {
      SNo: 0,
      BillingID: ++billing,
      ProductID,
      ProductName,
      ProductCode: AliasName,
      UnitID,
      Unit: 1,
      HSNCode,
      GSTRate,
      CostRate,
      SalesRate,
      MRP,
      Qty,
      GrossWeight: Qty,
      NetWeight: Qty,
      BatchID: batches.get(ProductID) ?? 0,
      Rate: inward ? product.PurchaseRate : SalesRate,
      DiscountRate: inward ? 0 : [0, 0, 5, 8][roll(4)],
    };
    const terms = { interstate, inclusive: false, cashDiscount: 0, specialDiscount: 0, taxed: true };
    return { ...line, ...price(line, terms) };
  };

  const full = ({ PurchaseRate }: Data) => (PurchaseRate > 1000 ? 70 : 240);
  const shelf = new Map(products.map((product) => [product, 0]));

  const trade = (name: string, day: string, party: Data, inward: boolean, goods: [Data, number][]) => {
    const { stock, behaviour } = kindOf(types.get(name))!;
    for (const [product, quantity] of goods) if (stock) shelf.set(product, shelf.get(product)! - behaviour * quantity);
    const interstate = party.Addresses[0].State !== 'Tamil Nadu';
    const items = goods.map(([product, quantity], index) => ({
      ...row(product, quantity, inward, interstate),
      SNo: index + 1,
    }));
    return post(database, voucher(name, day, party, { items, Amount: Math.round(sum(items, 'NetAmount')) }));
  };
  const some = (count: number, quantity: () => number): [Data, number][] =>
    Array.from({ length: count }, (_, n) => [products[(roll(products.length) + n * 7) % products.length], quantity()]);

  const capital = 9_000_000;
  post(database, voucher('Receipt', dayAt(0), store.get('Account', 11), { ContraID: 9, Amount: capital }));
  // Every shelf is filled first, so that nothing is sold that was never bought.
  vendors.slice(0, 4).forEach((vendor, index) => {
    const share = products.filter((_, at) => at % 4 === index);
    trade(
      'Purchase',
      dayAt(index),
      vendor,
      true,
      share.map((product) => [product, full(product)]),
    );
  });

  for (let day = 5; day <= days; day += 2) {
    trade(
      'GST Invoice',
      dayAt(day),
      customers[roll(customers.length)],
      false,
      some(2 + roll(4), () => 2 + roll(12)),
    );
    if (day % 20 === 5) {
      const emptiest = [...shelf]
        .sort(([one, left], [other, more]) => left / full(one) - more / full(other))
        .slice(0, 4);
      trade(
        'Purchase',
        dayAt(day),
        vendors[roll(4)],
        true,
        emptiest.map(([product, left]) => [product, full(product) - left]),
      );
    }
    if (day % 6 === 1) pay(dayAt(day), customers[roll(customers.length)], 'Receipt');
    if (day % 30 === 15) pay(dayAt(day), vendors[roll(4)], 'Payment');
    if (day % 30 === 29) {
      const salaries = store.get('Account', 12);
      post(database, voucher('Payment', dayAt(day), salaries, { ContraID: 9, Amount: 78_600 }));
      const Amount = 10_000;
      const entries = [
        {
          SNo: 1,
          DrCr: 'Dr',
          AccountID: 9,
          AccountName: store.get('Account', 9)!.AccountName,
          Debit: Amount,
          Credit: 0,
        },
        { SNo: 2, DrCr: 'Cr', AccountID: defaults.Cash, AccountName: 'Cash', Debit: 0, Credit: Amount },
      ];
      post(database, voucher('Contra', dayAt(day), undefined, { Amount, entries }));
    }
  }
  /** Some goods of the last bill go back, at the rate at which they came. */
  const takeBack = (name: string, day: string, lines: number) => {
    const sale = name === 'Sales Return';
    const bill = database
      .prepare('SELECT VouID, AccountID FROM vouchers WHERE VoucherType = ? AND VouDate < ? ORDER BY VouID DESC')
      .get(sale ? 'Sale' : 'Purchase', day);
    if (!bill) return;
    const party = store.get('Account', bill.AccountID)!;
    const interstate = party.Addresses[0].State !== 'Tamil Nadu';
    const terms = { interstate, inclusive: false, cashDiscount: 0, specialDiscount: 0, taxed: true };
    const sold = database.prepare('SELECT data FROM items WHERE VouID = ? ORDER BY SNo').all(bill.VouID);
    const items = sold.slice(0, lines).map(({ data }) => {
      const { BillingID, DiscountAmount: _, ...row }: Data = JSON.parse(String(data));
      const Qty = Math.min(2, row.Qty);
      const weights = { GrossWeight: Qty, NetWeight: Qty };
      const line: Data = { ...row, ...weights, BillingID: ++billing, RefBillingID: BillingID, Qty };
      return { ...line, ...price(line, terms) };
    });
    post(database, voucher(name, day, party, { items, Amount: Math.round(sum(items, 'NetAmount')) }));
  };

  // What else a business writes, by days before today.
  const documents: [name: string, ago: number, party: Data, atCost: boolean, lines: number][] = [
    ['Sales Order', 3, customers[0], false, 3],
    ['Sales Order', 1, customers[3], false, 2],
    ['Purchase Order', 2, vendors[0], true, 4],
    ['Quotation', 8, customers[5], false, 4],
    ['Quotation', 4, customers[9], false, 2],
    ['Proforma Invoice', 6, customers[7], false, 2],
    ['Delivery Note', 2, customers[2], false, 3],
  ];
  for (const [name, ago, party, atCost, lines] of documents)
    trade(
      name,
      dayAt(days - ago),
      party,
      atCost,
      some(lines, () => 2 + roll(8)),
    );
  takeBack('Sales Return', dayAt(days - 45), 1);
  takeBack('Purchase Return', dayAt(days - 20), 1);
  takeBack('Sales Return', dayAt(days - 10), 2);
  database.prepare("UPDATE numbers SET value = ? WHERE name = 'BillingID'").run(billing);
  database.exec(`INSERT INTO actions (VouID, At, Action, Person, Remarks, UserID)
    SELECT VouID, LogTime, 'Saved', 'Arun Selvam', '', 2 FROM vouchers`);

  /** Settles the oldest open bills of a party. */
  function pay(day: string, party: Data, name: 'Receipt' | 'Payment'): void {
    const open = database
      .prepare(
        `SELECT RefVouID, RefNo, sum(Debit - Credit) AS balance FROM bills WHERE AccountID = ?
         GROUP BY RefVouID HAVING abs(balance) > 0.005 ORDER BY min(VouDate) LIMIT 2`,
      )
      .all(party.AccountID) as Data[];
    const references = open.map(({ RefVouID, RefNo, balance }) => ({
      RefType: 'AR',
      LedgerSNo: '1',
      RefID: RefVouID,
      RefVouID,
      RefNo,
      RefName: RefNo,
      Amount: -balance,
    }));
    const Amount = Math.abs(sum(references, 'Amount'));
    if (Amount)
      post(
        database,
        voucher(name, day, party, { ContraID: name === 'Payment' || roll(3) ? 9 : defaults.Cash, Amount, references }),
      );
  }
}
