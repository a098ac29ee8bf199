import { noSuchVoucher } from '../../../src/app/core/calls/reply.ts';
import type { VoucherRecords } from '../../../src/app/core/records/voucher.ts';
import { type Context, Refusal } from '../../basics/context.ts';
import { prepared } from '../../basics/database.ts';
import { isBoundElsewhere, ownVouchers } from '../../masters/business/rights.ts';
import { readTyped } from './currency.ts';
import { kindOfSeries } from './series.ts';
import type { StoredVoucher, VoucherRow } from './voucher.ts';

/** The stored voucher in its own currency, if the caller may see it: account holders see their own only. */
export function stored(context: Context, id: unknown): StoredVoucher {
  const row = prepared(context.database, 'SELECT * FROM vouchers WHERE VouID = ?').get(Number(id) || 0) as unknown as
    VoucherRow | undefined;
  const foreign = context.caller.kind === 'Account' && row?.AccountID !== context.caller.id;
  if (!row || row.CompanyID !== context.place.CompanyID || foreign) throw new Refusal(noSuchVoucher);
  if (isBoundElsewhere(context, row.LocationID)) throw new Refusal('This voucher belongs to another location.');
  const known = ownVouchers(context);
  const isKnown = () => context.database.prepare(`SELECT 1 FROM vouchers WHERE VouID = ? AND ${known}`).get(row.VouID);
  if (known !== 'true' && !isKnown()) throw new Refusal('Your role does not work with the account of this voucher.');
  const records = readTyped(row.data) as VoucherRecords;
  const { ForexRate, Amount } = records.TDTO ?? {};
  const isForeign = !row.IsCancelled && (ForexRate || 1) !== 1;
  return { ...row, ...(isForeign && { Amount }), records, kind: kindOfSeries(context.store, row.VoucherTypeID) };
}

/** The day of the document that a party has written: purchases and journals of GST are asked for it in different fields. */
export const dayOfTheirs = ({ TDTO, BMDTO, BMDDTO }: VoucherRecords): VoucherRecords['BMDTO']['InvoiceDate'] =>
  TDTO?.GSTStatType ? BMDDTO?.DCDate : BMDTO?.InvoiceDate;
