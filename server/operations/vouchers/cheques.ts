import { accountGroups } from '../../../src/app/core/constants/account-groups.ts';
import type { ListedCheque, TDTO } from '../../../src/app/core/records/voucher.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { type Context, type Handler, Refusal } from '../../basics/context.ts';
import { dayOf, dayText, today } from '../../basics/time.ts';
import { number } from '../../basics/values.ts';
import { demand, ownVouchers } from '../../masters/business/rights.ts';
import { defaultLedgers } from '../../masters/business/settings.ts';
import { askAboutClosedYears } from '../../vouchers/checks/closed-years.ts';
import { madeFrom } from '../../vouchers/earlier/open-lines.ts';
import { seriesUnder } from '../../vouchers/record/series.ts';
import { stored } from '../../vouchers/record/stored-vouchers.ts';
import { write } from '../../vouchers/saving/save.ts';

/** A receipt has the number of its cheque, or was made of a post-dated one. */
const isCheque = ({ ChequeNo, ReferenceVouID }: TDTO): boolean => !!ChequeNo || number(ReferenceVouID) > 0;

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
      const { BankName: Bank, ChequeNo: Cheque, Discount, Remarks, ReferenceVouID }: TDTO = JSON.parse(header);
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
        isCheque: isCheque({ ChequeNo: Cheque, ReferenceVouID }),
        BankName: Bank ?? '',
        Amount,
        Discount: number(Discount),
        Remarks: Remarks ?? '',
        UserName: UserName ?? '',
      };
    });
}

const receipts = { 1: 'PDC Receipt', 2: 'PDC Payment' } as const;

/** Makes the receipt or payment that a post-dated cheque stands for. */
function pass(context: Context, id: unknown, day: string): void {
  const cheque = stored(context, id);
  const { TDTO, OutstandingList } = cheque.records;
  const name = `Cheque ${TDTO.ChequeNo || cheque.FullNo} of ${context.store.names('Account').get(cheque.AccountID)}`;
  const later = madeFrom(context, cheque);
  if (!cheque.kind.postDated || cheque.IsCancelled || later)
    throw new Refusal(`${name} is not pending any more. Press Show again.`);
  if (cheque.VouDate > day) throw new Refusal(`${name} is not due yet.`);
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
    write(context, cheque.kind.name === 'PDC Receipt' ? 'Receipt' : 'Payment', day, header, {
      ListOfOutstandingsDTO: OutstandingList,
    });
  } catch (failure) {
    throw failure instanceof Refusal ? new Refusal(`${name}: ${failure.message}`) : failure;
  }
}

/** Takes a receipt back: the party owes again what the cheque had paid, and what the return has cost. */
function takeBack(context: Context, { VouID, VouDate, BankCharges, DealerCharges }: Data): void {
  const { database, store } = context;
  const receipt = stored(context, VouID);
  const day = dayOf(VouDate);
  if (receipt.kind.name !== 'Receipt' || receipt.IsCancelled || !isCheque(receipt.records.TDTO))
    throw new Refusal('Choose a received cheque.');
  // Somebody could type the number of a cheque beside cash, and take that out of the till.
  const account = store.get('Account', receipt.ContraID);
  if (account?.GroupID === accountGroups.cash)
    throw new Refusal(
      `Receipt ${receipt.FullNo} says that the money went into "${account.AccountName}". If it was a cheque, choose its bank there first.`,
    );
  if (madeFrom(context, receipt)) throw new Refusal('This cheque was returned already.');
  if (!day || day < receipt.VouDate) throw new Refusal('A cheque cannot come back before it was received.');
  const [ofBank, ofDealer] = [BankCharges, DealerCharges].map((charges) => roundTo(number(charges), 2));
  if (ofBank < 0 || ofDealer < 0) throw new Refusal('Charges cannot be negative.');
  const { AccountID, ContraID, Amount, records } = receipt;
  const { ChequeNo = '', BankName = '', Discount } = records.TDTO;
  const defaults = defaultLedgers(store);
  const entries = [
    [AccountID, Amount + number(Discount) + ofDealer],
    [ContraID, -Amount - ofBank],
    [defaults.Discount, -number(Discount)],
    [defaults.BankCharges, ofBank - ofDealer],
  ];
  const LedgerList = entries
    .filter(([, amount]) => roundTo(amount, 2))
    .map(([account, amount], index) => ({
      SNo: index + 1,
      DrCr: amount > 0 ? 'Dr' : 'Cr',
      AccountID: account,
      AccountName: store.names('Account').get(account),
      Debit: roundTo(Math.max(0, amount), 2),
      Credit: roundTo(Math.max(0, -amount), 2),
    }));
  const settled: Data[] = database
    .prepare('SELECT RefVouID, RefNo, round(Credit - Debit, 2) AS Amount FROM bills WHERE VouID = ? AND AccountID = ?')
    .all(receipt.VouID, AccountID);
  const header: TDTO = {
    AccountID,
    ContraID,
    ReferenceVouID: receipt.VouID,
    IsChequeReturn: true,
    ChequeAmount: Amount,
    ChequeNo,
    BankName,
    Remarks: `Cheque ${ChequeNo || receipt.FullNo} returned`,
  };
  const ListOfOutstandingsDTO = settled.map((bill) => ({ ...bill, RefType: 'AR', LedgerSNo: '1' }));
  write(context, 'Journal', day, header, { LedgerList, ListOfOutstandingsDTO }, { reopens: true });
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
    const rows = chequesOf(context, ['Receipt'], '9999', { ChequeNo, BankName });
    const party = number(AccountID);
    const found = rows.filter((row) => row.isCheque && (!party || row.AccountID === party));
    return { Message: '', ReportData: found.map((row, index) => ({ ...row, SNo: index + 1 })) };
  },
  ReturnCheque: (body, context) => {
    demand(context, 'CanAdd', 'ChequeReturn');
    askAboutClosedYears(context, () => takeBack(context, body), dayOf(body.VouDate));
    return { Message: '' };
  },
};
