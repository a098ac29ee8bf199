/*
 * Runs vouchers through a test server and compares what it says about credit limits, credit days,
 * drug licences and stopped trade, once when a party is chosen and once when the voucher is saved.
 * The tests share one database and one customer, so the vouchers are deleted and the changed
 * records put back before each test. `begin` builds the state of a new voucher, on which both
 * `choose` and `save` rest; a warning at the choice comes back in `HText`, a refusal or a question
 * in `Message`. The last test is about which accounts the search offers.
 */
import { afterAll, beforeEach, expect, test } from 'vitest';
import { VVDTO } from '../../../src/app/core/records/voucher-state.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { later, today } from '../../basics/time.ts';
import { startTestServer } from '../../testing/server.ts';

const { book, ask, stop } = await startTestServer();
afterAll(stop);
const { database, store } = book;
const lamp = store.find('Product', 'LED Bulb 9 W B22 Cool White')!;
const customer = store.get('Account', 102)!;
const sales = store.get('Account', 2)!;
const setting = store.get('Setting', 1)!;

beforeEach(() => {
  database.exec('DELETE FROM vouchers');
  store.put('Account', customer);
  store.put('Product', lamp);
  store.put('Setting', setting);
});

/**
 * Builds on the customer as he was at the start, not as he is stored now, so a second call drops
 * what the first one set.
 */
const about = (Detail: Data, more: Data = {}) =>
  store.put('Account', { ...customer, ...more, Detail: { ...customer.Detail, ...Detail } });
const when = (AMSetup: Data) => store.put('Setting', { ...setting, AMSetup: { ...setting.AMSetup, ...AMSetup } });

interface Bill {
  series?: string;
  /** Lamps at 84.96 with their tax. */
  lamps?: number;
  day?: string;
  cash?: boolean;
  AccountID?: number;
}

async function begin({ series = 'GST Invoice', day = today(), cash = false, AccountID = 102 }: Bill): Promise<Data> {
  const VT = store.find('VoucherType', series)!;
  const TDTO = { VoucherTypeID: VT.VoucherTypeID, VouDate: `${day}T06:00:00.000Z`, VouID: 0 };
  const BMDTO = { BillType: cash ? 'CASH' : 'CREDIT' };
  const state = await ask('GetMaximumVouNo', { VVDTO: { ...VVDTO(), VT, TDTO, BMDTO } });
  return { ...state, AMDto: { AccountID } };
}
const choose = async (bill: Bill) => ask('LoadVoucherAccountComboValues', { VVDTO: await begin(bill), BDJSON: '[]' });

/** Saves what somebody typed whom no warning and no refusal had stopped before. */
async function save(bill: Bill, before: Data = {}): Promise<Data> {
  const state = await begin(bill);
  const row = { SNo: 1, ProductID: lamp.ProductID, Qty: bill.lamps ?? 10 };
  // The price is asked for with a lamp that is still traded, as a stopped one would be refused
  // there already. The stored state returns before the save, so that a refusal comes from
  // `SaveVoucher` itself.
  const stopped = store.get('Product', lamp.ProductID)!;
  store.put('Product', lamp);
  const reply = await ask('FillVoucherProductDetails', { BDJSON: JSON.stringify([row]), VVDTO: state });
  const { BDDTO } = reply;
  // Where the reply offers lines that were sold, the row refers to the first of them.
  const RefBillingID = reply.VVDTO.SoldLines?.[0]?.BillingID;
  store.put('Product', stopped);
  // Ten lamps are 849.60 and make a bill of 850; twenty are 1,699.20 and make 1,699.
  const Amount = Math.round(BDDTO.NetAmount);
  // With a VouID in `before`, the save changes that stored voucher instead of adding one.
  const TDTO = { ...state.TDTO, ...before, Amount };
  return ask('SaveVoucher', { VVDTO: { ...state, TDTO }, BDList: [{ ...row, ...BDDTO, RefBillingID }] });
}

