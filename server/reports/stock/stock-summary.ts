import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { later } from '../../basics/time.ts';
import { number } from '../../basics/values.ts';
import { none } from '../shared/filters.ts';
import { add, type Report, type Request, round, total, withNumbers } from '../shared/request.ts';
import { placeAsked, placesOf, plain } from '../shared/voucher-registers.ts';
import { batches } from './batch-reports.ts';
import { fixedRates, isService, rateIn, atLocation as shelf } from './movements.ts';
import { movedShelves } from './moved-shelves.ts';
import { shelvesOf, weights } from './shelves.ts';
import { sides, stockAndSales, valued } from './stock-and-sales.ts';
import { besideStock, inUnits } from './stock-columns.ts';

/** What lies there of each product, or of each group, with what came and went. */
export const stockSummary: Report = (request) => {
  const { DTO, products, from } = request;
  const places = placesOf(request);
  const fixed = fixedRates(request);
  const warehouses = request.context.store.names('Warehouse');
  const type = String(DTO.RegisterType);
  const apart = isOn(DTO.WithWarehouse) || type === 'Columnar Warehouse Wise';
  if (/^Batch/.test(type)) return batches({ ...request, ...(type.endsWith('(Opening)') && { to: later(from, -1) }) });

  // Some lists also name what is gone, and orders can bring it back.
  const isWhole =
    isOn(DTO.IncludeNilStock) || isOn(DTO.AffectOrders) || type.startsWith('Detailed') || type.startsWith('Columnar');
  const tellsMoves = isOn(DTO.ShowGoodsInward) || isOn(DTO.ShowGoodsOutward) || type.startsWith('Detailed');
  const wanted = isWhole ? 'ever used' : 'in use';
  const shelves = Map.groupBy(
    tellsMoves ? movedShelves(request, { wanted, of: [] }).shelves : shelvesOf(request, wanted),
    ({ ProductID, LocationID, WarehouseID }) => [LocationID, ProductID, apart && WarehouseID].join(),
  );
  // What was earned belongs to the goods of a location, wherever they lay in it.
  const all = { ...request, DTO: { ...DTO, ExcludeStockTransferEntries: false } };
  const earned = isOn(DTO.ShowProfits) && !apart ? Map.groupBy(stockAndSales(all), shelf) : undefined;
  const lines = [...shelves.values()].map((own) => {
    const { LocationID, WarehouseID } = own[0];
    const product = products.get(own[0].ProductID)!;
    const amounts = valued(fixed, product, own);
    const Stock = amounts.ClQty;
    const [sold] = earned?.get(shelf(own[0])) ?? [];
    return {
      ...product,
      ...places(LocationID),
      ProductGroup: product.Group,
      ...(sold && profitsOf(sold)),
      LocationID,
      WarehouseID,
      // A line for all of them lies in no one warehouse.
      Warehouse: apart ? (warehouses.get(WarehouseID) ?? '') : '',
      ...amounts,
      Stock,
    } as Data;
  });
  const rows = besideStock(request, lines, apart);
  if (type === 'Nil Stock Summary') return nilStock(request, rows);
  if (type === 'Columnar Warehouse Wise') return byWarehouse(rows);
  // Goods that were billed after they had left are gone, but their worth moved.
  const moves = ({ Stock, OutAmount, ClAmount }: Data) =>
    Stock || ClAmount || (isOn(DTO.ShowGoodsOutward) && OutAmount);
  const shown = isOn(DTO.IncludeNilStock) || type.startsWith('Detailed') ? rows : rows.filter(moves);
  const field = { Category: 'Category', Brand: 'Brand' }[DTO.PrimaryColumn as string] ?? 'Group';
  const sort = ['ProductName', 'ProductCode', 'Packing'][number(DTO.ProductSort)] ?? 'ProductName';
  const sorted = shown
    .map((row) => ({ row, text: `${row[field]}\t${row[sort]}` }))
    .sort((one, other) => one.text.localeCompare(other.text))
    .map(({ row }) => row);
  const last = isOn(DTO.ShowGoodsOutward) || type.startsWith('Detailed') ? revalued(rows) : [];
  if (!isOn(DTO.ShowGrouped)) return plain(withNumbers([...inUnits(request, sorted), ...last]));
  const amounts = sides.flatMap((side) => [`${side}Qty`, `${side}Owned`, `${side}Amount`]);
  const summed = [...amounts, ...weights, 'Stock', ...(earned ? ['SalesValue', 'CostValue', 'Profit'] : [])];
  const keyOf = (row: Data) => [row.LocationName, row[field], apart && row.WarehouseID].join('\t');
  const groups = total(sorted, keyOf, summed).map((row) => ({
    ...row,
    // Phones tell the name of each line, whatever it adds up.
    ProductName: row[field] || none,
    ...Object.fromEntries(sides.map((side) => [`${side}Rate`, rateIn(row, side)])),
  }));
  const told = inUnits(
    request,
    groups.map((row) => ({ ...row, ProductID: 0 })),
  );
  return plain(withNumbers([...told, ...last]));
};

/** What was earned by goods. What came back has no column of its own here, so it is taken off what was sold. */
function profitsOf({ CostValue, SalesReturnValue, Profit }: Data): Data {
  const cost = round(CostValue - SalesReturnValue);
  return { SalesValue: round(cost + Profit), CostValue: cost, Profit };
}

/** The last lines of a list of what went say what goods that did not go are worth less, because others cost something else. */
const revalued = (rows: readonly Data[]): Data[] =>
  total(
    rows.filter(({ Revaluation }) => Revaluation),
    ({ LocationName }) => LocationName,
    ['Revaluation'],
  )
    .filter(({ Revaluation }) => round(Revaluation))
    .map(({ Company, CompanyName, Location, LocationName, Revaluation }) => ({
      Company,
      CompanyName,
      Location,
      LocationName,
      ProductName: 'Revaluation',
      Description: 'Revaluation',
      OutAmount: round(Revaluation),
    }));

const nilStock = (request: Request, rows: readonly Data[]): Data[] => {
  const there = new Set(rows.filter(({ Stock }) => Stock > 0).map(({ ProductID }) => ProductID));
  const place = placeAsked(request);
  return [...request.products.values()]
    .filter(({ ProductID }) => !there.has(ProductID) && !isService(request, ProductID))
    .map((product) => ({ ...product, ...place }));
};

/** A column for the stock of each warehouse. */
const byWarehouse = (rows: readonly Data[]): Data[] => {
  const nameOf = ({ Warehouse }: Data): string => Warehouse || 'Main Store';
  // Each row has all of them, so that their columns stand before the total.
  const empty = Object.fromEntries([...new Set(rows.map(nameOf))].sort().map((name) => [name, 0]));
  return [...Map.groupBy(rows, ({ Location, ProductID }) => `${Location} ${ProductID}`).values()].map((own) => {
    const { Company, Location, ProductID, Group, ProductName, UnitName } = own[0];
    return {
      Company,
      Location,
      ProductID,
      Group,
      ProductName,
      UnitName,
      ...empty,
      ...Object.fromEntries(own.map((row) => [nameOf(row), row.Stock])),
      Stock: add(own, 'Stock'),
    };
  });
};
