import type { Records } from './records.ts';

/**
 * Invoices between GST numbers of one company tell since lately that their goods stay inside. Those of closed years told it, too, though
 * what was bought with them counts as it was signed: they are sales again, unless an open year has entered their goods. And returns of
 * open years say which paper has sent their goods, or a year end would ask for them.
 */
export function papersBetweenOwnNumbers({ database }: Records): void {
  database.exec(`
    UPDATE vouchers SET SentVouID = NULL
    WHERE SentVouID = 0 AND VoucherType = 'Sale'
      AND FinYear <= (SELECT max(FinYear) FROM vouchers AS closing
        WHERE closing.CompanyID = vouchers.CompanyID AND NOT IsCancelled AND data ->> '$.TDTO.IsTransferEntry')
      AND NOT EXISTS (SELECT 1 FROM vouchers AS there
        WHERE there.CompanyID = vouchers.CompanyID AND there.SentVouID = vouchers.VouID);
  `);
  const returns = database
    .prepare("SELECT VouID FROM vouchers WHERE SentVouID = 0 AND VoucherType = 'Sale Return' AND NOT IsCancelled")
    .all();
  const name = database.prepare(
    `UPDATE vouchers AS own SET SentVouID = coalesce((
       SELECT sent.VouID FROM vouchers AS sent
       WHERE sent.CompanyID = own.CompanyID AND sent.SentVouID = 0 AND sent.VoucherType = 'Purchase Return'
         AND NOT sent.IsCancelled AND sent.OwnGSTNo = own.GSTNo AND sent.GSTNo = own.OwnGSTNo AND sent.VouDate <= own.VouDate
         AND NOT EXISTS (SELECT 1 FROM vouchers AS other
           WHERE other.CompanyID = own.CompanyID AND other.SentVouID = sent.VouID)
         AND EXISTS (SELECT 1 FROM items AS gone JOIN items AS back USING (ProductID, Qty)
           WHERE gone.VouID = sent.VouID AND back.VouID = own.VouID)
       ORDER BY sent.VouDate DESC, sent.VouID DESC LIMIT 1), 0)
     WHERE VouID = ?`,
  );
  for (const { VouID } of returns) name.run(VouID);
}
