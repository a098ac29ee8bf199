import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { dayOf, daysBetween, dayText } from '../../basics/time.ts';
import { number } from '../../basics/values.ts';
import { accountGroups } from '../../masters/business/groups.ts';
import { sidesOfParties } from '../../masters/parties/sides-of-parties.ts';
import { howPaid } from '../../vouchers/money/how-paid.ts';
import { withoutCredit } from '../../vouchers/money/open-bills.ts';
import { account, type Entries, type Entry, inPeriod, onDay, options, parties } from '../shared/entry.ts';
import { add, only, type Report, type Request, round, withNumbers } from '../shared/request.ts';
import { goodsOf, settlementsOf } from './bill-details.ts';
import { billsOf } from './open-bills.ts';
import { settlementsByBill } from './payments-of-bills.ts';

/** What decides which bills, and with them which accounts, come first. */
function orderOf(sort: string): (one: Data, other: Data) => number {
  const fields: Record<string, string> = {
    'City Wise': 'City',
    'Salesperson Wise': 'SalesPerson',
    'Zone Wise': 'Zone',
    'Date Wise': 'VouDate',
  };
  const field = fields[sort] ?? 'AccountName';
  if (sort === 'Amount Wise') return (one, other) => other.Balance - one.Balance;
  return (one, other) => String(one[field] ?? '').localeCompare(String(other[field] ?? ''));
}

/** The accounts of each company have bills of their own, unless all companies are merged into one list. */
const owner = ({ CompanyID, AccountID }: Data): string => `${CompanyID ?? ''} ${AccountID}`;

/** What parties are asked to pay: what stands to their credit has paid their oldest bills. */
export const askedFor = (bills: readonly Data[]): Data[] =>
  [...Map.groupBy(bills, owner).values()].flatMap((own) =>
    withoutCredit(own, 'Balance').map((bill) => ({ ...bill, AdjustedAmount: round(bill.Amount - bill.Balance) })),
  );

/** The bills that the options want. */
function wantedBills(request: Request, group?: number, isReminder = false): Data[] {
  const { DTO, accounts, context } = request;
  const sideOf = sidesOfParties(context.store);
  const isWanted = ({ AccountID, Amount, VoucherType }: Data) =>
    !group || sideOf(accounts.get(AccountID)!, Amount, VoucherType) === group;
  const [over, under] = [number(DTO.ShowODMoreThanDays), number(DTO.ShowODLessThanDays)];
  let bills = billsOf(request, isOn(DTO.ShowClearedInvoices)).filter(isWanted);
  if (isOn(DTO.MergeAllLocationCompanies))
    bills = bills.map((bill) => ({
      ...bill,
      ...{ CompanyID: undefined, Company: '', CompanyName: '', Location: '', LocationName: '' },
    }));
  if (isReminder) bills = askedFor(bills);
  if (isOn(DTO.ShowAllBillsOfOD)) {
    const late = new Set(bills.filter(({ overdue }) => overdue).map(owner));
    bills = bills.filter((bill) => late.has(owner(bill)));
  }
  if (isOn(DTO.HideNILBalanceLedgers)) {
    const balances = Map.groupBy(bills, owner);
    bills = bills.filter((bill) => add(balances.get(owner(bill))!, 'Balance'));
  }
  // What the business owes is no less than what it is owed. An advance to a vendor is below zero.
  if (group === accountGroups.vendors) bills = bills.map(owing);
  return bills
    .filter(({ overdue }) => !isOn(DTO.ShowODBillsOnly) || overdue)
    .filter(({ OD }) => !over || OD > over)
    .filter(({ passed }) => !under || passed < under)
    .filter(({ AdjustedAmount }) => DTO.Vouchers !== 'Fully Unpaid' || !AdjustedAmount)
    .filter(({ AdjustedAmount }) => DTO.Vouchers !== 'Partly Paid' || AdjustedAmount);
}

const amounts = ['Amount', 'AdjustedAmount', 'PDCAmount', 'Balance', 'ForexAmount', 'ForexBalance'];
const aged = [1, 2, 3, 4, 5].map((n) => `Age${n}Amount`);

/** A bill as whoever owes it counts it. Cheques that wait have no sign. */
const owing = (bill: Data): Data => ({
  ...bill,
  ...Object.fromEntries(
    [...amounts, ...aged].filter((field) => field !== 'PDCAmount' && bill[field]).map((field) => [field, -bill[field]]),
  ),
});

