import { follows, isReturn, type VoucherKind } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { BDDTO } from '../../../src/app/core/records/voucher.ts';
import { takesMinus } from '../../../src/app/core/voucher-rules.ts';
import { inWholeRupees } from '../../../src/app/core/whole-rupees.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { dashedDay } from '../../../src/app/kit/dates.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { askFirst, type Context, Refusal } from '../../basics/context.ts';
import { number } from '../../basics/values.ts';
import { setup, voucherSettings } from '../../masters/business/settings.ts';
import { productsAt } from '../../masters/goods/products.ts';
import { firstBack, foreignRows, openLine, piecesFor, takenFreeOf, takenOf } from '../earlier/open-lines.ts';
import { leftAfter, takenOffIn } from '../earlier/foot-discounts.ts';
import { buyerIn, leftBeside, type SoldLine, soldLines } from '../earlier/sold-lines.ts';
import { refuseExchange } from '../form/counter.ts';
import { nothingOut } from '../form/goods-back.ts';
import { figures, isAsSaved } from '../prices/price-of-a-row.ts';
import { priced, sharesOfCharges } from '../prices/price-of-all-rows.ts';
import { newTaxes } from '../prices/taxes-of-another-day.ts';
import { madeUpFor } from '../money/deposits.ts';
import { currencyOf, isInWholeUnits } from '../record/currency.ts';
import { rowsBefore } from '../record/stored-rows.ts';
import { cessOf, countOf, piecesOf, totalOf } from '../record/sums-of-rows.ts';
import type { Voucher, VoucherBefore } from '../record/voucher.ts';
import { settingsOf } from '../record/written-with.ts';
import { refuseOtherNumber, refuseOtherSides } from './gst-number-checks.ts';

/*
 * What the rows of a voucher have to keep: they come to what they say, and take no more of other documents than these have.
 */

/** Goods come back by a return, or at the counter, where the business wants that. */
export function checkGoodsBack(voucher: Voucher, context: Context, before?: VoucherBefore): void {
  const { kind, items, VoucherTypeID, AccountID } = voucher;
  const isBack = (row: Data) => kind.pos && isOn(row.IsReturn);
  const settings = voucherSettings(context.store, VoucherTypeID);
  if (items.some((row) => number(row.Qty) < 0 && !takesMinus({ kind, settings }, row)))
    throw new Refusal('Qty cannot be negative.');
  const saved = rowsBefore(before);
  const isAsBefore = (row: BDDTO) =>
    AccountID === before?.AccountID && saved.get(row.BillingID)?.ProductID === row.ProductID;
  for (const row of items.filter((own) => isReturn(kind) || isBack(own)))
    if (!number(row.RefBillingID) && !isAsBefore(row)) refuseUnnamed(context, voucher, row, before);
  if (!items.some(isBack)) return;
  // Goods would else be sold at what was paid for them some day.
  const odd = items.find((row) => isBack(row) && number(row.Qty) > 0);
  if (odd)
    throw new Refusal(`"${odd.ProductName}" comes back in this row. To sell it, delete the row and add it anew.`);
  if (isOn(setup(context.store).Company.DisableSalesReturnInPOS) && !before)
    throw new Refusal('Goods are not taken back at the counter.');
  if (!before?.items.some(isBack)) refuseExchange(context, AccountID);
}

/**
 * What somebody has bought here, or a supplier has sent, goes back from its bill. He would else be paid for it once more, or at another
 * price. What other rows of this voucher take back already is no longer out.
 */
function refuseUnnamed(
  context: Context,
  { kind, items, AccountID: party }: Voucher,
  row: BDDTO,
  before?: VoucherBefore,
) {
  const { ProductID, BatchID, ProductName } = row;
  const isOut = ({ BillingID, Pending, row: sold }: SoldLine) =>
    leftBeside(
      Pending,
      sold,
      items.filter(({ RefBillingID }) => RefBillingID === BillingID),
    ) > 0;
  const line = soldLines(context, kind, party, { ProductID, BatchID }, before?.VouID).find(isOut);
  if (line)
    throw new Refusal(
      `"${ProductName}" stands on ${line.VoucherType} ${line.FullNo}. Delete the row and take it back anew: it then comes from there.`,
    );
  const found = nothingOut(context, kind, buyerIn(context, party), { ProductID, BatchID });
  if ('problem' in found) throw new Refusal(found.problem);
  if (found.asks) askFirst(context, found.told);
}

/** Which taxes a row bears. */
const taxesOf = ({ Tax1Amount, IGSTAmount }: BDDTO): string =>
  number(IGSTAmount) ? 'IGST' : number(Tax1Amount) ? 'CGST' : '';

