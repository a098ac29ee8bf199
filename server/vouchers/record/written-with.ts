import { type Data, isOn } from '../../../src/app/kit/data.ts';
import type { Context, Place } from '../../basics/context.ts';
import { number } from '../../basics/values.ts';
import { isBoundElsewhere } from '../../masters/business/rights.ts';

/*
 * A voucher keeps what it was written with. Whoever corrects it may sit elsewhere, and the business may have changed its rules
 * since: only what he changes himself becomes something else.
 */

/**
 * The place of the voucher that a request is about: that of a stored one, and for a new one that of the person. What begins with
 * a stored voucher is a new one. Whoever may not know a voucher learns nothing of its place.
 */
export function placeOf(context: Context, { TDTO, ImportMode }: Data): Place {
  const { database, place, caller } = context;
  const id = isOn(ImportMode) ? 0 : number(TDTO?.VouID);
  const saved = id
    ? database.prepare('SELECT CompanyID, LocationID, AccountID FROM vouchers WHERE VouID = ?').get(id)
    : undefined;
  const isKnown =
    saved?.CompanyID === place.CompanyID &&
    !isBoundElsewhere(context, saved.LocationID) &&
    (caller.kind === 'User' || saved.AccountID === caller.id);
  return isKnown ? { ...place, LocationID: Number(saved.LocationID) } : place;
}
