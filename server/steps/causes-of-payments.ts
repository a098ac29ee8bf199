import type { Records } from './records.ts';

/** Bills told for a while because of which voucher money on account had paid them. `noCauses` takes that away again, so nobody fills it. */
export function causesOfPayments({ database }: Records): void {
  database.exec(`
    ALTER TABLE bills ADD COLUMN CauseVouID INTEGER;
    CREATE INDEX bills_by_cause ON bills (CauseVouID) WHERE CauseVouID IS NOT NULL;
  `);
}
