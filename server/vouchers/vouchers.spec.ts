/*
 * Sends vouchers through a clerk, from typing to deletion, and compares what the database and the
 * reports then say with what was typed. One clerk and one database serve all tests, so whatever a
 * test stores is still there for those after it. For this reason expectations are mostly
 * differences to a state read beforehand. The tests that change the numbering or the defaults of
 * the GST Invoice series take that back when they finish. Most tests let `type` or `save` fill in
 * a voucher, then call operations with `ask` and look at the tables with `one` or `database`.
 */
import { afterAll, describe, expect, onTestFinished, test } from 'vitest';
import { idOf, type Screen } from '../../src/app/core/constants/screens.ts';
import { voucherKinds } from '../../src/app/core/constants/voucher-kinds.ts';
import { VVDTO } from '../../src/app/core/records/voucher-state.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { later, today } from '../basics/time.ts';
import { seriesAtID } from '../masters/business/settings.ts';
import { freshNumbers, startDice } from '../testing/chance.ts';
import { type Goods, startClerk, type Typed } from '../testing/clerk.ts';

/**
 * Awaited at the top of the module and not in a hook, because the `describe` below already stores
 * accounts while the tests are being collected, before any hook runs.
 */
const { ask, database, one, open, openBills, owed, save, stock, store, type, stop } = await startClerk();
afterAll(stop);

