/*
 * Plays a trader's business from the first of April of a chosen year up to today, and saves it as
 * vouchers. Goods pass from trade, which keeps count of the shelves, to saveGoods, which prices
 * the rows, and on to save, which sends the voucher and then sets its time of entry back.
 * Receipts, payments and contra entries go to save directly. The dice, the count of written
 * vouchers and the shelves are shared by all steps, so moving or adding one call changes what
 * follows it. Opening money and full shelves come first, returns last, since these look up bills
 * already saved.
 */
import type { DatabaseSync } from 'node:sqlite';
import { isInBatches } from '../../src/app/core/constants/vocabulary.ts';
import { kindOf } from '../../src/app/core/constants/voucher-kinds.ts';
import { roundedBefore } from '../../src/app/core/left-to-pay.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { roundTo } from '../../src/app/kit/numbers.ts';
import type { Store } from '../basics/store.ts';
import { today, yearOf } from '../basics/time.ts';
import { accountGroups } from '../masters/business/groups.ts';
import { defaultLedgers } from '../masters/business/settings.ts';
import { price } from '../vouchers/prices/price-of-a-row.ts';
import { sum } from '../vouchers/record/sums-of-rows.ts';
import type { Ask } from './owner.ts';

/** The same sequence of chances at every start. */
function dice(seed: number): (sides: number) => number {
  // Each call replaces the seed kept in the closure. The product stays below 2 ** 53, so the
  // arithmetic is exact and gives the same numbers on every machine; a larger multiplier could
  // lose digits.
  return (sides) => {
    seed = (seed * 1664525 + 1013904223) % 2 ** 32;
    // The quotient is below 1, so the result runs from 0 to sides - 1. Seed 7 first becomes
    // 1025555898, about 0.239 of the range, which gives 0 for four sides and 4 for eighteen.
    return Math.floor((seed / 2 ** 32) * sides);
  };
}

