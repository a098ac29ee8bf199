/*
 * Books hours of two people through a running test server, and compares what the schedule offers
 * with what saving a voucher accepts. All bookings lie on tomorrow's date and share one database,
 * so tests cancel the orders that later ones would trip over. The first order of the first person
 * stays, which is why the last test asks for the second person.
 */
import { afterAll, expect, test } from 'vitest';
import { idOf } from '../../../src/app/core/constants/screens.ts';
import { VVDTO } from '../../../src/app/core/records/voucher-state.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { later, today } from '../../basics/time.ts';
import { startTestServer } from '../../testing/server.ts';

const { ask, stop, book } = await startTestServer();
afterAll(stop);
const { store, database } = book;

const [arun, farida] = [2, 3];
const day = later(today(), 1);
/**
 * Counts from Monday as 0, as the opening hours do: a Sunday, 0 in JavaScript, becomes (0 + 6) % 7
 * = 6.
 */
const weekday = (new Date(`${day}T00:00:00Z`).getUTCDay() + 6) % 7;

/**
 * Prepares a voucher in two steps: the server first completes the state with its next number, then
 * fills in the row by that state. What the server says of the row wins over what was typed.
 */
async function fill(series: string, product: number, more: Data): Promise<{ VVDTO: Data; row: Data }> {
  const VT = store.find('VoucherType', series)!;
  const TDTO = { VoucherTypeID: VT.VoucherTypeID, VouDate: `${today()}T00:00:00`, VouID: 0 };
  const asked = { ...VVDTO(), IsPOSMode: true, VT, TDTO, AMDto: { AccountID: 103 }, BMDTO: { BillType: 'CASH' } };
  const state = { ...asked, ...(await ask('GetMaximumVouNo', { VVDTO: asked })) };
  const row = { SNo: 1, ProductID: product, Qty: 1, ...more };
  const { BDDTO } = await ask('FillVoucherProductDetails', { BDJSON: JSON.stringify([row]), VVDTO: state });
  return { VVDTO: state, row: { ...row, ...BDDTO } };
}
/** Books an hour of somebody, and answers what the server says of it. */
async function order(SalesPersonUserID: number, time: string, series = 'Sales Order', more: Data = {}): Promise<Data> {
  const { VVDTO, row } = await fill(series, 1, { SalesPersonUserID, DeliveryDateTime: `${day}T${time}:00`, ...more });
  VVDTO.TDTO.Amount = Math.round(row.NetAmount);
  return ask('SaveVoucher', { VVDTO, BDList: [row] });
}
/**
 * Gives the starts of the unused slots, so "10:00 - 11:00" becomes "10:00". The vouchers named in
 * VouIDs do not count as taking an hour.
 */
const free = async (person: number, VouIDs = ''): Promise<string[]> => {
  const RptDTO = { FromDate: `${day}T07:00:00`, ToDate: `${day}T07:00:00`, UserIDs: String(person), VouIDs };
  const { UserScheduleList } = await ask('GetUserSchedule', { RptDTO });
  return UserScheduleList.filter(({ IsUsed }: Data) => !IsUsed).map(({ Timeslot }: Data) => Timeslot.slice(0, 5));
};

