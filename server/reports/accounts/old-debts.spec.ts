import { afterAll, expect, test, vi } from 'vitest';
import type { Screen } from '../../../src/app/core/constants/screens.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { startReader } from '../../testing/reader.ts';

vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-24T12:00:00+05:30') });
const { adjustable, ask, run, save, store, type, stop } = await start();
afterAll(stop);

async function start() {
  const reader = await startReader();
  /** The days that stand beside each bill when money is matched with it. */
  const adjustable = async (AccountID: number): Promise<number[]> => {
    const AVDTO = { AccountID, LedgerSNo: '1', VType: 'Receipt', TxtAmountEditValue: -1 };
    const asked = { AVDTO, VouID: 0, ListOfOutstandingsDTO: [] };
    return (await reader.ask('GetOutstandingAdjustmentList', asked)).OutstandingCombo.map(({ OD }: Data) => OD);
  };
  return { ...reader, adjustable };
}

const goods: [number, number, Data][] = [[1, 10, { Rate: 100, IsRateTyped: true }]];

test('nobody knows how old a debt is that was there before the books: it counts for the limit alone', async () => {
  const setting = store.get('Setting', 1)!;
  const AMSetup = { ...setting.AMSetup, CreditDaysExceed: 'Block', CreditLimitExceed: 'Block' };
  store.put('Setting', { ...setting, AMSetup });
  const known = store.get('Account', 102)!;
  const Detail = { ...known.Detail, CreditDays: 30, CreditLimit: 52_000 };
  const own = { AccountID: 0, AccountName: 'Old Dealer', IsBillwiseOn: true, Detail };
  const { AccountID }: Data = store.put('Account', { ...known, ...own });
  const { VVDTO } = await type('Opening Balance', AccountID, { header: { VouDate: '2026-04-01', Amount: 50_000 } });
  const LedgerList = [{ SNo: 1, AccountID, Amount: 50_000 }];
  expect((await ask('SaveVoucher', { VVDTO, LedgerList })).Message).toBe('');

  const told = async (screen: Screen, more: Data = {}) => run(screen, { AccountIDs: String(AccountID), ...more });
  const detailed = { SummaryOn: 'Detailed' };
  for (const ShowODOnDueDate of [true, false])
    expect(await told('BillsReceivable', { ...detailed, ShowODOnDueDate })).toMatchObject([
      { Balance: 50_000, OD: 0, Age5Amount: 50_000 },
    ]);
  for (const screen of ['PaymentReminder', 'InterestCalculation', 'CreditLimitExceededCustomers'] as const)
    expect([screen, await told(screen, { FromDate: '2026-04-01', SearchValue: '18' })]).toEqual([screen, []]);
  expect(await adjustable(AccountID)).toEqual([0]);

  const header = { VouDate: '2026-11-01' };
  const bill = await save('GST Invoice', AccountID, { goods, header });
  const next = async () => ask('SaveVoucher', await type('GST Invoice', AccountID, { goods }));
  expect((await next()).Message).toBe(
    '"Old Dealer": Credit limit exceeded: 52,360.00 of 52,000.00. Credit days exceeded: 53 of 30.',
  );
  expect(await told('PaymentReminder')).toMatchObject([{ VouID: bill, Balance: 1180 }]);
  expect(await told('CreditLimitExceededCustomers')).toMatchObject([{ Bills_AcBalance: 53 }]);
});
