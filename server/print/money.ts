import { isReverseCharge, paysCustoms } from '../../src/app/core/gst-journals.ts';
import { figuresIn, moneyText } from '../../src/app/core/money-text.ts';
import type { VoucherRecords } from '../../src/app/core/records/voucher.ts';
import { signedCharge } from '../../src/app/core/session/values.ts';
import { type Data, isOn } from '../../src/app/kit/data.ts';
import { roundTo } from '../../src/app/kit/numbers.ts';
import { number } from '../basics/values.ts';
import { dayOfTheirs } from '../vouchers/record/stored-vouchers.ts';
import { sum, taxOf } from '../vouchers/record/sums-of-rows.ts';
import type { VoucherFacts } from './facts.ts';
import type { Paper, PrintColumn } from './paper.ts';
import { asPartyKnows } from './voucher-header.ts';
import { inWords } from './words.ts';

/** Both sides of a journal, the ledger of a note with its amount, or the bills that money paid. */
export function drawMoney(paper: Paper, facts: VoucherFacts): void {
  const { context, voucher, money } = facts;
  const { records } = voucher;
  const entries = ((records.LedgerList ?? []) as Data[]).filter((entry) => entry.AccountID);
  const figures = (title: string, field = title): PrintColumn<Data> => ({
    title,
    width: 90,
    right: true,
    text: (row) => (number(row[field]) ? money(row[field]) : ''),
  });
  if (entries.length) {
    const nameOf = (id: unknown): string => context.store.get('Account', id)?.AccountName ?? '';
    const account: PrintColumn<Data> = {
      title: 'Account',
      text: ({ AccountID, Remarks }) => nameOf(AccountID) + (Remarks ? `: ${Remarks}` : ''),
    };
    const isJournal = voucher.kind.rows === 'ledger';
    const amounts = isJournal ? [figures('Debit'), figures('Credit')] : [figures('Amount')];
    return paper.table([account, ...amounts], [{ rows: entries }]);
  }
  const paid = billsPaid(facts);
  if (!paid.length) return paper.rule();
  paper.table(
    [
      { title: 'For', text: (row) => `${row.VoucherType} ${asPartyKnows(row)[0]}` },
      { title: 'Date', width: 80, text: (row) => asPartyKnows(row)[1] },
      figures('Amount', 'paid'),
    ],
    [{ rows: paid }],
  );
}

/** The bills that some money has settled, and how much of each. */
const billsPaid = ({ context, voucher: { VouID } }: VoucherFacts): Data[] =>
  context.database
    .prepare(
      `SELECT VoucherType, FullNo, vouchers.VouDate, data, abs(Debit - Credit) AS paid FROM bills
       JOIN vouchers ON vouchers.VouID = RefVouID WHERE bills.VouID = ? AND RefVouID <> ?`,
    )
    .all(VouID, VouID)
    .map(({ data, ...bill }): Data => {
      const records: VoucherRecords = JSON.parse(String(data));
      return { ...bill, DocNo: records.TDTO?.DocNo, InvoiceDate: dayOfTheirs(records) };
    });

/** How a receipt or payment comes to its sum, where that is not what its bills come to: something was let off, or pays no bill yet. */
function partsOfMoney(facts: VoucherFacts): [string, number][] {
  const { kind, IsCancelled, records } = facts.voucher;
  if (kind.rows !== 'amount' || kind.postDated || IsCancelled || records.LedgerList?.length) return [];
  const { Discount, IsRounded } = records.TDTO;
  const [letOff, settled] = [number(Discount), sum(billsPaid(facts), 'paid')];
  const rest = roundTo(facts.amount + letOff - settled, 2);
  if (!letOff && !(settled && rest)) return [];
  const parts: [string, number][] = [
    ['Settled', settled],
    ['On account', rest],
    [isOn(IsRounded) ? 'Round off' : 'Discount', -letOff],
  ];
  return parts.filter(([, amount]) => amount);
}

/** What is added to the goods or services, or taken off, by its caption. */
function chargesOf({ voucher: { kind, records } }: VoucherFacts): [string, number][] {
  // GST journals have one box for them all. Other vouchers keep there what their charges come to.
  if (kind.rows === 'taxes') return [['Other expenses', number(records.BMDTO?.Expenses)]];
  return ((records.ExpensesCombo ?? []) as Data[]).map((charge) => [charge.OtherCharges, signedCharge(charge)]);
}

/** Whether the business itself owes the tax on what it bought. */
export const owesTax = ({ voucher: { kind, records } }: VoucherFacts): boolean =>
  kind.rows === 'taxes' && isReverseCharge(records.TDTO ?? {});

/** What the voucher comes to, in figures and in words. */
export function drawSum(paper: Paper, facts: VoucherFacts): void {
  const { voucher, rows, amount, currency, foreign, underGST, money } = facts;
  const lines = partsOfMoney(facts);
  if (rows.length) {
    const charges = chargesOf(facts).filter(([, value]) => value);
    const tax = rows.reduce((all, row) => all + taxOf(row), 0);
    // Charges that bear tax stand above it.
    const taxed = rows.some((row) => number(row.ExpenseAmount));
    // Customs take nothing but the tax.
    const isDue = voucher.kind.rows !== 'taxes' || !paysCustoms(voucher.records.TDTO ?? {});
    if (isDue) lines.push([taxed || !underGST ? 'Goods' : 'Taxable value', sum(rows, 'TaxableAmount')]);
    lines.push(...(taxed ? charges : []), ...(underGST && !owesTax(facts) ? [['Tax', tax] as [string, number]] : []));
    lines.push(...(taxed ? [] : charges));
    const rounded = roundTo(amount - lines.reduce((all, [, value]) => all + value, 0), 2);
    if (rounded) lines.push(['Round off', rounded]);
  }
  paper.room(14 * lines.length + 64);
  const texts = lines.map(([caption, value]): [string, string] => [caption, money(value)]);
  if (foreign) texts.push([`Total in ${currency.CurrencyName}`, moneyText(currency, amount)]);
  else texts.push(['Total', money(amount)]);
  paper.sums(texts, foreign ? '' : '₹');
  paper.text(inWords(amount, foreign && currency), { bold: true });
  if (foreign) {
    const worth = figuresIn(foreign.own, amount * foreign.ForexRate);
    paper.text(`${foreign.own.CurrencyName} ${worth} at ${foreign.ForexRate}`);
  }
  paper.rule();
}
