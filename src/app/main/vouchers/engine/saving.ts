import { ScreenIDs } from '../../../core/constants/screen-ids.ts';
import { AMDTO } from '../../../core/records/masters.ts';
import { BMDDTO, BMDTO, TDTO } from '../../../core/records/voucher.ts';
import { RoundValue, ZeroIfNull } from '../../../core/session/values.ts';
import { type Data, isOn } from '../../../kit/data.ts';
import { unreadEditor } from '../../../kit/form/form.ts';
import { fixedCashDiscount, newDate } from './rules.ts';
import type { VoucherFormEngine } from './voucher-form-engine.ts';

/** The last entry names the field in which the person mends it. */
type Rule = [message: string, broken: (form: VoucherFormEngine) => unknown, field?: string];

const sum = (rows: readonly Data[], field: string) => rows.reduce((total, row) => total + ZeroIfNull(row[field]), 0);

/** Money counts as equal when it is so in the currency's own decimals. */
const differ = (form: VoucherFormEngine, one: number, other: number) =>
  RoundValue(one - other, Math.max(2, form.company.CurrencyDecimal ?? 2)) !== 0;

/** What a voucher must be before it is saved. The first broken rule is the one that is told. */
const rules: Rule[] = [
  [
    'Permission denied.',
    (form) =>
      ZeroIfNull(form.VVDTO.TDTO.VouID) === 0 &&
      !form.rights.may('CanAdd') &&
      !(form.app.IsAccountLogin && form.VoucherType === 'Sale Order'),
  ],
  [
    'Account is required',
    ({ VVDTO, VoucherType }) =>
      VoucherType !== 'Journal' &&
      !isOn(VVDTO.IsBranchInOutVoucher) &&
      isOn(VVDTO.TabAccountInfoVisible) &&
      !VVDTO.AMDto.AccountID &&
      !(isOn(VVDTO.IsPOSMode) && !isOn(VVDTO.AccountNameRequired)),
    'VVDTO.AMDto.AccountName',
  ],
  [
    'Dr/Cr Amount cannot be zero.',
    (form) => form.isLedgerOnly() && (!sum(form.LedgerList, 'Debit') || !sum(form.LedgerList, 'Credit')),
  ],
  [
    'Debit And Credit Should Be Equal',
    (form) => form.isLedgerOnly() && differ(form, sum(form.LedgerList, 'Debit'), sum(form.LedgerList, 'Credit')),
  ],
  [
    'Profit & Loss Account Cannot Be Used In Regular Entries',
    (form) =>
      form.isLedgerOnly() &&
      !isOn(form.VVDTO.TDTO.IsTransferEntry) &&
      form.LedgerList.some((row) => row.AccountID && row.AccountID === form.company.ProfitLossAccountID),
  ],
  [
    'Voucher should have atleast one item.',
    (form) => !form.IsAccountingVoucher() && !form.BDList.some((row) => ZeroIfNull(row.ProductID) > 0),
  ],
  [
    'Amount cannot be zero.',
    ({ VVDTO, app }) =>
      ZeroIfNull(VVDTO.TDTO.Amount) === 0 &&
      !isOn(VVDTO.VSets?.AllowZeroValueInVoucher) &&
      !isOn(VVDTO.VSets?.HideRateAndAmountOptions) &&
      !app.IsAccountLogin,
  ],
  [
    "Amount doesnot matches with supplier's invoice amount",
    (form) =>
      form.VoucherType === 'Purchase' &&
      !isOn(form.company.DisableSupplierBillAmountCheck) &&
      differ(form, form.InvoiceAmount, ZeroIfNull(form.VVDTO.TDTO.Amount)),
    'InvoiceAmount',
  ],
  [
    'Enter P.O.Details',
    (form) =>
      isOn(form.company.PODetailsRequired) &&
      !form.VVDTO.BMDDTO.PONo &&
      form.behaviour === 1 &&
      isOn(form.VVDTO.MainTransactionTypeIsSales),
  ],
  [
    'Sales Person is required.',
    ({ VVDTO }) =>
      isOn(VVDTO.VSets?.SalesPersonRequired) && isOn(VVDTO.LblSalespersonVisible) && !VVDTO.TDTO.SalesPersonUserID,
    'VVDTO.TDTO.SalesPersonUserID',
  ],
  ['Invalid Document Number.', (form) => form.ShowInvoiceNo && !form.VVDTO.TDTO.DocNo, 'VVDTO.TDTO.DocNo'],
];

