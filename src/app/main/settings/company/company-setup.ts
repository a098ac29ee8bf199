import { Component } from '@angular/core';
import { ledgerPurposes, unposted } from '../../../core/constants/default-ledgers.ts';
import { CSDTO } from '../../../core/records/organisation.ts';
import { accountField } from '../../../shared/record-screen/fields.ts';
import { RecordPage } from '../../../shared/record-screen/record-page.ts';
import { RecordScreen } from '../../../shared/record-screen/record-screen.ts';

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
        fields: Object.entries(ledgerPurposes).map(([purpose, caption]) =>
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
