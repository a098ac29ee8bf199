import { Component } from '@angular/core';
import { CSDTO } from '../../../core/records/organisation.ts';
import { accountField } from '../../../shared/record-screen/fields.ts';
import { RecordPage } from '../../../shared/record-screen/record-page.ts';
import { RecordScreen } from '../../../shared/record-screen/record-screen.ts';

/** What each default ledger is for, with its caption. */
const ledgers = Object.entries({
  Cash: 'Cash A/c',
  RoundOff: 'RoundOff A/c',
  Discount: 'Discount A/c',
  Commission: 'Commission A/c',
  BankCharges: 'Bank Chrgs A/c',
  Interest: 'Interest A/c',
  Depreciation: 'Depreciation A/c',
  TDS: 'TDS A/c',
  SGST: 'SGST A/c',
  CGST: 'CGST A/c',
  Cess: 'Cess A/c',
  IGST: 'IGST A/c',
  ServiceCharges: 'Service Chrgs',
});

/** No voucher posts to these by itself. */
const unposted = new Set(['Commission', 'Interest']);

/** Names the ledgers to which vouchers post by themselves. */
@Component({
  selector: 'app-company-setup',
  imports: [RecordPage],
  template: `<app-record-page [screen]="screen" />`,
})
export class CompanySetupComponent {
  protected readonly screen = new RecordScreen<CSDTO>({
    make: CSDTO,
    single: true,
    groups: [
      {
        columns: 2,
        fields: ledgers.map(([purpose, caption]) =>
          accountField(`${purpose}AccountID`, `${purpose}AccountName`, {
            caption,
            warning: () => (unposted.has(purpose) ? 'Nothing is posted here by itself.' : undefined),
          }),
        ),
      },
    ],
    fill: (_, { masters }) => masters.FillCompanySetup(),
    save: (setup, { masters }) => masters.SaveCompanySetup(setup),
    renews: true,
    next: 'close',
    more: (screen) => [
      {
        caption: 'Default Settings',
        shown: () => !screen.device.isPhone(),
        run: async () => {
          const set = await screen.store(async () => screen.masters.DefaultCompanySetup());
          if (set !== undefined) await screen.FillDetails();
        },
      },
    ],
  });
}
