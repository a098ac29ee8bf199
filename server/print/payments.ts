import { PaymentTypes } from '../../src/app/core/constants/vocabulary.ts';
import { isReturn } from '../../src/app/core/constants/voucher-kinds.ts';
import { dayText } from '../../src/app/kit/dates.ts';
import { roundTo } from '../../src/app/kit/numbers.ts';
import { advanceOf, paidInAdvance } from '../vouchers/money/advances.ts';
import { dueDay } from '../vouchers/money/bills.ts';
import { howPaid } from '../vouchers/money/how-paid.ts';
import { currencyOf } from '../vouchers/record/currency.ts';
import { sum } from '../vouchers/record/sums-of-rows.ts';
import type { VoucherFacts } from './facts.ts';

/** How a bill was paid, in its own currency. What was given back for goods counts there as what was paid for them. */
function paidOf({ context, voucher, isTakenBack }: VoucherFacts) {
  const { VouID, kind, records } = voucher;
  const currency = currencyOf(context.store, records.TDTO);
  const { ways, modes } = howPaid(context.database, [VouID]).get(VouID)!;
  const { advance, left } = paidInAdvance(context.database, VouID, currency);
  const sign = kind.behaviour * (isTakenBack ? -1 : 1);
  const told = (amount: number) => roundTo((amount * sign) / currency.ForexRate, 2);
  const settled = ways.filter(({ type }) => type !== PaymentTypes.CREDIT);
  return {
    ways: settled.map(({ name, type, amount }) => ({ name, type, amount: told(amount) })),
    money: told(sum(modes, 'amount')),
    isCash: modes.length > 0 && modes.every(({ type }) => type === PaymentTypes.CASH),
    advance: advance * sign || 0,
    left: left * sign || 0,
  };
}

/** How the customer has paid, or got his money back, and what he has yet to pay by which day. */
export function payableOn(facts: VoucherFacts): string[] {
  const { voucher, isTakenBack, money } = facts;
  const { ways, isCash, advance, left } = paidOf(facts);
  const isBack = isTakenBack || isReturn(voucher.kind);
  if (isBack && ways.length && ways.every(({ type }) => type === PaymentTypes.CREDIT_NOTE))
    return ['Kept as credit for an exchange'];
  const parts = [...(advance ? [{ name: 'advance', amount: advance }] : []), ...ways];
  const isOne = parts.length === 1 && !left;
  // Who brings back what he still owes, and takes other goods along, pays for these.
  const isGiven = isBack && sum(parts, 'amount') > 0;
  const told = parts.map(({ name, amount }) => `${name} ${money(isBack && !isGiven ? -amount : amount)}`);
  const how = isOne && isCash && !advance ? 'in cash' : `by ${isOne ? parts[0]!.name : told.join(', ')}`;
  const owed = isBack ? -left : left;
  const due = `due ${dayText(dueDay(voucher.VouDate, voucher.records.BMDDTO ?? {}))}`;
  // What stays to the credit of a customer is no debt of his.
  const rest = owed < 0 ? `Credited to the account ${money(-owed)}` : `Left to pay ${money(owed)}, ${due}`;
  return [
    parts.length ? `${isGiven ? 'Given back' : 'Paid'} ${how}` : '',
    !owed ? '' : parts.length || owed < 0 ? rest : `Due ${due.slice(4)}`,
  ];
}

/** What was paid in advance with an order, or taken of that by its bill, and what is left. */
export function advanceText(facts: VoucherFacts): string {
  const { voucher, amount, isPriced, money } = facts;
  const { kind, records } = voucher;
  const told = (advance: number, ...rest: (string | false)[]) =>
    advance ? [`Advance ${money(advance)}`, ...rest.filter(Boolean)].join(', ') : '';
  const ordered = advanceOf(records);
  if (kind.advance || kind.rows !== 'items') return told(ordered, isPriced && `left to pay ${money(amount - ordered)}`);
  const { money: paid, isCash, advance, left } = paidOf(facts);
  const way = isCash ? 'in cash ' : '';
  return told(advance, paid > 0 && `paid ${way}${money(paid)}`, left > 0 && `left to pay ${money(left)}`);
}
