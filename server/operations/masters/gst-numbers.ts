import { cleanGstNumber, gstNumberProblem } from '../../../src/app/core/gst-number.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { askFirst, type Context, type Place, Refusal } from '../../basics/context.ts';
import type { Store } from '../../basics/store.ts';
import { isUnderGST } from '../../masters/business/gst.ts';
import { booksBegin, locationCompanyOf } from '../../masters/parties/company.ts';
import { numberBegins } from '../../masters/parties/gst-number-of-place.ts';
import { numberOfPlace, numbersInUse } from '../../masters/parties/gst-party.ts';
import { mendBusinessHeads } from '../../masters/parties/paper-heads.ts';

/*
 * What follows when somebody changes the GST number of a place, or the day from which it holds: bills and returns that were written
 * until then may stay as they are only if the number before was right.
 */

/** Companies count their bills apart: under one GST number a return would find two with the same number. */
export function refuseSharedNumber(store: Store, own: number, GSTNo: string): void {
  const other = store
    .list('Company')
    .find(({ CompanyID }) => CompanyID !== own && numbersInUse(store, CompanyID).includes(GSTNo));
  if (other) throw new Refusal(`${GSTNo} is the GST number of ${other.CompanyName}.`);
}

/**
 * Whoever types another GST number either mends the one before, for all bills, or has got a new one. The day tells which. `before` has
 * the numbers of the place until now, by the days on which they began.
 */
export function followNumbers(context: Context, place: Omit<Place, 'year'>, before: ReadonlyMap<string, string>): void {
  const { store } = context;
  const inUse = numbersInUse(store, place.CompanyID);
  for (const [day, number] of before) {
    const now = numberOfPlace(store, place, day);
    if (number && !inUse.includes(number)) mendNumber(context, place, number, now);
  }
  const [[day, first]] = before;
  // Whoever was under GST from the beginning had a number all the time, also if he types it late.
  const wasRight = first ? inUse.includes(first) : !isUnderGST(store, booksBegin(store, place.CompanyID));
  if (wasRight && numberOfPlace(store, place, day) !== first) askForDay(context, place, first);
}

/** Whether returns tell of any voucher under a number, or of a place. */
const isFiled = ({ database }: Context, CompanyID: number, field: 'OwnGSTNo' | 'LocationID', value: string | number) =>
  !!database
    .prepare(`SELECT 1 FROM vouchers WHERE CompanyID = ? AND ${field} = ? AND GSTTrade <> '' LIMIT 1`)
    .get(CompanyID, value);

/** A number that the company has never had gives way on all that was written under it, wherever that was. */
function mendNumber(context: Context, { CompanyID, LocationID }: Omit<Place, 'year'>, wrong: string, right: string) {
  const { store, database } = context;
  const name = store.names('Location').get(LocationID);
  if (isFiled(context, CompanyID, 'OwnGSTNo', wrong))
    askFirst(
      context,
      `Was ${wrong} wrong from the beginning? Then all bills of "${name}" so far count under ${right || 'no number'}. If it was right until now, cancel, and enter in "GST No From" the day on which that changes.`,
    );
  if (!right) return;
  mendBusinessHeads(database, CompanyID, wrong, right);
  for (const table of ['vouchers', 'deleted_vouchers'])
    database
      .prepare(`UPDATE ${table} SET OwnGSTNo = ? WHERE CompanyID = ? AND OwnGSTNo = ?`)
      .run(right, CompanyID, wrong);
}

/**
 * A place that leaves the number of others keeps its earlier bills there, but those that are typed late need a day to go by. Whoever has
 * typed one has said it.
 */
function askForDay(context: Context, place: Omit<Place, 'year'>, before: string): void {
  const { store } = context;
  const { CompanyID, LocationID } = place;
  const hasDay = numberBegins(store.get('LocationCompany', locationCompanyOf(store, place)));
  if (hasDay || !isFiled(context, CompanyID, 'LocationID', LocationID)) return;
  const name = store.names('Location').get(LocationID);
  askFirst(
    context,
    `"${name}" has worked ${before ? `under ${before}` : 'without a GST number'} until now. "GST No From" tells since when it has its own number: without a day, bills that are typed late count under that, too. Save without a day?`,
  );
}

/**
 * A number of a customer or supplier that can be nobody's was mistyped, and gives way on all that bears it. One that can be somebody's
 * stays there: he may have got another one since. So does one of another state, by which the taxes of the bill were reckoned.
 */
export function mendParty({ database }: Context, before: Data | undefined, { AccountID, Detail }: Data): void {
  const [wrong, right] = [before?.Detail?.GSTNo, Detail?.GSTNo].map(cleanGstNumber);
  if (!right || !gstNumberProblem(wrong) || gstNumberProblem(right)) return;
  for (const table of ['vouchers', 'deleted_vouchers'])
    database
      .prepare(`UPDATE ${table} SET GSTNo = ? WHERE AccountID = ? AND GSTNo = ? AND StateCode = ?`)
      .run(right, AccountID, wrong, right.slice(0, 2));
}
