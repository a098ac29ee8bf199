import type { Commission } from '../../../src/app/core/records/voucher.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { number } from '../../basics/values.ts';
import { withCharges } from '../shared/bill-shares.ts';
import { among, rowsWhere } from '../shared/clauses.ts';
import { type Entries, inPeriod } from '../shared/entry.ts';
import { none } from '../shared/filters.ts';
import { only, type Report, type Request, round, total } from '../shared/request.ts';
import { linesOf, plain, purchases, sales, signOf, vouchersOf } from '../shared/voucher-registers.ts';

const figures = ['Qty', 'TaxableAmount', 'NetAmount'];

/** Those who sell have a report of what they earn, and agents one that buy. Both ask for it by the same name. */
const trades = ({ DTO }: Request): readonly string[] => (DTO.VoucherType === 'Purchase' ? purchases : sales);

/** What was agreed with the sellers of the bills from which some lines take goods back. */
function agreedBefore(request: Request, lines: readonly Data[]): Map<number, readonly Commission[]> {
  const taken = new Set(lines.map(({ RefBillingID }) => number(RefBillingID)).filter(Boolean));
  const sold = rowsWhere(
    request.context,
    ["SELECT BillingID, vouchers.data -> '$.Commissions' AS Commissions FROM items JOIN vouchers USING (VouID)"],
    [among('BillingID', taken), ["VoucherType IN ('Sale', 'Purchase')"]],
  );
  return new Map(sold.map(({ BillingID, Commissions }) => [BillingID, JSON.parse(Commissions ?? '[]')]));
}

/**
 * What sales persons and agents earn with each voucher, as it was agreed then: in percent of the taxable amount, or for every piece.
 * What comes back is lost again to whoever earned it, whoever takes it back.
 */
function earnings(request: Request): Data[] {
  const people = new Map(request.context.store.list('User').map((user) => [user.UserID, user]));
  const lines = withCharges(request, linesOf(request, vouchersOf(request, trades(request))));
  const before = agreedBefore(request, lines);
  const earned = lines.map((line): Data => {
    const seller = people.get(line.SalesPersonUserID) ?? {};
    const rates: readonly Commission[] | undefined = before.get(line.RefBillingID) ?? line.records.Commissions;
    const agreed = rates?.find((other) => other.SalesPersonUserID === seller.UserID);
    return { ...line, SalesPersonUserID: seller.UserID ?? 0, SalesPerson: seller.UserName ?? none, agreed };
  });
  const key = ({ VouID, SalesPersonUserID, agreed }: Data) =>
    [VouID, SalesPersonUserID, agreed?.CommissionRate, agreed?.ApplyCommissionPerPC].join(' ');
  return total(earned, key, figures, signOf).map((row) => {
    const { CommissionRate: rate = 0, ApplyCommissionPerPC: byPiece }: Partial<Commission> = row.agreed ?? {};
    const Incentive = round(byPiece ? row.Qty * rate : (row.TaxableAmount * rate) / 100);
    return { ...row, Commission: rate ? `${rate}${byPiece ? ' a piece' : ' %'}` : '', Incentive };
  });
}

const place = 'Company Location SalesPersonUserID SalesPerson';
const earned = 'Qty TaxableAmount NetAmount Commission Incentive';

const incentives: Report = (request) => {
  const { DTO } = request;
  const rows = earnings(request);
  if (DTO.Status_Sort === 'Detailed')
    return plain(rows)
      .filter(({ SalesPersonUserID: id }) => DTO.EarnedByUserID === undefined || id === number(DTO.EarnedByUserID))
      .map(only(`${place} VouID VouDate DocNo AccountName ${earned}`));
  const key = ({ LocationID, SalesPersonUserID }: Data) => `${LocationID} ${SalesPersonUserID}`;
  return total(rows, key, [...figures, 'Incentive']).map(only(`${place} ${earned}`));
};

export const incentiveReports = {
  SalesPersonIncentives: { rows: incentives, options: inPeriod, status: ['Summary', 'Detailed'] },
} satisfies Entries;
