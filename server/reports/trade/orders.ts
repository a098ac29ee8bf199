import type { Data } from '../../../src/app/kit/data.ts';
import type { Told } from '../../../src/app/shared/report/fields.ts';
import { daysBetween, today } from '../../basics/time.ts';
import { openQuantities } from '../../vouchers/earlier/open-lines.ts';
import { countOf } from '../../vouchers/record/sums-of-rows.ts';
import { advancesLeft } from '../../vouchers/money/advances.ts';
import { account, type Entries, type Entry, goods, inPeriod, parties } from '../shared/entry.ts';
import { add, only, type Report, type Request, round, total, withNumbers } from '../shared/request.ts';
import { linesOf, plain, vouchersOf } from '../shared/voucher-registers.ts';
import { atLocation, isService, quantity, stockAt } from '../stock/movements.ts';
import { nameWarehouses } from './trading.ts';

/** Finds what was made of some lines already: every document, and the bills among them. */
function madeOf({ context: { database } }: Request): (lines: readonly Data[]) => Told {
  const takers = database.prepare(
    `SELECT DISTINCT VouID, VoucherType, FullNo FROM items JOIN vouchers USING (VouID)
     WHERE RefBillingID = ? AND NOT IsCancelled ORDER BY VouID`,
  );
  return (lines): Told => {
    const all = lines.flatMap(({ BillingID }) => takers.all(BillingID) as Data[]);
    const documents = [...new Map(all.map((taker) => [taker.VouID, taker])).values()];
    const bills = documents.filter(({ VoucherType }) => VoucherType === 'Sale' || VoucherType === 'Purchase');
    return {
      AdjReference: documents.map(({ VoucherType, FullNo }) => `${VoucherType} ${FullNo}`).join(', '),
      SaleRef: bills.map(({ FullNo }) => FullNo).join(', '),
    };
  };
}

/** Lines of which something is still to come. */
function openLines(request: Request, type: string): Data[] {
  const open = openQuantities(request.context, type);
  const stock = new Map(stockAt(request, '9999-12-31').map((row) => [atLocation(row), row.stock]));
  const orders = vouchersOf(request, [type]);
  const advances = advancesLeft(
    request.context.database,
    orders.map(({ VouID }) => VouID),
  );
  const all = linesOf(request, orders);
  const begun = new Set(
    all.filter((line) => (open.get(line.BillingID) ?? 0) < countOf(line)).map(({ VouID }) => VouID),
  );
  return all
    .filter(({ BillingID }) => (open.get(BillingID) ?? 0) > 0)
    .map((line, index, lines) => {
      const Pending = open.get(line.BillingID)!;
      const ordered = countOf(line);
      const { BMDDTO = {} } = line.records;
      return {
        ...line,
        Pending,
        PendingQty: Pending,
        PendingAmount: round((line.NetAmount * Pending) / ordered),
        ApprovedQty: ordered,
        Stock: stock.get(atLocation(line)) ?? 0,
        OD: daysBetween(line.VouDate, today()),
        DeliveryDueDate: line.BookedFor || (BMDDTO.DeliveryDate ?? BMDDTO.DueDate),
        OrderRef: BMDDTO.PONo ?? '',
        // What is left of the money for the whole order stands on its first line.
        Advance: lines[index - 1]?.VouID === line.VouID ? 0 : (advances.get(line.VouID) ?? 0),
        Cancel: 0,
        Route_Zone: line.Zone ?? '',
        Status: Pending < ordered ? 'Partly Delivered' : 'Pending',
        // Something of the order came, be it of other lines.
        begun: begun.has(line.VouID),
      };
    });
}

/**
 * What is missing of each line. Whoever ordered first at a place gets what lies there, also where somebody asks for a later customer alone:
 * no piece is there for two.
 */
