import { hsnCodeOf } from '../../../src/app/core/gst-number.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { dayText } from '../../basics/time.ts';
import { ids, number } from '../../basics/values.ts';
import { chargesCess } from '../../masters/business/gst.ts';
import { placeOfSupply } from '../../masters/parties/gst-party.ts';
import { soldBefore } from '../../vouchers/record/commission-and-interest.ts';
import { kindsUnder, seriesOf } from '../../vouchers/record/series.ts';
import { storedRow } from '../../vouchers/record/stored-rows.ts';
import { dayOfTheirs } from '../../vouchers/record/stored-vouchers.ts';
import { discountOf, taxableValue } from '../../vouchers/record/sums-of-rows.ts';
import { mainWarehouse } from '../../vouchers/stock/where-goods-lie.ts';
import { chargesOf, withCharges } from './bill-shares.ts';
import { among, type Clause, eachWhere, rowsWhere } from './clauses.ts';
import { add, monthOf, type Request, round, vouchersAsked } from './request.ts';
import { itemsWith, partIn } from './row-filters.ts';

/** What is sold or bought with what comes back of it. */
export const sales: readonly string[] = ['Sale', 'Sale Return'];
export const purchases: readonly string[] = ['Purchase', 'Purchase Return'];

/** Company and location as rows carry them, under both of their names. */
export function placesOf({ context: { store, place } }: Request): (LocationID: unknown, CompanyID?: number) => Data {
  const [companies, locations] = [store.names('Company'), store.names('Location')];
  return (id, company = place.CompanyID) => {
    const Company = companies.get(company) ?? '';
    const Location = locations.get(id as number) ?? '';
    return { Company, CompanyName: Company, Location, LocationName: Location };
  };
}

/** The company of rows that belong to no voucher, and the place if the report was asked for one alone. */
export function placeAsked(request: Request): Data {
  const [LocationID, ...others] = ids(request.DTO.LocationIDs);
  return placesOf(request)(others.length ? 0 : LocationID);
}

/**
 * The vouchers of the period that pass the filters, with party and place. Cancelled and deleted ones count for nothing; whoever
 * asks for them gets just them, with what they were.
 */
export function vouchersOf(
  request: Request,
  types?: readonly string[],
  state: 'valid' | 'cancelled' | 'deleted' = 'valid',
): Data[] {
  const { DTO, context, accounts, chosenAccounts, from, to } = request;
  const { store } = context;
  const [series, users, warehouses] = ['VoucherType', 'User', 'Warehouse'].map((kind) => store.names(kind));
  const places = placesOf(request);
  const only = vouchersAsked(DTO);
  const kinds = kindsUnder(types);
  const counted = new Set(seriesOf(context, ...kinds).map(({ VoucherTypeID }) => VoucherTypeID));
  const rows = rowsWhere(
    context,
    [state === 'deleted' ? 'SELECT * FROM deleted_vouchers AS vouchers' : 'SELECT * FROM vouchers'],
    [
      among('CompanyID', request.companies),
      ...(state === 'deleted' ? [] : [['IsCancelled = ?', Number(state === 'cancelled')] satisfies Clause]),
      only ? among('VouID', only) : ['VouDate BETWEEN ? AND ?', from, to],
      ...(types
        ? [
            among(
              'VoucherType',
              kinds.map(({ type }) => type),
            ),
          ]
        : []),
      ...(request.someAccounts ? [among('AccountID', chosenAccounts.keys())] : []),
      ...request.vouchers,
    ],
    'ORDER BY VouDate, VouID',
  );

  return rows
    .filter((row) => counted.has(row.VoucherTypeID))
    .map((row) => {
      const { VouID, VoucherTypeID, VoucherType, CompanyID, LocationID, FinYear, VouDate, AccountID, ContraID } = row;
      const { SalesPersonUserID, Amount, IsCancelled, PrintCount, LogTime, SourceVouID } = row;
      const { Company, CompanyName, Location, LocationName } = places(LocationID, CompanyID);
      const records = JSON.parse(row.data);
      const fullNumber = row.FullNo;
      // What was bought is known by the number and day of the supplier's bill.
      const theirs = records.TDTO?.DocNo;
      // One record can be spread quickly; the fields of others are named, which takes a third of the time.
      return {
        ...accounts.get(AccountID),
        VouID,
        VoucherTypeID,
        VoucherType,
        CompanyID,
        LocationID,
        FinYear,
        AccountID,
        ContraID,
        // The party may have moved or registered since.
        GSTNo: row.GSTNo,
        PlaceOfSupply: AccountID ? placeOfSupply(row.StateCode) : '',
        SalesPersonUserID,
        Amount: IsCancelled ? number(records.TDTO?.Amount) : Amount,
        IsCancelled,
        PrintCount,
        LogTime,
        SourceVouID,
        Company,
        CompanyName,
        Location,
        LocationName,
        records,
        day: VouDate,
        VouDate: dayText(VouDate),
        DocNo: fullNumber,
        InvoiceNo: theirs || fullNumber,
        InvoiceDate: (theirs && dayOfTheirs(records)) || dayText(VouDate),
        VNo: fullNumber,
        RefNo: fullNumber,
        Month: monthOf(VouDate),
        Day: dayText(VouDate),
        VouTime: LogTime,
        Series: series.get(VoucherTypeID) ?? '',
        SalesPerson: users.get(SalesPersonUserID) ?? '',
        Remarks: records.TDTO?.Remarks ?? '',
        Warehouse: warehouses.get(Number(records.BMDDTO?.FromWarehouseID) || mainWarehouse) ?? '',
        ...(VoucherType === 'Stock Transfer' && {
          ToWarehouse: warehouses.get(Number(records.BMDDTO?.ToWarehouseID) || mainWarehouse) ?? '',
        }),
      };
    });
}

