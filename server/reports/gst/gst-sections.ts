import type { Data } from '../../../src/app/kit/data.ts';
import { add } from '../shared/request.ts';
import { type GstLine, isLarge, isNote, isZeroRated, sells, signOf } from './gst-lines.ts';

/** The sections of the returns, as the status list of the screen names them. */
export const sections = {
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

/**
 * Where a line is told. What consumers bring back lessens what they bought, unless they bought so much that the invoice
 * was named by itself.
 */
export function sectionOf(line: GstLine): string {
  const { PartyKind, GSTRate, StateCode, home, invoice, isOfLarge } = line;
  const note = isNote(line);
  const isConsumer = PartyKind === 'Unregistered';
  const isAbroad = PartyKind === 'Overseas';
  // What was bought under reverse charge stands with other bills. Suppliers abroad have no GST number either.
  if (!sells(line))
    return note ? sections.boughtNotes : isConsumer || isAbroad ? sections.boughtOther : sections.bought;
  if (isAbroad) return note ? sections.otherNotes : sections.exports;
  if (!GSTRate && !isZeroRated(line)) return sections.nil;
  if (!isConsumer) return note ? sections.notes : sections.registered;
  // Journals that change an invoice name it by its number.
  if (StateCode !== home && (isOfLarge ?? isLarge(invoice))) return note ? sections.otherNotes : sections.large;
  return sections.small;
}

/** Whether a note stands by itself in the sales return, with its number. */
export const isToldAlone = (line: GstLine): boolean => [sections.notes, sections.otherNotes].includes(sectionOf(line));

/**
 * Lines with their part of what their document is worth. Its goods may stand in two sections: each counts its own, and the
 * highest rate takes along what rounding and untaxed charges add. So every document counts once.
 */
export const withValues = (lines: readonly GstLine[]): GstLine[] =>
  [...Map.groupBy(lines, (line) => line.document).values()].flatMap((document) => {
    const last = document.at(-1)!;
    const others = document
      .slice(0, -1)
      .map((line) => ({ ...line, InvoiceValue: line.TaxableAmount + line.TaxAmount }));
    return [...others, { ...last, InvoiceValue: last.VoucherAmount - add(others, 'InvoiceValue') }];
  });

export const taxFields = ['TaxableAmount', 'IGST', 'CGST', 'SGST', 'Cess', 'TaxAmount'];

/** A line with the sign that it counts by. */
export const signed = <Line extends GstLine>(line: Line): Line => ({
  ...line,
  ...Object.fromEntries(taxFields.map((field) => [field, (line as Data)[field] * signOf(line)])),
});
