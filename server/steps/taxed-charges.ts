import type { Records } from './records.ts';

/** Freight and other charges on a sale bear the tax of its goods, as the law wants it. */
export function taxedCharges(records: Records): void {
  const known = new Map(records.list('VoucherSettings').map((settings) => [settings.VoucherTypeID, settings]));
  const insert = records.database.prepare(
    "INSERT OR REPLACE INTO records (kind, id, name, data) VALUES ('VoucherSettings', ?, ?, ?)",
  );
  for (const { VoucherTypeID, VoucherType, Expenses } of records.list('VoucherType')) {
    if (!/^(Sale|Proforma)/.test(VoucherType) || !Expenses?.length) continue;
    const settings = { ...known.get(VoucherTypeID), VoucherTypeID, EnableTaxOnExpenses: true };
    insert.run(VoucherTypeID, String(VoucherTypeID), JSON.stringify(settings));
  }
}
