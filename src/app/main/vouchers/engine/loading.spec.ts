import { TestBed } from '@angular/core/testing';
import { voucherKinds } from '../../../core/constants/voucher-kinds.ts';
import { Device } from '../../../core/session/device.ts';
import type { Questions } from './questions.ts';
import { VoucherFormEngine } from './voucher-form-engine.ts';

test('who leaves labour out of a job card reads so, but free goods wait for what they belong to', async () => {
  TestBed.configureTestingModule({ providers: [{ provide: Device, useValue: {} }] });
  const rows = [{ ProductID: 1, RefBillingID: 1 }];
  const questions: Partial<Questions> = { pending: async ({ state }) => ({ rows, batches: [], state }) };
  const form = TestBed.runInInjectionContext(() => new VoucherFormEngine(voucherKinds.Sale, questions as Questions));
  Object.assign(form.VVDTO, { AMDto: { AccountID: 104, AccountName: 'Mullai' }, CmdSaveVisible: true });
  const ReportData = [
    { BillingID: 1, DocNo: 'Job Card 7', ProductName: 'Display', Rate: 900 },
    { BillingID: 2, DocNo: 'Job Card 7', ProductName: 'Labour', Rate: 0 },
    { BillingID: 3, DocNo: 'Job Card 7', ProductName: 'Cup', Rate: 0, IsFree: true },
    { BillingID: 4, DocNo: 'Job Card 8', ProductName: 'Battery', Rate: 300 },
  ];
  vi.spyOn(form, 'ask').mockResolvedValue({ ReportData });
  const told = vi.spyOn(form.messages, 'remind').mockReturnValue();
  await form.loading.FillAccountDetails(true);
  expect(told.mock.calls).toEqual([['Still open for Mullai: Labour']]);
});
