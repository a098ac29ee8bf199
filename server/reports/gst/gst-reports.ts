/*
 * Turns the tax lines of a period into what the GST screens show: the sections of the sales and
 * purchase returns, form 3B, lists of faults, and the vouchers behind a row of these. Lines come
 * from `gstLines`, get their section where a return is asked for, and are then grouped by what the
 * request's DTO names. Amounts take their sign before they are added, so returns lessen the trade
 * they take back. `withValues` has to run before anything reads `InvoiceValue`. The texts of the
 * rows are also keys: `details` finds its vouchers by comparing them with `ReportType`.
 */
import type { Trade } from '../../../src/app/core/gst-taxes.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { number } from '../../basics/values.ts';
import { defaultLedgers } from '../../masters/business/settings.ts';
import { fitsStatType, isCustomer, isSupplier } from '../../masters/parties/gst-party.ts';
import { kindOfSeries } from '../../vouchers/record/series.ts';
import { postingsOf } from '../accounts/ledger-entries.ts';
import { companies, type Entries, inPeriod, since, until } from '../shared/entry.ts';
import { add, only, type Report, type Request, round, total, withNumbers } from '../shared/request.ts';
import { plain, vouchersOf } from '../shared/voucher-registers.ts';
import { choiceOfNumber, filed } from './filing-number.ts';
import { differs, dueOf, faultyLines } from './gst-checks.ts';
import { form3B, partOf3B } from './gst-form-3b.ts';
import { goodsOf, nameOfCode } from './gst-goods.ts';
import { type GstLine, gstLines, sells, signOf } from './gst-lines.ts';
import { sectionOf, sections, signed, taxFields, withValues } from './gst-sections.ts';

/** What the details show when no row of a return led to them. */
const everyVoucher = 'All Vouchers';

/** What the return of purchases holds. Credit of other kinds stands in form 3B alone. */
const bought: readonly Trade[] = ['Purchase', 'Purchase Return', 'Reverse Charge'];

/** The lines of a return with their sections. */
function returnLines(request: Request, purchases: boolean): GstLine[] {
  const lines = gstLines(request, true).filter((line) => (purchases ? bought.includes(line.trade) : sells(line)));
  // Written onto the lines themselves; the copies that `withValues` and `signed` make later carry
  // it along.
  for (const line of lines) line.section = sectionOf(line);
  return lines;
}

/**
 * Only the tax fields are rounded here. Sums are rounded after adding, so fractions of single
 * lines do not pile up, and callers round `InvoiceValue` themselves.
 */
const rounded = (row: Data): Data => ({
  ...row,
  ...Object.fromEntries(taxFields.map((field) => [field, round(row[field])])),
});
/**
 * The constant key puts all lines into one group, and `only` drops what belongs to a single
 * voucher. A sale of 1,000 and a return of 200 give a `TaxableAmount` of 800.
 */
const taxesOf = (lines: readonly GstLine[]): Data =>
  only(taxFields.join(' '))(rounded(total(lines.map(signed), () => '', taxFields)[0] ?? {}));

/**
 * A kind that is not listed, such as Overseas, leaves the invoice type empty. An SEZ line without
 * tax is named before this table is asked.
 */
const supplyTypes: Record<string, string> = { SEZ: 'SEZ', Regular: 'Regular', Composition: 'Regular' };

/**
 * Documents of a section, one row for each rate; what came back is below zero. In the sum of their values each document counts once.
 */
const byRate = (lines: readonly GstLine[]): Data[] =>
  lines.map((line, index) => ({
    ...rounded(signed(line)),
    Rate: line.GSTRate,
    InvoiceValue: line.VoucherAmount * signOf(line),
    Amount: line.VoucherAmount * signOf(line),
    CountedValue: lines[index - 1]?.VouID === line.VouID ? 0 : line.VoucherAmount * signOf(line),
    // A note names the invoice that it lessens.
    ...(line.invoice && { InvoiceNo: line.invoice.DocNo, InvoiceDate: line.invoice.VouDate }),
    ReverseCharge: line.trade === 'Reverse Charge' ? 'Y' : 'N',
    InvoiceType:
      line.PartyKind === 'SEZ' && !line.TaxAmount ? 'SEZ Without Payment' : (supplyTypes[line.PartyKind] ?? ''),
    EcommerceGSTNo: '',
    NoteType: signOf(line) < 0 ? 'C' : 'D',
    PreGST: 'N',
    Reason: line.Remarks,
    SupplyType: line.StateCode !== line.home ? 'Inter State' : 'Intra State',
    ExportType: line.TaxAmount ? 'With Payment' : 'Without Payment',
    PortCode: line.BMDDTO.PortCode ?? '',
    ShippingBillNo: line.BMDDTO.ShippingBillNo ?? '',
    ShippingBillDate: line.BMDDTO.ShippingBillDate ?? '',
  }));

/**
 * The status picks the shape of the rows: the fixed summaries are tried first, and whatever is
 * left is taken as the name of a section. Mismatches branch off before that, because they look at
 * sales and purchases together.
 */