test('an hour is booked once, and is free again when its order goes', async () => {
  const hours = ['09:00', '10:00', '11:00', '12:00', '13:00', '14:00', '15:00', '16:00', '17:00'];
  expect(await free(arun)).toEqual(hours);
  const { Message, Transaction } = await order(arun, '10:00');
  expect(Message).toBe('');
  const ScreenID = idOf('PendingSalesOrder');
  const { RDTO: RptDTO } = await ask('LoadReportComboValues', { ScreenID, RptDTO: {} });
  const { ReportData } = await ask('report', { ScreenID, RptDTO });
  expect(ReportData.find(({ VouID }: Data) => VouID === Transaction.VouID)).toMatchObject({
    DeliveryDueDate: `${day}T10:00:00`,
    SalesPerson: 'Arun Selvam',
  });
  // Takes out 10:00, the second entry, in a copy; the full list is needed again below.
  expect(await free(arun)).toEqual(hours.toSpliced(1, 1));
  expect(await free(farida)).toEqual(hours);
  // Whoever changes the order may leave the hour as it is.
  expect(await free(arun, String(Transaction.VouID))).toEqual(hours);
  // 10:30 is no slot of the schedule, but it is only 30 minutes from 10:00, and an appointment
  // takes 60.
  expect((await order(arun, '10:30')).Message).toMatch(/^"Arun Selvam" is booked already on .* at 10:30/);

  // The bill for the work is no other appointment.
  const { BillingID } = database.prepare('SELECT BillingID FROM items WHERE VouID = ?').get(Transaction.VouID)!;
  // A row that refers to an earlier one is passed over by the check, so the same person and time
  // are accepted.
  expect((await order(arun, '10:00', 'Counter Sale', { RefBillingID: BillingID })).Message).toBe('');

  // The hours before and after it are free.
  for (const time of ['09:00', '11:00']) {
    // Exactly 60 minutes apart is far enough, since the search leaves out both ends of its range:
    // for 09:00 it looks between 08:00 and 10:00.
    const next = await order(arun, time);
    expect(next.Message).toBe('');
    expect(await free(arun)).not.toContain(time);
    await ask('CancelVoucher', { VouID: next.Transaction.VouID });
    expect(await free(arun)).toContain(time);
  }
});

// Both rows are in one unsaved voucher, so they are compared with each other and not with the
// database. 60 minutes apart passes, 59 does not.
test.each([
  ['11:00', ''],
  ['10:59', /is booked already on .* at 10:59/],
])('one voucher books somebody for 10:00 and %s', async (time, answer) => {
  const { VVDTO, row } = await fill('Sales Order', 1, {
    SalesPersonUserID: farida,
    DeliveryDateTime: `${day}T10:00:00`,
  });
  const next = { ...row, SNo: 2, DeliveryDateTime: `${day}T${time}:00` };
  VVDTO.TDTO.Amount = Math.round(2 * row.NetAmount);
  const { Message, Transaction } = await ask('SaveVoucher', { VVDTO, BDList: [row, next] });
  // An empty string would match any message, so success is checked with a pattern for empty text.
  expect(Message).toMatch(answer || /^$/);
  // A refused voucher has no transaction to cancel. An accepted one must go, or its hours would be
  // missing for this person in the last test.
  if (Transaction) await ask('CancelVoucher', { VouID: Transaction.VouID });
});

test('a schedule ends with the weeks that can be booked, and is for those who write bills', async () => {
  const RptDTO = { FromDate: null, ToDate: '9999-12-31', UserIDs: String(arun) };
  const { UserScheduleList } = await ask('GetUserSchedule', { RptDTO });
  // However far away the end that is asked for, the last slot lies at most 28 days from today.
  expect(UserScheduleList.at(-1).SDate.slice(0, 10) <= later(today(), 28)).toBe(true);
  const role = store.find('Role', 'Billing Clerk')!;
  // Stores a changed copy, so that the untouched role can be put back at the end.
  store.put('Role', { ...role, Screens: [{ ScreenID: idOf('PendingKOTs'), CanView: true, CanAdd: true }] });
  expect(await ask('GetUserSchedule', { RptDTO }, 'clerk')).toMatchObject({ Message: 'Permission denied.' });
  // Nor do waiters keep photographs.
  const DocDTO = { DocumentType: 'Batch', IDFieldValue: 1 };
  expect(await ask('SaveDocument', { DocDTO }, 'clerk')).toBe('Permission denied.');
  store.put('Role', role);
});

test('hours are those of the location', async () => {
  // Three days to try: open from 09:00, closed, and open from 10:30. The empty start also gives an
  // empty end.
  const Hours = ['09:00', '', '10:30'].map((StartTime) => ({ StartTime, EndTime: StartTime && '12:45' }));
  const place = store.get('Location', 1)!;
  const offered = [];
  for (const own of Hours) {
    // Only the weekday of the booked day gets hours; the other six stay empty.
    store.put('Location', { ...place, Hours: Object.assign(Array(7).fill({}), { [weekday]: own }) });
    offered.push(await free(farida));
  }
  // A slot has to end by 12:45. From 09:00 the last one starts at 11:00, as 12:00 would run until
  // 13:00; from 10:30 the last is 11:30, ending at 12:30.
  expect(offered).toEqual([['09:00', '10:00', '11:00'], [], ['10:30', '11:30']]);
});
