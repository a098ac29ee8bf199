import { Component } from '@angular/core';
import { VTPDTO } from '../../core/records/voucher-type.ts';
import type { Data } from '../../kit/data.ts';
import { chosen, flag, number } from '../record-screen/fields.ts';
import { inGrid } from '../record-screen/finders.ts';
import type { RecordField } from '../record-screen/record-kind.ts';
import { RecordPage } from '../record-screen/record-page.ts';
import { RecordScreen } from '../record-screen/record-screen.ts';
import { LayoutFile } from './layout-file.ts';

/** The copies that a print can offer; several of them read alike and are told apart by their place. */
const copies = `
  Original Duplicate Duplicate2 Duplicate3 Triplicate Quadruplicate LorryCopy LorryCopy2 LorryCopy3 ExtraCopy OfficeCopy
`
  .trim()
  .split(/\s+/);

const findFormat = inGrid('VoucherTypePrint', ({ DTO, data }) => ({
  LocationCompanyIDs: String(DTO.LocationCompanyID),
  VoucherTypeIDs: String(data.VoucherTypeID),
}));

const locations = (lists: Data | undefined): Data[] => lists?.LocationCompanyCombo ?? [];

/** No paper is drawn by such a file yet. */
const layoutFile = (path: string): RecordField<VTPDTO> => ({
  path,
  caption: `${path} File`,
  editor: LayoutFile,
  span: 2,
  warning: (format) =>
    (format as Data)[`${path}FileName`] ? 'The file is only kept: papers have a layout of their own.' : undefined,
});

/** Keeps how the vouchers of one type are printed at each location. */
@Component({
  selector: 'app-vouchertype-print',
  imports: [RecordPage],
  template: `<app-record-page [screen]="screen" />`,
})
export class VoucherTypePrintComponent {
  protected readonly screen = new RecordScreen<VTPDTO>({
    make: ({ data }) => ({ ...VTPDTO(), VoucherTypeID: data.VoucherTypeID }),
    id: 'VoucherTypePrintID',
    groups: [
      {
        columns: 4,
        fields: [
          chosen('LocationCompanyID', 'LocationCompanyCombo', 'LocationCompanyID', 'CompanyLocation', {
            caption: 'Location',
            finds: true,
            shown: (_, { lists }) => locations(lists).length !== 1,
            locked: ({ VoucherTypePrintID }) => VoucherTypePrintID > 0,
          }),
          { path: 'PrintFormatName', caption: 'Format' },
          flag('SetasDefault', 'Set As Default'),
          flag('IsInactive', 'In Active'),
          { path: 'PrintTitle', caption: 'PrintTitle' },
          { path: 'ReferenceNoTitle', caption: 'Ref.No Title' },
          { path: 'DefaultBillType', caption: 'Bill Type', editor: 'select', list: ['', 'CASH', 'CREDIT'] },
          flag('PrintPreview'),
          layoutFile('Print'),
          layoutFile('Export'),
          number('BillCopies', 'Copies'),
          flag('AskCopies'),
        ],
      },
      {
        caption: 'Bill Copies',
        columns: 7,
        fields: copies.map((copy) => flag(copy, copy.replace(/\d$/, ''))),
      },
      { columns: 1, fields: [{ path: 'Declaration', editor: 'area' }] },
    ],
    load: ({ masters, data }) => masters.LoadVoucherTypePrintComboValues(data.VoucherTypeID),
    loaded: (format, { lists }) => {
      const [only, another] = locations(lists);
      if (only && !another) format.LocationCompanyID = only.LocationCompanyID;
    },
    rules: [
      ['Format name is required.', 'PrintFormatName'],
      ['Location is required.', 'LocationCompanyID'],
    ],
    fill: (id, { masters }) => masters.FillVoucherTypePrintsDetails(id),
    save: (format, { masters }) => masters.SaveVoucherTypePrints(format),
    remove: (format, { masters }) => masters.DeleteVoucherTypePrints(format),
    search: async (screen, typed) => {
      if (screen.DTO.LocationCompanyID > 0) return findFormat(screen, typed);
      return void (await screen.messages.alert('Select location to proceed with search.'));
    },
    begin: (screen) => screen.FillDetails(Number(screen.lists?.ComboTypeID) || 0),
    texts: { missing: 'Error fetching details.' },
  });
}
