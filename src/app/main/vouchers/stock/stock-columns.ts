import type { BDDTO, ItemField } from '../../../core/records/voucher.ts';
import { isOn } from '../../../kit/data.ts';
import type { Column } from '../../../kit/grid/column.ts';
import { isDivided } from '../engine/splits.ts';
import { chooseProduct } from '../page/choose-product.ts';
import { deleteColumn } from '../page/delete-column.ts';
import type { Form } from '../page/layout.ts';

/** Columns that the documents over goods inside the business share. */

/** Row button, number, code and name. `next` is typed after the product. */
export const productColumns = (form: Form, next: string): Column<BDDTO>[] => {
  const choose = (row: BDDTO, typed?: string) => chooseProduct(form, row, typed, next);
  return [
    deleteColumn(form, 44),
    { field: 'SNo', caption: 'SNo', kind: 'number', width: 36, sum: 'count' },
    { field: 'ProductCode', width: 86, shown: () => isOn(form.VVDTO.ProductCodeVisible), run: choose },
    // Upright tablets have room for the quantities beside it.
    { field: 'ProductName', width: 150, grows: true, begins: true, run: choose },
  ];
};

/** A quantity, with all that it changes in its row. Goods in batches or warehouses are divided in a dialog. */
export const quantityColumn = (
  form: Form,
  field: string,
  change: (row: BDDTO, value: number) => void,
): Column<BDDTO> => ({
  field,
  kind: 'quantity',
  width: 84,
  sum: true,
  editable: true,
  put: (row, value) => {
    form.rows.ColQtyChanged(row, (target) => change(target, value));
    form.stock.askSource(row);
  },
  beside: (row) => form.stock.openPlaces(row),
  run: (row, typed) => {
    change(row, row.Qty ?? 0);
    return form.stock.OpenPopup(row, typed);
  },
  runs: isDivided,
});

export const unitColumn = (form: Form): Column<BDDTO> => ({
  field: 'UnitID',
  caption: 'Unit/per',
  width: 72,
  shown: () => isOn(form.VVDTO.UnitIDVisible),
  lookup: () => ({ rows: form.UnitList, id: 'ComboID', name: 'ComboName' }),
});

/** What goods cost is for those who may know it. */
export const showsWorth = (form: Form): boolean => isOn(form.VVDTO.RateVisible);

/** A rate at which the server prices the row anew. */
export const rateColumn = (form: Form, more: Partial<Column<BDDTO>> = {}): Column<BDDTO> => ({
  field: 'Rate',
  kind: 'amount',
  width: 90,
  editable: true,
  shown: () => showsWorth(form),
  put: (row, value) => form.rows.CalculateAllValues(row, (target) => void (target.Rate = value), form.VVDTO.ColRate),
  ...more,
});

/** A field of the row that changes nothing else. */
export const plainColumn = (form: Form, field: ItemField, more: Partial<Column<BDDTO>> = {}): Column<BDDTO> => ({
  field,
  kind: 'amount',
  width: 90,
  editable: true,
  put: (row, value) => form.rows.CalculateAllValues(row, (target) => void Object.assign(target, { [field]: value })),
  ...more,
});