/** Trade up to today, at least some months of it: stock comes in, is sold, and is paid for. */
export function seedVouchers(database: DatabaseSync, store: Store, ask: Ask): void {
  const roll = dice(7);
  // Midnight in UTC at both ends makes the difference a whole number of days, untouched by summer
  // time.
  const now = Date.parse(`${today()}T00:00:00Z`);
  // Looking 120 days back avoids a nearly empty book early in a year. With a year that turns on
  // the first of April, a start in May reaches back to January and so trades from the April
  // before.
  const year = yearOf(new Date(now - 120 * 86_400_000).toISOString());
  const products = store.list('Product');
  const parties = (group: number) => store.list('Account').filter((account) => account.GroupID === group);
  const [customers, vendors] = [parties(accountGroups.customers), parties(accountGroups.vendors)];
  const types = new Map(store.list('VoucherType').map((type) => [type.VoucherName, type]));
  const start = Date.parse(`${year}-04-01T00:00:00Z`);
  const days = (now - start) / 86_400_000;
  // The index is held between the first day and today, so no voucher is dated before the start or
  // in the future.
  const dayAt = (index: number) =>
    new Date(start + Math.max(0, Math.min(index, days)) * 86_400_000).toISOString().slice(0, 10);
  let written = 0;

  /** Saves a voucher that was written on an earlier day. */
  const save = (
    name: string,
    day: string,
    party: Data | undefined,
    header: Data,
    lists: Data = {},
    bill: Data = {},
  ): void => {
    const VT = types.get(name)!;
    // A contra entry has no party. It then goes in with AccountID 0 and without days of credit.
    const { AccountID = 0, Detail = {} } = party ?? {};
    const TDTO = { VoucherTypeID: VT.VoucherTypeID, VouDate: `${day}T00:00:00`, SalesPersonUserID: 2, AccountID };
    const VVDTO = {
      VT,
      TDTO: { ...TDTO, CurrencyID: 1, ForexRate: 1, ...header },
      AMDto: { AccountID },
      BMDTO: { BillType: 'CREDIT', ...bill },
      BMDDTO: { DueDays: Detail.CreditDays },
      ExpensesCombo: [],
    };
    const { VouID } = ask('SaveVoucher', { VVDTO, ...lists }).Transaction;
    // The count is raised in the hour and read again in the minutes, so the first voucher gets
    // 11:11. Hours stay within 10 to 18 and minutes within 10 to 59, which keeps both at two
    // digits.
    const LogTime = `${day}T${10 + (++written % 9)}:${10 + (written % 50)}:00`;
    // The VouID is known only after the save. The voucher and its logged actions get the same
    // time, so that they agree.
    database.prepare('UPDATE vouchers SET LogTime = ? WHERE VouID = ?').run(LogTime, VouID);
    database.prepare('UPDATE actions SET At = ? WHERE VouID = ?').run(LogTime, VouID);
  };

  /** What goods that go back have brought too much or too little so far, as their bill was rounded. */
  const roundedOff = (name: string, { AccountID }: Data, BDList: readonly Data[]): number => {
    const VVDTO = { VT: types.get(name), TDTO: { AccountID, CurrencyID: 1, ForexRate: 1 }, AMDto: { AccountID } };
    const priced = ask('ReCalculateAllDetails', { VVDTO, BDListJSON: JSON.stringify(BDList) });
    return roundedBefore(priced.VVDTO.Deposits, BDList);
  };

  /** Saves a voucher with goods, whose rows are priced as the screen has them priced. */
  const saveGoods = (name: string, day: string, party: Data, rows: Data[]): void => {
    // The name must be spelled as in the states of the master data, or a local party would be
    // priced as one from outside.
    const interstate = party.Addresses[0].State !== 'Tamil Nadu';
    const terms = { interstate, inclusive: false, cashDiscount: 0, specialDiscount: 0, taxed: true };
    const BDList = rows.map((row, index): Data => {
      // Rows not yet saved get the numbers -1, -2 and so on, by which the batch list below points
      // to its row. On a return they also replace the SNo copied from the old bill.
      const line = { ...row, SNo: index + 1, BillingID: -1 - index, GrossWeight: row.Qty, NetWeight: row.Qty };
      return { ...line, ...price(line, terms) };
    });
    // The first purchase describes the batch from its row; later vouchers find it in the store and
    // send the stored record. The search goes by name alone, which relies on a single product
    // being kept in batches.
    const BatchInwardJSON = BDList.filter(isInBatches).map((row) => {
      const { BillingID, ProductID, Qty, Rate: PurchaseRate, CostRate, SalesRate, MRP } = row;
      const BatchName = '2026-A';
      const known = store.find('Batch', BatchName) ?? { BatchName, ProductID, PurchaseRate, CostRate, SalesRate, MRP };
      return { BillingID, Qty, ...known };
    });
    // A purchase bears the number of the supplier's own bill.
    const DocNo = name === 'Purchase' ? `${year}/${640 + written * 17}` : '';
    // A return also leaves out what the rounding of its bill had added, as roundedOff finds it.
    const total = sum(BDList, 'NetAmount') - (name.endsWith('Return') ? roundedOff(name, party, BDList) : 0);
    const Amount = Math.round(total);
    // Round holds the step to the whole amount: a total of 1234.56 is saved as 1235 with 0.44.
    // Rounding to two places removes the residue of the subtraction.
    save(name, day, party, { Amount, DocNo }, { BDList, BatchInwardJSON }, { Round: roundTo(Amount - total, 2) });
  };

  const row = (product: Data, Qty: number, inward: boolean): Data => {
    const { ProductID, ProductName, AliasName, UnitID, HSNCode, GSTRate, CostRate, SalesRate, MRP, ProductType } =
      product;
    // Two of the four discounts are 0, so about half of the outward rows have none. Inward rows do
    // not roll at all, so a purchase leaves the sequence of chances where it was.
    return {
      ProductID,
      ProductName,
      ProductCode: AliasName,
      ProductType,
      UnitID,
      Unit: 1,
      HSNCode,
      GSTRate,
      CostRate,
      SalesRate,
      MRP,
      Qty,
      Rate: inward ? product.PurchaseRate : SalesRate,
      DiscountRate: inward ? 0 : [0, 0, 5, 8][roll(4)],
    };
  };

  const full = ({ PurchaseRate }: Data) => (PurchaseRate > 1000 ? 70 : 240);
  // The keys are the product objects themselves. Only objects out of products find their count; a
  // copy read again from the store would not.
  const shelf = new Map(products.map((product) => [product, 0]));

  const trade = (name: string, day: string, party: Data, inward: boolean, goods: [Data, number][]): void => {
    // Behaviour gives the direction: with 1, a quantity of 5 turns 240 into 235, with -1 into 245.
    // Kinds without stock leave the shelves as they are.
    const { stock, behaviour } = kindOf(types.get(name))!;
    for (const [product, quantity] of goods) if (stock) shelf.set(product, shelf.get(product)! - behaviour * quantity);
    saveGoods(
      name,
      day,
      party,
      goods.map(([product, quantity]) => row(product, quantity, inward)),
    );
  };
  // The product is rolled anew for each row, so the same one may come twice in a voucher.
  const some = (count: number, quantity: () => number): [Data, number][] =>
    Array.from({ length: count }, (_, n) => [products[(roll(products.length) + n * 7) % products.length], quantity()]);

  save('Receipt', dayAt(0), store.get('Account', 11), { ContraID: 9, Amount: 9_000_000 });
  // Every shelf is filled first, so that nothing is sold that was never bought.
  vendors.slice(0, 4).forEach((vendor, index) => {
    // Every fourth product goes to the same vendor, so four vendors together cover each product
    // exactly once.
    const share = products.filter((_, at) => at % 4 === index);
    trade(
      'Purchase',
      dayAt(index),
      vendor,
      true,
      share.map((product) => [product, full(product)]),
    );
  });

  // The day is always odd, so the remainders tested below must be odd as well; an even one would
  // never come up with these even divisors.
  for (let day = 5; day <= days; day += 2) {
    trade(
      'GST Invoice',
      dayAt(day),
      customers[roll(customers.length)],
      false,
      some(2 + roll(4), () => 2 + roll(12)),
    );
    if (day % 20 === 5) {
      // Shelves are compared by the part that is left, not by pieces: 35 of 70 comes before 180 of
      // 240. The purchase then fills these four up again.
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
    // The declaration of pay at the end is hoisted and can be used here, unlike takeBack, which
    // exists only after its own line.
    if (day % 6 === 1) pay(dayAt(day), customers[roll(customers.length)], 'Receipt');
    if (day % 30 === 15) pay(dayAt(day), vendors[roll(4)], 'Payment');
    if (day % 30 === 29) {
      save('Payment', dayAt(day), store.get('Account', 12), { ContraID: 9, Amount: 78_600 });
      const Amount = 10_000;
      // Both sides bear the same amount, which moves 10,000 from cash to bank account 9.
      const LedgerList = [
        { SNo: 1, DrCr: 'Dr', AccountID: 9, Debit: Amount, Credit: 0 },
        { SNo: 2, DrCr: 'Cr', AccountID: defaultLedgers(store).Cash, Debit: 0, Credit: Amount },
      ];
      save('Contra', dayAt(day), undefined, { Amount }, { LedgerList });
    }
  }
  /** Some goods of the last bill go back, at the rate at which they came. */
  const takeBack = (name: string, day: string, lines: number): void => {
    const sale = name === 'Sales Return';
    // The newest bill is the one with the highest VouID before the day; a bill of that same day
    // does not count.
    const bill = database
      .prepare('SELECT VouID, AccountID FROM vouchers WHERE VoucherType = ? AND VouDate < ? ORDER BY VouID DESC')
      .get(sale ? 'Sale' : 'Purchase', day);
    if (!bill) return;
    const sold = database.prepare('SELECT data FROM items WHERE VouID = ? ORDER BY SNo').all(bill.VouID);
    const rows = sold.slice(0, lines).map(({ data }) => {
      // The old BillingID becomes the reference to the row sold. DiscountAmount is dropped because
      // it belonged to the whole quantity, and at most 2 pieces go back.
      const { BillingID, DiscountAmount: _, ...row }: Data = JSON.parse(String(data));
      return { ...row, RefBillingID: BillingID, Qty: Math.min(2, row.Qty) };
    });
    saveGoods(name, day, store.get('Account', bill.AccountID)!, rows);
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

  /** Settles the oldest open bills of a party. */
  function pay(day: string, party: Data, name: 'Receipt' | 'Payment'): void {
    // What remains of a bill is the sum over its rows. Remainders up to 0.005 count as settled,
    // and the two oldest bills are taken.
    const open = database
      .prepare(
        `SELECT RefVouID, RefNo, sum(Debit - Credit) AS balance FROM bills WHERE AccountID = ?
         GROUP BY RefVouID HAVING abs(balance) > 0.005 ORDER BY min(VouDate) LIMIT 2`,
      )
      .all(party.AccountID) as Data[];
    // The sign is turned to cancel the balance: an open debit of 500 is settled with -500.
    const ListOfOutstandingsDTO = open.map(({ RefVouID, RefNo, balance }) => ({
      RefType: 'AR',
      LedgerSNo: '1',
      RefID: RefVouID,
      RefVouID,
      RefNo,
      RefName: RefNo,
      Amount: -balance,
    }));
    const Amount = Math.abs(sum(ListOfOutstandingsDTO, 'Amount'));
    // Payments leave from bank account 9. Receipts reach it in two rolls out of three and
    // otherwise go to cash; with nothing open, no roll is made and nothing is saved.
    const ContraID = name === 'Payment' || (Amount && roll(3)) ? 9 : defaultLedgers(store).Cash;
    if (Amount) save(name, day, party, { ContraID, Amount }, { ListOfOutstandingsDTO });
  }
}
