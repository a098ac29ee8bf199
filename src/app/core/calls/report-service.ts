import { Location } from '@angular/common';
import { inject, Service } from '@angular/core';
import { type Data, isOn } from '../../kit/data.ts';
import { Messages } from '../../kit/dialog/messages.ts';
import { Ask } from '../ask.ts';
import { addressOf } from '../constants/addresses.ts';
import { idOf, type Screen } from '../constants/screens.ts';
import type { RptDTO } from '../records/report.ts';
import { Device } from '../session/device.ts';
import { HandOver, SESSION_CONTRACTID, SESSION_REPORT_DATA, SESSION_VOUID } from '../session/hand-over.ts';
import { ZeroIfNull } from '../session/values.ts';
import { screenOfSeries } from '../constants/voucher-addresses.ts';
import { AuthService } from './auth-service.ts';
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
  private readonly auth = inject(AuthService);
  private readonly device = inject(Device);
  private readonly handOver = inject(HandOver);
  private readonly location = inject(Location);
  private readonly messages = inject(Messages);

  /** Whether the person may see what a screen shows. Whoever may not reads it here: the screen would only send him home. */
  async mayOpen(screen: Screen): Promise<boolean> {
    if (this.app.isAdmin()) return true;
    const rights = await this.ask(this.auth.GetRoleScreenSettings(idOf(screen)));
    if (rights && !isOn(rights.CanView)) await this.messages.alert('Permission denied.');
    return isOn(rights?.CanView);
  }

  /** Opens the report or record behind a row in a new window. Account holders see their own documents only. */
  async OpenDrillDownReport(screenID: number, parameters: RptDTO, row: Data): Promise<void> {
    if (this.app.IsAccountLogin) return;
    const reply = await this.ask(this.DrillDown(screenID, parameters, row));
    // The bills of a customer or vendor are read on the list that he stands on.
    const asked = reply?.ScreenID === idOf('PendingBills') ? screenID : reply?.ScreenID;
    const phone = this.device.isPhone();
    const target = drillDownTargets.find((screen) => idOf(screen) === asked);
    if (target && ((phone && onDesktops.includes(target)) || !(await this.mayOpen(target)))) return;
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
    const screen = screenOfSeries(reply.VVDTO.VT);
    if (screen && !(await this.mayOpen(screen))) return;
    const phone = this.device.isPhone();
    const address = screen && addressOf(screen, phone);
    if (phone) await this.handOver.go(address, SESSION_VOUID, String(id), reply.CompanyID);
    else this.handOver.open(address, SESSION_VOUID, String(id), reply.CompanyID);
  }

  ShowContract(record: Data): Promise<void> {
    return this.openById(record.ContractID, 'Contract is required', 'ContractMaster');
  }

  ShowProjectTask(record: Data): Promise<void> {
    return this.openById(record.TaskID, 'Task is required', 'TaskMaster');
  }

  private async openById(value: unknown, missing: string, screen: Screen): Promise<void> {
    const id = ZeroIfNull(value);
    if (id <= 0) return this.messages.alert(missing);
    if (await this.mayOpen(screen)) this.handOver.open(addressOf(screen), SESSION_CONTRACTID, String(id));
  }
}
