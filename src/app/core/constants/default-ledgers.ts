/**
 * What the business has a default ledger for, and what people call it. The setup keeps the account of each under `CashAccountID` and
 * so on.
 */
export const ledgerPurposes = {
  Cash: 'Cash A/c',
  RoundOff: 'RoundOff A/c',
  Discount: 'Discount A/c',
  Commission: 'Commission A/c',
  BankCharges: 'Bank Chrgs A/c',
  Interest: 'Interest A/c',
  Depreciation: 'Depreciation A/c',
  TDS: 'TDS A/c',
  SGST: 'SGST A/c',
  CGST: 'CGST A/c',
  Cess: 'Cess A/c',
  IGST: 'IGST A/c',
  ServiceCharges: 'Service Chrgs',
} as const;

export type LedgerPurpose = keyof typeof ledgerPurposes;

/** No voucher posts to these by itself, so they may be missing. */
export const unposted: ReadonlySet<string> = new Set<LedgerPurpose>(['Commission', 'Interest']);
