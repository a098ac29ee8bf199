import { Component, inject, viewChild } from '@angular/core';
import { MVDTO } from '../../../core/records/voucher-dialogs.ts';
import { RoundValue, ZeroIfNull } from '../../../core/session/values.ts';
import { type Data, isOn } from '../../../kit/data.ts';
import { DIALOG, type DialogHandle } from '../../../kit/dialog/dialog.ts';
import type { Group } from '../../../kit/form/field.ts';
import { Form } from '../../../kit/form/form.ts';
import type { Column } from '../../../kit/grid/column.ts';
import { EntryGrid } from '../../../kit/grid/entry-grid.ts';
import { bare, live } from '../../../kit/live.ts';
import type { Command } from '../../../kit/page/command.ts';
import { Commands } from '../../../kit/page/commands.ts';
import type { VoucherFormEngine } from '../engine/voucher-form-engine.ts';
import { noteSign } from './adjustment.ts';

/** How a voucher, or the advance on it, was paid: one row for each way. */
@Component({
  selector: 'app-moplist',
  imports: [Commands, EntryGrid, Form],
  template: `
    <kit-form labels="beside" [groups]="figures" [record]="state.MVDTO" />
    <kit-entry-grid label="Payments" enter="down" [columns]="columns" [rows]="state.ListOfBMPDTO" />
    <kit-commands [commands]="commands" />
  `,
  styleUrl: './popup.css',
})
export class MopListDialog {
  private readonly dialog = inject<DialogHandle<VoucherFormEngine, true>>(DIALOG);
  private readonly form = this.dialog.data;
  private readonly grid = viewChild.required(EntryGrid);
  private readonly open = isOn(this.form.VVDTO.CmdSaveVisible);
  /** The voucher gets the payments only after Proceed. */
  protected readonly state = live({ MVDTO: MVDTO(), ListOfBMPDTO: [] as Data[] });

  protected readonly figures: Group[] = [
    {
      columns: 2,
      fields: [
        { path: 'TxtAmountText', caption: 'Amount', editor: 'amount', locked: () => true },
        { path: 'TxtBalanceText', caption: 'Balance', editor: 'amount', locked: () => true },
      ],
    },
  ];

  private readonly isNotes = (row: Data) =>
    ZeroIfNull(row.ModeOfPaymentID) === ZeroIfNull(this.form.company.CreditNoteMOPID) &&
    ZeroIfNull(row.ModeOfPaymentID) > 0;

  protected readonly columns: Column[] = [
    { field: 'ModeOfPaymentName', caption: 'Mode Of Payment' },
    {
      field: 'Amount',
      kind: 'amount',
      sum: true,
      width: 130,
      editable: (row) => this.open && !this.isNotes(row),
      changed: () => this.CalculateBalance(),
      run: (row) => this.ShowCreditNotes(row),
      runs: (row) => this.open && this.isNotes(row),
    },
    { field: 'Remarks', editable: (row) => this.open && !this.isNotes(row) },
  ];
  protected readonly commands: Command[] = [
    {
      caption: 'Proceed',
      key: 'F10',
      disabled: () => this.form.isOnlyShown(),
      run: () => this.SaveDetails(),
    },
    { caption: 'Cancel', run: () => this.dialog.cancel() },
  ];

  constructor() {
    void this.load();
  }

  private async load(): Promise<void> {
    const { form, state } = this;
    const { VVDTO } = form;
    const advance = isOn(VVDTO.LblAdvanceVisible) && !isOn(VVDTO.AffectLedger);
    state.MVDTO.TxtAmountText = ZeroIfNull(advance ? VVDTO.BMDDTO.Advance : VVDTO.TDTO.Amount);
    state.MVDTO.TxtBalanceVisible = true;
    const reply = await form.ask(form.service.LoadInitialMOPValues(state.MVDTO, VVDTO, form.ListOfBMPDTO));
    if (!reply) return;
    Object.assign(state.MVDTO, bare(reply.MVDTO));
    state.ListOfBMPDTO = reply.BMPCombo ?? [];
    this.CalculateBalance();
    this.grid().focusCell(undefined, 'Amount');
  }

  private CalculateBalance(): void {
    const { MVDTO, ListOfBMPDTO } = this.state;
    const paid = ListOfBMPDTO.reduce((total, row) => total + Math.max(0, ZeroIfNull(row.Amount)), 0);
    MVDTO.TxtAdjustedText = RoundValue(paid, 2);
    MVDTO.TxtBalanceText = RoundValue(MVDTO.TxtAmountText - paid, 2);
  }

  /** Credit notes are never typed: the person chooses which of them pay. */
  private async ShowCreditNotes(row: Data): Promise<void> {
    const { form, state } = this;
    const { TDTO, AMDto } = form.VVDTO;
    const balance = state.MVDTO.TxtBalanceText;
    if (!TDTO.AccountID && !AMDto.AccountID) return;
    if ((balance <= 0 && !ZeroIfNull(row.Amount)) || state.MVDTO.TabExchangeVisible) return;
    const before = ZeroIfNull(row.Amount);
    const amount = await form.popups.chooseNotes((balance + before) * noteSign(form.VoucherType));
    if (amount === undefined) return;
    row.Amount = amount;
    this.CalculateBalance();
  }

  private async SaveDetails(): Promise<void> {
    const { form, state } = this;
    const call = form.service.SaveMOPDetails(state.MVDTO, form.VVDTO, state.ListOfBMPDTO);
    const reply = await form.ask(call);
    if (!reply) return;
    form.ListOfBMPDTO = reply.BMPCombo ?? [];
    Object.assign(form.VVDTO, bare(reply.VVDTO));
    this.dialog.proceed(true);
  }
}
