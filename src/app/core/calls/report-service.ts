import { inject, Service } from '@angular/core';
import { type Data, isOn } from '../../kit/data.ts';
import { Messages } from '../../kit/dialog/messages.ts';
import { Ask } from '../ask.ts';
import { ScreenIDs } from '../constants/screen-ids.ts';
import type { RptDTO } from '../records/report.ts';
import { Device } from '../session/device.ts';
import { HandOver, SESSION_CONTRACTID, SESSION_REPORT_DATA, SESSION_VOUID } from '../session/hand-over.ts';
import { ZeroIfNull } from '../session/values.ts';
import { voucherAddress } from '../session/voucher-addresses.ts';
import { reportOperations } from './report-operations.ts';
import { serviceOf } from './service.ts';

/** The screens that a drill-down leads to: on tablets and desktops, and on phones ("" opens nothing there). */
const drillDownTargets: Record<number, readonly [desktop: string, phone: string]> = {
  [ScreenIDs.ID_ButtonBatchMovement]: ['/vouchers/batch_movement', '/vouchers/batch_movement'],
  [ScreenIDs.ID_ButtonStockRegister]: ['/vouchers/stock_register', '/vouchers/MStockRegister'],
  [ScreenIDs.ID_ButtonLedger]: ['/vouchers/ledger', '/vouchers/Mledger'],
  [ScreenIDs.ID_ButtonPendingBills]: ['/vouchers/bill_receivables', '/vouchers/MbillsReceivable'],
  [ScreenIDs.ID_ButtonTrialBalance]: ['/vouchers/trialBalance', '/vouchers/MtrialBalance'],
  [ScreenIDs.ID_ButtonGSTForm3B]: ['/vouchers/GSTForms3B', ''],
  [ScreenIDs.ID_ButtonGSTDetails]: ['/vouchers/GSTFormsDetails', ''],
  [ScreenIDs.ID_ButtonCustomer]: ['/masters/customers', ''],
  [ScreenIDs.ID_ButtonVendor]: ['/masters/vendors', ''],
  [ScreenIDs.ID_ButtonOtherAccounts]: ['/masters/generalledger', ''],
  [ScreenIDs.ID_ButtonAccountMaster]: ['/masters/accounts', ''],
  [ScreenIDs.ID_ButtonProductMaster]: ['/masters/products', ''],
  [ScreenIDs.ID_ButtonProductGroupWiseNormal]: ['/vouchers/productGroupWiseNormal', ''],
  [ScreenIDs.ID_ButtonAccountWiseNormal]: ['/vouchers/accountWiseNormal', ''],
};

/** Reports and dashboard figures, and opening what a report row stands for. */
@Service()
export class ReportService extends serviceOf(reportOperations) {
  private readonly ask = inject(Ask);
  private readonly device = inject(Device);
  private readonly handOver = inject(HandOver);
  private readonly messages = inject(Messages);

  /** Opens the report or record behind a row in a new window. Account holders see their own documents only. */
  async OpenDrillDownReport(screenID: number, parameters: RptDTO, row: Data): Promise<void> {
    if (this.app.IsAccountLogin) return;
    const reply = await this.ask(this.DrillDown(screenID, parameters, row));
    const target = drillDownTargets[reply?.ScreenID]?.[this.device.isPhone() ? 1 : 0];
    if (target) this.handOver.open(target, SESSION_REPORT_DATA, JSON.stringify(reply.RDTO));
  }

  /** Opens a saved voucher: on phones in this page, elsewhere in a new window. */
  async ShowVoucher(vouID: unknown): Promise<void> {
    if (this.app.IsAccountLogin) return;
    const id = ZeroIfNull(vouID);
    if (id <= 0) return this.messages.alert('Voucher is required');
    const reply = await this.ask(this.GetVoucherTypeDetails(id));
    if (!reply) return;
    const { VoucherType, IsPOSType, Behaviour } = reply.VVDTO.VT;
    if (!this.device.isPhone()) {
      this.handOver.OpenVoucherByType(VoucherType, isOn(IsPOSType), Behaviour, SESSION_VOUID, String(id));
      return;
    }
    const address = voucherAddress(VoucherType, isOn(IsPOSType), Behaviour, true);
    await this.handOver.go(address, SESSION_VOUID, String(id));
  }

  ShowContract(record: Data): void {
    this.openById(record.ContractID, 'Contract is required', '/masters/contract');
  }

  ShowProjectTask(record: Data): void {
    this.openById(record.TaskID, 'Task is required', '/vouchers/TaskMaster');
  }

  private openById(value: unknown, missing: string, address: string): void {
    const id = ZeroIfNull(value);
    if (id > 0) this.handOver.open(address, SESSION_CONTRACTID, String(id));
    else void this.messages.alert(missing);
  }
}
