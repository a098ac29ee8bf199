import type { Commission } from '../../../src/app/core/records/voucher.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { number } from '../../basics/values.ts';
import { commissionOf } from '../../vouchers/record/commission-and-interest.ts';
import { withCharges } from '../shared/bill-shares.ts';
import { type Entries, inPeriod } from '../shared/entry.ts';
import { none } from '../shared/filters.ts';
import { only, type Report, type Request, round, total } from '../shared/request.ts';
import { linesOf, plain, purchases, sales, signOf, vouchersOf } from '../shared/voucher-registers.ts';

const figures = ['Qty', 'TaxableAmount', 'NetAmount'];

/** Those who sell have a report of what they earn, and agents one that buy. Both ask for it by the same name. */
const trades = ({ DTO }: Request): readonly string[] => (DTO.VoucherType === 'Purchase' ? purchases : sales);

/**
 * What sales persons and agents earn with each voucher, as it was agreed then: in percent of the taxable amount, or for every piece. A
 * service is that of whoever did it, which its row says.
 */
function earnings(request: Request): Data[] {
  const people = new Map(request.context.store.list('User').map((user) => [user.UserID, user]));
  const lines = withCharges(request, linesOf(request, vouchersOf(request, trades(request)))).map((line): Data => {
    const seller = people.get(line.BookedUserID) ?? people.get(line.SalesPersonUserID) ?? {};
    return { ...line, SalesPersonUserID: seller.UserID ?? 0, SalesPerson: seller.UserName ?? none };
  });
  return total(lines, ({ VouID, SalesPersonUserID }) => `${VouID} ${SalesPersonUserID}`, figures, signOf).map((row) => {
    const agreed: readonly Commission[] = row.records.Commissions ?? [];
    const own = agreed.find(({ SalesPersonUserID }) => SalesPersonUserID === row.SalesPersonUserID);
    const { CommissionRate: rate, ApplyCommissionPerPC: byPiece } =
      own ?? commissionOf(people.get(row.SalesPersonUserID));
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
