import type { AskOptions } from '../../../core/ask.ts';
import type { Call } from '../../../core/calls/call.ts';
import { SESSION_COPY_VOUID, SESSION_VOUID } from '../../../core/session/hand-over.ts';
import { ZeroIfNull } from '../../../core/session/values.ts';
import { type Data, isOffered, isOn } from '../../../kit/data.ts';
import { toDate } from '../../../kit/dates.ts';
import { newDate, shownByRules } from './rules.ts';
import type { VoucherFormEngine } from './voucher-form-engine.ts';

/** The lists of a voucher screen: where the engine keeps each, and the name under which the server sends it. */
const accountingLists = {
  BankNameList: 'BankNameList',
  StatTypeList: 'GSTStatTypeCombo',
  CashBankList: 'CashBankAccountCombo',
};
const journalLists = { HSNCodeList: 'HSNCodeCombo', GSTClassList: 'GstMasterCombo' };
const itemLists = {
  TransportList: 'TransportCombo',
  WarehouseList: 'WarehouseCombo',
  TaxCodeList: 'TaxCodeCombo',
  UnitList: 'UnitNameCombo',
  BrandList: 'ProductBrandCombo',
  ReasonList: 'ReasonsCombo',
  PackingList: 'ProductPackingCombo',
  TaxationList: 'TransportModeCombo',
  MfrList: 'ProductMfrCombo',
  LocationTransferCombo: 'LocationTransferCombo',
  PricelistDetails: 'PricelistCombo',
};

/** From an empty screen to a voucher that waits for its first key: defaults, lists, number, and handed-over work. */
export class VoucherStart {
  private readonly form: VoucherFormEngine;
  /** The place whose lists the screen has, by its `LocationCompanyID`; undefined until it has any. */
  private listed?: number;
  /** Ends when what a new voucher begins with is there, or got lost. */
  private beginning?: Promise<void>;

  constructor(form: VoucherFormEngine) {
    this.form = form;
  }

  /** The defaults of the form and the person's rights. False when the rights could not be learnt. */
  async InitializeValues(): Promise<boolean> {
    const { form } = this;
    const { company, VVDTO } = form;
    form.IsClearingVoucher = true;
    Object.assign(VVDTO.TDTO, {
      VouDate: newDate(form),
      VouID: 0,
      CurrencyID: company.CurrencyID,
      ForexRate: 1,
      LocationCompanyID: company.LocationCompanyID,
      Amount: 0,
    });
    Object.assign(VVDTO, {
      LocationHasMultipleWarehouse: company.EnableMultipleWarehouse,
      LocationState: company.State,
      LocationID: company.LocationID,
    });
    form.ShowBrand = isOn(company.EnableBrandInVouchers);
    form.Tax1Caption = company.Tax1Caption;
    form.Tax2Caption = company.Tax2Caption;
    form.Tax3Caption = company.Tax3Caption;
    if (!form.isReceiptOrPayment()) {
      Object.assign(VVDTO.BMDTO, { TaxCodeID: 0, InvoiceDate: newDate(form) });
      VVDTO.MainTransactionTypeIsSales = form.service.IsMainTransactionTypeSale(form.VoucherType);
    }
    return (await form.rights.learn(VVDTO.ScreenID)) !== undefined;
  }

  /**
   * Brings what a new voucher begins with. The answer that has its number also says how it is priced and taxed, who sells, and where
   * the goods lie: a voucher without it has not begun. Whoever had to go on without is asked about it before his first party or
   * article. Answers whether the voucher has begun. Ask only while `IsClearingVoucher` is set: to wait even for a ready answer would
   * let keys that were typed ahead overtake a code or a product.
   */
  async begin(): Promise<boolean> {
    this.beginning ??= this.bringAll().finally(() => (this.beginning = undefined));
    await this.beginning;
    return !this.form.IsClearingVoucher;
  }

