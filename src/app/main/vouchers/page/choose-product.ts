import { isReturn, takesInactive } from '../../../core/constants/voucher-kinds.ts';
import type { BDDTO } from '../../../core/records/voucher.ts';
import { ZeroIfNull } from '../../../core/session/values.ts';
import { type Data, isOn } from '../../../kit/data.ts';
import { productSearch } from '../../../shared/dialogs/searches.ts';
import { isSameGoods } from '../engine/splits.ts';
import type { VoucherFormEngine } from '../engine/voucher-form-engine.ts';

/**
 * The batch whose label was scanned, where the row begins with it: a count counts that one, and else all of a product, and what goes
 * back comes from the bill of that one. Other vouchers ask for batches in a dialog.
 */
export function labelledBatch({ kind }: VoucherFormEngine, { BatchID = 0, BatchName = '' }: Data): Partial<BDDTO> {
  if (kind.name === 'Physical Stock') return { BatchID, BatchName, CountedBatchID: BatchID };
  return BatchID && isReturn(kind) ? { BatchID, BatchName } : {};
}

/**
 * Asks which product a row is about. The quantity has the focus before the person can type on. `also` asks for what else the
 * row has to say of this product.
 */
export async function chooseProduct(
  form: VoucherFormEngine,
  row: BDDTO,
  typed?: string,
  next = 'Qty',
  also?: (product: Data) => Promise<Partial<BDDTO> | undefined>,
): Promise<void> {
  const { ProductBrandID, VouID } = form.VVDTO.TDTO;
  const ProductName = typed === undefined ? row.ProductName : '';
  const filter = { ProductBrandID, VouID, ProductName, IncludeInactive: takesInactive(form.kind) };
  const choice = await form.dialogs.open(productSearch, { ...row, ...filter }, typed);
  if (!choice) return;
  const { IsDivided, BatchID, BatchName, ...found } = choice;
  // Its bill says all else that the row needs.
  if (form.counter.takesBack(row)) return form.rows.takeBack(row, { ...found, BatchID }, true);
  const product = { ...found, ...labelledBatch(form, { BatchID, BatchName }), ...(await also?.(found)) };
  form.stock.expectBatch(row, { BatchID, BatchName });
  void form.rows.choose(row, product, IsDivided && form.kind.stock);
  form.toRow(row, next);
}

/** Looks for an article that the counter bills or takes back. Its quantity is typed next. */
export async function findProduct(form: VoucherFormEngine): Promise<void> {
  if (form.isOnlyShown()) return;
  const { TypedCode: ProductName, VVDTO } = form;
  const choice = await form.dialogs.open(productSearch, {
    ProductName,
    VouID: VVDTO.TDTO.VouID,
    IncludeInactive: VVDTO.CmbTypeText === 'RETURN',
  });
  if (!choice) return form.toFirstEditor();
  form.TypedCode = '';
  form.counter.takeChosen(choice, true);
}

/**
 * A code that is typed over that of a row brings its product, with its own price. The quantity stays, and so does the row where
 * nothing has this code.
 */
export async function changeCode(form: VoucherFormEngine, row: BDDTO, typed: unknown): Promise<void> {
  const code = String(typed ?? '').trim();
  if (!code || code === row.ProductCode) return;
  const comesBack = ZeroIfNull(row.Qty) < 0;
  // Nobody saves the row with the product before while this one is looked up.
  await form.busy.during(async () => {
    const found = await form.ask(form.service.GetProductByCode(code, comesBack || takesInactive(form.kind)));
    if (!found) return;
    const { ProductID, BatchID } = found;
    // Its bill says all else that the row needs.
    if (form.counter.takesBack(row)) return form.rows.choose(row, { ProductID, BatchID });
    const product = { ProductID, ...labelledBatch(form, found) };
    if (isSameGoods(row, product)) return;
    form.stock.expectBatch(row, found);
    void form.rows.choose(row, product, isOn(found.IsDivided) && form.kind.stock);
  });
}
