import { isRemaking, produced } from '../../../core/constants/voucher-kinds.ts';
import { madeAt, productionCost } from '../../../core/production-cost.ts';
import { sum } from '../../../core/session/values.ts';
import type { VoucherFormEngine } from './voucher-form-engine.ts';

/** Documents that turn goods into others are worth their larger side, productions their cost. Nothing is rounded off. */
export function sumRemaking(form: VoucherFormEngine): void {
  const { kind, VVDTO } = form;
  if (!isRemaking(kind)) return;
  const rows = form.rows.filled();
  VVDTO.BMDTO.Round = 0;
  if (!kind.parts) {
    VVDTO.TDTO.Amount = Math.max(sum(rows, 'InwardAmount'), sum(rows, 'OutwardAmount'));
    return;
  }
  const { cost, sales, profit, shares } = productionCost(rows, form.totals.GetTotalExpenses());
  for (const [row, share] of shares) if (row.ListName === produced) Object.assign(row, madeAt(row, share));
  Object.assign(form, { TotalValue: sales, CostValue: cost, GrossProfit: profit });
  VVDTO.TDTO.Amount = cost;
}
