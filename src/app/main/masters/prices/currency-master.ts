import { Component } from '@angular/core';
import { CurrencyDTO } from '../../../core/records/masters.ts';
import { flag, number } from '../../../shared/record-screen/fields.ts';
import { inGrid } from '../../../shared/record-screen/finders.ts';
import { RecordPage } from '../../../shared/record-screen/record-page.ts';
import { RecordScreen } from '../../../shared/record-screen/record-screen.ts';

/** Keeps the currencies in which vouchers and price lists can be written, and what one of each is worth. */
@Component({
  selector: 'app-currency',
  imports: [RecordPage],
  template: `<app-record-page [screen]="screen" />`,
})
export class CurrencyMasterComponent {
  protected readonly screen = new RecordScreen<CurrencyDTO>({
    make: CurrencyDTO,
    id: 'CurrencyID',
    groups: [
      { columns: 2, fields: [{ path: 'CurrencyName', span: 2 }] },
      {
        columns: 2,
        fields: [
          { path: 'CurrencySymbol', caption: 'Symbol' },
          number('DefaultRate'),
          number('DecimalPlaces'),
          { path: 'DecimalSymbol' },
        ],
      },
      {
        columns: 3,
        fields: [
          flag('ShowAmountInMillions'),
          flag('SpaceInBetween', 'Space Between Symbol And Amount'),
          flag('SymbolSuffixToAmount', 'Symbol After Amount'),
          { path: 'Remarks', editor: 'area', span: 3 },
          flag('IsInactive', 'Inactive'),
        ],
      },
    ],
    rules: [['Name is required.', 'CurrencyName']],
    fill: (CurrencyID, { masters }) => masters.FillCurrency({ CurrencyID }),
    save: (currency, { masters }) => masters.SaveCurrency(currency),
    remove: (currency, { masters }) => masters.DeleteCurrency(currency),
    search: inGrid('Currency'),
  });
}
