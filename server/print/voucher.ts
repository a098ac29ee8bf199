import { isRemaking } from '../../src/app/core/constants/voucher-kinds.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { amountText } from '../../src/app/kit/numbers.ts';
import type { Context } from '../context.ts';
import { addressLines } from '../masters/addresses.ts';
import type { StoredVoucher } from '../vouchers/access.ts';
import { advanceOf } from '../vouchers/advance.ts';
import { factsOf, type VoucherFacts } from './facts.ts';
import { drawItems, drawRemade, drawTaxes } from './goods.ts';
import { drawMoney, drawSum } from './money.ts';
import { Paper } from './paper.ts';
import { dayText, headerBlocks } from './voucher-header.ts';

/** What a company wants to have written below its papers at a location. */
const remarks = ['Remarks', 'Remarks1', 'Remarks2', 'Remarks3', 'Remarks4', 'Remarks5'];

const usualDeclaration = 'We declare that this invoice shows the actual price of the goods described.';

/** Whom each copy of a GST invoice is for has to stand on it. */
const invoiceCopies: Record<string, string> = {
  Original: 'Original for recipient',
  Duplicate: 'Duplicate for transporter',
  Triplicate: 'Triplicate for supplier',
};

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
    drawContents(paper, facts);
    drawFoot(paper, facts);
  }
  return paper.bytes();
}

/** Begins the first page of a copy. Business and title stand on each page of it, number and date on all but the first. */
function beginCopy(paper: Paper, { voucher, company, title, isInvoice }: VoucherFacts, copy: string): void {
  let page = 0;
  paper.heading = () => {
    page++;
    paper.text((isInvoice && invoiceCopies[copy]) || copy, { right: true, size: 8 });
    paper.text(company.PrintName ?? '', { bold: true, size: 16, center: true });
    if (company.Subcaption) paper.text(company.Subcaption, { center: true });
    for (const line of letterhead(company)) paper.text(line, { center: true });
    paper.text(title, { bold: true, size: 12, center: true });
    if (page > 1) paper.text(`No. ${voucher.FullNo} of ${dayText(voucher.VouDate)}, page ${page}`, { center: true });
    paper.rule();
  };
  paper.page();
}

/** Where a company is found at a location, and the numbers that its papers have to bear. */
function letterhead(company: Data): string[] {
  const { Phone1, Phone2, MobileNo, EMail, Website, GSTNo, FSSAINo } = company;
  const phones = [...new Set([Phone1, Phone2, MobileNo].filter(Boolean))].join(', ');
  return [
    addressLines(company),
    [phones && `Phone ${phones}`, EMail, Website],
    [GSTNo && `GSTIN ${GSTNo}`, FSSAINo && `FSSAI ${FSSAINo}`],
  ]
    .map((parts) => parts.filter(Boolean).join(' · '))
    .filter(Boolean);
}

/** Goods with their taxes, or money with what it paid, and what all of it comes to. */
function drawContents(paper: Paper, facts: VoucherFacts): void {
  const { voucher, rows, amount, isMoney, underGST } = facts;
  const { internal } = voucher.kind;
  if (isRemaking(voucher.kind)) drawRemade(paper, facts);
  else if (rows.length) drawItems(paper, facts);
  if (rows.length && !internal && underGST) drawTaxes(paper, rows);
  if (isMoney) drawMoney(paper, facts);
  if (!internal) drawSum(paper, facts);
  const advance = advanceOf(voucher.records);
  if (advance) paper.text(`Advance ${amountText(advance)}, left to pay ${amountText(amount - advance)}`);
}

/** What somebody wrote on the voucher, what always stands on such papers, and room to sign. */
function drawFoot(paper: Paper, { voucher, format, company, series, isInvoice, underGST }: VoucherFacts): void {
  const { OfferMessage, FooterMessage = '' } = series;
  const { Remarks } = voucher.records.TDTO ?? {};
  if (Remarks) paper.text(Remarks);
  if (OfferMessage) paper.text(OfferMessage, { bold: true });
  if (isInvoice && underGST) paper.text('Tax is payable on reverse charge: No', { size: 8 });
  if (format.Declaration || isInvoice) paper.text(format.Declaration || usualDeclaration, { size: 8 });
  for (const field of remarks) if (company[field]) paper.text(company[field], { size: 8 });
  paper.room(70 + 12 * FooterMessage.split('\n').length);
  paper.file.y += 12;
  paper.text(`For ${company.PrintName}`, { right: true, bold: true });
  paper.file.y += 28;
  paper.text('Authorised signatory', { right: true, size: 8 });
  if (FooterMessage) paper.text(FooterMessage, { center: true, size: 8 });
}