// Ten lamps on top of the old twenty make 1,699 + 850 = 2,549. A limit of 2,000 lies between the
// old debt and the new one, so it speaks up only at the save; one of 1,000 does so at the choice
// too. An alert about days or a licence comes at the choice only. Both bounds include the last
// day: 40 of 40 days pass, and so does a licence that ends today.
test.each<[action: string, detail: Data, bill: Bill, atChoice: string, atSave: string]>([
  ['Allow', { CreditLimit: 1000 }, {}, '', ''],
  [
    'Alert',
    { CreditLimit: 1000 },
    {},
    'Credit limit exceeded: 1,699.00 of 1,000.00.',
    'Credit limit exceeded: 2,549.00 of 1,000.00.',
  ],
  ['Alert', { CreditLimit: 1000 }, { series: 'Sales Return' }, '', ''],
  ['Alert', { CreditLimit: 2000 }, {}, '', 'Credit limit exceeded: 2,549.00 of 2,000.00.'],
  ['Alert', { CreditLimit: 2000 }, { cash: true }, '', ''],
  ['Block', { CreditLimit: 2000 }, {}, '', 'Credit limit exceeded: 2,549.00 of 2,000.00.'],
  ['Block', { CreditLimit: 2000 }, { series: 'Delivery Note' }, '', 'Credit limit exceeded: 2,549.00 of 2,000.00.'],
  ['Block', { CreditLimit: 2000 }, { series: 'Sales Order' }, '', ''],
  ['Block', { CreditLimit: 1000 }, { cash: true }, '', ''],
  ['Alert', { CreditDays: 30 }, {}, 'Credit days exceeded: 40 of 30.', ''],
  ['Block', { CreditDays: 40 }, {}, '', ''],
  ['Alert', { DLExpiry: '2024-03-31' }, { cash: true }, 'Drug licence expired on 31/03/2024.', ''],
  ['Block', { DLExpiry: today() }, {}, '', ''],
])('when limits %s: %j, %j', async (action, detail, bill, atChoice, atSave) => {
  // The old bill is stored before the limits are set, so they cannot stop it.
  expect(await save({ lamps: 20, day: later(today(), -40) })).toMatchObject({ Message: '' });
  const own = { CreditLimitExceed: action, CreditDaysExceed: action, DLExpiryExceed: action };
  // The first round takes the action from the setting for everybody, the second from the account,
  // to which `AccountWise` hands the choice. The save below runs once, with what the second round
  // left.
  for (const isOwn of [false, true]) {
    const everywhere = Object.fromEntries(Object.keys(own).map((name) => [name, 'AccountWise']));
    when(isOwn ? everywhere : own);
    // Zero days switch that check off, unless the case brings its own number; otherwise the bill
    // of 40 days ago could add a second text.
    about({ CreditDays: 0, ...detail }, isOwn ? own : {});
    expect((await choose(bill)).VVDTO.HText).toBe(atChoice);
  }
  expect((await save(bill)).Message).toBe(atSave && `"${customer.AccountName}": ${atSave}`);
});

test('who owes too much can pay at once, and no cash bill becomes a credit bill behind the limit', async () => {
  await save({ lamps: 20 });
  when({ CreditLimitExceed: 'Block' });
  about({ CreditLimit: 1000 });
  // Even with `Block` the choice only warns, as nobody knows yet whether the customer pays at
  // once.
  expect((await choose({})).VVDTO.HText).toBe('Credit limit exceeded: 1,699.00 of 1,000.00.');
  const { Message, Transaction } = await save({ cash: true });
  expect(Message).toBe('');
  const before = { VouID: Transaction.VouID };
  // The amount stays at 850, but on credit the customer owes more by this bill than when it was
  // paid, so the limit is looked at after all.
  expect((await save({ cash: false }, before)).Message).toContain('Credit limit exceeded: 2,549.00 of 1,000.00.');
  expect((await save({ cash: true, lamps: 9 }, before)).Message).toBe('');
});

test('goods that left with delivery notes count for the credit limit until they are billed', async () => {
  when({ CreditLimitExceed: 'Block' });
  // One note of ten lamps fits into 1,000, and so does its correction to eleven, about 935,
  // because its own earlier worth is left out of the sum.
  about({ CreditLimit: 1000 });
  const note = await save({ series: 'Delivery Note', lamps: 10 });
  expect(note.Message).toBe('');
  // Only the part before the point is fixed: ten lamps count 849.60 by their rows and 850 as a
  // rounded amount.
  const refusal = /Credit limit exceeded: 1,699.\d\d of 1,000.00/;
  for (const series of ['Delivery Note', 'GST Invoice'])
    expect((await save({ series, lamps: 10 })).Message).toMatch(refusal);
  // The note itself can be corrected, and billed.
  expect((await save({ series: 'Delivery Note', lamps: 11 }, { VouID: note.Transaction.VouID })).Message).toBe('');
});

