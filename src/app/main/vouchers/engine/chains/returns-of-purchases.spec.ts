/*
 * Sends the goods of each purchase back from the desk.
 */
import { atTheDesk, purchases, testReturns } from './returns.testing.ts';

testReturns(purchases, atTheDesk);