const returns: Report = (request) => {
  const { DTO } = request;
  const [type, status] = [String(DTO.RegisterType), String(DTO.Status_Sort)];
  if (type === 'Mismatch / Exceptions') return mismatches(request);
  const lines = returnLines(request, type === 'GSTR-2');
  // A voucher has a line for each rate, hence the set of ids and the divided values. Take an
  // invoice of 1,116 with lines of 500 + 25 and 500 + 90: they carry 525 and 591, the last one
  // taking the rounding, so the sum is 1,116 and not twice that.
  if (status === 'GST Summary')
    return [...Map.groupBy(withValues(lines), (line) => line.section as string)].map(([Description, own]) => ({
      Description,
      VoucherCount: new Set(own.map((line) => line.VouID)).size,
      InvoiceValue: round(add(own, 'InvoiceValue', (line) => signOf(line as GstLine))),
      ...taxesOf(own),
    }));
  if (status === 'HSN Code Summary') return goodsOf(request, lines);
  // Notes have a section of their own, so these sums are of invoices before anything came back.
  // Accounts that share a GST number make one row, under the name of the first.
  if (status === 'B2B Invoices Summary')
    return [
      ...Map.groupBy(
        lines.filter((line) => line.section === sections.registered),
        (line) => line.GSTNo,
      ),
    ].map(([GSTNo, own]) => ({ GSTNo, AccountName: own[0].AccountName, AccountID: own[0].AccountID, ...taxesOf(own) }));
  // Two yes-or-no answers make the key, so there are at most four rows. It is a string because a
  // map would tell equal arrays or objects apart. A consumer in another state gives "true false":
  // inter-state, unregistered.
  if (status === sections.nil)
    return [
      ...Map.groupBy(
        lines.filter((line) => line.section === status),
        (line) => `${line.StateCode !== line.home} ${line.PartyKind !== 'Unregistered'}`,
      ).values(),
    ].map((own) => ({
      Section: own[0].StateCode !== own[0].home ? 'Inter-State Supplies' : 'Intra-State Supplies',
      Description: own[0].PartyKind === 'Unregistered' ? 'To unregistered persons' : 'To registered persons',
      Amount: taxesOf(own).TaxableAmount,
    }));
  const own = lines.filter((line) => String(line.section).toLowerCase() === status.toLowerCase());
  // Filtering keeps the order of `gstLines`, where the lines of a voucher follow each other.
  // `byRate` needs that, as it looks at the line before to count a value once.
  if (status.toLowerCase() !== sections.small.toLowerCase()) return byRate(own);
  // Small sales are told as sums for each place and rate, without documents. What consumers
  // brought back is in the same section: 5,000 sold and 400 returned at one rate in one place give
  // 4,600, and a row falls below zero where more came back than was sold.
  return [...Map.groupBy(own, (line) => `${line.PlaceOfSupply} ${line.GSTRate}`).values()].map((same) => ({
    EcommerceType: 'OE',
    PlaceOfSupply: same[0].PlaceOfSupply,
    Rate: same[0].GSTRate,
    Description: same[0].section,
    ...taxesOf(same),
  }));
};

/**
 * Counts vouchers, not lines, and leaves out faults that no voucher has.
 */
const mismatches: Report = (request) =>
  faultyLines(request, gstLines(request, true))
    .map(([Description, lines]) => ({ Description, VoucherCount: new Set(lines.map((line) => line.VouID)).size }))
    .filter(({ VoucherCount }) => VoucherCount);

/** The vouchers behind a row of a return. */
const details: Report = (request) => {
  const { DTO, name } = request;
  const asked = String(DTO.ReportType);
  // Form 3B draws on both sides of the trade, so its lines are not narrowed to one return. A text
  // that is no part of the form goes on to the faults below.
  if (name === 'GSTForm3B') {
    const lines = withValues(gstLines(request, true));
    const fits = partOf3B(request, asked);
    if (fits) return vouchersBehind(lines.filter(fits));
  }
  // Faults are sought on both sides too, whatever `RegisterType` says. The values are needed here
  // because `vouchersBehind` adds up `InvoiceValue`.
  const fault = faultyLines(request, withValues(gstLines(request, true))).find(([text]) => text === asked);
  if (fault) return vouchersBehind(fault[1]);
  const lines = withValues(returnLines(request, DTO.RegisterType === 'GSTR-2'));
  // Here the text asked for is a code of goods, which the comparison with sections and buyers
  // below would not find.
  if (DTO.ScreenTitle === 'HSN Details') return linesWithCode(request, lines, asked);
  const all = asked === everyVoucher;
  // The same limit as in the summary by buyer, so the vouchers add up to its row: notes under that
  // number stay out.
  const isBuyer = (line: GstLine) => line.section === sections.registered && line.GSTNo === asked;
  return vouchersBehind(lines.filter((line) => all || line.section === asked || isBuyer(line)));
};

