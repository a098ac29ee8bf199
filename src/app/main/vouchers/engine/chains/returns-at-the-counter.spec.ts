/*
 * Takes the goods of each sale back over the counter.
 */
import { atTheCounter, sales, testReturns } from './returns.testing.ts';

testReturns(sales, atTheCounter);
