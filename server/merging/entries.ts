import type { DatabaseSync } from 'node:sqlite';
import type { Commission } from '../../src/app/core/records/voucher.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { roundTo } from '../../src/app/kit/numbers.ts';
import type { Context } from '../basics/context.ts';
import { number } from '../basics/values.ts';
import { type EntryKind, entryKinds, newEntryID } from '../masters/parties/accounts.ts';
import { addressOf } from '../masters/parties/addresses.ts';
import { hasPassword } from '../people/secrets.ts';
import { namedIn } from '../vouchers/record/commission-and-interest.ts';

/** What an entry says, whatever its number is and whether it comes first. */
const textOf = (entry: Data, id: string): string =>
  JSON.stringify(
    Object.entries(entry)
      .filter(([field, value]) => ![id, 'IsPrimary', 'IsUsed'].includes(field) && value)
      .sort(),
  );

/**
 * Two accounts become one: the one that stays gets the addresses, contacts and banks that only the other had, and vouchers go
 * on naming the addresses that they named. Whoever changes an old bill would else tax it for another state.
 */
export function handOverEntries({ store, database }: Context, from: Data, to: Data): void {
  const places = new Map<number, number>();
  const lists = (Object.keys(entryKinds) as EntryKind[]).map((kind) => {
    const { list, id } = entryKinds[kind];
    const entries: Data[] = [...(to[list] ?? [])];
    for (const entry of (from[list] ?? []) as Data[]) {
      const same = entries.find((own) => textOf(own, id) === textOf(entry, id));
      const next = newEntryID(database, to, kind, entries);
      if (!same) entries.push({ ...entry, [id]: next, IsPrimary: !entries.length });
      if (id === 'AccountAddressID') places.set(entry[id], same?.[id] ?? next);
    }
    return [list, entries];
  });
  const login = handOverLogin(database, from, to);
  store.put('Account', { ...to, ...Object.fromEntries(lists), ...login, Revision: number(to.Revision) + 1 });
  if (!places.size) return;

  const move = database.prepare(
    `UPDATE vouchers SET data = json_set(data, '$.BMDTO.BillingAddressID', ?, '$.BMDTO.ShippingAddressID', ?) WHERE VouID = ?`,
  );
  const named = database
    .prepare(
      `SELECT VouID, data -> '$.BMDTO' AS head FROM vouchers WHERE AccountID = ? AND data -> '$.BMDTO' IS NOT NULL`,
    )
    .all(from.AccountID);
  for (const { VouID, head } of named) {
    const { BillingAddressID, ShippingAddressID } = JSON.parse(String(head));
    const [billing, shipping] = [BillingAddressID, ShippingAddressID].map(
      (id) => places.get(addressOf(from, id).AccountAddressID) ?? 0,
    );
    move.run(billing, shipping, VouID);
  }
}

/** Who signed in with the account that goes signs in with the one that stays, unless that has a holder already. */
function handOverLogin(database: DatabaseSync, { AccountID, Login }: Data, to: Data): Data {
  if (!Login || hasPassword(database, 'Account', to.AccountID)) return {};
  database.prepare("UPDATE secrets SET id = ? WHERE kind = 'Account' AND id = ?").run(to.AccountID, AccountID);
  return { Login };
}

/** What decides how somebody works here, whether he sells or not. */
const access = [
  'RoleID',
  'IsAdmin',
  ...['UserCompanies', 'UserLocations', 'UserDivisions'],
  ...['DefaultCompanyID', 'DefaultLocationID', 'DefaultScreenID'],
];

/** Two members of staff become one. Whoever signed in goes on as before, unless the one that stays signs in himself. */
export function handOverAccess({ store, database }: Context, from: Data, to: Data): void {
  if (!hasPassword(database, 'User', from.UserID) || hasPassword(database, 'User', to.UserID)) return;
  database.prepare("UPDATE secrets SET id = ? WHERE kind = 'User' AND id = ?").run(to.UserID, from.UserID);
  const own = Object.fromEntries(access.map((field) => [field, from[field]]));
  const AliasName = from.AliasName || from.Login || from.UserName;
  store.put('User', { ...to, ...own, AliasName, Revision: number(to.Revision) + 1 });
}

/** Two sellers of one bill, each with a commission of his own, become one. The bill brings him what it had brought both. */
export function joinCommissions(database: DatabaseSync, from: Data, to: Data): void {
  const both = [from.UserID, to.UserID];
  const agreedWith = "SELECT 1 FROM json_each(vouchers.data, '$.Commissions') WHERE value ->> '$.SalesPersonUserID' =";
  const bills = database.prepare(
    `SELECT VouID, data -> '$.Commissions' AS agreed FROM vouchers WHERE EXISTS (${agreedWith} ?) AND EXISTS (${agreedWith} ?)`,
  );
  const sold = database.prepare(
    `SELECT ${namedIn('items', 'vouchers')} AS seller, sum(items.Qty) AS pieces, sum(TaxableAmount) AS value
     FROM items JOIN vouchers USING (VouID) WHERE VouID = ? GROUP BY seller`,
  );
  const change = database.prepare(
    "UPDATE vouchers SET data = json_set(data, '$.Commissions', json(?)) WHERE VouID = ?",
  );
  for (const { VouID, agreed } of bills.all(...both)) {
    const commissions: Commission[] = JSON.parse(String(agreed));
    const [value, earned] = sold.all(VouID).reduce(
      ([value, earned], row) => {
        const own = both.includes(row.seller) && commissions.find((one) => one.SalesPersonUserID === row.seller);
        if (!own) return [value, earned];
        const counted = own.ApplyCommissionPerPC ? Number(row.pieces) * 100 : Number(row.value);
        return [value + Number(row.value), earned + counted * own.CommissionRate];
      },
      [0, 0],
    );
    const together = { CommissionRate: roundTo(earned / (value || 1), 4), ApplyCommissionPerPC: false };
    const joined = commissions.map((one) => (both.includes(one.SalesPersonUserID) ? { ...one, ...together } : one));
    change.run(JSON.stringify(joined), VouID);
  }
}
