import { voucherKinds } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { at, type Context } from '../../basics/context.ts';
import { batchSentTo } from '../../masters/goods/batch-prices.ts';
import { warehouseInUse } from '../../masters/goods/warehouses.ts';
import { locationCompanyOf } from '../../masters/parties/company.ts';
import { usualSeries } from '../record/series.ts';
import { billingID } from '../record/stored-rows.ts';
import type { Voucher, VoucherRow } from '../record/voucher.ts';
import { sidesOf } from '../record/written-with.ts';
import { type NumberedBefore, numberFor } from './numbers.ts';
import { post, remove } from './posting.ts';

/** What came in with a transfer, until that is stored anew. */
type Received = NumberedBefore & Pick<VoucherRow, 'LocationID'> & { ToWarehouseID: number | null };

/** What has been sent to another location comes in there by a voucher of its own, which always goes with this one. */
export function receiveElsewhere(context: Context, id: number, sent: Voucher, before?: Received): void {
  const { database, store } = context;
  const place = store.get('LocationCompany', sent.records.BMDTO?.LocationTransferID);
  const kind = voucherKinds['Location Inward'];
  if (!place) {
    if (before?.VouID) remove(database, before.VouID);
    return;
  }
  const there = at(context, { LocationID: place.LocationID });
  const isSame = before?.LocationID === place.LocationID;
  const series = isSame ? store.get('VoucherType', before!.VoucherTypeID)! : usualSeries(there, kind);
  const { VoucherTypeID } = series;
  const { VouDate } = sent;
  const number = numberFor(context, { VoucherTypeID, VouDate, LocationID: place.LocationID }, 0, before);
  const { VouNo, FullNo: QueryVouNo, Frame } = number;
  const { TDTO, BMDTO, BMDDTO, ...records } = sent.records;
  // Over there people read from where the goods come.
  const LocationTransferID = locationCompanyOf(store, sent);
  const ToWarehouseID =
    BMDDTO?.ToWarehouseID || (isSame && before!.ToWarehouseID) || warehouseInUse(store, place.LocationID);
  // Rows that came in before are the same ones still.
  const came = database.prepare('SELECT BillingID FROM items WHERE VouID = ? AND SNo = ? AND ProductID = ?');
  const rows = new Map(
    sent.items.map(({ BillingID, ProductID }, index) => {
      const known = came.get(before?.VouID ?? 0, index + 1, ProductID!);
      return [BillingID, known ? Number(known.BillingID) : billingID(context)];
    }),
  );
  const received = (row: Data): Data => ({ ...row, BillingID: rows.get(row.BillingID) });
  const known = {
    VT: series,
    AMDto: { AccountID: sent.AccountID },
    TDTO: { VouID: before?.VouID, VouDate: sent.VouDate },
    IsPartyAnew: !isSame,
  };
  // What came with it before has its price there. Whoever corrects the paper changes none.
  const arrived = database
    .prepare('SELECT DISTINCT BatchID FROM movements WHERE VouID = ? AND LocationID = ?')
    .all(before?.VouID ?? 0, place.LocationID);
  const priced = new Set(arrived.map(({ BatchID }) => BatchID));
  const VouID = post(database, {
    ...sent,
    sides: sidesOf(there, known),
    VouID: before?.VouID,
    SourceVouID: id,
    VoucherTypeID,
    kind,
    VouNo,
    FullNo: QueryVouNo,
    Frame,
    LocationID: place.LocationID,
    // The batches arrive as they left; the warehouse is another one.
    splits: sent.splits.map(({ WarehouseID: _, ...split }) => received(split)),
    records: {
      ...records,
      BMDTO: { ...BMDTO, LocationTransferID },
      BMDDTO: { ...BMDDTO, ToWarehouseID },
      TDTO: { ...TDTO, VoucherTypeID, VouNo, QueryVouNo, ReferenceVouID: id },
    },
    items: sent.items.map((row) => ({ ...received(row), RefBillingID: 0 })),
  });
  for (const id of new Set(sent.splits.map(({ BatchID }) => BatchID))) {
    const batch = priced.has(id) ? undefined : store.get('Batch', id);
    const sold = batch && batchSentTo(database, sent, { ...sent, LocationID: place.LocationID }, batch, VouID);
    if (sold !== batch) store.put('Batch', sold!);
  }
}

/**
 * The voucher that was made from this one. It stands by itself until this one is stored anew: it would leave the books together with
 * what this one was before, and with all that it keeps.
 */
export function letStand(context: Context, id: number): Received | undefined {
  const received = receivedBy(context, id);
  context.database.prepare('UPDATE vouchers SET SourceVouID = NULL WHERE SourceVouID = ?').run(id);
  return received;
}

const receivedBy = ({ database }: Context, id: number): Received | undefined =>
  database
    .prepare(
      `SELECT VouID, VoucherTypeID, VouNo, FullNo, Frame, FinYear, LocationID,
         data ->> '$.BMDDTO.ToWarehouseID' AS ToWarehouseID FROM vouchers WHERE SourceVouID = ?`,
    )
    .get(id) as Received | undefined;
