import type { DatabaseSync } from 'node:sqlite';
import type { Data } from '../../src/app/kit/data.ts';
import type { Records } from './records.ts';

/**
 * Goods that were billed from one GST number of a company to another one were worth what the invoice said. They are worth what the
 * company has paid, and vouchers tell which of them these are, and with which paper goods were sent that came in. Years that are closed
 * stay as they were signed: their invoices are sales, unless an open year has entered the goods.
 */
export function goodsBetweenOwnNumbers(records: Records): void {
  const { database } = records;
  database.exec(`
    ALTER TABLE vouchers ADD COLUMN SentVouID INTEGER;
    CREATE INDEX sent_inside ON vouchers (CompanyID, SentVouID) WHERE SentVouID IS NOT NULL;
    CREATE INDEX received_inside ON vouchers (CompanyID, VouDate) WHERE SentVouID > 0;
  `);
  const places = records.list('LocationCompany');
  for (const company of records.list('Company')) {
    const own = places.filter(({ CompanyID }) => CompanyID === company.CompanyID);
    const told = [company, ...own, ...own.flatMap(({ EarlierGSTNos = [] }) => EarlierGSTNos as Data[])];
    const numbers = told
      .map(({ GSTNo }) =>
        String(GSTNo ?? '')
          .replaceAll(/\s/g, '')
          .toUpperCase(),
      )
      .filter(Boolean);
    if (numbers.length) follow(database, company.CompanyID, JSON.stringify(numbers));
  }
}

function follow(database: DatabaseSync, company: number, numbers: string): void {
  const inside = 'CompanyID = ?1 AND GSTNo IN (SELECT value FROM json_each(?2))';
  database.prepare(`UPDATE vouchers SET SentVouID = 0 WHERE ${inside} AND VoucherType = 'Sale'`).run(company, numbers);
  const { day } = database
    .prepare(
      `SELECT coalesce(max(FinYear) + 1 || '-03-31', '') AS day FROM vouchers
       WHERE CompanyID = ? AND NOT IsCancelled AND data ->> '$.TDTO.IsTransferEntry'`,
    )
    .get(company)!;
  const open = database
    .prepare(
      `UPDATE vouchers SET SentVouID = 0 WHERE ${inside} AND VouDate > ?3
         AND VoucherType IN ('Sale Return', 'Purchase', 'Purchase Return')
       RETURNING VouID, VoucherType, GSTNo, OwnGSTNo, trim(data ->> '$.TDTO.DocNo') AS DocNo`,
    )
    .all(company, numbers, day);
  const invoice = database.prepare(
    `SELECT VouID FROM vouchers WHERE CompanyID = ? AND SentVouID = 0 AND VoucherType = 'Sale' AND NOT IsCancelled
       AND FullNo = ? COLLATE NOCASE AND OwnGSTNo = ? AND GSTNo = ? ORDER BY VouDate DESC LIMIT 1`,
  );
  const name = database.prepare('UPDATE vouchers SET SentVouID = ? WHERE VouID = ?');
  for (const { VouID, VoucherType, GSTNo, OwnGSTNo, DocNo } of open) {
    const sent = VoucherType === 'Purchase' ? invoice.get(company, DocNo, GSTNo, OwnGSTNo)?.VouID : undefined;
    if (sent) name.run(sent, VouID);
    free(database, Number(VouID), Number(sent ?? 0));
  }
  database
    .prepare(
      `UPDATE vouchers AS own SET SentVouID = NULL
       WHERE CompanyID = ?1 AND SentVouID = 0 AND VoucherType = 'Sale' AND VouDate <= ?2
         AND NOT EXISTS (SELECT 1 FROM vouchers AS there WHERE there.CompanyID = ?1 AND there.SentVouID = own.VouID)`,
    )
    .run(company, day);
  nameReturns(database, company);
  // Nobody earns by such a bill.
  database
    .prepare(
      `UPDATE items SET data = json_set(data, '$.CostValue', TaxableAmount) WHERE VouID IN (
         SELECT VouID FROM vouchers WHERE ${inside} AND VouDate > ?3 AND VoucherType IN ('Sale', 'Sale Return'))`,
    )
    .run(company, numbers, day);
}

/** Goods that were taken back came with the last paper of the other side that sent as many of them and that no other return names. */
function nameReturns(database: DatabaseSync, company: number): void {
  const returns = database
    .prepare(
      `SELECT VouID FROM vouchers
       WHERE CompanyID = ? AND SentVouID = 0 AND VoucherType = 'Sale Return' AND NOT IsCancelled ORDER BY VouID`,
    )
    .all(company);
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

/** Takes away what the goods of a voucher have cost. Those in a batch that only this one knows bring the cost of what was sent. */
function free(database: DatabaseSync, id: number, sent: number): void {
  const moved = database.prepare('SELECT * FROM movements WHERE VouID = ? AND Cost IS NOT NULL').all(id);
  const isKnown = database.prepare(
    'SELECT 1 FROM movements WHERE CompanyID = ? AND ProductID = ? AND BatchID = ? AND VouID <> ? AND VouDate <= ? LIMIT 1',
  );
  const costOf = database.prepare(
    `SELECT sum(data ->> '$.CostValue') / sum(
       (Qty + coalesce(data ->> '$.Free', 0)) * coalesce(nullif(data ->> '$.Conversion', 0), 1)) AS cost
     FROM items WHERE VouID = ? AND ProductID = ?`,
  );
  const drop = database.prepare(
    "UPDATE movements SET Cost = NULL, LotDate = '', LotVouID = 0, LotRow = 0 WHERE MovementID = ?",
  );
  const change = database.prepare('UPDATE movements SET Cost = round(? * Owned, 2) WHERE MovementID = ?');
  for (const { MovementID, CompanyID, ProductID, BatchID, VouDate, Owned } of moved) {
    const isNew = Number(BatchID) && Number(Owned) > 0 && !isKnown.get(CompanyID, ProductID, BatchID, id, VouDate);
    const cost = isNew && sent ? costOf.get(sent, ProductID)!.cost : undefined;
    if (!isNew) drop.run(MovementID);
    else if (cost !== undefined && cost !== null) change.run(cost, MovementID);
  }
}
