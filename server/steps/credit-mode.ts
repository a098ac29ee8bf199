import type { Records } from './records.ts';

/** A counter lets customers whom it knows pay a part later. The business can give the mode up, or call it as it likes. */
export function creditMode(records: Records): void {
  const modes = records.list('ModeOfPayment');
  if (modes.some(({ ModeOfPaymentType }) => ModeOfPaymentType === 'Credit')) return;
  const isTaken = modes.some(({ ModeOfPaymentName }) => ModeOfPaymentName === 'Credit');
  const mode = { ModeOfPaymentName: isTaken ? 'On Credit' : 'Credit', ModeOfPaymentType: 'Credit', AccountID: 0 };
  const { ModeOfPaymentID: SortOrder } = records.add('ModeOfPayment', mode);
  records.change('ModeOfPayment', (other) => {
    if (other.ModeOfPaymentID === SortOrder) Object.assign(other, { SortOrder, AccountName: '' });
  });
}
