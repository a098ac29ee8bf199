import { AMDTO } from '../../../core/records/masters.ts';
import { fresh } from '../../../core/records/fresh.ts';
import type { LedgerEntryDTO, TDTO } from '../../../core/records/voucher.ts';
import { AccountBalanceDTO } from '../../../core/records/voucher.ts';
import type { VVDTO } from '../../../core/records/voucher-state.ts';
import { ZeroIfNull } from '../../../core/session/values.ts';
import { type Data, isOn } from '../../../kit/data.ts';
import { bare } from '../../../kit/live.ts';
import type { VoucherFormEngine } from './voucher-form-engine.ts';

/** Brings saved vouchers and the party's details to the screen. What fails leaves the screen as it was. */
export class VoucherLoading {
  private readonly form: VoucherFormEngine;

  constructor(form: VoucherFormEngine) {
    this.form = form;
  }

  /** A typed number opens the voucher that has it, or gives way to the next free one. */
  async TxtVouNo_leave(): Promise<void> {
    const { form } = this;
    const { VVDTO } = form;
    const number = ZeroIfNull(VVDTO.TDTO.VouNo);
    if (String(number).length > 8 || !isOn(VVDTO['IsNew'])) return;
    if (number <= 0) {
      VVDTO.TDTO.VouNo = form.MaxVouNo;
      return;
    }
    const found = await this.find('E');
    if (found) await this.FillDetails(found);
    else if (!isOn(VVDTO.VSets?.['DisableVoucherNumberSequenceVerification']) && number > form.MaxVouNo)
      await form.start.FillVouNo();
  }

  /** The voucher before ("P") or after ("N") the one on the screen. */
  async searchVoucher(direction: 'P' | 'N'): Promise<void> {
    const found = await this.find(direction);
    if (found) await this.FillDetails(found);
  }

  private async find(direction: 'P' | 'N' | 'E'): Promise<number> {
    const { form } = this;
    const { VT, TDTO } = form.VVDTO;
    const number = ZeroIfNull(TDTO.VouNo);
    return ZeroIfNull(
      await form.ask(
        form.service.GetPreviousNextEqualVouIDDetail(VT.VoucherTypeID, TDTO.VouDate, number, direction, form.PDCMode),
      ),
    );
  }

  async FillDetails(vouID: number): Promise<void> {
    const { form } = this;
    if (!vouID) return;
    const importing = isOn(form.VVDTO['ImportMode']);
    if (!importing && !form.may('CanView')) return form.messages.alert('Permission denied.', 'info');

    const base = bare(form.VVDTO);
    // The id goes into the request's copy only: until the voucher has come, every command means the one on the screen.
    const asked = { ...base, TDTO: { ...bare(base.TDTO), VouID: vouID } };
    const pos = isOn(base['IsPOSMode']) || form.ScreenTitle === 'Appointment';
    form.VVDTO['IsFillingDetails'] = true;
    const reply = await form.ask(form.service.FillVoucherDetails(asked, pos, form.PDCMode), { turn: form });
    if (!reply) {
      form.VVDTO['IsFillingDetails'] = false;
      return;
    }
    form.rows.forget();
    this.adopt(reply, base, importing);
    if (!form.isReceiptOrPayment() && !ledgerTypes.includes(form.VoucherType)) await this.FillAccountDetails(true);
    else if (form.isReceiptOrPayment()) await form.header.OnCashBankChanged();
    form.header.showStatType();
    form.header.CmbBillType_EditValueChanged();
    form.VVDTO['IsFillingDetails'] = false;
    // The server still holds the voucher open for an edit that nobody finished.
    if (!importing && isOn(form.VVDTO['CmdSaveVisible']) && !form.IsAccountingVoucher())
      await form.commands.CmdCancelEdit_Click();
  }