  private async bringAll(): Promise<void> {
    const { form } = this;
    const { rights, VVDTO } = form;
    const isOpening = this.listed === undefined;
    const how: AskOptions = isOpening ? { opening: true } : { needed: true, later: true };
    if (rights.isUnanswered && (await rights.learn(VVDTO.ScreenID, how)) === undefined) return;
    if (!(isOpening ? await this.loadLists(how) : await this.followPlace(how))) return;
    if (!(await this.loadTiles(how)) || !(await this.FillVouNo(how))) return;
    if (form.isReceiptOrPayment()) await form.header.TxtVouDate_Changed();
    if (form.kind.rows === 'balances') await this.LoadOpeningBalanceReport();
  }

  /** What can be chosen on this screen, and what is chosen at first. */
  private async loadLists(how: AskOptions): Promise<boolean> {
    const { form } = this;
    const { VVDTO, service } = form;
    if (form.app.IsAccountLogin) VVDTO.AMDto = form.app.AccountDTO;
    const reply = await form.ask(
      service.LoadComboValues(form.VoucherType, isOn(VVDTO.IsPOSMode), form.PDCMode, VVDTO.ScreenID),
      how,
    );
    if (!reply) return false;

    this.takeLists(reply);
    this.listed = ZeroIfNull(form.company.LocationCompanyID);
    VVDTO.TDTO.VoucherTypeID = form.VoucherTypeList[0]?.VoucherTypeID;
    if (!form.app.IsAccountLogin) {
      VVDTO.TDTO.LocationCompanyID = form.company.LocationCompanyID;
      form.ShowVoucherType = form.VoucherTypeList.length > 1;
      form.RemarkList = (reply.RemarksCombo ?? []).map((entry: Data) => entry.ComboName);
    }
    if (!form.isReceiptOrPayment() && form.VoucherType !== 'Journal') {
      form.ShowPricelist = form.PricelistDetails.length > 0 && !form.app.IsAccountLogin;
      if (form.TaxCodeList.length > 1) VVDTO.BMDTO.TaxCodeID = form.TaxCodeList[0].AccountID;
      if (form.IsTouchPOS) form.ShowBtnOtherDetails = false;
    }
    return true;
  }

  /** The groups of goods that are sold by touch. */
  private async loadTiles(how: AskOptions): Promise<boolean> {
    const { form } = this;
    if (!form.IsTouchPOS || form.ProductGroupList.length) return true;
    const groups = await form.ask(form.service.LoadProductGroupGallery(), how);
    form.ProductGroupList = groups ?? [];
    return !!groups;
  }

  /** What can be chosen on the screen, at the place for which the server was asked. */
  private takeLists(reply: Data): void {
    const { form } = this;
    form.VoucherTypeList = reply.VoucherTypeCombo ?? [];
    form.CurrencyList = reply.CurrencyCombo ?? [];
    if (!form.app.IsAccountLogin) {
      form.SalesPersonList = reply.SalesPersonCombo ?? [];
      form.LocationCompanyList = reply.LocationCompanyCombo ?? [];
    }
    if (!form.isReceiptOrPayment() && form.VoucherType !== 'Journal') return this.take(reply, itemLists);
    this.take(reply, accountingLists);
    if (form.VoucherType === 'Journal') this.take(reply, journalLists);
  }

  /** A voucher of another place has the warehouses, sales persons and the like of that. A new one has those of the person. */
  async followPlace(how: AskOptions = {}): Promise<boolean> {
    const { form } = this;
    const { VVDTO, service, company } = form;
    const { VouID, LocationCompanyID } = VVDTO.TDTO;
    const wanted = ZeroIfNull(ZeroIfNull(VouID) ? LocationCompanyID : company.LocationCompanyID);
    if (!wanted || wanted === this.listed || form.app.IsAccountLogin) return true;
    const isPOS = isOn(VVDTO.IsPOSMode);
    const TDTO = { VouID };
    const reply = await form.ask(
      service.LoadComboValuesOf(form.VoucherType, isPOS, form.PDCMode, VVDTO.ScreenID, TDTO),
      how,
    );
    if (!reply) return false;
    this.takeLists(reply);
    this.listed = wanted;
    return true;
  }

  private take(reply: Data, lists: Record<string, string>): void {
    for (const [list, name] of Object.entries(lists)) (this.form as Data)[list] = reply[name] ?? [];
  }

