import { isReturn } from '../../../src/app/core/constants/voucher-kinds.ts';
import { taxIncluded, underLut } from '../../../src/app/core/gst-taxes.ts';
import type { VoucherRecords } from '../../../src/app/core/records/voucher.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { type Context, Refusal } from '../../basics/context.ts';
import { number } from '../../basics/values.ts';
import { mayChangeRates } from '../../masters/business/roles.ts';
import { includesTax, voucherSettings } from '../../masters/business/settings.ts';
import { openCharges } from '../earlier/open-charges.ts';
import { openLine } from '../earlier/open-lines.ts';
import { currencyOf } from '../record/currency.ts';
import { counterHoldsTax } from '../record/series.ts';
import { rowsBefore } from '../record/stored-rows.ts';
import { sum } from '../record/sums-of-rows.ts';
import type { Voucher, VoucherBefore } from '../record/voucher.ts';
import { isRaised } from './below-zero.ts';

/*
 * What only those give away who may change rates. Free pieces, minus lines and the like lower what a piece costs, as another rate
 * does, and no column for discounts tells of them. What came with another document was agreed there.
 */

type Source = ReturnType<typeof openLine>;

/** Free pieces are given where the series has them, by those who may. */
function refuseFree(
  voucher: Voucher,
  { store }: Context,
  sources: readonly Source[],
  mayGive: boolean,
  before?: VoucherBefore,
) {
  const isOffered = isOn(voucherSettings(store, voucher.VoucherTypeID).FreeQtyRequired);
  const saved = rowsBefore(before);
  for (const { BillingID, RefBillingID, ProductID, ProductName, Free } of voucher.items) {
    const source = sources.find(({ row }) => row.BillingID === number(RefBillingID))?.row;
    const agreed = [saved.get(BillingID), source].map((row) => (row?.ProductID === ProductID ? number(row?.Free) : 0));
    if (number(Free) <= Math.max(...agreed)) continue;
    if (!isOffered) throw new Refusal(`"${ProductName}": vouchers of this series have no free pieces.`);
    if (!mayGive) throw new Refusal(`You cannot give away free pieces of "${ProductName}".`);
  }
}

/**
 * A rate that is said to hold the tax gives the tax away, and a bill under LUT has none. Both are for those only whom the
 * business sells to in this way, as the account, an earlier document or the settings say.
 */
function refuseTaxation(
  { kind, records, AccountID, VoucherTypeID }: Voucher,
  context: Context,
  agreed: unknown[],
): void {
  const { store } = context;
  const taxation = records.BMDDTO?.Taxation;
  const usual = number(store.get('Account', AccountID)?.Detail?.Taxation);
  if ([usual, ...agreed].includes(taxation)) return;
  if (taxation === underLut)
    throw new Refusal('This customer is billed without tax only if "Taxation" of the account says so.');
  // An appointment costs what the counter asks that bills it.
  const isBookable = !!kind.advance && counterHoldsTax(context);
  const mayBe =
    includesTax(store, VoucherTypeID) ||
    isBookable ||
    isOn(voucherSettings(store, VoucherTypeID).ShowTaxInclusiveOption);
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

/** Lines at the foot take off what earlier documents say, and no more. */
function refuseMinus(
  { expenses, records }: Voucher,
  context: Context,
  documents: readonly number[],
  before?: VoucherBefore,
): void {
  const off = expenses.filter(({ AddLess }) => AddLess === '-');
  if (!off.length) return;
  const open = openCharges(context, documents, currencyOf(context.store, records.TDTO), before?.VouID);
  for (const { AccountID, OtherCharges, Amount } of off) {
    const own = (before?.records.ExpensesCombo as Data[])?.find((charge) => charge.AccountID === AccountID);
    if (number(Amount) > Math.max(number(own?.Amount), open.get(AccountID) ?? 0))
      throw new Refusal(`You cannot take anything off a bill by "${OtherCharges}".`);
  }
}

/** What a receipt lets its party off, bill by bill or altogether. What one bill is paid too much hides nothing of it. */
const letOffBy = ({ TDTO, OutstandingList = [] }: VoucherRecords): number =>
  Math.max(number(TDTO?.Discount), sum(OutstandingList, 'Discount'));

/** Whoever lets a customer off what he owes sells to him for less. A rest that is rounded off is no gift. */
function refuseLetOff(voucher: Voucher, context: Context, before?: VoucherBefore): void {
  const { kind, records, byProgram } = voucher;
  if (kind.type !== 'Receipt' || byProgram || isOn(records.TDTO.IsRounded) || mayChangeRates(context)) return;
  // What somebody else was let off is not his.
  const isHis = before?.AccountID === voucher.AccountID;
  if (letOffBy(records) > (isHis ? letOffBy(before.records) : 0))
    throw new Refusal('You cannot let anybody off what he owes: a discount is for those who may change rates.');
}

export function checkGifts(voucher: Voucher, context: Context, before?: VoucherBefore): void {
  const { kind, items, AccountID } = voucher;
  refuseLetOff(voucher, context, before);
  if (!kind.trade || kind.internal || context.caller.kind !== 'User') return;
  const isTrusted = kind.trade === 'buys' || isReturn(kind) || mayChangeRates(context);
  const sources = items.filter((row) => number(row.RefBillingID)).map((row) => openLine(context, row.RefBillingID));
  refuseFree(voucher, context, sources, isTrusted, before);
  if (isTrusted) return;

  const saved = rowsBefore(before);
  const dearer = items.find((row) => isRaised(row) && saved.get(row.BillingID)?.NetAmount !== row.NetAmount);
  if (dearer) throw new Refusal(`You cannot change the rate of "${dearer.ProductName}" by a discount below zero.`);
  const own = before?.AccountID === AccountID ? [before.records.BMDDTO?.Taxation] : [];
  refuseTaxation(voucher, context, [...own, ...sources.map(({ taxation }) => taxation)]);
  const documents = sources.map(({ VouID }) => VouID);
  refuseSpecial(voucher, context, [...documents, number(before?.VouID)]);
  refuseMinus(voucher, context, documents, before);
}
