import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { dayOf, daysBetween, dayText, later } from '../../basics/time.ts';
import { number } from '../../basics/values.ts';
import { accountGroups, groupsBelow } from '../../masters/business/groups.ts';
import { sidesOfParties } from '../../masters/parties/sides-of-parties.ts';
import { account, type Entries, type Entry, inPeriod, options, parties } from '../shared/entry.ts';
import { add, agedUntil, type Report, type Request, round, total, withNumbers } from '../shared/request.ts';
import { placesOf, plain, vouchersOf } from '../shared/voucher-registers.ts';
import { billReports } from './bill-reports.ts';
import { postingsOf } from './ledger-entries.ts';
import { type Settlement, settlementsByBill } from './payments-of-bills.ts';

/**
 * Whether the account that was asked for, or one of those that pass the filters, stands on either side of a voucher: the
 * customer who paid, or the bank to which it went.
 */
function concerns({ DTO, chosenAccounts, someAccounts }: Request): (sides: readonly number[]) => boolean {
  const asked = number(DTO.ContraID);
  return (sides) =>
    (!asked || sides.includes(asked)) && (!someAccounts || sides.some((AccountID) => chosenAccounts.has(AccountID)));
}

/** The entries of vouchers, account by account; `returned` for cheques that came back alone. */
const entries =
  (type: string, returned = false): Report =>
  (request) => {
    const fits = concerns(request);
    const postings = postingsOf(request, undefined, [type]).filter(({ isReturned }) => !returned || isReturned);
    return [...Map.groupBy(postings, ({ VouID }) => VouID).values()]
      .filter((own) => fits(own.map(({ AccountID }) => AccountID)))
      .flat()
      .map(({ day: _, ContraName: __, ...row }) => ({ ...row, Description: row.AccountName }));
  };

/** Vouchers with one amount; where money moved, the account it came to or from is named first. */
const register =
  (type: string, returned = false): Report =>
  (request) => {
    const { DTO, accounts } = request;
    if (DTO.RegisterType === 'Detailed') return entries(type, returned)(request);
    const wanted = concerns(request);
    const rows = vouchersOf({ ...request, someAccounts: false }, [type])
      .filter(
        (voucher) =>
          wanted([voucher.AccountID, voucher.ContraID]) && (!returned || voucher.records.TDTO?.IsChequeReturn),
      )
      .map((voucher): Data => {
        const { ChequeNo = '', BankName = '', Discount, ChequeAmount } = voucher.records.TDTO ?? {};
        const ContraAccountName = accounts.get(voucher.ContraID)?.AccountName ?? '';
        const Amount = ChequeAmount ?? voucher.Amount;
        return { ...voucher, Amount, ContraAccountName, Discount: number(Discount), ChequeNo, BankName };
      });
    if (DTO.RegisterType !== 'Account Summary') return plain(rows);
    const key = ({ LocationID, AccountID }: Data) => `${LocationID} ${AccountID}`;
    return plain(total(rows, key, ['Amount', 'Discount'])).map((row) => ({
      ...row,
      VouID: 0,
    }));
  };

/** What was earned or spent beside the trade in goods. */
const nominal =
  (root: number, sign: 1 | -1): Report =>
  (request) => {
    const { DTO, context, chosenAccounts } = request;
    const groups = groupsBelow(context.store, root);
    const trade = groupsBelow(context.store, accountGroups.purchase, accountGroups.sales);
    const own = [...chosenAccounts].filter(([, { GroupID }]) => groups.has(GroupID) && !trade.has(GroupID));
    const rows = postingsOf(request, new Map(own)).map(({ ContraName: _, day: __, ...row }): Data => ({
      ...row,
      Amount: round((row.Debit - row.Credit) * sign),
    }));
    const key = { 'Daily Summary': 'VouDate', 'Account Summary': 'AccountID' }[DTO.RegisterType as string];
    if (!key) return rows;
    // A day is about no account.
    const none = key === 'AccountID' ? { VouID: 0 } : { VouID: 0, AccountID: 0, GroupID: 0 };
    return total(rows, (row) => `${row.LocationID} ${row[key]}`, ['Amount']).map((row) => ({ ...row, ...none }));
  };

/** What was paid of a bill, without the cheques that came back. */
function paidFor(payments: readonly Settlement[]): Pick<Settlement, 'day' | 'amount'>[] {
  const paid: Pick<Settlement, 'day' | 'amount'>[] = [];
  for (const { day, amount } of payments) {
    if (amount > 0) paid.push({ day, amount });
    for (let back = -amount; back > 0 && paid.length;) {
      const last = paid.at(-1)!;
      const taken = Math.min(back, last.amount);
      [last.amount, back] = [round(last.amount - taken), round(back - taken)];
      if (!last.amount) paid.pop();
    }
  }
  return paid;
}

/**
 * Interest for the days of the period on which something was late: until its money came, whenever somebody said for which bill that
 * was, or until the end of the period. It goes by the rate that was agreed with each bill, or by one for all.
 */
