/*
 * Takes the goods of each sale back at the desk.
 */
import { atTheDesk, sales, testReturns } from './returns.testing.ts';

testReturns(sales, atTheDesk);
