import { PaymentTypes } from '../../../src/app/core/constants/vocabulary.ts';
import type { ListedCheque, TDTO } from '../../../src/app/core/records/voucher.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { type Context, Refusal } from '../../basics/context.ts';
import { prepared } from '../../basics/database.ts';
import { dayText, later, today } from '../../basics/time.ts';
import { number } from '../../basics/values.ts';
import { isMoney } from '../../masters/business/program-ledgers.ts';
import { ownVouchers } from '../../masters/business/rights.ts';
import { howPaid } from '../../vouchers/money/how-paid.ts';
import type { PaidBy } from '../../vouchers/money/modes-of-bills.ts';
import type { StoredVoucher } from '../../vouchers/record/voucher.ts';

/*
 * Cheques that were taken at the counter have no receipt: they paid their bill at once. Such a cheque is known by its bill and the mode
 * of payment, and what somebody noted of it stands in "Remarks" of the payment.
 */

/** A received cheque, as far as its return has to know it. */
export interface Received {
  /** The voucher that brought it. */
  VouID: number;
  FullNo: string;
  AccountID: number;
  /** The bank into which it went. */
  ContraID: number;
  Amount: number;
  /** What it had brought into the ledger, that of its party first; a positive amount is a debit. */
  posted: { AccountID: number; amount: number }[];
  /** What it had settled, and what is therefore owed again. */
  settled: Data[];
  header: TDTO;
}

/** By which modes some bills were paid by cheque, without those that came back already. */
function chequesOf({ database }: Context, bills: readonly number[]): Map<number, PaidBy[]> {
  const returned = prepared(
    database,
    `SELECT data ->> '$.TDTO.ModeOfPaymentID' AS mode FROM vouchers
     WHERE data ->> '$.TDTO.ReferenceVouID' = ? AND data ->> '$.TDTO.IsChequeReturn' AND NOT IsCancelled`,
  );
  return new Map(
    [...howPaid(database, bills)].map(([id, { modes }]) => {
      const cheques = modes.filter(({ type, amount }) => type === PaymentTypes.CHEQUE && amount > 0);
      const back = cheques.length ? returned.all(id).map(({ mode }) => Number(mode)) : [];
      return [id, cheques.filter(({ ModeOfPaymentID }) => !back.includes(ModeOfPaymentID))];
    }),
  );
}

/** A cheque is good for three months, so that none of an older bill comes back. */
const longest = 200;

/** The cheques that have paid bills over the counter. What was noted of them contains each of some texts. */
export function chequesInBills(context: Context, texts: readonly unknown[]): ListedCheque[] {
  const { database, store, place } = context;
  const modes = store
    .list('ModeOfPayment')
    .filter(({ ModeOfPaymentType }) => ModeOfPaymentType === PaymentTypes.CHEQUE);
  const bills = database
    .prepare(
      `SELECT VouID, FullNo, VouDate, AccountID, data -> '$.BMPList' AS payments,
         (SELECT Person FROM actions WHERE actions.VouID = vouchers.VouID ORDER BY ActionID LIMIT 1) AS UserName
       FROM vouchers
       WHERE VoucherType = 'Sale' AND VouDate >= ? AND CompanyID = ? AND NOT IsCancelled AND ${ownVouchers(context)}
         AND EXISTS (SELECT 1 FROM json_each(data, '$.BMPList')
           WHERE value ->> '$.ModeOfPaymentID' IN (SELECT value FROM json_each(?)))`,
    )
    .all(
      later(today(), -longest),
      place.CompanyID,
      JSON.stringify(modes.map(({ ModeOfPaymentID }) => ModeOfPaymentID)),
    ) as Data[];
  const cheques = chequesOf(
    context,
    bills.map(({ VouID }) => VouID),
  );
  const accounts = store.names('Account');
  const wanted = texts.map((text) =>
    String(text ?? '')
      .trim()
      .toLowerCase(),
  );
  return bills.flatMap(({ VouID, FullNo, VouDate, AccountID, payments, UserName }) =>
    cheques.get(VouID)!.flatMap(({ ModeOfPaymentID, AccountID: bank, amount }): ListedCheque[] => {
      const said = noted(JSON.parse(payments), ModeOfPaymentID);
      if (!wanted.every((text) => said.toLowerCase().includes(text))) return [];
      return [
        {
          VouID,
          ModeOfPaymentID,
          SNo: 0,
          AccountID,
          AccountName: accounts.get(AccountID) ?? '',
          ContraName: accounts.get(bank) ?? '',
          PDCNo: FullNo,
          PDCDate: dayText(VouDate),
          Date: dayText(VouDate),
          ChequeNo: said,
          isCheque: true,
          BankName: '',
          Amount: amount,
          Discount: 0,
          Remarks: `Bill ${FullNo}`,
          UserName: UserName ?? '',
        },
      ];
    }),
  );
}

const noted = (payments: readonly Data[], mode: number): string =>
  String(payments.find(({ ModeOfPaymentID }) => ModeOfPaymentID === mode)?.Remarks ?? '').trim();

/** The cheque by which a bill was paid in some mode. The bill is owed again. */
export function chequeOfBill(context: Context, bill: StoredVoucher, mode: number): Received {
  const { VouID, FullNo, AccountID, kind, records, IsCancelled } = bill;
  const cheques = kind.type === 'Sale' && !IsCancelled ? chequesOf(context, [VouID]).get(VouID)! : [];
  const cheque = cheques.find(({ ModeOfPaymentID }) => ModeOfPaymentID === mode);
  if (!cheque) throw new Refusal('Choose a received cheque. This one may have been returned already.');
  // Who buys without a name stands for the till, and nobody would owe it.
  if (isMoney(context.store.get('Account', AccountID) ?? {}))
    throw new Refusal(`Bill ${FullNo} names nobody who could owe this again. Choose the customer in it first.`);
  const { amount: Amount, AccountID: ContraID } = cheque;
  const header = { ChequeNo: noted(records.BMPList ?? [], mode), ModeOfPaymentID: number(mode) };
  const settled = [{ RefType: 'NR', RefVouID: VouID, RefNo: FullNo, Amount }];
  const posted = [
    { AccountID, amount: -Amount },
    { AccountID: ContraID, amount: Amount },
  ];
  return { VouID, FullNo, AccountID, ContraID, Amount, posted, settled, header };
}