const interest: Report = (request) => {
  const { DTO, context, from } = request;
  const end = agedUntil(request);
  const own = new Map(
    context.store.list('Account').map(({ AccountID, Detail }) => [AccountID, number(Detail?.InterestRate)]),
  );
  const agreed = context.database.prepare(
    `SELECT data ->> '$.InterestRate' AS rate FROM vouchers WHERE VouID = ? AND AccountID = ?`,
  );
  const rateOf = ({ VouID, AccountID }: Data): number =>
    number(agreed.get(VouID, AccountID)?.rate) || (own.get(AccountID) ?? 0);
  const settled = settlementsByBill(request);
  /** Days of the period from the day after a bill was due up to another day. */
  const daysLate = ({ DueDate }: Data, until: string): number => {
    if (!dayOf(DueDate)) return 0;
    const [due, before] = [dayOf(DueDate), later(from, -1)];
    return daysBetween(due > before ? due : before, until);
  };
  const partsOf = (bill: Data): Data[] => {
    const paid = paidFor(settled.get(`${bill.VouID} ${bill.AccountID}`) ?? []);
    const isOver = ({ day }: Data) => day <= end;
    return [
      ...paid.filter(isOver).map(({ day, amount }) => ({
        ClearedDate: dayText(day),
        Amount: amount,
        Days: daysLate(bill, day),
      })),
      { Amount: round(bill.Opened - add(paid.filter(isOver), 'amount')), Days: daysLate(bill, end) },
    ];
  };
  const asked = { ...DTO, SummaryOn: 'Detailed', ShowODOnDueDate: true, ShowClearedInvoices: true };
  // What a vendor owes for goods that went back, or for an advance, bears none.
  const sideOf = sidesOfParties(context.store);
  const isVendors = ({ AccountID, Amount, VoucherType }: Data) =>
    sideOf(request.accounts.get(AccountID)!, Amount, VoucherType) === accountGroups.vendors;
  return billReports.PendingBills.rows({ ...request, DTO: asked })
    .filter((bill) => bill.Amount > 0 && !isVendors(bill))
    .flatMap((bill) => {
      const RatePercent = isOn(DTO.ApplyMasterInterestRates) ? rateOf(bill) : number(DTO.SearchValue);
      return partsOf(bill)
        .filter(({ Amount, Days }) => Amount > 0 && Days > 0)
        .map((part): Data => ({
          ...bill,
          ...part,
          RatePercent,
          Interest: round((part.Amount * RatePercent * part.Days) / 36_500),
        }));
    })
    .filter(({ RatePercent }) => RatePercent);
};

/** Which bills each payment settled. */
const adjustments: Report = (request) => {
  const { accounts, context } = request;
  const places = placesOf(request);
  const settled = context.database.prepare(
    `SELECT AccountID, RefVouID, RefNo, abs(Debit - Credit) AS settled FROM bills WHERE VouID = ? AND RefVouID <> VouID`,
  );
  return vouchersOf(request).flatMap((voucher) =>
    (settled.all(voucher.VouID) as Data[]).map(({ AccountID, RefVouID, RefNo, settled }) => {
      const { VouID, VoucherType, VouDate, DocNo, Remarks, LocationID } = voucher;
      const AccountName = accounts.get(AccountID)?.AccountName;
      const row = { ...places(LocationID), VouID, VoucherType, VouDate, RefNo: DocNo, AccountID, AccountName };
      const own = (voucher.records.OutstandingList as Data[] | undefined)?.find((bill) => bill.RefVouID === RefVouID);
      const Discount = number(own?.Discount);
      return { ...row, AdjReference: RefNo, Amount: round(settled - Discount), Discount, Remarks };
    }),
  );
};

const registerOf = (rows: Report): Entry => ({
  rows,
  options: [...inPeriod, parties],
  types: ['All Entries', 'Account Summary', 'Detailed'],
  parts: account,
  since: 'month',
});
const entriesOf = (type: string): Entry => ({
  rows: entries(type),
  options: [...inPeriod, parties],
  since: 'month',
});
/** What was earned or spent has a group, and no address. */
const byAccounts = (rows: Report): Entry => ({
  rows,
  options: [...inPeriod, options('SelectedAccountNames SelectedAccountGroupNames', 'Account')],
  types: ['Account Summary', 'Daily Summary', 'Detailed'],
});

export const moneyReports = {
  ReceiptRegister: registerOf(register('Receipt')),
  PaymentRegister: registerOf(register('Payment')),
  ChequeReturnRegister: registerOf(register('Journal', true)),
  DebitNotesRegister: registerOf(register('Debit Note')),
  CreditNotesRegister: registerOf(register('Credit Note')),
  JournalRegister: entriesOf('Journal'),
  ContraRegister: entriesOf('Contra'),
  IncomeAnalysis: byAccounts(nominal(accountGroups.income, -1)),
  ExpensesAnalysis: byAccounts(nominal(accountGroups.expenses, 1)),
  InterestCalculation: {
    rows: interest,
    options: inPeriod,
    parts: { ...account, SearchValue: 'Rate %', ProductWise: '' },
    more: { ChkProductwiseText: 'Apply One Rate To All' },
    DTO: { SearchValue: '18', ChkProductWise: true },
  },
  ReferenceAdjustmentRegister: { rows: adjustments, options: inPeriod },
  CheckList: { rows: (request) => plain(withNumbers(vouchersOf(request))), options: inPeriod },
} satisfies Entries;
