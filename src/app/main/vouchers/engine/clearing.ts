import { AMDTO } from '../../../core/records/masters.ts';
import { BMDDTO, BMDTO, TDTO } from '../../../core/records/voucher.ts';
import { ZeroIfNull } from '../../../core/session/values.ts';
import { isOn } from '../../../kit/data.ts';
import { newDate } from './rules.ts';
import type { VoucherFormEngine } from './voucher-form-engine.ts';

/** Clears the screen for the next voucher. */
export class VoucherClearing {
  private readonly form: VoucherFormEngine;

  constructor(form: VoucherFormEngine) {
    this.form = form;
  }

  async CmdNew_Click(): Promise<void> {
    const { form } = this;
    form.IsClearingVoucher = true;
    form.DisableVouNo = false;
    await this.releaseStock();
    this.clear();
    this.showNewMode();
    await form.start.begin();
    await form.tries.tell();
    form.toFirstEditor();
  }

  /** An outward voucher that was never saved may hold stock on the server. */
  private async releaseStock(): Promise<void> {
    const { form } = this;
    const { VVDTO } = form;
    const holds = isOn(VVDTO.TempAffectStock) && !isOn(VVDTO.OnHold) && form.behaviour === 1;
    if (holds && isOn(VVDTO.IsNew) && ZeroIfNull(VVDTO.TDTO.VouID) > 0)
      await form.ask(form.service.DeleteVoucher(VVDTO.TDTO.VouID, form.PDCMode));
  }

  private clear(): void {
    const { form } = this;
    const { VVDTO, company, app } = form;
    const { VoucherTypeID, LocationCompanyID, ContraID } = VVDTO.TDTO;
    form.rows.forget();
    VVDTO.TDTO = {
      ...TDTO(),
      VouID: 0,
      Amount: 0,
      CurrencyID: company.CurrencyID,
      ForexRate: 1,
      VouDate: (isOn(VVDTO.VSets?.DisableCurrentDateForNewVoucher) && form.LastDate) || newDate(form),
      VoucherTypeID: VoucherTypeID || form.VoucherTypeList[0]?.VoucherTypeID,
      LocationCompanyID: LocationCompanyID || company.LocationCompanyID,
      // Of a receipt that was only looked at, the next one takes nothing over.
      ...(form.isReceiptOrPayment() && isOn(VVDTO.IsNew) && ContraID && { ContraID }),
    };
    VVDTO.BMDTO = { ...BMDTO(), TaxCodeID: 0 };
    if (form.ShowInvoiceDate) VVDTO.BMDTO.InvoiceDate = VVDTO.TDTO.VouDate;
    VVDTO.BMDDTO = BMDDTO();
    form.TypedCode = '';
    Object.assign(VVDTO, {
      ReferenceVouID: 0,
      ReturnOf: 0,
      TakenOut: [],
      IsPartyAnew: false,
      ImportMode: false,
      ImportVouID: 0,
      ImportVoucherType: '',
      CopyMode: false,
      CmbTypeText: 'SALES',
      TxtProductCodeText: '',
      TxtRateText: '',
      LayoutRateVisible: false,
      HText: '',
      WrittenAt: '',
      StaysOnAccount: '',
      TxtPrintCountText: 0,
      LblForexTotalVisible: false,
      ForexTotal: 0,
      AccountDetails: '',
      ContraAccountName: '',
      TxtAccountBalanceText: '',
      TxtOldGoldText: '',
      TxtOldSilverText: '',
      TaxCodeTaxRate: 0,
      TaxCodeAdditionalTaxRate: 0,
      TaxCodeSurchargeRate: 0,
    });
    for (const expense of VVDTO.ExpensesCombo ?? []) expense.Amount = 0;

    for (const list of [
      'BDList',
      'LedgerList',
      'ListOfBMPDTO',
      'OutstandingList',
      'StockLedgerList',
      'BatchList',
    ] as const)
      form[list] = [];
    if (!app.IsAccountLogin) {
      form.loading.showAddresses({});
      VVDTO.AMDto = AMDTO();
    }
    form.offerRow();
    form.header.showStatType();
    form.InvoiceAmount = 0;
    form.totals.BillingSummary();
  }

  showNewMode(): void {
    const { VVDTO } = this.form;
    for (const command of ['CancelEdit', 'Edit', 'MakeInvoice', 'Print', 'Delete', 'Cancel'] as const)
      VVDTO[`Cmd${command}Visible`] = false;
    for (const command of ['Save', 'New', 'Previous', 'Next'] as const) VVDTO[`Cmd${command}Visible`] = true;
  }
}
