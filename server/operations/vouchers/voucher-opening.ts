import { idOf } from '../../../src/app/core/constants/screens.ts';
import { voucherKinds } from '../../../src/app/core/constants/voucher-kinds.ts';
import { at, type Context, type Handler, Refusal } from '../../basics/context.ts';
import { prepared } from '../../basics/database.ts';
import { dayOf, firstDayOf, lastDayOf, today, yearOf } from '../../basics/time.ts';
import { number } from '../../basics/values.ts';
import { demand, ownVouchers, workplaces } from '../../masters/business/rights.ts';
import { changeable } from '../../vouchers/checks/who-may-change.ts';
import { openLine } from '../../vouchers/earlier/open-lines.ts';
import { begunFrom, opened, rowsToChange, usedUp } from '../../vouchers/form/opened-vouchers.ts';
import { leftOnAccount } from '../../vouchers/money/left-on-account.ts';
import { billingID, itemsOf } from '../../vouchers/record/stored-rows.ts';
import { stored } from '../../vouchers/record/stored-vouchers.ts';
import { frameOf } from '../../vouchers/saving/numbers.ts';

/** How a stored voucher comes to a screen: to be read, to be changed, or as the beginning of another one. */
export const openingOperations: Record<string, Handler> = {
  /**
   * A number means the voucher of one's own place, if it has one. Numbers begin anew each year: before its first one comes the last
   * of the year before. Account holders leaf through their own vouchers.
   */
  GetPreviousNextEqualVouIDDetail: ({ VoucherTypeID, VouDate, VouNo, Type }, context) => {
    const { database, place, caller } = context;
    const [compare, order] = { P: ['<', 'DESC'], N: ['>', 'ASC'], E: ['=', 'ASC'] }[Type as 'P' | 'N' | 'E'] ?? [];
    if (!compare) return 0;
    const inYear = 'VoucherTypeID = ? AND CompanyID = ? AND FinYear = ?';
    const found = database.prepare(
      `SELECT VouID FROM vouchers WHERE ${inYear} AND VouNo ${compare} ? AND (? OR AccountID = ?) AND ${ownVouchers(context)}
       ORDER BY Frame = ? DESC, LocationID = ? DESC, VouNo ${order} LIMIT 1`,
    );
    const frameOn = (VouDate: string) => frameOf(context, { VoucherTypeID: Number(VoucherTypeID), VouDate });
    const find = (day: string, from: number) =>
      found.get(
        VoucherTypeID,
        place.CompanyID,
        yearOf(day),
        from,
        Number(caller.kind === 'User'),
        caller.id,
        frameOn(day),
        place.LocationID,
      )?.VouID;
    const day = dayOf(VouDate) || today();
    const near = find(day, Number(VouNo) || 0);
    if (near || Type === 'E') return near ?? 0;
    const year = yearOf(day);
    // Where the prefix of a place has changed within the year, its numbers begin anew as well.
    const others = database.prepare(
      `SELECT 1 FROM vouchers WHERE ${inYear} AND VouDate ${compare} ? AND Frame <> ? AND LocationID = ? LIMIT 1`,
    );
    if (others.get(VoucherTypeID, place.CompanyID, year, day, frameOn(day), place.LocationID)) return 0;
    const [last, next] = [lastDayOf(year - 1), firstDayOf(year + 1)];
    return (Type === 'P' ? find(last, Number.MAX_SAFE_INTEGER) : find(next, 0)) ?? 0;
  },

  FillVoucherDetails: ({ VVDTO: asked, Company }, context) => {
    const voucher = stored(context, asked.TDTO?.VouID);
    demand(context, 'CanView', ...voucher.kind.screens);
    if (asked.ImportMode) return begunFrom(context, voucher, asked);
    const reply = opened(context, voucher, asked);
    // Whoever sits elsewhere reads whose it is: it has the prices, the goods and the taxes of its own place.
    const isElsewhere = voucher.LocationID !== number(Company?.LocationID);
    const WrittenAt = (isElsewhere && context.store.get('Location', voucher.LocationID)?.LocationName) || '';
    const isBill = voucher.kind.type === 'Sale' || voucher.kind.type === 'Purchase';
    const StaysOnAccount = isBill ? leftOnAccount(context.database, voucher.VouID, voucher.AccountID) : '';
    return { ...reply, VVDTO: { ...reply.VVDTO, WrittenAt, StaysOnAccount } };
  },

  EditVoucher: ({ VouID }, context) => {
    const voucher = changeable(context, VouID, 'CanEdit', 'Edit');
    if (voucher.IsCancelled) throw new Refusal('This voucher is cancelled.');
    const rows = rowsToChange(context, voucher).map((row) => ({
      ...row,
      BillingID: billingID(context),
      OldBillingID: row.BillingID,
    }));
    return { Message: '', BDList: rows };
  },
  CancelEditVoucher: () => '',

  MakeInvoice: ({ VouID }, context) => {
    const voucher = stored(context, VouID);
    const { becomes } = voucher.kind;
    if (!becomes || voucher.IsCancelled) throw new Refusal('This voucher cannot be converted.');
    const rows = itemsOf(context, VouID);
    if (!rows.some((row) => openLine(context, row.BillingID).Pending > 0)) throw new Refusal(usedUp);
    const [only, other] = becomes.map((name) => idOf(voucherKinds[name].screens[0]));
    // A delivery note of the counter goes on there or at the desk, as the person chooses.
    const IsUsed = voucher.kind.name === 'Sale Challan';
    return { Message: '', IsUsed, ScreenID: other ? invoiceOrOrder[voucher.kind.trade!] : only };
  },

  /** A report can tell of several companies. The screen of a voucher opens for its own. */
  GetVoucherTypeDetails: ({ VouID }, context) => {
    const { VoucherTypeID, CompanyID } = stored(inItsCompany(context, VouID), VouID);
    return { VVDTO: { VT: context.store.get('VoucherType', VoucherTypeID) }, CompanyID };
  },
};

/** The caller as if he worked for the company of a voucher, if it is one of his. */
function inItsCompany(context: Context, VouID: unknown): Context {
  const voucher = prepared(context.database, 'SELECT CompanyID FROM vouchers WHERE VouID = ?').get(number(VouID));
  const own = workplaces(context, 'Company').find(({ CompanyID }) => CompanyID === voucher?.CompanyID);
  return at(context, { CompanyID: own?.CompanyID });
}

/** What the client reads as a question in place of a screen: an invoice or another order? */
const invoiceOrOrder = { sells: 11111, buys: 22222 };
