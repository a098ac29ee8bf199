import settings from '@material-design-icons/svg/filled/settings.svg';
import { Component } from '@angular/core';
import { RptDTO } from '../../core/records/report.ts';
import { VTDTO } from '../../core/records/voucher-type.ts';
import { SetupModes } from '../../core/constants/vocabulary.ts';
import { isOn } from '../../kit/data.ts';
import { addIcons } from '../../kit/icon.ts';
import type { Command } from '../../kit/page/command.ts';
import { flag } from '../record-screen/fields.ts';
import { inGrid } from '../record-screen/finders.ts';
import { RecordPage } from '../record-screen/record-page.ts';
import { RecordScreen } from '../record-screen/record-screen.ts';
import { printFormats, settingsGrid, voucherExpenses, voucherNumbering } from './dialogs.ts';

// Phones show the picture alone.
addIcons({ settings });

interface VoucherType {
  VTDTO: VTDTO;
  /** Vouchers bear its numbers: how they are counted is settled. */
  IsUsed?: unknown;
}

/** Keeps the numbered series of every kind of voucher, and opens the rest of what a voucher type can decide. */
@Component({
  selector: 'app-vouchertype-setup',
  imports: [RecordPage],
  template: `<app-record-page [screen]="screen" />`,
})
export class VoucherTypeSetupComponent {
  protected readonly screen = new RecordScreen<VoucherType>({
    make: () => ({ VTDTO: { ...VTDTO(), NumberSystem: 'Yearly' } }),
    id: 'VTDTO.VoucherTypeID',
    groups: [
      {
        columns: 2,
        fields: [
          {
            path: 'VTDTO.VoucherType',
            editor: 'select',
            // Chosen alone, it only narrows the search.
            finds: true,
            list: { from: 'VoucherTypesList' },
            locked: ({ VTDTO }) => Number(VTDTO.VoucherTypeID) > 0,
          },
          { path: 'VTDTO.VoucherName' },
          { path: 'VTDTO.AliasName', caption: 'Alias' },
          {
            path: 'VTDTO.NumberSystem',
            editor: 'select',
            list: { from: 'NumberSystemCombo' },
            locked: ({ IsUsed }) => isOn(IsUsed),
          },
          flag('VTDTO.AllowManualNos', { locked: ({ IsUsed }) => isOn(IsUsed) }),
        ],
      },
    ],
    more: (screen) => [
      { caption: 'Voucher Settings', icon: 'settings', shown: () => screen.id > 0, menu: this.settings(screen) },
    ],
    load: ({ masters }) => masters.LoadVoucherTypeComboValues(),
    rules: [
      ['Voucher Type is required.', 'VTDTO.VoucherType'],
      ['Voucher Name is required.', 'VTDTO.VoucherName'],
      ['Alias Name is required.', 'VTDTO.AliasName'],
    ],
    fill: (id, { masters }) => masters.FillVouchertypesDetails(id),
    taken: ({ VTTable, IsUsed }) => ({ VTDTO: VTTable, IsUsed }),
    save: ({ VTDTO }, { masters }) => masters.SaveVouchertypes(VTDTO),
    remove: ({ VTDTO }, { masters }) => masters.DeleteVouchertypes(VTDTO),
    search: inGrid('VoucherType', ({ DTO }) => ({ VoucherType: DTO.VTDTO.VoucherType ?? '' })),
    begin: (screen) => screen.FillDetails(Number(screen.data?.VoucherTypeIDs) || 0),
    texts: { missing: 'Error fetching details.' },
  });

  private settings(screen: RecordScreen<VoucherType>): Command[] {
    const { dialogs } = screen;
    const type = () => screen.DTO.VTDTO;
    const grid = () =>
      dialogs.open(settingsGrid, {
        ...RptDTO(),
        RegisterType: SetupModes.VoucherSettings,
        ScreenTitle: `Voucher Settings - Screen & Validation: ${type().VoucherName}`,
        VoucherTypeIDs: String(type().VoucherTypeID),
      });
    return [
      { caption: 'Print Setup', run: () => dialogs.open(printFormats, type()) },
      { caption: 'Voucher Settings', run: () => dialogs.open(voucherNumbering, type()) },
      { caption: 'Custom Fields', run: grid },
      { caption: 'Screen & Validation', run: grid },
      { caption: 'Expenses', run: () => dialogs.open(voucherExpenses, type()) },
    ];
  }
}
