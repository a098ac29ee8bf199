import { isReturn, type VoucherKind } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { BDDTO } from '../../../src/app/core/records/voucher.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { askFirst, type Context, Refusal } from '../../basics/context.ts';
import { prepared } from '../../basics/database.ts';
import { today } from '../../basics/time.ts';
import { number } from '../../basics/values.ts';
import { namedPlaces } from '../../masters/parties/company.ts';
import { numberOfPlace, numbersOn } from '../../masters/parties/gst-party.ts';
import { openLine } from '../earlier/open-lines.ts';
import { dateOf } from '../record/requests.ts';
import { kindIn, kindOfSeries } from '../record/series.ts';
import type { ScreenState, Sides, Voucher, VoucherBefore, VoucherRow } from '../record/voucher.ts';
import { sentWith } from '../stock/between-own-numbers.ts';

/*
 * A business has a GST number in each state, and files returns for each. What one of them has taxed can only be taken back by the
 * same one, and goods between two of them are sold.
 */

/** A row of an earlier document that a voucher goes on with. */
interface Source {
  row: BDDTO;
  VouID: number;
  kind: VoucherKind;
}

/**
 * Refuses to take back what another number has sold or bought, and to bill what has left or come under one. Numbers that the business
 * has given up by the `day` of the voucher file no returns any more, so their goods are anybody's.
 */
export function refuseOtherNumber(
  { database, store, place }: Context,
  kind: VoucherKind,
  sources: readonly Source[],
  day: string,
): void {
  const own = numberOfPlace(store, place, day);
  const inUse = numbersOn(store, place.CompanyID, day);
  const find = prepared(database, 'SELECT * FROM vouchers WHERE VouID = ?');
  for (const { row, VouID, kind: source } of sources) {
    // Nothing else goes on with a bill at the counter than what comes back of it.
    const isBack = isReturn(kind) || (!!kind.pos && source.type === 'Sale');
    if (!isBack && !source.unbilled) continue;
    const { OwnGSTNo, VoucherTypeID, FullNo, LocationID } = find.get(VouID) as unknown as VoucherRow;
    if (OwnGSTNo === own || !inUse.includes(OwnGSTNo)) continue;
    const isWriter = (pair: Data) => pair.LocationID === LocationID;
    const places = namedPlaces(store).filter(
      (pair) => pair.CompanyID === place.CompanyID && numberOfPlace(store, pair, day) === OwnGSTNo,
    );
    // Of several shops under one number, the one that wrote the paper comes first.
    const [first] = places.toSorted((one, other) => Number(isWriter(other)) - Number(isWriter(one)));
    const isOpen = (pair: Data) => !isOn(store.get('Location', pair.LocationID)?.IsInactive);
    const open = isOpen(first) ? first : places.find(isOpen);
    const name = `"${(open ?? first).LocationsCompanies}"`;
    const there = open ? name : `${name}, which is closed and has to be opened for it`;
    const paper = `${store.get('VoucherType', VoucherTypeID)?.VoucherName} ${FullNo}`;
    throw new Refusal(
      `"${row.ProductName}" stands in ${paper}, under GST number ${OwnGSTNo}. ${isBack ? 'Enter the return' : 'Bill it'} at ${there}.`,
    );
  }
}

/** The same for goods that somebody has just taken back at the counter: he learns it while the customer shows him his bill. */
export function refuseBackHere(
  context: Context,
  state: ScreenState,
  rows: readonly BDDTO[],
  before: readonly BDDTO[],
): void {
  const known = new Set(before.map(({ BillingID }) => BillingID));
  const back = rows.filter((row) => isOn(row.IsReturn) && number(row.RefBillingID) && !known.has(row.BillingID));
  refuseOtherNumber(
    context,
    kindIn(context, state),
    back.map((row) => openLine(context, row.RefBillingID)),
    dateOf(state) || today(),
  );
}

/** By what the GST returns tell one party from another. */
const keyOf = ({ GSTNo, PartyKind, StateCode }: Sides | VoucherRow): string => [GSTNo, PartyKind, StateCode].join();

