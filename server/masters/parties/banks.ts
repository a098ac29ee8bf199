import type { Context } from '../../basics/context.ts';

/** Where people type the name of a bank: the bank of a cheque, how a bill was paid, and the accounts of a party. */
const typed = `
  SELECT data ->> '$.TDTO.BankName' AS name FROM vouchers
  UNION SELECT payment.value ->> '$.BankName' FROM vouchers, json_each(vouchers.data, '$.BMPList') AS payment
  UNION SELECT bank.value ->> '$.BankName' FROM records, json_each(records.data, '$.Banks') AS bank
    WHERE records.kind = 'Account'
`;

/** Takes the banks that people typed into the list in which their names are put in order. */
export function gatherBanks({ database, store }: Context): void {
  for (const row of database
    .prepare(`SELECT DISTINCT trim(name) AS name FROM (${typed}) WHERE trim(name) <> ''`)
    .all()) {
    const ComboName = String(row.name);
    if (!store.find('BankName', ComboName)) store.put('BankName', { ComboName, PrintName: ComboName });
  }
}
