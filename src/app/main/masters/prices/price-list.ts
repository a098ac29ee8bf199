import { Component, inject } from '@angular/core';
import { VoucherService } from '../../../core/calls/voucher-service.ts';
import { PLMasterDTO } from '../../../core/records/masters.ts';
import type { TDTO } from '../../../core/records/voucher.ts';
import { ZeroIfNull } from '../../../core/session/values.ts';
import { thisDay, whenItApplies } from '../../../core/this-day.ts';
import { type Data, isOn } from '../../../kit/data.ts';
import { toDate } from '../../../kit/dates.ts';
import { bare } from '../../../kit/live.ts';
import { useScannedRows } from '../../../shared/products/scanned-rows.ts';
import { accountField, chosen, flag, number } from '../../../shared/record-screen/fields.ts';
import { inGrid } from '../../../shared/record-screen/finders.ts';
import type { RecordField } from '../../../shared/record-screen/record-kind.ts';
import { RecordPage } from '../../../shared/record-screen/record-page.ts';
import { RecordScreen } from '../../../shared/record-screen/record-screen.ts';
import { followTerms, followType, type PriceList, priceTable, toPriceOf, usualRate } from './price-rows.ts';

type Screen = RecordScreen<PriceList>;

/** Only some companies give a list to one customer and for a time. */
const customerWise = { shown: (_: PriceList, { app }: Screen) => isOn(app.Company.MaintainCustomerWisePriceList) };

const select = (field: string, list: RecordField['list']): RecordField<PriceList> => ({
  path: `PListTable.${field}`,
  editor: 'select',
  list,
});

/** Keeps the price lists: what dealers, contractors and others pay, or what is paid to suppliers. */
@Component({
  selector: 'app-pricelist',
  imports: [RecordPage],
  template: `<app-record-page [screen]="screen" />`,
})
export class PriceListComponent {
  private readonly vouchers = inject(VoucherService);
  private readonly getProduct = (ProductID: number, header: TDTO) => this.vouchers.GetPDTO(ProductID, header);

  protected readonly screen: Screen = new RecordScreen<PriceList>({
    title: 'Pricelist',
    make: ({ app }) => ({
      PListTable: {
        ...PLMasterDTO(),
        PriceListDate: thisDay(),
        PricelistVoucherType: 'Sale',
        CurrencyID: app.Company.CurrencyID,
        ApplicableOn: 'SALES RATE',
        Method: 'RATE',
      },
      PLDetailsCombo: [],
    }),
    id: 'PListTable.PricelistID',
    groups: [
      {
        columns: 6,
        fields: [
          { path: 'PListTable.PricelistName', span: 2, required: true },
          { path: 'PListTable.AliasName', required: true },
          { path: 'PListTable.PriceListDate', editor: 'date' },
          { ...select('PricelistVoucherType', ['Sale', 'Purchase']), caption: 'Voucher Type', commit: followType },
          { path: 'PListTable.ApplicableFrom', editor: 'date', since: whenItApplies, ...customerWise },
          {
            path: 'PListTable.ApplicableUpTo',
            editor: 'date',
            // Most lists begin on the day on which they were written.
            since: ({ PListTable }) => toDate(PListTable.ApplicableFrom) ?? PListTable.PriceListDate,
            ...customerWise,
          },
          accountField('PListTable.AccountID', 'PListTable.AccountName', { caption: 'Customer', ...customerWise }),
          chosen('PListTable.CurrencyID', 'CurrencyCombo', 'CurrencyID', 'CurrencyName'),
          select('BillingCycle', ['', 'MONTHLY', 'YEARLY']),
          select('SolutionType', ['', 'DESKTOP', 'CLOUD']),
          flag('PListTable.IsInactive', 'Inactive'),
          { ...flag('PListTable.IsProductwise', 'Product Wise'), locked: (_, { id }) => id > 0 },
          { ...flag('PListTable.TrackMRP'), shown: (_, { app }) => isOn(app.PMSetup.EnableMRP) },
          flag('PListTable.IsRounded', 'Rounded'),
        ],
      },
      {
        columns: 6,
        fields: [
          { ...select('ApplicableOn', { from: 'PriceListApplyOnList' }), commit: followTerms },
          { ...select('Method', { from: 'PriceListMethodsList' }), commit: followTerms },
          { ...number('PListTable.Rate'), commit: followTerms },
          {
            path: 'Apply',
            caption: 'Apply Method & Rates',
            editor: 'button',
            span: 3,
            commit: (record, _, screen) => this.ApplyMethodAndRates(record, screen),
          },
        ],
      },
    ],
    table: priceTable(this.getProduct),
    message: ({ PLDetailsCombo }) => {
      const products = bare(PLDetailsCombo).filter((row) => row.ProductID).length;
      return products ? `${products.toLocaleString('en-IN')} Products` : '';
    },
    rules: [
      ['Name is required.', 'PListTable.PricelistName'],
      ['Alias is required.', 'PListTable.AliasName'],
    ],
    load: ({ masters }) => masters.LoadPriceListComboValues(0, 0),
    fill: (id, { masters }) => masters.FillPriceList(id),
    taken: ({ PListTable, PLDetailsCombo }) => ({ PListTable, PLDetailsCombo }),
    save: ({ PListTable, PLDetailsCombo }, { masters, removed }) =>
      masters.SavePriceList(PListTable, bare(PLDetailsCombo), removed),
    remove: (_, { masters, id }) => masters.DeletePriceList(id),
    search: inGrid('Pricelist'),
    more: (screen) => [
      {
        caption: 'Load All Products',
        look: 'plain',
        shown: () => isOn(screen.DTO.PListTable.IsProductwise) && !screen.device.isPhone(),
        disabled: () => screen.locked,
        run: () => this.LoadAllProducts(screen),
      },
    ],
    texts: { missing: 'Error retrieving pricelist details.' },
  });

  constructor() {
    useScannedRows(this.screen, (ProductID) => toPriceOf(ProductID, this.screen, this.getProduct));
  }

  /**
   * Every row gets the terms of the list; whoever looked for some has them changed, and no others. A rate that was a price is
   * no percentage, nor the other way round.
   */
  private ApplyMethodAndRates({ PListTable }: PriceList, screen: Screen): void {
    const { ApplicableOn, Method, Rate } = PListTable;
    const isPrice = (method?: string) => method === 'RATE';
    for (const row of screen.shownRows) {
      if (ZeroIfNull(Rate)) row.Rate1 = Rate;
      else if (isPrice(row.Method) !== isPrice(Method)) row.Rate1 = isPrice(Method) ? usualRate(row, screen) : 0;
      Object.assign(row, { ApplicableOn, Method });
    }
  }

  private async LoadAllProducts(screen: Screen): Promise<void> {
    const { DTO, ask, masters, messages, id } = screen;
    if (bare(DTO.PLDetailsCombo).some((row) => row.ProductID))
      return messages.alert('Products already exist. Remove all products to Load again.');
    const reply = await ask(masters.PriceListLoadAllProducts({}, id));
    if (!reply) return;
    const { ApplicableOn } = DTO.PListTable;
    DTO.PLDetailsCombo = reply.PLDetailsCombo.map((row: Data) => ({
      ...row,
      ApplicableOn,
      Method: 'RATE',
      Rate1: usualRate(row, screen),
    }));
  }
}
