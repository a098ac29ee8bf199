import { isCounted } from '../../../core/counted-together.ts';
import type { BDDTO, ItemField } from '../../../core/records/voucher.ts';
import { ZeroIfNull } from '../../../core/session/values.ts';
import type { ShownFlag } from '../../../core/records/voucher-flags.ts';
import { isOn } from '../../../kit/data.ts';
import { type Column, texts } from '../../../kit/grid/column.ts';
import { isDivided, isSameGoods } from '../engine/splits.ts';
import { pick } from '../page/header-fields.ts';
import { places, waiting } from '../page/item-columns.ts';
import type { Form, VoucherLayout } from '../page/layout.ts';
import { scannedTo } from '../page/scanned.ts';
import { plainColumn, productColumns, quantityColumn, rateColumn, showsWorth, unitColumn } from './stock-columns.ts';

type Direction = 'Inward' | 'Outward';

/** A row has one quantity, which stands on the side of its direction. */
function turn(row: BDDTO, direction: Direction, quantity: number): void {
  const [InwardQty, OutwardQty] = direction === 'Inward' ? [quantity, 0] : [0, quantity];
  Object.assign(row, { InwardOutward: direction, Qty: quantity, InwardQty, OutwardQty });
}

/** The quantity of one side. Typed into a row without a direction, it gives the row its own. */
function sideColumn(form: Form, direction: Direction): Column<BDDTO> {
  const column = quantityColumn(form, `${direction}Qty`, (row, value) => turn(row, direction, value));
  const isOwn = ({ InwardOutward }: BDDTO) => !InwardOutward || InwardOutward === direction;
  return {
    ...column,
    caption: direction === 'Inward' ? 'In Qty' : 'Out Qty',
    editable: isOwn,
    runs: (row) => isOwn(row) && column.runs!(row),
  };
}

const amounts = (form: Form): Column<BDDTO>[] => {
  const more = { kind: 'amount', width: 104, sum: true, shown: () => showsWorth(form) } as const;
  return [
    { field: 'InwardAmount', caption: 'Inw Amount', ...more },
    { field: 'OutwardAmount', caption: 'Out Amount', ...more },
  ];
};
const stock: Column<BDDTO> = { field: 'Stock', caption: 'Current Stock', kind: 'quantity', width: 104 };
/** Which size, ring or number a row is about. */
const batch = (form: Form): Column<BDDTO> => ({
  field: 'BatchName',
  caption: 'Batch',
  width: 120,
  ...waiting(form, 'BatchName'),
});
const shownBy = (form: Form, flag: ShownFlag) => ({ shown: () => isOn(form.VVDTO[flag]) });

const journalColumns = (form: Form): Column<BDDTO>[] => {
  const [remove, number, ...product] = productColumns(form, 'InwardQty');
  return [
    remove,
    number,
    {
      field: 'InwardOutward',
      caption: 'In / Out',
      width: 84,
      editable: true,
      lookup: texts(['Inward', 'Outward']),
      put: (row, direction) =>
        form.rows.ColQtyChanged(row, (target) => turn(target, direction, ZeroIfNull(target.Qty))),
    },
    ...product,
    batch(form),
    stock,
    sideColumn(form, 'Inward'),
    sideColumn(form, 'Outward'),
    places(form),
    plainColumn(form, 'Unit', { kind: 'quantity', ...shownBy(form, 'UnitVisible') }),
    unitColumn(form),
    plainColumn(form, 'GrossWeight', { kind: 'quantity', ...shownBy(form, 'GrossWeightVisible') }),
    rateColumn(form),
    ...amounts(form),
    plainColumn(form, 'CostRate', shownBy(form, 'CostRateVisible')),
  ];
};

/** The row that bears the difference of all that have the same goods: the first of them. */
const bearerOf = (form: Form, row: BDDTO): BDDTO =>
  form.rows.filled().find((other) => isCounted(other) && isSameGoods(other, row)) ?? row;

/** One side of the difference. Its batches can be looked at and chosen anew. */
const differenceColumn = (form: Form, field: ItemField, caption: string): Column<BDDTO> => ({
  field,
  caption,
  kind: 'quantity',
  width: 84,
  sum: true,
  run: (row) => form.stock.OpenPopup(row),
  runs: (row) => isDivided(row) && ZeroIfNull(row[field]) > 0,
});

const countColumns = (form: Form): Column<BDDTO>[] => [
  ...productColumns(form, 'CountedQty'),
  batch(form),
  stock,
  {
    ...quantityColumn(form, 'CountedQty', (row, value) => void (row.CountedQty = value)),
    changed: (row) => void (isDivided(row) && form.stock.divideDifference(bearerOf(form, row))),
    caption: 'Counted Qty',
    width: 96,
    // What is counted is one batch, or all of a product, in whatever batches it lies: then the difference is divided.
    run: undefined,
    runs: undefined,
  },
  unitColumn(form),
  differenceColumn(form, 'InwardQty', 'In Qty'),
  differenceColumn(form, 'OutwardQty', 'Out Qty'),
  rateColumn(form),
  ...amounts(form),
];

const frame: Omit<VoucherLayout<'items'>, 'rows'> = {
  top: [{ groups: [{ columns: 4, fields: pick('company', 'series', 'number', 'date', 'fromWarehouse') }] }],
  foot: [{ groups: [{ columns: 4, fields: pick('remarks').map((field) => ({ ...field, span: 2 })) }] }],
  commands: ['save', 'edit', 'print', 'cancelEdit', 'new', 'delete', 'cancel', 'options', 'next', 'previous'],
};

/** Goods that become others, or that are put right by hand: each row says whether they come in or go out. */
export const stockJournal: VoucherLayout<'items'> = {
  ...frame,
  scanned: scannedTo('InwardQty'),
  rows: {
    label: 'Products',
    columns: journalColumns,
    brief: ['ProductName', 'Qty', 'InwardOutward', 'Stock', 'BatchName'],
    first: 'ProductName',
    enter: 'down',
  },
};

/** What was counted at this location: the difference to what should lie there is put right. */
export const physicalStock: VoucherLayout<'items'> = {
  ...frame,
  scanned: scannedTo('CountedQty'),
  rows: {
    label: 'Products',
    columns: countColumns,
    brief: ['ProductName', 'CountedQty', 'Stock', 'ProductCode', 'BatchName'],
    first: 'ProductName',
    enter: 'down',
  },
};
