import type { Data } from '../../../src/app/kit/data.ts';
import { dayText } from '../../basics/time.ts';
import { number } from '../../basics/values.ts';
import { paymentsIn } from './payments.ts';
import { add, type Request, round, withNumbers } from './request.ts';

/*
 * Registers with a column for each tax, group of goods, way of payment or hour.
 */

/** What a line belongs to, by the register that has a column for it. */
const headings: Record<string, ((line: Data) => string) | undefined> = {
  'columnar (tax wise)': (line) => `GST ${line.GSTRate}%`,
  'columnar (product group wise)': (line) => line.Group,
  'columnar (product category wise)': (line) => line.Category,
  'columnar (product brand wise)': (line) => line.Brand,
  'columnar (hsn code wise)': (line) => line.HSNCode,
  'columnar (commodity code wise)': (line) => line.CommodityCode,
};

type Part = [heading: string, amount: number];

const columns = 20;

/** Puts the amounts of each heading into a column of its own; the parameters take the captions. */
function spread(DTO: Data, rows: Data[], partsOf: (row: Data) => Part[]): Data[] {
  const found = new Map<string, number>();
  for (const [heading, amount] of rows.flatMap(partsOf))
    found.set(heading || 'Others', (found.get(heading || 'Others') ?? 0) + Math.abs(amount));
  const byAmount = [...found.keys()].sort((one, other) => found.get(other)! - found.get(one)!);
  // Where there are too many, the largest have a column of their own, and all others share the last one.
  const some = found.size > columns;
  const own = some ? byAmount.filter((heading) => heading !== 'Others').slice(0, columns - 1) : byAmount;
  const captions = own.sort((one, other) => one.localeCompare(other, 'en', { numeric: true }));
  if (some) captions.push('Others');
  for (let n = 0; n < columns; n++) DTO[`Pivot${n + 1}Caption`] = captions[n] ?? '';
  return rows.map((row) => {
    const cells: Data = {};
    for (const [heading, amount] of partsOf(row)) {
      const at = captions.indexOf(heading || 'Others');
      const column = `Pivot${at < 0 ? columns : at + 1}`;
      cells[column] = round(number(cells[column]) + amount);
    }
    return { ...row, ...cells };
  });
}

/** What bills come to on each day or in each month. */
function byPeriod(request: Request, type: string, bills: readonly Data[]): Data[] {
  const partsOf: Record<string, ((bill: Data) => Part[]) | undefined> = {
    'daily tax summary': ({ lines }) => lines.map((line: Data) => [`GST ${line.GSTRate}%`, line.TaxAmount]),
    'daily hourly summary': ({ VouTime, Amount }) => [[`${String(VouTime).slice(11, 13)}:00`, Amount]],
  };
  const paymentsOf = partsOf[type] ? undefined : paymentsIn(request, bills);
  const period = type.startsWith('monthly') ? 7 : 10;
  // Payments come together for all series of vouchers.
  const series = ({ VoucherType }: Data) => (type.endsWith('payment summary') ? '' : VoucherType);
  const key = (bill: Data) => [bill.CompanyID, bill.LocationID, bill.day.slice(0, period), series(bill)].join();
  const rows = [...Map.groupBy(bills, key).values()].map((own) => {
    const { Company, CompanyName, LocationID, Location, LocationName, day } = own[0];
    const VouDate = dayText(day.slice(0, period).padEnd(10, '-01'));
    return {
      Company,
      CompanyName,
      LocationID,
      Location,
      LocationName,
      VoucherType: series(own[0]),
      VouDate,
      Amount: add(own, 'Amount'),
      ...(paymentsOf && { Advance: round(own.reduce((sum, bill) => sum + paymentsOf(bill).inAdvance, 0)) }),
      lines: own,
    };
  });
  const parts = partsOf[type] ?? ((bill: Data) => paymentsOf!(bill).ways);
  return spread(request.DTO, rows, ({ lines }) => lines.flatMap(parts));
}

/** In what ways each bill was paid. Here an advance is one of them. */
function tendersOf(request: Request, bills: readonly Data[]): (bill: Data) => Part[] {
  const paymentsOf = paymentsIn(request, bills);
  return (bill) => {
    const { ways, advance } = paymentsOf(bill);
    return advance ? [...ways, ['Advance', advance]] : ways;
  };
}

/** Bills, or the days and months of which they are, with their amounts in columns; undefined where a register has none. */
export function inColumns(request: Request, type: string, bills: Data[]): Data[] | undefined {
  if (/^(daily|monthly)/.test(type)) return byPeriod(request, type, bills);
  const ofTender = type === 'columnar (tender summary)' ? tendersOf(request, bills) : undefined;
  const heading = headings[type];
  const ofLines =
    heading && (({ lines }: Data) => lines.map((line: Data): Part => [heading(line), line.TaxableAmount]));
  const partsOf = ofTender ?? ofLines;
  return partsOf && spread(request.DTO, withNumbers(bills), partsOf);
}
