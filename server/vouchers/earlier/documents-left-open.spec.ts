import { afterAll, expect, test } from 'vitest';
import type { Data } from '../../../src/app/kit/data.ts';
import { later, today } from '../../basics/time.ts';
import { startClerk } from '../../testing/clerk.ts';
import { sum } from '../record/sums-of-rows.ts';

const { ask, save, type, open, goOn, bill, one, store, stop } = await startClerk();
afterAll(stop);

const [milk, lamp] = [1, 2];
const lastDay = 5;

test.each([
  ['Delivery Note', 'GST Invoice', 'Sales Order', 104],
  ['Receipt Note', 'Purchase', 'Purchase Order', 201],
])('a bill says which %s still has goods that were forgotten in it', async (note, series, order, like) => {
  /** Somebody to whom milk went on each of the last days, with the lines of his notes. */
  const household = async () => {
    const AccountName = `${note} ${store.list('Account').length}`;
    const { AccountID } = store.put('Account', { ...store.get('Account', like), AccountID: 0, AccountName });
    for (let day = 1; day <= lastDay; day++) {
      const VouDate = `${later(today(), day - lastDay)}T06:00:00.000Z`;
      await save(note, AccountID, { goods: [[milk, 2]], header: { VouDate } });
    }
    const { VVDTO } = await type(series, AccountID, {});
    const { ReportData } = await ask('LoadVoucherAccountComboValues', { VVDTO, BDJSON: '[]' });
    return { AccountID, VVDTO, lines: ReportData as Data[] };
  };
  const saving = async (VVDTO: Data, BDList: Data[]) => {
    VVDTO.TDTO.Amount = Math.round(sum(BDList, 'NetAmount'));
    const reply = await ask('SaveVoucher', { VVDTO, BDList });
    expect(reply.Message).toBe('');
    return reply;
  };
  /** Bills what went on some days, after somebody has taken out again what `gone` says, and answers what is told. */
  const billed = async (days: number[], ...gone: number[]) => {
    const { VVDTO, lines } = await household();
    const ListOfRData = days.map((day) => ({ ...lines[day - 1], ImportQty: 2 }));
    const taken = await ask('PendingItemsValidateAndProceed', { VVDTO, ListOfRData, BDJSON: '[]' });
    const TakenOut = gone.map((day) => lines[day - 1].BillingID);
    const reply = await saving({ ...taken.VVDTO, TakenOut }, taken.BDCombo);
    return { ...reply, names: lines.map(({ DocNo }) => DocNo) };
  };

  // What comes after the last day waits for the next bill.
  expect((await billed([1, 2, 3])).StillOpen).toBeUndefined();
  const skipped = await billed([1, 3]);
  expect(skipped.StillOpen).toBe(skipped.names[1]);
  const deleted = await billed([1, 2, 3, 4], 5);
  expect(deleted.StillOpen).toBe(deleted.names[4]);

  // The household says later that nothing came on the second.
  const whole = await billed([1, 2, 3, 4, 5]);
  const corrected = await open(whole.Transaction.VouID);
  const rest = corrected.BDList.filter((_: Data, index: number) => index !== 1);
  expect((await saving(corrected.VVDTO, rest)).StillOpen).toBe(whole.names[1]);

  // Somebody types the milk in place of taking it from the notes. Other goods say nothing of them.
  const { AccountID, lines } = await household();
  const typed = async (ProductID: number) => {
    const { VVDTO, BDList } = await type(series, AccountID, { goods: [[ProductID, 10]] });
    return (await saving(VVDTO, BDList)).StillOpen;
  };
  expect(await typed(lamp)).toBeUndefined();
  const [first, second, third] = lines.map(({ DocNo }) => DocNo);
  const all = `${first}, ${second}, ${third} and 2 more`;
  expect(await typed(milk)).toBe(all);
  // Or he bills the order, while somebody else has typed its goods into the notes.
  const ordered = await save(order, AccountID, { goods: [[milk, 10]] });
  expect(await bill(await goOn(ordered, series), 10)).toMatchObject({ Message: '', StillOpen: all });
});

test('a bill whose goods were typed says which order still holds money for them', async () => {
  const AccountName = 'Whoever ordered a cake';
  const { AccountID } = store.put('Account', { ...store.get('Account', 104), AccountID: 0, AccountName });
  const order = async (ProductID: number, Advance: number): Promise<number> => {
    const typed = await type('Sales Order', AccountID, { goods: [[ProductID, 2]], details: { Advance } });
    const ListOfBMPDTO = Advance ? [{ ModeOfPaymentID: 1, Amount: Advance }] : [];
    return (await ask('SaveVoucher', { ...typed, ListOfBMPDTO })).Transaction.VouID;
  };
  const [paid, unpaid] = [await order(milk, 50), await order(lamp, 0)];
  const typed = async (ProductID: number, daysAgo = 0) => {
    const header = { VouDate: `${later(today(), -daysAgo)}T06:00:00.000Z` };
    return (await ask('SaveVoucher', await type('Counter Sale', AccountID, { goods: [[ProductID, 1]], header })))
      .StillOpen;
  };
  expect(await typed(lamp)).toBeUndefined();
  // What was sold before somebody ordered is not what he ordered.
  expect(await typed(milk, 20)).toBeUndefined();
  expect(await typed(milk)).toBe(`Sales Order ${one(`SELECT FullNo FROM vouchers WHERE VouID = ${paid}`)}`);
  // Who takes the goods from their order bills its advance, too.
  for (const own of [paid, unpaid])
    expect(await bill(await goOn(own, 'GST Invoice'), 1)).toMatchObject({ Message: '', Transaction: {} });
  expect(await typed(milk)).toBeUndefined();
});