/** Rules that stand before all others and end a save even where nothing could be saved. */
const gstJournalRules: Rule[] = [
  ['Account is required.', ({ VVDTO }) => !VVDTO.AMDto.AccountID],
  ['Expense / Asset account is required.', ({ VVDTO }) => !VVDTO.TDTO.ContraID],
  ['Stat Type is required.', ({ VVDTO }) => !VVDTO.TDTO.GSTStatType],
  [
    'This Account Doesnot Have GST No. It Should Be A Reverse Charge Entry.',
    ({ VVDTO }) =>
      VVDTO.ScreenID === ScreenIDs.ID_ButtonGSTInward && !VVDTO.AMDto.QueryGSTNo && VVDTO.TDTO.GSTStatType === 5,
  ],
  ['Doc No. is required.', ({ VVDTO }) => !VVDTO.TDTO.DocNo],
  ['Amount cannot be zero.', ({ VVDTO }) => !VVDTO.TDTO.Amount],
];
const typeRules: Rule[] = [
  [
    'From/To Warehouse is required.',
    ({ VoucherType, VVDTO: { BMDDTO } }) =>
      VoucherType === 'Stock Transfer' && !(BMDDTO.FromWarehouseID && BMDDTO.ToWarehouseID),
    'VVDTO.BMDDTO.FromWarehouseID',
  ],
  [
    'From/To Warehouse cannot be same.',
    ({ VoucherType, VVDTO: { BMDDTO } }) =>
      VoucherType === 'Stock Transfer' && BMDDTO.FromWarehouseID === BMDDTO.ToWarehouseID,
    'VVDTO.BMDDTO.ToWarehouseID',
  ],
  [
    'Cannot Save Location Inward Voucher directly. Use Location Outward to generate Location Inward entry.',
    ({ VoucherType }) => VoucherType === 'Location Inward',
  ],
];

const firstBroken = (list: readonly Rule[], form: VoucherFormEngine) =>
  list.find(([, broken]) => broken(form))?.[0] ?? '';

/** Saves the voucher and clears the form for the next. */
export class VoucherSaving {
  private readonly form: VoucherFormEngine;

  constructor(form: VoucherFormEngine) {
    this.form = form;
  }

  /** "" when the voucher may be saved, otherwise what is wrong with it. */
  ValidateVoucher(): string {
    const { form } = this;
    const { VVDTO, app } = form;
    if (app.IsAccountLogin && app.AccountID > 0 && !VVDTO.AMDto.AccountID) VVDTO.AMDto.AccountID = app.AccountID;
    // The amount box can be typed into, but a voucher is worth what its rows say.
    if (form.isLedgerOnly()) VVDTO.TDTO.Amount = sum(form.LedgerList, 'Credit');
    else if (!form.IsAccountingVoucher())
      VVDTO.TDTO.Amount = RoundValue(form.TotalValue + ZeroIfNull(VVDTO.BMDTO.Round), 2);
    return firstBroken(rules, form);
  }

  async CmdSave_Click(): Promise<void> {
    const { form } = this;
    if (form.DisableBtnSave) return;
    const early = firstBroken([...(form.isGstJournal() ? gstJournalRules : []), ...typeRules], form);
    if (early) return this.tell(early);
    if (form.isGstJournal() && this.lacksReferences()) return form.popups.ShowBillwise();
    if (!isOn(form.VVDTO.CmdSaveVisible) && form.VoucherType !== 'Opening Balance') return;
    const unread = unreadEditor(document);
    if (unread) return unread.focus();

    form.DisableBtnSave = true;
    try {
      // Every row has the server's last word before the voucher is judged and sent.
      if (!(await form.rows.settled())) return;
      const problem = this.ValidateVoucher();
      if (problem) return await this.tell(problem);
      this.complete();
      if (this.paymentsMissing()) {
        form.DisableBtnSave = false;
        return await form.popups.ShowPaymentDetails();
      }
      await this.send();
    } finally {
      form.DisableBtnSave = false;
    }
  }

  /** Says what is wrong, and leads to where it is mended. */
  private async tell(problem: string): Promise<void> {
    await this.form.messages.alert(problem);
    const [, , field] = [...typeRules, ...rules].find(([message]) => message === problem) ?? [];
    document.querySelector<HTMLElement>(`[name="${field}"]`)?.focus();
  }

  private lacksReferences(): boolean {
    const { form } = this;
    const { AMDto, TDTO } = form.VVDTO;
    return (
      !!AMDto.AccountID &&
      isOn(AMDto.IsBillwiseOn) &&
      !isOn(form.company.DisableBillwise) &&
      differ(form, sum(form.OutstandingList, 'Amount'), ZeroIfNull(TDTO.Amount) * form.behaviour)
    );
  }

  private complete(): void {
    const { form } = this;
    const { TDTO, BMDTO, AMDto } = form.VVDTO;
    if (!TDTO.VouID || isOn(form.VVDTO.IsNew)) TDTO.QueryVouNo = TDTO.VouNo;
    TDTO.AccountID = AMDto.AccountID;
    if (form.VoucherType !== 'Journal') BMDTO.Expenses = form.totals.GetTotalExpenses();
  }

