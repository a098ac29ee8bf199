import { type Trade, tradeOf } from '../../../src/app/core/gst-taxes.ts';
import type { VoucherRecords } from '../../../src/app/core/records/voucher.ts';
import { dashedDay } from '../../../src/app/kit/dates.ts';
import { askFirst, type Context } from '../../basics/context.ts';
import { prepared } from '../../basics/database.ts';
import { dayOf, yearOf } from '../../basics/time.ts';
import { isMoney } from '../../masters/business/program-ledgers.ts';
import { isCustomer } from '../../masters/parties/gst-party.ts';
import { readTyped } from '../record/currency.ts';
import { dayOfTheirs } from '../record/stored-vouchers.ts';
import type { Voucher, VoucherBefore, VoucherRow } from '../record/voucher.ts';

/**
 * What can be the same bill of a supplier. The tax on an import and a later credit name the bill that they belong to, so only
 * another one of their own kind is the same again.
 */
const sameBills: readonly Trade[][] = [['Purchase', 'Reverse Charge'], ['Import'], ['Other Credit']];

/** A supplier begins to count anew with each year, by the day that stands on his bill. */
const yearOfTheirs = ({ records, VouDate }: Pick<Voucher, 'records' | 'VouDate'>): number =>
  yearOf(dayOf(dayOfTheirs(records)) || VouDate);

/**
 * A supplier's bill that is entered twice counts twice in stock, debt and input tax. Whoever is about to do that is asked. It is no
 * reason to refuse: one bill may be entered in two parts, its goods and its freight.
 */
export function askAboutSecondBill(voucher: Voucher, context: Context, before?: VoucherBefore): void {
  const { database, store } = context;
  const { kind, records, AccountID, CompanyID } = voucher;
  const trade = tradeOf(kind, records.TDTO.GSTStatType, isCustomer(store, AccountID));
  const same = sameBills.find((trades) => trades.some((own) => own === trade));
  const theirNo = String(records.TDTO.DocNo ?? '').trim();
  if (!same || !theirNo) return;
  // What is bought over the counter names the till. Two shops may well have written the same number.
  if (isMoney(store.get('Account', AccountID) ?? {})) return;
  const year = yearOfTheirs(voucher);
  const isKnown =
    before?.AccountID === AccountID &&
    String(before.records.TDTO.DocNo ?? '').trim() === theirNo &&
    yearOfTheirs(before) === year;
  if (isKnown) return;
  const others = prepared(
    database,
    `SELECT * FROM vouchers
     WHERE AccountID = ? AND lower(trim(data ->> '$.TDTO.DocNo')) = lower(?) AND trim(data ->> '$.TDTO.DocNo') <> ''
       AND +CompanyID = ? AND NOT +IsCancelled AND VouID <> ? AND GSTTrade IN (SELECT value FROM json_each(?))
     ORDER BY VouID`,
  ).all(AccountID, theirNo, CompanyID, before?.VouID ?? 0, JSON.stringify(same)) as unknown as VoucherRow[];
  const first = others.find((row) => yearOfTheirs({ ...row, records: readTyped(row.data) as VoucherRecords }) === year);
  if (!first) return;
  const paper = `${store.get('VoucherType', first.VoucherTypeID)?.VoucherName} ${first.FullNo}`;
  askFirst(
    context,
    `Bill ${theirNo} of "${store.get('Account', AccountID)?.AccountName}" is entered already, as ${paper} of ${dashedDay(first.VouDate)}. Entered twice, it counts twice in stock, debts and taxes.`,
  );
}