function withShortages(request: Request, type: string, lines: readonly Data[]): Data[] {
  const left = new Map<string, number>();
  const missing = new Map<unknown, number>();
  for (const line of openLines({ ...request, someAccounts: false, from: '' }, type)) {
    const there = left.get(atLocation(line)) ?? line.Stock;
    left.set(atLocation(line), Math.max(0, there - line.PendingQty));
    missing.set(line.BillingID, isService(request, line.ProductID) ? 0 : Math.max(0, line.PendingQty - there));
  }
  return lines.map((line) => ({ ...line, Shortage: quantity(missing.get(line.BillingID)!) }));
}

/** The first appointment of an order, which may begin with goods that go along. */
function appointmentIn(lines: readonly Data[]): Data | undefined {
  const booked = lines.filter(({ BookedFor }) => BookedFor);
  const first = booked.sort((one, other) => one.BookedFor.localeCompare(other.BookedFor))[0];
  return first && { DeliveryDueDate: first.DeliveryDueDate, SalesPerson: first.SalesPerson };
}

const pending =
  (type: string): Report =>
  (request) => {
    const lines = openLines(request, type);
    const made = madeOf(request);
    switch (request.DTO.RegisterType) {
      case 'Product Wise Details':
        nameWarehouses(request, lines);
        return plain(withNumbers(lines.map((line) => ({ ...line, ...made([line]) }))));
      case 'Product Summary':
        return plain(
          withNumbers(
            total(
              withShortages(request, type, lines),
              ({ LocationID, AccountID, ProductID }) => [LocationID, AccountID, ProductID].join(),
              ['PendingQty', 'PendingAmount', 'Shortage'],
            ),
          ),
        ).map((row) => ({
          ...row,
          VouID: 0,
          Qty: row.PendingQty,
          Amount: row.PendingAmount,
        }));
      default:
        return plain(
          withNumbers(
            [...Map.groupBy(lines, ({ VouID }) => VouID).values()].map((own) => ({
              ...own[0],
              ...appointmentIn(own),
              ...made(own),
              Qty: add(own, 'Pending'),
              Amount: add(own, 'PendingAmount'),
              Pending: add(own, 'PendingAmount'),
              Status: own[0].begun ? 'Partly Delivered' : 'Pending',
            })),
          ),
        );
    }
  };

/** Documents that nothing was made of yet, for screens without columns of their own. */
const documents =
  (type: string): Report =>
  (request) =>
    pending(type)(request).map(only('Company Location VouID DocNo VouDate AccountID AccountName City Amount OD'));

const pivot =
  (type: string): Report =>
  (request) =>
    openLines(request, type).map(only('AccountName ProductName Rate PendingQty ApprovedQty Stock'));

/** Orders or notes of which something is still to come. */
const openRows = (type: string, ...more: string[]): Entry => ({
  rows: pending(type),
  options: [...inPeriod, parties, goods],
  types: ['Voucher Wise Details', 'Product Wise Details', ...more],
  parts: account,
  since: 'books',
});

const openLists = { options: inPeriod, since: 'books' } as const;

export const orderReports = {
  PendingSalesOrder: openRows('Sale Order', 'Product Summary'),
  PendingPurchaseOrder: openRows('Purchase Order', 'Product Summary'),
  PendingSalesChallan: openRows('Sale Challan'),
  PendingPurchaseChallan: openRows('Purchase Challan'),
  PendingSalesReturn: { rows: pending('Sale Challan Return'), ...openLists },
  PendingProforma: { rows: documents('Proforma'), ...openLists },
  PendingSalesQuotations: { rows: documents('Sale Quotation'), ...openLists },
  PendingPurchaseQuotation: { rows: documents('Purchase Quotation'), ...openLists },
  SmartPendingSalesOrderAnalysis: { rows: pivot('Sale Order'), ...openLists },
  SmartPendingPurchaseOrderAnalysis: { rows: pivot('Purchase Order'), ...openLists },
} satisfies Entries;
