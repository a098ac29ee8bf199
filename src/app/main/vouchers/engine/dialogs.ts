import { RptDTO } from '../../../core/records/report.ts';
import type { BDDTO } from '../../../core/records/voucher.ts';
import { ZeroIfNull } from '../../../core/session/values.ts';
import { isOn } from '../../../kit/data.ts';
import { type DialogKind, dialogKind } from '../../../kit/dialog/dialog.ts';
import { dateFilter } from '../../../shared/dialogs/searches.ts';
import type { VoucherFormEngine } from './voucher-form-engine.ts';

/** A dialog of the voucher works on the engine itself, and answers true after Proceed. */
const popup = (title: DialogKind<VoucherFormEngine>['title'], size: DialogKind['size'], load: DialogKind['load']) =>
  dialogKind<VoucherFormEngine, true>({ title, size, load });

const popups = {
  warehouses: popup(
    (form) => `Stock: ${form.CurrentElement?.ProductName}`,
    ['600px', '480px'],
    () => import('../dialogs/warehouses.ts').then((m) => m.WarehouseInwardDialog),
  ),
  batches: popup(
    (form) => `Stock: ${form.CurrentElement?.ProductName}`,
    ['100vw', '85vh'],
    () => import('../dialogs/batches.ts').then((m) => m.BatchInwardDialog),
  ),
  payments: popup('Payment Details', ['720px', '480px'], () =>
    import('../dialogs/payments.ts').then((m) => m.MopListDialog),
  ),
  billwise: popup(
    (form) => `Outstanding: ${form.VVDTO.AMDto.AccountName}`,
    ['1900px', '90vh'],
    () => import('../dialogs/billwise.ts').then((m) => m.AdjustmentDialog),
  ),
  pending: popup('Pending Details', ['80vw', '80vh'], () =>
    import('../dialogs/pending.ts').then((m) => m.PendingDetailsDialog),
  ),
  preview: popup('Print Preview', ['100vw', '100vh'], () =>
    import('../dialogs/print-view.ts').then((m) => m.PrintViewDialog),
  ),
  printOptions: popup('Print Options', ['400px'], () =>
    import('../dialogs/print-options.ts').then((m) => m.PrintOptionsDialog),
  ),
  otherDetails: popup('Other Details', ['900px'], () =>
    import('../dialogs/other-details.ts').then((m) => m.OtherDetailsDialog),
  ),
  cancellation: popup('Cancellation Reason', ['50vw'], () =>
    import('../dialogs/cancel-voucher.ts').then((m) => m.CancelVoucherDialog),
  ),
};

const trackable = [
  'MANUAL TRACKING',
  'AUTO TRACKING (SET)',
  'AUTO TRACKING (UNIQUE)',
  'MATERIAL',
  'MATERIAL MANUAL TRACKING',
  'IMEI TRACKING',
  'METAL',
  'CONSIGNMENT',
];

/** Opens the voucher's dialogs, prepares what they need, and goes on when the person proceeded. */
export class VoucherDialogs {
  private readonly form: VoucherFormEngine;

  constructor(form: VoucherFormEngine) {
    this.form = form;
  }

  private async proceeds(kind: keyof typeof popups, typed?: string): Promise<boolean> {
    return (await this.form.dialogs.open(popups[kind], this.form, typed)) === true;
  }

  /** The quantities of a row that is split over warehouses or batches. What was typed to come here is the first of them. */
  async OpenPopup(row: BDDTO, typed?: string): Promise<void> {
    const { form } = this;
    if (form.rows.isEmpty(row)) return;
    // The dialog starts from the server's last word on the row, and with its product.
    await form.rows.calculated();
    await form.busy.during(form.rows.loadProduct(row.ProductID!));
    form.CurrentElement = row;
    form.VVDTO.PDto = form.rows.GetPDTO(row.ProductID);
    const recalculate = () => {
      if (isOn(form.VVDTO.CmdSaveVisible)) form.rows.ColQtyChanged(row, () => undefined);
    };
    if (isOn(row.EnableWarehousePopup)) {
      await this.proceeds('warehouses', typed);
      recalculate();
    } else if (isOn(row.EnableBatchPopup)) {
      this.SetBatchPopupParameters(row);
      if (!(await this.proceeds('batches', typed))) return;
      if (!isOn(form.VVDTO.IsPOSMode)) return recalculate();
      form.VVDTO.ShowBatchPopup = false;
      await form.rows.GetProductID();
    }
  }

