import { accountGroups } from '../../../core/constants/account-groups.ts';
import type { Day } from '../../../core/records/presets.ts';
import type { BMDDTO } from '../../../core/records/voucher.ts';
import { balanceText, RoundValue, ZeroIfNull } from '../../../core/session/values.ts';
import { beginOfYear } from '../../../core/this-day.ts';
import { isOffered, isOn } from '../../../kit/data.ts';
import { dayText, toDate } from '../../../kit/dates.ts';
import type { VoucherFormEngine } from './voucher-form-engine.ts';

/** What follows when the person changes a field of the voucher's header. What the program writes starts nothing here. */
export class VoucherHeader {
  private readonly form: VoucherFormEngine;

  constructor(form: VoucherFormEngine) {
    this.form = form;
  }

  /** Each series has its own numbers, and can have a price list. */
  async OnVoucherTypeChanged(): Promise<boolean> {
    if (!(await this.form.start.FillVouNo())) return false;
    // The voucher is in its new series by now. Should its prices fail to come, they are asked for again before it is saved.
    await this.followPeriods(this.form.VVDTO.TDTO.VouDate);
    return true;
  }

  /** A new voucher takes a number of the year in which it is dated, and every one the prices of its day. */
  async VouDateChanged(before: Day): Promise<boolean> {
    const { BDList, totals } = this.form;
    this.moveInvoiceDate(before);
    if (this.form.isGstJournal()) for (const row of BDList) if (row.GSTClassID) totals.takeRatesOfClass(row);
    if (this.form.isReceiptOrPayment()) await this.TxtVouDate_Changed();
    // What asks the server does so at once. Whoever saves with the cursor still in the date would else be faster.
    if (this.isOfOtherYear() && !(await this.form.start.FillVouNo())) return false;
    return this.followPeriods(before);
  }

  /** The invoice of a supplier bears the date of its purchase until somebody types another. */
  private moveInvoiceDate(before: Day): void {
    const { IsNew, BMDTO, TDTO } = this.form.VVDTO;
    if (isOn(IsNew) && dayText(BMDTO.InvoiceDate) === dayText(before)) BMDTO.InvoiceDate = TDTO.VouDate;
  }

  /** Numbers begin anew with every financial year. */
  private isOfOtherYear(): boolean {
    const { form } = this;
    const yearOf = (day: unknown) => {
      const date = toDate(day);
      return date && beginOfYear(form.company, date).getFullYear();
    };
    const year = yearOf(form.VVDTO.TDTO.VouDate);
    return isOn(form.VVDTO.IsNew) && !!year && year !== yearOf(form.NumberedDate);
  }

  /** Price lists and taxes hold for a period, so others may hold on the new date. Taxes that change are told. */
  private async followPeriods(before?: Day): Promise<boolean> {
    const { form } = this;
    const hasTaxes = form.kind.rows === 'items' && !form.kind.internal && form.rows.filled().length > 0;
    const follows = (form.PricelistDetails.length > 0 || hasTaxes) && !!toDate(form.VVDTO.TDTO.VouDate);
    if (!follows) return true;
    const taxes = new Map(form.BDList.map((row) => [row.SNo, row.GSTRate]));
    if (!(await form.rows.RecalculateAllDetails(before))) return false;
    const changed = form.rows.filled().filter((row) => taxes.get(row.SNo) !== row.GSTRate);
    const told = new Set(changed.map((row) => `"${row.ProductName}" is taxed at ${row.GSTRate}% on this day.`));
    if (told.size) await form.messages.alert([...told].join('\n'), 'info');
    return true;
  }

  async OnLocationCompanyChanged(): Promise<boolean> {
    const { form } = this;
    const { company, VVDTO, CashBankList, VoucherTypeList, WarehouseList } = form;
    const { LocationState } = VVDTO;
    const { VoucherTypeID } = VVDTO.TDTO;
    if (!(await this.goToCompany())) {
      // What got lost on the way would leave the voucher half with either company: it stays with the one that it had.
      form.app.Company = company;
      Object.assign(form, { CashBankList, VoucherTypeList, WarehouseList });
      Object.assign(form.VVDTO, { LocationState });
      Object.assign(form.VVDTO.TDTO, { VoucherTypeID, LocationCompanyID: company.LocationCompanyID });
      return false;
    }
    // The party may owe this company something else, and its state decides on the taxes.
    form.payments.forgetBills();
    if (form.kind.rows !== 'ledger' && form.VVDTO.AMDto.AccountID) await form.loading.FillAccountDetails(false);
    // Each entry of a journal or note tells the balance that its account has there.
    for (const row of form.LedgerList.filter(({ AccountID }) => AccountID)) await form.loading.FillJournalDetails(row);
    return true;
  }

