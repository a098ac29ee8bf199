import { Component } from '@angular/core';
import { ClosingStockDTO } from '../../core/records/masters.ts';
import { chosen } from '../../shared/record-screen/fields.ts';
import { inGrid } from '../../shared/record-screen/finders.ts';
import { RecordPage } from '../../shared/record-screen/record-page.ts';
import { RecordScreen } from '../../shared/record-screen/record-screen.ts';

/** Keeps the trading account in which each location would show its closing stock. The amounts are typed at the year end. */
@Component({
  selector: 'app-closing-stock',
  imports: [RecordPage],
  template: `<app-record-page [screen]="screen" />`,
})
export class ClosingStockComponent {
  protected readonly screen = new RecordScreen<ClosingStockDTO>({
    make: ClosingStockDTO,
    id: 'AccountID',
    groups: [
      {
        columns: 2,
        fields: [
          chosen('LocationCompanyID', 'LocationCompanyCombo', 'LocationCompanyID', 'LocationsCompanies', 'Location'),
          chosen('ParentGroupID', 'TradingAccountCombo', 'AccountID', 'AccountName', 'Trading Account'),
        ],
      },
    ],
    rules: [
      ['Location is required.', 'LocationCompanyID'],
      ['Trading Account is required.', 'ParentGroupID'],
    ],
    load: ({ masters }) => masters.LoadClosingStockComboValues(),
    fill: (id, { masters }) => masters.FillClosingStockDetails(id),
    save: (stock, { masters }) => masters.SaveClosingStock(stock.AccountID, [stock], []),
    remove: ({ AccountID }, { masters }) => masters.DeleteclosingStock(AccountID),
    search: inGrid('ClosingStock'),
    message: () => 'Nothing reads this yet. What lies in stock is typed under Miscellaneous, Year End.',
  });
}
