import { isRemaking, type VoucherKind } from '../../src/app/core/constants/voucher-kinds.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { dayText } from '../../src/app/kit/dates.ts';
import type { Context } from '../basics/context.ts';
import type { StoredVoucher } from '../vouchers/record/voucher.ts';
import { factsOf, type VoucherFacts } from './facts.ts';
import { drawItems, drawRemade, drawServices, drawTaxes } from './goods.ts';
import { drawMoney, drawSum, owesTax } from './money.ts';
import { Paper } from './paper.ts';
import { advanceText } from './payments.ts';
import { headerBlocks } from './voucher-header.ts';

/** What a company wants to have written below its papers at a location. */
const remarks = ['Remarks', 'Remarks1', 'Remarks2', 'Remarks3', 'Remarks4', 'Remarks5'];

const usualDeclaration = ({ rows }: VoucherKind): string =>
  `We declare that this invoice shows the actual price of the ${rows === 'taxes' ? 'services' : 'goods'} described.`;

/** What the law wants to read on an invoice that bears no tax because of an undertaking. */
const lutNote =
  'Supply meant for export / supply to SEZ unit or SEZ developer for authorised operations under bond or letter of ' +
  'undertaking without payment of integrated tax';

/** Whom the first copies are for, which has to stand on those of a GST invoice and of a delivery note. */
const receivers = {
  goods: ['recipient', 'transporter', 'supplier'],
  service: ['recipient', 'supplier'],
  delivery: ['consignee', 'transporter', 'consigner'],
};

/** What a copy is called. */
function nameOf(copy: string, { voucher: { kind }, isInvoice }: VoucherFacts): string {
  const paper = isInvoice ? (kind.rows === 'taxes' ? 'service' : 'goods') : kind.name === 'Sale Challan' && 'delivery';
  const receiver = paper && receivers[paper][['Original', 'Duplicate', 'Triplicate'].indexOf(copy)];
  return receiver ? `${copy} for ${receiver}` : copy;
}

/**
 * Draws a voucher as the customer gets it, once for each copy. The print format of its series has titles and a declaration
 * of its own.
 */
export async function printVoucher(
  context: Context,
  voucher: StoredVoucher,
  copies: readonly string[],
  format: Data = {},
): Promise<Buffer> {
  const facts = factsOf(context, voucher, format);
  const paper = new Paper(`${facts.series.VoucherName} ${voucher.FullNo}`);
  for (const copy of copies) {
    beginCopy(paper, facts, copy);
    paper.columns(headerBlocks(facts));
    paper.parts(...contentsOf(facts), (sheet) => drawFoot(sheet, facts));
  }
  return paper.bytes();
}

/** Begins the first page of a copy. Business and title stand on each page of it, number and date on all but the first. */
function beginCopy(paper: Paper, facts: VoucherFacts, copy: string): void {
  const { voucher, business, title } = facts;
  let page = 0;
  paper.heading = () => {
    page++;
    paper.text(nameOf(copy, facts), { right: true, size: 8 });
    paper.text(business.name, { bold: true, size: 16, center: true });
    for (const line of business.lines) paper.text(line, { center: true });
    paper.text(title, { bold: true, size: 12, center: true });
    if (page > 1) paper.text(`No. ${voucher.FullNo} of ${dayText(voucher.VouDate)}, page ${page}`, { center: true });
    paper.rule();
  };
  paper.page();
}

/** Goods with their taxes, or money with what it paid, and what all of it comes to. */
function contentsOf(facts: VoucherFacts): ((paper: Paper) => void)[] {
  const { voucher, rows, isMoney, isPriced, underGST } = facts;
  const advance = advanceText(facts);
  const goods = isRemaking(voucher.kind)
    ? drawRemade
    : voucher.kind.rows === 'taxes'
      ? drawServices
      : rows.length && drawItems;
  const parts = [
    goods,
    rows.length && isPriced && underGST && drawTaxes,
    isMoney && drawMoney,
    isPriced && drawSum,
    advance && ((paper: Paper) => paper.text(advance)),
  ];
  return parts.flatMap((draw) => (draw ? [(paper: Paper) => draw(paper, facts)] : []));
}

/** What somebody wrote on the voucher and what always stands on such papers, with room to sign beside it. */
function drawFoot(paper: Paper, facts: VoucherFacts): void {
  const { business, series } = facts;
  paper.beside(
    170,
    60,
    (width) => textsBelow(facts).forEach(({ text, ...style }) => paper.text(text, { ...style, width })),
    (x, width) => {
      paper.text(`For ${business.name}`, { right: true, bold: true, x, width });
      paper.file.y += 28;
      paper.text('Authorised signatory', { right: true, size: 8, x, width });
    },
  );
  if (series.FooterMessage) paper.text(series.FooterMessage, { center: true, size: 8 });
}

function textsBelow(facts: VoucherFacts): { text: string; bold?: boolean; size?: number }[] {
  const { voucher, format, company, series, isInvoice, isTakenBack, underGST, isUnderLut } = facts;
  const isOwed = owesTax(facts);
  const { trade, behaviour, internal } = voucher.kind;
  const isOffered = trade === 'sells' && behaviour === 1 && !internal && !isTakenBack;
  const small = [
    isInvoice && isUnderLut && lutNote,
    ((isInvoice && underGST) || isOwed) && `Tax is payable on reverse charge: ${isOwed ? 'Yes' : 'No'}`,
    format.Declaration || (isInvoice && usualDeclaration(voucher.kind)),
    // They tell customers how to pay, which nobody wants to read on a receipt or a vendor's bill.
    ...(isOffered ? remarks.map((field) => company[field]) : []),
  ];
  const texts: { text?: string; bold?: boolean; size?: number }[] = [
    { text: voucher.records.TDTO?.Remarks },
    { text: series.OfferMessage, bold: true },
    ...small.map((text) => ({ text, size: 8 })),
  ];
  return texts.flatMap(({ text, ...style }) => (text ? { text, ...style } : []));
}
