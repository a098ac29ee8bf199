import type { Data } from '../../../src/app/kit/data.ts';
import { dashedDay } from '../../../src/app/kit/dates.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { type Context, type Handler, Refusal } from '../../basics/context.ts';
import { dayOf, dayText, later, today } from '../../basics/time.ts';
import { number } from '../../basics/values.ts';
import { replace, revisionOf } from '../../masters/business/keeping.ts';
import { atOwnLocations, demand, demandAccount } from '../../masters/business/rights.ts';
import { booksBegin } from '../../masters/parties/company.ts';
import { balanceOf } from '../../vouchers/money/balances.ts';
import { seriesUnder } from '../../vouchers/record/series.ts';

/*
 * The bank's own statement and the books name the same money on different days. Each entry gets the day on which the bank
 * had it; what has none yet explains the difference between the two balances.
 */

/** Cheques from before the books began. They are no vouchers and post nothing; their ids stand below zero in the lists. */
const olderCheques = ({ store, place }: Context, bank: number): Data[] =>
  store.list('PendingCheque').filter((row) => row.CompanyID === place.CompanyID && row.BankAccountID === bank);

/** The same list sent twice is known again by what it says: a new cheque has another id the second time. */
const withoutIDs = (cheques: readonly Data[]) => cheques.map(({ PendingChequeID: _, ...cheque }) => cheque);

/** All entries of a bank up to a day, with the day on which the bank had each. Every location has a part in them. */
function entriesOf(context: Context, bank: number, to: string): Data[] {
  const { database, store, place } = context;
  const accounts = store.names('Account');
  const opening = new Set(seriesUnder(context, 'Opening Balance'));
  const entered = database
    .prepare(
      `SELECT VouID, FullNo, VoucherTypeID, VoucherType, vouchers.VouDate AS day, data -> '$.TDTO' AS header,
         min(postings.ContraID) AS contra, round(sum(Debit - Credit), 2) AS amount, BankDate
       FROM postings JOIN vouchers USING (VouID) LEFT JOIN bank_dates USING (VouID, AccountID)
       WHERE postings.AccountID = ? AND postings.CompanyID = ? AND postings.VouDate <= ?
       GROUP BY VouID HAVING amount <> 0 ORDER BY day, VouID`,
    )
    .all(bank, place.CompanyID, to)
    .filter(({ VoucherTypeID }) => !opening.has(Number(VoucherTypeID)))
    .map((row): Data => {
      const { BankName = '', ChequeNo = '', Remarks = '' } = JSON.parse(String(row.header)) ?? {};
      return {
        VouID: row.VouID,
        day: row.day,
        DocNo: row.FullNo,
        AccountName: accounts.get(Number(row.contra)) ?? '',
        VoucherType: row.VoucherType,
        amount: row.amount,
        bankDay: row.BankDate ?? '',
        BankDetails: [BankName, ChequeNo].filter(Boolean).join(' '),
        Remarks,
      };
    });
  const older = olderCheques(context, bank).map((row): Data => ({
    VouID: -row.PendingChequeID,
    day: dayOf(row.VouDate),
    DocNo: '',
    AccountName: row.AccountName,
    VoucherType: row.VouType,
    amount: row.VouType === 'Payment' ? -row.Amount : row.Amount,
    bankDay: row.BankDate ?? '',
    BankDetails: row.ChequeNo ?? '',
    Remarks: 'Before the books began',
  }));
  return [...older, ...entered];
}

/** The bank that was chosen. Its cheques come from all places, so they are for those alone who may know all of them. */
function bankIn(context: Context, id: unknown): number {
  const account = context.store.get('Account', number(id));
  if (!account) throw new Refusal('Bank Name is required.');
  if (atOwnLocations(context) !== 'true')
    throw new Refusal('A bank is reconciled by somebody who works at all locations.');
  demandAccount(context, account.AccountID);
  return account.AccountID;
}

