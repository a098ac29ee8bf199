import type { Records } from './records.ts';

/** The banks on which cheques were drawn are a list that every voucher screen asks for. */
export function bankNames({ database }: Records): void {
  database.exec(`
    CREATE INDEX bank_names ON vouchers (trim(data ->> '$.TDTO.BankName')) WHERE trim(data ->> '$.TDTO.BankName') <> '';
  `);
}
