import type { AskOptions } from '../../../core/ask.ts';
import { noSuchVoucher } from '../../../core/calls/reply.ts';
import { isReturn, kindOf } from '../../../core/constants/voucher-kinds.ts';
import { AMDTO } from '../../../core/records/masters.ts';
import { fresh } from '../../../core/records/fresh.ts';
import type { BDDTO, LedgerEntryDTO, TDTO } from '../../../core/records/voucher.ts';
import { AccountBalanceDTO } from '../../../core/records/voucher.ts';
import type { VVDTO } from '../../../core/records/voucher-state.ts';
import { ZeroIfNull } from '../../../core/session/values.ts';
import { needsParty } from '../../../core/voucher-rules.ts';
import { type Data, isOn, joinFirst } from '../../../kit/data.ts';
import { bare } from '../../../kit/live.ts';
import type { PendingAnswer, PendingQuestion } from './questions.ts';
import { isSplit, relink } from './splits.ts';
import type { VoucherFormEngine } from './voucher-form-engine.ts';

/** How a voucher comes to the screen: as itself, or as the beginning of a new one. */
interface Import {
  ImportMode: boolean;
  CopyMode: boolean;
  ImportVouID: number;
  ImportVoucherType: string;
}
const asItself: Import = { ImportMode: false, CopyMode: false, ImportVouID: 0, ImportVoucherType: '' };

