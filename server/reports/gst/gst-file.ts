import { type Data, joinFirst } from '../../../src/app/kit/data.ts';
import { dashedDay } from '../../../src/app/kit/dates.ts';
import { Refusal } from '../../basics/context.ts';
import { later } from '../../basics/time.ts';
import { only } from '../../basics/values.ts';
import { among, rowsWhere } from '../shared/clauses.ts';
import { add, type Request, round } from '../shared/request.ts';
import { faultyLines, ownNumberProblem } from './gst-checks.ts';
import { filingNumber, refuseSeveral } from './filing-number.ts';
import { type CodedGoods, goodsByBuyers, goodsOf } from './gst-goods.ts';
import { type GstLine, gstLines, sells, signOf } from './gst-lines.ts';
import { sectionOf, sections } from './gst-sections.ts';
import { issuedDocuments } from './issued-documents.ts';

const groups = <Row>(rows: readonly Row[], key: (row: Row) => unknown): Row[][] => [...Map.groupBy(rows, key).values()];

/** Taxes under the names of the portal. Notes tell them without a sign; sums take it into account. */
function taxes(lines: readonly Data[], names: string, sign?: (line: Data) => number): Data {
  const fields = { txval: 'TaxableAmount', iamt: 'IGST', camt: 'CGST', samt: 'SGST', csamt: 'Cess' };
  return Object.fromEntries(
    Object.entries(fields)
      .filter(([name]) => names.split(' ').includes(name))
      .map(([name, field]) => [name, round(add(lines, field, sign))]),
  );
}
const everyTax = 'txval iamt camt samt csamt';
/** Across a border there is one tax. */
const oneTax = 'txval iamt csamt';

/** One entry for each rate of a document. */
const items = (lines: readonly GstLine[], names = everyTax): Data[] =>
  lines.map((line, index) => ({ num: index + 1, itm_det: { rt: line.GSTRate, ...taxes([line], names) } }));

const isUntaxed = (lines: readonly GstLine[]) => lines.every(({ TaxAmount }) => !TaxAmount);
const supply = (lines: readonly GstLine[]) =>
  lines[0].PartyKind !== 'SEZ' ? 'R' : isUntaxed(lines) ? 'SEWOP' : 'SEWP';

const invoice = ([first]: readonly GstLine[]): Data => ({
  inum: first.DocNo,
  idt: dashedDay(first.VouDate),
  val: first.VoucherAmount,
});
/** An export can be told before its shipping bill is known. */
const shipping = ([{ BMDDTO }]: readonly GstLine[]): Data => {
  const { PortCode, ShippingBillNo, ShippingBillDate } = BMDDTO;
  if (!ShippingBillNo || !ShippingBillDate) return {};
  return { sbpcode: PortCode?.toUpperCase(), sbnum: ShippingBillNo, sbdt: dashedDay(ShippingBillDate) };
};
const note = ([first]: readonly GstLine[]): Data => ({
  ntty: signOf(first) < 0 ? 'C' : 'D',
  nt_num: first.DocNo,
  nt_dt: dashedDay(first.VouDate),
  val: first.VoucherAmount,
});
const toRegistered = (lines: readonly GstLine[]): Data => ({
  pos: lines[0].StateCode,
  rchrg: 'N',
  inv_typ: supply(lines),
  itms: items(lines),
});

