import { goldByTheGram } from './gold-by-the-gram.ts';
import { looseGold } from './loose-gold.ts';
import type { Records } from './records.ts';

/** Who said only later that he is a jeweller had goods without their weight, although both steps had been taken. */
export function lateGold(records: Records): void {
  looseGold(records);
  goldByTheGram(records);
}
