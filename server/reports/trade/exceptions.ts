import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { number } from '../../basics/values.ts';
import { type Gift, givenAway, percentOff } from '../../vouchers/prices/discounts-and-gifts.ts';
import { billReports } from '../accounts/bill-reports.ts';
import { rowsWhere } from '../shared/clauses.ts';
import { type Entries, inPeriod, onDay } from '../shared/entry.ts';
import { masterThere } from '../shared/master-there.ts';
import { add, type Report, type Request, round, withNumbers } from '../shared/request.ts';
import { sourcesOf } from '../shared/sources.ts';
import { linesOf, placesOf, plain, tradeIn, vouchersOf, withTotals } from '../shared/voucher-registers.ts';
import { batches } from '../stock/batch-reports.ts';
import { stockAt } from '../stock/movements.ts';
import { doneTo, withActions } from './voucher-log.ts';

const sales: Report = (request) => linesOf(request, vouchersOf(request, ['Sale']));
const limitOf = (DTO: Data): number => number(DTO.SearchValue);

/** What a bill has given away with each of its lines. */
const giftsOf = ({ records }: Data, lines: readonly Data[]): Gift[] =>
  givenAway(
    // The rate of a piece out of a box is rounded there.
    lines.map((line) => ({ ...line, Rate: line.Qty ? line.BasicAmount / line.Qty : line.Rate })),
    records.ExpensesCombo ?? [],
  );

/** The lines of all sales, each with what was given away with it. */
const salesWithGifts = (request: Request): { line: Data; gift: Gift }[] =>
  [...Map.groupBy(sales(request), ({ VouID }) => VouID).values()].flatMap((lines) => {
    const gifts = giftsOf(lines[0], lines);
    return lines.map((line, index) => ({ line, gift: gifts[index] }));
  });

/** Lines that were billed at another rate than the document that they came from. */
function rateDifferences(request: Request, sources: string[], takers: string[]): Data[] {
  // What was asked is about the later ones: their orders may be of another place, or of somebody else.
  const before = vouchersOf({ ...request, from: '', vouchers: [] }, sources);
  const rates = new Map(linesOf(request, before).map(({ BillingID, Rate }) => [BillingID, Rate]));
  const lines = linesOf(request, vouchersOf(request, takers));
  // A delivery or receipt note can stand between the two.
  const notes = lines.map(({ RefBillingID }) => RefBillingID).filter((id) => id && !rates.has(id));
  const behind = sourcesOf(request.context, new Set<number>(notes));
  return lines.flatMap((line) => {
    const earlier = rates.get(line.RefBillingID) ?? rates.get(behind.get(line.RefBillingID));
    if (earlier === undefined || earlier === line.Rate) return [];
    return { ...line, earlier, RateDifference: round(line.Rate - earlier) };
  });
}

const sinceOrder =
  (order: string, taker: string): Report =>
  (request) =>
    rateDifferences(request, [order], [taker]).map((line) => {
      const { Company, Location, VouID, VouDate, DocNo, AccountName, ProductName, Qty, earlier, Rate, RateDifference } =
        line;
      const shared = { Company, Location, VouID, VouDate, DocNo, AccountName, ProductName, Qty };
      return { ...shared, OrderRate: earlier, Rate, RateDifference };
    });

/** Vouchers to which something was done in the period, and more than once in all. Nobody can open those that are deleted. */
function doneAgain(request: Request, action: 'Printed' | 'Edited'): Data[] {
  const all = 'SELECT count(*) FROM actions AS own WHERE own.VouID = actions.VouID AND own.Action = actions.Action';
  const done = doneTo(request, `Action = '${action}' AND (${all}) > 1`).filter(({ VouID }) => VouID);
  const vouchers = new Map(done.map((voucher) => [voucher.VouID, voucher]));
  return withActions(request, [...vouchers.values()], action);
}

/** Money that came or went by cheque. A cheque of the business is one of the bank account that it is drawn on. */
const byCheque = (request: Request, vouchers: readonly Data[]): Data[] =>
  vouchers.flatMap((voucher) => {
    const { ChequeNo, BankName } = voucher.records.TDTO ?? {};
    const number = String(ChequeNo ?? '').trim();
    const own = voucher.VoucherType === 'Payment' && request.accounts.get(voucher.ContraID)?.AccountName;
    return number ? [{ ...voucher, ChequeNo: number, BankName: own || BankName || '' }] : [];
  });

/** Cheques whose number was entered before for the same bank, each beside the earlier one. */
const sameCheques: Report = (request) => {
  const cheque = ({ VoucherType, BankName, ChequeNo }: Data) =>
    [VoucherType, BankName.trim().toLowerCase(), ChequeNo].join('\t');
  const all = byCheque(request, vouchersOf({ ...request, from: '' }, ['Receipt', 'Payment']));
  return [...Map.groupBy(all, cheque).values()]
    .filter((same) => same.length > 1 && same.some(({ day }) => day >= request.from))
    .flat();
};

