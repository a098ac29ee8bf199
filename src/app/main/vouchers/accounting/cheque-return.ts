import { Component, inject } from '@angular/core';
import { VoucherService } from '../../../core/calls/voucher-service.ts';
import { onNewDay } from '../../../core/new-day.ts';
import type { Day } from '../../../core/records/presets.ts';
import type { ListedCheque } from '../../../core/records/voucher.ts';
import { thisDay } from '../../../core/this-day.ts';
import type { Data } from '../../../kit/data.ts';
import { toDate } from '../../../kit/dates.ts';
import type { Column } from '../../../kit/grid/column.ts';
import { accountField } from '../../../shared/record-screen/fields.ts';
import { RecordPage } from '../../../shared/record-screen/record-page.ts';
import { RecordScreen } from '../../../shared/record-screen/record-screen.ts';

interface Return extends Data {
  VouDate: Day;
  ChequeNo: string;
  BankName: string;
  AccountID?: number;
  AccountName?: string;
  ChequeReturnChargesBank?: number;
  ChequeReturnChargesDealer?: number;
  Cheques: ListedCheque[];
}
type Screen = RecordScreen<Return>;

/** Upright tablets show them as far as the amount. */
const columns = ({ DTO }: { DTO: Return }): (Column<ListedCheque> & { field: keyof ListedCheque })[] => [
  {
    field: 'Returned',
    kind: 'flag',
    width: 84,
    editable: true,
    // One cheque comes back at a time.
    changed: (row) => DTO.Cheques.forEach((other) => (other.Returned = other.SNo === row.SNo && row.Returned)),
  },
  { field: 'SNo', caption: 'SNo', kind: 'number', width: 48 },
  { field: 'AccountName', width: 190, grows: true },
  { field: 'ChequeNo', width: 110 },
  { field: 'Date', kind: 'date', width: 96 },
  { field: 'BankName', width: 124 },
  { field: 'Amount', kind: 'amount', width: 116 },
  { field: 'Discount', kind: 'amount', width: 90 },
  { field: 'Remarks', width: 170 },
  { field: 'UserName', width: 110 },
];

/** Takes a received cheque back that the bank has not paid: the party owes again what it had settled. */
@Component({
  selector: 'app-cheque-return',
  imports: [RecordPage],
  template: `<app-record-page [screen]="screen" />`,
})
export class ChequeReturnComponent {
  private readonly vouchers = inject(VoucherService);

  protected readonly screen: Screen = new RecordScreen<Return>({
    make: () => ({ VouDate: thisDay(), ChequeNo: '', BankName: '', Cheques: [] }),
    groups: [
      {
        columns: 6,
        fields: [
          { path: 'VouDate', caption: 'Return Date', editor: 'date' },
          { path: 'ChequeNo', finds: true },
          { path: 'BankName', editor: 'suggest', finds: true, list: { from: 'BankNameList' } },
          { ...accountField('AccountID', 'AccountName'), span: 2, finds: true },
          { path: 'Show', editor: 'button', commit: (_, __, screen) => this.show(screen) },
          { path: 'ChequeReturnChargesBank', caption: 'Charges Of Bank', editor: 'amount' },
          { path: 'ChequeReturnChargesDealer', caption: 'Charges To Dealer', editor: 'amount' },
        ],
      },
    ],
    table: {
      label: 'Cheques',
      rows: 'Cheques',
      columns: (screen) =>
        columns({
          get DTO() {
            return screen.DTO;
          },
        }),
      completes: true,
      grows: true,
      enter: 'down',
    },
    load: ({ ScreenID }) => this.vouchers.LoadComboValues('Receipt', false, false, ScreenID),
    begin: (screen) => this.show(screen),
    rules: [['Tick the cheque that came back.', '', ({ Cheques }) => !Cheques.some(({ Returned }) => Returned)]],
    save: ({ Cheques, VouDate, ChequeReturnChargesBank: ofBank = 0, ChequeReturnChargesDealer: ofDealer = 0 }) => {
      const { VouID, ModeOfPaymentID = 0 } = Cheques.find(({ Returned }) => Returned)!;
      return this.vouchers.ReturnCheque(VouID, ModeOfPaymentID, VouDate, ofBank, ofDealer);
    },
    saved: async (_, screen) => {
      screen.messages.notice('Cheque returned successfully');
      Object.assign(screen.DTO, { ChequeReturnChargesBank: undefined, ChequeReturnChargesDealer: undefined });
      await this.show(screen);
    },
    bar: (screen) => [{ caption: 'Save', key: 'F10', look: 'next', run: () => screen.CmdSave_Click() }],
  });

  constructor() {
    // What came back overnight is entered today, unless somebody has typed another day.
    onNewDay((before) => {
      const { DTO } = this.screen;
      if (Number(toDate(DTO.VouDate)) === Number(before)) DTO.VouDate = thisDay();
    });
  }

  private async show(screen: Screen): Promise<void> {
    const { ChequeNo, BankName, AccountID = 0 } = screen.DTO;
    const reply = await screen.ask(this.vouchers.ListReceivedCheques(ChequeNo, BankName, AccountID), {
      latest: 'cheques',
    });
    if (reply) Object.assign(screen.DTO, { Cheques: reply.ReportData });
  }
}
