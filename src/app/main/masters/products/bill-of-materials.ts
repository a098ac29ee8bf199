import { Component, inject } from '@angular/core';
import { VoucherService } from '../../../core/calls/voucher-service.ts';
import { TDTO } from '../../../core/records/voucher.ts';
import { ZeroIfNull } from '../../../core/session/values.ts';
import { thisDay } from '../../../core/this-day.ts';
import type { Data } from '../../../kit/data.ts';
import { type Column, leading } from '../../../kit/grid/column.ts';
import { bare } from '../../../kit/live.ts';
import { amountText, roundTo } from '../../../kit/numbers.ts';
import { type ProductChoice, productSearch } from '../../../shared/dialogs/searches.ts';
import { useScannedRows } from '../../../shared/products/scanned-rows.ts';
import { PickBox } from '../../../shared/pick-box.ts';
import { chosen, number } from '../../../shared/record-screen/fields.ts';
import { inGrid } from '../../../shared/record-screen/finders.ts';
import type { Table } from '../../../shared/record-screen/record-kind.ts';
import { RecordPage } from '../../../shared/record-screen/record-page.ts';
import { RecordScreen } from '../../../shared/record-screen/record-screen.ts';

/** A product that is made, what it is made of and what is left over. */
interface Bill extends Data {
  Materials: Data[];
  ByProducts: Data[];
}
type Lists = 'Materials' | 'ByProducts';
type Screen = RecordScreen<Bill>;

/** What the material of a row costs today, without its expenses. */
const amountOf = ({ Qty, CostRate }: Data): number => roundTo(ZeroIfNull(Qty) * ZeroIfNull(CostRate), 2);
const netOf = (row: Data): number => amountOf(row) + ZeroIfNull(row.Expenses);
const isBlank = (row: Data): boolean => !ZeroIfNull(row.ProductID);

/** Keeps what products are made of. A production takes its rows from here. */
@Component({
  selector: 'app-bom',
  imports: [RecordPage],
  template: `<app-record-page [screen]="screen" />`,
})
export class BOMComponent {
  private readonly vouchers = inject(VoucherService);

  protected readonly screen: Screen = new RecordScreen<Bill>({
    make: () => ({ Qty: 1, Materials: [], ByProducts: [] }),
    id: 'BOMID',
    groups: [
      {
        columns: 6,
        fields: [
          {
            path: 'ProductName',
            editor: PickBox,
            kind: 'product',
            span: 3,
            required: true,
            commit: (bill, product?: ProductChoice) => this.chooseMade(bill, product),
          },
          number('Weight'),
          number('Qty', { caption: 'Output Qty', required: true }),
          chosen('UnitID', 'UnitNameCombo', 'ComboID', 'UnitName', { caption: 'Unit Name', locked: () => true }),
        ],
      },
    ],
    panes: [
      {
        title: 'Consumption Details (Raw material etc, will be reduced from stock)',
        table: this.table('Materials', 'Consumption Details', 2),
      },
      {
        title: 'By Products (Scrap etc, will be added to stock)',
        table: this.table('ByProducts', 'By Products', 1),
      },
    ],
    rules: [
      ['Choose the product that is made.', 'ProductID'],
      ['Output Qty must be above zero.', 'Qty', ({ Qty }) => !(ZeroIfNull(Qty) > 0)],
    ],
    reckoning: ({ Materials }) => [
      { caption: 'Material Cost', figure: amountText(Materials.reduce((total, row) => total + netOf(row), 0)) },
    ],
    load: ({ masters }) => masters.LoadBillOfMaterialsComboValues(),
    fill: (id, { masters }) => masters.FillBillOfMaterials(id),
    save: (bill, { masters }) => masters.SaveBillOfMaterials(bare(bill)),
    remove: (_, { masters, id }) => masters.DeleteBillOfMaterials(id),
    search: inGrid('BOM'),
  });

  /** The list in which somebody was last. */
  private list: Lists = 'Materials';

  constructor() {
    useScannedRows(this.screen, async (ProductID) => {
      const rows = this.screen.DTO[this.list];
      if (!rows.some(isBlank)) rows.push({ SNo: rows.length + 1 });
      await this.fillRow(rows.find(isBlank)!, ProductID);
    });
  }

  private async chooseMade(bill: Bill, product?: ProductChoice): Promise<void> {
    const { ProductID = 0, ProductName = '' } = product ?? {};
    Object.assign(bill, { ProductID, ProductName, UnitID: 0 });
    const found = ProductID && (await this.product(ProductID));
    if (found && bill.ProductID === ProductID) bill.UnitID = found.UnitID;
  }

  private product(id: number): Promise<Data | undefined> {
    return this.screen.ask(this.vouchers.GetPDTO(id, { ...TDTO(), VouDate: thisDay() }));
  }

  private async chooseRow(row: Data, typed?: string): Promise<void> {
    const choice = await this.screen.dialogs.open(productSearch, { ProductName: row.ProductName ?? '' }, typed);
    if (choice?.ProductID) await this.fillRow(row, choice.ProductID);
  }

  private async fillRow(row: Data, id: number): Promise<void> {
    const product = await this.product(id);
    if (!product) return;
    const { ProductID, ProductName, UnitID } = product;
    const CostRate = ZeroIfNull(product.CostRate) || ZeroIfNull(product.PurchaseRate);
    Object.assign(row, { ProductID, ProductName, UnitID, CostRate, Qty: row.Qty || 1 });
    this.screen.cursor.goToCell(row, 'Qty');
  }

  private table(rows: Lists, label: string, grows: number): Table<Bill, Data> {
    return {
      label,
      rows,
      remove: 'RowID',
      grows,
      enter: 'along',
      blank: isBlank,
      entered: () => (this.list = rows),
      more: (bill) => bill[rows].push({ SNo: bill[rows].length + 1 }),
      columns: (screen) => {
        const columns = this.columns(rows, screen);
        return screen.device.isPhone() ? leading(columns, 'ProductName', 'Qty') : columns;
      },
    };
  }

  private columns(rows: Lists, screen: Screen): Column[] {
    const money = (field: string, more?: Partial<Column>): Column => ({ field, kind: 'amount', width: 104, ...more });
    return [
      {
        field: 'ProductName',
        grows: true,
        width: 200,
        begins: true,
        runs: () => !screen.locked,
        run: (row, typed) => this.chooseRow(row, typed),
      },
      { field: 'Remarks', editable: true, width: 180 },
      { field: 'Qty', caption: 'Qty Req', kind: 'quantity', editable: true, width: 84 },
      {
        field: 'UnitID',
        caption: 'Unit',
        lookup: () => ({ rows: screen.lists?.UnitNameCombo ?? [], id: 'ComboID', name: 'UnitName' }),
        width: 64,
      },
      money('CostRate', { caption: 'Rate' }),
      money('BasicAmount', { text: (row) => (isBlank(row) ? '' : amountText(amountOf(row))) }),
      money('Expenses', { editable: true, shown: rows === 'Materials' }),
      money('NetAmount', {
        text: (row) => (isBlank(row) ? '' : amountText(netOf(row))),
        shown: rows === 'Materials',
      }),
    ];
  }
}
