/*
 * Walks through 200 randomly picked steps per course, such as billing, cancelling, merging and
 * deleting, and checks after each one that the books still agree. A step may be refused; what must
 * hold regardless is that the queries in `wrong` find no row, that the reports open, and that
 * saving a paper again unchanged leaves the books of goods as they were. Picks go through `roll`,
 * which a course starts from its own number. The courses share one database as well as `roll`,
 * `ours`, `names` and `begun`, so they have to run one after the other.
 */
import { afterAll, expect, test } from 'vitest';
import { idOf } from '../../src/app/core/constants/screens.ts';
import { consumed, produced } from '../../src/app/core/constants/voucher-kinds.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { dayText, later, today, yearOf } from '../basics/time.ts';
import { reportNames } from '../reports/all-reports.ts';
import { neverKept } from '../reports/trade/voucher-log.ts';
import { booksOfGoods } from '../testing/books-of-goods.ts';
import { openBranch } from '../testing/branches.ts';
import { freshNumbers, startDice } from '../testing/chance.ts';
import { adjustWith, type Goods, startClerk } from '../testing/clerk.ts';
import { sum } from './record/sums-of-rows.ts';

/**
 * One clerk and one database serve all courses. What an earlier course wrote is still there in the
 * next, which is why customers and goods are told apart by name.
 */
const clerk = await startClerk();
const { ask, bill, database, dated, goOn, open, save, store, type, stop } = clerk;
afterAll(stop);
const branch = openBranch(clerk);
const market = branch.market();

// The step with free goods writes them in a delivery note, and the billing steps may carry that
// note on into an invoice, so both series get the setting.
for (const series of ['Delivery Note', 'GST Invoice']) {
  const { VoucherTypeID } = store.find('VoucherType', series)!;
  store.put('VoucherSettings', { VoucherTypeID, FreeQtyRequired: true });
}

// Whatever people do with papers and masters, in whatever order, the books stay one.

let roll = startDice(5);
/**
 * Reads `roll` when it is called, not when it is defined, so the dice that a course starts later
 * are the ones in use.
 */
const oneOf = <Item>(list: readonly Item[]): Item => list[roll(list.length)];
/** Something that may not be there yet; the step is left out then. */
const some = (sql: string): number => {
  const rows = database.prepare(sql).all();
  // The course turns this error into a `Message`. The step then counts as not done yet, but the
  // test does not fail.
  if (!rows.length) throw new Error('nothing to do it with');
  // Takes the first column whatever its name, so a query has to select the wanted id first.
  return Number(Object.values(oneOf(rows))[0]);
};

/** The tax on all goods has fallen from 18 % to 5 % some days ago. */
const [dear, cheap] = [18, 5];
/**
 * The query on the tax of another day compares with this same day: a sale dated before it must
 * bear 18, one on it or later 5.
 */
const change = later(today(), -20);
const rates = { Tax1Rate: cheap / 2, Tax2Rate: cheap / 2, IGSTRate: cheap, Tax3Rate: 0 };
// `newProduct` copies product 1 and with it the tax class, so this one change of rate reaches the
// goods of all courses.
store.put('GSTRate', { GSTClassID: store.get('Product', 1)!.GSTClassID, ApplicableFrom: dayText(change), ...rates });
/** Days on both sides of that, and of the end of a year. */
const days = [today(), later(change, -1), `${yearOf(today())}-04-01`, `${yearOf(today())}-03-31`];

/** Each course has customers and goods of its own, or it would go otherwise when it is tried alone. */
let ours = 'Passing';
let names = 0;
/**
 * Customers and goods draw on one counter. Course 2 begins with the customers "Passing 2 1" and
 * "Passing 2 2", and its first goods are "Passing 2 3" and "Passing 2 4".
 */
const nextName = () => `${ours} ${++names}`;
/**
 * The space after `ours` matters: without it, the names of course 2 would also match those of a
 * course 25.
 */
const customers = () => store.list('Account', `${ours} `).map(({ AccountID }): number => AccountID);
const products = () => store.list('Product', `${ours} `).map(({ ProductID }): number => ProductID);

async function newCustomer(): Promise<unknown> {
  const AccountName = nextName();
  // `IsBillwiseOn` brings the account under the check that its ledger equals its open bills;
  // accounts without it are passed over there.
  const AMDTO = { AccountName, PrintName: AccountName, GroupID: 22, AccountType: 'GENERAL', IsBillwiseOn: true };
  const AADTO = { State: 'Tamil Nadu', Country: 'India' };
  return ask('SaveAccountMaster', { AMDTO, ADDTO: {}, AADTO, SaveAll: true });
}