/** The goods of each voucher that stand in one row of the list of codes. */
const linesWithCode = (request: Request, lines: readonly GstLine[], code: string): Data[] =>
  withNumbers(
    [...Map.groupBy(lines, ({ VouID }) => VouID).values()].flatMap((own) =>
      goodsOf(request, own, ({ ProductID }) => ProductID)
        .filter((goods) => nameOfCode(goods) === code)
        .map((goods) => ({
          ...only('VouID VouDate AccountName VoucherType DocNo')(own[0]),
          ...goods,
          ProductName: goods.Description,
          TaxAmount: round(goods.IGST + goods.CGST + goods.SGST + goods.Cess),
          Amount: goods.NetAmount,
        })),
    ),
  );

/** The vouchers of some lines, each with its part of the amount: the rest may stand in another row of the return. */
const vouchersBehind = (lines: readonly GstLine[]): Data[] =>
  withNumbers(
    total(
      lines.map((line) => ({ ...signed(line), InvoiceValue: line.InvoiceValue * signOf(line) })),
      (line) => line.VouID,
      [...taxFields, 'InvoiceValue'],
    ),
  ).map((row) => ({
    ...rounded(row),
    invoice: undefined,
    BMDDTO: undefined,
    day: undefined,
    Amount: round(row.InvoiceValue),
  }));

/**
 * The order decides: the stat-type report is one value of `RegisterType`, any other value asks for
 * the check of calculations, and `ReportType` counts only when no register is named.
 */
const summary3B: Report = (request) => {
  if (request.DTO.RegisterType === 'GST Stat-Type Mismatch Report') return withoutStatType(request);
  if (request.DTO.RegisterType) return calculations(request);
  if (request.DTO.ReportType) return details(request);
  return form3B(request);
};

/**
 * Money and journals on the ledgers of GST that do not say what they are: returns leave them out. So do the ledgers and the
 * returns differ where a journal of GST says what belongs to the other side.
 */
function withoutStatType(request: Request): Data[] {
  const { CGST, SGST, IGST } = defaultLedgers(request.context.store);
  const taxes = new Map([...request.accounts].filter(([id]) => [CGST, SGST, IGST].includes(id)));
  // One voucher can post to several of the tax ledgers; the set lets it be looked up once by its
  // id.
  const touching = new Set(postingsOf(request, taxes).map(({ VouID }) => VouID));
  const vouchers = vouchersOf(request, ['Receipt', 'Payment', 'Journal']).filter(
    ({ VouID, records }) => touching.has(VouID) && !number(records.TDTO?.GSTStatType),
  );
  const { store } = request.context;
  const journals = vouchersOf(request, ['GST Inward', 'GST Outward']);
  // What a stat type must fit is decided by the kind of the series under which the journal was
  // written.
  const misplaced = journals.filter(
    ({ VoucherTypeID, records }) =>
      !fitsStatType(kindOfSeries(store, VoucherTypeID), number(records.TDTO?.GSTStatType)),
  );
  // A journal can be misplaced and have the wrong party as well; it then stands in both lists.
  const ofOthers = journals.filter(
    ({ AccountID, GSTTrade }) =>
      (GSTTrade === 'Purchase Return' && isCustomer(store, AccountID)) ||
      (GSTTrade === 'Sale Return' && isSupplier(store, AccountID)),
  );
  // Copies each row, so that a journal in two lists keeps a remark for each. The voucher's own
  // remarks give way to the reason.
  const told = (rows: Data[], Remarks: string) => rows.map((row) => ({ ...row, Remarks }));
  return plain(
    withNumbers([
      ...told(vouchers, 'Posted to GST without a stat type'),
      ...told(misplaced, 'The stat type belongs to the other side of GST'),
      ...told(ofOthers, 'The party belongs to the other side of GST: choose its account again'),
    ]),
  );
}

/** Vouchers whose taxes are not what amount and rate give. */
const calculations: Report = (request) =>
  withNumbers(
    gstLines(request, true)
      .filter(differs)
      .map((line) => ({ ...rounded(line), ...dueOf(line) })),
  );

/**
 * Details are reached in two ways: by their own entry, which starts with every voucher, and
 * through `summary3B` when form 3B is asked with a `ReportType`. The `more` of form 3B spreads
 * that of `choiceOfNumber` again, since a plain `more` would replace the one spread just above it.
 */
export const gstReports = {
  GSTReports: {
    rows: filed(returns),
    options: inPeriod,
    ...choiceOfNumber,
    types: ['GSTR-1', 'GSTR-2', 'Mismatch / Exceptions'],
    since: 'month',
  },
  GSTDetails: {
    rows: filed(details),
    options: inPeriod,
    types: ['GSTR-1', 'GSTR-2'],
    DTO: { ReportType: everyVoucher },
    since: 'month',
  },
  // A return is about the whole company.
  GSTForm3B: {
    rows: filed(summary3B),
    options: [since, until, companies],
    ...choiceOfNumber,
    more: { ...choiceOfNumber.more, LayoutApproveVisible: true, CmdApproveText: 'Mismatches' },
    since: 'month',
  },
} satisfies Entries;
