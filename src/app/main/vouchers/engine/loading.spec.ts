import { TestBed } from '@angular/core/testing';
import { voucherKinds } from '../../../core/constants/voucher-kinds.ts';
import { Device } from '../../../core/session/device.ts';
import type { Data } from '../../../kit/data.ts';
import type { Questions } from './questions.ts';
import { VoucherFormEngine } from './voucher-form-engine.ts';

/** A voucher whose party has earlier documents, and what the person reads each time he has answered the list of them. */
async function offered(ReportData: Data[], ...answers: Questions['pending'][]): Promise<unknown[]> {
  TestBed.configureTestingModule({ providers: [{ provide: Device, useValue: {} }] });
  const questions: Partial<Questions> = { pending: (asked) => answers.shift()!(asked) };
  const form = TestBed.runInInjectionContext(() => new VoucherFormEngine(voucherKinds.Sale, questions as Questions));
  Object.assign(form.VVDTO, { AMDto: { AccountID: 104, AccountName: 'Mullai' }, CmdSaveVisible: true });
  vi.spyOn(form, 'ask').mockResolvedValue({ ReportData });
  const read: unknown[] = [];
  while (answers.length) {
    await form.loading.FillAccountDetails(true);
    read.push(form.messages.noticed()?.text);
  }
  return read;
}

const takesFirst: Questions['pending'] = async ({ state }) => ({
  rows: [{ ProductID: 1, RefBillingID: 1 }],
  batches: [],
  state,
});

test('who leaves labour out of a job card reads so, but free goods wait for what they belong to', async () => {
  const lines = [
    { BillingID: 1, DocNo: 'Job Card 7', ProductName: 'Display', Rate: 900 },
    { BillingID: 2, DocNo: 'Job Card 7', ProductName: 'Labour', Rate: 0 },
    { BillingID: 3, DocNo: 'Job Card 7', ProductName: 'Cup', Rate: 0, IsFree: true },
    { BillingID: 4, DocNo: 'Job Card 8', ProductName: 'Battery', Rate: 300 },
  ];
  expect(await offered(lines, takesFirst)).toEqual(['Still open for Mullai: Labour']);
});

test('who scans an article in place of taking over its order reads that it is open, until he does so after all', async () => {
  const scansOn: Questions['pending'] = async ({ passed }) => void passed?.();
  const told = await offered([{ BillingID: 1, DocNo: 'Sales Order 10', ProductName: 'Chain' }], scansOn, takesFirst);
  expect(told).toEqual(['Still open for Mullai: Sales Order 10. Choose the party again to take it over.', undefined]);
});

test.each([
  ['the next party has his own addresses', {}, undefined],
  ['goods of an order go where that says', { RefBillingID: 7 }, 2],
])('once a party is taken out, %s', async (_, row, address) => {
  TestBed.configureTestingModule({ providers: [{ provide: Device, useValue: {} }] });
  const form = TestBed.runInInjectionContext(() => new VoucherFormEngine(voucherKinds.Sale, {} as Questions));
  Object.assign(form, { IsClearingVoucher: false, BDList: [{ ProductID: 1, ...row }] });
  Object.assign(form.VVDTO, { AMDto: { AccountID: 104 }, BMDTO: { BillingAddressID: 2, ShippingAddressID: 2 } });
  await form.loading.chooseParty();
  expect(form.VVDTO.BMDTO).toEqual({ BillingAddressID: address, ShippingAddressID: address });
});
