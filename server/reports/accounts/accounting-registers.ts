import type { Data } from '../../../src/app/kit/data.ts';
import { dayText } from '../../basics/time.ts';
import { number } from '../../basics/values.ts';
import { accountGroups, accountScreens, groupsBelow } from '../../masters/business/groups.ts';
import { defaultLedgers } from '../../masters/business/settings.ts';
import { statTypes } from '../../vouchers/form/accounting-lists.ts';
import { seriesUnder } from '../../vouchers/record/series.ts';
import { among, rowsWhere } from '../shared/clauses.ts';
import { account, type Entries, type Entry, inPeriod, parties } from '../shared/entry.ts';
import { type Report, type Request, round, withNumbers } from '../shared/request.ts';
import { plain, vouchersOf } from '../shared/voucher-registers.ts';
import { postingsOf } from './ledger-entries.ts';

/** The receipts and payments that were made of post-dated cheques, by the cheque. */
function passedOf({ context }: Request, cheques: readonly Data[]): Map<number, Data> {
  const rows = rowsWhere(
    context,
    ["SELECT FullNo, VouDate, data ->> '$.TDTO.ReferenceVouID' AS cheque FROM vouchers"],
    [
      ["NOT IsCancelled AND VoucherType IN ('Receipt', 'Payment') AND cheque > 0"],
      among(
        'AccountID',
        cheques.map(({ AccountID }) => AccountID),
      ),
    ],
  );
  return new Map(rows.map(({ cheque, ...row }) => [Number(cheque), row]));
}

/** Cheques of a later date, those that wait before all others. */
const postDated =
  (kind: string): Report =>
  (request) => {
    const cheques = vouchersOf(request, [kind]);
    const passed = passedOf(request, cheques);
    const { RegisterType = 'Pending Vouchers' } = request.DTO;
    const fits = ({ VouID }: Data) =>
      RegisterType === 'All Vouchers' || passed.has(VouID) === /^Passed/.test(RegisterType);
    return plain(
      cheques.filter(fits).map((voucher): Data => {
        const { ChequeNo = '', BankName = '', Discount } = voucher.records.TDTO ?? {};
        const { FullNo, VouDate } = passed.get(voucher.VouID) ?? {};
        return {
          ...voucher,
          PDCDate: voucher.VouDate,
          ContraAccountName: request.accounts.get(voucher.ContraID)?.AccountName ?? '',
          Discount: number(Discount),
          ChequeNo,
          BankName,
          PassedDocNo: FullNo ? FullNo : '',
          PassedDate: VouDate ? dayText(VouDate) : null,
        };
      }),
    );
  };

/** The post-dated cheques that are not passed yet and meet the filters, whatever day they bear. */
export function pendingCheques(request: Request): Data[] {
  const { context, companies } = request;
  // There are few of them among all receipts and payments.
  const found = rowsWhere(
    context,
    ['SELECT VouID FROM vouchers'],
    [among('VoucherTypeID', seriesUnder(context, 'PDC Receipt', 'PDC Payment')), among('CompanyID', companies)],
  );
  if (!found.length) return [];
  const VouIDs = found.map(({ VouID }) => VouID).join();
  const cheques = vouchersOf({ ...request, DTO: { VouIDs } }, ['PDC Receipt', 'PDC Payment']);
  const passed = passedOf(request, cheques);
  return cheques.filter(({ VouID }) => !passed.has(VouID));
}

/**
 * What post-dated cheques will settle of each bill, by the party and the bill, as long as they are not passed. It makes no difference
 * to a bill at which place they were taken.
 */
export function awaited(request: Request): Map<string, number> {
  const waiting = new Map<string, number>();
  for (const { AccountID, records } of pendingCheques({ ...request, vouchers: [] })) {
    for (const { RefVouID, Amount } of (records.OutstandingList ?? []) as Data[]) {
      const key = `${AccountID} ${RefVouID}`;
      if (RefVouID) waiting.set(key, round((waiting.get(key) ?? 0) + Math.abs(number(Amount))));
    }
  }
  return waiting;
}

