import type { Records } from './records.ts';
import { divideYearEnds } from './year-ends-of-sold-goods.ts';

/**
 * Some shops count a few of their goods, and say at the year end what all of them are worth. What would more than double the worth of those
 * that are counted belongs to the others, and stays in the stock ledger when these are sold.
 */
export const yearEndsOfFewGoods = (records: Records): void => divideYearEnds(records, 2);
