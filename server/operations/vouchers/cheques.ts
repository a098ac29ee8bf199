import { accountGroups } from '../../../src/app/core/constants/account-groups.ts';
import { PaymentTypes } from '../../../src/app/core/constants/vocabulary.ts';
import type { ListedCheque, TDTO } from '../../../src/app/core/records/voucher.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { at, type Context, type Handler, Refusal } from '../../basics/context.ts';
import { dayOf, dayText, today } from '../../basics/time.ts';
import type { Store } from '../../basics/store.ts';
import { number } from '../../basics/values.ts';
import { demand, ownVouchers } from '../../masters/business/rights.ts';
import { defaultLedgers } from '../../masters/business/settings.ts';
import { askAboutClosedYears } from '../../vouchers/checks/closed-years.ts';
import { madeFrom } from '../../vouchers/earlier/open-lines.ts';
import { standing } from '../../vouchers/money/bills.ts';
import { seriesUnder } from '../../vouchers/record/series.ts';
import { stored } from '../../vouchers/record/stored-vouchers.ts';
import { sum } from '../../vouchers/record/sums-of-rows.ts';
import type { StoredVoucher } from '../../vouchers/record/voucher.ts';
import { partFromOrder } from '../../vouchers/saving/order-advances.ts';
import { changesSince } from '../../vouchers/saving/following.ts';
import { write } from '../../vouchers/saving/save.ts';
import { chequeOfBill, chequesInBills, type Received } from './cheques-in-bills.ts';

/** A receipt has the number of its cheque, or was made of a post-dated one. That of an advance says how this was paid. */
const isCheque = (store: Store, { ChequeNo, ReferenceVouID, ModeOfPaymentID }: TDTO): boolean =>
  !!ChequeNo ||
  number(ReferenceVouID) > 0 ||
  store.get('ModeOfPayment', ModeOfPaymentID)?.ModeOfPaymentType === PaymentTypes.CHEQUE;

/** Cheques of some kinds of voucher as lists show them; a text narrows by the beginning of the bank's name or the number. */
function chequesOf(
  context: Context,
  kinds: readonly string[],
  until: string,
  { BankName, ChequeNo }: Pick<TDTO, 'BankName' | 'ChequeNo'>,
): ListedCheque[] {
  const { database, store, place } = context;
  const [accounts, begins] = [store.names('Account'), (text: unknown) => `${String(text ?? '').trim()}%`];
  return database
    .prepare(
      `SELECT VouID, FullNo, VouDate, AccountID, ContraID, Amount, data -> '$.TDTO' AS header,
         (SELECT Person FROM actions WHERE actions.VouID = vouchers.VouID ORDER BY ActionID LIMIT 1) AS UserName
       FROM vouchers
       WHERE VoucherTypeID IN (SELECT value FROM json_each(?)) AND CompanyID = ? AND VouDate <= ? AND NOT IsCancelled AND ${ownVouchers(context)}
         AND coalesce(data ->> '$.TDTO.BankName', '') LIKE ? AND coalesce(data ->> '$.TDTO.ChequeNo', '') LIKE ?
       ORDER BY VouDate, VouID`,
    )
    .all(JSON.stringify(seriesUnder(context, ...kinds)), place.CompanyID, until, begins(BankName), begins(ChequeNo))
    .filter((row) => !madeFrom(context, row))
    .map((row, index) => {
      const { VouID, FullNo, VouDate, AccountID, ContraID, Amount, header, UserName } = row as Data;
      const {
        BankName: Bank,
        ChequeNo: Cheque,
        Discount,
        Remarks,
        ReferenceVouID,
        ModeOfPaymentID,
      }: TDTO = JSON.parse(header);
      return {
        VouID,
        SNo: index + 1,
        AccountID,
        AccountName: accounts.get(AccountID) ?? '',
        ContraName: accounts.get(ContraID) ?? '',
        PDCNo: FullNo,
        PDCDate: dayText(VouDate),
        Date: dayText(VouDate),
        ChequeNo: Cheque ?? '',
        isCheque: isCheque(store, { ChequeNo: Cheque, ReferenceVouID, ModeOfPaymentID }),
        BankName: Bank ?? '',
        Amount,
        Discount: number(Discount),
        Remarks: Remarks ?? '',
        UserName: UserName ?? '',
      };
    });
}