  /** The window works for the company that was chosen. Its series, warehouses and next number come with it. */
  private async goToCompany(): Promise<boolean> {
    const { form } = this;
    const { LocationCompanyID } = form.VVDTO.TDTO;
    const chosen = form.LocationCompanyList.find((entry) => entry.LocationCompanyID === LocationCompanyID);
    if (!chosen || !(await form.otherCompany.enter(chosen.CompanyID))) return false;
    form.VVDTO.LocationState = form.company.State ?? '';
    const { VoucherType, PDCMode, VVDTO } = form;
    const isPOS = isOn(VVDTO.IsPOSMode);
    const reply = await form.ask(
      form.service.OnLocationCompanyChange(VoucherType, LocationCompanyID, isPOS, PDCMode, VVDTO.ScreenID),
    );
    if (!reply) return false;
    if (form.isReceiptOrPayment()) form.CashBankList = reply.CashBankAccountCombo ?? [];
    form.VoucherTypeList = reply.VoucherTypeCombo ?? [];
    form.WarehouseList = reply.WarehouseCombo ?? [];
    form.VVDTO.TDTO.VoucherTypeID = form.VoucherTypeList[0]?.VoucherTypeID;
    if (!(await this.OnVoucherTypeChanged())) return false;
    // The list of the day is that of this company.
    if (form.isReceiptOrPayment()) await this.TxtVouDate_Changed();
    return true;
  }

  async OnLocationTransferComboChanged(): Promise<void> {
    if (!(await this.showWarehousesThere())) return;
    const [first] = this.form.LocationWarehouseCombo;
    if (first) this.form.VVDTO.BMDDTO.ToWarehouseID = first.WarehouseID;
  }

  /** Lists the warehouses of the location to which goods are sent, if any are. */
  async showWarehousesThere(): Promise<boolean> {
    const { form } = this;
    if (form.VoucherType !== 'Location Outward') return false;
    const reply = await form.ask(form.service.OnLocationTransferComboChange(form.VVDTO.BMDTO.LocationTransferID));
    if (!reply) return false;
    form.LocationWarehouseCombo = reply.WarehouseCombo ?? [];
    if (form.LocationWarehouseCombo.length > 1) form.VVDTO.LblLocationWarehouseVisible = true;
    return true;
  }

  /** Whoever has no GST number is taxed where his goods go. All others are in the state of their number. */
  async ShippingAddressChanged(): Promise<boolean> {
    const { VVDTO, rows } = this.form;
    if (VVDTO.AMDto.QueryGSTNo) return true;
    VVDTO.IsPartyAnew = true;
    return rows.RecalculateAllDetails();
  }

  async OnTaxCodeChanged(): Promise<boolean> {
    const { form } = this;
    const { BMDTO } = form.VVDTO;
    const code = form.TaxCodeList.find((entry) => entry.AccountID === BMDTO.TaxCodeID);
    BMDTO.TaxHead = code?.TaxAccount ?? 'LOCAL';
    return form.rows.replaceAll(() => form.service.OnTaxCodeChange(form.VVDTO, form.BDList));
  }

  async TaxationChanged(): Promise<boolean> {
    const { VVDTO, TaxationList, rows } = this.form;
    const chosen = TaxationList.find((entry) => entry.ComboID === VVDTO.BMDDTO.Taxation);
    if (chosen) VVDTO.CmbTaxationText = chosen.ComboName;
    return rows.RecalculateAllDetails();
  }

  async OnCurrencyChanged(): Promise<void> {
    const { form } = this;
    const { TDTO } = form.VVDTO;
    const currency = form.CurrencyList.find((entry) => entry.CurrencyID === TDTO.CurrencyID);
    if (currency) TDTO.ForexRate = currency.DefaultRate;
    await this.ForexRateChanged();
  }

  /** Prices follow the currency and what it is worth. So does what was typed, such as freight. */
  async ForexRateChanged(): Promise<void> {
    this.showForexTotal();
    await this.form.rows.RecalculateAllDetails();
  }

  /** Only a voucher in another currency than the company's shows its amount in both. */
  showForexTotal(): void {
    const { VVDTO, company, totals } = this.form;
    const { CurrencyID } = VVDTO.TDTO;
    VVDTO.LblForexTotalVisible = ZeroIfNull(CurrencyID) > 0 && CurrencyID !== company.CurrencyID;
    totals.SetForexTotal();
  }