/** Expenses and incomes under tax, one line a voucher. */
const gstJournals =
  (kind: string): Report =>
  (request) => {
    const vouchers = vouchersOf(request, [kind]);
    const taxes = new Map(
      rowsWhere(
        request.context,
        [
          `SELECT VouID, sum(TaxableAmount) AS TaxableAmount, sum(SGST) AS SGST, sum(CGST) AS CGST, sum(IGST) AS IGST,
             sum(Cess) AS Cess FROM items`,
        ],
        [
          among(
            'VouID',
            vouchers.map(({ VouID }) => VouID),
          ),
        ],
        'GROUP BY VouID',
      ).map((row) => [row.VouID, row]),
    );
    return plain(
      vouchers.map((voucher): Data => {
        const { TDTO = {}, BMDTO, BMDDTO } = voucher.records;
        return {
          ...voucher,
          ...taxes.get(voucher.VouID),
          ContraAccountName: request.accounts.get(voucher.ContraID)?.AccountName ?? '',
          StatType: statTypes[TDTO.GSTStatType] ?? '',
          Expenses: number(BMDTO?.Expenses),
          Round: number(BMDTO?.Round),
          InvoiceDate: BMDDTO?.DCDate || voucher.VouDate,
        };
      }),
    );
  };

/**
 * From whom tax was held back. A voucher can pay several parties, and hold back something from each: the first row of tax belongs to the
 * first party, or each one to the party above it where some have no such row.
 */
function payeesOf({ context }: Request, ledgers: ReadonlyMap<number, Data>, postings: readonly Data[]) {
  const { store } = context;
  const posted = rowsWhere(
    context,
    ['SELECT PostingID, VouID, AccountID FROM postings'],
    [
      among(
        'VouID',
        postings.map(({ VouID }) => VouID),
      ),
    ],
    'ORDER BY PostingID',
  );
  const entriesOf = Map.groupBy(posted, ({ VouID }) => VouID);
  const isParty = ({ AccountID }: Data) =>
    accountScreens(store, store.get('Account', AccountID)?.GroupID)[0] !== 'OtherAccounts';
  return ({ VouID, PostingID, ContraID }: Data): Data | undefined => {
    const entries = entriesOf.get(VouID)!;
    const taxes = entries.filter(({ AccountID }) => ledgers.has(AccountID));
    const parties = entries.filter(isParty);
    const each = [...new Set(parties.map(({ AccountID }) => AccountID))];
    const above = parties.findLast((party) => party.PostingID < PostingID) ?? parties[0];
    const own =
      each.length === taxes.length ? each[taxes.findIndex((tax) => tax.PostingID === PostingID)] : above?.AccountID;
    return store.get('Account', own ?? ContraID);
  };
}

/** The ledgers of tax that is held back: the one that the business has named, and all that say so. Others hold back what is "Receivable". */
function ledgersOfTDS({ accounts, context: { store } }: Request): Map<number, Data> {
  const taxes = groupsBelow(store, accountGroups.taxes);
  const { TDS } = defaultLedgers(store);
  const isOne = (id: number, { AccountName, GroupID }: Data) =>
    id === TDS || (taxes.has(GroupID) && /^(?!.*receivable).*\bTDS\b/i.test(AccountName));
  return new Map([...accounts].filter(([id, account]) => isOne(id, account)));
}

/** What was held back for the tax office, by party and nature of payment. */
const heldBack: Report = (request) => {
  const natures = request.context.store.names('TDSNatureOfPayments');
  const ledgers = ledgersOfTDS(request);
  const postings = postingsOf(request, ledgers);
  const payeeOf = payeesOf(request, ledgers, postings);
  return withNumbers(
    postings.map((posting): Data => {
      const { ContraID, Debit, Credit, ...row } = posting;
      const party = payeeOf(posting);
      return {
        ...row,
        AccountID: party?.AccountID ?? ContraID,
        AccountName: party?.AccountName ?? '',
        PANNo: party?.Detail?.PANNo ?? '',
        NatureOfPayment: natures.get(number(party?.NatureOfPaymentID)) ?? '',
        Amount: round(Credit - Debit),
      };
    }),
  );
};

const cheques = (kind: string): Entry => ({
  rows: postDated(kind),
  options: inPeriod,
  types: ['Pending Vouchers', 'Passed Vouchers', 'All Vouchers'],
  parts: account,
});

export const accountingRegisters = {
  PDCReceiptRegister: cheques('PDC Receipt'),
  PDCPaymentRegister: cheques('PDC Payment'),
  GSTInwardRegister: { rows: gstJournals('GST Inward'), options: [...inPeriod, parties], since: 'month' },
  GSTOutwardRegister: { rows: gstJournals('GST Outward'), options: [...inPeriod, parties], since: 'month' },
  TDSReport: { rows: heldBack, options: inPeriod },
} satisfies Entries;