  /** Where the person has to say how the money came, the payments must add up to what is due. */
  private paymentsMissing(): boolean {
    const { form } = this;
    const { VVDTO, company } = form;
    const ledger = isOn(VVDTO.AffectLedger);
    const advance = isOn(VVDTO.LblAdvanceVisible) && !ledger;
    const required =
      (advance &&
        ZeroIfNull(VVDTO.BMDDTO.Advance) !== 0 &&
        !isOn(company.PostAdvanceAmountInSalesPersonAccount) &&
        !isOn(VVDTO.LblLocationCompanyVisible)) ||
      (ledger && VVDTO.BMDTO.BillType === 'OTHERS') ||
      (ledger && isOn(VVDTO.MainTransactionTypeIsSales) && isOn(company.ShowProductGroupTaxSummaryInDayGlance));
    const due = ZeroIfNull(advance ? VVDTO.BMDDTO.Advance : VVDTO.TDTO.Amount);
    return required && form.popups.takesPayments() && differ(form, sum(form.ListOfBMPDTO, 'Amount'), due);
  }

  private async send(): Promise<void> {
    const { form } = this;
    const { VVDTO, app } = form;
    const reply = await form.ask(
      form.service.SaveVoucher(
        VVDTO.ScreenID,
        form.PDCMode,
        VVDTO,
        form.BDList,
        form.OutstandingList,
        VVDTO.ExpensesCombo,
        form.StockLedgerList,
        form.BatchList,
        form.ListOfBMPDTO,
        form.LedgerList,
      ),
      { failure: 'Error in Save Voucher.' },
    );
    if (!reply) return;
    if (!isOn(VVDTO.IsPOSMode)) form.messages.notice('Voucher saved successfully');

    // The next number brings new settings, so what follows the save is decided before.
    const { PrintAfterSave, PrintConfirmation, DoNotClearAfterSave } = VVDTO.VTLoc ?? {};
    const prints = (isOn(PrintAfterSave) || isOn(PrintConfirmation)) && !isOn(VVDTO.ApprovalPendingForThisVoucher);
    const reopens = isOn(DoNotClearAfterSave) && !form.ParamVouID;
    const saved = ZeroIfNull(reply.Transaction?.VouID);
    VVDTO.ApprovalPendingForThisVoucher = false;
    // The saved voucher must not be taken for one that only held stock.
    VVDTO.TDTO.VouID = 0;
    await this.CmdNew_Click();
    if (app.IsAccountLogin || !saved) return;
    if (reopens) await form.loading.FillDetails(saved);
    if (!prints) return;
    if (!isOn(PrintConfirmation) || (await form.messages.confirm('Confirm Print ?', 'Do you want to print?')))
      await form.commands.PrintVoucher(saved);
  }

  async CmdNew_Click(): Promise<void> {
    const { form } = this;
    form.IsClearingVoucher = true;
    form.DisableVouNo = false;
    await this.releaseStock();
    this.clear();
    this.showNewMode();
    await form.start.FillVouNo();
    if (form.isReceiptOrPayment()) await form.header.TxtVouDate_Changed();
    if (form.VoucherType === 'Opening Balance') await form.start.LoadOpeningBalanceReport();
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
    const { VoucherTypeID, LocationCompanyID, VouDate, ContraID } = VVDTO.TDTO;
    form.rows.forget();
    VVDTO.TDTO = {
      ...TDTO(),
      VouID: 0,
      Amount: 0,
      CurrencyID: company.CurrencyID,
      ForexRate: 1,
      VouDate: isOn(VVDTO.VSets?.DisableCurrentDateForNewVoucher) ? VouDate : newDate(form),
      VoucherTypeID: VoucherTypeID || form.VoucherTypeList[0]?.VoucherTypeID,
      LocationCompanyID: LocationCompanyID || company.LocationCompanyID,
      ...(form.isReceiptOrPayment() && ContraID && { ContraID }),
    };
    VVDTO.BMDTO = { ...BMDTO(), BillType: VVDTO.VTLoc?.DefaultBillType || 'CREDIT', TaxCodeID: 0 };
    if (form.ShowInvoiceDate) VVDTO.BMDTO.InvoiceDate = newDate(form);
    VVDTO.BMDDTO = BMDDTO();
    Object.assign(VVDTO, {
      ReferenceVouID: 0,
      ImportMode: false,
      ImportVouID: 0,
      ImportVoucherType: '',
      CopyMode: false,
      TxtProductCodeText: '',
      TxtRateText: 0,
      LayoutRateVisible: false,
      HText: '',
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
    fixedCashDiscount(form);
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
    for (const command of ['CancelEdit', 'Edit', 'MakeInvoice', 'Print', 'Delete', 'Cancel'])
      VVDTO[`Cmd${command}Visible`] = false;
    for (const command of ['Save', 'New', 'Previous', 'Next']) VVDTO[`Cmd${command}Visible`] = true;
  }
}
