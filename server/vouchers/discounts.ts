import { isReturn } from '../../src/app/core/constants/voucher-kinds.ts';
import type { BDDTO } from '../../src/app/core/records/voucher.ts';
import { discountForAll } from '../../src/app/core/voucher-rules.ts';
import { type Data, isOn } from '../../src/app/kit/data.ts';
import { roundTo } from '../../src/app/kit/numbers.ts';
import { type Context, Refusal } from '../context.ts';
import { taxIncluded, underLut } from '../masters/gst-party.ts';
import { detailsAt } from '../masters/products.ts';
import { mayChangeRates } from '../masters/roles.ts';
import { setup, voucherSettings } from '../settings.ts';
import { number } from '../values.ts';
import { rowsBefore } from './access.ts';
import { isRaised } from './below-zero.ts';
import { currencyOf } from './currency.ts';
import { givenAway, type Granted, percentOff } from './given-away.ts';
import { openCharges } from './open-charges.ts';
import { openLine } from './pending.ts';
import type { Voucher } from './posting.ts';

function grantedIn({ store }: Context, { kind, AccountID }: Voucher): Granted {
  const { CDRate, SPDRate } = store.get('Account', AccountID)?.Detail ?? {};
  const everybody = discountForAll(kind.type, kind.name === 'Sale Challan', setup(store).Company);
  return { CDRate: Math.max(number(CDRate), everybody), SPDRate: number(SPDRate) };
}

/** Where to look for a discount that is too high though the row's own is not. */
function whereElse({ Qty, Rate, DiscountAmount, SchemeAmount }: BDDTO, most: number): string {
  const own = percentOff(number(Qty) * number(Rate), number(DiscountAmount) + number(SchemeAmount));
  return own > most ? '' : ' Free pieces, and what is taken off below the rows, count as well.';
}

/** Products say how much of their worth is given away at most. What a row had already, it may keep. */
export function checkDiscounts(voucher: Voucher, context: Context, before?: Data): void {
  const { kind, items, expenses, LocationID } = voucher;
  if (kind.trade !== 'sells' || kind.internal || isReturn(kind)) return;
  const granted = grantedIn(context, voucher);
  const percentsOf = (rows: readonly BDDTO[], charges: readonly Data[]) =>
    // The amounts are rounded, the limit is not.
    givenAway(rows, charges, granted).map(({ worth, off }) => roundTo(percentOff(worth, off - 0.03), 4));
  const rates = percentsOf(items, expenses);
  const old: BDDTO[] = before?.items ?? [];
  const oldRates = percentsOf(old, before?.records.ExpensesCombo ?? []);
  items.forEach((row, index) => {
    const most = number(detailsAt(context.store.get('Product', row.ProductID) ?? {}, LocationID).MaxDiscountRate);
    const had = oldRates[old.findIndex(({ BillingID }) => BillingID === row.BillingID)] ?? 0;
    if (most && rates[index] > Math.max(most, had))
      throw new Refusal(
        `"${row.ProductName}" is sold with ${most} % discount at most: its "Max Disc%" says so.${whereElse(row, most)}`,
      );
  });
}

/**
 * A rate that is said to hold the tax gives the tax away, and a bill under LUT has none. Both are for those only whom the
 * business sells to in this way, as the account, an earlier document or the settings say.
 */
function refuseTaxation({ records, AccountID, VoucherTypeID }: Voucher, { store }: Context, agreed: unknown[]): void {
  const taxation = records.BMDDTO?.Taxation;
  const usual = number(store.get('Account', AccountID)?.Detail?.Taxation);
  if ([usual, ...agreed].includes(taxation)) return;
  if (taxation === underLut)
    throw new Refusal('This customer is billed without tax only if "Taxation" of the account says so.');
  const series = voucherSettings(store, VoucherTypeID);
  const mayBe =
    isOn(setup(store).PMSetup.EnableTaxInclusiveOption) ||
    isOn(series.TaxIncludedInProductRates) ||
    isOn(series.ShowTaxInclusiveOption);
  if (taxation === taxIncluded && !mayBe) throw new Refusal('The rates do not hold the tax here. It is added to them.');
}

/**
 * A special discount is an agreement with a party, and its box is there only then: an earlier document may have brought it, too.
 */
function refuseSpecial(
  { records, AccountID }: Voucher,
  { store, database }: Context,
  documents: readonly number[],
): void {
  if (!number(records.BMDTO?.SPDRate) || number(store.get('Account', AccountID)?.Detail?.SPDRate)) return;
  const agreed = database
    .prepare(
      `SELECT 1 FROM vouchers WHERE VouID IN (SELECT value FROM json_each(?)) AND AccountID = ? AND data ->> '$.BMDTO.SPDRate' > 0`,
    )
    .get(JSON.stringify(documents), AccountID);
  if (!agreed) throw new Refusal('This customer has no special discount. It is agreed in his account.');
}

/**
 * Free pieces and minus lines lower what a piece costs, as another rate does, and no column for discounts tells of them. What
 * came with another document was agreed there.
 */
export function checkGifts(voucher: Voucher, context: Context, before?: Data): void {
  const { kind, items, expenses, VoucherTypeID, AccountID, records } = voucher;
  const { store, caller } = context;
  if (!kind.trade || kind.internal || caller.kind !== 'User') return;
  const isOffered = isOn(voucherSettings(store, VoucherTypeID).FreeQtyRequired);
  const isTrusted = kind.trade === 'buys' || isReturn(kind) || mayChangeRates(context);
  const saved = rowsBefore(before);
  const sources = items.filter((row) => number(row.RefBillingID)).map((row) => openLine(context, row.RefBillingID));
  items.forEach(({ BillingID, RefBillingID, ProductID, ProductName, Free }) => {
    const own = saved.get(BillingID);
    const source = sources.find(({ row }) => row.BillingID === number(RefBillingID))?.row;
    const agreed = [own, source].map((row) => (row?.ProductID === ProductID ? number(row?.Free) : 0));
    if (number(Free) <= Math.max(...agreed)) return;
    if (!isOffered) throw new Refusal(`"${ProductName}": vouchers of this series have no free pieces.`);
    if (!isTrusted) throw new Refusal(`You cannot give away free pieces of "${ProductName}".`);
  });

  if (isTrusted) return;
  const dearer = items.find((row) => isRaised(row) && saved.get(row.BillingID)?.NetAmount !== row.NetAmount);
  if (dearer) throw new Refusal(`You cannot change the rate of "${dearer.ProductName}" by a discount below zero.`);
  const own = before?.AccountID === AccountID ? [before.records.BMDDTO?.Taxation] : [];
  refuseTaxation(voucher, context, [...own, ...sources.map(({ taxation }) => taxation)]);
  const documents = sources.map(({ VouID }) => VouID);
  refuseSpecial(voucher, context, [...documents, number(before?.VouID)]);
  const off = expenses.filter(({ AddLess }) => AddLess === '-');
  if (!off.length) return;
  const open = openCharges(context, documents, currencyOf(store, records.TDTO), before?.VouID);
  for (const { AccountID, OtherCharges, Amount } of off) {
    const own = (before?.records.ExpensesCombo as Data[])?.find((charge) => charge.AccountID === AccountID);
    if (number(Amount) > Math.max(number(own?.Amount), open.get(AccountID) ?? 0))
      throw new Refusal(`You cannot take anything off a bill by "${OtherCharges}".`);
  }
}
