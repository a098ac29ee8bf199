/*
 * Answers the GST screens from one set of classified voucher lines. returnLines fetches the
 * vouchers of the sales or the purchase side, splits them into lines and gives each its section;
 * returns, details and summary3B then filter and total these lines. The texts of sections, checks
 * and form3B are both row labels and lookup keys: a summary shows them, and details finds the
 * vouchers behind a row by the same text. Changing one therefore changes what a request has to ask
 * for.
 */
import type { Screen } from '../../src/app/core/constants/screens.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { number } from '../values.ts';
import { add, type Report, type Request, round, total, withNumbers } from './request.ts';
import { linesOf, plain, signOf, vouchersOf } from './voucher-registers.ts';

/**
 * The order matters: summary3B takes the first five sums by position, so a new field belongs after
 * Cess.
 */
const taxes = ['TaxableAmount', 'IGST', 'CGST', 'SGST', 'Cess', 'TaxAmount'];
/** Above this value an unregistered buyer in another state is named one by one. */
const largeInvoice = 100_000;

/** The sections of the returns, as the status list of the screen names them. */
const sections = {
  registered: 'B2B Invoices (4A,4B,4C,6B,6C)',
  large: 'B2C (Large) Invoices (5A,5B)',
  small: 'B2C (Small) Invoices (7)',
  notes: 'Credit/Debit Notes (9B) (Registered)',
  otherNotes: 'Credit/Debit Notes (9B) (Un-Registered)',
  exports: 'Export Invoices (6A)',
  nil: 'NIL Rated Invoices (8A,8B,8C,8D)',
  bought: 'B2B Invoices (3,4A)',
  boughtOther: 'B2B Invoices (Unregistered) (4B)',
  boughtNotes: 'Credit/Debit Notes (6C)',
};

/** Where a line of a bill is told. Small returns of unregistered buyers only lessen what they bought. */
function sectionOf(line: Data): string {
  // The first case that fits wins, so their order is part of the rule. VoucherAmount is the value
  // of the whole bill, which keeps a small line of a large bill with the rest of it.
  const { VoucherType, GSTNo, Country, GSTRate, IGST, VoucherAmount } = line;
  const back = signOf(line) < 0;
  if (VoucherType.startsWith('Purchase'))
    return back ? sections.boughtNotes : GSTNo ? sections.bought : sections.boughtOther;
  // Tested before the rate, so that an export without tax is told as an export and not as nil
  // rated. A missing country counts as India.
  if (Country && Country !== 'India') return sections.exports;
  if (!GSTRate) return sections.nil;
  if (GSTNo) return back ? sections.notes : sections.registered;
  // A bill of exactly 100,000 stays small; one of 100,001 with IGST is large. Without IGST the
  // value plays no part.
  if (IGST && VoucherAmount > largeInvoice) return back ? sections.otherNotes : sections.large;
  return sections.small;
}

/** Every line of a return with its section; the bill's own value goes along. */
export function returnLines(request: Request, purchases: boolean): Data[] {
  const types = purchases ? ['Purchase', 'Purchase Return'] : ['Sale', 'Sale Return'];
  // VoucherAmount has to be set before the lines are made, because sectionOf reads it from the
  // line.
  const vouchers = vouchersOf(request, types).map((voucher) => ({
    ...voucher,
    VoucherAmount: voucher.Amount,
    PlaceOfSupply: voucher.State ?? '',
    section: '',
  }));
  const lines = linesOf(request, vouchers);
  // Rate and IGST belong to the line, so two lines of one bill can land in different sections, for
  // instance one nil rated and one registered.
  for (const line of lines) line.section = sectionOf(line);
  return lines;
}

/** The value of the bills behind some lines, each counted once. */
const valueOf = (lines: readonly Data[]): number =>
  add(
    [...new Map(lines.map((line) => [line.VouID, { Amount: line.VoucherAmount * signOf(line) }])).values()],
    'Amount',
  );

