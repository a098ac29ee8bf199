import { Component } from '@angular/core';
import { BCGDTO } from '../../../core/records/organisation.ts';
import { whenItApplies } from '../../../core/this-day.ts';
import { flag, number } from '../../../shared/record-screen/fields.ts';
import { inGrid } from '../../../shared/record-screen/finders.ts';
import { RecordPage } from '../../../shared/record-screen/record-page.ts';
import { RecordScreen } from '../../../shared/record-screen/record-screen.ts';

/** Keeps the series from which barcode numbers are made. */
@Component({
  selector: 'app-barcode-generator',
  imports: [RecordPage],
  template: `<app-record-page [screen]="screen" />`,
})
export class BarcodeGeneratorComponent {
  protected readonly screen = new RecordScreen<BCGDTO>({
    make: BCGDTO,
    id: 'BarcodeGeneratorID',
    groups: [
      {
        columns: 3,
        fields: [
          {
            path: 'BarcodeGeneratorName',
            caption: 'Setting Name',
            warning: () => 'Series are only kept: each batch gets its code by itself.',
          },
          { path: 'ApplicableFrom', caption: 'Appl.From', editor: 'date', since: whenItApplies },
          { path: 'Prefix' },
          { path: 'Suffix' },
          number('SeedLength', 'Length'),
          number('Seed'),
          flag('IsInactive', 'Set As Inactive'),
        ],
      },
    ],
    rules: [['Name is required.', 'BarcodeGeneratorName']],
    fill: (id, { masters }) => masters.FillBarcodeGeneratorDetails(id),
    save: (series, { masters }) => masters.SaveBarcodeGenerator(series),
    remove: ({ BarcodeGeneratorID }, { masters }) => masters.DeleteBarcodeGenerator(BarcodeGeneratorID),
    search: inGrid('BarcodeGenerator'),
    // Nothing is behind these.
    more: () => ['Test Print', 'Barcode Field List'].map((caption) => ({ caption, disabled: () => true })),
  });
}