test('stopped parties and products, and ledgers, are in no voucher with goods; old bills can be corrected', async () => {
  const old = (await save({})).Transaction;
  about({ StopTransactions: true, Reason: 'Two cheques came back.' });
  const refusal = `Transactions are stopped for "${customer.AccountName}". Two cheques came back.`;
  // A stopped party is refused for orders and purchases too, though the credit limit concerns
  // neither of them.
  for (const series of ['GST Invoice', 'Sales Order', 'Purchase']) {
    expect((await choose({ series })).Message).toBe(refusal);
    expect((await save({ series })).Message).toBe(refusal);
  }
  expect((await choose({ series: 'Receipt' })).Message).toBeUndefined();
  // Nine lamps make 765, no more than the stored 850, so the check ends before it looks at the
  // party. Eleven make 935 and are refused.
  expect((await save({ lamps: 9 }, { VouID: old.VouID })).Message).toBe('');
  expect((await save({ lamps: 11 }, { VouID: old.VouID })).Message).toBe(refusal);

  // What he has is welcome back.
  expect((await choose({ series: 'Sales Return' })).Message).toBeUndefined();

  // The customer trades again, so that the stopped lamp is the only thing left to refuse.
  store.put('Account', customer);
  store.put('Product', { ...lamp, StopTransactions: true });
  const BDJSON = JSON.stringify([{ SNo: 1, ProductID: lamp.ProductID, Qty: 1 }]);
  const chosen = await ask('FillVoucherProductDetails', { BDJSON, VVDTO: await begin({}) });
  for (const { Message } of [chosen, await save({})])
    expect(Message).toBe(`Transactions are stopped for "${lamp.ProductName}".`);
  // They still lie on the shelf, and come back.
  for (const series of ['Sales Return', 'Physical Stock', 'Stock Transfer'])
    expect(
      (await ask('FillVoucherProductDetails', { BDJSON, VVDTO: await begin({ series }) })).Message,
    ).toBeUndefined();

  // The rows are checked before the party, so a lamp still stopped would hide the refusal expected
  // here.
  store.put('Product', lamp);
  const stranger = { AccountID: sales.AccountID };
  for (const { Message } of [await choose(stranger), await save(stranger)])
    expect(Message).toBe(`"${sales.AccountName}" is no customer or vendor.`);
});

test('the search for a party offers customers, vendors and the cash account; elsewhere it offers all', async () => {
  const found = async (VoucherType?: string, Type = '') => {
    const hits: Data[] = await ask('GetAccountMasterSearchList', { AMDTO: { AccountName: 'a', Type }, VoucherType });
    return new Set(hits.map(({ AccountID }) => AccountID));
  };
  const [all, forReceipts, forSales] = [await found(), await found('Receipt'), await found('Sale')];
  expect(forReceipts).toEqual(all);
  expect([1, 102].every((id) => forSales.has(id))).toBe(true);
  expect([2, 3, 7].some((id) => forSales.has(id))).toBe(false);

  // Nothing more is sold to who is inactive, but what he owes is still received.
  const party = store.get('Account', 102)!;
  await save({});
  store.put('Account', { ...party, IsInActive: true });
  expect([(await found('Receipt')).has(102), (await found('Sale')).has(102)]).toEqual([true, false]);
  // `all` was taken while he was active, and the sizes below are compared with it.
  store.put('Account', party);

  // A GST journal asks who sent the bill, and what for.
  const [senders, reasons] = [await found('Journal', 'Account'), await found('Journal', 'Expense')];
  expect([1, 102].map((id) => [senders.has(id), reasons.has(id)])).toEqual([
    [true, false],
    [true, false],
  ]);
  expect([2, 12].map((id) => [senders.has(id), reasons.has(id)])).toEqual([
    [false, true],
    [false, true],
  ]);
  // The sum catches an account that is in neither list or in both, unless two such errors cancel
  // out.
  expect(senders.size + reasons.size).toBe(all.size);
});
