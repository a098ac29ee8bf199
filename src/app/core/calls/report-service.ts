import { Location } from '@angular/common';
import { inject, Service } from '@angular/core';
import type { Data } from '../../kit/data.ts';
import { Messages } from '../../kit/dialog/messages.ts';
import { Ask } from '../ask.ts';
import { addressOf } from '../constants/addresses.ts';
import { idOf, type Screen } from '../constants/screens.ts';
import type { RptDTO } from '../records/report.ts';
import { Device } from '../session/device.ts';
import { HandOver, SESSION_CONTRACTID, SESSION_REPORT_DATA, SESSION_VOUID } from '../session/hand-over.ts';
import { ZeroIfNull } from '../session/values.ts';
import { seriesAddress } from '../constants/voucher-addresses.ts';
import { reportOperations } from './report-operations.ts';
import { serviceOf } from './service.ts';

/** Returns and masters are no work for a phone. */
const onDesktops: readonly Screen[] = [
  'GSTForm3B',
  'GSTDetails',
  'Customer',
  'Vendor',
  'OtherAccounts',
  'AccountMaster',
  'ProductMaster',
];
/** The screens that a drill-down leads to, by the one that the server names. */
const drillDownTargets: readonly Screen[] = [
  ...onDesktops,
  'BatchMovement',
  'StockRegister',
  'Ledger',
  'BillsReceivable',
  'BillsPayable',
  'TrialBalance',
  'ProductGroupWiseNormal',
  'AccountWiseNormal',
  'DayBook',
  'ReceiptRegister',
  'PaymentRegister',
  'ProfitLoss',
  'StockSummary',
];

/** Reports and dashboard figures, and opening what a report row stands for. */
@Service()
export class ReportService extends serviceOf(reportOperations) {
  private readonly ask = inject(Ask);
  private readonly device = inject(Device);
  private readonly handOver = inject(HandOver);
  private readonly location = inject(Location);
  private readonly messages = inject(Messages);

  /** Opens the report or record behind a row in a new window. Account holders see their own documents only. */
  async OpenDrillDownReport(screenID: number, parameters: RptDTO, row: Data): Promise<void> {
    if (this.app.IsAccountLogin) return;
    const reply = await this.ask(this.DrillDown(screenID, parameters, row));
    // The bills of a customer or vendor are read on the list that he stands on.
    const asked = reply?.ScreenID === idOf('PendingBills') ? screenID : reply?.ScreenID;
    const phone = this.device.isPhone();
    const target = drillDownTargets.find((screen) => idOf(screen) === asked);
    if (phone && target && onDesktops.includes(target)) return;
    // A day or a month of a report is read on the same screen.
    const address = target ? addressOf(target, phone) : asked === screenID && this.location.path();
    if (address) this.handOver.open(address, SESSION_REPORT_DATA, JSON.stringify(reply!.RDTO));
  }

  /** Opens a saved voucher: on phones in this page, elsewhere in a new window. */
  async ShowVoucher(vouID: unknown): Promise<void> {
    if (this.app.IsAccountLogin) return;
    const id = ZeroIfNull(vouID);
    if (id <= 0) return this.messages.alert('Voucher is required');
    const reply = await this.ask(this.GetVoucherTypeDetails(id));
    if (!reply) return;
    const phone = this.device.isPhone();
    const address = seriesAddress(reply.VVDTO.VT, phone);
    if (phone) await this.handOver.go(address, SESSION_VOUID, String(id));
    else this.handOver.open(address, SESSION_VOUID, String(id));
  }

  ShowContract(record: Data): void {
    this.openById(record.ContractID, 'Contract is required', addressOf('ContractMaster'));
  }

  ShowProjectTask(record: Data): void {
    this.openById(record.TaskID, 'Task is required', addressOf('TaskMaster'));
  }

  private openById(value: unknown, missing: string, address: string): void {
    const id = ZeroIfNull(value);
    if (id > 0) this.handOver.open(address, SESSION_CONTRACTID, String(id));
    else void this.messages.alert(missing);
  }
}