  private adopt({ VVDTO: state, VMDTO: saved, ReportData }: Data, base: VVDTO, importing: boolean): void {
    const { form } = this;
    form.VVDTO = state;
    Object.assign(state, {
      TDTO: saved.T,
      ...(saved.BM && { BMDTO: saved.BM }),
      ...(saved.BMD && { BMDDTO: saved.BMD }),
    });
    const header: TDTO = form.VVDTO.TDTO;
    if (ZeroIfNull(header.VouNo) > 0) header.QueryVouNo = header.VouNo;
    form.start.NullifyDates();
    form.BDList = saved.BDList ?? [];
    form.ListOfBMPDTO = saved.BMPList ?? [];
    form.OutstandingList = saved.OutstandingList ?? [];
    form.RPData = ReportData ?? [];
    if (ledgerTypes.includes(form.VoucherType)) form.LedgerList = saved.LedgerList ?? [];
    else if (!form.isReceiptOrPayment()) this.adoptItems(saved);

    if (importing) this.makeNew(base);
    else {
      if (form.PDCMode && saved.PDC) header.VouNo = saved.PDC.PDCNo;
      form.DisableVouNo = true;
      if (form.ShowInvoiceAmount) form.InvoiceAmount = ZeroIfNull(header.Amount);
    }
    if (!form.IsAccountingVoucher()) form.totals.BillingSummary();
  }

  private adoptItems({ ExpenseList, WIList, BIList }: Data): void {
    const { form } = this;
    if (ExpenseList) form.VVDTO.ExpensesCombo = ExpenseList;
    form.StockLedgerList = WIList ?? [];
    form.BatchList = BIList ?? [];
    for (const row of form.BDList) {
      row['EnableWarehousePopup'] = form.rows.isSplit(form.StockLedgerList, row);
      row['EnableBatchPopup'] = form.rows.isSplit(form.BatchList, row);
      const known = form.app.ProductSearchList.find((product) => product['ProductID'] === row.ProductID);
      if (known && isOn(form.company.ShowStockBalanceInProductSearchList)) row['Stock'] = String(known['Stock']);
    }
  }

  /** A copied or converted voucher is a new one: it keeps the content, and takes number, series and date of the form. */
  private makeNew({ TDTO: old, BMDTO: oldBill, BMDDTO: oldDetails }: VVDTO): void {
    const { form } = this;
    const { VVDTO } = form;
    const { VoucherTypeID, VouDate, LocationCompanyID } = old;
    Object.assign(VVDTO.TDTO, { VouID: 0, DocNo: '', VouNo: form.MaxVouNo, VoucherTypeID, VouDate, LocationCompanyID });
    if (isOn(VVDTO['CopyMode'])) VVDTO.TDTO.ReferenceVouID = 0;
    Object.assign(VVDTO.BMDTO, { VouID: 0, LocationTransferID: oldBill.LocationTransferID });
    Object.assign(VVDTO.BMDDTO, {
      ...{ VouID: 0, eWayBillNo: '', Advance: 0, AdvanceBalance: 0, AssignedToUserID: 0, DueDate: VouDate },
      FromWarehouseID: oldDetails.FromWarehouseID,
      ToWarehouseID: oldDetails.ToWarehouseID,
    });
    form.OutstandingList = [];
    VVDTO['IsNew'] = true;
    form.saving.showNewMode();
    form.rows.CheckAndAddRow();
  }

