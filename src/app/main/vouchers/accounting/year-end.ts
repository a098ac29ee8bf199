import { Component } from '@angular/core';
import { type Data, isOn } from '../../../kit/data.ts';
import { bare } from '../../../kit/live.ts';
import { accountField, flag } from '../../../shared/record-screen/fields.ts';
import { RecordPage } from '../../../shared/record-screen/record-page.ts';
import { RecordScreen } from '../../../shared/record-screen/record-screen.ts';

/** What the server says of the year: where the profit can go, and what the stock is worth. */
interface YearEnd extends Data {
  AMDTO: Data;
  TradingAccountCombo: Data[];
  /** There are partners, who share the profit. */
  IsProductUsedInVouchers: boolean;
  /** The year end was done. */
  IsProductUnitExist: boolean;
}

/** Closes the year, or takes that back: the stock is typed as it was counted, and the profit goes to its owners. */
@Component({
  selector: 'app-year-end-process',
  imports: [RecordPage],
  template: `<app-record-page [screen]="screen" />`,
})
export class YearEndProcessComponent {
  protected readonly screen: RecordScreen<YearEnd> = new RecordScreen<YearEnd>({
    single: true,
    make: () => ({
      AMDTO: {},
      TradingAccountCombo: [],
      IsProductUsedInVouchers: false,
      IsProductUnitExist: false,
    }),
    fill: (_, { masters }) => masters.LoadYearEndComboValues(),
    groups: [
      {
        columns: 4,
        shown: ({ IsProductUsedInVouchers, IsProductUnitExist }) => !IsProductUsedInVouchers && !IsProductUnitExist,
        fields: [
          { path: 'AMDTO.ApprovedDate', caption: 'Date', editor: 'date' },
          { ...accountField('AMDTO.AccountID', 'AMDTO.AccountName', { caption: 'Capital Account' }), span: 2 },
          flag('AMDTO.IsBillwiseOn', 'Transfer Profit'),
        ],
      },
    ],
    panes: [
      {
        table: {
          label: 'Closing stock',
          rows: 'TradingAccountCombo',
          columns: [
            { field: 'AccountName', width: 170 },
            { field: 'Amount', kind: 'amount', width: 140, editable: true },
          ],
          enter: 'down',
          locked: ({ IsProductUnitExist }) => isOn(IsProductUnitExist),
        },
      },
    ],
    save: ({ AMDTO, TradingAccountCombo }, { masters }) =>
      masters.ProceedYearEnd(AMDTO, bare(TradingAccountCombo) as never),
    saved: async (_, screen) => {
      const done = isOn(screen.DTO.IsProductUnitExist);
      screen.app.Company.IsYearEndDone = !done;
      await screen.messages.alert(
        done ? 'Year end entries deleted successfully.' : 'Year end process completed successfully.',
        'success',
      );
      await screen.FillDetails();
    },
    bar: (screen) => [
      {
        caption: isOn(screen.DTO.IsProductUnitExist) ? 'Delete Year End' : 'Proceed',
        look: isOn(screen.DTO.IsProductUnitExist) ? 'bad' : 'next',
        disabled: () => !screen.reply,
        run: () => screen.CmdSave_Click(),
      },
    ],
  });
}