export const reconciliationOperations: Record<string, Handler> = {
  /** The list and the balance in the books. Whatever waits for the bank explains that balance, however old it is. */
  LoadBankReconciliation: ({ AccountID, Type, FromDate, ToDate }, context) => {
    demand(context, 'CanView', 'BankReconciliation');
    const bank = bankIn(context, AccountID);
    const [from, to] = [dayOf(FromDate), dayOf(ToDate) || today()];
    const entries = entriesOf(context, bank, to);
    const pendingOnly = Type !== 'All';
    const isListed = ({ day, bankDay }: Data) => !bankDay || bankDay > to || (!pendingOnly && day >= from);
    return {
      Message: '',
      ReportData: entries.filter(isListed).map(({ day, bankDay, amount, ...row }) => ({
        ...row,
        VouDate: dayText(day),
        BRSBankDate: bankDay ? dayText(bankDay) : null,
        StoredBankDate: bankDay ? dayText(bankDay) : null,
        DrAmount: Math.max(0, amount),
        CrAmount: Math.max(0, -amount),
      })),
      Balance: balanceOf(context, bank, to),
    };
  },

  /** An empty date takes the old one away. Each comes with the one that was shown: what somebody else has typed since stays. */
  SaveBankDates: ({ AccountID, BankDateList }, context) => {
    demand(context, 'CanEdit', 'BankReconciliation');
    const { database, store } = context;
    const bank = bankIn(context, AccountID);
    const known = new Map(entriesOf(context, bank, '9999-12-31').map((entry) => [entry.VouID, entry]));
    for (const { VouID, BRSBankDate, StoredBankDate } of BankDateList as Data[]) {
      const day = dayOf(BRSBankDate);
      const entry = known.get(VouID);
      if (!entry) throw new Refusal('An entry does not exist any more. Press Show again.');
      if (day && (later(day, 0) !== day || day > today()))
        throw new Refusal(`${entry.AccountName}: the bank cannot have had this yet.`);
      // The same day again is a save whose reply was lost, or two people who agree.
      if (StoredBankDate !== undefined && entry.bankDay !== dayOf(StoredBankDate) && entry.bankDay !== day) {
        const typed = entry.bankDay ? `typed ${dashedDay(entry.bankDay)}` : 'taken the date away';
        throw new Refusal(
          `Somebody else has ${typed} for "${entry.AccountName}". Enter the same, or press Show again.`,
        );
      }
      if (day && day < entry.day)
        throw new Refusal(`${entry.AccountName}: the bank cannot have had this before ${dashedDay(entry.day)}.`);
      if (VouID < 0) store.put('PendingCheque', { ...store.get('PendingCheque', -VouID), BankDate: day });
      else if (day) database.prepare('INSERT OR REPLACE INTO bank_dates VALUES (?, ?, ?)').run(VouID, bank, day);
      else database.prepare('DELETE FROM bank_dates WHERE VouID = ? AND AccountID = ?').run(VouID, bank);
    }
    return { Message: '' };
  },

  LoadPendingBankEntries: ({ AccountID }, context) => {
    demand(context, 'CanView', 'PendingBRS');
    const ReportData = olderCheques(context, bankIn(context, AccountID));
    return { Message: '', ReportData, Revision: revisionOf(withoutIDs(ReportData)) };
  },

  /** Keeps the whole list of a bank. */
  SavePendingBankEntries: ({ AccountID, EntryList, Revision }, context) => {
    demand(context, 'CanAdd', 'PendingBRS');
    const { store, place } = context;
    const bank = bankIn(context, AccountID);
    const begin = booksBegin(store, place.CompanyID);
    const told = (EntryList as Data[]).filter((row) => number(row.Amount) || row.AccountID || row.ChequeNo);
    for (const { AccountName, Amount, VouDate } of told) {
      if (!AccountName) throw new Refusal('Account is required.');
      if (!(number(Amount) > 0)) throw new Refusal(`${AccountName}: Amount is required.`);
      if (!dayOf(VouDate)) throw new Refusal(`${AccountName}: Date is required.`);
      if (dayOf(VouDate) >= begin)
        throw new Refusal(
          `${AccountName}: type ${dashedDay(later(begin, -1))}, the day before the books began, if the opening balance of the bank contains this cheque. Enter any other as a receipt or payment.`,
        );
    }
    const stored = () => olderCheques(context, bank);
    const listed = () => withoutIDs(stored());
    replace(context, store.names('Account').get(bank), Revision, listed, () => {
      const kept = new Set(told.map((row) => row.PendingChequeID));
      for (const { PendingChequeID } of stored())
        if (!kept.has(PendingChequeID)) store.remove('PendingCheque', PendingChequeID);
      for (const row of told) {
        const {
          PendingChequeID = 0,
          VouType = 'Receipt',
          AccountID: party,
          AccountName,
          VouDate,
          Amount,
          ChequeNo,
        } = row;
        const { BankDate = '' } = store.get('PendingCheque', PendingChequeID) ?? {};
        store.put('PendingCheque', {
          PendingChequeID,
          CompanyID: place.CompanyID,
          BankAccountID: bank,
          VouType,
          AccountID: party,
          AccountName,
          VouDate: dayText(dayOf(VouDate)),
          Amount: roundTo(number(Amount), 2),
          ChequeNo: String(ChequeNo ?? '').trim(),
          BankDate,
        });
      }
    });
    return { Message: '' };
  },
};
