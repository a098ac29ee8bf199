import { Component, inject } from '@angular/core';
import { VoucherService } from '../../../core/calls/voucher-service.ts';
import type { Day } from '../../../core/records/presets.ts';
import { balanceText, RoundValue, sum } from '../../../core/session/values.ts';
import { dayOfWork } from '../../../core/this-day.ts';
import type { Data } from '../../../kit/data.ts';
import { dashedDay, toDate } from '../../../kit/dates.ts';
import type { Column } from '../../../kit/grid/column.ts';
import { bare } from '../../../kit/live.ts';
import { amountText } from '../../../kit/numbers.ts';
import { chosen } from '../../../shared/record-screen/fields.ts';
import { RecordPage } from '../../../shared/record-screen/record-page.ts';
import { RecordScreen } from '../../../shared/record-screen/record-screen.ts';

/** What is asked for, and the entries that came. */
interface Reconciliation extends Data {
  AccountID?: number;
  Type: 'Pending Only' | 'All';
  FromDate: Day;
  ToDate: Day;
  Entries: Data[];
  /** The balance in the books. */
  Balance: number;
}
type Screen = RecordScreen<Reconciliation>;

/** Each entry stands on one side; the other one stays empty. */
const side = (field: string): Column => ({
  field,
  kind: 'amount',
  width: 103,
  sum: true,
  text: (row) => (row[field] ? amountText(row[field]) : ''),
});

/** Upright tablets show them as far as the amounts. */
const columns: Column[] = [
  { field: 'VouDate', kind: 'date', width: 96 },
  { field: 'DocNo', width: 100 },
  { field: 'AccountName', width: 156, grows: true },
  { field: 'VoucherType', width: 100 },
  { field: 'BRSBankDate', caption: 'BRS Bank Date', kind: 'date', width: 110, editable: true },
  side('DrAmount'),
  side('CrAmount'),
  { field: 'BankDetails', width: 180 },
  { field: 'Remarks', width: 170 },
];

/** What the bank does not know of yet at the end of the period, as the list reads now. */
function waiting({ Entries, ToDate }: Reconciliation) {
  const last = toDate(ToDate)?.getTime() ?? Infinity;
  const open = bare(Entries).filter(({ BRSBankDate }) => !((toDate(BRSBankDate)?.getTime() ?? Infinity) <= last));
  return {
    Receipts: RoundValue(sum(open, 'DrAmount'), 2),
    Payments: RoundValue(sum(open, 'CrAmount'), 2),
  };
}

/** Tells on which day the bank had each entry, and explains its balance by what it does not know yet. */
@Component({
  selector: 'app-bank-reconciliation',
  imports: [RecordPage],
  template: `<app-record-page [screen]="screen" />`,
})
export class BankReconciliationComponent {
  private readonly vouchers = inject(VoucherService);

  protected readonly screen: Screen = new RecordScreen<Reconciliation>({
    make: ({ app: { Company } }) => ({
      Type: 'Pending Only',
      FromDate: toDate(Company.YearFrom),
      ToDate: dayOfWork(Company),
      Entries: [],
      Balance: 0,
    }),
    groups: [
      {
        columns: 6,
        fields: [
          {
            ...chosen('AccountID', 'CashBankAccountCombo', 'AccountID', 'AccountName', 'Bank Name'),
            span: 2,
            finds: true,
            commit: (_, __, screen) => this.ask(screen),
          },
          {
            path: 'Type',
            editor: 'select',
            list: ['Pending Only', 'All'],
            finds: true,
            commit: (_, __, screen) => this.ask(screen),
          },
          { path: 'FromDate', editor: 'date', finds: true },
          { path: 'ToDate', editor: 'date', finds: true },
          { path: 'Show', editor: 'button', commit: (_, __, screen) => this.ask(screen) },
        ],
      },
    ],
    table: {
      label: 'Entries',
      rows: 'Entries',
      columns,
      completes: true,
      grows: true,
      enter: 'down',
      empty: ({ AccountID }) => (AccountID ? 'No Records Found' : 'Choose a bank to see its entries.'),
    },
    message: ({ FromDate, ToDate }) => `From ${dashedDay(FromDate)} to ${dashedDay(ToDate)}`,
    reckoning: (record) => {
      const { Receipts, Payments } = waiting(record);
      return [
        { caption: 'Balance As Per Books', figure: balanceText(record.Balance) },
        { caption: 'Receipts Not Cleared', figure: amountText(Receipts), sign: '−' },
        { caption: 'Payments Not Cleared', figure: amountText(Payments), sign: '+' },
        { caption: 'Balance As Per Bank', figure: balanceText(record.Balance - Receipts + Payments), sign: '=' },
      ];
    },
    load: ({ ScreenID }) => this.vouchers.LoadComboValues('Receipt', false, false, ScreenID),
    rules: [['Bank Name is required.', 'AccountID']],
    save: ({ AccountID }, { changed }) =>
      this.vouchers.SaveBankDates(
        AccountID,
        [...changed].map(({ VouID, BRSBankDate, StoredBankDate }) => ({ VouID, BRSBankDate, StoredBankDate })),
      ),
    saved: (_, screen) => {
      screen.messages.notice('Bank dates saved successfully');
      return this.show(screen);
    },
    bar: (screen) => [
      {
        caption: 'Save',
        key: 'F10',
        look: 'next',
        disabled: () => !screen.changed.size,
        run: () => screen.CmdSave_Click(),
      },
      { caption: 'Print', key: 'F11', run: () => window.print() },
    ],
  });

  /** Another list takes the place of this one only when nothing that was typed gets lost. Otherwise the choice is taken back. */
  private async ask(screen: Screen): Promise<void | false> {
    return (await screen.mayLeave()) && this.show(screen);
  }

  private async show(screen: Screen): Promise<void> {
    const { DTO, ask } = screen;
    if (!DTO.AccountID) return;
    const { AccountID, Type, FromDate, ToDate } = DTO;
    const reply = await ask(this.vouchers.LoadBankReconciliation(AccountID, Type, FromDate, ToDate), {
      latest: 'bank entries',
    });
    if (!reply) return;
    screen.changed = new Set();
    Object.assign(DTO, { Entries: reply.ReportData, Balance: reply.Balance });
  }
}
