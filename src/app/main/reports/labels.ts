import { Component, DestroyRef, inject } from '@angular/core';
import { labelPlaces } from '../../core/label-places.ts';
import { HandOver, SESSION_VOUID } from '../../core/session/hand-over.ts';
import { RegDTO } from '../../core/records/report-layout.ts';
import { RptDTO } from '../../core/records/report.ts';
import { AppService } from '../../core/session/app-service.ts';
import { OtherCompany } from '../../core/session/other-company.ts';
import { ZeroIfNull } from '../../core/session/values.ts';
import { type Data, isOn } from '../../kit/data.ts';
import { type Column, leading, unspaced } from '../../kit/grid/column.ts';
import { useKeys } from '../../kit/keys.ts';
import type { Command } from '../../kit/page/command.ts';
import { bare } from '../../kit/live.ts';
import { printPreview } from '../../shared/dialogs/print-preview.ts';
import { PickBox } from '../../shared/pick-box.ts';
import type { RecordField } from '../../shared/record-screen/record-kind.ts';
import { RecordPage } from '../../shared/record-screen/record-page.ts';
import { RecordScreen } from '../../shared/record-screen/record-screen.ts';
import { reportOptions } from '../../shared/report/options-dialog.ts';
import { withDays } from './parameters.ts';

/** Which labels are asked for, and the rows that the server found. */
interface Labels extends Data {
  DTO: RptDTO;
  /** Articles and batches that were chosen one by one, in place of all goods of a status or a voucher. */
  BatchIDs: string;
  SelectedBatchNames: string;
  /** What can be asked. */
  RegDTO: Data;
  Rows: Data[];
}
type Screen = RecordScreen<Labels>;

const rate = (field: string): Column => ({ field, ...unspaced, width: 96 });
const columns: Column[] = [
  { field: 'SNo', caption: 'SNo', kind: 'number', width: 44 },
  { field: 'ProductCode', width: 104 },
  { field: 'BatchNo', width: 96 },
  { field: 'ProductName', grows: true, width: 220 },
  { field: 'PrintCopies', caption: 'Copies', kind: 'number', decimals: 0, editable: true, width: 84 },
  ...['CostRate', 'PurchaseRate', 'MarkUp', 'Margin', 'SalesRate', 'MRP'].map(rate),
];

/** Phones have room for two columns: the first says also which size, ring or number it is. */
const onPhones = leading(columns, 'ProductName', 'PrintCopies').map((column) => ({
  ...column,
  ...(column.field === 'ProductName' && {
    text: ({ ProductName, BatchNo }: Data) => [ProductName, BatchNo].filter(Boolean).join(', '),
  }),
}));

const noGoods = 'There are no such goods. Choose another status, or the articles themselves.';

/** Lists goods and their batches, and prints as many labels of each as somebody wants. */
@Component({
  selector: 'app-barcode-printing',
  imports: [RecordPage],
  template: `<app-record-page [screen]="screen" />`,
})
export class BarcodePrintingComponent {
  private readonly app = inject(AppService);
  private readonly handOver = inject(HandOver);
  private readonly otherCompany = inject(OtherCompany);
  /** They stand beside what is asked, and on phones at the thumb. */
  private readonly steps: readonly Command[] = [
    { caption: 'Show', look: 'soft', run: () => this.show() },
    { caption: 'Options', look: 'soft', run: () => this.choose() },
    { caption: 'Print', look: 'next', run: () => this.print() },
  ];

