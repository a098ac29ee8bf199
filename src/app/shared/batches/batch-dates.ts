import type { Data } from '../../kit/data.ts';

/** How the business writes the dates of batches: whole days, or months alone. What expires in a month does on its last day. */
export const batchDateFormats = ['dd/MM/yyyy', 'MM/yyyy'] as const;

type BatchDate = 'MfgDate' | 'Expiry';
type DateKind = 'date' | 'month' | 'monthEnd';

/** What a field or column holds that shows such a date; `usual` as long as nobody has chosen. */
export function batchDateKind({ MfgExpiryDatePrintFormat: format }: Data, field: BatchDate, usual: DateKind): DateKind {
  if (format === 'dd/MM/yyyy') return 'date';
  if (format === 'MM/yyyy') return field === 'Expiry' ? 'monthEnd' : 'month';
  return usual;
}
