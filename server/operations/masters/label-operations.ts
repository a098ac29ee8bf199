import { idOf } from '../../../src/app/core/constants/screens.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { type Context, type Handler, Refusal } from '../../basics/context.ts';
import { transaction } from '../../basics/database.ts';
import { keepFile } from '../../basics/files.ts';
import { ids, number } from '../../basics/values.ts';
import { demand, demandStaff } from '../../masters/business/rights.ts';
import { giveLabels } from '../../masters/goods/label-codes.ts';
import { printLabels, problemOf } from '../../print/labels.ts';
import { completeLayout, labelLayout, labelRows, labelsOf, labelStatus } from '../../reports/labels.ts';
import { notOffered, offerOf } from '../../reports/offers.ts';
import { requestOf } from '../../reports/shared/request.ts';
import { stored } from '../../vouchers/record/stored-vouchers.ts';
import { hasChoices } from './pick-lists.ts';

/** Nobody prints more at once, and a slip of the finger does not fill the printer. */
const most = 10_000;

/** Labels for goods and their batches. */
export const labelOperations: Record<string, Handler> = {
  LoadBarcodePrintingComboValues: (_, context) => {
    demandStaff(context);
    demand(context, 'CanView', 'BarcodePrinting');
    const { RDTO, RegDTO } = offerOf('BarcodePrinting', {}, context);
    const NotOffered = notOffered('BarcodePrinting', RegDTO, context, (list) => hasChoices(context, list));
    const LabelLayout = labelLayout(context.store);
    const shown = { StatusCombo: labelStatus, LayoutStatusVisible: true, LabelLayout, NotOffered };
    return { Message: '', RDTO, RegDTO: { ...RegDTO, ...shown }, BatchCombo: [] };
  },

  BarcodeReport: ({ RptDTO }, context) => {
    demandStaff(context);
    demand(context, 'CanView', 'BarcodePrinting');
    const [voucher] = ids(RptDTO.VouIDs);
    if (voucher) demand(context, 'CanView', ...stored(context, voucher).kind.screens);
    const rows = labelRows(requestOf('BarcodePrinting', RptDTO, context));
    const ReportData = rows.map((row, index) => ({ SNo: index + 1, ...row }));
    return { ...RptDTO, ScreenID: idOf('BarcodePrinting'), ReportData };
  },

  PrintBarcodes: async ({ BarcodeList }, context) => {
    demandStaff(context);
    demand(context, 'CanPrint', 'BarcodePrinting');
    const labels = labelsOf(context, BarcodeList as Data[]);
    const count = labels.reduce((total, { copies }) => total + number(copies), 0);
    if (!count) throw new Refusal('Enter how many copies you need.');
    if (count > most) throw new Refusal(`These are ${count} labels. Print ${most} at most at once.`);
    const layout = labelLayout(context.store);
    const fitting = labels.filter(({ code }) => !problemOf(code, layout));
    const LeftOut = [...new Set(labels.map(({ code }) => problemOf(code, layout)))].filter(Boolean);
    if (!fitting.length) throw new Refusal(LeftOut.join('\n'));
    const file = await printLabels(fitting, layout);
    return { Message: '', ColumnName: keepFile(context, 'Labels.pdf', file), LeftOut };
  },

  /** One full sheet with the layout as it stands on its screen, to be held against the real labels. */
  PrintTestLabels: async ({ BCMDTO }, context) => {
    demand(context, 'CanPrint');
    const layout = completeLayout(BCMDTO);
    const copies = layout.NoOfRows * layout.NoOfColumns;
    if (copies > most) throw new Refusal(`These are ${copies} labels. Print ${most} at most at once.`);
    const label = { name: 'An article with a long name', code: '890123', caption: 'MRP', price: 1234.5, copies };
    return { Message: '', ColumnName: keepFile(context, 'Test.pdf', await printLabels([label], layout)) };
  },
};

/** Batches of which no label was printed before get the code that stands on them. */
export function nameBatches({ BarcodeList }: Data, context: Context): void {
  demand(context, 'CanPrint', 'BarcodePrinting');
  const printed = (BarcodeList as Data[]).filter(({ PrintCopies }) => number(PrintCopies) > 0);
  transaction(context.database, () =>
    giveLabels(
      context,
      printed.flatMap(({ BatchID }) => context.store.get('Batch', BatchID) ?? []),
    ),
  );
}

/** A batch remembers how many labels were printed for it. */
export function countLabels({ BarcodeList }: Data, { database, store }: Context): void {
  transaction(database, () => {
    for (const { BatchID, PrintCopies } of BarcodeList as Data[]) {
      const batch = store.get('Batch', BatchID);
      const copies = Math.max(0, Math.round(number(PrintCopies)));
      if (batch && copies) store.put('Batch', { ...batch, PrintCount: number(batch.PrintCount) + copies });
    }
  });
}