/** Bills of a section, one row for each rate. */
const byRate = (lines: readonly Data[]): Data[] =>
  total(lines, (line) => `${line.VouID} ${line.GSTRate}`, taxes).map((row) => ({
    ...row,
    Rate: row.GSTRate,
    InvoiceValue: row.VoucherAmount,
    Amount: row.VoucherAmount,
    ReverseCharge: 'N',
    InvoiceType: 'Regular',
    EcommerceGSTNo: '',
    NoteType: signOf(row) < 0 ? 'C' : 'D',
    PreGST: 'N',
    Reason: row.Remarks,
    SupplyType: row.IGST ? 'Inter State' : 'Intra State',
    ExportType: row.TaxAmount ? 'With Payment' : 'Without Payment',
    PortCode: '',
    ShippingBillNo: '',
  }));

const returns: Report = (request) => {
  const { DTO } = request;
  const [type, status] = [String(DTO.RegisterType), String(DTO.Status_Sort)];
  if (type === 'Mismatch / Exceptions') return mismatches(request);
  // Any type other than GSTR-2 is answered from the sales side.
  const lines = returnLines(request, type === 'GSTR-2');
  // The constant key makes total add up the whole section into one row. Only the tax fields are
  // taken from it, so that nothing belonging to a single bill gets into the summary.
  if (status === 'GST Summary')
    return [...Map.groupBy(lines, (line) => line.section as string)].map(([Description, own]) => ({
      Description,
      VoucherCount: new Set(own.map((line) => line.VouID)).size,
      InvoiceValue: valueOf(own),
      ...total(own, () => '', taxes, signOf).map((row) =>
        Object.fromEntries(taxes.map((field) => [field, row[field]])),
      )[0],
    }));
  // Rates are not part of the key, so goods of one code and unit share a row even when taxed
  // differently. The IDs are set to 0 because such a row stands for no single voucher, account or
  // product.
  if (status === 'HSN Code Summary')
    return plain(
      total(lines, (line) => `${line.HSNCode} ${line.UnitName}`, ['Qty', 'NetAmount', ...taxes], signOf),
    ).map((row) => ({
      ...row,
      VouID: 0,
      AccountID: 0,
      ProductID: 0,
      Description: row.ProductName,
    }));
  if (status === 'B2B Invoices Summary')
    return plain(
      total(
        lines.filter((line) => line.GSTNo),
        (line) => line.GSTNo,
        taxes,
        signOf,
      ),
    ).map((row) => ({ ...row, VouID: 0 }));
  // The key joins two yes-or-no answers, which gives at most four rows. The labels can be read
  // from the merged row because all lines behind it agree on both answers.
  if (status === sections.nil)
    return total(
      lines.filter((line) => line.section === status),
      (line) => `${line.State !== homeOf(request)} ${!!line.GSTNo}`,
      ['TaxableAmount'],
      signOf,
    ).map((row) => ({
      Section: row.State !== homeOf(request) ? 'Inter-State Supplies' : 'Intra-State Supplies',
      Description: row.GSTNo ? 'To registered persons' : 'To unregistered persons',
      Amount: row.TaxableAmount,
    }));
  // Compared without regard to case, so the status may be written differently from the section.
  // One that matches no section leaves no lines.
  const own = lines.filter((line) => line.section.toLowerCase() === status.toLowerCase());
  // Small sales are told per place and rate instead of per bill, with returns subtracted: sales of
  // 500 and a return of 100 at the same place and rate give 400.
  if (status.toLowerCase() === sections.small.toLowerCase())
    return total(own, (line) => `${line.PlaceOfSupply} ${line.GSTRate}`, taxes, signOf).map((row) => ({
      EcommerceType: 'OE',
      PlaceOfSupply: row.PlaceOfSupply,
      Rate: row.GSTRate,
      Description: row.section,
      ...Object.fromEntries(taxes.map((field) => [field, row[field]])),
    }));
  return plain(byRate(own));
};

/**
 * This is the state by name, to be compared with State of a line. The home that faultyLines adds
 * is the two leading digits of a GST number instead; the two can't be exchanged.
 */
const homeOf = ({ context: { store, place } }: Request): string => store.get('Location', place.LocationID)?.State ?? '';