/** The entries of each section. Their lines belong to it, in the order of the vouchers. */
const builders: [name: string, section: string, build: (lines: GstLine[]) => Data[]][] = [
  [
    'b2b',
    sections.registered,
    (lines) =>
      groups(lines, (line) => line.GSTNo).map((own) => ({
        ctin: own[0].GSTNo,
        inv: groups(own, (line) => line.VouID).map((bill) => ({ ...invoice(bill), ...toRegistered(bill) })),
      })),
  ],
  [
    'b2cl',
    sections.large,
    (lines) =>
      groups(lines, (line) => line.StateCode).map((own) => ({
        pos: own[0].StateCode,
        inv: groups(own, (line) => line.VouID).map((bill) => ({ ...invoice(bill), itms: items(bill, oneTax) })),
      })),
  ],
  [
    'b2cs',
    sections.small,
    (lines) =>
      groups(lines, (line) => `${line.StateCode} ${line.GSTRate}`)
        .map((own): Data => {
          const crosses = own[0].StateCode !== own[0].home;
          return {
            sply_ty: crosses ? 'INTER' : 'INTRA',
            typ: 'OE',
            pos: own[0].StateCode,
            rt: own[0].GSTRate,
            ...taxes(own, crosses ? oneTax : 'txval camt samt csamt', (line) => signOf(line as GstLine)),
          };
        })
        // What was sold and came back in the same period is no entry.
        .filter(({ txval, iamt, camt, samt, csamt }) => txval || iamt || camt || samt || csamt),
  ],
  [
    'cdnr',
    sections.notes,
    (lines) =>
      groups(lines, (line) => line.GSTNo).map((own) => ({
        ctin: own[0].GSTNo,
        nt: groups(own, (line) => line.VouID).map((bill) => ({ ...note(bill), ...toRegistered(bill) })),
      })),
  ],
  [
    'cdnur',
    sections.otherNotes,
    (lines) =>
      groups(lines, (line) => line.VouID).map((bill) => {
        const isExport = bill[0].PartyKind === 'Overseas';
        const typ = isExport ? (isUntaxed(bill) ? 'EXPWOP' : 'EXPWP') : 'B2CL';
        return { typ, ...note(bill), ...(!isExport && { pos: bill[0].StateCode }), itms: items(bill, oneTax) };
      }),
  ],
  [
    'exp',
    sections.exports,
    (lines) => {
      const bills = groups(lines, (line) => line.VouID);
      return groups(bills, (bill) => (isUntaxed(bill) ? 'WOPAY' : 'WPAY')).map((own) => ({
        exp_typ: isUntaxed(own[0]) ? 'WOPAY' : 'WPAY',
        inv: own.map((bill) => ({
          ...invoice(bill),
          ...shipping(bill),
          itms: bill.map((line) => ({ rt: line.GSTRate, ...taxes([line], oneTax) })),
        })),
      }));
    },
  ],
];

/** Goods without tax, by whether they crossed a border and whether their buyer is registered. */
function untaxed(lines: readonly GstLine[]): Data[] {
  const kind = ({ StateCode, home, PartyKind }: GstLine) =>
    `${StateCode === home ? 'INTRA' : 'INTR'}${PartyKind === 'Unregistered' ? 'B2C' : 'B2B'}`;
  return groups(lines, kind).map((own) => ({
    sply_ty: kind(own[0]),
    nil_amt: round(add(own, 'TaxableAmount', (line) => signOf(line as GstLine))),
    expt_amt: 0,
    ngsup_amt: 0,
  }));
}

const coded = (goods: readonly CodedGoods[]): Data[] =>
  goods.map((own, index) => ({
    num: index + 1,
    hsn_sc: own.HSNCode,
    uqc: own.UnitName,
    qty: round(own.Qty),
    rt: own.GSTRate,
    ...taxes([own], everyTax),
  }));

/** The last month of a period that is one whole month, or one whole quarter where the business files by quarters. */
function periodOf({ context: { store, place }, from, to }: Request): string {
  const months =
    (Number(to.slice(0, 4)) - Number(from.slice(0, 4))) * 12 + Number(to.slice(5, 7)) - Number(from.slice(5, 7)) + 1;
  const isWhole = from.endsWith('-01') && later(to, 1).endsWith('-01');
  const byQuarter =
    !!store.get('Setting', 1)?.Company?.GST_QRMP_Applicable ||
    !!store.get('Company', place.CompanyID)?.GST_QRMP_Applicable;
  const isQuarter = byQuarter && months === 3 && Number(from.slice(5, 7)) % 3 === 1;
  if (!isWhole || !(months === 1 || isQuarter))
    throw new Refusal(`The return is for one whole month${byQuarter ? ' or quarter' : ''}. Please choose it above.`);
  return to.slice(5, 7) + to.slice(0, 4);
}

