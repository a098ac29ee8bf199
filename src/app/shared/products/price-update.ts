import { Component, inject } from '@angular/core';
import { ZeroIfNull } from '../../core/session/values.ts';
import type { Data } from '../../kit/data.ts';
import { DIALOG, type DialogHandle } from '../../kit/dialog/dialog.ts';
import { bare } from '../../kit/live.ts';
import { number } from '../record-screen/fields.ts';
import { RecordPage } from '../record-screen/record-page.ts';
import { RecordScreen } from '../record-screen/record-screen.ts';
import { offerToBatches } from './batches-follow.ts';

/** The rates of a product in one of its units, and its prices in the price lists. */
interface Prices extends Data {
  PULDTO: Data;
  PLDetailsCombo: Data[];
}

/** Changes what a product costs and what it is sold for, without opening its master for editing. */
@Component({
  selector: 'app-change-rates',
  imports: [RecordPage],
  template: `<app-record-page [screen]="screen" />`,
})
export class ChangeRatesDialog {
  private readonly dialog = inject<DialogHandle<{ ProductID: number }, true>>(DIALOG);

  protected readonly screen: RecordScreen<Prices> = new RecordScreen<Prices>({
    screen: 'ProductMaster',
    title: 'Product Price Update',
    stays: true,
    single: true,
    make: () => ({ PULDTO: {}, PLDetailsCombo: [] }),
    groups: [
      {
        columns: 2,
        fields: [
          { path: 'ProductName', span: 2, locked: () => true },
          number('PULDTO.PurchaseRate'),
          number('PULDTO.CostRate'),
          number('PULDTO.SalesRate'),
          number('PULDTO.MRP', 'M.R.P'),
          number('PULDTO.WholesaleRate'),
          number('PULDTO.Discount'),
        ],
      },
    ],
    panes: [
      {
        title: 'Price Lists',
        shown: ({ DTO }) => bare(DTO.PLDetailsCombo).length > 0,
        table: {
          label: 'Price Lists',
          rows: 'PLDetailsCombo',
          enter: 'down',
          grows: true,
          columns: [
            { field: 'PricelistName', caption: 'Price List', grows: true, width: 200 },
            { field: 'Method', width: 110 },
            { field: 'ApplicableOn', caption: 'Apply On', width: 130 },
            { field: 'Rate1', caption: 'Rate', kind: 'amount', editable: true, width: 110 },
          ],
        },
      },
    ],
    fill: (_, { data, masters }) => masters.LoadChangeRatesComboValues(ZeroIfNull(data?.ProductID), 0),
    save: ({ PULDTO, PLDetailsCombo }, { masters }) => masters.SaveChangeRates(bare(PULDTO), bare(PLDetailsCombo)),
    asksNext: ({ LeftBehind }, screen) =>
      offerToBatches({ ProductID: ZeroIfNull(screen.data?.ProductID), ...LeftBehind }, screen),
    saved: (_, { messages }) => {
      messages.notice('Record Saved Successfully');
      this.dialog.proceed(true);
    },
  });
}