/** Goods that customers brought back without the bill by which they had bought them: nobody can tell whether they ever did. */
const returnsWithoutBill: Report = (request) => {
  const lines = linesOf(request, tradeIn(request, ['Sale', 'Sale Return']));
  const unknown = lines.filter(({ Qty, RefBillingID }) => Qty < 0 && !RefBillingID);
  return [...Map.groupBy(unknown, ({ VouID }) => VouID).values()].map((own) => {
    const worth = round(add(own, 'NetAmount'));
    return { ...own[0], ReferenceNo: own[0].DocNo, Amount: worth, Balance: worth };
  });
};

/** Receipts by which somebody was let off a part of what he owed, as bills with that discount. */
const letOff: Report = (request) =>
  vouchersOf(request, ['Receipt']).flatMap((receipt) => {
    const { Discount, IsRounded } = receipt.records.TDTO ?? {};
    const off = isOn(IsRounded) ? 0 : number(Discount);
    return off > 0 ? [{ ...receipt, DiscountPercent: round(percentOff(receipt.Amount + off, off)) }] : [];
  });

/** What should not happen, by the name under which it is asked for. */
const exceptions: Record<string, Report> = {
  'Vouchers Printed More Than Once': (request) =>
    doneAgain(request, 'Printed').map(({ last, ...voucher }) => ({ ...voucher, LastPrintTime: last })),
  'Vouchers Edited More Than Once': (request) => doneAgain(request, 'Edited'),
  // Deleted ones are gone for the same reasons, and from no other list.
  'Cancelled Vouchers': (request) =>
    doneTo(request, "Action IN ('Cancelled', 'Deleted')").map((voucher): Data => {
      const { CancelledReasonID, CancelledRemarks } = voucher.records.TDTO ?? {};
      const reason = request.context.store.get('Reason', CancelledReasonID)?.ComboName;
      const given = [reason, CancelledRemarks].filter(Boolean).join(', ');
      const CancelledReason = voucher.Action === 'Deleted' ? 'Deleted' : given;
      return { ...voucher, CancelledDate: voucher.At, CancelledReason };
    }),
  'Refunds, Reductions And New Names': (request) =>
    doneTo(request, 'IsLoss').map((voucher): Data => ({ ...voucher, LogDate: voucher.At, Remarks: voucher.Told })),
  'Voucher Date Vs Log Date': (request) =>
    doneTo(
      request,
      `Action = 'Saved' AND EXISTS (
         SELECT 1 FROM vouchers WHERE vouchers.VouID = actions.VouID AND VouDate <> substr(LogTime, 1, 10))`,
    ).map((voucher): Data => ({ ...voucher, LogDate: voucher.LogTime })),
  'Bill Discount More Than': (request) =>
    [
      ...withTotals(request, vouchersOf(request, ['Sale'])).map((bill): Data => {
        const gifts = giftsOf(bill, bill.lines);
        return { ...bill, DiscountPercent: round(percentOff(add(gifts, 'worth'), add(gifts, 'off'))) };
      }),
      ...letOff(request),
    ].filter(({ DiscountPercent }) => DiscountPercent > limitOf(request.DTO)),
  'Negative Stock Products': (request) => {
    const places = placesOf(request);
    return stockAt(request, request.to)
      .filter(({ ProductID, stock }) => stock < 0 && request.products.has(ProductID))
      .map(({ LocationID, ProductID, stock }) => ({
        ...places(LocationID),
        LocationID,
        ...request.products.get(ProductID),
        Stock: stock,
      }));
  },
  'Product Discount More Than': (request) =>
    withActions(
      request,
      salesWithGifts(request)
        .map(({ line, gift }): Data => ({ ...line, DiscountPercent: round(percentOff(gift.worth, gift.off)) }))
        .filter(({ DiscountPercent }) => DiscountPercent > limitOf(request.DTO)),
      'Saved',
    ),
  'Sold Less Than Cost Rate': (request) =>
    salesWithGifts(request)
      .map(({ line, gift }) => {
        const TaxableAmount = round(line.TaxableAmount - gift.atFoot);
        return { ...line, TaxableAmount, Profit: round(TaxableAmount - line.CostValue) } as Data;
      })
      .filter(({ Profit }) => Profit < 0)
      .map((line): Data => {
        const [Rate, CostRate] = [line.TaxableAmount, line.CostValue].map((worth) => round(worth / (line.Qty || 1)));
        return { ...line, Rate, CostRate, RateDifference: round(Rate - CostRate), Loss: -line.Profit };
      })
      // What a customer brings back takes its profit away, and was not sold for less.
      .filter(({ Qty, Free }) => Qty + Free > 0),
  'Sales Rate Variance From Product Master Rate': (request) => {
    const there = masterThere(request);
    return sales(request)
      .map((line): Data => {
        const MasterRate = number(there(line).SalesRate);
        return { ...line, MasterRate, RateDifference: round(line.Rate - MasterRate) };
      })
      .filter(({ RateDifference }) => RateDifference);
  },
  'Disc %  Variance From Product Master Disc %': (request) => {
    const there = masterThere(request);
    return sales(request)
      .map((line): Data => {
        const MasterDiscountPercent = number(there(line).DiscountRate);
        const DiscountDifference = round(line.DiscountPercent - MasterDiscountPercent);
        return { ...line, MasterDiscountPercent, DiscountDifference };
      })
      .filter(({ DiscountDifference }) => DiscountDifference);
  },
  'Margin Less Than': (request) =>
    batches(request).filter(({ SalesRate, ProfitPercent }) => SalesRate && ProfitPercent < limitOf(request.DTO)),
  'Margin More Than': (request) => batches(request).filter(({ ProfitPercent }) => ProfitPercent > limitOf(request.DTO)),
  'Challan Vs Voucher Rate Variance': (request) =>
    rateDifferences(request, ['Sale Challan', 'Purchase Challan'], ['Sale', 'Purchase']).map((line) => ({
      ...line,
      ChallanRate: line.earlier,
    })),
  'Unadjusted Voucher References': (request) =>
    withActions(
      request,
      [
        ...billReports.PendingBills.rows({ ...request, DTO: { ...request.DTO, SummaryOn: 'Detailed' } }).filter(
          ({ VoucherType }) => /^(Receipt|Payment)$/.test(VoucherType),
        ),
        ...returnsWithoutBill(request),
      ],
      'Saved',
    ),
  'Duplicate Cheque Nos': sameCheques,
  'Cheques Printed More Than Once': (request) =>
    byCheque(
      request,
      doneAgain(request, 'Printed').filter(({ VoucherType }) => /^(Receipt|Payment)$/.test(VoucherType)),
    ),
};

