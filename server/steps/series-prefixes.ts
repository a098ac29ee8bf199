import type { Records } from './records.ts';

/** The kinds whose numbers begin with letters from now on. */
const prefixes: Record<string, string> = {
  Receipt: 'REC-',
  Payment: 'PAY-',
  Contra: 'CON-',
  Journal: 'JV-',
  'Debit Note': 'DN-',
  'Credit Note': 'CN-',
  Purchase: 'PUR-',
};

/**
 * "12" was a receipt, a payment and a purchase in the same ledger. The business's own papers go on counting behind their
 * new prefix. Returns that were declared to the tax office keep their numbers, and begin a new count.
 */
export function seriesPrefixes(records: Records): void {
  const { database } = records;
  const told = new Set(
    records
      .list('VoucherTypeLocation')
      .filter((own) => own.VTPrefixSuffixList)
      .map((own) => Math.floor(own.VoucherTypeLocationID / 10_000)),
  );
  const bills = database.prepare(
    `UPDATE bills SET RefNo = printf('%s%04d', ?1, vouchers.VouNo) FROM vouchers
     WHERE vouchers.VouID = bills.RefVouID AND VoucherTypeID = ?2 AND Frame = '#' AND RefNo = FullNo`,
  );
  const vouchers = database.prepare(
    `UPDATE vouchers SET Frame = ?1 || '#', FullNo = printf('%s%04d', ?1, VouNo),
       data = json_set(data, '$.TDTO.QueryVouNo', printf('%s%04d', ?1, VouNo))
     WHERE VoucherTypeID = ?2 AND Frame = '#'`,
  );
  for (const { VoucherTypeID, VoucherType, Kind = VoucherType } of records.list('VoucherType')) {
    const prefix = prefixes[Kind];
    if (!prefix || told.has(VoucherTypeID)) continue;
    for (const change of [bills, vouchers]) change.run(prefix, VoucherTypeID);
  }
}
