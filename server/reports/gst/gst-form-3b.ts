import { stateName } from '../../../src/app/core/constants/states.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { stateOfPlace } from '../../masters/parties/gst-party.ts';
import { add, type Request, round } from '../shared/request.ts';
import { filingDay } from './filing-number.ts';
import { isZeroRated, sells, signOf, type Taxes, taxesIn } from './gst-lines.ts';

interface Part {
  section: string;
  text: string;
  fits: (line: Taxes) => boolean;
  /** Tax to pay (1), credit for tax paid (-1), or a closer look at what stands above (0). */
  counts: 1 | -1 | 0;
}

const [outward, credit] = ['3.1 Outward Supplies', '4 Eligible ITC'];
const isNil = (line: Taxes) => !line.GSTRate && !isZeroRated(line);
const buys = ({ trade }: Taxes) => trade === 'Purchase' || trade === 'Purchase Return';

const parts: Part[] = [
  {
    section: outward,
    text: '(a) Outward taxable supplies',
    fits: (line) => sells(line) && !isZeroRated(line) && !isNil(line),
    counts: 1,
  },
  {
    section: outward,
    text: '(b) Outward taxable supplies (zero rated)',
    fits: (line) => sells(line) && isZeroRated(line),
    counts: 1,
  },
  {
    section: outward,
    text: '(c) Other outward supplies (nil rated, exempted)',
    fits: (line) => sells(line) && isNil(line),
    counts: 1,
  },
  {
    section: outward,
    text: '(d) Inward supplies (liable to reverse charge)',
    fits: ({ trade }) => trade === 'Reverse Charge',
    counts: 1,
  },
  { section: credit, text: '(A) (1) Import of goods', fits: ({ trade }) => trade === 'Import', counts: -1 },
  {
    section: credit,
    text: '(A) (3) Inward supplies liable to reverse charge',
    fits: ({ trade }) => trade === 'Reverse Charge',
    counts: -1,
  },
  {
    section: credit,
    text: '(A) (5) All other ITC',
    // Nobody else charges a tax that can be claimed.
    fits: (line) => line.trade === 'Other Credit' || (buys(line) && line.PartyKind === 'Regular' && line.GSTRate > 0),
    counts: -1,
  },
  {
    section: '5 Inward Supplies',
    text: 'From a supplier under composition scheme, exempt and nil rated',
    fits: (line) => buys(line) && (line.PartyKind === 'Composition' || (line.PartyKind === 'Regular' && !line.GSTRate)),
    counts: -1,
  },
];

/** Sales into other states of the country, by who may not claim their tax; each state is a row. */
const acrossBorders: Record<string, string> = {
  Unregistered: 'Supplies made to unregistered persons',
  Composition: 'Supplies made to composition taxable persons',
};
const bordersOf = (home: string, lines: readonly Taxes[]): Part[] =>
  Object.entries(acrossBorders).flatMap(([kind, text]) => {
    const crosses = (line: Taxes) => sells(line) && line.PartyKind === kind && line.StateCode !== home && !isNil(line);
    return [...new Set(lines.filter(crosses).map(({ StateCode }) => StateCode))].sort().map((code) => ({
      section: '3.2 Inter-State Supplies',
      text: `${text}: ${stateName(code) || code}`,
      fits: (line: Taxes) => crosses(line) && line.StateCode === code,
      counts: 0 as const,
    }));
  });

const partsIn = (request: Request, lines: readonly Taxes[]): Part[] => [
  ...parts.slice(0, 4),
  ...bordersOf(stateOfPlace(request.context.store, request.context.place, filingDay(request)), lines),
  ...parts.slice(4),
];

/** Which lines a row of the form counts. */
export const partOf3B = (request: Request, text: string): Part['fits'] | undefined =>
  partsIn(request, taxesIn(request)).find((part) => part.text === text)?.fits;

/** The form for the chosen period. Its last line tells what is left to pay. */
export function form3B(request: Request): Data[] {
  const lines = taxesIn(request);
  return partsIn(request, lines).map(({ section, text, fits, counts }) => {
    const own = lines.filter(fits);
    const [TaxableAmount, IGST, CGST, SGST, Cess] = ['TaxableAmount', 'IGST', 'CGST', 'SGST', 'Cess'].map((field) =>
      round(add(own as Data[], field, (line) => signOf(line as Taxes))),
    );
    const counted = {
      TaxableAmountOrg: TaxableAmount * counts,
      IntegratedTaxOrg: IGST * counts,
      CentralTaxOrg: CGST * counts,
      StateTaxOrg: SGST * counts,
      CessOrg: Cess * counts,
    };
    return { Section: section, Description: text, TaxableAmount, IGST, CGST, SGST, Cess, ...(counts && counted) };
  });
}