describe('whatever is saved, edited, cancelled and deleted', () => {
  // Who has bought nothing here brings back whatever he likes: no bill says how many there are.
  const stranger = (AccountName: string, like: number): number =>
    store.put('Account', { ...store.get('Account', like), AccountID: 0, AccountName }).AccountID;
  // Both are copies of known accounts, stored with AccountID 0; the number that counts is the one
  // `put` returns. Without them, returns by 102 and 201 would have to fit the bills of these
  // parties.
  const [returner, returnedTo] = [stranger('Brings back', 102), stranger('Takes back', 201)];
  const parties = [102, 201, returner, returnedTo];
  // The signs by which one voucher changes the pieces in stock and the debt of its party. A GST
  // Invoice for 3 pieces and 236.00 means 3 pieces fewer and 236.00 more owed by 102; a Receipt of
  // 100.00 then leaves the stock alone and brings the debt to 136.00. A Purchase makes the debt
  // negative, as the business owes the supplier.
  const effects: Record<string, { stock: 1 | -1 | 0; owed: 1 | -1 | 0; party: number }> = {
    'GST Invoice': { stock: -1, owed: 1, party: 102 },
    'Sales Return': { stock: 1, owed: -1, party: returner },
    Purchase: { stock: 1, owed: -1, party: 201 },
    'Purchase Return': { stock: -1, owed: 1, party: returnedTo },
    'Delivery Note': { stock: -1, owed: 0, party: 102 },
    'Sales Order': { stock: 0, owed: 0, party: 102 },
    Receipt: { stock: 0, owed: -1, party: 102 },
    Payment: { stock: 0, owed: 1, party: 201 },
  };
  const products = [1, 2, 3];

  // Three fixed seeds give the same sequences in each run, the fresh ones add others. The seed
  // stands in the title, so that a failing sequence can be found again.
  test.each([1, 2, 3, ...freshNumbers])('books balance, stock and debts are as entered (%i)', async (seed) => {
    const roll = startDice(seed);
    // Nothing is cleared between two seeds, so each run is measured against the stock and debts
    // that it found.
    const before = { stock: products.map(stock), owed: parties.map(owed) };
    // The test's own account of the vouchers that count, by VouID. Amounts are not kept here but
    // read from `vouchers`, since prices and taxes are worked out by the program.
    const alive = new Map<number, { series: string; product: number; quantity: number }>();
    const amountOf = (id: number) => one(`SELECT Amount FROM vouchers WHERE VouID = ${id}`);

    for (let step = 0; step < 25; step++) {
      const ids = [...alive.keys()];
      const id = ids[roll(ids.length || 1)];
      // With no voucher alive `id` is undefined, and 5 leads to the last branch, which saves one.
      // Otherwise 0 deletes, 1 cancels, 2 edits, and 3 to 5 save another, so that the vouchers
      // tend to grow in number.
      const action = id ? roll(6) : 5;
      const [product, quantity] = [products[roll(3)], 1 + roll(20)];
      if (action === 0) {
        expect(await ask('DeleteVoucher', { VouID: id })).toBe('Voucher Deleted Successfully.');
        alive.delete(id);
      } else if (action === 1) {
        expect(await ask('CancelVoucher', { VouID: id })).toBe('');
        // A cancelled voucher must count as little as a deleted one, so it leaves the list too and
        // is not picked again.
        alive.delete(id);
      } else if (action === 2 && !/Receipt|Payment/.test(alive.get(id)!.series)) {
        const { VVDTO: state, BDList } = await open(id);
        // A second voucher of the same series and party is typed but not saved. It lends its
        // finished row, with price and taxes for the new product and quantity, to the voucher that
        // is edited.
        const fresh = await type(alive.get(id)!.series, state.TDTO.AccountID, { goods: [[product, quantity]] });
        const { BillingID, OldBillingID } = BDList[0];
        // The head was opened with the old total. It has to follow the row, or the debt would no
        // longer fit the goods.
        state.TDTO.Amount = fresh.VVDTO.TDTO.Amount;
        // The new content keeps the identity of the stored row, so that it is sent as that row and
        // not as a further one.
        const row = { ...fresh.BDList[0], BillingID, OldBillingID };
        expect((await ask('SaveVoucher', { VVDTO: state, BDList: [row] })).Message).toBe('');
        // If 4 pieces of product 1 become 7 of product 2 on an invoice, the check below expects
        // the 4 back in stock and the 7 gone.
        alive.set(id, { ...alive.get(id)!, product, quantity });
      } else {
        const series = Object.keys(effects)[roll(8)];
        const money = series === 'Receipt' || series === 'Payment';
        const typed = money
          ? { header: { ContraID: 9, Amount: 100 + roll(9000) } }
          : { goods: [[product, quantity]] as Goods[] };
        // Receipts and payments are noted with a product and a quantity as well. That does no
        // harm, as their stock sign is 0.
        alive.set(await save(series, effects[series].party, typed), { series, product, quantity });
      }

      const told = [...alive].map(([voucher, { series, ...line }]) => ({
        ...line,
        ...effects[series],
        amount: amountOf(voucher),
      }));
      // Rounded to two places, since amounts added up as binary fractions drift: 0.1 + 0.2 is not
      // exactly 0.3.
      const sum = (values: number[]) => Math.round(values.reduce((total, value) => total + value, 0) * 100) / 100;
      // Checked after every step, so a failure points at the action that caused it. With 50 pieces
      // before, a purchase of 10 and an invoice for 3 must give 57.
      expect(products.map(stock)).toEqual(
        products.map((own, at) =>
          sum([
            before.stock[at],
            ...told.filter(({ product }) => product === own).map((line) => line.stock * line.quantity),
          ]),
        ),
      );
      expect(parties.map(owed)).toEqual(
        parties.map((own, at) =>
          sum([before.owed[at], ...told.filter(({ party }) => party === own).map((line) => line.owed * line.amount)]),
        ),
      );
      // The bills of all parties are followed one by one: together they are the balance.
      expect(parties.map(openBills)).toEqual(parties.map(owed));
      expect(one('SELECT round(sum(Debit - Credit), 2) FROM postings')).toBe(0);
    }
    // Four reports reach the worth of the stock by different ways. The set has one member only if
    // they agree to the paisa.
    expect(new Set(await stockValues()).size).toBe(1);
  });

  /** What the goods are worth in each of the reports that say so. */
  async function stockValues(): Promise<number[]> {
    // Asks for the report's own defaults first and lays `more` over them, as a report needs more
    // settings than the test cares about.
    const run = async (screen: Screen, more: Data = {}): Promise<Data[]> => {
      const { RDTO } = await ask('LoadReportComboValues', { ScreenID: idOf(screen), RptDTO: {} });
      return (await ask('report', { ScreenID: idOf(screen), RptDTO: { ...RDTO, ...more } })).ReportData;
    };
    const total = (rows: Data[], field: string) =>
      rows.reduce((sum, row) => Math.round((sum + (Number(row[field]) || 0)) * 100) / 100, 0);
    const [register, trial] = [await run('StockRegister', { ShowAmount: true }), await run('TrialBalance')];
    expect(total(trial, 'ClosingDr')).toBe(total(trial, 'ClosingCr'));
    // The register gives no closing figure here, so it is inward less outward. In the last two the
    // row must exist: if it is missing, reading its field throws and the test fails.
    return [
      total(await run('StockSummary', { RegisterType: 'Closing Stock Summary' }), 'ClAmount'),
      Math.round((total(register, 'InwAmount') - total(register, 'OutAmount')) * 100) / 100,
      (await run('BalanceSheet')).find((row) => row.DebitAccountName === 'Closing Stock')!.Debit,
      (await run('ProfitLoss')).find((row) => row.CreditDescription === 'Closing Stock')!.Credit,
    ];
  }
});