/** The vouchers that were entered too late for the file of their own month: the portal takes it until the 13th of the next one. */
const enteredLate = ({ context }: Request, lines: readonly GstLine[]): Set<unknown> =>
  new Set(
    rowsWhere(
      context,
      ['SELECT VouID FROM actions JOIN vouchers USING (VouID)'],
      [
        among(
          'VouID',
          lines.map(({ VouID }) => VouID),
        ),
        ["Action = 'Saved' AND At >= date(VouDate, 'start of month', '+1 month', '+13 days')"],
      ],
    ).map(({ VouID }) => VouID),
  );

/**
 * The sales return as the tax portal reads it, with the name of its file. It holds everything of its period, whatever the
 * screen leaves out. Whatever the portal would refuse is named, and no file is made. Who files `byQuarter` sends the bills of registered
 * buyers month by month: the file of a month holds these alone, and that of the quarter those that were not sent yet, beside all the rest.
 */
export function salesReturn(asked: Request, byQuarter: boolean): { name: string; content: Data } {
  refuseSeveral(asked);
  const request: Request = { ...asked, DTO: only('SummaryOn', asked.DTO) };
  const fp = periodOf(request);
  const gstin = ownNumber(request);
  const lines = gstLines(request, false).filter(sells);
  const faults = faultyLines(request, lines).filter(([, own]) => own.length);
  if (faults.length) throw new Refusal(faults.map(described).join('\n'));
  for (const line of lines) line.section = sectionOf(line);

  // As the authority's own tool begins its files.
  const content: Data = { gstin, fp, version: 'GST3.0.4', hash: 'hash' };
  const put = (name: string, entries: Data[], whole: unknown = entries) => {
    if (entries.length) content[name] = whole;
  };
  const lastMonth = `${request.to.slice(0, 7)}-01`;
  const isPart = byQuarter && request.from === lastMonth;
  const earlier = byQuarter ? lines.filter(({ day }) => day < lastMonth) : [];
  const late = enteredLate(request, earlier);
  const sent = new Set(earlier.filter(({ VouID }) => !late.has(VouID)));
  for (const [name, section, build] of builders) {
    const isMonthly = name === 'b2b' || name === 'cdnr';
    const own = lines.filter((line) => line.section === section && !(isMonthly && sent.has(line)));
    if (isMonthly || !isPart) put(name, build(own));
  }
  if (!isPart) {
    const inv = untaxed(lines.filter((line) => line.section === sections.nil));
    put('nil', inv, { inv });
    // Since May 2025 registered and other buyers stand apart.
    if (request.from < '2025-05-01') {
      const data = coded(goodsOf(request, lines));
      put('hsn', data, { data });
    } else {
      const [hsn_b2b, hsn_b2c] = goodsByBuyers(request, lines).map(coded);
      put('hsn', [...hsn_b2b, ...hsn_b2c], { hsn_b2b, hsn_b2c });
    }
    const doc_det = issuedDocuments(request);
    put('doc_issue', doc_det, { doc_det });
  }
  return { name: `GSTR1_${gstin}_${fp}.json`, content };
}

function ownNumber(request: Request): string {
  const problem = ownNumberProblem(request);
  if (problem) throw new Refusal(`GST number of the company: ${problem}`);
  return filingNumber(request);
}

/** What is wrong, with the vouchers that it concerns; of many the first ones. */
function described([text, lines]: [text: string, lines: GstLine[]]): string {
  const vouchers = [...new Set(lines.map(({ VoucherType, DocNo }) => `${VoucherType} ${DocNo}`))];
  return `${text}: ${joinFirst(vouchers, 5)}`;
}
