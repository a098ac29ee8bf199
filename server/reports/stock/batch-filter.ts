/*
 * Turns what was chosen in the options into one test that says whether a batch belongs in a
 * report. batchFilter reads all choices once and returns a function that is then called for each
 * batch, with its supplier if there is one. A choice that was not made is left undefined and lets
 * all batches pass. batchesOf also serves those who ask with which purchase goods came.
 */
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { dayOf } from '../../basics/time.ts';
import { number } from '../../basics/values.ts';
import { valuesIn, valuesOf } from '../../masters/goods/matrices.ts';
import { among, rowsWhere } from '../shared/clauses.ts';
import { listed, purchaseDays } from '../shared/filters.ts';
import { type Request, vouchersAsked } from '../shared/request.ts';

/** The purchases with a number: ours, or the one on the supplier's bill. */
const purchasesWith = ({ context }: Request, text: string): ReadonlySet<unknown> =>
  new Set(
    rowsWhere(
      context,
      ['SELECT VouID FROM vouchers'],
      [["? IN (CAST(VouNo AS TEXT), FullNo, data ->> '$.TDTO.DocNo')", text]],
    ).map(({ VouID }) => VouID),
  );

/** The vouchers whose batches are asked for. Goods of a bill may have come before it, with a receipt note. */
export function batchesOf({ DTO, context }: Request): number[] | undefined {
  // Undefined and an empty list are not the same to batchFilter: the first lets all batches
  // through, the second none.
  const asked = vouchersAsked(DTO);
  if (!asked?.length) return asked;
  // If a line of bill 12 refers to a line of receipt note 9, both 12 and 9 are returned.
  const notes = rowsWhere(
    context,
    ['SELECT DISTINCT note.VouID FROM items JOIN items AS note ON note.BillingID = items.RefBillingID'],
    [among('items.VouID', asked)],
  );
  return [...asked, ...notes.map(({ VouID }) => VouID)];
}

/**
 * The numbers 1 to 10, as they stand in option names such as SelectedMatrix1Names.
 */
const slots = Array.from({ length: 10 }, (_, index) => index + 1);

/** What the options say of the record of a batch: its category, and what else people keep there. */
function recordFilter({ DTO, context: { store } }: Request): (batchID: unknown) => boolean {
  const categories = store.names('BatchCategory');
  const valueIn = valuesIn(store);
  const category = listed(DTO.SelectedBatchCategoryNames, () => categories.values());
  const values = slots.flatMap((slot) => {
    const isListed = listed(DTO[`SelectedMatrix${slot}Names`], () => store.names(valuesOf(slot)).values());
    return isListed ? { slot, isListed } : [];
  });
  const [offer, locked] = [number(DTO.OfferDiscount), isOn(DTO.Locked)];
  // Without any of these choices, batches pass even if the store has no record of them. With one,
  // only those found in the list below do.
  if (!category && !values.length && !offer && !locked) return () => true;
  const wanted = store
    .list('Batch')
    .filter(
      (batch) =>
        (!category || category(categories.get(batch.BatchCategoryID))) &&
        (!locked || isOn(batch.Locked)) &&
        (!offer || number(batch.OfferDiscount) >= offer) &&
        values.every(({ slot, isListed }) => isListed(valueIn(batch, slot))),
    );
  // Records are gone through once here, so that the test for each batch is a mere lookup.
  const ids = new Set(wanted.map(({ BatchID }) => BatchID));
  return (batchID) => ids.has(batchID);
}

/** What the options say of batches. They are asked by the bill with which a batch came first, and by its supplier. */
export function batchFilter(request: Request): (batch: Data, supplier?: Data) => boolean {
  const { DTO } = request;
  const [first, last] = purchaseDays(DTO);
  const { accounts, context } = request;
  const ofAccounts = (field: string) => () => [...accounts.values()].map((account) => account[field]);
  const suppliers = listed(DTO.SelectedBatchSupplierNames, ofAccounts('AccountName'));
  const cities = listed(DTO.SelectedBatchCityNames, ofAccounts('City'));
  const subgroups = listed(DTO.SelectedBatchSubgroupNames, () => context.store.names('Subgroup').values());
  const invoice = String(DTO.InvoiceNo ?? '').trim();
  // A number that no purchase has gives an empty set, and no batch passes.
  const bills = invoice ? purchasesWith(request, invoice) : undefined;
  const own = batchesOf(request);
  const within = (from: string, to: string) => {
    // An upper end of 0 or none means no limit: 100 with nothing beside it lets through 100 and
    // all above. Both ends belong to the range.
    const [least, most] = [number(DTO[from]), number(DTO[to]) || Infinity];
    return (value: number) => value >= least && value <= most;
  };
  const [rate, margin] = [within('SalesRate', 'SalesRateTo'), within('MarginFrom', 'MarginTo')];
  // Margins are tested only if one was given. Otherwise the lower end of 0 would drop batches that
  // sell at a loss.
  const byMargin = number(DTO.MarginFrom) || number(DTO.MarginTo);

  const fits = recordFilter(request);

  // Without a supplier its fields are undefined, and the tests for name, city and subgroup still
  // run if they were asked for. A supplier may be in several subgroups, parted by a comma and a
  // space, and one that fits is enough.
  return ({ BatchID, VouID, VouDate, SalesRate, ProfitPercent, Stock }, supplier = {}) =>
    fits(BatchID) &&
    (!own || own.includes(VouID)) &&
    (!bills || bills.has(VouID)) &&
    dayOf(VouDate) >= first &&
    dayOf(VouDate) <= last &&
    (!suppliers || suppliers(supplier.AccountName)) &&
    (!cities || cities(supplier.City)) &&
    (!subgroups ||
      String(supplier.SubGroup ?? '')
        .split(', ')
        .some(subgroups)) &&
    rate(SalesRate) &&
    (!byMargin || margin(ProfitPercent)) &&
    (!isOn(DTO.ShowNegativeEntriesOnly) || Stock < 0);
}
