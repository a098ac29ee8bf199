import type { Company } from '../../../core/records/session.ts';
import type { BVDTO } from '../../../core/records/voucher-dialogs.ts';
import type { BatchField } from '../../../core/voucher-row-fields.ts';
import { thisDay } from '../../../core/this-day.ts';
import { isOn } from '../../../kit/data.ts';
import { type Column, type ColumnKind, leading, type Lookup } from '../../../kit/grid/column.ts';
import { batchDateKind } from '../../../shared/batches/batch-dates.ts';
import type { BatchesQuestion } from '../engine/questions.ts';

type Lists = Pick<BatchesQuestion, 'warehouses' | 'packings' | 'makers'>;

/** A column of the batch rows. Most are typed into while goods come in. */
interface BatchColumn {
  field: BatchField;
  caption?: string;
  kind?: ColumnKind;
  width?: number;
  /** The server's flag that shows it; "" for always. */
  flag: string;
  /** The server's number of the column, by which it knows what was typed; `Col` + field unless given. */
  code?: string;
  /** Who may type: whoever enters the quantities, everybody, or nobody. Otherwise only where goods come in. */
  typed?: 'quantity' | 'always' | 'never';
  /** Phones leave it out. */
  wide?: boolean;
  list?: { from: keyof Lists; id: string; name: string };
  sum?: true;
}

const combo = (from: keyof Lists) => ({ from, id: 'ComboID', name: 'ComboName' });
const amount = { kind: 'amount' } as const;
const quantity = { kind: 'quantity', typed: 'quantity', width: 70 } as const;
const many = <Place extends number>(places: readonly Place[], column: (n: Place) => BatchColumn) => places.map(column);

const columns: readonly BatchColumn[] = [
  { field: 'SNo', caption: 'SNo', kind: 'number', width: 40, flag: '', typed: 'never', wide: true },
  { field: 'BatchName', width: 120, flag: 'BatchNameVisible' },
  {
    field: 'PackingID',
    caption: 'Packing',
    flag: 'MfrVisible',
    code: 'ColPacking',
    wide: true,
    list: combo('packings'),
  },
  { field: 'MfrID', caption: 'Mfr', flag: 'MfrVisible', code: 'ColMfr', wide: true, list: combo('makers') },
  { field: 'MfgDate', caption: 'MfgDate', kind: 'date', flag: 'MfgDateVisible', wide: true },
  { field: 'Expiry', kind: 'monthEnd', flag: 'ExpiryDateVisible' },
  {
    field: 'QueryWarehouseID',
    caption: 'Warehouse',
    flag: 'WarehouseVisible',
    code: 'ColWareHouse',
    list: { from: 'warehouses', id: 'WarehouseID', name: 'WarehouseName' },
  },
  { field: 'PCs', caption: 'PCs', kind: 'number', flag: 'PCsVisible' },
  { field: 'Weight', kind: 'quantity', flag: 'PCsVisible' },
  { field: 'AvgWeight', caption: 'AvgWgt', kind: 'quantity', flag: 'AvgWgtVisible', code: 'ColAvgWgt' },
  { field: 'ActualStock', caption: 'Stock', kind: 'quantity', flag: 'ActualStockVisible', typed: 'never' },
  { field: 'Stock', kind: 'quantity', width: 80, flag: 'StockVisible', typed: 'never', sum: true },
  { field: 'Qty', flag: 'QtyVisible', ...quantity, sum: true },
  { field: 'Free', flag: 'FreeVisible', ...quantity },
  { field: 'PurchaseRate', caption: 'P.Rate', flag: 'RateVisible', code: 'ColRate', ...amount },
  { field: 'Discount', caption: 'Disc %', flag: 'DiscountVisible', ...amount },
  { field: 'Amount', flag: 'AmountVisible', typed: 'never', ...amount },
  ...many([1, 2, 3, 4, 5], (n) => ({
    field: `AdditionalCost${n}`,
    caption: `AddCost${n}Caption`,
    flag: `AddCost${n}Visible`,
    code: `ColAddCost${n}`,
    ...amount,
  })),
  { field: 'CostRate', flag: 'CostRateVisible', ...amount },
  { field: 'MarkUp', caption: 'MarkUp', flag: 'MarkUpVisible', ...amount },
  { field: 'SalesRate', caption: 'Sale Rate', flag: 'SalesRateVisible', ...amount },
  { field: 'WholesaleMarkup', flag: 'WholesaleMarkUpVisible', ...amount },
  { field: 'WholesaleRate', flag: 'WholesaleRateVisible', ...amount },
  { field: 'PTRRate', caption: 'PTR Rate', flag: 'PTRVisible', code: 'ColPTR', ...amount },
  { field: 'Margin', flag: 'MarginVisible', ...amount },
  { field: 'MRP', caption: 'MRP', flag: 'MRPVisible', ...amount },
  ...many([1, 2, 3, 4, 5, 6, 7, 8, 9, 10], (n) => ({
    field: `Matrix${n}`,
    caption: `ML${n}Caption`,
    flag: `ML${n}Visible`,
    code: `ColML${n}`,
    width: 80,
    ...(n <= 5 && amount),
    ...(n === 9 && { typed: 'always' as const }),
  })),
  { field: 'OfferDiscount', flag: 'OfferDiscountVisible', ...amount },
  { field: 'Offer', flag: 'PharmaOfferVisible', code: 'ColPharmaOffer', ...amount },
  {
    field: 'CommissionPercentage',
    caption: 'Commission %',
    flag: 'CommssionRateVisible',
    code: 'ColCommissionRate',
    ...amount,
  },
  { field: 'GrossWeight', caption: 'GrossWeight', kind: 'quantity', flag: 'GrossWeightVisible' },
  { field: 'StoneWeight', caption: 'StoneWeight', kind: 'quantity', flag: 'StoneWeightVisible' },
  { field: 'PurityID', caption: 'Purity', kind: 'number', flag: 'PurityVisible', code: 'ColPurity' },
  { field: 'Touch', kind: 'quantity', flag: 'TouchVisible' },
  { field: 'NetWeight', caption: 'NetWeight', kind: 'quantity', flag: 'TouchVisible' },
  { field: 'WastageRate', caption: 'WastageRate', flag: 'TouchVisible', ...amount },
  { field: 'MCPerQty', caption: 'MCPerQty', flag: 'TouchVisible', ...amount },
  { field: 'MCPerPC', caption: 'MCPerPC', flag: 'TouchVisible', ...amount },
  { field: 'WholesaleWastageRate', caption: 'WWastageRate', flag: 'WholesaleWastageRateVisible', ...amount },
  { field: 'WholesaleMCPerQty', caption: 'WMCPerQty', flag: 'WholesaleWastageRateVisible', ...amount },
  { field: 'WholesaleMCPerPC', caption: 'WMCPerPC', flag: 'WholesaleWastageRateVisible', ...amount },
  { field: 'MeltingRate', caption: 'MeltingRate', flag: 'WholesaleWastageRateVisible', ...amount },
  { field: 'StoneAmount', caption: 'StoneAmount', flag: 'StoneWeightVisible', ...amount },
  { field: 'HallmarkCharges', caption: 'Hallmark', flag: 'StoneWeightVisible', code: 'ColHallmark', ...amount },
  { field: 'OtherCharges', caption: 'OtherCharges', flag: 'TouchVisible', ...amount },
  { field: 'Description', flag: 'TouchVisible' },
  { field: 'PurchaseQty', kind: 'quantity', flag: 'ShowPurchaseDetails' },
  { field: 'VouDate', caption: 'Date', kind: 'date', flag: 'ShowPurchaseDetails' },
  { field: 'DocNo', caption: 'DocNo', flag: 'ShowPurchaseDetails' },
  { field: 'AccountName', flag: 'ShowPurchaseDetails' },
];