/** Returns count against the trade that they take back. */
export const signOf = ({ VoucherType }: Data): 1 | -1 => (/Return$/.test(VoucherType) ? -1 : 1);

/** Vouchers of these types. Where sales and returns stand together, figures of returns are below zero: the list adds up. */
export const tradeIn = (request: Request, types: readonly string[]): Data[] =>
  vouchersOf(request, types).map((voucher) =>
    types.length > 1 && signOf(voucher) < 0 ? { ...voucher, back: true, Amount: -voucher.Amount } : voucher,
  );

/**
 * The item rows of vouchers with their party, product, taxes, cost and profit, in the order of the vouchers. Each is of whoever sold it:
 * several people may have served the same customer.
 */
export function linesOf(request: Request, vouchers: readonly Data[]): Data[] {
  const { DTO, context, products, someProducts, rows } = request;
  const own = new Map(vouchers.map((voucher) => [voucher.VouID, { voucher, lines: [] as Data[] }]));
  const users = context.store.names('User');
  // Their texts are long: each is read and dropped before the next.
  const [part, ...warehouses] = partIn(ids(DTO.WarehouseIDs));
  const items = eachWhere(
    context,
    [`SELECT VouID, data, ${soldBefore} AS SoldBefore, ${part} AS Part FROM items`, ...warehouses],
    [among('VouID', own.keys()), ...(someProducts ? [among('ProductID', products.keys())] : []), ...itemsWith(rows)],
    'ORDER BY VouID, SNo',
  );
  for (const { VouID, data, SoldBefore, Part } of items) {
    const { voucher, lines } = own.get(VouID)!;
    const stored = storedRow(data);
    const counts = voucher.back ? -Part : Part;
    const row = counts === 1 ? stored : times(stored, counts);
    // Whoever takes goods back has not sold them, also where nobody had.
    const SalesPersonUserID = SoldBefore ?? (row.SalesPersonUserID || voucher.SalesPersonUserID);
    const bill =
      SalesPersonUserID === voucher.SalesPersonUserID
        ? voucher
        : { ...voucher, SalesPersonUserID, SalesPerson: users.get(SalesPersonUserID) ?? '' };
    const line = lineOf(bill, row, products.get(row.ProductID) ?? {});
    if (Part !== 1) line.part = Part;
    lines.push(line);
  }
  return [...own.values()].flatMap(({ lines }) => lines);
}

