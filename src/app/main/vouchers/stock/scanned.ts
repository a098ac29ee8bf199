import { bare } from '../../../kit/live.ts';
import type { Form } from '../page/layout.ts';

/**
 * A scanned code fills a row of its own, wherever the cursor was, and its quantity is typed next. The same code again fills
 * another row: the same goods may come in and go out, or lie on two shelves. `next` is the field of the quantity.
 */
export const scannedTo =
  (next: string) =>
  async (form: Form, code: string): Promise<void> => {
    if (form.isOnlyShown()) return form.messages.alert('Click Edit to proceed.');
    const asked = { ...bare(form.VVDTO), TxtProductCodeText: code, ProductID: 0, BatchID: 0, WarehouseID: 0 };
    const reply = await form.ask(form.service.POSSelectProduct(asked, [], []));
    if (!reply) return;
    const { ErrorMessage, ProductID } = reply.VVDTO;
    if (ErrorMessage) return form.messages.alert(ErrorMessage);
    form.rowKind.more();
    const row = form.BDList.find((other) => form.rowKind.isBlank(other))!;
    void form.rows.choose(row, { ProductID });
    form.toRow(row, next);
  };
