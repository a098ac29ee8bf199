import type { VoucherKind } from '../../src/app/core/constants/voucher-kinds.ts';
import type { BDDTO, VoucherRecords } from '../../src/app/core/records/voucher.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { type Context, type Place, Refusal } from '../context.ts';
import type { PartyKind } from '../masters/gst-party.ts';
import { isBoundElsewhere, ownVouchers } from '../rights.ts';
import { readJson } from '../json.ts';
import { number } from '../values.ts';
import { readTyped } from './currency.ts';
import { price } from './pricing.ts';
import { typedRowIn } from './row-texts.ts';
import { termsOf } from './state.ts';
import { kindOfSeries } from './series.ts';

/** The rows of a request, whether they came as a list or as its text. */
export const rowsOf = (json: unknown): Data[] => (typeof json === 'string' ? readJson(json) : ((json as Data[]) ?? []));

/** Everybody else waits while a voucher is priced or saved. Orders of customers have some hundred rows at most. */
export function refuseLong({ caller }: Context, rows: readonly unknown[]): void {
  const most = caller.kind === 'User' ? 5000 : 1000;
  if (rows.length <= most) return;
  throw new Refusal(`A voucher has ${most.toLocaleString('en-US')} rows at most. Please divide it over several ones.`);
}

export const filled = (rows: readonly Data[]) => rows.filter((row) => Number(row.ProductID) > 0);

export const typeOf = (context: Context, state: Data): Data => {
  const id = state.TDTO?.VoucherTypeID ?? state.VT?.VoucherTypeID;
  // A screen names none where the role of the person, or his place, works with other series.
  if (!number(id)) throw new Refusal('None of the voucher types of this screen is open to you here.');
  const type = context.store.get('VoucherType', id);
  if (!type) throw new Refusal('This voucher type does not exist.');
  return type;
};

/** A voucher as its table has it. */
interface VoucherRow {
  VouID: number;
  VoucherTypeID: number;
  VoucherType: string;
  CompanyID: number;
  LocationID: number;
  FinYear: number;
  VouDate: string;
  VouNo: number;
  FullNo: string;
  Frame: string;
  AccountID: number;
  ContraID: number;
  SalesPersonUserID: number;
  Amount: number;
  IsCancelled: number;
  PrintCount: number;
  LogTime: string;
  GSTNo: string;
  PartyKind: PartyKind;
  StateCode: string;
  /** See masters/paper-heads.ts. */
  BusinessHead: number | null;
  PartyHead: number | null;
  SourceVouID: number | null;
  data: string;
}
export interface StoredVoucher extends VoucherRow {
  kind: VoucherKind;
  records: VoucherRecords;
}

/** The stored voucher in its own currency, if the caller may see it: account holders see their own only. */
export function stored(context: Context, id: unknown): StoredVoucher {
  const row = context.database.prepare('SELECT * FROM vouchers WHERE VouID = ?').get(Number(id) || 0) as unknown as
    VoucherRow | undefined;
  const foreign = context.caller.kind === 'Account' && row?.AccountID !== context.caller.id;
  if (!row || row.CompanyID !== context.place.CompanyID || foreign) throw new Refusal('This voucher does not exist.');
  if (isBoundElsewhere(context, row.LocationID)) throw new Refusal('This voucher belongs to another location.');
  const known = ownVouchers(context);
  const isKnown = context.database.prepare(`SELECT 1 FROM vouchers WHERE VouID = ? AND ${known}`);
  if (known !== 'true' && !isKnown.get(row.VouID))
    throw new Refusal('Your role does not work with the account of this voucher.');
  const records = readTyped(row.data) as VoucherRecords;
  const { ForexRate, Amount } = records.TDTO ?? {};
  const isForeign = !row.IsCancelled && (ForexRate || 1) !== 1;
  return { ...row, ...(isForeign && { Amount }), records, kind: kindOfSeries(context.store, row.VoucherTypeID) };
}

/** Where a voucher belongs: where it was written, or where the caller works if it is new. */
export function placeOf({ database, place }: Context, state: Data): Place {
  const saved = database.prepare('SELECT LocationID FROM vouchers WHERE VouID = ?').get(Number(state.TDTO?.VouID) || 0);
  return { ...place, ...saved };
}

export const itemsOf = ({ database }: Context, id: number): BDDTO[] =>
  database
    .prepare('SELECT data FROM items WHERE VouID = ? ORDER BY SNo')
    .all(id)
    .map((row) => typedRowIn(row.data));

/** The rows that a voucher had before it was changed, by their ids; none of a new one. */
export const rowsBefore = (before?: Data): ReadonlyMap<unknown, BDDTO> =>
  new Map(((before?.items ?? []) as BDDTO[]).map((row) => [row.BillingID, row]));

/** Gives numbers that no other row of any voucher has. */
function nextID({ database }: Context): () => number {
  const next = database.prepare("UPDATE numbers SET value = value + 1 WHERE name = 'BillingID' RETURNING value");
  return () => Number(next.get()!.value);
}
export const billingID = (context: Context): number => nextID(context)();

/**
 * Gives the rows of a voucher their ids. A row keeps one only if it stands in this voucher already, because other vouchers
 * may refer to it. What else a request says is not believed: a forged id would be in the way of somebody else's row.
 */
export function rowIDs(context: Context, before?: Data): (row: Data) => number {
  const own = new Set(((before?.items ?? []) as Data[]).map((row) => row.BillingID));
  const next = nextID(context);
  return ({ OldBillingID, BillingID }) => {
    const id = Number(OldBillingID || BillingID);
    return own.delete(id) ? id : next();
  };
}

export const priced = (context: Context, state: Data, rows: readonly BDDTO[]): BDDTO[] => {
  const terms = termsOf(context, state);
  return rows.map((row) => (Number(row.ProductID) > 0 ? { ...row, ...price(row, terms) } : row));
};
