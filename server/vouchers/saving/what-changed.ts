import type { VoucherKind } from '../../../src/app/core/constants/voucher-kinds.ts';
import { joinFirst } from '../../../src/app/kit/data.ts';
import { amountText } from '../../../src/app/kit/numbers.ts';
import type { Goods, Said } from './what-it-says.ts';

/*
 * What an edit has made of a voucher, in words for its log. Somebody can take money and leave the amount as it was: the debt
 * moves to another customer, the money to another day, five pieces are billed at the price of ten. So all of this is told, and
 * also whether the business may have lost something by it.
 */

interface Difference {
  text: string;
  isLoss: boolean;
}

/** A log tells so many differences. Where there are more, those stay by which something may be lost. */
const most = 60;

/** Joins as many as a log tells. */
export const firstOf = (texts: readonly string[]): string => joinFirst(texts, most);

/** Tells what differs between two states of a voucher. */
export function whatChanged(before: Said, after: Said): Difference {
  const all = [
    ...factsChanged(before, after),
    ...amountsChanged(before, after),
    ...goodsChanged(before, after),
    ...chargesChanged(before, after),
    ...othersChanged(before, after),
  ];
  const told = all.length > most ? all.toSorted((one, other) => Number(other.isLoss) - Number(one.isLoss)) : all;
  // Whatever else was done, such as a discount that somebody got on his debt, ends there.
  const isLess = after.worth < before.worth - 0.005;
  return {
    text: firstOf(told.map(({ text }) => text)),
    isLoss: isLess || all.some(({ isLoss }) => isLoss),
  };
}

/** Whether somebody will ask what became of the goods or the money: nobody does for a quotation. */
const isBinding = ({ ledger, stock, advance }: VoucherKind): boolean => !!(ledger || stock || advance);

const renamed = (title: string, old: string, now: string, isLoss = false): Difference[] =>
  old === now ? [] : [{ text: `${title}${old || 'none'} became ${now || 'none'}`, isLoss }];

/** The party, the day, and whatever else a voucher has one of. */
function factsChanged(before: Said, after: Said): Difference[] {
  const { kind } = after;
  const [isSold, isBound] = [kind.trade === 'sells' && !!kind.ledger, isBinding(kind)];
  const movesMoney = [...before.accounts.values()].some(({ isMoney }) => isMoney);
  const changed = (
    field: 'party' | 'number' | 'day' | 'due' | 'seller' | 'paidBy' | 'settles' | 'from' | 'to',
    title: string,
    isLoss: boolean,
  ) => renamed(title, before[field], after[field], isLoss);
  return [
    ...changed('party', '', isBound),
    ...changed('day', 'date ', isSold || movesMoney),
    ...(before.creditDays === after.creditDays
      ? []
      : changed('due', 'due day ', isSold && after.creditDays > before.creditDays)),
    ...changed('seller', 'sales person ', isSold),
    ...changed('paidBy', 'paid by ', false),
    ...changed('settles', 'pays for ', false),
    ...changed('to', 'receiver ', isBound),
    ...changed('from', 'warehouse ', isUnpaid(kind)),
    ...changed('number', 'number ', false),
  ];
}

const became = (title: string, old: number, now: number, isLoss: boolean): Difference[] =>
  Math.abs(old - now) < 0.005 ? [] : [{ text: `${title}${amountText(old)} became ${amountText(now)}`, isLoss }];

/**
 * The amount, what was paid in advance, and the money in each account: a bill that was paid may be owed now. What an account got
 * tells the amount, too, where both are the same; and what it gave is told by the amount.
 */
