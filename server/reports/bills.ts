import type { Screen } from '../../src/app/core/constants/screens.ts';
import { type Data, isOn } from '../../src/app/kit/data.ts';
import { accountGroups, groupsBelow } from '../masters/groups.ts';
import { daysBetween, dayText, today } from '../time.ts';
import { number } from '../values.ts';
import { add, ageOf, only, type Report, type Request, round, withNumbers } from './request.ts';
import { placesOf } from './voucher-registers.ts';

/**
 * The bills of the chosen accounts at the end of the period, with what was paid of them; settled ones only if asked for,
 * and none from before a day.
 */
function billsOf(request: Request, settled: boolean, since = ''): Data[] {
  const { DTO, chosenAccounts, context, to } = request;
  const { database, place, store } = context;
  const places = placesOf(request);
  const users = store.names('User');
  const now = to < today() ? to : today();
  return (
    database
      .prepare(
        `SELECT own.*, VouDate AS day, VouNo, VoucherType, LocationID, SalesPersonUserID,
           data->>'$.TDTO.Remarks' AS Remarks, data->>'$.TDTO.DocNo' AS theirs, data->'$.BMDDTO' AS details
         FROM (
           SELECT AccountID, RefVouID AS VouID, min(DueDate) AS due, round(sum(Debit - Credit), 2) AS Balance,
             round(sum((Debit - Credit) * (VouID = RefVouID)), 2) AS Amount
           FROM bills WHERE VouDate <= ? AND AccountID IN (SELECT value FROM json_each(?)) GROUP BY AccountID, RefVouID
         ) AS own JOIN vouchers USING (VouID)
         WHERE CompanyID = ? AND VouDate >= ? AND (Balance <> 0 OR ?) ORDER BY VouDate, VouID`,
      )
      .all(to, JSON.stringify([...chosenAccounts.keys()]), place.CompanyID, since, Number(settled)) as Data[]
  ).map(({ due, day, VouNo, LocationID, SalesPersonUserID, Remarks, theirs, details, ...bill }) => {
    const account = chosenAccounts.get(bill.AccountID)!;
    const { AccountName, City, PhoneNos, MobileNo, SubGroup, BillingAddress, GroupID, Zone } = account;
    const { DCNo = '', PONo = '' } = JSON.parse(details ?? '{}') ?? {};
    const age = daysBetween(day, now);
    return {
      ...places(LocationID),
      ...bill,
      AccountName,
      Name: AccountName,
      City,
      PhoneNos,
      SubGroup,
      BillingAddress,
      GroupID,
      MobileNo,
      Zone,
      VouDate: dayText(day),
      DueDate: dayText(due),
      ReferenceNo: theirs || String(VouNo),
      DocNo: String(VouNo),
      Type: bill.VoucherType,
      OD: Math.max(0, daysBetween(due, now)),
      DueDays: daysBetween(day, due),
      SalesPerson: users.get(SalesPersonUserID) ?? '',
      Remarks: Remarks ?? '',
      DCNo,
      PONo,
      PDCAmount: 0,
      AdjustedAmount: round(bill.Amount - bill.Balance),
      ForexAmount: bill.Amount,
      ForexBalance: bill.Balance,
      [`Age${ageOf(DTO, age)}Amount`]: bill.Balance,
    };
  });
}

/** The bills of an account stay together; what was chosen decides which account comes first. */
function orderOf(sort: string): (one: Data, other: Data) => number {
  const fields = {
    'City Wise': 'City',
    'Salesperson Wise': 'SalesPerson',
    'Zone Wise': 'Zone',
    'Date Wise': 'VouDate',
  };
  const field = (fields as Record<string, string>)[sort] ?? 'AccountName';
  if (sort === 'Amount Wise') return (one, other) => other.Balance - one.Balance;
  return (one, other) => String(one[field] ?? '').localeCompare(String(other[field] ?? ''));
}