/** The names of a field in some bills, each once. */
const named = (bills: readonly Data[], field: string): string =>
  [...new Set(bills.map((bill) => bill[field]).filter(Boolean))].join(', ');

/** What is open in foreign money. Dollars and euros have no sum. */
function forexIn(bills: readonly Data[]): Data {
  const foreign = bills.filter(({ Currency }) => Currency);
  const isOne = new Set(foreign.map(({ Currency }) => Currency)).size === 1;
  const sumOf = (field: string) => (isOne ? round(add(foreign, field)) : undefined);
  return {
    Currency: isOne ? foreign[0].Currency : '',
    ForexAmount: sumOf('ForexAmount'),
    ForexBalance: sumOf('ForexBalance'),
  };
}

/** Some bills as one line, which no voucher stands behind. They may be those of several places. */
const together = (bills: readonly Data[], more: Data = {}): Data => ({
  ...bills[0],
  VouID: 0,
  Location: named(bills, 'Location'),
  LocationName: named(bills, 'LocationName'),
  ...Object.fromEntries([...amounts, ...aged].map((field) => [field, round(add(bills, field))])),
  ...forexIn(bills),
  ...more,
});

/** The bills of an account; money that was paid for none of them can be one line. */
function linesOf(DTO: Data, bills: readonly Data[]): Data[] {
  const spare = isOn(DTO.ShowUnadjustedEntriesAsOnAccount) ? bills.filter(({ onAccount }) => onAccount) : [];
  const lines = bills.filter((bill) => !spare.includes(bill));
  if (spare.length) lines.push(together(spare, { ReferenceNo: 'On Account', DocNo: '', Type: '', OD: 0 }));
  return lines;
}

/** Numbers bills, and tells what is open until each. */
function numbered(bills: readonly Data[]): Data[] {
  let RunTotal = 0;
  return withNumbers(bills).map((bill) => ({ ...bill, RunTotal: (RunTotal = round(RunTotal + bill.Balance)) }));
}

const outstanding =
  (group?: number, isReminder = false): Report =>
  (request) => {
    const { DTO, context } = request;
    const order = orderOf(String(DTO.Status_Sort));
    const accounts = (bills: Data[]) => [...Map.groupBy(bills, owner).values()];
    if (DTO.SummaryOn === 'Summary')
      return withNumbers(
        accounts(wantedBills(request, group, isReminder))
          .map((bills) => together(bills, { Bills: bills.length, OD: Math.max(...bills.map(({ OD }) => OD)) }))
          .sort(order),
      );
    const owned = accounts(wantedBills(request, group, isReminder).sort(order)).map((bills) => linesOf(DTO, bills));
    // Without groups the order holds for the whole list.
    const rows = isOn(DTO.ShowGrouped) ? owned.flatMap(numbered) : numbered(owned.flat().sort(order));
    const shown = rows.map(({ VouID }) => VouID);
    const goods = isOn(DTO.ShowProductDetails) || isOn(DTO.ShowTotalQty) ? goodsOf(context, shown) : undefined;
    const settled = isOn(DTO.ShowAdjustment) ? settlementsOf(context, shown) : undefined;
    return rows.map((bill) => ({
      ...bill,
      ...goods?.get(bill.VouID),
      ...(settled && { AdjReference: settled.get(`${bill.AccountID} ${bill.VouID}`)?.AdjReference }),
    }));
  };

/** What the summary of the open bills comes to, by their age in days. */
export function agesOf({ DTO, name }: Request, rows: readonly Data[]): Data[] {
  if (!rows.length || DTO.SummaryOn !== 'Summary') return [];
  if (name !== 'BillsReceivable' && name !== 'BillsPayable') return [];
  const limits = [DTO.Age1, DTO.Age2, DTO.Age3, DTO.Age4].map(Number);
  return aged.map((field, index) => ({
    Name: index === 4 ? `>${limits[3]}` : `${index ? limits[index - 1] + 1 : 0}-${limits[index]}`,
    Amount: add(rows, field),
  }));
}

/**
 * When and by what money each sale was collected: a row for every payment, and one for a bill that nobody paid yet. What came back over
 * the counter is no sale.
 */