/** Amounts and taxes follow from the rows, as they would be reckoned here. */
export function checkAmounts(voucher: Voucher, context: Context, before?: VoucherBefore): void {
  const { kind, items, expenses, Amount, records, AccountID, VoucherTypeID, VouDate, sides } = voucher;
  const settings = voucher.settings ?? settingsOf(context, { VT: { VoucherTypeID } });
  const step = number(setup(context.store).Company.RoundGrandTotalTo);
  const currency = currencyOf(context.store, records.TDTO);
  const total = totalOf(items, expenses);
  const bill = { kind, AccountID, ...currency, except: before?.VouID };
  const madeUp = madeUpFor(context, bill, items);
  // What was rounded otherwise before may stay so.
  const wasOff = before && roundTo(before.Amount - totalOf(before.items, before.records.ExpensesCombo ?? []), 2);
  if (wasOff === undefined || wasOff !== roundTo(Amount - total, 2))
    checkRounding(total - madeUp, Amount, { step, isSale: kind.trade === 'sells', ForexRate: currency.ForexRate });
  const saved = rowsBefore(before);
  const onItsDay = productsAt(context, VouDate);
  const changed = newTaxes(context, kind, before?.VouDate ?? VouDate, VouDate);
  const rows = priced(context, { ...records, AMDto: { AccountID }, VT: { VoucherTypeID } }, items, sides);
  const isWhole = isInWholeUnits(kind, settings, currency);
  const expected = isWhole ? inWholeRupees(rows) : rows;
  // They were shared before the first rows took what was missing to whole rupees.
  const charges = sharesOfCharges(context, kind, settings, isWhole ? rows : items, expenses);
  items.forEach((row, index) => {
    // What was right when it was saved stays so, whatever has become of the party since, but for a day of other taxes.
    const old = changed(row) ? undefined : saved.get(row.BillingID);
    if (isAsSaved(row, old)) return;
    if (Math.abs(number(row.ExpenseAmount) - charges[index]) > 0.05)
      throw new Refusal('The charges are not shared by the rows. Please check the voucher.');
    const { GSTRate, Tax3Rate } = onItsDay(context.store.get('Product', row.ProductID)!);
    // Goods go back at the tax at which they came.
    const came =
      (isReturn(kind) || isOn(row.IsReturn)) && row.RefBillingID ? [openLine(context, row.RefBillingID).row] : [];
    const isTaxed = [{ GSTRate, Tax3Rate }, ...came, ...(old?.ProductID === row.ProductID ? [old!] : [])].some(
      (given) => number(given.GSTRate) === number(row.GSTRate) && cessOf(given) === cessOf(row),
    );
    if (!isTaxed)
      throw new Refusal(`"${row.ProductName}" is taxed at ${GSTRate}% on this day. Delete its row and choose it anew.`);
    const agrees = (field: (typeof figures)[number]) =>
      Math.abs(number(expected[index][field]) - number(row[field])) <= 0.05;
    if (figures.every(agrees)) return;
    // Somebody has corrected the state of the party, or what it is to GST. A row without taxes may also be one that was not calculated.
    if (taxesOf(expected[index]) !== taxesOf(row) && (taxesOf(row) || agrees('TaxableAmount')))
      throw new Refusal(
        `"${context.store.get('Account', AccountID)?.AccountName}" is taxed otherwise by now than when this was begun. Choose its account again, then save.`,
      );
    throw new Refusal('The rows are not calculated up to the end. Please check the voucher.');
  });
}

