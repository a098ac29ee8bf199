import { type KindName, voucherKinds } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { BDDTO, TDTO } from '../../../src/app/core/records/voucher.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { type Context, Refusal } from '../../basics/context.ts';
import { prepared, transaction } from '../../basics/database.ts';
import { dayText } from '../../basics/time.ts';
import { number } from '../../basics/values.ts';
import { note } from '../../masters/business/action-log.ts';
import { learn } from '../../masters/business/lookups.ts';
import { checkVoucher } from '../checks/all-checks.ts';
import { refuseUnsold, watchDevices } from '../checks/device-checks.ts';
import { readVoucher } from '../entry/read-voucher.ts';
import { lessenLetOff } from '../money/let-off-after-changes.ts';
import { inBooks } from '../record/currency.ts';
import { usualSeries } from '../record/series.ts';
import type { Voucher, VoucherBefore } from '../record/voucher.ts';
import { whatIsGivenBack } from './given-back.ts';
import { numberFor } from './numbers.ts';
import { post } from './posting.ts';
import { letStand, receiveElsewhere } from './transfers.ts';
import { whatChanged } from './what-changed.ts';
import { whatItSays } from './what-it-says.ts';

/** Numbers, checks and stores a voucher, in place of what it was before. Answers its id. */
export function save(context: Context, unnumbered: Voucher, before?: VoucherBefore): number {
  const { VouNo, FullNo, Frame } = numberFor(context, unnumbered, unnumbered.VouNo, before);
  const { TDTO } = unnumbered.records;
  // A bill for a service that names no other paper is one of our own.
  const isOurs = unnumbered.kind.name === 'GST Outward' && (!TDTO.DocNo || TDTO.DocNo === before?.FullNo);
  const numbers = { VouNo, QueryVouNo: FullNo, ...(isOurs && { DocNo: FullNo }) };
  const records = { ...unnumbered.records, TDTO: { ...TDTO, ...numbers } };
  const voucher = { ...unnumbered, VouNo, FullNo, Frame, records };
  checkVoucher(voucher, context, before);
  const said = before && whatItSays(context, before.VouID);
  const refuseKnown = watchDevices(context, voucher);
  const filled = warehousesFilled(context, before?.VouID).map(({ WarehouseID }) => WarehouseID);
  const received = before && voucher.kind.name === 'Location Outward' ? letStand(context, before.VouID) : undefined;
  if (before) lessenLetOff(context, before, keptOf(voucher, before));
  const id = post(context.database, { ...inBooks(voucher), VouID: before?.VouID });
  if (voucher.kind.name === 'Location Outward') receiveElsewhere(context, id, voucher, received);
  refuseKnown();
  refuseUnsold(context, voucher, before);
  // What lies in a closed warehouse may stay.
  const closed = warehousesFilled(context, id).find((own) => isOn(own.IsInactive) && !filled.includes(own.WarehouseID));
  if (closed) throw new Refusal(`The warehouse "${closed.WarehouseName}" is closed. Please choose another one.`);
  learnCodes(context, voucher, before);
  if (said) {
    const { text, isLoss } = whatChanged(said, whatItSays(context, id));
    // What comes in elsewhere follows from what was sent.
    note(context, id, 'Edited', text, isLoss && !(voucher.byProgram && voucher.kind.internal));
  } else {
    const back = whatIsGivenBack(context, id, voucher);
    note(context, id, 'Saved', back, back !== undefined);
  }
  return id;
}

/** HSN codes that people type into bills for services join their list, so that the next person can pick them. */
function learnCodes({ store }: Context, { kind, items }: Voucher, before?: VoucherBefore): void {
  if (kind.rows !== 'taxes') return;
  const known = new Set((before?.items ?? []).map((row: Data) => row.HSNCode));
  for (const { HSNCode } of items) if (!known.has(HSNCode)) learn(store, { HSNCode });
}

/** Which part of a bill stays with its party when it is changed. */
function keptOf({ AccountID, Amount, items }: Voucher, before: VoucherBefore): number {
  if (AccountID !== before.AccountID) return 0;
  // Goods that came back for others on the same bill say nothing of what was sold.
  const sold = (rows: readonly BDDTO[]) => rows.reduce((total, row) => total + Math.max(0, number(row.NetAmount)), 0);
  const isExchange = before.items.some((row) => number(row.Qty) < 0);
  const [now, then] = isExchange ? [sold(items), sold(before.items)] : [Amount, before.Amount];
  return then ? now / then : 0;
}

/** The warehouses into which a voucher brings goods, here or at the location to which it sends them. */
function warehousesFilled({ database, store }: Context, id = 0): Data[] {
  const rows = prepared(
    database,
    `SELECT DISTINCT WarehouseID FROM movements
     WHERE QtyIn > 0 AND VouID IN (SELECT VouID FROM vouchers WHERE VouID = ?1 OR SourceVouID = ?1)`,
  ).all(id);
  return rows.flatMap(({ WarehouseID }) => store.get('Warehouse', WarehouseID) ?? []);
}

/**
 * Enters a voucher that the program makes by itself, such as the depreciation of a year. It is numbered, checked and
 * posted like one that a person typed. `header` holds fields of `TDTO`, the rest whatever else a save can bring, such as
 * `LedgerList`, or other parts of `VVDTO`; `more` is what no request can say. It takes the place of the voucher `before`, if
 * there is one. Answers its id.
 */
export function write(
  context: Context,
  name: KindName,
  day: string,
  header: TDTO,
  { VVDTO, ...lists }: Data = {},
  more: Partial<Voucher> = {},
  before?: VoucherBefore,
): number {
  return transaction(context.database, () => {
    // What is written anew stays in its series, whatever has become the usual one since.
    const series = before
      ? context.store.get('VoucherType', before.VoucherTypeID)!
      : usualSeries(context, voucherKinds[name]);
    const { VoucherTypeID } = series;
    const TDTO = { ...header, VoucherTypeID, VouDate: dayText(day) };
    const voucher = readVoucher({ VVDTO: { ...VVDTO, VT: series, TDTO }, ...lists }, context, before);
    return save(context, { ...voucher, byProgram: true, ...more }, before);
  });
}
