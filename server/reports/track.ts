import { type Data, isOn } from '../../src/app/kit/data.ts';
import { roundTo } from '../../src/app/kit/numbers.ts';
import { daysBetween, dayText } from '../time.ts';
import { batchFilter } from './batch-filter.ts';
import { type Report, round, withNumbers } from './request.ts';
import { batchMovement, ofBatches, withQuantities } from './batch-reports.ts';
import { type Entry, goods, lying, product, productSummary, since } from './entry.ts';
import { movementsOf } from './movements.ts';
import { placesOf } from './voucher-registers.ts';

/**
 * Follows goods from purchase to sale, oldest first: a row for each part of a purchase that one sale took, and one for
 * what remains.
 */
const track: Report = (request) => {
  const { DTO, accounts, context, products, from, to } = request;
  if (isOn(DTO.ShowSummaryOnly)) return batchMovement(request);
  const places = placesOf(request);
  const name = (id: number) => accounts.get(id)?.AccountName ?? '';
  const batches = context.store.names('Batch');
  const users = context.store.names('User');
  const key = ({ LocationID, ProductID, BatchID }: Data) => [LocationID, ProductID, BatchID].join();

  const wants = batchFilter(request);
  const rows = [...Map.groupBy(movementsOf(request), key).values()].flatMap((own) => {
    const product = products.get(own[0].ProductID)!;
    const { ProductID, ProductCode, ProductName, SalesRate } = product;
    const shelf: { inward: Data; left: number }[] = [];
    const row = (inward: Data, quantity: number, sale?: Data): Data[] => {
      const PurchaseRate = inward.Cost ? round(inward.Cost / inward.Owned) : product.CostRate;
      const [CostValue, SalesValue] = [round(quantity * PurchaseRate), sale ? round(quantity * SalesRate) : 0];
      const ProfitPercent = SalesRate ? round(((SalesRate - PurchaseRate) / SalesRate) * 100) : 0;
      const batch = { BatchID: inward.BatchID, VouID: inward.VouID, VouDate: inward.VouDate, SalesRate, ProfitPercent };
      if (!wants(batch, accounts.get(inward.AccountID))) return [];
      const told = {
        ...places(inward.LocationID),
        ProductID,
        ProductCode,
        ProductName,
        PurchaseRate,
        PurchaseQty: quantity,
        Batch: batches.get(inward.BatchID) ?? '',
        BatchID: inward.BatchID,
        VouDate: dayText(inward.VouDate),
        CostValue,
        InvoiceNo: inward.FullNo,
        Vendor: name(inward.AccountID),
        InVouID: inward.VouID,
        ...(sale
          ? {
              OutDate: dayText(sale.VouDate),
              OutInvNo: sale.FullNo,
              OutVouID: sale.VouID,
              Customer: name(sale.AccountID),
              SalesRate,
              SalesQty: quantity,
              SalesValue,
              ClQty: 0,
              ClAmount: 0,
              SalesPerson: users.get(sale.SalesPersonUserID) ?? '',
              Profit: round(SalesValue - CostValue),
              ProfitPercent: SalesValue ? round(((SalesValue - CostValue) / SalesValue) * 100) : 0,
              OD: daysBetween(inward.VouDate, sale.VouDate),
            }
          : { ClQty: quantity, ClAmount: CostValue, OD: to < '9999' ? daysBetween(inward.VouDate, to) : 0 }),
      };
      return [told];
    };
    const sold: Data[] = [];
    for (const move of own) {
      if (move.QtyIn > 0) shelf.push({ inward: move, left: move.QtyIn });
      for (let wanted = move.QtyOut; wanted > 0 && shelf.length;) {
        const first = shelf[0];
        const taken = Math.min(wanted, first.left);
        if (move.VouDate >= from) sold.push(...row(first.inward, taken, move));
        wanted = roundTo(wanted - taken, 4);
        first.left = roundTo(first.left - taken, 4);
        if (!first.left) shelf.shift();
      }
    }
    return [...sold, ...shelf.flatMap(({ inward, left }) => row(inward, left))];
  });
  return withNumbers(rows);
};

export const trackReport: Entry = {
  rows: track,
  options: [since, ...lying, goods, ofBatches],
  ...productSummary,
  parts: { ...product, ...productSummary.parts },
  ...withQuantities,
};
