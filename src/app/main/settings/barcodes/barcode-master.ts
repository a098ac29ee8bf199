import print from '@material-design-icons/svg/filled/print.svg';
import { Component } from '@angular/core';
import { BCMDTO } from '../../../core/records/organisation.ts';
import { addIcons } from '../../../kit/icon.ts';
import { printPreview } from '../../../shared/dialogs/print-preview.ts';
import { chosen, flag, number } from '../../../shared/record-screen/fields.ts';
import { inGrid } from '../../../shared/record-screen/finders.ts';
import { RecordPage } from '../../../shared/record-screen/record-page.ts';
import { RecordScreen } from '../../../shared/record-screen/record-screen.ts';

addIcons({ print });

const printers = [
  { ID: false, Name: 'Barcode Printer' },
  { ID: true, Name: 'Laser Printer' },
];
const nextProducts = [
  { ID: 0, Name: 'Print Continue' },
  { ID: 1, Name: 'Print In Line' },
  { ID: 2, Name: 'Skip One Sticker' },
];
const methods = ['USB Printer', 'Port Forwarding To USB Printer', 'LTP Port', 'Direct Printing'];

/** Keeps how sheets of labels are laid out. */
@Component({
  selector: 'app-barcode-master',
  imports: [RecordPage],
  template: `<app-record-page [screen]="screen" />`,
})
export class BarcodeMasterComponent {
  protected readonly screen = new RecordScreen<BCMDTO>({
    make: BCMDTO,
    id: 'BarcodeID',
    groups: [
      {
        columns: 2,
        fields: [
          { path: 'BarcodeName' },
          flag('SetAsDefault'),
          flag('IsInactive', 'Inactive'),
          chosen('PrintBarcodeUsingBarcodePrinter', printers, 'ID', 'Name', 'Printer'),
          chosen('NewProductMethod', nextProducts, 'ID', 'Name', 'Next Product'),
          number('DefaultCopies', 'Copies'),
          number('ProductNameMaxLength', 'Letters Of Product Name'),
          number('NoOfRows', 'Rows'),
          number('NoOfColumns', 'Columns'),
          { path: 'BarcodeType', editor: 'select', list: ['Product', 'Salesperson'] },
          { path: 'BarcodePrintingMethod', caption: 'Printing Method', editor: 'select', list: methods },
          { path: 'LPTPortName', caption: 'LPT Port Name' },
          { path: 'BlankFields' },
        ],
      },
    ],
    rules: [['Name is required.', 'BarcodeName']],
    fill: (id, { masters }) => masters.FillBarcodeMasterDetails(id),
    save: (layout, { masters }) => masters.SaveBarcodeMaster(layout),
    remove: ({ BarcodeID }, { masters }) => masters.DeleteBarcodeMaster(BarcodeID),
    search: inGrid('BarcodeMaster'),
    more: () => [
      { caption: 'Test Print', icon: 'print', run: () => this.testPrint() },
      // Nothing is behind this one.
      { caption: 'Barcode Field List', disabled: () => true },
    ],
  });

  /** Shows a sheet with the layout as it stands here, saved or not. */
  private async testPrint(): Promise<void> {
    const { DTO, app, ask, dialogs, masters, ScreenID } = this.screen;
    const reply = await ask(masters.PrintTestLabels(DTO));
    if (!reply) return;
    const src = app.GetReportPDFBaseURL() + encodeURIComponent(reply.ColumnName);
    await dialogs.open(printPreview, { src, VouID: 0, AccountID: 0, ScreenID, VoucherTypePrintID: 0, direct: false });
  }
}
