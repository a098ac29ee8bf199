import type { DatabaseSync } from 'node:sqlite';
import type { BMDTO } from '../../../src/app/core/records/voucher.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import type { Store } from '../../basics/store.ts';
import { isUnderGST } from '../business/gst.ts';
import { addressLines, addressOf } from './addresses.ts';
import { companyAt } from './company.ts';

/** Where a voucher is written. */
type Place = Parameters<typeof companyAt>[1];

/*
 * What papers tell of the business and of the party. Every voucher keeps both as they were when it was written, so that a
 * copy says the same years later. Most vouchers say the same as others: each head is stored once, and they name it.
 */

export interface BusinessHead {
  name: string;
  /** Where it is found, and the numbers that its papers have to bear. */
  lines: string[];
  state: string;
}

export interface PartyHead {
  name: string;
  lines: string[];
  country: string;
  /** Name and address of the place where the goods go, if that is elsewhere. */
  deliverTo: string[];
}

const filled = (parts: readonly unknown[]): string[] => parts.filter(Boolean).map(String);

export function businessHead(store: Store, { VouDate, ...place }: Place & { VouDate: string }): BusinessHead {
  const company = companyAt(store, place, VouDate);
  const { PrintName, Subcaption, Phone1, Phone2, MobileNo, EMail, Website, GSTNo, FSSAINo, State } = company;
  // Whoever has a number and charges no tax is under the composition scheme, and has to say so.
  const remark =
    GSTNo && !isUnderGST(store, VouDate) && 'Composition taxable person, not eligible to collect tax on supplies';
  const phones = [...new Set(filled([Phone1, Phone2, MobileNo]))].join(', ');
  const lines = [
    [Subcaption],
    addressLines(company),
    [phones && `Phone ${phones}`, EMail, Website],
    [GSTNo && `GSTIN ${GSTNo}`, FSSAINo && `FSSAI ${FSSAINo}`],
    [remark],
  ];
  return {
    name: PrintName ?? '',
    lines: filled(lines.map((parts) => filled(parts).join(' · '))),
    state: State ?? '',
  };
}

/** The addresses are those that the voucher names, else the main one. */
export function partyHead(store: Store, accountID: unknown, addresses: Partial<BMDTO> = {}): PartyHead | undefined {
  const account = store.get('Account', accountID);
  if (!account) return undefined;
  const billing = addressOf(account, addresses.BillingAddressID);
  const shipping = addressOf(account, addresses.ShippingAddressID);
  const name = account.PrintName || account.AccountName;
  return {
    name,
    lines: filled(addressLines(billing)),
    country: billing.Country ?? '',
    deliverTo: shipping === billing ? [] : filled([shipping.LocationName || name, ...addressLines(shipping)]),
  };
}

/** Stores a head unless one says the same already. Answers its id. */
export function keepHead(database: DatabaseSync, head: BusinessHead | PartyHead | undefined): number | null {
  if (!head) return null;
  const text = JSON.stringify(head);
  database.prepare('INSERT OR IGNORE INTO paper_heads (data) VALUES (?)').run(text);
  return Number(database.prepare('SELECT HeadID FROM paper_heads WHERE data = ?').get(text)!.HeadID);
}

/** Papers of a company that bear a mistyped GST number of its own bear the right one from now on. */
export function mendBusinessHeads(database: DatabaseSync, company: number, wrong: string, right: string): void {
  for (const table of ['vouchers', 'deleted_vouchers']) {
    const borne = `FROM ${table} WHERE CompanyID = ? AND OwnGSTNo = ?`;
    const change = database.prepare(
      `UPDATE ${table} SET BusinessHead = ? WHERE CompanyID = ? AND OwnGSTNo = ? AND BusinessHead = ?`,
    );
    for (const { BusinessHead } of database.prepare(`SELECT DISTINCT BusinessHead ${borne}`).all(company, wrong)) {
      const head = keptHead<BusinessHead>(database, BusinessHead);
      const lines = head?.lines.map((line) => line.replace(`GSTIN ${wrong}`, `GSTIN ${right}`));
      if (lines) change.run(keepHead(database, { ...head!, lines }), company, wrong, BusinessHead);
    }
  }
}

/** What a voucher has kept. One from before it did so has nothing. */
export function keptHead<Head extends BusinessHead | PartyHead>(database: DatabaseSync, id: unknown): Head | undefined {
  const row: Data | undefined = database.prepare('SELECT data FROM paper_heads WHERE HeadID = ?').get(Number(id) || 0);
  return row && JSON.parse(row.data);
}
