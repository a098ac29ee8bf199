import { produced } from '../../../core/constants/voucher-kinds.ts';
import type { BDDTO } from '../../../core/records/voucher.ts';
import { RoundValue, ZeroIfNull } from '../../../core/session/values.ts';
import { bare } from '../../../kit/live.ts';
import type { Form } from '../page/layout.ts';

/**
 * Brings the material and the by-products of what is made, as the bills of materials say. Rows that stand there already get
 * the new quantity, and those that a bill had brought go when nothing needs them any more. The page is covered meanwhile,
 * so that nobody saves a production without its material.
 */
export async function bringParts(form: Form): Promise<void> {
  const made = form.rows.filled().filter(({ ListName }) => ListName === produced);
  const isBrought = (row: BDDTO) => !!row.IsFromBill;
  if (!made.some((row) => ZeroIfNull(row.Qty)) && !form.rows.filled().some(isBrought)) return;
  const reply = await form.ask(form.service.GetProductionParts(made), { latest: 'production parts' });
  if (!reply) return;
  const parts: BDDTO[] = bare(reply.BDCombo);
  const isFor = (row: BDDTO, part: BDDTO) => row.ListName === part.ListName && row.ProductID === part.ProductID;
  for (const row of form.rows.filled().filter(isBrought))
    if (!parts.some((part) => isFor(row, part))) await form.rowKind.remove(row);
  for (const part of parts) {
    const row = form.rows.filled().find((other) => isFor(other, part));
    if (row) {
      const Qty = RoundValue(ZeroIfNull(part.Qty) / (ZeroIfNull(row.Conversion) || 1), 4);
      if (row.Qty !== Qty) form.rows.ColQtyChanged(row, (target) => void Object.assign(target, { Qty }));
      continue;
    }
    form.rowKind.more();
    const blank = form.BDList.find((other) => other.ListName === part.ListName && form.rowKind.isBlank(other))!;
    // Goods in batches ask for them one after the other.
    void form.rows.choose(blank, { ...part, IsFromBill: true });
  }
}
