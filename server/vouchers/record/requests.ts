import type { VTDTO } from '../../../src/app/core/records/voucher-type.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { type Context, Refusal } from '../../basics/context.ts';
import { readJson } from '../../basics/json.ts';
import { dayOf } from '../../basics/time.ts';
import { number } from '../../basics/values.ts';
import type { ScreenState } from './voucher.ts';

/** The rows of a request, whether they came as a list or as its text. */
export const rowsOf = (json: unknown): Data[] => (typeof json === 'string' ? readJson(json) : ((json as Data[]) ?? []));

/** Everybody else waits while a voucher is priced or saved. Orders of customers have some hundred rows at most. */
export function refuseLong({ caller }: Context, rows: readonly unknown[]): void {
  const most = caller.kind === 'User' ? 5000 : 1000;
  if (rows.length <= most) return;
  throw new Refusal(`A voucher has ${most.toLocaleString('en-US')} rows at most. Please divide it over several ones.`);
}

/** The rows of a voucher in a request, whose number is refused before anything walks over them. */
export function rowsOfVoucher(context: Context, json: unknown): Data[] {
  const rows = rowsOf(json);
  refuseLong(context, rows);
  return rows;
}

export const filled = (rows: readonly Data[]) => rows.filter((row) => Number(row.ProductID) > 0);

/** A voucher type as it is stored. */
export interface StoredType extends VTDTO {
  VoucherTypeID: number;
}

export const typeOf = (context: Context, state: ScreenState): StoredType => {
  const id = state.TDTO?.VoucherTypeID ?? state.VT?.VoucherTypeID;
  // A screen names none where the role of the person, or his place, works with other series.
  if (!number(id)) throw new Refusal('None of the voucher types of this screen is open to you here.');
  const type = context.store.get('VoucherType', id);
  if (!type) throw new Refusal('This voucher type does not exist.');
  return type as StoredType;
};

export const dateOf = (state: ScreenState): string => dayOf(state.TDTO?.VouDate);
