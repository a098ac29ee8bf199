import type { Data } from '../../../src/app/kit/data.ts';
import type { Context } from '../../basics/context.ts';
import { ids, number } from '../../basics/values.ts';
import { workplaces } from '../../masters/business/rights.ts';
import { seesCosts } from '../../masters/goods/products.ts';
import { add, type Report, round } from '../shared/request.ts';
import { placesOf } from '../shared/voucher-registers.ts';
import { atLocation, isService, movementsOf, quantity, stockAt } from './movements.ts';
import { selling } from './sold-goods.ts';
import { onOrder } from './stock-columns.ts';

const fields: Record<string, string> = { 'On Minimum Qty': 'MinQty', 'On Miximum Qty': 'MaxQty' };

/** Who has said how much of his goods shall lie there wants to read what is missing of that, and not of what he has sold. */
export const reorderType = ({ store }: Context): string => {
  const typed = Object.keys(fields).find((type) =>
    store.list('Product').some(({ Details = [] }) => Details.some((detail: Data) => number(detail[fields[type]]) > 0)),
  );
  return typed ?? 'On Turnover';
};

/** What one of a product cost when it was bought last. Those who may not know it read nothing. */
function lastCost(context: Context): (product: Data) => number {
  const bought = context.database.prepare(
    `SELECT Cost / Owned AS rate FROM movements WHERE CompanyID = ? AND ProductID = ? AND Owned > 0 AND Cost > 0
     ORDER BY VouDate DESC, VouID DESC LIMIT 1`,
  );
  const isTold = seesCosts(context);
  return ({ ProductID }) => (isTold ? round(number(bought.get(context.place.CompanyID, ProductID)?.rate)) : 0);
}

/**
 * Products that fall below what should be at a location: a quantity of the product, or what is sold there in the period. What
 * is on order counts as if it lay there, and what customers have ordered as if it were gone.
 */
export const reorder: Report = (request) => {
  const { DTO, context, products, from, to } = request;
  const places = placesOf(request);
  const costOf = lastCost(context);
  const levels = new Map(
    context.store
      .list('Product')
      .flatMap(({ ProductID, Details = [] }) =>
        Details.map((detail: Data) => [atLocation({ ...detail, ProductID }), number(detail[fields[DTO.RegisterType]])]),
      ),
  );
  const stock = new Map(stockAt(request, to).map((row) => [atLocation(row), row.stock]));
  const [ordered, wanted] = [onOrder(request, 'Purchase Order'), onOrder(request, 'Sale Order')];
  // Goods are sold once they have left, be it with a delivery note.
  const sold = Map.groupBy(
    movementsOf(request, from).filter(({ VoucherType }) => selling.includes(VoucherType)),
    atLocation,
  );
  const turnover = (own: readonly Data[] = []) => quantity(add(own, 'QtyOut') - add(own, 'QtyIn'));
  const chosen = ids(DTO.LocationIDs);
  const locations = workplaces(context, 'Location').filter(
    ({ LocationID }) => !chosen.length || chosen.includes(LocationID),
  );
  const sort = number(DTO.ProductSort) ? 'ProductCode' : 'ProductName';
  return locations.flatMap(({ LocationID }) =>
    [...products.values()]
      .filter(({ ProductID }) => !isService(request, ProductID))
      .map((product): Data => {
        const here = atLocation({ LocationID, ProductID: product.ProductID });
        const ReorderLevel = fields[DTO.RegisterType] ? (levels.get(here) ?? 0) : turnover(sold.get(here));
        const [Stock = 0, PurchaseOrderQty = 0, SalesOrderQty = 0] = [stock, ordered, wanted].map((map) =>
          map.get(here),
        );
        const Shortage = Math.max(0, quantity(ReorderLevel + SalesOrderQty - Stock - PurchaseOrderQty));
        return {
          ...places(LocationID),
          LocationID,
          ...product,
          GroupName: product.Group,
          Stock,
          ReorderLevel,
          PurchaseOrderQty,
          SalesOrderQty,
          Shortage,
        };
      })
      .filter(({ Shortage }) => Shortage > 0)
      .map((row: Data): Data => {
        const Rate = number(row.CostRate) || costOf(row);
        return { ...row, Rate, Amount: round(row.Shortage * Rate) };
      })
      .sort((one, other) => String(one[sort]).localeCompare(String(other[sort]))),
  );
};