async function newProduct(): Promise<unknown> {
  // What identifies product 1 is left out, so that the copy is stored as goods of its own.
  const { ProductID: _, AliasName: __, Barcode: ___, ...known } = store.get('Product', 1)!;
  const { ProductID } = store.put('Product', { ...known, ProductName: nextName() });
  // One in four rolls gives 0 and leaves the goods without a purchase, which keeps some that no
  // row names for the step that deletes a product. The others start with 20 to 39 pieces, against
  // the 1 to 5 of a usual row.
  return roll(4) ? save('Purchase', 201, { goods: [[ProductID, 20 + roll(20)]] }) : ProductID;
}

const goods = (): Goods[] => [[oneOf(products()), 1 + roll(5)]];
const ofOurs = () => `AccountID IN (${customers().join()})`;
/**
 * `types` goes into the SQL as it is, so the names need their own quotes. Cancelled papers are
 * left out unless `more` asks for something else.
 */
const written = (types: string, more = 'NOT IsCancelled') =>
  some(`SELECT VouID FROM vouchers WHERE VoucherType IN (${types}) AND ${ofOurs()} AND ${more}`);
/** A voucher with our goods. */
const moving = (types: string) =>
  some(`SELECT DISTINCT VouID FROM items JOIN vouchers USING (VouID) JOIN movements USING (VouID)
    WHERE VoucherType IN (${types}) AND items.ProductID IN (${products().join()}) AND NOT IsCancelled`);
const papers = "'Sale', 'Sale Return', 'Sale Challan', 'Receipt', 'Reference Adjustment', 'Journal'";

/** Two of them become one. */
const merge = (ComboType: string, all: readonly number[]) => {
  // Both picks may fall on the same record. Such a merge is asked for all the same, and the books
  // must agree after it too.
  const [MergeFromID, MergeToID] = [oneOf(all), oneOf(all)];
  return ask('MergeEntries', { MergeFromID, MergeToID, ComboType });
};

/**
 * The keys are what `done` remembers. Adding, removing or reordering steps changes what each roll
 * picks, and the usual course must still get every one of them done within its 200 steps.
 */
