import type { Data } from '../../../src/app/kit/data.ts';
import { number } from '../../basics/values.ts';
import { howPaid } from '../../vouchers/money/how-paid.ts';
import { kindOfSeries } from '../../vouchers/record/series.ts';
import { type Request, round } from './request.ts';

/** How a bill was paid, with the signs that its amounts have in a list of bills. */
interface Payments {
  /** Its parts by the names of the modes of payment: also what stayed owed, and what was paid by goods in exchange. */
  ways: [name: string, amount: number][];
  /** What was paid of it before, with its order. */
  advance: number;
  /** The same, and of an order all that came with it. */
  inAdvance: number;
  /** The money that came with the bill, or went out with a return. */
  received: number;
}

/** How some bills were paid. Of a bill of which only some goods are wanted, their share counts. */
export function paymentsIn({ context }: Request, bills: readonly Data[]): (bill: Data) => Payments {
  const paid = howPaid(
    context.database,
    bills.map(({ VouID }) => VouID),
  );
  const kinds = new Map<number, ReturnType<typeof kindOfSeries>>();
  const kindOf = (series: number) => {
    if (!kinds.has(series)) kinds.set(series, kindOfSeries(context.store, series));
    return kinds.get(series)!;
  };
  return ({ VouID, VoucherTypeID, Amount, records, back }) => {
    const { ways, modes, advance } = paid.get(VouID)!;
    const { behaviour, advance: isOrder } = kindOf(VoucherTypeID);
    const whole = number(records.TDTO?.Amount) * (back ? -1 : 1);
    const part = (whole ? Amount / whole : 1) * behaviour * (back ? -1 : 1);
    const received = round(modes.reduce((sum, { amount }) => sum + amount, 0) * part);
    return {
      ways: ways.map(({ name, amount }) => [name, round(amount * part)]),
      advance: round(advance * part),
      inAdvance: isOrder ? received : round(advance * part),
      received,
    };
  };
}
