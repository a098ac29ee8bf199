import { Component, inject } from '@angular/core';
import { isPharmacy } from '../../core/constants/vocabulary.ts';
import { furtherCosts, nameOfCost } from '../../core/further-costs.ts';
import { BatchDTO } from '../../core/records/masters.ts';
import type { PMSetup } from '../../core/records/session.ts';
import { AppService } from '../../core/session/app-service.ts';
import { ZeroIfNull } from '../../core/session/values.ts';
import { thisDay } from '../../core/this-day.ts';
import { type Data, isOn } from '../../kit/data.ts';
import { bare } from '../../kit/live.ts';
import { chosen, flag, number } from '../record-screen/fields.ts';
import type { RecordField } from '../record-screen/record-kind.ts';
import { RecordPage } from '../record-screen/record-page.ts';
import { RecordScreen } from '../record-screen/record-screen.ts';
import { batchDateKind } from './batch-dates.ts';
import { BatchRates } from './batch-rates.ts';

type Screen = RecordScreen<BatchDTO>;
type Shown = RecordField<BatchDTO>['shown'];

const wants =
  (...switches: (keyof PMSetup)[]): Shown =>
  (_, { app }) =>
    switches.some((name) => isOn(app.PMSetup[name]));
const sellsWholesale: Shown = (_, { app }) => isOn(app.Company.EnableWholesaleManagement);

const rates = new BatchRates();

const rate = (path: string, code: string, caption?: string): RecordField<BatchDTO> => ({
  ...number(path, { caption }),
  commit: (batch, _, screen) => rates.type(batch, path, code, screen),
});

/** An offer takes its share off the old rate. */
const offer = (path: string, caption: string): RecordField<BatchDTO> => ({
  ...number(path, { caption }),
  commit: (batch, _, screen) => {
    const [old, discount] = [ZeroIfNull(batch.OldSalesRate), ZeroIfNull(batch.OfferDiscount)];
    if (!old || !discount) return;
    batch.SalesRate = old - (old * discount) / 100;
    rates.type(batch, 'SalesRate', 'SalesRate', screen);
  },
});

/** Companies name further costs themselves. */
const namedCosts = furtherCosts.map((place): RecordField<BatchDTO> => ({
  ...rate(`AdditionalCost${place}`, `AddCost${place}`),
  caption: (_, { app }) => nameOfCost(app.Company, place),
  shown: (_, { app }) => !!nameOfCost(app.Company, place),
}));

/** The lists by which goods differ have names, such as "Size". Whoever has named some has no others. */
const named = (path: string): Pick<RecordField<BatchDTO>, 'caption' | 'shown'> => {
  const names = ({ lists }: Screen): Data => lists?.MatrixNames ?? {};
  return {
    caption: (_, screen) => names(screen)[path] ?? path,
    shown: (batch, screen) => path in names(screen) || !Object.keys(names(screen)).length || !!batch[path as 'Matrix1'],
  };
};

const locked = { locked: () => true };
const jewel = (path: string, caption?: string): RecordField<BatchDTO> => ({
  ...number(path, { caption }),
  shown: (_, { app }) => isOn(app.Company.IsJewel),
});
const jewelWholesale = (path: string, caption: string): RecordField<BatchDTO> => ({
  ...number(path, { caption }),
  shown: (_, { app }) => isOn(app.Company.IsJewel) && isOn(app.Company.EnableWholesaleManagement),
});