const steps: Record<string, () => Promise<any>> = {
  'a new customer': newCustomer,
  'new goods': newProduct,
  'an invoice': () => save('GST Invoice', oneOf(customers()), { goods: goods() }),
  'a delivery note': () => save('Delivery Note', oneOf(customers()), { goods: goods() }),
  'goods come back': () => save('Sales Return', oneOf(customers()), { goods: goods() }),
  'a cheque on account': () =>
    save('Receipt', oneOf(customers()), { header: { ContraID: 9, Amount: 100 + roll(900), ChequeNo: '7' } }),
  'a note is billed': async () => bill(await goOn(written("'Sale Challan'"), 'GST Invoice'), 1),
  'a note with free goods': () =>
    save('Delivery Note', oneOf(customers()), { goods: [...goods(), [oneOf(products()), 0, { Free: 1 + roll(3) }]] }),
  'all of a note is billed': async () => {
    const { Message, VVDTO, VMDTO, BDList, number: VouNo } = await goOn(written("'Sale Challan'"), 'GST Invoice');
    if (Message) return { Message };
    // The bill is for whole rupees: rows that come to 118.40 net give an amount of 118.
    const Amount = Math.round(sum(BDList, 'NetAmount'));
    const { VoucherTypeID } = VVDTO.VT;
    // The header comes from the answer to the note. `VouID` 0 makes it a new voucher, and number
    // and series are set after the spread so that they win over those in the header.
    const TDTO = { ...VMDTO.T, VouID: 0, VouNo, VoucherTypeID, Amount };
    return ask('SaveVoucher', { VVDTO: { ...VVDTO, TDTO }, BDList });
  },
  'an invoice is corrected': async () => {
    const { VVDTO, BDList } = await open(written("'Sale'"));
    // Only the first row is kept, with a new quantity; further rows of the invoice drop out with
    // this correction.
    const row = { ...BDList[0], Qty: 1 + roll(5) };
    const { BDDTO } = await ask('CalculateAllValues', { BDJSON: JSON.stringify([row]), VVDTO });
    // The amount in the header has to follow the newly priced row before the voucher is saved.
    VVDTO.TDTO.Amount = Math.round(BDDTO.NetAmount);
    return ask('SaveVoucher', { VVDTO, BDList: [{ ...row, ...BDDTO }] });
  },
  'money on account is adjusted': async () => {
    const party = oneOf(customers());
    const body = await type('Reference Adjustment', party, {});
    const ListOfOutstandingsDTO = await adjustWith(ask)(party, -body.VVDTO.TDTO.Amount, 'Reference Adjustment');
    return ask('SaveVoucher', { ...body, ListOfOutstandingsDTO });
  },
  'a paper gets another date': async () => {
    // Settled bills are opened as `references` but saved as `ListOfOutstandingsDTO`, so they are
    // taken out of the rest and handed back under the other name.
    const { references, ...opened } = await open(written(papers));
    return ask('SaveVoucher', { ...(await dated(opened, dayText(oneOf(days)))), ListOfOutstandingsDTO: references });
  },
  'a cheque settles bills': async () => {
    const [party, Amount] = [oneOf(customers()), 100 + roll(900)];
    const body = await type('Receipt', party, { header: { ContraID: 9, Amount, ChequeNo: '8' } });
    return ask('SaveVoucher', { ...body, ListOfOutstandingsDTO: await adjustWith(ask)(party, -Amount, 'Receipt') });
  },
  'a cheque is corrected': async () => {
    const { references, ...opened } = await open(written("'Receipt'"));
    // The amount changes while the settled bills stay as they were, so the cheque may now be
    // smaller or larger than what it settles. Ledger and open bills must agree in both cases.
    opened.VVDTO.TDTO.Amount = 100 + roll(900);
    return ask('SaveVoucher', { ...opened, ListOfOutstandingsDTO: references });
  },
  'one customer takes over what another owes': async () => {
    const [Debit, Credit] = [100 + roll(100), 0];
    // The second line mirrors the first, so debits equal credits whatever the roll. Both may name
    // the same customer.
    const LedgerList = [
      { SNo: 1, AccountID: oneOf(customers()), Debit, Credit },
      { SNo: 2, AccountID: oneOf(customers()), Debit: Credit, Credit: Debit },
    ];
    return ask('SaveVoucher', { ...(await type('Journal', 0, { header: { Amount: Debit } })), LedgerList });
  },
  'goods are made of others': () => {
    // Made and used goods are picked independently and may be the same product.
    const [made, used] = [oneOf(products()), oneOf(products())];
    const goods: Goods[] = [
      [made, 1 + roll(3), { ListName: produced }],
      [used, 1 + roll(3), { ListName: consumed }],
    ];
    return save('Production', 0, { goods });
  },
  'goods are sent to the market': () =>
    save('Location Outward', 0, { goods: goods(), bill: { LocationTransferID: market } }),
  'what was sent is deleted': () => ask('DeleteVoucher', { VouID: moving("'Location Outward'") }),
  'the branch is billed': () => branch.bill({ goods: goods() }),
  'the branch enters its goods': () => {
    const invoice = some(`SELECT VouID FROM vouchers WHERE AccountID = ${branch.asCustomer} AND NOT IsCancelled`);
    // One row is enough, since the step that bills the branch writes a single row of goods.
    const row = database.prepare('SELECT ProductID, Qty FROM items WHERE VouID = ?').get(invoice)!;
    return branch.enter(invoice, { goods: [[Number(row.ProductID), Number(row.Qty)]] });
  },
  'a cheque is returned': () => ask('ReturnCheque', { VouID: written("'Receipt'"), VouDate: today() }),
  'a paper is cancelled': () => ask('CancelVoucher', { VouID: written(papers) }),
  'a purchase is deleted': () => {
    const purchases = `SELECT VouID FROM items JOIN vouchers USING (VouID) WHERE VoucherType = 'Purchase'`;
    return ask('DeleteVoucher', { VouID: some(`${purchases} AND ProductID IN (${products().join()})`) });
  },
  'a paper is deleted': () => ask('DeleteVoucher', { VouID: written(papers) }),
  'a cancelled invoice is copied': async () => {
    const VouID = written("'Sale'", 'IsCancelled');
    const { VVDTO: state } = await type('GST Invoice', 0, {});
    // `VouID` names the cancelled invoice to copy from, inside the state of a new, empty one.
    const asked = { ...state, ImportMode: true, CopyMode: true, TDTO: { ...state.TDTO, VouID } };
    const copy = await ask('FillVoucherDetails', { VVDTO: asked });
    // The number is that of the new invoice, not of the copied one, as no number may occur twice
    // in a series within a year.
    return copy.Message ? copy : bill({ ...copy, BDList: copy.VMDTO.BDList, number: state.TDTO.VouNo }, 1);
  },
  'customers are merged': () => merge('AccountName', customers()),
  'products are merged': () => merge('Product', products()),
  'a customer gets another name': () => {
    // The new name still begins with `ours`, so the customer stays among those that this course
    // finds.
    const AMDTO = { ...store.get('Account', oneOf(customers())), AccountName: nextName() };
    return ask('SaveAccountMaster', { AMDTO, ADDTO: {}, SaveAll: true });
  },
  'a customer is deleted': () => ask('DeleteAccount', { AMDTO: { AccountID: oneOf(customers()) } }),
  'a product is deleted': () => {
    const unused = `id IN (${products().join()}) AND id NOT IN (SELECT ProductID FROM items)`;
    return ask('DeleteProduct', {
      PMDTO: { ProductID: some(`SELECT id FROM records WHERE kind = 'Product' AND ${unused}`) },
    });
  },
};

