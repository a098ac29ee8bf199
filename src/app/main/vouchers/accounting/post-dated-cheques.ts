import { Component, inject } from '@angular/core';
import { type AskOptions, quietly } from '../../../core/ask.ts';
import { VoucherService } from '../../../core/calls/voucher-service.ts';
import { onNewDay } from '../../../core/new-day.ts';
import type { Day } from '../../../core/records/presets.ts';
import type { ListedCheque } from '../../../core/records/voucher.ts';
import { whenChequesHold } from '../../../core/this-day.ts';
import type { Data } from '../../../kit/data.ts';
import type { Column } from '../../../kit/grid/column.ts';
import { RecordPage } from '../../../shared/record-screen/record-page.ts';
import { RecordScreen } from '../../../shared/record-screen/record-screen.ts';

interface Cheques extends Data {
  Type: 'Receipt' | 'Payment';
  /** The day of all vouchers that are made. Without one, each gets that of its cheque. */
  VouDate: Day;
  BankName: string;
  Cheques: ListedCheque[];
}
type Screen = RecordScreen<Cheques>;

/** Upright tablets show them as far as the amount. */
const columns: (Column<ListedCheque> & { field: keyof ListedCheque })[] = [
  { field: 'Ticked', caption: 'Pass', kind: 'flag', width: 56, editable: true },
  { field: 'SNo', caption: 'SNo', kind: 'number', width: 48 },
  { field: 'AccountName', width: 166, grows: true },
  { field: 'PDCNo', caption: 'PDC No', kind: 'number', width: 76 },
  { field: 'ChequeNo', width: 100 },
  { field: 'PDCDate', caption: 'PDC Date', kind: 'date', width: 96 },
  { field: 'BankName', width: 110 },
  { field: 'Amount', kind: 'amount', width: 116, sum: true },
  { field: 'Discount', kind: 'amount', width: 90, sum: true },
  { field: 'Remarks', width: 160 },
  { field: 'UserName', width: 110 },
];

const isAnyTicked = ({ Cheques }: Cheques): boolean => Cheques.some(({ Ticked }) => Ticked);

/** Turns post-dated cheques into receipts and payments once their day has come. */
@Component({
  selector: 'app-pdc-to-voucher',
  imports: [RecordPage],
  template: `<app-record-page [screen]="screen" />`,
})
export class PdcToVoucherComponent {
  private readonly vouchers = inject(VoucherService);

  protected readonly screen: Screen = new RecordScreen<Cheques>({
    make: () => ({ Type: 'Receipt', VouDate: null, BankName: '', Cheques: [] }),
    groups: [
      {
        columns: 6,
        fields: [
          {
            path: 'Type',
            editor: 'radio',
            list: ['Receipt', 'Payment'],
            span: 2,
            finds: true,
            commit: (_, __, screen) => this.show(screen),
          },
          {
            path: 'VouDate',
            caption: 'Date',
            editor: 'date',
            since: whenChequesHold,
            placeholder: 'PDC Date',
            finds: true,
            commit: (_, __, screen) => this.show(screen),
          },
          {
            path: 'BankName',
            editor: 'suggest',
            list: { from: 'BankNameList' },
            span: 2,
            finds: true,
            commit: (_, __, screen) => this.show(screen),
          },
          { path: 'Show', editor: 'button', commit: (_, __, screen) => this.show(screen) },
        ],
      },
    ],
    table: { label: 'Cheques', rows: 'Cheques', columns, completes: true, grows: true, enter: 'down' },
    load: ({ ScreenID }) => this.vouchers.LoadComboValues('Receipt', false, false, ScreenID),
    begin: (screen) => this.show(screen),
    rules: [['Tick the cheques first.', '', (record) => !isAnyTicked(record)]],
    save: ({ Cheques, VouDate }) =>
      this.vouchers.PassPostDatedCheques(
        Cheques.filter(({ Ticked }) => Ticked).map(({ VouID }) => VouID),
        VouDate,
      ),
    saved: (_, screen) => {
      screen.messages.notice('Vouchers saved successfully');
      return this.show(screen);
    },
    bar: (screen) => [
      { caption: 'Save', key: 'F10', look: 'next', run: () => screen.CmdSave_Click() },
      { caption: 'All', run: () => tick(screen, true) },
      { caption: 'None', run: () => tick(screen, false) },
    ],
  });

  constructor() {
    // Other cheques are due today. Those that somebody has ticked stay on the screen.
    onNewDay(async () => isAnyTicked(this.screen.DTO) || !!(await this.show(this.screen, quietly)));
  }

  private async show(screen: Screen, how?: AskOptions): Promise<unknown> {
    const { Type, VouDate, BankName } = screen.DTO;
    const call = this.vouchers.ListPostDatedCheques(Type === 'Payment' ? '2' : '1', VouDate, BankName);
    const reply = await screen.ask(call, { latest: 'cheques', ...how });
    if (reply) Object.assign(screen.DTO, { Cheques: reply.ReportData });
    return reply;
  }
}

function tick({ DTO }: Screen, Ticked: boolean): void {
  for (const row of DTO.Cheques) row.Ticked = Ticked;
}