  /** The party's balance, addresses and open orders. Unless the rows are kept, the server also prices them for the party. */
  async FillAccountDetails(keepRows: boolean): Promise<void> {
    const { form } = this;
    if (!(ZeroIfNull(form.VVDTO.AMDto.AccountID) > 0)) return;
    await form.rows.settled();
    const reply = await form.ask(
      form.service.LoadVoucherAccountComboValues(form.VVDTO, form.rows.filled(), keepRows as never),
      { turn: form },
    );
    if (!reply) {
      if (!keepRows) this.forgetParty();
      return;
    }
    if (!keepRows) {
      form.VVDTO = reply.VVDTO;
      form.BDList = reply.BDCombo ?? form.BDList;
      form.start.NullifyDates();
      form.rows.CheckAndAddRow();
      form.totals.BillingSummary();
    }
    const { BMDTO, BMDDTO } = form.VVDTO;
    for (const kind of ['Billing', 'Shipping'] as const) {
      const addresses: Data[] = reply[`${kind}AddressCombo`] ?? [];
      form[`${kind}AddressList`] = addresses;
      form[`Show${kind}Address`] = addresses.length > 1;
      if (!keepRows) BMDTO[`${kind}AddressID`] = addresses[0]?.['AccountAddressID'];
    }
    if (!keepRows && ZeroIfNull(form.VVDTO.AMDto['CreditDays']) > 0) BMDDTO.DueDays = form.VVDTO.AMDto['CreditDays'];
    if (ZeroIfNull(reply.WarehouseUnitID) > 0) {
      form.VVDTO['WarehouseUnitID'] = reply.WarehouseUnitID;
      form.WarehouseUnitName = reply.WarehouseUnitName;
    }
    this.showInJournals();
    form.header.showStatType();
    if (!isOn(form.VVDTO['CmdSaveVisible'])) return;
    form.PendingItemList = reply.ReportData ?? [];
    if (form.PendingItemList.length) await form.popups.OpenPendingItemPopup();
  }

  private showInJournals(): void {
    const { form } = this;
    const { AMDto, CurrentIndex, IsPOSMode } = form.VVDTO;
    if (form.VoucherType === 'Opening Balance' && form.OBList[CurrentIndex]) {
      const { AccountID, AccountName, City, GroupName } = AMDto as Data;
      Object.assign(form.OBList[CurrentIndex], { AccountID, AccountName, City, GroupName });
    }
    if (form.VoucherType === 'Journal' && isOn(IsPOSMode))
      for (const row of form.BDList) form.totals.CalculateAllValuesForGSTVoucher(row);
  }

  /** The person chose another party, or took it out of its box. */
  async chooseParty(choice?: Data): Promise<void> {
    const { form } = this;
    if (!choice) return this.forgetParty();
    const before = form.VVDTO.AMDto;
    form.VVDTO.AMDto = { ...bare(before), ...choice };
    await this.FillAccountDetails(false);
  }

  private forgetParty(): void {
    Object.assign(this.form.VVDTO, { AMDto: AMDTO(), ABDto: AccountBalanceDTO() });
  }

  /** An account was chosen on a row of a journal, or of a credit or debit note. */
  async FillJournalDetails(row: LedgerEntryDTO): Promise<void> {
    const { form } = this;
    const { AccountID, AccountName } = row['AccountDTO'];
    const asked = { ...bare(form.VVDTO), AMDto: { ...bare(form.VVDTO.AMDto), AccountID } };
    const reply = await form.ask(form.service.LoadVoucherAccountComboValues(asked, form.BDList, false as never));
    if (!reply) return;
    const { AMDto, ABDto } = reply.VVDTO;
    const { IsBillwiseOn, IsCostCenterOn, GroupID } = AMDto;
    Object.assign(row, {
      AccountID: AMDto.AccountID,
      AccountName,
      AccountDTO: AMDto,
      Balance: ABDto?.QueryAccountBalance,
    });
    Object.assign(row, { IsBillwiseOn, IsCostCenterOn, GroupID });
  }

  async GetFirstAccountIDByMobileNo(mobileNo: string): Promise<void> {
    const { form } = this;
    const found = ZeroIfNull(await form.ask(form.service.GetFirstAccountIDByMobileNo(mobileNo)));
    if (found <= 0) return;
    form.VVDTO.AMDto = fresh(AMDTO);
    form.VVDTO.AMDto.AccountID = found;
    await this.FillAccountDetails(false);
  }
}

const ledgerTypes = ['Journal', 'Contra', 'Opening Balance'];
