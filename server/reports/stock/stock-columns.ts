import { withConversions } from '../../../src/app/core/conversions.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { ids, number } from '../../basics/values.ts';
import { setup } from '../../masters/business/settings.ts';
import { detailsShown, unitsOf } from '../../masters/goods/products.ts';
import { usualWarehouse } from '../../masters/goods/warehouses.ts';
import { openQuantities } from '../../vouchers/earlier/open-lines.ts';
import { among, rowsWhere } from '../shared/clauses.ts';
import { type Request, round } from '../shared/request.ts';
import { atLocation, quantity, rateIn } from './movements.ts';
import type { Flow } from './flows.ts';

/*
 * What stock reports show of goods beside what lies there, each read only where it was asked for.
 */

/** A product in one warehouse of a location, as maps know it. */
const inWarehouse = (row: Data): string => `${atLocation(row)} ${row.WarehouseID}`;

/**
 * How much of each product is still to come or to go of the open orders of a type, at the location that ordered it, or in each of its
 * warehouses. Where some warehouses were chosen, only theirs count. An order that names none is for the usual one.
 */
export function onOrder(
  { DTO, context }: Request,
  type: 'Sale Order' | 'Purchase Order',
  placeOf = atLocation,
): Map<string, number> {
  const open = openQuantities(context, type);
  const chosen = ids(DTO.WarehouseIDs);
  const lines = rowsWhere(
    context,
    [
      `SELECT BillingID, ProductID, LocationID, vouchers.data ->> '$.BMDDTO.FromWarehouseID' AS named
       FROM items JOIN vouchers USING (VouID)`,
    ],
    [among('BillingID', open.keys())],
  );
  const ordered = new Map<string, number>();
  for (const { BillingID, named, ...line } of lines) {
    const WarehouseID = number(named) || usualWarehouse(context.store, line.LocationID);
    if (chosen.length && !chosen.includes(WarehouseID)) continue;
    const place = placeOf({ ...line, WarehouseID });
    ordered.set(place, quantity((ordered.get(place) ?? 0) + open.get(BillingID)!));
  }
  return ordered;
}

/** What the product's record says of its place and name at this location. */
function described({ context: { store, place } }: Request, ProductID: number): Data {
  const product = store.get('Product', ProductID) ?? {};
  const { ProductRegionalName, ProductName } = product;
  const { RackNo, ShelfNo, BoxNo } = detailsShown(product, place.LocationID);
  return {
    ProductRegionalName: ProductRegionalName || ProductName,
    RackDetails: [RackNo, ShelfNo, BoxNo].filter(Boolean).join(' / '),
  };
}

/** The lines of the stock summary with orders and places. Each warehouse may have lines of its own. */
export function besideStock(request: Request, rows: Data[], apart: boolean): Data[] {
  const { DTO } = request;
  const affected = isOn(DTO.AffectOrders);
  const placeOf = apart ? inWarehouse : atLocation;
  const sales = affected || isOn(DTO.ShowPendingDespatchQty) ? onOrder(request, 'Sale Order', placeOf) : undefined;
  const purchases = affected ? onOrder(request, 'Purchase Order', placeOf) : undefined;
  const told = isOn(DTO.ShowRackDetails) || isOn(DTO.ShowProductRegionalName);
  if (!sales && !told) return rows;
  return rows.map((row) => {
    const [going, coming] = [sales, purchases].map((ordered) => ordered?.get(placeOf(row)) ?? 0);
    const Stock = affected ? quantity(row.Stock - going + coming) : row.Stock;
    return {
      ...row,
      ...(told && described(request, row.ProductID)),
      ...(sales && { PendingDespatchQty: going }),
      ...(affected && { Stock, ClQty: Stock, ClOwned: Stock, ClAmount: round(Stock * row.ClRate) }),
    };
  });
}

const sides = ['Op', 'Inw', 'Out', 'Cl'];

/**
 * Where goods can have several units, quantities read in the units that were asked for: "320 PCS", "3.2 BOX" or
 * "3 BOX 20 PCS". Rates are those of the unit that is told first.
 */
export function inUnits({ DTO, context: { store } }: Request, rows: Data[]): Data[] {
  const { EnableMultipleUnit, ShowPrimaryUnitInInventory } = setup(store).Company;
  if (!isOn(EnableMultipleUnit) || isOn(ShowPrimaryUnitInInventory)) return rows;
  const names = store.names('UnitName');
  const units = new Map(
    [...new Set(rows.map(({ ProductID }) => ProductID as number))].map((ProductID) => {
      const [first, second] = withConversions(unitsOf(store.get('Product', ProductID) ?? {}));
      const [piece = '', box = ''] = [names.get(first?.UnitID), names.get(second?.UnitID)];
      return [ProductID, { piece, box, holds: number(second?.Conversion) }];
    }),
  );
  return rows.map((row) => {
    const { piece, box, holds } = units.get(row.ProductID)!;
    const inBoxes = holds > 0 && DTO.DefaultUnit !== 'Default';
    const text = (pieces: number): string => {
      if (!inBoxes) return `${pieces} ${piece}`.trim();
      if (DTO.DefaultUnit === 'Unit-2') return `${quantity(pieces / holds)} ${box}`;
      const boxes = Math.trunc(pieces / holds);
      const rest = quantity(pieces - boxes * holds);
      return [boxes && `${boxes} ${box}`, (rest || !boxes) && `${rest} ${piece}`].filter(Boolean).join(' ');
    };
    const told: Data = { ...row };
    for (const side of sides) {
      const pieces = row[`${side}Qty`];
      const moved = side === 'Inw' || side === 'Out';
      if (pieces !== undefined) told[`${side}Spl`] = moved && !pieces ? '' : text(pieces);
      const tellsBoxes = inBoxes && (DTO.DefaultUnit === 'Unit-2' || Math.abs(pieces) >= holds);
      if (tellsBoxes && row[`${side}Rate`]) told[`${side}Rate`] = rateIn(row, side, holds);
    }
    return told;
  });
}

/** The movements of goods with their batches and taxes, in the order that was asked for. */
export function besideMovements({ DTO, context }: Request, flows: readonly Flow[]): Flow[] {
  const batches = context.store.names('Batch');
  const taxes = isOn(DTO.ShowTaxAmount)
    ? new Map(
        rowsWhere(
          context,
          ['SELECT BillingID, TaxAmount FROM items'],
          [among('BillingID', new Set(flows.map(({ BillingID }) => BillingID)))],
        ).map(({ BillingID, TaxAmount }) => [BillingID, TaxAmount]),
      )
    : undefined;
  // Between the warehouses of a location nothing comes or goes.
  const shown = isOn(DTO.ExcludeStockTransferEntries)
    ? flows.filter(({ VoucherType }) => VoucherType !== 'Stock Transfer')
    : flows;
  const rows = shown.map((flow): Flow => ({
    ...flow,
    Batch: batches.get(flow.BatchID) ?? '',
    TaxAmount: taxes?.get(flow.BillingID) ?? 0,
  }));
  // They come batch by batch; a register has them as they happened unless it was asked for that.
  const byBatch = isOn(DTO.SortByBatch);
  return rows.sort(
    (one, other) =>
      (byBatch && one.Batch.localeCompare(other.Batch)) ||
      one.VouDate.localeCompare(other.VouDate) ||
      one.MovementID - other.MovementID,
  );
}