  async OnCashBankChanged(): Promise<void> {
    const { form } = this;
    const { TDTO } = form.VVDTO;
    const balance = await form.ask(form.service.GetAccountBalance(TDTO.ContraID, TDTO));
    // Some people are not told what lies there.
    if (balance !== undefined) form.CashBankBalance = balance === '' ? '' : balanceText(balance);
  }

  /**
   * A receipt or payment starts with the account of the one before, the first one with the till. Cheques go to a bank, and so does all
   * where no cash is taken.
   */
  async LoadFirstCashBankAccount(): Promise<void> {
    const { kind, CashBankList, VVDTO } = this.form;
    const { TDTO } = VVDTO;
    const offered = CashBankList.filter(isOffered);
    const group =
      kind.postDated || isOn(VVDTO.VSets?.BlockCashModeOfPayments) ? accountGroups.bank : accountGroups.cash;
    TDTO.ContraID ||= (offered.find(({ GroupID }) => GroupID === group) ?? offered[0])?.AccountID;
    if (ZeroIfNull(TDTO.ContraID) > 0) await this.OnCashBankChanged();
  }

  async TxtVouDate_Changed(): Promise<void> {
    const { form } = this;
    const { VT, TDTO } = form.VVDTO;
    const reply = await form.ask(form.service.OnVouDateChange(VT.VoucherType, TDTO.VouDate, form.PDCMode));
    if (reply) form.RPData = reply.ReportData ?? [];
  }

  /** A note to a customer bears the taxes of the invoice that it names, wherever he lives by now. */
  async followInvoice(): Promise<void> {
    const { form } = this;
    if (isOn(form.VVDTO.AMDto.IsCustomer)) {
      const rows = form.rows.filled();
      const reply = await form.ask(form.service.LoadVoucherAccountComboValues(form.VVDTO, rows, true as never));
      if (reply) form.VVDTO.Sides = reply.VVDTO.Sides;
    }
    form.totals.followBorder();
  }

  /** What was paid belongs to a bill whose payments can be told. */
  BillTypeChanged(): void {
    const { form } = this;
    this.CmbBillType_EditValueChanged();
    if (!isOn(form.VVDTO.IsPOSMode) && !isOn(form.VVDTO.LblBtnPaymentModeVisible)) form.ListOfBMPDTO = [];
  }

  /** The bill type decides whether the person may say how the money came. */
  CmbBillType_EditValueChanged(): void {
    const { VVDTO, company, app } = this.form;
    if (isOn(VVDTO.IsPOSMode)) return;
    const offered =
      VVDTO.BMDTO.BillType === 'OTHERS' ||
      (isOn(VVDTO.MainTransactionTypeIsSales) && isOn(company.EnableMOPOptionsForAllBillTypes)) ||
      isOn(company.IsJewel);
    if (!offered || isOn(VVDTO.VSets?.HideRateAndAmountOptions)) VVDTO.LblBtnPaymentModeVisible = false;
    else if (!app.IsAccountLogin) VVDTO.LblBtnPaymentModeVisible = true;
  }

  /** The supplier's own total was typed: the round-off follows it. */
  InvoiceAmountChanged(): void {
    this.form.InvoiceAmount = RoundValue(this.form.InvoiceAmount, this.form.company.CurrencyDecimal ?? 2);
    this.form.totals.BillingSummary();
  }

  /** Only a payment to a GST account needs to say which kind of GST payment it is. */
  showStatType(): void {
    const { form } = this;
    if (form.VoucherType !== 'Payment') return;
    const { SGSTAccountID, CGSTAccountID, IGSTAccountID } = form.company;
    const party = form.VVDTO.AMDto.AccountID;
    const shown = !!party && [SGSTAccountID, CGSTAccountID, IGSTAccountID].includes(party);
    if (!shown && form.ShowGSTStatType) form.VVDTO.TDTO.GSTStatType = 0;
    form.ShowGSTStatType = shown;
  }

  /** How the goods travel, and the papers that belong to them. */
  async ShowOtherDetails(missing?: keyof BMDDTO): Promise<void> {
    const { VVDTO, TransportList: transports, questions } = this.form;
    const { BMDDTO: details, IsExport, TDTO } = VVDTO;
    const locked = this.form.isOnlyShown();
    const question = { missing, details, locked, isExport: isOn(IsExport), date: TDTO.VouDate, transports };
    await questions.otherDetails(question);
  }
}
