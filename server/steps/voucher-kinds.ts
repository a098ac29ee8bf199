import type { Records } from './records.ts';

/** The series of the kinds that had none: kind, type, whether goods leave (1) or come in (-1), and what it does. */
const series: [kind: string, type: string, behaviour: 1 | -1 | 0, flags?: string][] = [
  ['Job Card', 'Job Card', 1],
  ['Stock Journal', 'Stock Journal', 0, 'AffectStock'],
  ['Physical Stock', 'Stock Journal', 0, 'AffectStock'],
  ['Production', 'Production', 0, 'AffectStock'],
  ['PDC Receipt', 'Receipt', -1, 'AffectLedger'],
  ['PDC Payment', 'Payment', 1, 'AffectLedger'],
  ['GST Inward', 'Journal', -1, 'AffectLedger IsPOSType'],
  ['GST Outward', 'Journal', 1, 'AffectLedger IsPOSType'],
  ['Reference Adjustment', 'Reference Adjustment', 0],
  ['Opening Balance', 'Opening Balance', 0, 'AffectLedger'],
];

/** Every series says which kind of document it numbers, because several kinds share a type. */
export function voucherKinds(records: Records): void {
  records.change('VoucherType', (type) => {
    const isCounter = type.VoucherName === 'Counter Sale' && type.VoucherType === 'Sale';
    Object.assign(type, isCounter ? { Kind: 'Counter Sale', IsPOSType: true } : { Kind: type.VoucherType });
  });
  for (const [Kind, VoucherType, Behaviour, flags = ''] of series) {
    const [AffectLedger, AffectStock, IsPOSType] = ['AffectLedger', 'AffectStock', 'IsPOSType'].map((flag) =>
      flags.split(' ').includes(flag),
    );
    const told = { Kind, VoucherType, Behaviour, AffectLedger, AffectStock, IsPOSType, Expenses: [] };
    records.add('VoucherType', { VoucherName: Kind, ...told });
  }
}
