import { DestroyRef, inject } from '@angular/core';
import { Router } from '@angular/router';
import { Ask } from '../../../core/ask.ts';
import { ReportService } from '../../../core/calls/report-service.ts';
import { VoucherService } from '../../../core/calls/voucher-service.ts';
import type { BDDTO, LedgerEntryDTO, SLDTO } from '../../../core/records/voucher.ts';
import type { BatchDTO, PMDTO } from '../../../core/records/masters.ts';
import type { Day } from '../../../core/records/presets.ts';
import type { VoucherKind } from '../../../core/constants/voucher-kinds.ts';
import { VVDTO } from '../../../core/records/voucher-state.ts';
import { AppService } from '../../../core/session/app-service.ts';
import { Device } from '../../../core/session/device.ts';
import { HandOver } from '../../../core/session/hand-over.ts';
import { OtherCompany } from '../../../core/session/other-company.ts';
import { Rights } from '../../../core/session/rights.ts';
import { RoundValue, ZeroIfNull } from '../../../core/session/values.ts';
import { Busy } from '../../../kit/busy.ts';
import { type Data, isOn } from '../../../kit/data.ts';
import { Dialogs } from '../../../kit/dialog/dialogs.ts';
import { Messages } from '../../../kit/dialog/messages.ts';
import { Keys } from '../../../kit/keys.ts';
import { live } from '../../../kit/live.ts';
import { VoucherBalances } from './balances.ts';
import { isHeadBegun } from './begun.ts';
import { VoucherClearing } from './clearing.ts';
import { VoucherCommands } from './commands.ts';
import { VoucherCounter } from './counter.ts';
import { VoucherDiscounts } from './discounts.ts';
import { VoucherHeader } from './header.ts';
import { VoucherLoading } from './loading.ts';
import { VoucherParts } from './parts.ts';
import { VoucherPayments } from './payments.ts';
import { VoucherPrinting } from './printing.ts';
import type { Questions } from './questions.ts';
import { isUntouched, type RowKind, rowKinds } from './row-kind.ts';
import { VoucherRows } from './rows.ts';
import { VoucherSaving } from './saving.ts';
import { VoucherStart } from './start.ts';
import { VoucherStock } from './stock.ts';
import { VoucherTotals } from './totals.ts';
import { VoucherTries } from './tries.ts';

/**
 * One voucher being entered: its state, and what can be done with it, by task. Every voucher screen makes one, binds its
 * editors to the fields here and its commands to the tasks, and hands it to the voucher's dialogs.
 */
export class VoucherFormEngine {
  readonly service = inject(VoucherService);
  readonly reports = inject(ReportService);
  readonly app = inject(AppService);
  private readonly screen = inject(DestroyRef);
  readonly ask = whileOpen(inject(Ask), this.screen);
  readonly busy = inject(Busy);
  readonly device = inject(Device);
  readonly dialogs = inject(Dialogs);
  readonly messages = inject(Messages);
  readonly keys = inject(Keys);
  readonly handOver = inject(HandOver);
  readonly otherCompany = inject(OtherCompany);
  readonly router = inject(Router);

  /** The tasks. Each reads and writes the state below. */
  readonly start: VoucherStart;
  readonly header: VoucherHeader;
  readonly loading: VoucherLoading;
  readonly rows: VoucherRows;
  readonly parts: VoucherParts;
  readonly discounts: VoucherDiscounts;
  readonly totals: VoucherTotals;
  readonly saving: VoucherSaving;
  readonly tries: VoucherTries;
  readonly commands: VoucherCommands;
  readonly clearing: VoucherClearing;
  readonly payments: VoucherPayments;
  readonly printing: VoucherPrinting;
  readonly stock: VoucherStock;
  readonly balances: VoucherBalances;
  readonly counter: VoucherCounter;
  /** Answers what has to be asked meanwhile. */
  readonly questions: Questions;

  /** What this document is, and what its typed rows are. */
  readonly kind: VoucherKind;
  readonly rowKind: RowKind;
  readonly VoucherType: string;

