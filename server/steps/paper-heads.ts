/*
 * Gives existing vouchers the heads of their papers, made from today's companies, locations and
 * accounts. Two functions are lent to the database, and one UPDATE calls them for every voucher;
 * they answer with ids, while the texts gather in a map in memory. Those texts become rows of
 * `paper_heads` after the UPDATE, when all of them are known. Last, items get the print name of
 * their product where it differs from its name.
 */
import type { Data } from '../../src/app/kit/data.ts';
import type { Records } from './records.ts';

/**
 * Vouchers keep who the business and the party were when they were written: a paper that is printed again tells the same.
 * Existing vouchers get what holds today. Most of them say the same as others, so each head is stored once.
 */
export function paperHeads(records: Records): void {
  const { database } = records;
  database.exec(`
    CREATE TABLE paper_heads (HeadID INTEGER PRIMARY KEY, data TEXT NOT NULL UNIQUE);
    ALTER TABLE vouchers ADD COLUMN BusinessHead INTEGER REFERENCES paper_heads;
    ALTER TABLE vouchers ADD COLUMN PartyHead INTEGER REFERENCES paper_heads;
  `);
  const heads = new Map<string, number>();
  const idOf = (head: Data): number => {
    // The text is the key, so equal heads must be built with their fields in the same order, or
    // they get two ids.
    const text = JSON.stringify(head);
    const id = heads.get(text) ?? heads.size + 1;
    heads.set(text, id);
    return id;
  };
  // Each question comes for thousands of vouchers, and has a few answers only.
  const define = (name: string, answer: (...keys: unknown[]) => number | null) => {
    const known = new Map<string, number | null>();
    // A function with rest parameters has a length of 0, and without `varargs` the database would
    // accept no arguments for it.
    database.function(name, { varargs: true }, (...keys) => {
      const key = keys.join();
      // Asks `has` and not the value, because null is an answer too: that of a party without an
      // account.
      if (!known.has(key)) known.set(key, answer(...keys));
      return known.get(key)!;
    });
  };
  define('business_head', businessOf(records, idOf));
  define('party_head', partyOf(records, idOf));
  database.exec(`
    UPDATE vouchers SET BusinessHead = business_head(CompanyID, LocationID),
      PartyHead = party_head(AccountID, data ->> '$.BMDTO.BillingAddressID', data ->> '$.BMDTO.ShippingAddressID')
  `);
  // The UPDATE has already written these ids, so a foreign key check at the end of that statement
  // would have found no rows for them.
  const add = database.prepare('INSERT INTO paper_heads (HeadID, data) VALUES (?, ?)');
  for (const [text, id] of heads) add.run(id, text);

  const name = database.prepare("UPDATE items SET data = json_set(data, '$.PrintName', ?) WHERE ProductID = ?");
  for (const { ProductID, ProductName, PrintName } of records.list('Product'))
    if (PrintName && PrintName !== ProductName) name.run(PrintName, ProductID);
}

/**
 * Drops empty texts, null, undefined and the number 0, so that joined parts leave no stray commas
 * or spaces.
 */
const filled = (parts: readonly unknown[]): string[] => parts.filter(Boolean).map(String);

function addressLines({ DoorNo, Street, Address1, Address2, Address3, Address4, Area, ...rest }: Data): string[] {
  const street = filled([DoorNo, Street]).join(' ');
  return filled([
    filled([street, Address1, Address2, Address3, Address4, Area]).join(', '),
    filled([rest.City, rest.PostalCode]).join(' '),
    rest.State,
  ]);
}

function businessOf(records: Records, idOf: (head: Data) => number) {
  const companies = new Map(records.list('Company').map((company) => [company.CompanyID, company]));
  const locations = new Map(records.list('Location').map((location) => [location.LocationID, location]));
  const pairs = records.list('LocationCompany');
  return (CompanyID: unknown, LocationID: unknown): number => {
    const { CompanyName, GSTNo, Email } = companies.get(CompanyID) ?? {};
    const { Street: Address1, Area, City, PostalCode, State } = locations.get(LocationID) ?? {};
    const own = pairs.find((pair) => pair.CompanyID === CompanyID && pair.LocationID === LocationID) ?? {};
    // What the pair of company and location says goes before what each says alone, but an empty
    // field must not hide theirs: a pair with GSTNo '' still prints the number of the company.
    const told = Object.entries(own).filter(([, value]) => value !== '' && value !== null);
    const there: Data = {
      ...{ PrintName: CompanyName, GSTNo, EMail: Email, Address1, Area, City, PostalCode, State },
      ...Object.fromEntries(told),
    };
    // A number that is both Phone1 and MobileNo is printed once.
    const phones = [...new Set(filled([there.Phone1, there.Phone2, there.MobileNo]))].join(', ');
    // `ownSides` later reads the GST number out of these lines by the word GSTIN and a space
    // before it, and the state from `state`. Other words here would leave it without the number.
    const lines = [
      [there.Subcaption],
      addressLines(there),
      [phones && `Phone ${phones}`, there.EMail, there.Website],
      [there.GSTNo && `GSTIN ${there.GSTNo}`, there.FSSAINo && `FSSAI ${there.FSSAINo}`],
    ];
    return idOf({
      name: there.PrintName ?? '',
      lines: filled(lines.map((parts) => filled(parts).join(' · '))),
      state: there.State ?? '',
    });
  };
}

function partyOf(records: Records, idOf: (head: Data) => number) {
  const accounts = new Map(records.list('Account').map((account) => [account.AccountID, account]));
  return (AccountID: unknown, BillingAddressID: unknown, ShippingAddressID: unknown): number | null => {
    const account = accounts.get(AccountID);
    if (!account) return null;
    const addresses: Data[] = account.Addresses ?? [];
    // An address id that is missing or no longer there falls back to the first address.
    const at = (id: unknown): Data =>
      addresses.find(({ AccountAddressID }) => AccountAddressID === id) ?? addresses[0] ?? {};
    const [billing, shipping] = [at(BillingAddressID), at(ShippingAddressID)];
    const name = account.PrintName || account.AccountName || '';
    return idOf({
      name,
      lines: addressLines(billing),
      country: billing.Country ?? '',
      deliverTo: shipping === billing ? [] : [shipping.LocationName || name, ...addressLines(shipping)],
    });
  };
}
