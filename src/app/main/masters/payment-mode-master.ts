import { Component } from '@angular/core';
import { isEmpty } from '../../kit/data.ts';
import { needsAccount, PaymentTypes } from '../../core/constants/vocabulary.ts';
import { MOPDto } from '../../core/records/masters.ts';
import { accountField, flag, number } from '../../shared/record-screen/fields.ts';
import { inList } from '../../shared/record-screen/finders.ts';
import { RecordPage } from '../../shared/record-screen/record-page.ts';
import { RecordScreen } from '../../shared/record-screen/record-screen.ts';

/** Keeps the ways in which customers pay, the accounts that the money goes to, and what each of them asks for. */
@Component({
  selector: 'app-mop-setup',
  imports: [RecordPage],
  template: `<app-record-page [screen]="screen" />`,
})
export class ModeOfPaymentMasterComponent {
  protected readonly screen = new RecordScreen<MOPDto>({
    make: MOPDto,
    id: 'ModeOfPaymentID',
    groups: [
      {
        columns: 3,
        fields: [
          { path: 'ModeOfPaymentName', caption: 'Name' },
          { path: 'ModeOfPaymentType', caption: 'Payment Type', editor: 'select', list: Object.values(PaymentTypes) },
          accountField('AccountID', 'AccountName', { caption: 'Account' }),
          number('ServiceCharge', 'Service Charge %'),
          number('SortOrder'),
        ],
      },
      {
        columns: 3,
        fields: [
          flag('IsCustomerNameRequired', 'Customer Name Required'),
          flag('IsBankNameRequired', 'Bank Name Required'),
          flag('IsDocNoRequired', 'Document Number Required'),
          flag('IsCRMPointRecalculate', 'Recalculate Loyalty Points'),
          flag('PointsNotApplicable'),
        ],
      },
    ],
    rules: [
      ['Name is required.', 'ModeOfPaymentName'],
      ['Payment Type is required.', 'ModeOfPaymentType'],
      [
        'Account is required.',
        'AccountName',
        ({ ModeOfPaymentType, AccountID }) => needsAccount(ModeOfPaymentType) && isEmpty(AccountID),
      ],
    ],
    fill: (id, { masters }) => masters.FillModeOfPaymentDetails(id),
    taken: ({ MOPTable }) => MOPTable,
    save: (mode, { masters }) => masters.SaveModeOfPayment(mode),
    remove: ({ ModeOfPaymentID }, { masters }) => masters.DeleteModeOfPayment(ModeOfPaymentID),
    search: inList('ModeOfPayments', 'ModeOfPaymentDTO.ModeOfPaymentID'),
    texts: { missing: 'Error retrieving MOP details.' },
  });
}