test('a party brings its own sales person and transporter along', async () => {
  const { TransportID } = store.put('Transport', { TransportName: 'Own Lorry', TransportGSTNo: '33L' });
  const account = store.get('Account', 104)!;
  // The address names the transporter by name alone; the ID and the GST number expected below must
  // be looked up from that name.
  const Addresses = [{ ...account.Addresses[0], TransportName: 'Own Lorry' }];
  store.put('Account', { ...account, SalesPersonUserID: 2, Addresses });
  const { VVDTO: state } = await type('GST Invoice', 104, {});
  expect(state.TDTO.SalesPersonUserID).toBe(2);
  expect(state.BMDDTO).toMatchObject({ TransportID, TransportGST: '33L' });
  // The same voucher now changes to another party. The sales person of the first must not stay
  // behind.
  state.AMDto = { AccountID: 105 };
  const { VVDTO: next } = await ask('LoadVoucherAccountComboValues', { VVDTO: state, BDJSON: '[]' });
  expect(next.TDTO.SalesPersonUserID).toBe(0);
});

// The third row differs from the second in its date alone: a due date that equals today does not
// count as typed, so the 30 days win.
test.each<[what: string, details: Data, days: number]>([
  ['the credit days', { DueDays: 30 }, 30],
  ['a day that was typed', { DueDays: 30, DueDate: `${later(today(), 10)}T00:00:00` }, 10],
  ['the credit days, where an order brought its own day', { DueDays: 30, DueDate: `${today()}T00:00:00` }, 30],
])('a bill is due by %s', async (_, details, days) => {
  const VouID = await save('GST Invoice', 102, { goods: [[1, 1]], details });
  const bill = database.prepare('SELECT DueDate FROM bills WHERE VouID = ?').get(VouID);
  expect(bill).toEqual({ DueDate: later(today(), days) });
});

test('the head of a voucher says who wrote it, or that it is cancelled', async () => {
  const [valid, cancelled] = [
    await save('GST Invoice', 102, { goods: [[1, 1]] }),
    await save('GST Invoice', 102, { goods: [[1, 1]] }),
  ];
  await ask('CancelVoucher', { VouID: cancelled });
  const fill = (VouID: number, before: Data) => ask('FillVoucherDetails', { VVDTO: { ...before, TDTO: { VouID } } });
  // The cancelled voucher is filled first and its state handed on to the valid one, so a heading
  // that was left standing would show up as 'Cancelled' there.
  const { VVDTO: state } = await fill(cancelled, VVDTO());
  expect(state.HText).toBe('Cancelled');
  expect((await fill(valid, state)).VVDTO.HText).toMatch(/^Entered by Meenakshi on \d\d-\d\d-\d{4} \d\d:\d\d [AP]M$/);
});

test.each([
  ['Receipts', 'Receipt', {}, ['Receipt']],
  ['PDCReceipt', 'Receipt', { PDCMode: true }, ['PDC Receipt']],
  ['GSTOutward', 'Journal', { IsPOS: true }, ['GST Outward']],
  ['Sales', 'Sale', {}, ['GST Invoice', 'Counter Sale']],
  ['POS', 'Sale', { IsPOS: true }, ['Counter Sale']],
] as const)('%s offers its own series', async (screen, VoucherType, more, names) => {
  const { VoucherTypeCombo } = await ask('LoadVoucherComboValues', { ScreenID: idOf(screen), VoucherType, ...more });
  // The list must match in full and in order. Receipts and PDCReceipt ask for the same
  // VoucherType, yet each may offer its own series alone.
  expect(VoucherTypeCombo.map((series: Data) => series.VoucherName)).toEqual(names);
});

test('the whole number stands in the register and on paper', async () => {
  const VoucherTypeLocationID = seriesAtID(store.find('VoucherType', 'GST Invoice')!.VoucherTypeID, 1);
  // Registered before the numbering is stored, so that it is taken back even if a later step
  // fails.
  onTestFinished(() => store.remove('VoucherTypeLocation', VoucherTypeLocationID));
  const VTPrefixSuffixList = [{ ApplicableFrom: '', Prefix: 'EXP/' }];
  // Number 101 filled up to 5 digits is 00101, and with the prefix it reads EXP/00101.
  store.put('VoucherTypeLocation', { VoucherTypeLocationID, StartingNo: 101, Length: 5, VTPrefixSuffixList });
  const VouID = await save('GST Invoice', 103, { goods: [[1, 1]] });
  const { RDTO } = await ask('LoadReportComboValues', { ScreenID: idOf('SalesRegister'), RptDTO: {} });
  const RptDTO = { ...RDTO, RegisterType: 'General Register', FromDate: today(), ToDate: today() };
  const { ReportData } = await ask('report', { ScreenID: idOf('SalesRegister'), RptDTO });
  expect(ReportData).toContainEqual(expect.objectContaining({ VouID, InvoiceNo: 'EXP/00101' }));
  // In the file name the slash of the number becomes a hyphen, since a slash would separate
  // folders.
  expect(await ask('PrintReport', { VouID, ListOfCopies: [] })).toMatch(/-Sale-EXP-00101\.pdf$/);
});

