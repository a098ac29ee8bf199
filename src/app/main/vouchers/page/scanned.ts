import { ApplicationRef, inject } from '@angular/core';
import { Ask } from '../../../core/ask.ts';
import { VoucherService } from '../../../core/calls/voucher-service.ts';
import { takesInactive } from '../../../core/constants/voucher-kinds.ts';
import type { BDDTO } from '../../../core/records/voucher.ts';
import { ZeroIfNull } from '../../../core/session/values.ts';
import { isOn } from '../../../kit/data.ts';
import { type Keys, LAYER, useScans } from '../../../kit/keys.ts';
import { labelledBatch } from './choose-product.ts';
import type { Form } from './layout.ts';

/** Where any text can stand. A figure, a date or an entry of a list is never the code of an article. */
const textBox = 'input:not([inputmode], [readonly], [type=checkbox], [type=radio]), textarea:not([readonly])';

const hasText = (): boolean => !!document.activeElement?.matches(textBox);

/** Puts the goods of a code into a row, where their quantity is typed next. `next` is its field, unless it has its usual one. */
export async function fillWithCode(
  form: Form,
  code: string,
  next: string | undefined,
  free: () => BDDTO,
): Promise<BDDTO | undefined> {
  const found = await form.ask(form.service.GetProductByCode(code, takesInactive(form.kind)));
  if (!found) return undefined;
  const ordered = form.stock.orderedRow(found);
  if (ordered) {
    form.stock.expectBatch(ordered, found);
    // The next piece can be scanned before the dialog is there.
    const release = form.keys.waiting.hold({ untilDialog: true });
    void form.stock.OpenPopup(ordered).finally(release);
    return ordered;
  }
  const row = free();
  form.stock.expectBatch(row, found);
  const product = { ProductID: found.ProductID, ...labelledBatch(form, found) };
  // The form of a row that opens on a phone is no dialog for which a quantity waits.
  if (!form.HasRowGrid) form.toRow(row, next);
  void form.rows.choose(row, product, isOn(found.IsDivided) && form.kind.stock);
  if (form.HasRowGrid) form.toRow(row, next);
  return row;
}

/** Codes that wait until what lies over their voucher is closed. */
const waiting = new WeakMap<Form, string[]>();

/**
 * A scanned code fills a row of its own, wherever the cursor was, and its quantity is typed next. The same code again fills
 * another row: the same goods may come in and go out, or lie on two shelves. `next` is the field of the quantity.
 */
export const scannedTo =
  (next: string) =>
  async (form: Form, code: string, part?: string): Promise<void> => {
    const isOwnText = form.CustomTexts.includes(document.activeElement?.ariaLabel ?? '');
    const isBeneath = () => !!document.querySelector('app-voucher-page')?.closest('[inert]');
    // What a business notes beside its goods, such as a serial number, is scanned as well.
    const isOfRow = isOwnText && !!form.row && !form.rowKind.isBlank(form.row);
    if (hasText() && (isBeneath() || (isOfRow && !(await isOfGoods(form, code)))))
      return form.keys.waiting.typeCode(code);
    const free = () => {
      form.rowKind.more();
      return form.BDList.find((row) => form.rowKind.isBlank(row) && (!part || row.ListName === part))!;
    };
    const take = async (own: string) => {
      if (form.isOnlyShown()) await form.messages.alert('Click Edit to proceed.');
      else {
        form.scans++;
        await fillWithCode(form, own, next, free);
      }
    };
    if (!isBeneath()) return take(code);
    const codes = waiting.get(form) ?? [];
    waiting.set(form, codes);
    if (codes.push(code) > 1) return;
    while (isBeneath()) await new Promise((resolve) => setTimeout(resolve, 50));
    while (codes.length) await take(codes.shift()!);
  };

/**
 * Whether a code stands for goods. Where batches are named, any but that of an article is a name. Elsewhere a code that could not be
 * looked up counts as well: whoever bills it says so. Nobody reads it where it is no code.
 */
async function isOfGoods(
  { ask, service }: Pick<Form, 'ask' | 'service'>,
  code: string,
  namesBatches = true,
): Promise<boolean> {
  let isLost = false;
  const refused = (_: string, icon: string) => (isLost = icon === 'error');
  const found = await ask(service.GetProductByCode(code, true), { refused });
  return namesBatches ? !!found && !ZeroIfNull(found.BatchID) : !!found || isLost;
}

/**
 * For a dialog above a page that takes codes: who scans the next article has finished with it. Where the cursor stands in a text, any
 * other code is typed there, such as the number of a paper. A dialog about one row says by `takes` whether that had use for the code, and
 * there the label of a batch is typed as well.
 */
export function useNextCode(keys: Keys, finish: () => unknown, takes?: (code: string) => boolean): void {
  const layer = inject(LAYER);
  const server = { ask: inject(Ask), service: inject(VoucherService) };
  const application = inject(ApplicationRef);
  const before = keys.scans.takers.at(-1);
  if (!before) return;
  layer.takesNextCode = true;
  useScans(async (code) => {
    if (hasText() && !(await isOfGoods(server, code, !!takes))) return keys.waiting.typeCode(code);
    if (takes?.(code)) return;
    // What is typed after the code is meant for its own row.
    const release = keys.waiting.hold({ untilDialog: true });
    // As for a command, a text that was typed last and could not be understood is marked by now.
    application.tick();
    // Beneath a message that says what is wrong there, it stays open.
    if (!keys.above(layer)) await Promise.race([layer.closed, finish()]);
    before(code);
    release();
  });
}
