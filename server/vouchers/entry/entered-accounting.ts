import type { VoucherKind } from '../../../src/app/core/constants/voucher-kinds.ts';
import { amountOf, hasEachTax, isEmptyRow, paysCustoms, taxesAs, untaxed } from '../../../src/app/core/gst-journals.ts';
import { isIssued, tradeOf } from '../../../src/app/core/gst-taxes.ts';
import type { BDDTO } from '../../../src/app/core/records/voucher.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { type Context, Refusal } from '../../basics/context.ts';
import { number, only } from '../../basics/values.ts';
import { ratesOn } from '../../masters/business/gst.ts';
import { setup } from '../../masters/business/settings.ts';
import { isCustomer } from '../../masters/parties/gst-party.ts';
import { taxesIn } from '../prices/tax-of-a-voucher.ts';
import { billOfNote } from '../money/bills-of-notes.ts';
import { openBills } from '../money/open-bills.ts';
import { rowsOf } from '../record/requests.ts';
import { rowIDs, rowsBefore } from '../record/stored-rows.ts';
import { sum, taxOf } from '../record/sums-of-rows.ts';
import type { Sides, VoucherBefore } from '../record/voucher.ts';
import { isBillwise } from '../record/written-with.ts';

/** What a voucher without goods says in place of them. */
interface AccountingPart {
  Amount: number;
  /** Fields of the header that are known better than the request tells them. */
  header: Data;
  items: Data[];
  entries: Data[];
  references: Data[];
  /** The rows as they were typed. */
  rows: Data[];
}

interface Known {
  kind: VoucherKind;
  VouDate: string;
  AccountID: number;
  sides: Sides;
}

type Reader = (context: Context, body: Data, known: Known, before?: VoucherBefore) => Partial<AccountingPart>;

const amountIn = ({ VVDTO }: Data): number => roundTo(number(VVDTO.TDTO.Amount), 2);

/** Receipts, payments and notes. A note names the other account in its only row, whose amount it is worth. */
const amount: Reader = (context, body, { kind, AccountID, VouDate }, before) => {
  const { store } = context;
  const rows = rowsOf(body.LedgerList).filter((row) => row.AccountID);
  // Discounts are given bill by bill, or where bills are not followed for the whole voucher.
  const isWhole = isOn(setup(store).Company.DisableBillwise);
  const note = rows[0] && { kind, AccountID, VouDate, Amount: roundTo(number(rows[0].Amount), 2) };
  const named = rowsOf(body.ListOfOutstandingsDTO);
  const isNew = note && !named.length && before?.AccountID !== AccountID;
  const told = isNew ? billOfNote(context, { ...note, isNamed: !isWhole && isBillwise(context, AccountID, 0) }) : named;
  const references = isWhole ? letOffAtMost(number(body.VVDTO.TDTO.Discount), told) : told;
  const Discount = isWhole
    ? number(body.VVDTO.TDTO.Discount)
    : roundTo(sum(references, 'Discount') - sum(references, 'Excess'), 2);
  // Where rests are rounded off, discounts are less than one rupee for each bill.
  const isRest = ({ Discount, Excess }: Data) => number(Discount) < 1 && number(Excess) < 1;
  const rounds = isOn(setup(store).Company.EnableRoundOffInReceiptPayment);
  const saved = before?.records.TDTO;
  const isSame = !!saved && number(saved.Discount) === Discount;
  const IsRounded = isSame ? isOn(saved.IsRounded) : rounds && (isWhole ? [{ Discount }] : references).every(isRest);
  const header = { Discount, IsRounded };
  return note
    ? { rows, references, header: { ...header, ContraID: rows[0].AccountID }, Amount: note.Amount }
    : { references, header };
};

/**
 * Bills that were chosen while the business still followed them keep their own discounts. Together these are never more than what the
 * whole voucher lets off now.
 */
function letOffAtMost(whole: number, references: Data[]): Data[] {
  let left = roundTo(whole + sum(references, 'Excess'), 2);
  return references.map((reference) => {
    const Discount = Math.max(0, Math.min(left, number(reference.Discount)));
    left = roundTo(left - Discount, 2);
    return number(reference.Discount) === Discount ? reference : { ...reference, Discount };
  });
}

const ledger: Reader = (context, body, _, before) => {
  const rows = rowsOf(body.LedgerList).filter((row) => row.AccountID);
  const entries = rows.map((row) => ({
    ...row,
    IsBillwiseOn: isBillwise(context, row.AccountID, before?.VouID),
  }));
  return { rows, entries, Amount: sum(rows, 'Credit') };
};