/** Saves a paper of our goods again as it is, if that is possible. Answers what the books said of these before, and what they say then. */
async function savedAgain(): Promise<{ paper: unknown; before: Data; after: Data }> {
  // Looks at the goods of this course on all four `days`, so that a shift between dates shows even
  // where the totals of today agree.
  const books = () => booksOfGoods(database, 1, days, products());
  const before = books();
  const VouID = moving("'Sale', 'Sale Return', 'Purchase', 'Production', 'Location Outward'");
  const paper = database.prepare('SELECT VouID, VoucherType, VouDate FROM vouchers WHERE VouID = ?').get(VouID);
  const { references, ...opened } = await open(VouID);
  await ask('SaveVoucher', { ...opened, ListOfOutstandingsDTO: references });
  return { paper, before, after: books() };
}

/**
 * Some steps are not async and throw at once when `some` finds nothing. Being async, this turns
 * such an error into a rejection, which the `catch` of the course can take.
 */
const tried = async (act: () => Promise<any>) => act();

/**
 * EXCEPT compares columns by position, so this order has to match the first columns of `lying`.
 * The comparison runs in both directions to find rows missing on either side.
 */
const shelf = 'CompanyID, ProductID, BatchID, LocationID, WarehouseID';
/** What never holds: rows that one of these finds are wrong. */
const wrong: Record<string, string> = {
  'a ledger differs from its open bills': `
    SELECT id, (SELECT round(sum(Debit - Credit), 2) FROM postings WHERE AccountID = id) AS ledger,
      (SELECT round(sum(Debit - Credit), 2) FROM bills WHERE AccountID = id) AS open
    FROM records WHERE kind = 'Account' AND data ->> '$.IsBillwiseOn' AND coalesce(ledger, 0) <> coalesce(open, 0)`,
  'more is settled of a bill than it is worth': `
    SELECT AccountID, RefVouID, sum((Debit - Credit) * (VouID = RefVouID)) AS worth, sum(Debit - Credit) AS open
    FROM bills GROUP BY 1, 2 HAVING worth * open < -0.001 OR abs(open) > abs(worth) + 0.001`,
  'a bill has no voucher': 'SELECT * FROM bills WHERE RefVouID NOT IN (SELECT VouID FROM vouchers)',
  'the stock differs from its movements': `
    SELECT * FROM (SELECT ${shelf}, round(sum(QtyIn - QtyOut), 4), round(sum(Owned), 4) FROM movements GROUP BY ${shelf}
      EXCEPT SELECT * FROM lying)
    UNION ALL SELECT * FROM (SELECT * FROM lying
      EXCEPT SELECT ${shelf}, round(sum(QtyIn - QtyOut), 4), round(sum(Owned), 4) FROM movements GROUP BY ${shelf})`,
  'a year of an account differs from its postings': `
    WITH posted AS (
      SELECT CompanyID, AccountID, (strftime('%Y', VouDate, '-3 months') + 1) || '-03-31' AS LastDay, round(sum(Debit), 2) AS Debit,
        round(sum(Credit), 2) AS Credit
      FROM postings GROUP BY 1, 2, 3
    ), kept AS (SELECT * FROM account_years WHERE Debit OR Credit)
    SELECT * FROM (SELECT * FROM posted EXCEPT SELECT * FROM kept)
    UNION ALL SELECT * FROM (SELECT * FROM kept EXCEPT SELECT * FROM posted)`,
  'a bill bears the tax of another day': `
    SELECT VouID, VouDate, GSTRate FROM items JOIN vouchers USING (VouID)
    WHERE VoucherType = 'Sale' AND ProductID IN (SELECT id FROM records WHERE kind = 'Product' AND name LIKE 'Passing %')
      AND NOT IsCancelled AND GSTRate <> iif(VouDate < '${change}', ${dear}, ${cheap})`,
  'a voucher counts on two days': `
    SELECT VouID FROM vouchers JOIN postings USING (VouID)
    WHERE vouchers.VouDate <> postings.VouDate AND VoucherType <> 'Opening Balance'
    UNION SELECT VouID FROM vouchers JOIN movements USING (VouID)
    WHERE vouchers.VouDate <> movements.VouDate AND VoucherType <> 'Opening Stock' AND SentVouID IS NULL`,
  'a number is given twice in a year': `
    SELECT VoucherTypeID, FullNo FROM vouchers
    GROUP BY VoucherTypeID, CompanyID, FullNo, strftime('%Y', VouDate, '-3 months') HAVING count(*) > 1`,
  'debits and credits differ': 'SELECT VouID FROM postings GROUP BY VouID HAVING abs(sum(Debit - Credit)) > 0.001',
};