  private async LoadOpeningBalanceReport(): Promise<void> {
    const { form } = this;
    const { VoucherTypeID } = form.VVDTO.TDTO;
    if (!(ZeroIfNull(VoucherTypeID) > 0)) return;
    const reply = await form.ask(form.service.LoadOpeningBalanceReport(VoucherTypeID));
    if (!reply) return;
    form.OpeningStock = ZeroIfNull(reply.OpeningStock);
    form.balances.take(reply.ReportData ?? []);
  }

  /** Fetches the next number, and with it the state that says what the screen shows. False when there was none. */
  async FillVouNo(how: AskOptions = {}): Promise<boolean> {
    const { form } = this;
    // What is still being filled in would be lost: the reply replaces the state.
    await form.rows.calculated();
    const { VVDTO, PDCMode, rows } = form;
    const call: Call = form.service.GetMaximumVouNo(VVDTO, PDCMode, isOn(VVDTO.IsPOSMode), rows.filled());
    const state = await form.ask(call, { turn: form, ...how });
    if (!state) return false;
    // Settings and rights may have changed since the person signed in, and the server checks the voucher by the new ones.
    if (state.Company) form.app.Company = state.Company;
    if (state.User) form.app.User = { ...form.app.User, ...state.User };
    delete state.Company;
    delete state.User;
    const seller = state.TDTO.SalesPersonUserID;
    form.VVDTO = state;
    shownByRules(form);
    if (!form.IsAccountingVoucher()) form.header.CmbBillType_EditValueChanged();
    await this.settleNumber(!seller);
    this.NullifyDates();
    // Whoever orders for himself has terms of his own.
    const { AMDto } = form.VVDTO;
    if (form.app.IsAccountLogin && !(await form.loading.FillAccountDetails(false, AMDto, how))) return false;
    form.IsClearingVoucher = false;
    await this.takeHandOver();
    return true;
  }

  private async settleNumber(presetsSeller: boolean): Promise<void> {
    const { form } = this;
    const { VVDTO, company } = form;
    if (ZeroIfNull(VVDTO.TDTO.VouID) !== 0) {
      form.totals.BillingSummary();
    } else {
      form.MaxVouNo = ZeroIfNull(VVDTO.TDTO.VouNo);
      form.NumberedDate = VVDTO.TDTO.VouDate;
      VVDTO.IsNew = true;
      if (form.isReceiptOrPayment()) await form.header.LoadFirstCashBankAccount();
      if (
        presetsSeller &&
        form.SalesPersonList.some((person) => isOffered(person) && person.UserID === company.SalespersonID)
      )
        VVDTO.TDTO.SalesPersonUserID = company.SalespersonID;
    }
    const target = form.LocationTransferCombo.find(isOffered);
    if (isOn(VVDTO.IsBranchInOutVoucher) && target && !VVDTO.BMDTO.LocationTransferID) {
      VVDTO.BMDTO.LocationTransferID = target.LocationCompanyID;
      await form.header.OnLocationTransferComboChanged();
    }
  }

  /** The server writes an empty date as year 1. */
  NullifyDates(): void {
    const { BMDDTO } = this.form.VVDTO;
    for (const field of ['LRDate', 'DueDate', 'PODate', 'DCDate'] as const)
      if (!toDate(BMDDTO[field])) BMDDTO[field] = null;
  }

  /** Takes a voucher that another window or screen left here: to show it, to convert it, or to copy it. */
  private async takeHandOver(): Promise<void> {
    const { form } = this;
    const { app, handOver } = form;
    form.ParamVouID = ZeroIfNull(handOver.take(SESSION_VOUID));
    if (form.ParamVouID > 0) return form.loading.FillDetails(form.ParamVouID);

    const converted = ZeroIfNull(app.ImportVouID);
    const copied = converted ? 0 : ZeroIfNull(handOver.take(SESSION_COPY_VOUID));
    app.ImportVouID = 0;
    const ImportVoucherType = (converted && app.ImportVoucherType) || '';
    await form.loading.FillDetails(converted || copied, {
      ImportMode: true,
      CopyMode: copied > 0,
      ImportVouID: converted || copied,
      ImportVoucherType,
    });
  }
}
