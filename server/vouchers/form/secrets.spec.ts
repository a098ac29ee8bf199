import { afterAll, expect, test } from 'vitest';
import { idOf } from '../../../src/app/core/constants/screens.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { withRatesAt } from '../../masters/goods/products.ts';
import { startClerk } from '../../testing/clerk.ts';

const { ask, one, save, store, type, stop } = await startClerk();
afterAll(stop);

// A lamp in batches has cost 4321. The clerk sells and takes back, but may not know that.
const { ProductID: _, ...bulb } = store.get('Product', 1)!;
const lamp = { ...bulb, ProductName: 'Lamp', AliasName: 'LAMP', Barcode: '', ProductType: 'MANUAL TRACKING' };
const { ProductID } = store.put(
  'Product',
  withRatesAt(store, lamp, 1, { SalesRate: 9000, CostRate: 4321, PurchaseRate: 4321, MRP: 0 }),
);
const role = store.find('Role', 'Billing Clerk')!;
const SalesReturn = { ScreenID: idOf('SalesReturn'), CanView: true, CanAdd: true };
store.put('Role', {
  ...role,
  Screens: [...role.Screens, SalesReturn],
  Special: { ...role.Special, CanViewCostRate: false },
});

async function trade(series: string, party: number, split: Data): Promise<number> {
  const body = await type(series, party, { goods: [[ProductID, 2, series === 'Purchase' ? { Rate: 4321 } : {}]] });
  const own = {
    BillingID: body.BDList[0].BillingID,
    ProductID,
    BatchName: 'L-1',
    Qty: 2,
    PurchaseRate: 4321,
    ...split,
  };
  const reply = await ask('SaveVoucher', { ...body, BatchInwardJSON: [own] });
  expect(reply.Message).toBe('');
  return reply.Transaction.VouID;
}
await trade('Purchase', 201, { SalesRate: 9000, CostRate: 4321 });
const { BatchID } = store.find('Batch', 'L-1')!;
const sale = await trade('GST Invoice', 103, { BatchID, QueryWarehouseID: 1, Amount: 8642 });
const lineOf = (VouID: number) => one(`SELECT min(BillingID) FROM items WHERE VouID = ${VouID}`);

test.each<[what: string, ask: (state: Data, row: Data) => Promise<Data>]>([
  ['the sale', () => ask('FillVoucherDetails', { VVDTO: { TDTO: { VouID: sale } } }, 'clerk')],
  [
    'what comes back of it',
    (VVDTO) => {
      const ListOfRData = [{ BillingID: lineOf(sale), ImportQty: 1 }];
      return ask('PendingItemsValidateAndProceed', { VVDTO, ListOfRData, BDJSON: '[]' }, 'clerk');
    },
  ],
  [
    'the batches of a return',
    (VVDTO, row) => {
      const BatchInwardJSON = [{ BillingID: row.BillingID, ProductID, BatchID, Qty: 1, PurchaseRate: 4321 }];
      return ask('LoadInitialBatchValues', { VVDTO, BVDTO: {}, BatchInwardJSON, BDJSON: [row] }, 'clerk');
    },
  ],
  [
    'a batch that is typed by name',
    (VVDTO) => {
      const BVDTO = { IsOutward: false, CurrentCol: 1, ColBatchName: 1 };
      return ask(
        'BatchCellValueChanged',
        { VVDTO, BVDTO, BatchInwardJSON: [{ ProductID, BatchName: 'L-1' }] },
        'clerk',
      );
    },
  ],
])('who may not see costs does not learn them from %s', async (_, asked) => {
  const { VVDTO, BDList } = await type('Sales Return', 103, { goods: [[ProductID, 1]], who: 'clerk' });
  const reply = await asked(VVDTO, BDList[0]);
  expect(reply.Message ?? '').toBe('');
  expect(JSON.stringify(reply)).not.toMatch(/4321|8642/);
});

test('nobody takes over lines that are not for his voucher, and learns what others pay', async () => {
  const [bought, others] = [
    await save('Purchase', 201, { goods: [[1, 1]] }),
    await save('GST Invoice', 104, { goods: [[1, 1]] }),
  ];
  const { VVDTO } = await type('Sales Return', 103, { who: 'clerk' });
  for (const source of [bought, others]) {
    const ListOfRData = [{ BillingID: lineOf(source), ImportQty: 1 }];
    const reply = await ask('PendingItemsValidateAndProceed', { VVDTO, ListOfRData, BDJSON: '[]' }, 'clerk');
    expect(reply).toEqual({ Message: 'This line is not open for this voucher.' });
  }
});

test('a customer reads nothing of what the business thinks of him', async () => {
  const { AccountID } = await ask('GetUserVariable', {}, 'customer');
  const account = store.get('Account', AccountID)!;
  const Detail = { ...account.Detail, Grade: 'Doubtful', Reason: 'Doubtful payer' };
  store.put('Account', { ...account, Remarks: 'Doubtful', Detail });
  const { VVDTO } = await type('Sales Order', AccountID, { who: 'customer' });
  expect(VVDTO.AMDto.AccountName).toBe(account.AccountName);
  const state = await ask('LoadVoucherAccountComboValues', { VVDTO, BDJSON: '[]' }, 'customer');
  expect(JSON.stringify([state, await ask('GetUserVariable', {}, 'customer')])).not.toMatch('Doubtful');
  const lists = await ask('LoadVoucherComboValues', { VoucherType: 'Sale Order' }, 'customer');
  expect(Object.keys(lists)).toEqual(['VoucherTypeCombo', 'CurrencyCombo', 'UnitNameCombo']);

  store.put('Account', { ...account, Detail: { ...Detail, StopTransactions: true } });
  const { Message } = await ask('LoadVoucherAccountComboValues', { VVDTO, BDJSON: '[]' }, 'customer');
  expect(Message).toBe(`Transactions are stopped for "${account.AccountName}".`);
});
