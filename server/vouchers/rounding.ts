import { roundTo } from '../../src/app/kit/numbers.ts';
import { Refusal } from '../context.ts';

/** What a total is rounded by: how the business rounds, whose bill it is, and what one of its currency is worth. */
interface Rounding {
  /** Totals are multiples of this; 0 for whole rupees. */
  step: number;
  isSale: boolean;
  ForexRate: number;
}

/**
 * Refuses an amount that the rows do not give. Suppliers round their bills as they like, up to five rupees. On a sale each
 * paisa that is rounded off is given away, so it is rounded as the book says and no further.
 */
export function checkRounding(total: number, Amount: number, { step, isSale, ForexRate }: Rounding): void {
  const off = roundTo(Math.abs(total - Amount) * ForexRate, 2);
  if (off >= Math.max(5, step + 0.5))
    throw new Refusal('The amount does not match the rows. Please check the voucher.');
  const isMultiple = step > 0 && off < step && roundTo(Amount % step, 2) === 0;
  if (isSale && off > 0.5 && !isMultiple)
    throw new Refusal(`"Round Off" goes to ${step > 1 ? `multiples of ${step}` : 'the nearest rupee'} and no further.`);
}
