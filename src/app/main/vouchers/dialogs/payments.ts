import { Component, inject, viewChild } from '@angular/core';
import { Ask } from '../../../core/ask.ts';
import { VoucherService } from '../../../core/calls/voucher-service.ts';
import { MVDTO } from '../../../core/records/voucher-dialogs.ts';
import { AppService } from '../../../core/session/app-service.ts';
import { RoundValue, ZeroIfNull } from '../../../core/session/values.ts';
import { type Data, isOn } from '../../../kit/data.ts';
import { DIALOG, type DialogHandle } from '../../../kit/dialog/dialog.ts';
import { Messages } from '../../../kit/dialog/messages.ts';
import type { Group } from '../../../kit/form/field.ts';
import { Form } from '../../../kit/form/form.ts';
import type { Column } from '../../../kit/grid/column.ts';
import { EntryGrid } from '../../../kit/grid/entry-grid.ts';
import { bare, live } from '../../../kit/live.ts';
import type { Command } from '../../../kit/page/command.ts';
import { Commands } from '../../../kit/page/commands.ts';
import type { PaymentsAnswer, PaymentsQuestion } from '../engine/questions.ts';
import { tellUnread } from '../engine/unread.ts';
import { noteSign } from './adjustment.ts';

/** How a voucher, or the advance on it, was paid: one row for each way. */
@Component({
  selector: 'app-moplist',
  imports: [Commands, EntryGrid, Form],
  template: `
    <kit-form [labels]="pos ? 'above' : 'beside'" [groups]="figures" [record]="state" />
    <kit-entry-grid label="Payments" enter="down" [columns]="columns" [rows]="state.ListOfBMPDTO" />
    <kit-commands [commands]="commands" />
  `,
  styleUrls: ['./dialog.css', './payments.css'],
  host: { '[class.pos]': 'pos' },
})
export class MopListDialog {
  private readonly dialog = inject<DialogHandle<PaymentsQuestion, PaymentsAnswer>>(DIALOG);
  private readonly asked = this.dialog.data;
  private readonly ask = inject(Ask);
  private readonly messages = inject(Messages);
  private readonly service = inject(VoucherService);
  private readonly company = inject(AppService).Company;
  private readonly grid = viewChild.required(EntryGrid);
  private readonly open = !this.asked.locked;
  /** Over the counter people type what they are handed, and read what they give back. */
  protected readonly pos = isOn(this.asked.state.IsPOSMode);
  /** The voucher gets the payments only after Proceed. */
  protected readonly state = live({ MVDTO: MVDTO(), ListOfBMPDTO: [] as Data[], open: 0 });

  protected readonly figures: Group[] = [
    {
      columns: 2,
      fields: [
        {
          path: 'MVDTO.TxtAmountText',
          caption: 'Amount',
          editor: this.pos ? 'final' : 'amount',
          locked: () => true,
        },
        {
          path: 'open',
          caption: ({ MVDTO }) => (this.isRefund(MVDTO) ? 'Refund' : 'Balance'),
          editor: this.pos ? 'final' : 'amount',
          locked: () => true,
        },
      ],
    },
  ];

  private readonly isNotes = (row: Data) =>
    ZeroIfNull(row.ModeOfPaymentID) === ZeroIfNull(this.company.CreditNoteMOPID) && ZeroIfNull(row.ModeOfPaymentID) > 0;

  protected readonly columns: Column[] = [
    { field: 'ModeOfPaymentName', caption: 'Mode Of Payment' },
    {
      field: 'Amount',
      kind: 'amount',
      sum: true,
      width: 100,
      editable: (row) => this.open && !this.isNotes(row),
      changed: (row) => this.charge(row),
      run: (row, typed) => this.ShowCreditNotes(row, typed),
      runs: (row) => this.open && this.isNotes(row),
    },
    {
      field: 'Rest',
      caption: 'Pay the rest',
      kind: 'button',
      icon: 'payments',
      width: 40,
      runs: (row) => this.open && !this.isNotes(row) && this.missing() > 0,
      run: (row) => {
        row.Amount = RoundValue(ZeroIfNull(row.Amount) + this.missing(), 2);
        this.charge(row);
      },
    },
    {
      field: 'SCAmount',
      caption: 'Service Charge',
      kind: 'amount',
      sum: true,
      width: 120,
      shown: () => this.state.ListOfBMPDTO.some((row) => ZeroIfNull(row.SCRate)),
    },
    { field: 'Remarks', editable: (row) => this.open && !this.isNotes(row) },
  ];
  protected readonly commands: Command[] = [
    {
      caption: 'Proceed',
      key: 'F10',
      disabled: () => this.asked.locked,
      run: () => this.SaveDetails(),
    },
    { caption: 'Cancel', run: () => this.dialog.cancel() },
  ];

