/*
 * Turns the options of a request into one test that a batch, with its supplier, passes or fails.
 * The options are read and the bills looked up once, when the test is made, so that it can be
 * asked of many batches cheaply. An option left empty does not narrow anything, and a batch has to
 * meet all the others.
 */
import { type Data, isOn } from '../../src/app/kit/data.ts';
import { dayOf } from '../time.ts';
import { ids, number } from '../values.ts';
import { rowsWhere } from './clauses.ts';
import { listed, purchaseDays } from './filters.ts';
import type { Request } from './request.ts';

/** The purchases with a number: ours, or the one on the supplier's bill. */
const purchasesWith = ({ context }: Request, text: string): ReadonlySet<unknown> =>
  new Set(
    rowsWhere(
      context,
      ['SELECT VouID FROM vouchers'],
      [["? IN (CAST(VouNo AS TEXT), FullNo, data ->> '$.TDTO.DocNo')", text]],
    ).map(({ VouID }) => VouID),
  );

/** What the options say of batches. They are asked by the bill with which a batch came first, and by its supplier. */
export function batchFilter(request: Request): (batch: Data, supplier?: Data) => boolean {
  const { DTO } = request;
  const [first, last] = purchaseDays(DTO);
  const [suppliers, cities, subgroups] = [
    'SelectedBatchSupplierNames',
    'SelectedBatchCityNames',
    'SelectedBatchSubgroupNames',
  ].map((option) => listed(DTO[option]));
  const invoice = String(DTO.InvoiceNo ?? '').trim();
  // Undefined means that no number was asked for. A number that no voucher bears gives an empty
  // set, and then no batch passes.
  const bills = invoice ? purchasesWith(request, invoice) : undefined;
  const own = ids(DTO.VouIDs);
  const within = (from: string, to: string) => {
    // An upper limit of 0 counts as none: from 100 to 0 keeps everything from 100 up.
    const [least, most] = [number(DTO[from]), number(DTO[to]) || Infinity];
    return (value: number) => value >= least && value <= most;
  };
  const [rate, margin] = [within('SalesRate', 'SalesRateTo'), within('MarginFrom', 'MarginTo')];
  // Without this, a least margin of 0 would drop batches sold at a loss although nobody asked for
  // margins.
  const byMargin = number(DTO.MarginFrom) || number(DTO.MarginTo);

  return ({ VouID, VouDate, SalesRate, ProfitPercent, Stock }, supplier = {}) =>
    (!own.length || own.includes(VouID)) &&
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
