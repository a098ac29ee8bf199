import { TestBed } from '@angular/core/testing';
import { Messages } from '../../kit/dialog/messages.ts';
import { idOf } from '../constants/screens.ts';
import { RptDTO } from '../records/report.ts';
import { ReportService } from './report-service.ts';

afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

const bill = { VVDTO: { VT: { Kind: 'Counter Sale', VoucherType: 'Sale' } } };
const ledger = { ScreenID: idOf('Ledger'), RDTO: {} };

it.each<[string, (reports: ReportService) => Promise<void>, string]>([
  ['bill', (reports) => reports.ShowVoucher(7), '/vouchers/saleInvoice'],
  ['ledger', (reports) => reports.OpenDrillDownReport(idOf('TrialBalance'), RptDTO(), {}), '/vouchers/ledger'],
  ['contract', (reports) => reports.ShowContract({ ContractID: 7 }), '/masters/contract'],
])('opens the %s behind a row for those who may see it, and tells all others', async (_, open, address) => {
  let CanView = false;
  const replies: Record<string, () => unknown> = {
    GetVoucherTypeDetails: () => bill,
    DrillDown: () => ledger,
    GetRoleScreenSettings: () => ({ CanView, CanAdd: true }),
  };
  const answer = async (asked: string) => new Response(JSON.stringify(replies[asked.split('/').at(-1)!]()));
  vi.stubGlobal('fetch', answer);
  const window = vi.spyOn(globalThis, 'open').mockReturnValue(globalThis as unknown as Window);
  const alert = vi.spyOn(TestBed.inject(Messages), 'alert').mockResolvedValue();
  const reports = TestBed.inject(ReportService);
  await open(reports);
  expect([window.mock.calls, alert.mock.calls]).toEqual([[], [['Permission denied.']]]);
  CanView = true;
  await open(reports);
  expect(window.mock.calls.map(([opened]) => opened)).toEqual([address]);
});