  protected readonly screen: Screen = new RecordScreen<Labels>({
    screen: 'BarcodePrinting',
    title: 'Barcode Printing',
    make: () => ({ DTO: RptDTO(), RegDTO: RegDTO(), BatchIDs: '', SelectedBatchNames: '', Rows: [] }),
    groups: [
      {
        columns: 16,
        fields: [
          {
            path: 'DTO.Status_Sort',
            caption: 'Status',
            editor: 'select',
            list: ({ RegDTO }) => RegDTO.StatusCombo ?? [],
            shown: ({ RegDTO }) => isOn(RegDTO.LayoutStatusVisible),
            span: 3,
            commit: ({ DTO }) => {
              DTO.VouIDs = '';
              void this.show();
            },
          },
          {
            path: 'SelectedBatchNames',
            caption: 'Batch/Barcodes',
            editor: PickBox,
            several: true,
            kind: 'Article',
            span: 10,
          },
          ...this.steps.map(button),
        ],
      },
    ],
    table: {
      label: 'Labels',
      rows: 'Rows',
      columns: ({ device }) => (device.isPhone() ? onPhones : columns),
      enter: 'down',
      grows: true,
      completes: true,
      filtered: true,
      sortable: true,
      empty: noGoods,
      locked: () => false,
    },
    load: ({ masters }) => masters.LoadBarcodePrintingComboValues(),
    loaded: (record, { lists }) => {
      record.DTO = lists?.RDTO ?? record.DTO;
      record.RegDTO = lists?.RegDTO ?? record.RegDTO;
      // A purchase may have sent for the labels of its goods.
      const company = this.handOver.companyOfWork();
      record.DTO.VouIDs = this.handOver.take(SESSION_VOUID);
      record.DTO.Status_Sort = record.DTO.VouIDs ? '' : record.DTO.Status_Sort || record.RegDTO.StatusCombo?.[0];
      void this.begin(company);
    },
    message: ({ RegDTO }, { shownRows }) => {
      const copies = shownRows.map(({ PrintCopies }) => ZeroIfNull(PrintCopies)).filter((count) => count > 0);
      if (!copies.length) return '';
      const labels = copies.reduce((all, count) => all + count);
      return `${counted(labels, 'Label')}, ${counted(labelPlaces(copies, RegDTO.LabelLayout).sheets, 'Sheet')}`;
    },
    save: ({ Rows }, { masters }) => masters.PrintBarcodes(bare(Rows)),
    bar: ({ device }) => (device.isPhone() ? this.steps : []),
  });

  constructor() {
    useKeys({ F11: () => this.print() });
    inject(DestroyRef).onDestroy(() => this.otherCompany.leave());
  }

  /** The labels are for the goods of a company; the next page is for that of the sign-in again. */
  private async begin(company: number | undefined): Promise<void> {
    if (await this.otherCompany.enter(company)) await this.show();
  }

  private async show(): Promise<void> {
    const { DTO: record, ask, masters, ScreenID, tables } = this.screen;
    const chosen = record.BatchIDs ? { BatchIDs: record.BatchIDs, VouIDs: '' } : { BatchIDs: '' };
    const asked = withDays({ ...bare(record.DTO), ...chosen });
    const reply = await ask(masters.ShowBarcodeReport(ScreenID, asked), { latest: 'labels' });
    if (!reply) return;
    const { ReportData, ...DTO } = bare(reply) as Data;
    record.DTO = DTO as RptDTO;
    record.Rows = ReportData;
    // What was looked for among the last goods would hide these.
    for (const table of tables) table.showAll();
  }

  private async choose(): Promise<void> {
    const { DTO: record, dialogs, ScreenID } = this.screen;
    const changed = await dialogs.open(reportOptions, { DTO: record.DTO, RDTO: record.RegDTO, ScreenID });
    if (!changed) return;
    record.DTO = changed;
    await this.show();
  }

  private async print(): Promise<void> {
    const { DTO: record, ask, dialogs, masters, messages, ScreenID, shownRows } = this.screen;
    if (!record.Rows.length) return messages.alert(noGoods);
    const rows = shownRows.map((row) => bare(row)).filter((row) => ZeroIfNull(row.PrintCopies) > 0);
    if (!rows.length) return messages.alert('Enter how many copies you need.');
    const reply = await ask(masters.PrintBarcodes(rows));
    if (!reply) return;
    // One code that no label can bear keeps nobody from the others.
    const leftOut: string[] = reply.LeftOut ?? [];
    if (leftOut.length) await messages.alert(`${leftOut.join('\n')}\nAll other labels are printed.`);
    const src = this.app.GetReportPDFBaseURL() + encodeURIComponent(reply.ColumnName);
    await dialogs.open(printPreview, { src, VouID: 0, AccountID: 0, ScreenID, VoucherTypePrintID: 0, direct: false });
  }
}

const counted = (count: number, name: string): string =>
  `${count.toLocaleString('en-IN')} ${name}${count === 1 ? '' : 's'}`;

const button = ({ caption, look, run }: Command): RecordField<Labels> => ({
  path: String(caption),
  caption: String(caption),
  editor: 'button',
  next: look === 'next',
  shown: (_, { device }) => !device.isPhone(),
  commit: () => void run?.(false),
});
