import { takesInactive } from '../../../core/constants/voucher-kinds.ts';
import { labelledBatch } from '../page/choose-product.ts';
import type { Form } from '../page/layout.ts';

/**
 * A scanned code fills a row of its own, wherever the cursor was, and its quantity is typed next. The same code again fills
 * another row: the same goods may come in and go out, or lie on two shelves. `next` is the field of the quantity.
 */
export const scannedTo =
  (next: string) =>
  async (form: Form, code: string): Promise<void> => {
    if (form.isOnlyShown()) return form.messages.alert('Click Edit to proceed.');
    const found = await form.ask(form.service.GetProductByCode(code, takesInactive(form.kind)));
    if (!found) return;
    form.rowKind.more();
    const row = form.BDList.find((other) => form.rowKind.isBlank(other))!;
    form.stock.expectBatch(row, found);
    void form.rows.choose(row, { ProductID: found.ProductID, ...labelledBatch(form, found) });
    form.toRow(row, next);
  };