type HowAsked = Pick<PendingQuestion, 'isExpected' | 'passed'>;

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
    if (String(number).length > 8 || !isOn(VVDTO.IsNew)) return;
    if (number <= 0) {
      VVDTO.TDTO.VouNo = form.MaxVouNo;
      return;
    }
    const found = await this.find('E');
    if (found && (await form.mayLeave())) await this.FillDetails(found);
    else if (found) VVDTO.TDTO.VouNo = form.MaxVouNo;
    else if (found === 0 && !isOn(VVDTO.VSets?.DisableVoucherNumberSequenceVerification) && number > form.MaxVouNo) {
      if (await form.start.FillVouNo())
        form.messages.remind(
          `The next number is ${form.MaxVouNo}. For another one, an administrator changes "Start No" in the Voucher Settings.`,
        );
    }
  }

  /** The voucher before ("P") or after ("N") the one on the screen. */
  async searchVoucher(direction: 'P' | 'N'): Promise<void> {
    const found = await this.find(direction);
    if (found && (await this.form.mayLeave())) await this.FillDetails(found);
  }

  /** The id of that voucher, 0 when there is none; undefined when the server could not say. */
  private async find(direction: 'P' | 'N' | 'E'): Promise<number | undefined> {
    const { form } = this;
    const { VT, TDTO } = form.VVDTO;
    const number = ZeroIfNull(TDTO.VouNo);
    const found = await form.ask(
      form.service.GetPreviousNextEqualVouIDDetail(VT.VoucherTypeID, TDTO.VouDate, number, direction, form.PDCMode),
    );
    return found && ZeroIfNull(found);
  }

  async FillDetails(vouID: number, how = asItself): Promise<void> {
    const { form } = this;
    if (!vouID) return;
    if (!how.ImportMode && !form.rights.may('CanView')) return form.messages.alert('Permission denied.', 'info');
    await this.load(vouID, how);
    // The server still holds the voucher open for an edit that nobody finished.
    if (how.ImportMode || !isOn(form.VVDTO.CmdSaveVisible) || form.VVDTO.TDTO.VouID !== vouID) return;
    if (form.IsAccountingVoucher() || (await form.ask(form.service.CancelEditVoucher(vouID))) === undefined) return;
    await this.load(vouID, how);
  }

  private async load(vouID: number, how: Import): Promise<void> {
    const { form } = this;
    const base = bare(form.VVDTO);
    // The id goes into the request's copy only: until the voucher has come, every command means the one on the screen.
    const asked = { ...base, ...how, TDTO: { ...bare(base.TDTO), VouID: vouID } };
    const pos = isOn(base.IsPOSMode) || form.ScreenTitle === 'Appointment';
    form.VVDTO.IsFillingDetails = true;
    let told: Promise<void> | undefined;
    let isGone = false;
    const refused = (reason: string, icon: 'warning' | 'error') => {
      isGone = reason === noSuchVoucher && form.vouID === vouID;
      told = form.messages.alert(reason, icon);
    };
    const reply = await form.ask(form.service.FillVoucherDetails(asked, pos, form.PDCMode), { turn: form, refused });
    const kind = how.ImportMode ? form.kind : (kindOf(reply?.VVDTO.VT) ?? form.kind);
    if (kind.type !== form.kind.type || kind.rows !== form.kind.rows) {
      // Its fields would be missing here, and the commands would do to it what they do to this screen's documents.
      await form.messages.alert(`A ${kind.series} has its own screen.`, 'info');
    } else if (reply) {
      const amount = ZeroIfNull(reply.VMDTO.T.Amount);
      form.rows.forget();
      this.adopt(reply, base, how);
      await form.start.followPlace();
      await this.complete(how.ImportMode);
      // Whoever goes on with a document that was not rounded asks for the same.
      if (how.ImportMode && !how.CopyMode && amount === form.TotalValue) form.totals.showSaved(amount);
    }
    form.VVDTO.IsFillingDetails = false;
    if (!isGone) return;
    // Nobody can go back to a voucher that somebody else has deleted while it was edited.
    await told;
    await form.clearing.CmdNew_Click();
  }

  /** What hangs on the header of the voucher that has just come. */
  private async complete(importing: boolean): Promise<void> {
    const { form } = this;
    const { header } = form;
    if (form.isReceiptOrPayment()) {
      await header.OnCashBankChanged();
      await header.TxtVouDate_Changed();
    } else if (form.kind.rows === 'items' || form.kind.rows === 'amount') {
      await this.FillAccountDetails(true);
      header.CmbBillType_EditValueChanged();
    }
    header.showStatType();
    await header.showWarehousesThere();
    // A new voucher is worth what its currency is worth today.
    if (importing) await header.OnCurrencyChanged();
    else header.showForexTotal();
  }

  private adopt({ VVDTO: state, VMDTO: saved }: Data, base: VVDTO, how: Import): void {
    const { form } = this;
    form.IsClearingVoucher = false;
    form.VVDTO = state;
    Object.assign(state, {
      TDTO: saved.T,
      ...(saved.BM && { BMDTO: saved.BM }),
      ...(saved.BMD && { BMDDTO: saved.BMD }),
    });
    const header: TDTO = form.VVDTO.TDTO;
    if (ZeroIfNull(header.VouNo) > 0) header.QueryVouNo ||= header.VouNo;
    form.start.NullifyDates();
    form.BDList = saved.BDList ?? [];
    form.ListOfBMPDTO = saved.BMPList ?? [];
    form.OutstandingList = saved.OutstandingList ?? [];
    this.showAddresses({});
    form.LedgerList = saved.LedgerList ?? [];
    if (form.kind.rows === 'items') this.adoptItems(saved, how.ImportMode);

    if (how.ImportMode) {
      this.makeNew(base, how.CopyMode);
      form.rows.changed();
      return;
    }
    if (form.PDCMode && saved.PDC) header.VouNo = saved.PDC.PDCNo;
    form.DisableVouNo = true;
    if (form.ShowInvoiceAmount) form.InvoiceAmount = ZeroIfNull(header.Amount);
    if (!form.IsAccountingVoucher()) form.totals.showSaved(ZeroIfNull(header.Amount));
  }

  private adoptItems({ ExpenseList, WIList, BIList }: Data, importing: boolean): void {
    const { form } = this;
    if (ExpenseList) form.VVDTO.ExpensesCombo = ExpenseList;
    form.StockLedgerList = WIList ?? [];
    form.BatchList = BIList ?? [];
    relink(form.StockLedgerList, form.BDList);
    relink(form.BatchList, form.BDList);
    for (const row of form.BDList) {
      row.EnableWarehousePopup = isSplit(form.StockLedgerList, row);
      // Goods taken over from an order have yet to be chosen from their batches.
      row.EnableBatchPopup = isSplit(form.BatchList, row) || (importing && isOn(row.EnableBatchPopup));
      const known = form.app.ProductSearchList.find((product) => product.ProductID === row.ProductID);
      if (known && isOn(form.company.ShowStockBalanceInProductSearchList)) row.Stock = String(known.Stock);
    }
  }

  /** A copied or converted voucher is a new one: it keeps the content, and takes number, series and date of the form. */
  private makeNew({ TDTO: old, BMDTO: oldBill, BMDDTO: oldDetails }: VVDTO, copying: boolean): void {
    const { form } = this;
    const { VVDTO } = form;
    const { VoucherTypeID, VouDate, LocationCompanyID } = old;
    Object.assign(VVDTO.TDTO, { VouID: 0, DocNo: '', VouNo: form.MaxVouNo, VoucherTypeID, VouDate, LocationCompanyID });
    if (copying) VVDTO.TDTO.ReferenceVouID = 0;
    Object.assign(VVDTO.BMDTO, { VouID: 0, LocationTransferID: oldBill.LocationTransferID });
    Object.assign(VVDTO.BMDDTO, {
      VouID: 0,
      eWayBillNo: '',
      Advance: 0,
      AdvanceBalance: 0,
      AssignedToUserID: 0,
      // It is due by its own date, whenever that is.
      DueDate: null,
      FromWarehouseID: oldDetails.FromWarehouseID,
      ToWarehouseID: oldDetails.ToWarehouseID,
    });
    form.OutstandingList = [];
    VVDTO.IsNew = true;
    form.clearing.showNewMode();
    form.offerRow();
  }

  /**
   * The party's balance, addresses and open orders. Unless the rows are kept, the server also prices them for the party.
   * `before` is who stood there until now. He stays, with his prices, where the server cannot answer. Answers whether it could.
   */
  async FillAccountDetails(keepRows: boolean, before?: AMDTO, how: AskOptions = {}): Promise<boolean> {
    const { form } = this;
    const isNobody = !ZeroIfNull(form.VVDTO.AMDto.AccountID);
    if (isNobody && !before?.AccountID) return true;
    await form.rows.calculated();
    const reply = await form.ask(
      form.service.LoadVoucherAccountComboValues(form.VVDTO, form.rows.filled(), keepRows as never),
      { turn: form, ...how },
    );
    if (reply) await this.takeDetails(reply, keepRows, before);
    else if (before?.AccountID) form.VVDTO.AMDto = before;
    else if (!keepRows) this.showNobody();
    return !!reply;
  }

  private async takeDetails(reply: Data, keepRows: boolean, before?: AMDTO): Promise<void> {
    const { form } = this;
    const isNobody = !ZeroIfNull(form.VVDTO.AMDto.AccountID);
    if (!keepRows) {
      const { Amount } = form.VVDTO.TDTO;
      form.VVDTO = reply.VVDTO;
      // Somebody may be typing into the only row already.
      if (reply.BDCombo?.length) form.rows.replace(reply.BDCombo);
      form.start.NullifyDates();
      form.offerRow();
      form.rows.changed();
      form.saving.pricedAnew(Amount);
      if (!(await this.takeOutForeign(reply.ForeignRows, before))) return;
    }
    if (isNobody) return this.showNobody();
    this.showAddresses(reply);
    if (!keepRows || !ZeroIfNull(form.VVDTO.TDTO.VouID)) this.takeTerms(before);
    if (ZeroIfNull(reply.WarehouseUnitID) > 0) {
      form.VVDTO.WarehouseUnitID = reply.WarehouseUnitID;
      form.WarehouseUnitName = reply.WarehouseUnitName;
    }
    this.showInJournals();
    form.header.showStatType();
    if (!isOn(form.VVDTO.CmdSaveVisible)) return;
    if (reply.AboutTaxes) {
      const { AccountName, IsCustomer } = form.VVDTO.AMDto;
      const master = isOn(IsCustomer) ? 'Customers' : 'Vendors';
      const mending = `Change that under Masters, ${master}, and choose the party again.`;
      form.messages.remind(`${AccountName}: ${reply.AboutTaxes}. ${mending}`);
    }
    // Whoever has typed what comes back needs no list of all that could.
    if (reply.RowsBack?.length) return form.rows.findBills(reply.RowsBack);
    if (reply.HasOlderLines)
      form.messages.remind('Only the latest lines are listed. To find older ones, type the product into a row.');
    // The list comes anew, if anything is still open: whoever was told to choose the party again for that has done so.
    form.messages.remind('', this.openFor);
    if (reply.ReportData?.length) await this.takePending(reply.ReportData);
  }

  /**
   * Goods that came with a document of the former party are not this one's. The person takes them out, or goes back to the
   * former party. Answers whether nothing was to be decided.
   */
  private async takeOutForeign(foreign: readonly Data[] = [], before?: AMDTO): Promise<boolean> {
    const { form } = this;
    if (!foreign.length) return true;
    const lines = foreign.map(({ ProductName, Source }) => `${ProductName}: ${Source}`);
    const title = `Take out what is not for ${form.VVDTO.AMDto.AccountName}?`;
    if (await form.messages.confirm(title, lines.join('\n'), ['Take Out', 'Cancel'])) {
      const ids = foreign.map(({ BillingID }) => BillingID);
      for (const row of form.BDList.filter(({ BillingID }) => ids.includes(BillingID))) await form.rows.removeItem(row);
      // As long as they were there, the bill kept the terms of their documents.
      await this.FillAccountDetails(false, before);
      return false;
    }
    await this.chooseParty(before?.AccountID ? before : undefined);
    return false;
  }

  /**
   * Lines of the party's earlier documents that are still open come into this voucher, if the person wants them. Whoever
   * goes on to the rows without looking is not interrupted, because the dialog would take what is meant for them; only
   * returns are written from nothing else. A figure is typed by somebody who knows that the dialog comes.
   */
  private async takePending(lines: Data[]): Promise<void> {
    const { form } = this;
    const next = form.keys.next();
    const isExpected = /^\d$/.test(next ?? '');
    const documents = lines.map(({ DocNo }) => DocNo);
    // What is scanned is sold at the price of today, and without what was paid for it in advance.
    const passed = () => {
      if (!isReturn(form.kind)) this.tellOpen(documents, '. Choose the party again to take it over.');
    };
    if (next && !isExpected && !isReturn(form.kind)) return passed();
    if (!(await this.choosePending(lines, { isExpected, passed }))) return;
    this.tellLeftOut(lines);
    // The Enter that ended the dialog was the one that leads from the party to the rows.
    form.toBlankRow();
  }

  /**
   * Who takes a display from a job card, and not the labour beside it, gives that away unless he reads so. Free goods wait by themselves
   * for the rest of what they belong to.
   */
  private tellLeftOut(lines: readonly Data[]): void {
    const { rows, kind } = this.form;
    const taken = new Set(rows.filled().map(({ RefBillingID }) => RefBillingID));
    const isTaken = ({ BillingID }: Data) => taken.has(BillingID);
    const documents = new Set(lines.filter(isTaken).map(({ DocNo }) => DocNo));
    const left = lines.filter((line) => documents.has(line.DocNo) && !isTaken(line) && !line.IsFree);
    if (left.length && !isReturn(kind)) this.tellOpen(left.map(({ ProductName }) => ProductName));
  }

  /** The next voucher may stand beneath it before it is read, so it says whose they are. */
  private get openFor(): string {
    return `Still open for ${this.form.VVDTO.AMDto.AccountName}`;
  }

  private tellOpen(names: readonly string[], advice = ''): void {
    const text = `${this.openFor}: ${joinFirst([...new Set(names)], 3)}${advice}`;
    // Once it is saved, the bill says itself which documents it has passed over.
    this.form.messages.remind(text, advice ? this.openFor : text);
  }

  /** Takes so much of earlier lines as somebody says, or the only one unasked. The voucher has their terms then, but not yet the rows. */
  async pendingTaken(
    lines: Data[],
    rows: BDDTO[],
    only?: Data,
    how: HowAsked = {},
  ): Promise<PendingAnswer | undefined> {
    const { form } = this;
    const { VVDTO: state } = form;
    const reply = only && (await form.ask(form.service.PendingItemsValidateAndProceed(state, [only], rows)));
    const taken = only
      ? reply && { rows: reply.BDCombo, batches: reply.BatchCombo, state: reply.VVDTO }
      : await form.questions.pending({ state, locked: form.isOnlyShown(), lines, rows, ...how });
    if (taken) Object.assign(form.VVDTO, bare(taken.state));
    return taken;
  }

  /** Asks how much of some earlier lines comes into this voucher. Answers whether anything was decided. */
  async choosePending(lines: Data[], how: HowAsked = {}): Promise<boolean> {
    const { form } = this;
    const taken = await this.pendingTaken(lines, form.BDList, undefined, how);
    if (!taken) return false;
    form.rows.replace(taken.rows);
    form.counter.keepSellers();
    form.BatchList = [...form.BatchList, ...taken.batches];
    form.rows.changed();
    form.offerRow();
    return true;
  }

  /** The addresses among which the person can choose. */
  showAddresses(reply: Data): void {
    const { form } = this;
    for (const kind of ['Billing', 'Shipping'] as const) {
      form[`${kind}AddressList`] = reply[`${kind}AddressCombo`] ?? [];
      form[`Show${kind}Address`] = form[`${kind}AddressList`].length > 1;
    }
  }

  /**
   * A party that was just chosen brings its first addresses. Whoever chooses it again keeps those that stand there, and goods go where
   * their order says, unless that address was deleted since.
   */
  private takeTerms(before?: AMDTO): void {
    const { rows, VVDTO, BillingAddressList, ShippingAddressList } = this.form;
    const { BMDTO, AMDto } = VVDTO;
    const isSame = !before || before.AccountID === AMDto.AccountID;
    const isKept = isSame || rows.filled().some(({ RefBillingID }) => ZeroIfNull(RefBillingID));
    const kept = (list: readonly Data[], id: unknown) =>
      isKept && list.some(({ AccountAddressID }) => AccountAddressID === id) ? id : list[0]?.AccountAddressID;
    BMDTO.BillingAddressID = kept(BillingAddressList, BMDTO.BillingAddressID);
    BMDTO.ShippingAddressID = kept(ShippingAddressList, BMDTO.ShippingAddressID);
  }

  private showInJournals(): void {
    const { form } = this;
    if (!form.isGstJournal()) return;
    const { Amount } = form.VVDTO.TDTO;
    for (const row of form.BDList) if (row.TaxableAmount) form.totals.CalculateAllValuesForGSTVoucher(row);
    form.totals.followBorder();
    form.saving.pricedAnew(Amount);
  }

  /** The person chose another party, or took it out of its box. */
  async chooseParty(choice?: Data): Promise<void> {
    const { form } = this;
    if (form.IsClearingVoucher && !(await form.start.begin())) return;
    const before = form.VVDTO.AMDto;
    if (choice?.AccountID !== before.AccountID) {
      form.payments.forgetBills();
      form.payments.forgetNotes();
    }
    // Where somebody has to be named, the next one brings other prices.
    if (!choice && needsParty(form.kind, isOn(form.VVDTO.IsPOSMode))) return this.showNobody();
    form.VVDTO.AMDto = choice ? { ...bare(before), ...choice } : AMDTO();
    await this.FillAccountDetails(false, before);
  }

  private showNobody(): void {
    const none = {
      AMDto: AMDTO(),
      ABDto: AccountBalanceDTO(),
      TxtAccountBalanceText: '',
      AccountDetails: '',
      HText: '',
    };
    const { VVDTO, rows } = this.form;
    Object.assign(VVDTO, none);
    // Goods go where their order says. Otherwise the next one has addresses of his own, by which he may be taxed.
    if (!rows.filled().some(({ RefBillingID }) => ZeroIfNull(RefBillingID)))
      Object.assign(VVDTO.BMDTO, { BillingAddressID: undefined, ShippingAddressID: undefined });
    this.showAddresses({});
  }

  /** An account was chosen on a row of a journal, or of a credit or debit note. */
  async FillJournalDetails(row: LedgerEntryDTO): Promise<void> {
    const { form } = this;
    if (form.IsClearingVoucher && !(await form.start.begin())) return;
    const { AccountID, AccountName } = row.AccountDTO;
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
      IsBillwiseOn,
      IsCostCenterOn,
      GroupID,
    });
  }

  /** Nobody has this number. It may be that of the next customer, or mistyped. */
  private async isSomebodyNew(mobileNo: string): Promise<boolean> {
    const { busy, messages, VVDTO } = this.form;
    const text = `Is it somebody else's than "${VVDTO.AMDto.AccountName}"? His number stays as it is.`;
    const buttons = ['Somebody else', 'Cancel'] as const;
    const isNew = await messages.offer(`Nobody has the number ${mobileNo} yet.`, text, buttons, { stays: true });
    // He brings all rows anew, and an article that was scanned beneath may be on its way to them.
    if (isNew) await busy.others();
    return isNew;
  }

  /** Brings the customer who has this number. False where the one who was chosen before stays, and with him his number. */
  async GetFirstAccountIDByMobileNo(mobileNo: string): Promise<boolean> {
    const { form } = this;
    const { AccountID } = form.VVDTO.AMDto;
    const found = mobileNo ? await form.ask(form.service.GetFirstAccountIDByMobileNo(mobileNo)) : 0;
    if (!found && AccountID) {
      const isAnother = mobileNo && found !== undefined && (await this.isSomebodyNew(mobileNo));
      if (!isAnother) return false;
      await this.chooseParty();
      if (form.VVDTO.AMDto.AccountID) return false;
    }
    // Somebody new gets the number together with his name.
    if (!found) {
      form.VVDTO.AMDto.QueryMobileNo = mobileNo;
      return true;
    }
    if (found !== AccountID) await this.chooseParty({ ...fresh(AMDTO), AccountID: found });
    form.VVDTO.AMDto.QueryMobileNo = mobileNo;
    return true;
  }
}