/** The class whose rate gives the tax that was typed into a row, which a bill may have rounded; 0 where none does. */
function classFor({ store }: Context, rates: ReadonlyMap<unknown, Data>, row: Data): number {
  const tax = taxOf(row);
  const isOff = ({ IGSTRate }: Data) => Math.abs((number(row.TaxableAmount) * number(IGSTRate)) / 100 - tax);
  const fitting = [...rates.values()]
    .filter((rate) => tax && number(rate.IGSTRate) && isOff(rate) <= 1)
    .filter(({ GSTClassID }) => !isOn(store.get('GSTClass', GSTClassID)?.IsInactive))
    // Of two classes with the same rate, the plain one has no cess.
    .sort((one, other) => isOff(one) - isOff(other) || number(one.Tax3Rate) - number(other.Tax3Rate));
  return fitting[0]?.GSTClassID ?? 0;
}

/** GST journals: their rows are amounts under a tax. What they come to is added up here, whatever the request says. */
const taxes: Reader = (context, { VVDTO, BDList }, { kind, VouDate, AccountID, sides }, before) => {
  const { TDTO, BMDTO = {} } = VVDTO;
  const rates = ratesOn(context.store, VouDate);
  const tradeNow = tradeOf(kind, TDTO.GSTStatType, isCustomer(context.store, AccountID));
  const isBill = /Sale|Purchase/.test(tradeNow);
  const idOf = rowIDs(context, before);
  const saved = rowsBefore(before);
  const isOpen = !sides.areKept && !hasEachTax(TDTO);
  const { taxed, interstate } = taxesIn(context, kind, sides, VVDTO);
  // The place of business may have lain in another state on the day that was typed last.
  const integrated = paysCustoms(TDTO) || (isOpen && sides.HomeState ? interstate : undefined);
  // What is sold under an undertaking bears none. A supplier who may not charge any is refused it, as somebody would miss it.
  const isUntaxed = isOpen && !taxed && isIssued(tradeNow);
  const items = rowsOf(BDList)
    .filter((row) => !isEmptyRow(row))
    .map((row): Data => ({
      ...row,
      ...(isUntaxed ? untaxed : integrated !== undefined && taxesAs(integrated, row)),
    }))
    .map((row, index): BDDTO => {
      const found = number(row.GSTClassID) ? 0 : classFor(context, rates, row);
      const GSTClassID = found || number(row.GSTClassID);
      if (isBill && taxOf(row) && !GSTClassID)
        throw new Refusal(`Choose the GST class of row ${index + 1}: its tax fits none.`);
      const BillingID = idOf(row);
      const old = saved.get(BillingID);
      // Beside taxes that nobody has changed stands the rate by which they were charged.
      const isSame =
        old?.GSTClassID === GSTClassID && old.TaxableAmount === row.TaxableAmount && taxOf(old) === taxOf(row);
      return {
        ...row,
        SNo: index + 1,
        ProductID: 0,
        BillingID,
        OldBillingID: 0,
        HSNCode: String(row.HSNCode ?? '').trim(),
        GSTClassID,
        ...(found && only('Tax1Rate Tax2Rate IGSTRate', rates.get(found)!)),
        GSTRate: isSame ? old.GSTRate : number(rates.get(GSTClassID)?.IGSTRate),
        Tax3Amount: 0,
      };
    });
  return { items, Amount: amountOf(TDTO, items, BMDTO) };
};

/** Each account begins with a voucher of its own. */
const balances: Reader = (_, { LedgerList }, { AccountID }) => {
  const [row] = rowsOf(LedgerList);
  const entries = [{ AccountID, Amount: roundTo(number(row?.Amount), 2) }];
  return { rows: entries, entries, Amount: Math.abs(entries[0].Amount) };
};

/**
 * What stands to the credit of a party goes to its open bills: money on account and notes for goods that came back. Each gives as
 * much as the bills take, the oldest first.
 */
const none: Reader = (context, body, { AccountID }, before) => {
  const references = rowsOf(body.ListOfOutstandingsDTO).filter(
    ({ RefType, RefVouID, Amount }) => RefType !== 'OA' && RefVouID && number(Amount),
  );
  let left = sum(references, 'Amount');
  const sources = openBills(context, AccountID, before?.VouID).filter(({ Pending }) => Pending * left > 0);
  const given = sources.flatMap(({ RefVouID, FullNo, Pending }) => {
    const part = Math.sign(left) * Math.min(Math.abs(left), Math.abs(Pending));
    left = roundTo(left - part, 2);
    return part ? [{ RefType: 'OA', RefVouID, RefNo: FullNo, Amount: -part }] : [];
  });
  if (left) throw new Refusal('Less stands on account than is adjusted. Please adjust the bills again.');
  return { references: [...references, ...given], Amount: Math.abs(sum(references, 'Amount')) };
};

const readers: Partial<Record<VoucherKind['rows'], Reader>> = { amount, ledger, taxes, balances, none };

export function accountingPart(context: Context, body: Data, known: Known, before?: VoucherBefore): AccountingPart {
  return {
    Amount: amountIn(body),
    header: {},
    items: [],
    entries: [],
    references: rowsOf(body.ListOfOutstandingsDTO),
    rows: [],
    ...readers[known.kind.rows]?.(context, body, known, before),
  };
}