/** What other vouchers have taken over stays in the rows from which they took it. */
function refuseMissing(
  { items, expenses, AccountID, VouDate }: Voucher,
  context: Context,
  before?: VoucherBefore,
): void {
  const kept = leftAfter(takenOffIn(items, expenses));
  const keptBefore = before ? leftAfter(takenOffIn(before.items, before.records.ExpensesCombo ?? [])) : 1;
  const rows = new Map(items.map((row) => [row.BillingID, row]));
  for (const old of rowsBefore(before).values()) {
    const { BillingID, ProductID, ProductName } = old;
    const taken = takenOf(context, BillingID!);
    const row = rows.get(BillingID);
    // In the unit that the row had: an order of boxes may become one of pieces.
    const part = row ? piecesFor(row, old) : 0;
    const left = (quantity: number) => roundTo(Math.abs(quantity) * part, 4);
    // More may be delivered than was ordered. Nobody has to order that afterwards.
    const wanted = Math.min(taken, Math.abs(countOf(old)));
    if (taken && (!row || row.ProductID !== ProductID || left(countOf(old, [row])) < wanted))
      throw new Refusal(`${taken} of "${ProductName}" are already imported in other voucher.`);
    const free = takenFreeOf(context, BillingID);
    if (left(number(row?.Free)) < Math.min(free, Math.abs(number(old.Free))))
      throw new Refusal(`${free} free pieces of "${ProductName}" are already imported in other voucher.`);
    const back = row && taken && firstBack(context, BillingID);
    if (!back) continue;
    if (VouDate > back && VouDate > before!.VouDate)
      throw new Refusal(
        `Some of "${ProductName}" went back on ${dashedDay(back)}, so this voucher cannot be of a later day.`,
      );
    // The other one would owe all of it, while the credit for what came back stays with the first.
    if (AccountID !== before?.AccountID)
      throw new Refusal(`Some of "${ProductName}" went back in the name of its party, so that stays.`);
    if (costsAnother(row, old))
      throw new Refusal(`Some of "${ProductName}" went back at the price of this voucher, so that stays.`);
    if (Math.abs(kept - keptBefore) * number(old.NetAmount) > 0.02)
      throw new Refusal(
        `Some of "${ProductName}" went back with its share of what the foot of this voucher takes off, so that share stays.`,
      );
  }
}

/** Whether one of a row costs more or less than before. Its amounts are rounded, and so is what they say of one. */
function costsAnother(row: BDDTO, old: BDDTO): boolean {
  const [quantity, before] = [number(row.Qty) * piecesFor(row, old), number(old.Qty)];
  const change = number(row.TaxableAmount) / (quantity || 1) - number(old.TaxableAmount) / (before || 1);
  return Math.abs(change) * Math.min(quantity, before) > 0.02;
}

/** Rows take over no more of an earlier line than is open, and nothing else than what stands there. `had` are those of before. */
function refuseTaken(
  { kind }: Voucher,
  line: ReturnType<typeof openLine>,
  own: readonly BDDTO[],
  had: readonly BDDTO[],
) {
  const { row, Pending, PendingFree } = line;
  const isOwned = line.kind.name === 'Stock Inward' && !line.kind.unbilled;
  const comesBack = !!kind.pos && own.every((back) => isOn(back.IsReturn));
  const fits = comesBack ? line.kind.type === 'Sale' && number(row.Qty) >= 0 : follows(kind, line.kind) && !isOwned;
  if (!fits) throw new Refusal(`A ${kind.type} cannot go on with a ${line.kind.type}.`);
  // Goods that left with a note could else be billed as cheaper ones.
  const other = own.find(({ ProductID }) => ProductID !== row.ProductID);
  if (other)
    throw new Refusal(
      `"${other.ProductName}" cannot go on with "${row.ProductName}". Delete the row, and add it anew.`,
    );
  // More may be sold than was ordered, but goods that left with a note are billed once, and come back once.
  const isBound = line.kind.unbilled || isReturn(kind) || comesBack;
  const inLine = (countIn: (part: BDDTO) => number, rows = own) =>
    Math.abs(
      roundTo(
        rows.reduce((all, part) => all + countIn(part) * piecesFor(part, row), 0),
        4,
      ),
    );
  const count = (part: BDDTO) => countOf(row, [part]);
  const quantity = inLine(count);
  // Nobody means to bill again, or to take back, what somebody else has a moment ago.
  if (Pending <= 0 && quantity > inLine(count, had))
    throw new Refusal(`Nothing of "${row.ProductName}" is open any more: another voucher has taken it over.`);
  // Told in the unit in which they go back.
  const open = roundTo(Pending / piecesFor(own[0], row), own[0].UnitID === row.UnitID ? 4 : 2);
  if (isBound && quantity > Pending) throw new Refusal(`Only ${open} of "${row.ProductName}" are open.`);
  if (isBound && inLine(({ Free }) => number(Free)) > PendingFree)
    throw new Refusal(`Only ${PendingFree} free pieces of "${row.ProductName}" are open.`);
}

/** Nothing comes back before the day on which it left. `sources` are the lines from which a voucher goes on. */
function refuseTooEarly({ kind, VouDate }: Voucher, sources: readonly ReturnType<typeof openLine>[]): void {
  const isBack = (source: VoucherKind) => isReturn(kind) || (!!kind.pos && source.type === 'Sale');
  const early = sources.find((source) => source.VouDate > VouDate && isBack(source.kind));
  if (!early) return;
  const { row, kind: source, VouDate: day } = early;
  throw new Refusal(
    `"${row.ProductName}" stands on a ${source.type} of ${dashedDay(day)}. It cannot ${kind.trade === 'buys' ? 'go' : 'come'} back before that day.`,
  );
}