const collection: Report = (request) => {
  const settled = settlementsByBill(request);
  const bills = billsOf(request, true, request.from).filter(
    ({ VoucherType, Amount }) => VoucherType === 'Sale' && Amount > 0,
  );
  const paid = howPaid(
    request.context.database,
    bills.map(({ VouID }) => VouID),
  );
  return bills.flatMap((bill) => {
    const { modes, advance } = paid.get(bill.VouID)!;
    const atOnce = round(add(modes, 'amount') + advance);
    const payments = settled.get(`${bill.VouID} ${bill.AccountID}`) ?? [];
    const came = payments.filter(({ day }) => day <= request.to);
    const own = [
      ...(atOnce > 0 ? [{ day: dayOf(bill.VouDate), FullNo: bill.DocNo, money: atOnce }] : []),
      ...came.filter(({ money }) => money),
    ];
    // The balance of the bill knows a payment from the day on which somebody said that it is for this bill.
    const matched = payments.filter((payment) => payment.matched <= request.to);
    const open = round(bill.Balance + add(matched, 'amount') - add(came, 'amount'));
    const OD = open ? bill.passed : 0;
    if (!own.length) return [{ ...bill, OD, Balance: open }];
    return own.map(({ day, FullNo, money }, index) => {
      const received = { ReceiptDate: dayText(day), ReceiptNo: FullNo, AmountReceived: money };
      const last = index === own.length - 1;
      const Days = Math.max(0, daysBetween(bill.VouDate, day));
      return { ...bill, ...received, OD, Days, Amount: index ? 0 : bill.Amount, Balance: last ? open : 0 } as Data;
    });
  });
};

const collected = only(
  'Company Location VouID VouDate DocNo AccountName Amount DueDate ReceiptDate ReceiptNo AmountReceived Balance Days SalesPerson',
);

/** Which bills count, and what their lists tell of each. */
const ofBills = options(
  `SelectedVoucherTypeNames Status_Sort Vouchers SelectedRemarks SelectedRegisterSalesPersonNames SelectedProductBrandNames
   PurchaseDateFrom PurchaseDateTo ShowTotalQty ShowProductDetails ShowODMoreThanDays ShowODLessThanDays
   MergeAllLocationCompanies`,
  'Outstandings',
);
/** What reminders need not be asked: they are a plain list of bills that are late. */
const ofOpenBills = options(
  `Age1 Age2 Age3 Age4 ShowGrouped ShowClearedInvoices AffectPDCCheques ShowAdjustment ShowUnadjustedEntriesAsOnAccount
   HideNILBalanceLedgers ShowODBillsOnly ShowAllBillsOfOD ShowODOnDueDate`,
  'Outstandings',
);
const columnsOfBills = options(
  'ShowRunningTotal ShowBillingAddress ShowPONo ShowDCNo ShowAddressDetails ShowAliasName ShowPhoneDetails',
  'Outstandings',
);
const columnsOfOpenBills = options(
  'ShowClearedAmount ShowRemarks ShowSalesPerson ShowSubGroupWise ShowAgeing',
  'Outstandings',
);

const listOf = (group?: number): Entry => ({
  rows: outstanding(group),
  merges: true,
  options: [...onDay, parties, ofBills, ofOpenBills, columnsOfBills, columnsOfOpenBills],
  summary: ['Summary', 'Detailed'],
  parts: account,
  DTO: { Status_Sort: 'Amount Wise', Vouchers: 'All', ShowGrouped: true },
});

export const billReports = {
  BillsReceivable: listOf(accountGroups.customers),
  BillsPayable: listOf(accountGroups.vendors),
  PendingBills: { ...listOf(), summary: ['Detailed', 'Summary'] },
  PaymentReminder: {
    rows: (request) =>
      outstanding(accountGroups.customers, true)({ ...request, DTO: { ...request.DTO, ShowODBillsOnly: true } }),
    merges: true,
    options: [...onDay, parties, ofBills, columnsOfBills],
  },
  SmartOutstandingAnalysis: { rows: outstanding(), merges: true, options: [...onDay, ofBills, ofOpenBills] },
  CollectionBook: { rows: collection, merges: true, options: inPeriod, parts: account },
  CollectionRegister: {
    rows: (request) => collection(request).map((row) => collected({ AmountReceived: 0, ...row })),
    merges: true,
    options: [...inPeriod, parties],
  },
} satisfies Entries;