/** Vouchers that moved a batch of such a name: rings and telephones are known by their numbers. */
const movedBy = ({ context }: Request, text: string): Set<number> =>
  new Set(
    rowsWhere(
      context,
      [
        `SELECT DISTINCT VouID FROM records AS batch CROSS JOIN movements
           ON ProductID = batch.data ->> '$.ProductID' AND BatchID = batch.id`,
      ],
      [["batch.kind = 'Batch' AND instr(lower(batch.name), ?) AND CompanyID = ?", text, context.place.CompanyID]],
    ).map(({ VouID }) => VouID),
  );

/** Vouchers that hold a text: a number, a name, a remark, an amount or a batch. Only those that do are read whole. */
const search: Report = (request) => {
  const { DTO, context, accounts, to } = request;
  const text = String(DTO.SearchValue ?? '')
    .trim()
    .toLowerCase();
  if (!text) return [];
  const holds = (value: unknown) =>
    String(value ?? '')
      .toLowerCase()
      .includes(text);
  const moved = movedBy(request, text);
  const found = rowsWhere(
    context,
    ["SELECT VouID, FullNo, AccountID, Amount, data ->> '$.TDTO.Remarks' AS Remarks FROM vouchers"],
    [['CompanyID = ? AND VouDate <= ?', context.place.CompanyID, to]],
  ).filter(
    ({ VouID, FullNo, AccountID, Amount, Remarks }) =>
      moved.has(VouID) || [FullNo, Amount, Remarks].some(holds) || holds(accounts.get(AccountID)?.AccountName),
  );
  const VouIDs = found.map(({ VouID }) => VouID).join();
  return VouIDs ? plain(vouchersOf({ ...request, DTO: { ...DTO, VouIDs } })) : [];
};

export const exceptionReports = {
  ExceptionsReport: {
    rows: (request) => plain(withNumbers((exceptions[request.DTO.RegisterType] ?? (() => []))(request))),
    options: inPeriod,
    types: Object.keys(exceptions),
    parts: { SearchValue: 'More Than %' },
  },
  SearchEngine: { rows: search, options: onDay, parts: { SearchValue: 'Search For' } },
  RateDifferenceReport_OrderWithSales: { rows: sinceOrder('Sale Order', 'Sale'), options: inPeriod },
  RateDifferenceReport_OrderWithPurchase: { rows: sinceOrder('Purchase Order', 'Purchase'), options: inPeriod },
} satisfies Entries;