const receipts = { 1: 'PDC Receipt', 2: 'PDC Payment' } as const;

/**
 * Makes the receipt or payment that a post-dated cheque stands for, where that was taken: on its own day, unless somebody has typed
 * another one.
 */
function pass(context: Context, id: unknown, typed: string): void {
  const cheque = stored(context, id);
  const day = typed || cheque.VouDate;
  const { TDTO } = cheque.records;
  const name = `Cheque ${TDTO.ChequeNo || cheque.FullNo} of ${context.store.names('Account').get(cheque.AccountID)}`;
  const later = madeFrom(context, cheque);
  if (!cheque.kind.postDated || cheque.IsCancelled || later)
    throw new Refusal(`${name} is not pending any more. Press Show again.`);
  if (cheque.VouDate > (typed || today())) throw new Refusal(`${name} is not due yet.`);
  const { AccountID, ContraID, Amount, Discount, BankName, ChequeNo, Remarks } = TDTO;
  const header: TDTO = {
    AccountID,
    ContraID,
    Amount,
    Discount,
    BankName,
    ChequeNo,
    Remarks,
    ReferenceVouID: cheque.VouID,
  };
  try {
    write(at(context, cheque), cheque.kind.name === 'PDC Receipt' ? 'Receipt' : 'Payment', day, header, {
      ListOfOutstandingsDTO: standing(context.database, cheque),
    });
  } catch (failure) {
    throw failure instanceof Refusal ? new Refusal(`${name}: ${failure.message}`) : failure;
  }
}

/** The cheque that came by a receipt, with the bills that it had paid. */
function receivedBy(context: Context, receipt: StoredVoucher): Received {
  const { database, store } = context;
  if (receipt.kind.name !== 'Receipt' || receipt.IsCancelled || !isCheque(store, receipt.records.TDTO))
    throw new Refusal('Choose a received cheque.');
  // Somebody could type the number of a cheque beside cash, and take that out of the till.
  const account = store.get('Account', receipt.ContraID);
  if (account?.GroupID === accountGroups.cash)
    throw new Refusal(
      `Receipt ${receipt.FullNo} says that the money went into "${account.AccountName}". If it was a cheque, choose its bank there first.`,
    );
  if (madeFrom(context, receipt)) throw new Refusal('This cheque was returned already.');
  const { VouID, FullNo, AccountID, ContraID, Amount, records } = receipt;
  const { ChequeNo = '', BankName = '' } = records.TDTO;
  const posted = database
    .prepare('SELECT AccountID, Debit - Credit AS amount FROM postings WHERE VouID = ? ORDER BY AccountID = ? DESC')
    .all(VouID, AccountID) as unknown as Received['posted'];
  const settled = database
    .prepare('SELECT RefVouID, RefNo, round(Credit - Debit, 2) AS Amount FROM bills WHERE VouID = ? AND AccountID = ?')
    .all(VouID, AccountID)
    .map((bill) => ({ ...bill, RefType: 'AR' }));
  const header = { ChequeNo, BankName };
  return { VouID, FullNo, AccountID, ContraID, Amount, posted, settled, header };
}

/**
 * Takes a cheque back where it was received: whatever it had posted stands on the other side now. So the party owes again what it had
 * paid, and also what the return has cost.
 */
