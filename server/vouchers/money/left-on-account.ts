import type { DatabaseSync } from 'node:sqlite';
import { amountText, roundTo } from '../../../src/app/kit/numbers.ts';
import { prepared } from '../../basics/database.ts';
import { sum } from '../record/sums-of-rows.ts';
import { discountsFor } from './let-off.ts';
import { notesOn } from './notes.ts';

/**
 * What stays on the account of a party when a bill goes, in words: notes by their names, and the money that was set against it. What was
 * let off with that money goes with the bill.
 */
export function leftOnAccount(database: DatabaseSync, bill: number, party: number): string {
  const notes = notesOn(database, bill, party);
  const { settled } = prepared(
    database,
    `SELECT abs(total(part)) AS settled FROM (
       SELECT Credit - Debit AS part FROM bills WHERE RefVouID = ?1 AND AccountID = ?2 AND VouID <> ?1
       UNION ALL SELECT Debit - Credit FROM bills WHERE VouID = ?1 AND +AccountID = ?2 AND RefVouID <> ?1)`,
  ).get(bill, party)!;
  const letOff = discountsFor(database, bill, party).filter(({ isNote }) => !isNote);
  const money = roundTo(Number(settled) - sum(notes, 'Amount') - sum(letOff, 'Amount'), 2);
  const left = notes.map(({ VoucherType, FullNo, forGoods, Amount }) => {
    const name = VoucherType === 'Journal' ? 'GST Note' : VoucherType;
    return `${name} ${FullNo}, ${amountText(forGoods || Amount)}`;
  });
  if (money > 0) left.push(`What was paid, ${amountText(money)}`);
  return left.map((own) => `${own}, stays on the account.`).join(' ');
}