  /** Set by the screen before the start. */
  ScreenTitle = '';
  PDCMode = false;
  IsTouchPOS = false;
  /** Rows are typed into a grid, whose last row is a blank one; phones enter them elsewhere. */
  HasRowGrid = false;
  /** Brings the cursor to where an empty voucher starts. */
  toFirstEditor = (): void => undefined;
  /** Brings the cursor into the voucher, unless it stands there. */
  toEditors = (): void => undefined;
  /** Brings the cursor to a row, and there to a field. */
  toRow = (_row: Data, _field?: string): void => undefined;
  /** The batches of a row have told its quantity: brings the cursor behind it. */
  pastQuantity = (_row: Data): void => undefined;
  /** Whether something was typed into a row that could not be understood. */
  isUnread = (_row: Data): boolean => false;
  /** Brings a row into view, and leaves the cursor where it is. */
  showRow = (_row: Data): void => undefined;
  /** The row in hand: the one that the person went to last. */
  row?: Data;
  /** How many codes have brought a row their goods. */
  scans = 0;

  /** The state that client and server exchange whole. */
  VVDTO = VVDTO();
  readonly rights = new Rights();

  BDList: BDDTO[] = [];
  LedgerList: LedgerEntryDTO[] = [];
  OutstandingList: Data[] = [];
  StockLedgerList: SLDTO[] = [];
  BatchList: BatchDTO[] = [];
  ListOfBMPDTO: Data[] = [];
  /** The products that the rows were filled with, as the server last sent them. */
  PDTOList: PMDTO[] = [];
  /** What a stored voucher lacked when its edit began. See saving-rules.ts. */
  LackedBefore: string[] = [];
  OBList: Data[] = [];
  /** What the goods are worth with which the books begin. */
  OpeningStock = 0;
  RPData: Data[] = [];

  /** What stands in the code box of the counter. The next code is typed there while one is billed. */
  TypedCode = '';

  /** What the screen's selectors offer. */
  VoucherTypeList: Data[] = [];
  CurrencyList: Data[] = [];
  SalesPersonList: Data[] = [];
  LocationCompanyList: Data[] = [];
  RemarkList: string[] = [];
  BankNameList: string[] = [];
  StatTypeList: Data[] = [];
  CashBankList: Data[] = [];
  HSNCodeList: Data[] = [];
  GSTClassList: Data[] = [];
  TransportList: Data[] = [];
  WarehouseList: Data[] = [];
  TaxCodeList: Data[] = [];
  UnitList: Data[] = [];
  BrandList: Data[] = [];
  ReasonList: Data[] = [];
  PackingList: Data[] = [];
  TaxationList: Data[] = [];
  MfrList: Data[] = [];
  LocationTransferCombo: Data[] = [];
  LocationWarehouseCombo: Data[] = [];
  ProductGroupList: Data[] = [];
  BillingAddressList: Data[] = [];
  ShippingAddressList: Data[] = [];
  BillTypeList = ['CREDIT', 'CASH', 'OTHERS'];
  PricelistDetails: Data[] = [];
  OptionsMenuList = ['User Action Log'];

  /** What the screen shows, beyond the flags of the server's state. */
  ShowVoucherType = false;
  ShowBrand = false;
  ShowGSTStatType = false;
  UnitIDEditable = false;
  ShowBillingAddress = false;
  ShowShippingAddress = false;
  ShowPricelist = false;
  ShowInvoiceAmount = false;
  ShowInvoiceNo = false;
  ShowInvoiceDate = false;
  ShowBtnOtherDetails = true;
  ShowExpenseList = true;
  DisableVouNo = false;
  /** A save is under way. */
  DisableBtnSave = false;
  /** A new voucher lacks the answer with its number, and has not begun: see `begin` in start.ts. */
  IsClearingVoucher = false;

  ParamVouID = 0;
  MaxVouNo = 0;
  /** The day for which that number was given. */
  NumberedDate: unknown;
  /** The date of the last voucher that was entered here. */
  LastDate?: Day;

  SubTotal = 0;
  DiscountAmount = 0;
  SchemeAmount = 0;
  TaxableAmount = 0;
  TotalTax = 0;
  TotalValue = 0;
  ServiceTax = 0;
  /** What a production costs, and what it brings above that. */
  CostValue = 0;
  GrossProfit = 0;
  TotalDiscount = 0;
  /** The amount on the supplier's own invoice. */
  InvoiceAmount = 0;

  WarehouseUnitName = '';
  CashBankBalance?: string;
  Tax1Caption?: string;
  Tax2Caption?: string;
  Tax3Caption?: string;
  /** Captions of the item custom fields, from the first on. */
  CustomTexts: string[] = [];