/** What keeps a return from being accepted, each with the number of vouchers that it touches. */
const checks: [text: string, fits: (line: Data) => boolean][] = [
  ['Party is registered, but its GST number is missing', (line) => line.RegistrationType === 'Regular' && !line.GSTNo],
  ['GST number is not valid', (line) => line.GSTNo && !/^\d{2}[A-Z]{5}\d{4}[A-Z][\dA-Z]Z[\dA-Z]$/.test(line.GSTNo)],
  [
    'GST number belongs to another state',
    (line) => line.GSTNo && line.IGST > 0 === (line.GSTNo.slice(0, 2) === line.home),
  ],
  ['HSN code is missing', (line) => !line.HSNCode],
  ['State of the party is missing', (line) => !line.State],
  ['Tax does not follow from amount and rate', (line) => differs(line)],
];
/**
 * The rate includes cess, and up to 0.05 is let pass: 1,000 at 18 without cess should bear 180, so
 * 180.04 is accepted and 180.10 is not. The checks above call this inside an arrow function
 * because the constant doesn't exist yet while their array is built.
 */
const differs = (line: Data): boolean =>
  Math.abs((line.TaxableAmount * (line.GSTRate + line.CessRate)) / 100 - line.TaxAmount) > 0.05;

/**
 * Looks at sales and purchases together, whatever register was asked for. A line can fail several
 * checks and is then listed under each; a check that nothing fails stays in the result with an
 * empty list.
 */
function faultyLines(request: Request): [text: string, lines: Data[]][] {
  const { store, place } = request.context;
  const home = String(store.get('Company', place.CompanyID)?.GSTNo ?? '').slice(0, 2);
  const lines = [...returnLines(request, false), ...returnLines(request, true)].map((line) => ({ ...line, home }));
  return checks.map(([text, fits]) => [text, lines.filter(fits)]);
}
/**
 * Counts vouchers, not lines: three faulty lines of one bill count as 1. Checks that found nothing
 * are dropped here.
 */
const mismatches: Report = (request) =>
  faultyLines(request)
    .map(([Description, lines]) => ({ Description, VoucherCount: new Set(lines.map((line) => line.VouID)).size }))
    .filter(({ VoucherCount }) => VoucherCount);

/**
 * The flag purchases chooses the side whose lines are tested by fits. With detail set, the row
 * only repeats a share of lines that other rows hold already.
 */
type Part = [section: string, description: string, purchases: boolean, fits: (line: Data) => boolean, detail?: true];
const outward = '3.1 Outward Supplies';
const form3B: Part[] = [
  [outward, '(a) Outward taxable supplies', false, (line) => line.GSTRate > 0 && line.section !== sections.exports],
  [outward, '(b) Outward taxable supplies (zero rated)', false, (line) => line.section === sections.exports],
  [outward, '(c) Other outward supplies (nil rated, exempted)', false, (line) => line.section === sections.nil],
  [
    '3.2 Inter-State Supplies',
    'Supplies made to unregistered persons',
    false,
    (line) => line.IGST > 0 && !line.GSTNo,
    true,
  ],
  ['4 Eligible ITC', '(A) (5) All other ITC', true, (line) => line.GSTRate > 0],
  [
    '5 Inward Supplies',
    'From a supplier under composition scheme, exempt and nil rated',
    true,
    (line) => !line.GSTRate,
  ],
];

/** What the details show when no row of a return led to them. */
export const everyVoucher = 'All Vouchers';

/** The vouchers behind a row of a return. */
const details: Report = (request) => {
  const { DTO, name } = request;
  const asked = String(DTO.ReportType);
  const part = form3B.find(([, description]) => description === asked);
  // Uses the same side and filter as summary3B, so the vouchers listed are those behind the
  // figure.
  if (name === 'GSTForm3B' && part) return vouchersBehind(returnLines(request, part[2]).filter(part[3]));
  // The text of a check is what mismatches shows as Description, so it leads back to the lines
  // that failed it. This comes before the sections, as a fault may concern either side.
  const fault = faultyLines(request).find(([text]) => text === asked);
  if (fault) return vouchersBehind(fault[1]);
  const lines = returnLines(request, DTO.RegisterType === 'GSTR-2');
  // Goods are listed line by line here; totals per voucher would mix in other codes of the same
  // bill.
  if (DTO.ScreenTitle === 'HSN Details')
    return withNumbers(plain(lines.filter((line) => line.HSNCode === asked).map(signed)));
  const all = asked === everyVoucher;
  // One value serves for two kinds of rows: a section from the GST summary or the GST number of a
  // party from the B2B summary.
  return vouchersBehind(lines.filter((line) => all || line.section === asked || line.GSTNo === asked));
};