const outstanding =
  (group?: number): Report =>
  (request) => {
    const { DTO, context } = request;
    const groups = group && groupsBelow(context.store, group);
    const [over, under] = [number(DTO.ShowODMoreThanDays), number(DTO.ShowODLessThanDays)];
    const open = billsOf(request, isOn(DTO.ShowClearedInvoices))
      .filter(({ GroupID }) => !groups || groups.has(GroupID))
      .filter(({ OD }) => !isOn(DTO.ShowODBillsOnly) || OD > 0)
      .filter(({ OD }) => !over || OD > over)
      .filter(({ OD }) => !under || OD < under)
      .filter(({ AdjustedAmount }) => DTO.Vouchers !== 'Fully Unpaid' || !AdjustedAmount)
      .filter(({ AdjustedAmount }) => DTO.Vouchers !== 'Partly Paid' || AdjustedAmount)
      .sort(orderOf(String(DTO.Status_Sort)));
    if (DTO.SummaryOn !== 'Summary') {
      const running = new Map<number, number>();
      return [...Map.groupBy(open, ({ AccountID }) => AccountID).values()].flatMap((bills) =>
        withNumbers(bills).map((bill) => {
          const RunTotal = round((running.get(bill.AccountID) ?? 0) + bill.Balance);
          running.set(bill.AccountID, RunTotal);
          return { ...bill, RunTotal };
        }),
      );
    }
    const amounts = ['Amount', 'AdjustedAmount', 'PDCAmount', 'Balance', 'ForexBalance'];
    const aged = [1, 2, 3, 4, 5].map((n) => `Age${n}Amount`);
    return withNumbers(
      [...Map.groupBy(open, ({ AccountID }) => AccountID).values()].map((bills) => ({
        ...bills[0],
        VouID: 0,
        Bills: bills.length,
        OD: Math.max(...bills.map(({ OD }) => OD)),
        ...Object.fromEntries([...amounts, ...aged].map((field) => [field, add(bills, field)])),
      })),
    );
  };

/** When and by what each bill was collected: a row for every payment, and one for a bill that nobody paid yet. */
const collection: Report = (request) => {
  const { context, from, to } = request;
  const payments = Map.groupBy(
    context.database
      .prepare(
        `SELECT bills.RefVouID, bills.AccountID, bills.VouDate AS day, VouNo, abs(Debit - Credit) AS amount
         FROM bills JOIN vouchers USING (VouID) WHERE bills.VouID <> RefVouID AND bills.VouDate <= ? ORDER BY bills.VouDate`,
      )
      .all(to) as Data[],
    ({ RefVouID, AccountID }) => `${RefVouID} ${AccountID}`,
  );
  return billsOf(request, true, from)
    .filter(({ VoucherType }) => /^(Sale|Purchase)$/.test(VoucherType))
    .flatMap((bill) => {
      const total = Math.abs(bill.Amount);
      let Balance = total;
      const own = payments.get(`${bill.VouID} ${bill.AccountID}`) ?? [];
      if (!own.length) return [{ ...bill, Amount: total, Balance }];
      return own.map(({ day, VouNo, amount }, index) => {
        Balance = round(Balance - amount);
        const paid = { ReceiptDate: dayText(day), ReceiptNo: String(VouNo), AmountReceived: amount };
        const last = index === own.length - 1;
        const Days = daysBetween(bill.VouDate, day);
        return { ...bill, ...paid, Days, Amount: index ? 0 : total, Balance: last ? Balance : 0 } as Data;
      });
    });
};

const collected = only(
  'Company Location VouID VouDate DocNo AccountName Amount DueDate ReceiptDate ReceiptNo AmountReceived Balance Days SalesPerson',
);

export const billReports: Partial<Record<Screen, Report>> = {
  BillsReceivable: outstanding(accountGroups.customers),
  BillsPayable: outstanding(accountGroups.vendors),
  PendingBills: outstanding(),
  PaymentReminder: (request) => outstanding(accountGroups.customers)(request).filter(({ OD }) => OD > 0),
  SmartOutstandingAnalysis: outstanding(),
  CollectionBook: collection,
  CollectionRegister: (request) => collection(request).map((row) => collected({ AmountReceived: 0, ...row })),
};