interface BatchGrid {
  lists: Lists;
  phone: boolean;
  company: Company;
  /** The state as the server last sent it. */
  state: BVDTO;
  quantitiesLocked: boolean;
  /** They are sold by the gram: how much of a chain is left says more than what the whole one weighed. */
  byWeight: boolean;
  /** The weight by which a jeweller sells them, such as "GM": their quantity is no number of pieces. */
  soldBy: string;
  remove: (row: any) => unknown;
  /** A cell was typed into; the code tells the server which. */
  changed: (row: any, field: string, value: unknown, code: number) => unknown;
}

/** The columns that the server asks for. */
export function batchColumns({
  lists,
  phone,
  company,
  state,
  quantitiesLocked,
  byWeight,
  soldBy,
  remove,
  changed,
}: BatchGrid): Column[] {
  const inward = !state.IsOutward;
  const open = !state.IsReadOnly;
  const captionOf = (caption?: string) => (caption && caption in state ? String(state[caption]) : caption);
  const may = ({ typed }: BatchColumn) =>
    typed === 'quantity' ? !quantitiesLocked : typed === 'always' || (typed !== 'never' && inward);

  const shown = columns.filter(({ flag, wide }) => (!flag || isOn(state[flag])) && !(wide && phone));
  /** Sizes, colours and whatever else goods differ by are chosen from their lists, before all others. */
  const valuesOf = (field: string): Lookup | undefined => state[field.replace('Matrix', 'ML') + 'Values'];
  const matrix = shown.map(({ field }) => field).filter(valuesOf);
  const all: Column[] = [
    {
      field: 'Delete',
      caption: 'Delete Row',
      kind: 'button',
      icon: 'remove',
      width: 50,
      shown: inward,
      runs: () => open,
      run: remove,
    },
    ...shown.map((column): Column => {
      const { field, kind, width, sum, list, code = `Col${field}` } = column;
      return {
        field,
        kind: field === 'MfgDate' || field === 'Expiry' ? batchDateKind(company, field, kind as 'date') : kind,
        since: field === 'Expiry' ? thisDay : undefined,
        width,
        sum,
        caption: field === 'Qty' && soldBy ? `Qty (${soldBy})` : captionOf(column.caption),
        editable: open && may(column),
        ...(list && { lookup: { rows: lists[list.from], id: list.id, name: list.name } }),
        ...(valuesOf(field) && { lookup: valuesOf(field), kind: undefined, width: 120 }),
        put: (row, value) => changed(row, field, value, Number(state[code]) || 0),
      };
    }),
  ];
  return phone
    ? leading(all, 'BatchName', ...matrix, 'Qty', 'Free', byWeight ? 'Stock' : 'GrossWeight')
    : leading(all, 'Delete', 'SNo', ...matrix);
}
