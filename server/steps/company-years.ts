import type { Records } from './records.ts';

/**
 * A company that was made with its name alone had no first year, and so began anew each 1 April. Its books begin with its
 * first voucher, or now.
 */
export function companyYears(records: Records): void {
  const first = records.database.prepare(
    `SELECT coalesce(min(FinYear), CAST(strftime('%Y', 'now', '-3 months') AS INTEGER)) AS year
     FROM vouchers WHERE CompanyID = ?`,
  );
  records.change('Company', (company) => (company.FirstYear ??= first.get(company.CompanyID)!.year));
}
