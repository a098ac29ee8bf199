import { TestBed } from '@angular/core/testing';
import { voucherKinds } from '../../../core/constants/voucher-kinds.ts';
import { Device } from '../../../core/session/device.ts';
import type { Data } from '../../../kit/data.ts';
import type { Questions } from './questions.ts';
import { VoucherFormEngine } from './voucher-form-engine.ts';

/** A voucher whose party has earlier documents, and what the person reads once they were offered. */
async function offered(pending: Questions['pending'], ReportData: Data[]): Promise<string[]> {
  TestBed.configureTestingModule({ providers: [{ provide: Device, useValue: {} }] });
  const questions: Partial<Questions> = { pending };
  const form = TestBed.runInInjectionContext(() => new VoucherFormEngine(voucherKinds.Sale, questions as Questions));
  Object.assign(form.VVDTO, { AMDto: { AccountID: 104, AccountName: 'Mullai' }, CmdSaveVisible: true });
  vi.spyOn(form, 'ask').mockResolvedValue({ ReportData });
  const told = vi.spyOn(form.messages, 'remind').mockReturnValue();
  await form.loading.FillAccountDetails(true);
  return told.mock.calls.map(([text]) => text);
}

test('who leaves labour out of a job card reads so, but free goods wait for what they belong to', async () => {
  const rows = [{ ProductID: 1, RefBillingID: 1 }];
  const told = await offered(
    async ({ state }) => ({ rows, batches: [], state }),
    [
      { BillingID: 1, DocNo: 'Job Card 7', ProductName: 'Display', Rate: 900 },
      { BillingID: 2, DocNo: 'Job Card 7', ProductName: 'Labour', Rate: 0 },
      { BillingID: 3, DocNo: 'Job Card 7', ProductName: 'Cup', Rate: 0, IsFree: true },
      { BillingID: 4, DocNo: 'Job Card 8', ProductName: 'Battery', Rate: 300 },
    ],
  );
  expect(told).toEqual(['Still open for Mullai: Labour']);
});

test('who scans an article in place of taking over its order reads that it is open', async () => {
  const scansOn: Questions['pending'] = async ({ passed }) => void passed?.();
  const told = await offered(scansOn, [{ BillingID: 1, DocNo: 'Sales Order 10', ProductName: 'Chain' }]);
  expect(told).toEqual(['Still open for Mullai: Sales Order 10. Choose the party again to take it over.']);
});