/** What is counted in a row: below zero where it came back, and a part of it where the rest lay elsewhere. */
const counted = `Qty Free Amount TaxableAmount ExpenseAmount TaxedBeside NetAmount DiscountAmount SchemeAmount CDAmount
  SPDAmount Tax1Amount Tax2Amount Tax3Amount IGSTAmount CostValue GrossWeight NetWeight`.split(/\s+/);
const inPieces = /^(Qty|Free|GrossWeight|NetWeight)$/;
const times = (row: Data, part: number): Data => ({
  ...row,
  ...Object.fromEntries(
    counted
      .filter((field) => row[field])
      .map((field) => [field, part === -1 ? -row[field] : roundTo(row[field] * part, inPieces.test(field) ? 4 : 2)]),
  ),
});

/**
 * A line as reports add it up and hold it against the stock: it counts in the product's first unit, so that two boxes of 20
 * are 40 pieces, and tells what one of these has cost.
 */
function lineOf(voucher: Data, row: Data, product: Data): Data {
  const holds = number(row.Conversion) || 1;
  const [Qty, Free] = [row.Qty, row.Free].map((count) => roundTo(number(count) * holds, 4));
  const Rate = holds === 1 ? number(row.Rate) : round(number(row.Rate) / holds);
  const GSTRate = number(row.GSTRate);
  const CessRate = number(row.Tax3Rate);
  const [CGST, SGST, IGST, Cess] = [row.Tax1Amount, row.Tax2Amount, row.IGSTAmount, row.Tax3Amount].map(number);
  const [DiscountAmount, SchemeAmount, CDAmount] = [row.DiscountAmount, row.SchemeAmount, row.CDAmount].map(number);
  const SPDAmount = number(row.SPDAmount);
  const Discount = discountOf(row);
  const [TaxableAmount, NetAmount] = [number(row.TaxableAmount), number(row.NetAmount)];
  const { ProductID, ProductName, ProductCode, AliasName, PrintName, Group, UnitName } = product;
  const { Division, CommodityCode, Category, Brand, MfrName, Drug, Packing, MRP, SalesRate, CostRate, PurchaseRate } =
    product;
  // What the goods had cost on that day: nothing, if they were sold before anybody had entered them. Orders, notes and older rows
  // know only what a piece costs. Books know no cost of a service.
  const CostValue = isOn(row.NoInventory)
    ? 0
    : round(row.CostValue ?? (number(row.CostRate) / holds || number(CostRate)) * (Qty + Free));
  // Named for speed, as above.
  return {
    ...voucher,
    ProductID,
    ProductName,
    ProductCode,
    AliasName,
    PrintName,
    Group,
    UnitName,
    HSNCode: hsnCodeOf(row, product),
    Division,
    CommodityCode,
    Category,
    Brand,
    MfrName,
    Drug,
    Packing,
    // What bears no tax, such as an export under a letter of undertaking, stands with the goods of 0 %.
    GSTRate: CGST || SGST || IGST || !TaxableAmount ? GSTRate : 0,
    MRP,
    SalesRate,
    CostRate,
    PurchaseRate,
    SNo: row.SNo,
    BillingID: row.BillingID,
    RefBillingID: row.RefBillingID,
    // When somebody comes for a service is booked row by row.
    BookedFor: row.DeliveryDateTime ?? '',
    Batch: row.BatchName ?? '',
    BatchID: row.BatchID,
    Qty,
    Quantity: Qty,
    Free,
    Rate,
    BasicAmount: number(row.Amount),
    TaxableAmount,
    TaxableValue: taxableValue(row),
    NetAmount,
    Discount,
    TotalDiscount: Discount,
    DiscountAmount,
    SchemeAmount,
    CDAmount,
    SPDAmount,
    CGST,
    SGST,
    IGST,
    Cess,
    CessRate,
    CGSTAmount: CGST,
    SGSTAmount: SGST,
    IGSTAmount: IGST,
    Amount: NetAmount,
    TaxAmount: round(CGST + SGST + IGST + Cess),
    ProductGroup: Group,
    CostValue,
    Profit: round(TaxableAmount - CostValue),
    DiscountPercent: number(row.DiscountRate),
    GrossWeight: number(row.GrossWeight),
    NetWeight: number(row.NetWeight),
  };
}

