import { afterAll, expect, test } from 'vitest';
import { idOf } from '../../../src/app/core/constants/screens.ts';
import { type KindName, voucherKinds } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { startClerk } from '../../testing/clerk.ts';
import { seriesOf } from './series.ts';

const { ask, database, open, store, type, stop } = await startClerk();
afterAll(stop);

/** The settings of a series at the first place, as the screen of its numbers saves them. */
async function set(VoucherTypeID: number, more: Data): Promise<void> {
  const { VTLocTable, VTPrefixSuffixCombo } = await ask('FillVoucherTypeLocations', {
    IDFieldValue: VoucherTypeID * 10_000 + 1,
  });
  const body = { VTLocDTO: { ...VTLocTable, ...more }, VTPrefixSuffixList: VTPrefixSuffixCombo };
  expect(await ask('SaveVoucherTypeLocations', body)).toBe('');
}
/** A further series of a kind. Answers its id, and that of the first one. */
async function further(kind: KindName, VoucherName: string): Promise<[next: number, first: number]> {
  const VTDTO = { VoucherType: kind, VoucherName, AliasName: VoucherName };
  expect(await ask('SaveVouchertypes', { VTDTO })).toBe('');
  const [first, next] = seriesOf({ store }, voucherKinds[kind]).map(({ VoucherTypeID }) => VoucherTypeID);
  expect(store.get('VoucherType', next)!.VoucherName).toBe(VoucherName);
  return [next, first];
}

test('screens begin with the series that was made the default last, and a second till leaves the invoices alone', async () => {
  const begins = async (screen: Data) =>
    (await ask('LoadVoucherComboValues', screen)).VoucherTypeCombo[0].VoucherTypeID;
  const desk = { VoucherType: 'Sale', ScreenID: idOf('Sales') };
  const [counter] = seriesOf({ store }, voucherKinds['Counter Sale']).map(({ VoucherTypeID }) => VoucherTypeID);
  await set(counter, { SetasDefault: true });
  expect(await begins(desk)).toBe(counter);

  const [invoices, first] = await further('Sale', 'Export Invoice');
  const [till] = await further('Counter Sale', 'Second Till');
  for (const series of [invoices, first, till, invoices]) {
    await set(series, { SetasDefault: true });
    expect(await begins(desk)).toBe(series === till ? first : series);
  }
  expect(await begins({ VoucherType: 'Sale', IsPOS: true })).toBe(till);
});

test('what the program writes stands in the default series of its place, and stays there', async () => {
  const [receipts, first] = await further('Receipt', 'Head Office Receipt');
  await set(receipts, { SetasDefault: true });
  await set(first, { IsInactive: true });
  const typed = await type('Sales Order', 104, { goods: [[2, 10]] });
  typed.VVDTO.BMDDTO.Advance = 300;
  const paid = {
    ListOfBMPDTO: [{ ModeOfPaymentID: store.find('ModeOfPayment', 'Cash')!.ModeOfPaymentID, Amount: 300 }],
  };
  const { Message, Transaction } = await ask('SaveVoucher', { ...typed, ...paid });
  expect(Message).toBe('');
  const receipt = () =>
    database.prepare('SELECT VoucherTypeID, FullNo FROM vouchers WHERE SourceVouID = ?').get(Transaction.VouID)!;
  const written = receipt();
  expect(written.VoucherTypeID).toBe(receipts);

  // His receipt is in the hands of the customer.
  await set(first, { IsInactive: false, SetasDefault: true });
  await set(receipts, { IsInactive: true });
  const { VVDTO, BDList } = await open(Transaction.VouID);
  const state = { ...VVDTO, TDTO: { ...VVDTO.TDTO, Remarks: 'By noon' } };
  expect((await ask('SaveVoucher', { VVDTO: state, BDList, ...paid })).Message).toBe('');
  expect(receipt()).toEqual(written);
});