function takeBack(context: Context, { VouID, ModeOfPaymentID, VouDate, BankCharges, DealerCharges }: Data): void {
  const { store } = context;
  const voucher = stored(context, VouID);
  const day = dayOf(VouDate);
  const mode = number(ModeOfPaymentID);
  const cheque = mode ? chequeOfBill(context, voucher, mode) : receivedBy(context, voucher);
  if (!mode) partFromOrder(context, voucher);
  if (!day || day < voucher.VouDate) throw new Refusal('A cheque cannot come back before it was received.');
  const [ofBank, ofDealer] = [BankCharges, DealerCharges].map((charges) => roundTo(number(charges), 2));
  if (ofBank < 0 || ofDealer < 0) throw new Refusal('Charges cannot be negative.');
  const { AccountID, ContraID, Amount, FullNo, posted, settled, header } = cheque;
  const entries = [
    ...posted.map((own) => ({ AccountID: own.AccountID, amount: -own.amount })),
    { AccountID, amount: ofDealer },
    { AccountID: ContraID, amount: -ofBank },
    { AccountID: defaultLedgers(store).BankCharges, amount: ofBank - ofDealer },
  ];
  const LedgerList = [...Map.groupBy(entries, (entry) => entry.AccountID)]
    .map(([account, own]) => ({ account, amount: sum(own, 'amount') }))
    .filter(({ amount }) => amount)
    .map(({ account, amount }, index) => ({
      SNo: index + 1,
      DrCr: amount > 0 ? 'Dr' : 'Cr',
      AccountID: account,
      AccountName: store.names('Account').get(account),
      Debit: Math.max(0, amount),
      Credit: Math.max(0, -amount),
    }));
  const told: TDTO = {
    AccountID,
    ContraID,
    ReferenceVouID: cheque.VouID,
    IsChequeReturn: true,
    ChequeAmount: Amount,
    ...header,
    Remarks: `Cheque ${header.ChequeNo || FullNo} returned`,
  };
  const ListOfOutstandingsDTO = settled.map((bill) => ({ ...bill, LedgerSNo: '1' }));
  write(at(context, voucher), 'Journal', day, told, { LedgerList, ListOfOutstandingsDTO }, { reopens: true });
}

/** Cheques that are not money yet, and those that were none in the end. */
export const chequeOperations: Record<string, Handler> = {
  /** Those that are due by a day; `Type` 1 stands for receipts, 2 for payments. */
  ListPostDatedCheques: ({ Type, VouDate, BankName }, context) => {
    demand(context, 'CanView', 'PDCToVouchers');
    const kind = receipts[Number(Type) as 1 | 2] ?? receipts[1];
    return { Message: '', ReportData: chequesOf(context, [kind], dayOf(VouDate) || today(), { BankName }) };
  },
  PassPostDatedCheques: ({ ListOfVouIDs, VouDate }, context) => {
    demand(context, 'CanAdd', 'PDCToVouchers');
    if (!(ListOfVouIDs as unknown[])?.length) throw new Refusal('Tick the cheques first.');
    const passAll = () => {
      for (const id of new Set(ListOfVouIDs as unknown[])) pass(context, id, dayOf(VouDate));
    };
    askAboutClosedYears(context, passAll, dayOf(VouDate));
    return { Message: '' };
  },

  ListReceivedCheques: ({ ChequeNo, BankName, AccountID }, context) => {
    demand(context, 'CanView', 'ChequeReturn');
    const rows = chequesOf(context, ['Receipt'], '9999', { ChequeNo, BankName }).filter(({ isCheque }) => isCheque);
    const party = number(AccountID);
    const found = [...rows, ...chequesInBills(context, [ChequeNo, BankName])]
      .filter((row) => !party || row.AccountID === party)
      .sort((one, other) => one.Date.localeCompare(other.Date));
    return { Message: '', ReportData: found.map((row, index) => ({ ...row, SNo: index + 1 })) };
  },
  ReturnCheque: (body, context) => {
    demand(context, 'CanAdd', 'ChequeReturn');
    // Goods that came back meanwhile take less of its discount along.
    const first = changesSince(context.database, number(body.VouID), dayOf(body.VouDate));
    askAboutClosedYears(context, () => takeBack(context, body), first);
    return { Message: '' };
  },
};