/**
 * VoucherAmount is left as it is, so whoever shows it has to apply the sign himself.
 */
const signed = (line: Data): Data => ({
  ...line,
  ...Object.fromEntries([...taxes, 'Amount'].map((field) => [field, number(line[field]) * signOf(line)])),
});
/**
 * The lines are signed before they are totalled, so total gets no sign function; passing one would
 * turn returns positive again. Amount is replaced by the value of the whole bill, even if only
 * some of its lines were asked for.
 */
const vouchersBehind = (lines: readonly Data[]): Data[] =>
  withNumbers(plain(total(lines.map(signed), (line) => line.VouID, taxes))).map((row) => ({
    ...row,
    Amount: row.VoucherAmount * signOf(row),
  }));

/**
 * One screen asks for three things. RegisterType is looked at first and leads to the tax check,
 * ReportType leads to the vouchers of a row, and with neither the form itself is made.
 */
const summary3B: Report = (request) => {
  if (request.DTO.RegisterType) return calculations(request);
  if (request.DTO.ReportType) return details(request);
  const [sales, purchases] = [returnLines(request, false), returnLines(request, true)];
  return form3B.map(([Section, Description, bought, fits, detail]) => {
    const own = (bought ? purchases : sales).filter(fits);
    const [TaxableAmount, IGST, CGST, SGST, Cess] = taxes.map((field) => add(own, field, signOf));
    // The last line tells what is left to pay: taxes on sales less those on purchases.
    const sign = bought ? -1 : 1;
    // IGST of 1,800 on sales and 500 on purchases become 1,800 and -500, which add up to 1,300.
    const counted = {
      TaxableAmountOrg: TaxableAmount * sign,
      IntegratedTaxOrg: IGST * sign,
      CentralTaxOrg: CGST * sign,
      StateTaxOrg: SGST * sign,
      CessOrg: Cess * sign,
    };
    // Rows marked as detail go without these fields. Their lines already count in one of the rows
    // of 3.1, and would otherwise be added twice.
    return { Section, Description, TaxableAmount, IGST, CGST, SGST, Cess, ...(!detail && counted) };
  });
};

/** Lines whose taxes are not what amount and rate give. */
const calculations: Report = (request) =>
  withNumbers(
    plain(
      linesOf(request, vouchersOf(request, ['Sale', 'Sale Return', 'Purchase', 'Purchase Return'])).filter(differs),
    ).map((line) => {
      const due = round((line.TaxableAmount * line.GSTRate) / 100);
      // A line that bears IGST owes all of the tax there; any other owes half each as CGST and
      // SGST. For 1,000 at 18 that is 180 or twice 90.
      const [IGSTDue, half] = line.IGST ? [due, 0] : [0, round(due / 2)];
      // Differences are what was charged less what is due, so a CGST of 80 where 90 is due shows
      // -10.
      return {
        ...line,
        SGSTDue: half,
        SGSTDifference: round(line.SGST - half),
        CGSTDue: half,
        IGSTDue,
        CGSTDifference: round(line.CGST - half),
        IGSTDifference: round(line.IGST - IGSTDue),
        Remarks: 'Tax does not follow from amount and rate',
      };
    }),
  );

/**
 * The request picks its report by the name of the screen. GSTForm3B also reaches details and
 * calculations, through summary3B.
 */
export const gstReports: Partial<Record<Screen, Report>> = {
  GSTReports: returns,
  GSTDetails: details,
  GSTForm3B: summary3B,
};