test('what the business has set is what vouchers do from then on', async () => {
  const settings = store.get('Setting', 1)!;
  const sale = store.find('VoucherType', 'GST Invoice')!.VoucherTypeID;
  const habits = { VoucherTypeLocationID: seriesAtID(sale, 1), DefaultBillType: 'CASH' };
  onTestFinished(() => {
    store.put('Setting', settings);
    for (const [kind, id] of [
      ['VoucherTypeLocation', habits.VoucherTypeLocationID],
      ['VoucherSettings', sale],
    ] as const)
      store.remove(kind, id);
  });
  // Spreading the old ledgers changes one account and leaves the others as they were.
  store.put('Setting', { ...settings, Ledgers: { ...settings.Ledgers, CGSTAccountID: 16 } });
  store.put('VoucherTypeLocation', habits);
  store.put('VoucherSettings', { VoucherTypeID: sale, SalesPersonRequired: true });
  store.put('VoucherTypePrint', { PrintFormatName: 'Roll', VoucherTypeID: sale, LocationCompanyID: 1 });

  const body = await type('GST Invoice', 103, { goods: [[1, 1]] });
  // The series now requires a sales person, so one is chosen before the voucher is saved.
  body.VVDTO.TDTO.SalesPersonUserID = store.list('User').find((user) => user.IsSalesPerson)!.UserID;
  expect(body.VVDTO).toMatchObject({ VTLoc: { DefaultBillType: 'CASH' }, VSets: { SalesPersonRequired: true } });
  const { VouID } = (await ask('SaveVoucher', body)).Transaction;
  // The tax of the row must arrive in account 16, which was set a moment ago.
  expect(one(`SELECT Credit FROM postings WHERE VouID = ${VouID} AND AccountID = 16`)).toBe(body.BDList[0].Tax1Amount);
  expect((await ask('PrintVoucher', { VouID })).VTPCombo).toMatchObject([{ PrintFormatName: 'Roll' }]);
});

/**
 * Kinds with rows of goods whose `behaviour` is neither missing nor 0, as that number gives the
 * direction checked below.
 */
const trading = Object.values(voucherKinds).filter(
  ({ rows, behaviour, name }) => rows === 'items' && behaviour && name !== 'Location Inward',
);

test.each(trading.map((kind) => [kind.series, kind] as const))('%s: saved, edited and deleted', async (name, kind) => {
  const party = kind.internal ? 0 : kind.trade === 'buys' ? 202 : 106;
  const details = { FromWarehouseID: 1, ToWarehouseID: 2 };
  // The stock of product 5 for each location and warehouse. A place appears as soon as it has a
  // movement, even if its pieces add up to 0; the checks on the number of rows rely on that.
  const at = () =>
    database
      .prepare(
        'SELECT LocationID, WarehouseID, sum(QtyIn - QtyOut) AS stock FROM movements WHERE ProductID = 5 GROUP BY 1, 2',
      )
      .all();
  const before = at();
  // One set of fields serves all kinds; the second location and warehouse matter to those that
  // move goods between places.
  const typed: Typed = { goods: [[5, 3]], bill: { LocationTransferID: 2 }, details };
  if (name === 'Opening Stock') {
    // Typed with its usual date, opening stock must be refused; it is then dated to 1 April of the
    // company's first year.
    expect((await ask('SaveVoucher', await type(name, party, typed))).Message).toMatch(/only in .* Begin Year/);
    typed.header = { VouDate: store.get('Company', 1)!.FirstYear + '-04-01T06:00:00.000Z' };
  }
  const VouID = await save(name, party, typed);
  // What another place has received is still the same voucher there.
  const last = () => one('SELECT max(VouID) FROM vouchers');
  const written = last();
  const { VVDTO: state, BDList } = await open(VouID);
  expect((await ask('SaveVoucher', { VVDTO: state, BDList })).Message).toBe('');
  // Saving an unchanged voucher again must write no new one, neither here nor at the place that
  // received the goods.
  expect(last()).toBe(written);
  const moved =
    at().reduce((sum, row) => sum + Number(row.stock), 0) - before.reduce((sum, row) => sum + Number(row.stock), 0);
  const stays = name === 'Stock Transfer' || name === 'Location Outward';
  // A behaviour of 1 takes 3 pieces out and gives -3, one of -1 gives +3. Transfers leave the
  // total at 0, as the pieces only change their place.
  expect(moved).toBe(kind.stock && !stays ? -3 * kind.behaviour : 0);
  expect(at().length > before.length).toBe(stays);
  expect(await ask('DeleteVoucher', { VouID })).toBe('Voucher Deleted Successfully.');
  // The movements themselves must be gone. Entries that merely cancel each other would leave a row
  // with 0 at the second place.
  expect(at()).toEqual(before);
});
