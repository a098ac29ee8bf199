import { Component } from '@angular/core';
import { VTEDTO } from '../../core/records/voucher-type.ts';
import { accountField, flag } from '../record-screen/fields.ts';
import { inGrid } from '../record-screen/finders.ts';
import { RecordPage } from '../record-screen/record-page.ts';
import { RecordScreen } from '../record-screen/record-screen.ts';

/** Keeps the charges that the vouchers of one type can bear. */
@Component({
  selector: 'app-voucher-expenses',
  imports: [RecordPage],
  template: `<app-record-page [screen]="screen" />`,
})
export class VoucherExpensesComponent {
  protected readonly screen = new RecordScreen<VTEDTO>({
    make: ({ data }) => ({ ...VTEDTO(), VoucherTypeID: data.VoucherTypeID }),
    id: 'VoucherTypeExpenseID',
    groups: [
      {
        columns: 2,
        fields: [accountField('AccountID', 'AccountName', { caption: 'A/c Name' }), flag('Less', 'Is Less')],
      },
    ],
    panes: [
      {
        list: {
          label: 'Expenses',
          rows: (_, { lists }) => lists?.VTECombo,
          columns: [
            { field: 'AccountName', grows: true },
            { field: 'Less', kind: 'flag', caption: 'Is Less', width: 90 },
          ],
          page: 14,
          opened: ({ VoucherTypeExpenseID }, screen) => screen.FillDetails(VoucherTypeExpenseID),
        },
      },
    ],
    load: ({ masters, data }) => masters.LoadVoucherTypeExpenseComboValues(data.VoucherTypeID),
    rules: [['Account is required.', 'AccountName', ({ AccountID }) => !AccountID]],
    fill: (id, { masters }) => masters.FillVoucherTypeExpensesDetails(id),
    taken: ({ VTExpDTO }) => VTExpDTO,
    save: (expense, { masters }) => masters.SaveVoucherTypeExpenses(expense),
    remove: (expense, { masters }) => masters.DeleteVoucherTypeExpenses(expense),
    search: inGrid('VoucherTypeExpenses', ({ data }) => ({ VoucherTypeIDs: String(data.VoucherTypeID) })),
    texts: { missing: 'Error fetching details.', unchosen: 'Expense Account is required.' },
  });
}