/** Refuses a return of bills that were taxed otherwise: it can stand in one place of the GST returns only. */
export function refuseOtherSides({ database }: Context, { kind, sides }: Voucher, sources: readonly Source[]): void {
  if (!isReturn(kind) || !sides) return;
  const find = database.prepare('SELECT * FROM vouchers WHERE VouID = ?');
  for (const { row, VouID } of sources) {
    const bill = find.get(VouID) as unknown as VoucherRow;
    if (bill.PartyKind && keyOf(bill) !== keyOf(sides))
      throw new Refusal(
        `"${row.ProductName}" comes from a bill of another GST number or state of this party. Enter a return of its own for it.`,
      );
  }
}

/** Goods that go from one GST number to another are taxed like any others. A transfer bears no tax, and no return tells of it. */
export function askAboutTransfer(voucher: Voucher, context: Context, before?: VoucherBefore): void {
  const { store } = context;
  const { LocationTransferID } = voucher.records.BMDTO;
  if (before?.records.BMDTO.LocationTransferID === LocationTransferID) return;
  const there = store.get('LocationCompany', LocationTransferID)!;
  const [own, theirs] = [voucher, there].map((place) => numberOfPlace(store, place, voucher.VouDate));
  if (own === theirs || !own || !theirs) return;
  askFirst(
    context,
    `"${there.LocationCompanyName}" has a GST number of its own, and goods between two numbers bear tax. Send them with an invoice: bill "${there.LocationCompanyName}" as a customer.`,
  );
}

/** What came from another place of the company costs what it had cost there. Only the invoice that has sent it knows that. */
export function askAboutSender(voucher: Voucher, context: Context, before?: VoucherBefore): void {
  const { kind, sides, records } = voucher;
  const DocNo = String(records.TDTO.DocNo ?? '').trim();
  if (kind.name !== 'Purchase' || !sides || before?.records.TDTO?.DocNo === records.TDTO.DocNo) return;
  if (sentWith(context.database, voucher, sides, before) !== 0) return;
  const problem = DocNo ? `has written no invoice "${DocNo}" to this place` : 'belongs to your company';
  askFirst(
    context,
    `"${context.store.get('Account', voucher.AccountID)?.AccountName}" ${problem}. Enter the number that stands on its invoice: without that, nobody knows what these goods have cost.`,
  );
}

/** Who brings another GST number or state into a bill learns which of its returns still have the old one. */
export function askAboutReturns({ sides }: Voucher, context: Context, before: VoucherBefore): void {
  const { database, store } = context;
  if (!sides || !before.PartyKind || keyOf(before) === keyOf(sides)) return;
  const returns = database
    .prepare(
      `SELECT DISTINCT vouchers.*, coalesce(taken.SoldKind, vouchers.PartyKind) AS countedKind,
         coalesce(taken.SoldState, vouchers.StateCode) AS countedState, taken.Qty < 0 AS isBackHere
       FROM items AS own JOIN items AS taken ON taken.RefBillingID = own.BillingID
       JOIN vouchers ON vouchers.VouID = taken.VouID WHERE own.VouID = ? AND NOT IsCancelled`,
    )
    .all(before.VouID) as unknown as (VoucherRow & Data)[];
  // What came back at the counter counts under the number of its bill, but as the party that this was written to.
  const isOther = (row: VoucherRow & Data) =>
    isReturn(kindOfSeries(store, row.VoucherTypeID))
      ? keyOf(row) !== keyOf(sides)
      : row.isBackHere && (row.countedKind !== sides.PartyKind || row.countedState !== sides.StateCode);
  const others = returns
    .filter(isOther)
    .map(({ VoucherTypeID, FullNo }) => `${store.get('VoucherType', VoucherTypeID)?.VoucherName} ${FullNo}`);
  if (others.length)
    askFirst(
      context,
      `Goods of this bill came back under the GST number or state that the party had before. Choose its account again in ${others.join(', ')}, too.`,
    );
}
