/*
 * Works out for each product how much is missing at the end of the period and what that would
 * cost, and answers those with a shortage, sorted by code or name. Stock, open orders and sales
 * are first gathered by ProductID, and each product then looks up its own.
 */
import type { Data } from '../../src/app/kit/data.ts';
import { number } from '../values.ts';
import { balancesOf, movementsOf, quantity } from './movements.ts';
import { add, type Report, round } from './request.ts';
import { onOrder } from './stock-columns.ts';
import { placeOf } from './voucher-registers.ts';

/**
 * A RegisterType that is not listed here gives no field, and the product is then measured by what
 * was sold.
 */
const levels: Record<string, string> = { 'On Minimum Qty': 'MinQty', 'On Miximum Qty': 'MaxQty' };

/**
 * Products that fall below what should be there: a quantity of the product, or what is sold in the period. What is on order
 * counts as if it lay there, and what customers have ordered as if it were gone.
 */
export const reorder: Report = (request) => {
  const { DTO, context, products, from } = request;
  // Where the own location has no entry the first one counts, and without any the level comes from
  // an empty object.
  const here = ({ Details = [] }: Data): Data =>
    Details.find(({ LocationID }: Data) => LocationID === context.place.LocationID) ?? Details[0] ?? {};
  const details = new Map(context.store.list('Product').map((product) => [product.ProductID, here(product)]));
  const stock = balancesOf(request, request.to);
  const [ordered, wanted] = [onOrder(context, 'Purchase Order'), onOrder(context, 'Sale Order')];
  const sold = Map.groupBy(
    movementsOf(request, from).filter(({ VoucherType }) => VoucherType === 'Sale'),
    ({ ProductID }) => ProductID,
  );
  const place = placeOf(request);
  const field = levels[DTO.RegisterType];
  const sort = number(DTO.ProductSort) ? 'ProductCode' : 'ProductName';
  return [...products.values()]
    .map((product): Data => {
      const { ProductID, CostRate, Group } = product;
      const ReorderLevel = field ? number(details.get(ProductID)?.[field]) : add(sold.get(ProductID) ?? [], 'QtyOut');
      const Stock = stock.get(ProductID) ?? 0;
      const [PurchaseOrderQty, SalesOrderQty] = [ordered.get(ProductID) ?? 0, wanted.get(ProductID) ?? 0];
      // With a level of 10, 4 ordered by customers, 3 in stock and 5 on order, 10 + 4 - 3 - 5 = 6
      // are missing. A surplus becomes 0 and is filtered out below.
      const Shortage = Math.max(0, quantity(ReorderLevel + SalesOrderQty - Stock - PurchaseOrderQty));
      const Amount = round(Shortage * CostRate);
      const orders = { PurchaseOrderQty, SalesOrderQty };
      return {
        ...place,
        ...product,
        GroupName: Group,
        Stock,
        ReorderLevel,
        Shortage,
        Rate: CostRate,
        Amount,
        ...orders,
      };
    })
    .filter(({ Shortage }) => Shortage > 0)
    .sort((one, other) => String(one[sort]).localeCompare(String(other[sort])));
};
