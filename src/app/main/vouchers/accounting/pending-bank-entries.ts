import { Component, DestroyRef, inject } from '@angular/core';
import { VoucherService } from '../../../core/calls/voucher-service.ts';
import { OtherCompany } from '../../../core/session/other-company.ts';
import { ZeroIfNull } from '../../../core/session/values.ts';
import type { Data } from '../../../kit/data.ts';
import { type Column, oneOf } from '../../../kit/grid/column.ts';
import { accountSearch } from '../../../shared/dialogs/searches.ts';
import { chosen } from '../../../shared/record-screen/fields.ts';
import { RecordPage } from '../../../shared/record-screen/record-page.ts';
import { RecordScreen } from '../../../shared/record-screen/record-screen.ts';

interface PendingEntries extends Data {
  /** The cheques are those of this company, for which the window works until the page is left. */
  CompanyID?: number;
  AccountID?: number;
  Entries: Data[];
  /** By it the server knows whether somebody else has changed the list since. */
  Revision?: string;
}
type Screen = RecordScreen<PendingEntries>;

const isBlank = ({ AccountID, Amount, ChequeNo }: Data) => !AccountID && !ZeroIfNull(Amount) && !ChequeNo;

const columns = (screen: Screen): Column[] => [
  { field: 'VouType', caption: 'Type', width: 100, editable: true, lookup: oneOf('Receipt', 'Payment') },
  {
    field: 'AccountName',
    width: 200,
    grows: true,
    run: async (row, typed) => {
      const choice = await screen.dialogs.open(accountSearch, { AccountName: '' }, typed);
      if (!choice) return;
      Object.assign(row, { AccountID: choice.AccountID, AccountName: choice.AccountName });
      screen.cursor.goToCell(row, 'VouDate');
    },
  },
  { field: 'VouDate', caption: 'Date', kind: 'date', width: 120, editable: true },
  { field: 'Amount', kind: 'amount', width: 140, sum: true, editable: true },
  { field: 'ChequeNo', width: 140, editable: true },
];

/** Cheques from before the books began that the bank had not paid then. They wait in the reconciliation, and post nothing. */
@Component({
  selector: 'app-pending-brs',
  imports: [RecordPage],
  template: `<app-record-page [screen]="screen" />`,
})
export class PendingBrsComponent {
  private readonly vouchers = inject(VoucherService);
  private readonly otherCompany = inject(OtherCompany);

  protected readonly screen: Screen = new RecordScreen<PendingEntries>({
    make: ({ app }) => ({ CompanyID: app.Company.CompanyID, Entries: [] }),
    groups: [
      {
        columns: 4,
        fields: [
          {
            ...chosen('CompanyID', 'LocationCompanyCombo', 'CompanyID', 'CompanyName', 'Company'),
            finds: true,
            commit: async ({ CompanyID }, _, screen) =>
              (await screen.mayLeave()) && (await this.otherCompany.enter(CompanyID)) && this.show(screen),
          },
          {
            ...chosen('AccountID', 'CashBankAccountCombo', 'AccountID', 'AccountName', 'Bank Name'),
            span: 2,
            finds: true,
            commit: async (_, __, screen) => (await screen.mayLeave()) && this.show(screen),
          },
        ],
      },
    ],
    table: {
      label: 'Entries',
      rows: 'Entries',
      columns,
      grows: true,
      remove: 'PendingChequeID',
      // Whoever has chosen the other type goes on with that row: Enter leaves the table only from an untouched one.
      blank: (row) => isBlank(row) && row.VouType === 'Receipt',
      more: ({ Entries }) => Entries.push({ VouType: 'Receipt' }),
      locked: ({ AccountID }) => !AccountID,
      empty: ({ AccountID }) => (AccountID ? 'No Records Found' : 'Choose a bank to see its entries.'),
    },
    load: ({ ScreenID }) => this.vouchers.LoadComboValues('Receipt', false, false, ScreenID),
    rules: [['Bank Name is required.', 'AccountID']],
    save: ({ AccountID, Entries, Revision }) =>
      this.vouchers.SavePendingBankEntries(
        AccountID,
        Entries.filter((row) => !isBlank(row)),
        Revision,
      ),
    saved: (_, screen) => {
      screen.messages.notice('Entries saved successfully');
      return this.show(screen);
    },
    bar: (screen) => [{ caption: 'Save', key: 'F10', look: 'next', run: () => screen.CmdSave_Click() }],
  });

  constructor() {
    inject(DestroyRef).onDestroy(() => this.otherCompany.leave());
  }

  private async show(screen: Screen): Promise<void> {
    const { DTO, ask } = screen;
    const reply = DTO.AccountID && (await ask(this.vouchers.LoadPendingBankEntries(DTO.AccountID)));
    if (!reply) return;
    Object.assign(screen, { changed: new Set(), removed: [] });
    Object.assign(DTO, { Entries: reply.ReportData, Revision: reply.Revision });
  }
}