/** Other vouchers stand on the rows of this one, and it stands on those of others, which belong to the same party. */
export function checkLines(voucher: Voucher, context: Context, before?: VoucherBefore): void {
  const { items, AccountID } = voucher;
  refuseMissing(voucher, context, before);
  const saved = rowsBefore(before);
  const taken = Map.groupBy(items, (row) => number(row.RefBillingID));
  taken.delete(0);
  const sources = [...taken.keys()].map((source) => openLine(context, source, before?.VouID));
  for (const source of sources) {
    const { BillingID } = source.row;
    const had = [...saved.values()].filter((old) => number(old.RefBillingID) === BillingID);
    refuseTaken(voucher, source, taken.get(number(BillingID))!, had);
  }
  const known = new Set([...saved.values()].map(({ RefBillingID }) => number(RefBillingID)));
  const added = sources.filter(({ row }) => !known.has(number(row.BillingID)));
  refuseOtherNumber(context, voucher.kind, added, voucher.VouDate);
  refuseOtherSides(context, voucher, added);
  // A return that was saved otherwise some day can still be corrected.
  refuseTooEarly(voucher, before && voucher.VouDate >= before.VouDate ? added : sources);
  const fresh = items.filter((row) => AccountID !== before?.AccountID || !saved.has(row.BillingID));
  const [foreign] = foreignRows(context, fresh, AccountID);
  if (foreign)
    throw new Refusal(`"${foreign.ProductName}" comes from ${foreign.Source}. Delete the row, or choose that party.`);
}

/** Whether so much of a product's first unit is traded: pieces are whole, cables are not. */
const isTradable = ({ Decimals }: Data, quantity: unknown): boolean =>
  Decimals === undefined ||
  Decimals === null ||
  Decimals === '' ||
  roundTo(number(quantity), number(Decimals)) === number(quantity);

/**
 * Refuses quantities in smaller parts than those in which a product is traded: half a box of ten is five whole pieces. Whole boxes are
 * sold whatever they hold, such as 15.5 square feet of tiles. What another document has left in parts has to go on in them.
 */
export function refuseParts(
  { store }: Context,
  { ProductID, Conversion }: BDDTO,
  quantities: readonly unknown[],
  source?: BDDTO,
): void {
  const product = store.get('Product', ProductID) ?? {};
  const isWhole = (holds: unknown) => (Qty: unknown) =>
    Number.isInteger(number(Qty)) || isTradable(product, piecesOf({ Qty, Conversion: holds }));
  if (quantities.every(isWhole(Conversion))) return;
  if (source && ![source.Qty, source.Free].every(isWhole(source.Conversion))) return;
  const places = number(product.Decimals);
  const parts = places ? `with ${places} places after the point at most` : 'in whole numbers';
  throw new Refusal(`"${product.ProductName}" is counted ${parts}. Its "Decimals" say so.`);
}

/**
 * Products say in how small parts they are traded. What a row had already it may keep. A count says what lies there, whatever parts are
 * missing.
 */
export function checkPlaces({ kind, items }: Voucher, context: Context, before?: VoucherBefore): void {
  const saved = rowsBefore(before);
  const isCount = kind.name === 'Physical Stock';
  for (const row of items) {
    const Qty = isCount ? row.CountedQty : row.Qty;
    if (saved.get(row.BillingID)?.[isCount ? 'CountedQty' : 'Qty'] === Qty) continue;
    const source = number(row.RefBillingID) ? openLine(context, row.RefBillingID, before?.VouID) : undefined;
    refuseParts(context, row, [Qty, row.Free], source?.row);
  }
}

/** What a total is rounded by: how the business rounds, whose bill it is, and what one of its currency is worth. */
interface Rounding {
  /** Totals are multiples of this; 0 for whole rupees. */
  step: number;
  isSale: boolean;
  ForexRate: number;
}

/**
 * Refuses an amount that the rows do not give. Suppliers round their bills as they like, up to five rupees. On a sale each
 * paisa that is rounded off is given away, so it is rounded as the book says and no further.
 */
function checkRounding(total: number, Amount: number, { step, isSale, ForexRate }: Rounding): void {
  const off = roundTo(Math.abs(total - Amount) * ForexRate, 2);
  if (off >= Math.max(5, step + 0.5))
    throw new Refusal('The amount does not match the rows. Please check the voucher.');
  const isMultiple = step > 0 && off < step && roundTo(Amount % step, 2) === 0;
  if (isSale && off > 0.5 && !isMultiple)
    throw new Refusal(`"Round Off" goes to ${step > 1 ? `multiples of ${step}` : 'the nearest rupee'} and no further.`);
}
