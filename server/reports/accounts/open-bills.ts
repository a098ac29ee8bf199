import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { daysBetween, dayText } from '../../basics/time.ts';
import { nameOfBill } from '../../vouchers/money/bills.ts';
import { daysOpen, isDated, openSums } from '../../vouchers/money/open-bills.ts';
import { among, type Clause, rowsWhere } from '../shared/clauses.ts';
import { purchaseDays } from '../shared/filters.ts';
import { agedUntil, ageOf, counted, type Request, round } from '../shared/request.ts';
import { placesOf } from '../shared/voucher-registers.ts';
import { awaited } from './accounting-registers.ts';
import { forexOf } from './forex.ts';

/**
 * The bills of the chosen accounts at the end of the period, with what was paid of them; settled ones only if asked for,
 * and none from before a day.
 */
export function billsOf(request: Request, settled: boolean, since = ''): Data[] {
  const { DTO, accounts, context, to } = request;
  const places = placesOf(request);
  const users = context.store.names('User');
  const now = agedUntil(request);
  const waiting = awaited(request);
  const bills = storedBills(request, settled, since);
  const forex = forexOf(
    context,
    bills.map(({ VouID }) => VouID),
  );
  return bills.map(({ party, charged, ...row }) => {
    const { due, day, FullNo, LocationID, SalesPersonUserID, Remarks, theirs, details, name, ...found } = row;
    const PDCAmount = waiting.get(`${found.AccountID} ${found.VouID}`) ?? 0;
    // Cheques at hand can count as if they were money.
    const Balance = isOn(DTO.AffectPDCCheques)
      ? round(found.Balance - PDCAmount * Math.sign(found.Balance))
      : found.Balance;
    // A bill comes to what its goods do, also where an advance or money on the counter has paid a part of it at once. Before its own
    // day, what came from another place of the company is owed without its tax.
    const trade = found.AccountID === party && day <= to ? tradeSide(found.VoucherType) : 0;
    const Opened = found.Amount;
    const bill: Data = { ...found, Amount: trade ? charged * trade : Opened, Opened, Balance };
    const { AccountName, AliasName, City, PhoneNos, MobileNo, SubGroup, BillingAddress, GroupID, Zone, Area, State } =
      accounts.get(bill.AccountID)!;
    // Nobody is late with what is paid.
    const daysSince = (from: string) => (Balance ? daysOpen(bill, from, now) : 0);
    const first = isOn(DTO.ShowODOnDueDate) ? due : day;
    const { DCNo = '', PONo = '' } = JSON.parse(details ?? '{}') ?? {};
    return {
      ...places(LocationID, bill.CompanyID),
      ...bill,
      AccountName,
      AliasName,
      Name: AccountName,
      City,
      PhoneNos,
      SubGroup,
      BillingAddress,
      GroupID,
      MobileNo,
      Zone,
      AddressDetails: [Area, City, State, Zone].filter(Boolean).join(', '),
      VouDate: dayText(day),
      DueDate: isDated(bill) ? dayText(due) : dayText(''),
      ReferenceNo: nameOfBill({ name, theirs, FullNo }),
      DocNo: FullNo,
      Type: bill.VoucherType,
      OD: daysSince(first),
      // Whoever wants the last weeks alone wants no bills that were paid long before.
      passed: daysOpen(bill, first, now),
      overdue: daysSince(due) > 0,
      age: daysSince(day),
      DueDays: daysBetween(day, due),
      SalesPerson: users.get(SalesPersonUserID) ?? '',
      Remarks: Remarks ?? '',
      DCNo,
      PONo,
      PDCAmount,
      AdjustedAmount: round(bill.Amount - bill.Balance),
      ...forex(bill.VouID, { ForexAmount: bill.Amount, ForexBalance: bill.Balance }),
      // An old debt is as old as the books at least, and no owner looks for it among the youngest.
      [`Age${ageOf(DTO, daysBetween(day, now))}Amount`]: bill.Balance,
    };
  });
}

/** What stands in the books of such bills. */
function storedBills(request: Request, settled: boolean, since: string): Data[] {
  const { DTO, chosenAccounts, context, companies, products, to } = request;
  const chosen = JSON.stringify([...chosenAccounts.keys()]);
  return rowsWhere(
    context,
    [
      `SELECT own.*, VouDate AS day, FullNo, VoucherType, CompanyID, LocationID, SalesPersonUserID,
         vouchers.AccountID AS party, vouchers.Amount AS charged,
         data->>'$.TDTO.Remarks' AS Remarks, data->>'$.TDTO.DocNo' AS theirs, data->'$.BMDDTO' AS details,
         (SELECT RefNo FROM bills WHERE VouID = own.VouID AND RefVouID = own.VouID AND AccountID = own.AccountID LIMIT 1) AS name
       FROM (
         SELECT AccountID, RefVouID AS VouID, due, open AS Balance, opened AS Amount, type = 'OA' AS onAccount
         FROM (${openSums('VouDate <= ? AND AccountID IN (SELECT value FROM json_each(?))')})
         ${settled ? paidInAdvance : ''}
       ) AS own JOIN vouchers USING (VouID)`,
      ...[to, chosen, ...(settled ? [since, to, chosen] : [])],
    ],
    [
      among('CompanyID', companies),
      ['VouDate >= ? AND (Balance <> 0 OR ?)', since, Number(settled)],
      ['VouDate BETWEEN ? AND ?', ...purchaseDays(DTO)],
      ...counted(request, 'own'),
      ...(DTO.SelectedProductBrandNames ? [withGoods(products.keys())] : []),
    ],
    'ORDER BY VouDate, VouID',
  );
}

/** Bills that advances have paid altogether, so that they opened nothing. */
const paidInAdvance = `UNION ALL
  SELECT taken.AccountID, taken.VouID, min(taken.DueDate), 0, 0, 0
  FROM bills AS taken JOIN vouchers AS bill ON bill.VouID = taken.VouID
  WHERE bill.VouDate BETWEEN ? AND ? AND taken.AccountID IN (SELECT value FROM json_each(?))
    AND bill.VoucherType IN ('Sale', 'Purchase') AND NOT EXISTS (
      SELECT 1 FROM bills AS opened WHERE opened.AccountID = taken.AccountID AND opened.RefVouID = taken.VouID)
  GROUP BY taken.AccountID, taken.VouID`;

/** On which side a party owes the whole amount of a voucher: 1 where it pays for goods, -1 where the business does. */
function tradeSide(type: string): 1 | -1 | 0 {
  if (type === 'Sale' || type === 'Purchase Return') return 1;
  return type === 'Purchase' || type === 'Sale Return' ? -1 : 0;
}

const withGoods = (products: Iterable<number>): Clause => {
  const [sql, list] = among('ProductID', products);
  return [`own.VouID IN (SELECT VouID FROM items WHERE ${sql})`, list];
};
