import type { BDDTO } from '../../../core/records/voucher.ts';
import { dialogKind } from '../../../kit/dialog/dialog.ts';
import { live } from '../../../kit/live.ts';
import { joinRow } from '../engine/row-kind.ts';
import type { VoucherFormEngine } from '../engine/voucher-form-engine.ts';

/** Answers a product and its quantity for each new line, in the order of the list. */
const bulkPicker = dialogKind<{ unit: string; VouID?: number }, Partial<BDDTO>[]>({
  title: 'Product Details',
  size: ['480px', '90vh'],
  load: () => import('./bulk-picker-dialog.ts').then((m) => m.MobileBulkProductDialog),
});

/** Adds many products at once. All are in the list at once too; their prices follow, and saving waits for them. */
export async function pickMany(form: VoucherFormEngine): Promise<void> {
  const products =
    (await form.dialogs.open(bulkPicker, { unit: form.WarehouseUnitName, VouID: form.VVDTO.TDTO.VouID })) ?? [];
  // What comes back comes from its bill, one after the other.
  if (form.counter.takesBack(form.rowKind.make())) {
    for (const product of products)
      for (let piece = 0; piece < (product.Qty ?? 1); piece++) form.counter.takeChosen(product);
    return;
  }
  const rows = products.map(({ ProductID, ProductName, Qty }) => {
    const row = live<BDDTO>({ ...form.rowKind.make(), ProductID, ProductName, Qty });
    joinRow(form.rowKind, row);
    return row;
  });
  await Promise.all(rows.map((row, index) => form.rows.choose(row, products[index])));
}
