import { sumOfCharges } from '../../../src/app/core/session/values.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { divide } from '../../../src/app/kit/numbers.ts';
import type { Context } from '../../basics/context.ts';
import { number } from '../../basics/values.ts';
import { among, rowsWhere } from './clauses.ts';
import { add, type Request, round } from './request.ts';

/*
 * What belongs to a whole bill, such as its freight, divided over its rows: so reports about goods add up to the bills.
 */

/** What a bill charges besides its goods, such as freight, less what it lets off. */
export const chargesOf = ({ records }: Data): number => round(sumOfCharges(records.ExpensesCombo ?? []));

/** The rows of some bills with their weights, read where a report has only some of them. */
const wholeBills = (context: Context, bills: readonly number[]): Map<number, Data[]> =>
  Map.groupBy(
    rowsWhere(
      context,
      ['SELECT VouID, BillingID, TaxableAmount FROM items'],
      [among('VouID', bills)],
      'ORDER BY VouID, SNo',
    ),
    ({ VouID }) => VouID,
  );

/** Which part of the goods of each bill some lines are, by the bill. */
export function partsOfBills({ context }: Request, lines: readonly Data[]): Map<number, number> {
  const own = Map.groupBy(lines, ({ VouID }) => VouID as number);
  const whole = rowsWhere(
    context,
    ['SELECT VouID, round(sum(TaxableAmount), 2) AS worth FROM items'],
    [among('VouID', own.keys())],
    'GROUP BY VouID',
  );
  return new Map(whole.map(({ VouID, worth }) => [VouID, worth ? add(own.get(VouID)!, 'TaxableAmount') / worth : 1]));
}

/** Gives each line its share of amounts that belong to its whole bill. It is the same whatever other rows are asked for. */
export function shareOut(
  { context, someRows }: Request,
  lines: Data[],
  amountsOf: (line: Data) => Record<string, number>,
): Data[] {
  const bills = [...Map.groupBy(lines, ({ VouID }) => VouID as number)].map(([VouID, own]) => {
    const sign = own[0].back ? -1 : 1;
    const amounts = Object.entries(amountsOf(own[0])).map(([field, amount]) => [field, amount * sign] as const);
    return { VouID, own, amounts };
  });
  const shared = bills.filter(({ amounts }) => amounts.some(([, amount]) => amount));
  const whole = someRows
    ? wholeBills(
        context,
        shared.map(({ VouID }) => VouID),
      )
    : undefined;
  for (const { VouID, own, amounts } of bills) {
    const rows = whole?.get(VouID) ?? own;
    const places = new Map(rows.map(({ BillingID }, index) => [BillingID, index]));
    const weights = rows.map(({ TaxableAmount }) => Math.abs(TaxableAmount));
    for (const [field, amount] of amounts) {
      const shares = amount ? divide(amount, weights) : undefined;
      // There can be very many lines, so they are not copied.
      for (const line of own) {
        const share = shares?.[places.get(line.BillingID)!] ?? 0;
        line[field] = line.part ? round(share * line.part) : share;
      }
    }
  }
  return lines;
}

/**
 * Lines with what the party pays for them: their goods and taxes, and their share of what the bill charges besides, such as
 * freight, and of what its total was rounded by. So they add up to the bill.
 */
export function withCharges(request: Request, lines: Data[]): Data[] {
  const shared = shareOut(request, lines, (line) => ({
    Charges: chargesOf(line),
    Rounding: number(line.records.BMDTO?.Round),
  }));
  for (const line of shared)
    if (line.Charges || line.Rounding) line.NetAmount = round(line.NetAmount + line.Charges + line.Rounding);
  return shared;
}