  constructor() {
    void this.load();
  }

  private async load(): Promise<void> {
    const { state } = this;
    const { state: VVDTO, payments, due } = this.asked;
    state.MVDTO.TxtAmountText = due;
    state.MVDTO.TxtBalanceVisible = true;
    const reply = await this.ask(this.service.LoadInitialMOPValues(state.MVDTO, VVDTO, payments), { needed: true });
    if (!reply) return this.dialog.cancel();
    Object.assign(state.MVDTO, bare(reply.MVDTO));
    state.ListOfBMPDTO = this.turned(reply.BMPCombo ?? []);
    this.CalculateBalance();
    this.grid().focusCell(undefined, 'Amount');
  }

  /** More goods came back than were sold: the whole amount is given back. */
  private givesBack(): boolean {
    return this.state.MVDTO.TxtAmountText < 0;
  }

  private isRefund({ TxtBalanceText }: Data): boolean {
    return this.givesBack() || (this.pos && TxtBalanceText < 0);
  }

  /** Stored payments are negative where money is given back. People type what they hand over, without a sign. */
  private turned(payments: Data[]): Data[] {
    if (!this.givesBack()) return payments;
    const turn = (amount: unknown) => -ZeroIfNull(amount) || 0;
    return payments.map((row) => ({ ...bare(row), Amount: turn(row.Amount), SCAmount: turn(row.SCAmount) }));
  }

  /** What has yet to be paid, or given back. */
  private missing(): number {
    const { TxtAmountText, TxtBalanceText } = this.state.MVDTO;
    return TxtBalanceText * Math.sign(TxtAmountText);
  }

  private charge(row: Data): void {
    row.SCAmount = RoundValue((ZeroIfNull(row.Amount) * ZeroIfNull(row.SCRate)) / 100, 2);
    this.CalculateBalance();
  }

  private CalculateBalance(): void {
    const { state } = this;
    const { MVDTO } = state;
    const counts = (amount: number) => (this.givesBack() ? amount : Math.max(0, amount));
    const paid = this.turned(state.ListOfBMPDTO).reduce((total, row) => total + counts(ZeroIfNull(row.Amount)), 0);
    MVDTO.TxtAdjustedText = RoundValue(paid, 2);
    MVDTO.TxtBalanceText = RoundValue(MVDTO.TxtAmountText - paid, 2);
    state.open = this.isRefund(MVDTO) ? -MVDTO.TxtBalanceText || 0 : MVDTO.TxtBalanceText;
  }

  /** Credit notes are never typed here: the person chooses which of them pay, and how much. */
  private async ShowCreditNotes(row: Data, typed?: string): Promise<void> {
    const { asked, state } = this;
    const { TDTO, AMDto, VT } = asked.state;
    const balance = state.MVDTO.TxtBalanceText;
    if (!TDTO.AccountID && !AMDto.AccountID) return;
    if ((balance <= 0 && !ZeroIfNull(row.Amount)) || state.MVDTO.TabExchangeVisible) return;
    const before = ZeroIfNull(row.Amount);
    const amount = await asked.notes((balance + before) * noteSign(VT.VoucherType), typed);
    if (amount === undefined) return;
    row.Amount = amount;
    this.CalculateBalance();
  }

  private async SaveDetails(): Promise<void> {
    if (tellUnread(this.messages)) return;
    const { asked, service, state } = this;
    const payments = this.turned(state.ListOfBMPDTO);
    const reply = await this.ask(service.SaveMOPDetails(state.MVDTO, asked.state, payments));
    if (reply) this.dialog.proceed({ payments: reply.BMPCombo ?? [], state: reply.VVDTO });
  }
}
