import { Component } from '@angular/core';
import { CSDTO } from '../../../core/records/organisation.ts';
import { flag } from '../../../shared/record-screen/fields.ts';
import { RecordPage } from '../../../shared/record-screen/record-page.ts';
import { RecordScreen } from '../../../shared/record-screen/record-screen.ts';

/** Says from when on GST applies, what its parts are called, and which rates are offered. */
@Component({
  selector: 'app-gst-setup',
  imports: [RecordPage],
  template: `<app-record-page [screen]="screen" />`,
})
export class GSTSetupComponent {
  protected readonly screen = new RecordScreen<CSDTO>({
    make: CSDTO,
    single: true,
    groups: [
      {
        columns: 2,
        fields: [
          { path: 'GSTStartDate', caption: 'Apply From', editor: 'date' },
          flag('EnableIGST', 'Enable IGST'),
          ...[1, 2, 3].flatMap((tax) => [
            // GST always has a part of the union and one of the state; only cess is a choice.
            flag(`EnableTax${tax}`, { caption: `Enable Tax${tax}`, locked: () => tax < 3 }),
            { path: `Tax${tax}Caption`, caption: `Tax-${tax} Name` },
          ]),
        ],
      },
      { columns: 6, fields: [0, 3, 5, 12, 18, 28].map((rate) => flag(`EnableGST${rate}`, `${rate}%`)) },
    ],
    fill: (_, { masters }) => masters.FillCompanySetup(),
    save: (setup, { masters }) => masters.SaveGSTSetup(setup),
    renews: true,
    next: 'close',
    texts: { saved: 'GST Setup done Successfully.' },
  });
}
