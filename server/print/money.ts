import type { Data } from '../../src/app/kit/data.ts';
import { amountText, roundTo } from '../../src/app/kit/numbers.ts';
import { number } from '../values.ts';
import { sum, taxOf } from '../vouchers/pricing.ts';
import type { VoucherFacts } from './facts.ts';
import type { Paper, PrintColumn } from './paper.ts';
import { dayText } from './voucher-header.ts';
import { inWords } from './words.ts';

/** Where money went through, and what it paid; or both sides of a journal. */
export function drawMoney(paper: Paper, { context: { store, database }, voucher }: VoucherFacts): void {
  const { VouID, ContraID, records } = voucher;
  const nameOf = (id: unknown): string => store.get('Account', id)?.AccountName ?? '';
  const entries = ((records.LedgerList ?? []) as Data[]).filter((entry) => entry.AccountID);
  const side = (title: string): PrintColumn<Data> => ({
    title,
    width: 90,
    right: true,
    text: (row) => (Number(row[title]) ? amountText(row[title]) : ''),
  });
  if (entries.length)
    return paper.table(
      [{ title: 'Account', text: (row) => nameOf(row.AccountID) }, side('Debit'), side('Credit')],
      [{ rows: entries }],
    );
  if (ContraID) paper.text(`Through ${nameOf(ContraID)}`);
  const paid = database
    .prepare(
      `SELECT VoucherType, FullNo, vouchers.VouDate, abs(Debit - Credit) AS paid FROM bills
       JOIN vouchers ON vouchers.VouID = RefVouID WHERE bills.VouID = ? AND RefVouID <> ?`,
    )
    .all(VouID, VouID) as Data[];
  if (!paid.length) return;
  paper.table(
    [
      { title: 'For', text: (row) => `${row.VoucherType} ${row.FullNo}` },
      { title: 'Date', width: 80, text: (row) => dayText(row.VouDate) },
      { title: 'Amount', width: 90, right: true, text: (row) => amountText(row.paid) },
    ],
    [{ rows: paid }],
  );
}

/** What the voucher comes to, in figures and in words. */
export function drawSum(paper: Paper, { voucher, rows, amount, foreign, underGST }: VoucherFacts): void {
  const lines: [string, number][] = [];
  if (rows.length) {
    const tax = rows.reduce((all, row) => all + taxOf(row), 0);
    const charges = ((voucher.records.ExpensesCombo ?? []) as Data[])
      .filter(({ Amount }) => Number(Amount))
      .map(({ OtherCharges, AddLess, Amount }): [string, number] => [
        OtherCharges,
        AddLess === '-' ? -Amount : +Amount,
      ]);
    // Charges that bear tax stand above it.
    const taxed = rows.some((row) => number(row.ExpenseAmount));
    lines.push([taxed || !underGST ? 'Goods' : 'Taxable value', sum(rows, 'TaxableAmount')]);
    lines.push(...(taxed ? charges : []), ...(underGST ? [['Tax', tax] as [string, number]] : []));
    lines.push(...(taxed ? [] : charges));
    const rounded = roundTo(amount - lines.reduce((all, [, value]) => all + value, 0), 2);
    if (rounded) lines.push(['Round off', rounded]);
  }
  paper.room(14 * lines.length + 64);
  lines.push([foreign ? `Total in ${foreign.name}` : 'Total', amount]);
  paper.sums(
    lines.map(([caption, value]) => [caption, amountText(value)]),
    foreign ? '' : '₹',
  );
  paper.text(inWords(amount, foreign?.name), { bold: true });
  if (foreign) paper.text(`${foreign.own} ${amountText(amount * foreign.ForexRate)} at ${foreign.ForexRate}`);
  paper.rule();
}