  constructor(kind: VoucherKind, questions: Questions) {
    this.kind = kind;
    this.questions = questions;
    this.VoucherType = kind.type;
    // The tasks work on the live engine, or their changes would not be seen.
    const form = live(this);
    this.totals = new VoucherTotals(form);
    this.rows = new VoucherRows(form);
    this.parts = new VoucherParts(form);
    this.discounts = new VoucherDiscounts(form);
    this.header = new VoucherHeader(form);
    this.loading = new VoucherLoading(form);
    this.saving = new VoucherSaving(form);
    this.tries = new VoucherTries(form);
    this.commands = new VoucherCommands(form);
    this.clearing = new VoucherClearing(form);
    this.payments = new VoucherPayments(form);
    this.printing = new VoucherPrinting(form);
    this.stock = new VoucherStock(form);
    this.balances = new VoucherBalances(form);
    this.counter = new VoucherCounter(form);
    this.start = new VoucherStart(form);
    this.rowKind = rowKinds[kind.rows](form);
    return form;
  }

  /** Brings the cursor to where the next row is typed. Counters have a box for its code, and phones enter rows elsewhere. */
  toBlankRow(): void {
    if (isOn(this.VVDTO.IsPOSMode)) this.toFirstEditor();
    else if (this.HasRowGrid) this.toRow(this.rowKind.list().find(this.rowKind.isBlank)!);
  }

  /** A grid always has a row to type into. */
  offerRow(): void {
    if (this.HasRowGrid) this.rowKind.more();
  }

  /** The id of the saved voucher on the screen; 0 for a new one. */
  get vouID(): number {
    return ZeroIfNull(this.VVDTO.TDTO.VouID);
  }

  /** Which bills the amount settles, for the person to read. */
  get BillwiseText(): string {
    return this.payments.settledText();
  }

  /**
   * What of the bill nobody has to pay now: it was paid with an order, or since it was written. Of goods that go back it is what nobody
   * had paid for them.
   */
  get PaidAlready(): number {
    return RoundValue(ZeroIfNull(this.VVDTO.TDTO.Amount) - this.totals.left(), 2);
  }

  /** What is left to pay of the bill. */
  get LeftToPay(): number {
    return this.totals.left();
  }

  get company() {
    return this.app.Company;
  }

  /** Accounting vouchers have amounts that are typed; the others are worth what their items cost. */
  IsAccountingVoucher(): boolean {
    return this.kind.rows !== 'items';
  }

  /** GST journals: their rows are amounts under a tax, without products. */
  isGstJournal(): boolean {
    return this.kind.rows === 'taxes';
  }

  /** Journals and contras have ledger entries in place of items. */
  isLedgerOnly(): boolean {
    return this.kind.rows === 'ledger';
  }

  isReceiptOrPayment(): boolean {
    return this.VoucherType === 'Receipt' || this.VoucherType === 'Payment';
  }

  isCancelled(): boolean {
    return isOn(this.VVDTO.TDTO.IsCancelled);
  }

  /** A saved voucher is only shown until its edit begins, and a cancelled one for good. */
  isOnlyShown(): boolean {
    const { rowKind, VVDTO } = this;
    return !!(rowKind.locked ? rowKind.locked() : isOn(VVDTO.CmdEditVisible) || !isOn(VVDTO.CmdSaveVisible));
  }

  /** Goods leave with this type (1), or come in (-1). */
  get behaviour(): number {
    return Number(this.VVDTO.VT.Behaviour) || 0;
  }

  /** The person has gone to another screen. What was under way here ends quietly, and stores nothing. */
  get isLeft(): boolean {
    return this.screen.destroyed;
  }

  /** A saved voucher is being edited, or something of a new one was typed. */
  isUnsaved(): boolean {
    const { rowKind, VVDTO } = this;
    if (rowKind.unsaved) return !!rowKind.unsaved();
    if (ZeroIfNull(VVDTO.TDTO.VouID) > 0) return isOn(VVDTO.CmdCancelEditVisible);
    const isRowBegun = () => rowKind.list().some((row) => !isUntouched(rowKind, row));
    return ZeroIfNull(VVDTO.TDTO.Amount) !== 0 || isHeadBegun(this) || isRowBegun();
  }

  /** Whether something else may take the screen: what was typed is given up only on purpose. */
  async mayLeave(): Promise<boolean> {
    return !this.isUnsaved() || this.tries.mayLeave();
  }
}

/**
 * Answers that come after the screen was left belong to nothing that is shown: nobody gets them. Nothing more is asked then either,
 * or a save that had waited for its rows would store what the person has just given up.
 */
function whileOpen(ask: Ask, screen: DestroyRef): Ask {
  return async (call, options) => {
    if (screen.destroyed) return undefined;
    const reply = await ask(call, options);
    return screen.destroyed ? undefined : reply;
  };
}