const opened = reportNames.filter((name) => !Object.hasOwn(neverKept, name));
/** What a report begins with. It hangs on no voucher, so that of four reports at a step only the first asks for it anew. */
const begun = new Map<string, Data>();
/** Opens some of the reports, others at each step. */
async function refusedReports(step: number, count: number): Promise<string[]> {
  const refused: string[] = [];
  for (let index = 0; index < count; index++) {
    // Goes round the list: with four at a step, step 0 opens the reports 0 to 3 and step 1 those
    // from 4 to 7, beginning again at the end.
    const name = opened[(step * count + index) % opened.length];
    if (!index || !begun.has(name))
      begun.set(name, (await ask('LoadReportComboValues', { ScreenID: idOf(name), RptDTO: {} })).RDTO);
    // The ledger is the one report here that is asked for with an account.
    const AccountIDs = name === 'Ledger' ? '101' : '';
    const { Message } = await ask('report', { ScreenID: idOf(name), RptDTO: { ...begun.get(name), AccountIDs } });
    if (Message) refused.push(`${name}: ${Message}`);
  }
  return refused;
}

/**
 * This course runs every time and bears the stricter demands: four reports at each step instead of
 * one, and every step done at least once.
 */
const usual = 2;

test.each([usual, ...freshNumbers])(
  'whatever happens to papers and masters, the books stay one (%d)',
  async (number) => {
    // Dice and names start anew before anything is picked or named, so that a course depends as
    // little as possible on those before it.
    roll = startDice(number);
    [ours, names] = [`Passing ${number}`, 0];
    // One after the other, as each takes the next name and may roll the dice.
    for (const first of [newCustomer, newCustomer, newProduct, newProduct]) await first();
    const done = new Set<string>();
    for (let step = 0; step < 200; step++) {
      // Now and then it is the turn of those that could not be done yet.
      const rare = step % 4 ? [] : Object.entries(steps).filter(([name]) => !done.has(name));
      // At every fourth step the choice is among those not done yet; once all are done, it is
      // among all of them again.
      const [name, act] = oneOf(rare.length ? rare : Object.entries(steps));
      const reply = await tried(act).catch((failure: Error) => ({ Message: failure.message }));
      // A plain text counts as success only if it says "Successfully"; otherwise it is the reason
      // itself. Other replies give their `Message`, and a reply without one, such as a bare id,
      // counts as done.
      const reason = typeof reply === 'string' && !/Successfully/.test(reply) ? reply : (reply?.Message ?? '');
      // Being refused for a reason is a normal outcome here; only this wording fails the course.
      expect(reason, `${step} ${name}`).not.toMatch(/could not do this/);
      if (!reason) done.add(name);
      // These run after refused steps as well, so a refusal must not leave half of its work
      // behind.
      for (const [what, sql] of Object.entries(wrong))
        expect(database.prepare(sql).all(), `${step} ${name}: ${what}`).toEqual([]);
      // Many courses open each report often enough.
      expect(await refusedReports(step, number === usual ? 4 : 1), `${step} ${name}`).toEqual([]);
      // There may be no paper to save again, or opening it may fail; the comparison is then left
      // out for this step.
      const again = await savedAgain().catch(() => undefined);
      if (again)
        expect(again.after, `${step} ${name}: ${JSON.stringify(again.paper)} saved again`).toEqual(again.before);
      // Merging and deleting use up customers and goods. Topping them up below three keeps
      // something to pick from at the next step.
      if (customers().length < 3) await newCustomer();
      if (products().length < 3) await newProduct();
    }
    // Few numbers bring all of them, but one does.
    if (number === usual) expect([...done].sort()).toEqual(Object.keys(steps).sort());
    // Forgets the beginnings kept from earlier steps, so that the last round asks for each report
    // afresh on the final books.
    begun.clear();
    // With step 0 and the full length as count, each report is opened exactly once.
    expect(await refusedReports(0, opened.length)).toEqual([]);
  },
);