function amountsChanged(before: Said, after: Said): Difference[] {
  const moved = [...new Map([...before.accounts, ...after.accounts])].map(([name, { isWorth }]) => {
    const [had, has] = [before, after].map(({ accounts }) => accounts.get(name)?.amount ?? 0);
    return { name, had, has, isLoss: isWorth && has < had };
  });
  const gotAll = moved.some(({ had, has }) => had === before.Amount && has === after.Amount);
  const gaveAll = moved.filter(({ had, has }) => had === -before.Amount && has === -after.Amount);
  const isLoss = gaveAll.some((account) => account.isLoss);
  return [
    ...(gotAll ? [] : became('amount ', before.Amount, after.Amount, isLoss)),
    ...became('advance ', before.advance, after.advance, after.advance < before.advance),
    ...moved
      .filter((account) => gotAll || !gaveAll.includes(account))
      .flatMap((account) => became(`${account.name} `, account.had, account.has, account.isLoss)),
  ];
}

function goodsChanged(before: Said, after: Said): Difference[] {
  const none = (goods: Goods): Goods => ({ ...goods, pieces: 0, free: 0, weight: 0, off: 0 });
  const { kind } = after;
  return [...new Set([...before.goods.keys(), ...after.goods.keys()])].flatMap((name) => {
    const [own, other] = [before.goods.get(name), after.goods.get(name)];
    const [old, now] = [own ?? none(other!), other ?? none(own!)];
    const isLoss = costsGoods(kind, old, now);
    const count = (title: string, had: number, has: number) =>
      had === has ? [] : [{ text: `${title}${had} became ${has}`, isLoss }];
    return [
      ...count(`${name} `, old.pieces, now.pieces),
      ...count(`free ${name} `, old.free, now.free),
      ...count(`weight of ${name} `, old.weight, now.weight),
      ...renamed(`${name} by `, old.seller, now.seller, kind.trade === 'sells'),
      ...became(`${name} at `, old.rate, now.rate, isLoss),
      ...(isSameDiscount(old, now) ? [] : became(`discount on ${name} `, old.off, now.off, isLoss)),
    ];
  });
}

/** Of fewer pieces, or cheaper ones, the same rate of discount is a smaller amount. */
function isSameDiscount(old: Goods, now: Goods): boolean {
  const [before, after] = [old, now].map(({ pieces, rate }) => pieces * rate);
  return before > 0 && Math.abs((old.off * after) / before - now.off) < 0.05;
}

/**
 * Whether goods or their price may be in somebody's pocket. What was sold and is billed no more was paid by somebody, what was
 * bought and is not in the books is missed by nobody. Where nobody pays, such as for goods that were written off, any other
 * quantity hides something.
 */
function costsGoods(kind: VoucherKind, old: Goods, now: Goods): boolean {
  if (!kind.stock) return false;
  const [had, has] = [old, now].map(({ pieces, free }) => pieces + free);
  if (isUnpaid(kind)) return had !== has || old.weight !== now.weight;
  // Ten rings stay ten when one of them was a heavier one.
  if (now.weight < old.weight) return true;
  if (kind.behaviour > 0) return now.pieces < old.pieces || now.free > old.free || now.price < old.price - 0.01;
  // More that came in is owed to somebody. Of a bill the amount tells that, of a note nothing else does.
  return (kind.unbilled ? has !== had : has < had) || now.price > old.price + 0.01;
}

/** Goods are moved, used or written off: nobody is billed for them, so nobody else tells how many there were. */
const isUnpaid = ({ stock, ledger, unbilled }: VoucherKind): boolean => !!stock && !ledger && !unbilled;

function chargesChanged(before: Said, after: Said): Difference[] {
  const isSold = after.kind.trade === 'sells' && after.kind.behaviour > 0;
  return [...new Set([...before.charges.keys(), ...after.charges.keys()])].flatMap((name) => {
    const [had, has] = [before, after].map(({ charges }) => charges.get(name) ?? 0);
    return became(`${name} `, had, has, isSold ? has < had : has > had);
  });
}

/** Several words say where they end. */
const quoted = (text = ''): string => (text.includes(' ') ? `"${text}"` : text);

const othersChanged = (before: Said, after: Said): Difference[] =>
  [...new Set([...before.others.keys(), ...after.others.keys()])].flatMap((title) =>
    renamed(`${title} `, quoted(before.others.get(title)), quoted(after.others.get(title))),
  );
