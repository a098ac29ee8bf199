import { Component, computed, inject, viewChild } from '@angular/core';
import { Ask } from '../../../core/ask.ts';
import { VoucherService } from '../../../core/calls/voucher-service.ts';
import { ReferenceTypes } from '../../../core/constants/vocabulary.ts';
import { AVDTO } from '../../../core/records/voucher-dialogs.ts';
import { AppService } from '../../../core/session/app-service.ts';
import { Device } from '../../../core/session/device.ts';
import { checkCrDr, ZeroIfNull } from '../../../core/session/values.ts';
import { type Data, isOn } from '../../../kit/data.ts';
import { dayText } from '../../../kit/dates.ts';
import { DIALOG, type DialogHandle } from '../../../kit/dialog/dialog.ts';
import { Messages } from '../../../kit/dialog/messages.ts';
import type { Group } from '../../../kit/form/field.ts';
import { Form } from '../../../kit/form/form.ts';
import { type Column, unspaced } from '../../../kit/grid/column.ts';
import { EntryGrid } from '../../../kit/grid/entry-grid.ts';
import { live } from '../../../kit/live.ts';
import { amountText } from '../../../kit/numbers.ts';
import type { Command } from '../../../kit/page/command.ts';
import { Commands } from '../../../kit/page/commands.ts';
import type { BillsAnswer, BillsQuestion } from '../engine/questions.ts';
import { tellUnread } from '../engine/unread.ts';
import { type AdjustmentField, cutEntry, paidByNotes, settle, summarize } from './adjustment.ts';

const codes: Record<AdjustmentField, string> = {
  AdjustedAmount: 'ColAdjustment',
  Discount: 'ColDiscount',
  Excess: 'ColExcess',
};

const dueLater = 'Amount Yet To Be Adjusted';

/** Matches an amount against the open bills of an account: as a table, on phones as one card a bill. */
@Component({
  selector: 'app-adjustment',
  imports: [Commands, EntryGrid, Form],
  templateUrl: './billwise.html',
  styleUrl: './billwise.css',
})
export class AdjustmentDialog {
  private readonly dialog = inject<DialogHandle<BillsQuestion, BillsAnswer>>(DIALOG);
  private readonly asked = this.dialog.data;
  private readonly ask = inject(Ask);
  private readonly service = inject(VoucherService);
  private readonly messages = inject(Messages);
  private readonly app = inject(AppService);
  private readonly company = this.app.Company;
  private readonly grid = viewChild(EntryGrid);
  protected readonly small = !inject(Device).isDesktop();
  protected readonly locked = this.asked.locked;
  protected readonly state = live({ AVDTO: AVDTO(), OutstandingList: [] as Data[] });

  protected readonly figures: Group[] = [
    {
      columns: 3,
      fields: [
        { path: 'Amount', editor: 'shown' },
        { path: 'Unadjusted', editor: 'shown' },
      ],
    },
  ];
  protected readonly reference: Group<AVDTO>[] = [
    {
      columns: 3,
      fields: [
        { path: 'TxtRefNameText', caption: 'New.Ref.Name', locked: () => this.locked },
        { path: 'TxtDaysText', caption: 'Due Days', editor: 'number', locked: () => this.locked },
      ],
    },
  ];
  protected readonly card: Group[] = [
    {
      columns: 3,
      fields: (['AdjustedAmount', 'Discount', 'Excess'] as const).map((path) => ({
        path,
        caption: { AdjustedAmount: 'Adj.', Discount: 'Dis.', Excess: 'Exc.' }[path],
        editor: 'amount',
        locked: () => !this.mayType(path),
        commit: (row: Data) => this.enter(row, path),
      })),
    },
  ];

  private readonly discounts = () => !this.state.AVDTO.HideDiscountColumns;
  private readonly goods = () => isOn(this.state.AVDTO.ShowStockAndSales);
  protected readonly columns: Column[] = [
    { field: 'Type', width: 80 },
    { field: 'RefName', caption: 'Ref Name', width: 110 },
    { field: 'VouDate', caption: 'Voucher Date', kind: 'date' },
    this.signed('Amount', 'Voucher Amount', true),
    this.signed('Balance', 'Balance Amount', true),
    this.typed('AdjustedAmount', 'Adjusted Amount'),
    this.typed('Discount'),
    this.typed('Excess'),
    this.signed('RunTotal', 'RunTotal'),
    { field: 'Difference', ...unspaced, width: 80 },
    // A bill is paid more gladly once its goods are sold.
    { field: 'Stock', ...unspaced, width: 80, shown: this.goods },
    { field: 'Sales', ...unspaced, width: 80, shown: this.goods },
    { field: 'OD', caption: 'OD', width: 50 },
    { field: 'BillDisc', caption: 'Bill Disc', width: 80 },
    {
      field: 'SalesPersonUserID',
      caption: 'Sales Person',
      lookup: { rows: this.asked.salesPersons, id: 'UserID', name: 'UserName' },
    },
  ];

  protected readonly commands: Command[] = [
    { caption: 'Proceed', key: 'F10', shown: () => !this.locked, run: () => this.Proceed() },
    { caption: 'Clear All', shown: () => !this.locked && !this.small, run: () => this.ClearAll() },
  ];

  constructor() {
    void this.load();
  }

