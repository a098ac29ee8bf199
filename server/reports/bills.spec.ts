import { afterAll, expect, test } from 'vitest';
import type { Screen } from '../../src/app/core/constants/screens.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { today } from '../basics/time.ts';
import { startReader } from '../testing/reader.ts';

const { run, ask, type, goOn, bill, store, stop, article } = await startReader();
afterAll(stop);

const asked = { AccountIDs: '102', SummaryOn: 'Detailed' };

const mode = { ModeOfPaymentName: 'Till', ModeOfPaymentType: 'Cash', AccountID: 1 };
const { ModeOfPaymentID } = store.put('ModeOfPayment', mode);

test('an advance is money received, and does not make the invoice smaller', async () => {
  const lamp = await article([['Purchase', 201, today(), 50]], { GSTClassID: 0, GSTRate: 0 });
  const order = await type('Sales Order', 102, {
    goods: [[lamp, 10, { Rate: 100, IsRateTyped: true }]],
    details: { Advance: 300 },
  });
  const { Message, Transaction } = await ask('SaveVoucher', {
    ...order,
    ListOfBMPDTO: [{ ModeOfPaymentID, Amount: 300 }],
  });
  expect(Message).toBe('');
  const left = async () => (await run('PendingSalesOrder', asked)).map(({ Advance }) => Advance);
  expect(await left()).toEqual([300]);

  const bills = async (screen: Screen, { VouID }: Data) =>
    (await run(screen, { ...asked, ShowClearedInvoices: true })).filter((row) => row.VouID === VouID);
  // The first invoice takes a part of the advance, and the second one the rest.
  const { Transaction: first } = await bill(await goOn(Transaction.VouID, 'GST Invoice'), 2);
  expect(await bills('BillsReceivable', first)).toMatchObject([{ Amount: 200, AdjustedAmount: 200, Balance: 0 }]);
  expect(await bills('CollectionBook', first)).toMatchObject([{ Amount: 200, AmountReceived: 200, Balance: 0 }]);
  expect(await left()).toEqual([100]);

  const { Transaction: second } = await bill(await goOn(Transaction.VouID, 'GST Invoice'), 8);
  expect(await bills('BillsReceivable', second)).toMatchObject([{ Amount: 800, AdjustedAmount: 100, Balance: 700 }]);
  expect(await bills('CollectionBook', second)).toMatchObject([{ Amount: 800, AmountReceived: 100, Balance: 700 }]);
  expect(await left()).toEqual([]);
});

test('the rest of an advance is told also where nobody follows the bills of a party one by one', async () => {
  const { AccountID } = store.put('Account', { ...store.get('Account', 104), AccountID: 0, AccountName: 'Passer-by' });
  store.put('Account', { ...store.get('Account', AccountID), IsBillwiseOn: false });
  const lamp = await article([['Purchase', 201, today(), 50]], { GSTClassID: 0, GSTRate: 0 });
  const goods: [number, number, Data][] = [[lamp, 10, { Rate: 100, IsRateTyped: true }]];
  const order = await type('Sales Order', AccountID, { goods, details: { Advance: 300 } });
  const { Transaction } = await ask('SaveVoucher', { ...order, ListOfBMPDTO: [{ ModeOfPaymentID, Amount: 300 }] });
  const left = async () =>
    (await run('PendingSalesOrder', { AccountIDs: String(AccountID) })).map(({ Advance }) => Advance);
  expect(await left()).toEqual([300]);
  await bill(await goOn(Transaction.VouID, 'GST Invoice'), 2);
  expect(await left()).toEqual([100]);
});

test('an order of which one article came says so, although the other was not touched', async () => {
  const [lamp, plug] = [
    await article([['Purchase', 201, today(), 50]]),
    await article([['Purchase', 201, today(), 50]]),
  ];
  const goods = [lamp, plug].map((id): [number, number, Data] => [id, 5, { Rate: 100, IsRateTyped: true }]);
  const { Transaction } = await ask('SaveVoucher', await type('Sales Order', 103, { goods }));
  const status = async () =>
    (await run('PendingSalesOrder', { AccountIDs: '103' })).find(({ VouID }) => VouID === Transaction.VouID)?.Status;
  expect(await status()).toBe('Pending');
  await bill(await goOn(Transaction.VouID, 'GST Invoice'), 5);
  expect(await status()).toBe('Partly Delivered');
});