/**
 * Vouchers with what belongs to the whole bill: discounts, taxes, cost and profit. Their lines go along, but say nothing
 * of the voucher.
 */
export function withTotals(request: Request, vouchers: readonly Data[]): Data[] {
  const { someRows } = request;
  const slim = vouchers.map(({ VouID, back, records }) => ({ VouID, back, ...(someRows && { records }) }));
  const found = linesOf(request, slim);
  // Of a bill of which only some rows are wanted, these count, with their share of what belongs to all.
  const lines = Map.groupBy(someRows ? withCharges(request, found) : found, (line) => line.VouID);
  const shown = someRows ? vouchers.filter(({ VouID }) => lines.has(VouID)) : vouchers;
  const showsCess = chargesCess(request.context.store);
  return shown.map((voucher) => {
    const own = lines.get(voucher.VouID) ?? [];
    const { BMDTO = {}, BMDDTO = {} } = voucher.records;
    const [TaxableAmount, CostValue] = [add(own, 'TaxableAmount'), add(own, 'CostValue')];
    const [SGST, CGST, IGST] = ['SGST', 'CGST', 'IGST'].map((field) => add(own, field));
    const TotalDisc = add(own, 'Discount');
    const Profits = round(TaxableAmount - CostValue);
    const sign = voucher.back ? -1 : 1;
    const [seller, other] = new Set(own.map(({ SalesPerson = voucher.SalesPerson }) => SalesPerson));
    const Amount = someRows ? add(own, 'NetAmount') : voucher.Amount;
    const Round = someRows ? add(own, 'Rounding') : number(BMDTO.Round) * sign;
    const Expenses = someRows ? add(own, 'Charges') : chargesOf(voucher) * sign;
    // Whoever adds up a line of the register comes to its amount. Cess has a column only where the business charges it.
    const Cess = add(own, 'Cess');
    const GrossAmount = round(Amount + TotalDisc - Expenses - SGST - CGST - IGST - (showsCess ? Cess : 0) - Round);
    const { DCNo, DCDate, PONo, PODate, LRNo, LRDate, VehicleNo, eWayBillNo, TransportID, Cases } = BMDDTO;
    return {
      ...voucher,
      lines: own,
      Amount,
      part: voucher.Amount ? Amount / voucher.Amount : 1,
      // What several people have sold together stands under the one whom the bill names.
      SalesPerson: other === undefined ? (seller ?? voucher.SalesPerson) : voucher.SalesPerson,
      GST: voucher.GSTNo,
      TaxableAmount,
      GrossAmount,
      TotalDisc,
      DiscountPercent: GrossAmount ? round((TotalDisc / GrossAmount) * 100) : 0,
      ProdDisc: add(own, 'DiscountAmount'),
      ProdSchm: add(own, 'SchemeAmount'),
      CashDisc: add(own, 'CDAmount'),
      SplDisc: add(own, 'SPDAmount'),
      SGST,
      CGST,
      IGST,
      Cess,
      Round,
      TotalQty: add(own, 'Qty'),
      TotalFree: add(own, 'Free'),
      CostValue,
      Profits,
      GP: TaxableAmount ? round((Profits / TaxableAmount) * 100) : 0,
      Expenses,
      DCNo,
      DCDate,
      PONo,
      PODate,
      LRNo,
      LRDate,
      VehicleNo,
      eWayBillNo,
      TransportID,
      Cases,
    };
  });
}

const inner = 'records lines part begun day LogTime back OpOwned InwOwned OutOwned ClOwned'.split(' ');

/** Rows as they leave the server, without what they were made from. Undefined fields are no part of a reply. */
export function plain(rows: Data[]): Data[] {
  for (const row of rows) for (const field of inner) if (row[field] !== undefined) row[field] = undefined;
  return rows;
}
