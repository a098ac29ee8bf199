import { afterAll, expect, test } from 'vitest';
import type { Data } from '../../../src/app/kit/data.ts';
import { dayText, today } from '../../basics/time.ts';
import { startClerk } from '../../testing/clerk.ts';

const { ask, open, owed, store, type, stop } = await startClerk();
afterAll(stop);

const mode = (name: string): number => store.find('ModeOfPayment', name)!.ModeOfPaymentID;
const { ModeOfPaymentID: _, ...known } = store.get('ModeOfPayment', mode('Cheque'))!;
const other = store.put('ModeOfPayment', { ...known, ModeOfPaymentName: 'Cheque Of Another Bank' }).ModeOfPaymentID;
const bank = Number(known.AccountID);

/** A bill of 850 over the counter that two cheques pay, one with a number. */
async function sell(party: number): Promise<number> {
  const body = await type('Counter Sale', party, { goods: [[1, 10]], bill: { BillType: 'OTHERS' } });
  const ListOfBMPDTO = [
    { ModeOfPaymentID: mode('Cheque'), Amount: 500, Remarks: 'Indian Bank 004411' },
    { ModeOfPaymentID: other, Amount: 350 },
  ];
  const { Message, Transaction } = await ask('SaveVoucher', { ...body, ListOfBMPDTO });
  expect(Message).toBe('');
  return Transaction.VouID;
}
const listed = async (VouID: number, more: Data = {}): Promise<Data[]> =>
  (await ask('ListReceivedCheques', more)).ReportData.filter((row: Data) => row.VouID === VouID);
const bounce = (VouID: number, ModeOfPaymentID: number, more: Data = {}) =>
  ask('ReturnCheque', { VouID, ModeOfPaymentID, VouDate: dayText(today()), ...more });

test('of two cheques in a bill one comes back, with what that has cost; the bill is not changed meanwhile', async () => {
  const party = 103;
  const before = [owed(party), owed(bank)];
  const VouID = await sell(party);
  expect(await listed(VouID)).toMatchObject([{ Amount: 500 }, { Amount: 350 }]);
  expect(await listed(VouID, { ChequeNo: '0044' })).toMatchObject([{ Amount: 500, ChequeNo: 'Indian Bank 004411' }]);

  expect((await bounce(VouID, mode('Cheque'), { BankCharges: 118, DealerCharges: 200 })).Message).toBe('');
  expect([owed(party) - before[0], owed(bank) - before[1]]).toEqual([700, 350 - 118]);
  expect(await listed(VouID)).toMatchObject([{ Amount: 350 }]);
  const used = /^This voucher is already used in Journal \S+\. Its cheque came back/;
  expect((await ask('EditVoucher', { VouID })).Message).toMatch(used);
  expect(await ask('CancelVoucher', { VouID })).toMatch(used);

  expect((await bounce(VouID, other)).Message).toBe('');
  expect([owed(party) - before[0], await listed(VouID)]).toEqual([1050, []]);
});

test('a cheque of somebody without a name comes back once its bill names him', async () => {
  const VouID = await sell(0);
  const { Message } = await bounce(VouID, other);
  expect(Message).toMatch(/^Bill \S+ names nobody who could owe this again\. Choose the customer in it first\.$/);
  const { VMDTO } = await ask('FillVoucherDetails', { VVDTO: { TDTO: { VouID } } });
  const { VVDTO, BDList } = await open(VouID);
  const state = { ...VVDTO, AMDto: { AccountID: 103 }, TDTO: { ...VVDTO.TDTO, AccountID: 103 } };
  const saved = await ask('SaveVoucher', { VVDTO: state, BDList, ListOfBMPDTO: VMDTO.BMPList });
  expect(saved.Message).toBe('');
  const before = owed(103);
  expect((await bounce(VouID, other)).Message).toBe('');
  expect(owed(103) - before).toBe(350);
});