  private SetBatchPopupParameters(row: BDDTO): void {
    const { form } = this;
    const { VVDTO, VoucherType, company } = form;
    const type = VVDTO.PDto.ProductType ?? '';
    const outward = form.behaviour === 1;
    if (
      VoucherType === 'Opening Stock' ||
      (VoucherType === 'Receive From Jobber' && row.BatchID) ||
      (VoucherType !== 'Location Inward' && outward) ||
      (isOn(company.MaintainBatchwiseForAllProducts) && !type.startsWith('AUTO TRACKING'))
    )
      VVDTO.ShowBatchNameColumn = true;
    if (
      (outward && (type === 'CONSIGNMENT' || isOn(company.DisableMultipleBatchSelectionInOutward))) ||
      isOn(VVDTO.ProductCodeAsBarcodeMode)
    )
      VVDTO.IsSingleBatch = true;
    const cut = isOn(VVDTO.MainTransactionTypeIsSales) && ['MATERIAL', 'MATERIAL MANUAL TRACKING'].includes(type);
    const ordered = (VoucherType === 'Sale' || VoucherType === 'Purchase') && ZeroIfNull(row.POBillingID) !== 0;
    Object.assign(VVDTO, {
      OldUnitID: row.UnitID,
      OldBatchID: row.BatchID,
      BilledQty: row.Qty,
      AltQty: row.GrossWeight,
      MatLength: cut ? row.Unit : 0,
      MatPCs: cut ? row.Qty : 0,
      MaxOrderQty: ordered ? row.Qty : 0,
      ...(!ordered && { MaxOrderFree: 0 }),
    });
  }

  IsProductTrackable(productType: string): boolean {
    return trackable.includes(productType);
  }

  IsPCsAndWeightColumnVisibleInBatchPopup(productType: string): boolean {
    return productType === 'METAL' || productType === 'BEADING';
  }

  /** Whether the person says how the money came: nothing is paid for returned goods that are exchanged. */
  takesPayments(): boolean {
    const { VVDTO, VoucherType, company } = this.form;
    if (VoucherType !== 'Sale Return') return true;
    const exchange = ZeroIfNull(company.ExchangeAccountID);
    const exchanged =
      exchange > 0 && (VVDTO.AMDto.AccountID === exchange || isOn(company.MaintainSalesReturnWithExchangeAccount));
    return !exchanged && isOn(VVDTO.VT.AffectLedger);
  }

  /** How the money came. Proceed saves the voucher. */
  async ShowPaymentDetails(): Promise<void> {
    const { form } = this;
    const { VVDTO, VoucherType, app, messages } = form;
    const { TDTO, VSets, AMDto } = VVDTO;
    if (isOn(VSets?.BlockCashModeOfPayments) && isOn(VSets?.BlockCardModeOfPayments) && !AMDto.AccountID)
      return messages.alert('Invalid A/c Name');
    if (!this.takesPayments()) return;
    const refund = ZeroIfNull(TDTO.Amount) < 0 && !isOn(VSets?.AllowZeroValueInVoucher) && VoucherType !== 'Sale';
    if (refund && !isOn(app.User.CanAllowRefundInPOS)) return messages.alert('Amount cannot be negative');
    // Credit notes that were chosen there pay nothing unless the payments were accepted.
    const before = form.OutstandingList;
    if (await this.proceeds('payments')) await form.saving.CmdSave_Click();
    else form.OutstandingList = before;
  }

  /** Which bills the voucher settles, for parties whose bills are followed one by one. */
  async ShowBillwise(): Promise<void> {
    const { form } = this;
    const { AMDto, TDTO } = form.VVDTO;
    const amount = ZeroIfNull(TDTO.Amount);
    if (isOn(form.company.DisableBillwise) || !isOn(AMDto.IsBillwiseOn) || !AMDto.AccountID || amount <= 0) return;
    form.AdjustmentAmount = amount * form.behaviour;
    await this.proceeds('billwise');
  }

  /** The credit notes that pay a voucher; undefined when none were chosen. */
  async chooseNotes(amount: number): Promise<number | undefined> {
    const { form } = this;
    const { AMDto, TDTO } = form.VVDTO;
    if (isOn(form.company.DisableBillwise) || !isOn(AMDto.IsBillwiseOn) || !AMDto.AccountID) return undefined;
    if (ZeroIfNull(TDTO.Amount) <= 0) return undefined;
    Object.assign(form, { AdjustmentAmount: amount, AdjustmentFromMOP: true });
    const chosen = await this.proceeds('billwise');
    form.AdjustmentFromMOP = false;
    return chosen ? form.AdjustmentAmount : undefined;
  }

  async OpenPendingItemPopup(): Promise<void> {
    if (!(await this.proceeds('pending'))) return;
    this.form.totals.BillingSummary();
    this.form.rows.CheckAndAddRow();
  }

  async PrintToPrinter(): Promise<void> {
    await this.proceeds('preview');
  }

  async ShowPrintOptions(id: number): Promise<void> {
    Object.assign(this.form, { PrintVouID: id, DirectPrint: false });
    await this.proceeds('printOptions');
  }

  async ShowOtherDetails(): Promise<void> {
    await this.proceeds('otherDetails');
  }

  /** Asks why, then cancels the voucher. */
  async ShowCancellationReason(): Promise<void> {
    if (await this.proceeds('cancellation')) await this.form.commands.cancelVoucher();
  }

  /** The type into which a voucher is copied; undefined when none was chosen. */
  async chooseVoucherType(): Promise<string | undefined> {
    const { dialogs, VoucherType } = this.form;
    const choice = await dialogs.open(dateFilter, { ...RptDTO(), VoucherType, DeliveryMode: 1 });
    return choice?.VoucherType || undefined;
  }
}