  protected readonly summary = computed<Data>(() => {
    const { TxtAmountEditValue, TxtDifferenceEditValue } = this.state.AVDTO;
    return { Amount: checkCrDr(TxtAmountEditValue), Unadjusted: checkCrDr(TxtDifferenceEditValue) };
  });

  protected lineOf({ Type, RefName, VouDate, Stock, Sales }: Data): string {
    const goods = this.goods() ? [`Stock ${amountText(Stock)}`, `Sales ${amountText(Sales)}`] : [];
    return [Type, RefName, dayText(VouDate), ...goods].join(' | ');
  }
  protected readonly checkCrDr = checkCrDr;

  private signed(field: string, caption: string, sum = false): Column {
    const closing = (sums: Readonly<Record<string, number>>) => (sum ? { text: checkCrDr(sums[field]) } : undefined);
    return { field, caption, sum, kind: 'amount', width: 118, text: (row) => checkCrDr(row[field]), closing };
  }

  /** Who lets customers off what they owe sells for less, which is for those who may change rates. */
  private mayType(field: AdjustmentField): boolean {
    const isGift = field === 'Discount' && this.asked.state.VT.VoucherType === 'Receipt';
    return !this.locked && !(isGift && !this.app.mayChangeRates());
  }

  private typed(field: AdjustmentField, caption?: string): Column {
    return {
      field,
      caption,
      // As the balances beside it.
      ...unspaced,
      sum: true,
      width: 116,
      editable: this.mayType(field),
      shown: field === 'AdjustedAmount' || this.discounts,
      changed: (row) => this.enter(row, field),
    };
  }

  private async load(): Promise<void> {
    const { asked, company, state } = this;
    const { TDTO, AMDto, VT, IsPOSMode } = asked.state;
    const { VoucherType } = VT;
    Object.assign(state.AVDTO, {
      LocationCompanyID: TDTO.LocationCompanyID,
      AccountID: AMDto.AccountID,
      VDate: TDTO.VouDate,
      LedgerSNo: asked.entry,
      VType: VoucherType,
      BehaviourValue: VT.Behaviour,
      TxtAmountEditValue: asked.amount,
      IsReadOnly: this.locked,
      HideDiscountColumns:
        isOn(company.EnableRoundOffInReceiptPayment) || asked.paying || (VoucherType === 'Journal' && isOn(IsPOSMode)),
      ShowStockAndSales: VoucherType === 'Payment' && isOn(company.ShowStockAndSalesInBillwisePaymentVoucher),
    });
    if (ZeroIfNull(TDTO.VouID) > 0) this.fillReference();
    const call = this.service.GetOutstandingAdjustmentList(state.AVDTO, TDTO.VouID ?? 0, asked.references, asked.rows);
    const reply = await this.ask(call, { needed: true });
    // An empty list would read as if nothing were owed.
    if (!reply) return this.dialog.cancel();
    state.OutstandingList = reply.OutstandingCombo ?? [];
    state.AVDTO = reply.AVDTO;
    // Where nothing can be settled, a new bill is called as its paper.
    if (!state.OutstandingList.length) state.AVDTO.TxtRefNameText ||= TDTO.DocNo ?? '';
    this.grid()?.focusCell(undefined, 'AdjustedAmount');
  }

  /** A saved voucher's own new bill or advance keeps its name. */
  private fillReference(): void {
    const { entry, references } = this.asked;
    const own = references.findLast(
      ({ RefType, LedgerSNo }) =>
        (RefType === ReferenceTypes.REF_TYPE_NEW_REF || RefType === ReferenceTypes.REF_TYPE_ADVANCE) &&
        String(LedgerSNo) === entry,
    );
    if (!own) return;
    const { RefID, RefName, Amount } = own;
    Object.assign(this.state.AVDTO, { NewRefID: RefID, TxtRefNameText: RefName, TxtDifferenceEditValue: Amount });
  }

  private enter(row: Data, field: AdjustmentField): void {
    const { AVDTO, OutstandingList } = this.state;
    AVDTO.CurrentCol = AVDTO[codes[field]];
    if (!cutEntry(row, field)) void this.messages.alert('Invalid Adjustment');
    settle(row);
    summarize(AVDTO, OutstandingList);
  }

  private ClearAll(): void {
    const { AVDTO, OutstandingList } = this.state;
    for (const row of OutstandingList) {
      Object.assign(row, { AdjustedAmount: 0, Discount: 0, Excess: 0 });
      settle(row);
    }
    summarize(AVDTO, OutstandingList);
  }

  private async Proceed(): Promise<void> {
    if (tellUnread(this.messages)) return;
    const { asked, service, state } = this;
    const { AVDTO, OutstandingList } = state;
    const call = service.SaveAdjustmentDetails(AVDTO, asked.state, OutstandingList, asked.references);
    const reply = await this.ask(call, { reply: 'plain' });
    if (!reply) return;
    const left = reply.Message?.startsWith(dueLater) ? reply.Message : '';
    if (reply.Message && !left) return this.messages.alert(reply.Message);
    // What is left on account is no mistake, and the voucher goes on saying it until that changes. A box would take the keys that follow.
    // What credit notes leave of a bill that is being paid, the payments ask for.
    if (!asked.paying) this.messages.remind(left, `On account ${asked.entry}`);
    const paid = paidByNotes(OutstandingList, asked.state.VT.VoucherType);
    this.dialog.proceed({ references: reply.OutstandingCombo ?? [], paid });
  }
}