/** Keeps one batch of a product: its dates, its rates, and how it differs from the others. */
@Component({
  selector: 'app-batch-master',
  imports: [RecordPage],
  template: `<app-record-page [screen]="screen" />`,
})
export class BatchMasterDialog {
  private readonly company = inject(AppService).Company;
  protected readonly screen: Screen = new RecordScreen<BatchDTO>({
    screen: 'ProductMaster',
    title: 'Batch Master',
    stays: true,
    make: ({ data, lists }) => ({
      ...BatchDTO(),
      ProductID: ZeroIfNull(data?.ProductID) || ZeroIfNull(lists?.ProductID),
      ProductName: lists?.ProductName ?? '',
    }),
    id: 'BatchID',
    groups: [
      {
        columns: 4,
        fields: [
          {
            // The record keeps its own id until the chosen batch has come.
            ...chosen('ExistingBatchID', 'BatchCombo', 'BatchID', 'BatchName', 'Existing Batch'),
            finds: true,
            commit: (_, id, screen) => screen.turnTo(ZeroIfNull(id)),
          },
          { path: 'BatchName', caption: 'Batch No' },
          { path: 'ProductName', span: 2, ...locked },
          chosen('BatchCategoryID', 'BatchCategoryCombo', 'ComboID', 'BatchCategory', 'Category'),
          { ...chosen('PackingID', 'ProductPackingCombo', 'ComboID', 'Packing'), shown: wants('EnablePacking') },
          { path: 'Offer' },
          { ...number('AvgWeight', locked), shown: wants('EnableMetalSheets', 'EnableMetal') },
          number('PurchaseQty', { caption: 'Purc-Qty', ...locked }),
          number('PrintCount', locked),
          number('CommissionPercentage', 'Comm%'),
          {
            ...chosen('MfrID', 'ProductMfrCombo', 'ComboID', 'Mfr'),
            shown: (_, screen) => isPharmacy(screen.app.Company),
          },
          {
            path: 'MfgDate',
            editor: batchDateKind(this.company, 'MfgDate', 'date'),
            shown: (batch, screen) => isPharmacy(screen.app.Company) || wants('EnableMfgDate')!(batch, screen),
          },
          {
            path: 'Expiry',
            editor: batchDateKind(this.company, 'Expiry', 'date'),
            since: thisDay,
            shown: (batch, screen) => isPharmacy(screen.app.Company) || wants('EnableExpiryDate')!(batch, screen),
          },
          flag('Locked'),
          flag('IsInactive', 'Inactive'),
          flag('IsMarked', 'Marked'),
        ],
      },
      {
        columns: 4,
        caption: 'Rates',
        fields: [
          rate('PurchaseRate', 'Rate', 'Purc-Rate'),
          rate('Discount', 'Discount'),
          ...namedCosts,
          rate('CostRate', 'CostRate'),
          rate('AdditionalCost', 'CostRate', 'Add-Cost'),
          rate('Markup', 'MarkUp'),
          rate('SalesRate', 'SalesRate', 'Sale Rate'),
          number('MRP'),
          offer('OfferDiscount', 'Ofr-Disc%'),
          offer('OldSalesRate', 'Old Rate'),
          { ...number('WholesaleRate', 'W.Sl.Rate'), shown: sellsWholesale },
        ],
      },
      {
        columns: 4,
        fields: [
          { path: 'Description', span: 4 },
          jewel('Weight', 'Grs.Wgt'),
          jewel('StoneWeight', 'Stone'),
          jewel('NetWeight', 'Net.Wgt'),
          jewel('MCPerQty', 'MC/Gm'),
          jewel('MCPerPC', 'MC/Pc'),
          jewel('MeltingRate', 'Melt%'),
          {
            ...chosen('PurityID', 'PurityCombo', 'ComboID', 'Purity'),
            shown: (_, { app }) => isOn(app.Company.IsJewel),
          },
          jewel('Touch'),
          jewel('WastageRate', 'Wastge%'),
          jewel('StoneAmount', 'Ston.Chrgs'),
          jewel('HallmarkCharges', 'Hallmark'),
          jewel('OtherCharges', 'Othr Chrgs'),
          jewelWholesale('WholesaleMCPerQty', 'W.MC/Gm'),
          jewelWholesale('WholesaleMCPerPC', 'W.MC/Pc'),
          jewelWholesale('WholesaleWastageRate', 'W.Sl.Wstge%'),
        ],
      },
      {
        columns: 4,
        caption: 'Purchase',
        fields: [
          { path: 'AccountName', caption: 'Vendor', span: 2, ...locked },
          { path: 'DocNo', ...locked },
          { path: 'VouDate', caption: 'Date', editor: 'date', ...locked },
        ],
      },
      {
        columns: 5,
        caption: 'Matrix',
        shown: wants('EnableMatrix'),
        fields: Array.from({ length: 10 }, (_, index) => index + 1).map((slot): RecordField<BatchDTO> => ({
          ...(slot > 5
            ? { path: `Matrix${slot}` }
            : chosen(`Matrix${slot}`, `MatrixCombo${slot}`, 'ComboID', 'MatrixName')),
          ...named(`Matrix${slot}`),
        })),
      },
    ],
    rules: [['Name is required.', 'BatchName']],
    load: ({ data, masters }) =>
      masters.LoadBatchMasterComboValues(ZeroIfNull(data?.ProductID), ZeroIfNull(data?.BatchID)),
    loaded: (batch, { lists }) => {
      batch.ProductID ||= lists?.ProductID;
      batch.ProductName ||= lists?.ProductName;
      batch.Markup ||= lists?.Markup;
    },
    fill: (id, { masters }) => masters.FillBatchMaster(id),
    taken: ({ BatchTable, PDTO }) => ({
      ...BatchTable,
      ExistingBatchID: BatchTable.BatchID,
      ProductName: PDTO?.ProductName,
    }),
    save: async (batch, screen) => {
      if (!(await rates.ready(batch, screen))) return false;
      const { ExistingBatchID: _, ...own } = bare(batch);
      return screen.masters.SaveBatchMaster(own as BatchDTO);
    },
    next: 'close',
    begin: (screen) => ZeroIfNull(screen.data?.BatchID) > 0 && screen.FillDetails(ZeroIfNull(screen.data.BatchID)),
  });
}
