import { idOf, type Screen } from '../../src/app/core/constants/screens.ts';
import { type KindName, voucherKinds } from '../../src/app/core/constants/voucher-kinds.ts';
import { VVDTO } from '../../src/app/core/records/voucher-state.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { today, yearOf } from '../basics/time.ts';
import { defaultLedgers } from '../masters/business/settings.ts';
import { adjustWith } from './clerk.ts';
import { startTestServer } from './server.ts';

/** Starts a server with a company of its own, so that its books hold nothing but what a test of accounting enters. */
export async function startLedgerHouse() {
  const { book, call, signIn, stop } = await startTestServer();
  const { database, store } = book;
  // A company of its own, so that its books hold nothing but what is entered here.
  store.put('Company', {
    CompanyID: 2,
    CompanyName: 'Ledger House',
    FirstYear: yearOf(today()),
    GSTNo: '33AAKFM4821P1ZX',
  });
  store.put('LocationCompany', { LocationCompanyID: 9, CompanyID: 2, LocationID: 1, LocationCompanyName: 'Main' });
  const year = yearOf(today());
  const session = {
    ...(await signIn('administrator')),
    Company: { CompanyID: 2, LocationID: 1, YearFrom: `${year}-04-01T00:00:00` },
  };
  const ask = (operation: string, body: Data = {}) => call(operation, { ...session, ...body });
  const adjust = adjustWith(ask);
  const defaults = defaultLedgers(store);
  const bank = 9;

  let names = 0;
  const account = (GroupID = 22, more: Data = {}): number =>
    store.put('Account', { AccountName: `Account ${++names}`, GroupID, IsBillwiseOn: GroupID === 22, ...more })
      .AccountID;
  const expense = account(16);
  const registered = { Detail: { GSTNo: '33AABFS4821K1ZA' } };

  const balance = (id: number): number =>
    Number(
      database
        .prepare(
          'SELECT round(coalesce(sum(Debit - Credit), 0), 2) AS sum FROM postings WHERE AccountID = ? AND CompanyID = 2',
        )
        .get(id)!.sum,
    );
  const openBills = (id: number): number =>
    Number(
      database
        .prepare(
          `SELECT round(coalesce(sum(bills.Debit - bills.Credit), 0), 2) AS sum FROM bills JOIN vouchers USING (VouID)
           WHERE bills.AccountID = ? AND CompanyID = 2`,
        )
        .get(id)!.sum,
    );

  /** What is open of each bill of an account, and what stands on account. */
  const openOf = (id: number): unknown[][] =>
    database
      .prepare(
        `SELECT RefVouID, round(sum(Debit - Credit), 2) AS open FROM bills WHERE AccountID = ? GROUP BY 1 HAVING open
         ORDER BY 1`,
      )
      .all(id)
      .map(({ RefVouID, open }) => [RefVouID, open]);

  /** Saves a voucher, or changes one, and answers its id; what the server refuses is thrown. */
  async function save(name: KindName, header: Data, lists: Data = {}, id = 0): Promise<number> {
    const kind = voucherKinds[name];
    const VT = store.list('VoucherType').find((series) => series.Kind === name)!;
    const TDTO = { VouDate: `${today()}T00:00:00`, ...header, VoucherTypeID: VT.VoucherTypeID, VouID: id };
    const asked = { ...VVDTO(), VT, TDTO, ScreenID: idOf(kind.screens[0]), ...lists.VVDTO };
    const state = id ? asked : await ask('GetMaximumVouNo', { VVDTO: asked });
    const VouNo = id ? database.prepare('SELECT VouNo FROM vouchers WHERE VouID = ?').get(id)!.VouNo : state.TDTO.VouNo;
    state.TDTO.VouNo = VouNo;
    const reply = await ask('SaveVoucher', { ...lists, VVDTO: state });
    if (reply.Message) throw new Error(reply.Message);
    return reply.Transaction.VouID;
  }

  /** Opens a saved voucher, changes its party or nothing, and saves it. */
  async function saveAgain(VouID: number, AccountID = 0): Promise<Data> {
    const { VVDTO: state, VMDTO } = await ask('FillVoucherDetails', { VVDTO: { ...VVDTO(), TDTO: { VouID } } });
    const { Message } = await ask('EditVoucher', { VouID });
    if (Message) return { Message };
    const isOther = AccountID && AccountID !== VMDTO.T.AccountID;
    const TDTO = { ...VMDTO.T, ...(isOther && { AccountID }), Remarks: 'Opened again' };
    // Another party has other bills.
    const ListOfOutstandingsDTO = isOther ? [] : VMDTO.OutstandingList;
    return ask('SaveVoucher', { VVDTO: { ...state, TDTO }, LedgerList: VMDTO.LedgerList, ListOfOutstandingsDTO });
  }

  const entry = (SNo: number, AccountID: number, amount: number): Data => ({
    SNo,
    AccountID,
    Debit: Math.max(0, amount),
    Credit: Math.max(0, -amount),
  });

  /** A bill of a party, as a journal makes it. */
  const owe = async (party: number, amount: number, id = 0): Promise<number> =>
    save('Journal', {}, { LedgerList: [entry(1, party, amount), entry(2, expense, -amount)] }, id);

  /** A cheque of a party, on account unless it pays bills. */
  const receive = (AccountID: number, Amount: number, id = 0, ListOfOutstandingsDTO: Data[] = []): Promise<number> =>
    save('Receipt', { AccountID, ContraID: bank, Amount, ChequeNo: '7' }, { ListOfOutstandingsDTO }, id);

  const paying = (RefVouID: number, Amount: number, more: Data = {}): Data => ({
    RefType: 'AR',
    RefID: RefVouID,
    RefVouID,
    LedgerSNo: '1',
    Amount: -Amount,
    ...more,
  });

  /** Spreads what stands on account of a party over its open bills, if anything does. */
  async function spread(party: number): Promise<number | undefined> {
    const VT = store.list('VoucherType').find(({ Kind }) => Kind === 'Reference Adjustment')!;
    const asked = { ...VVDTO(), VT, TDTO: { VoucherTypeID: VT.VoucherTypeID }, AMDto: { AccountID: party } };
    const { VVDTO: state } = await ask('LoadVoucherAccountComboValues', { VVDTO: asked, BDJSON: '[]' });
    if (!state.TDTO.Amount) return undefined;
    const ListOfOutstandingsDTO = await adjust(party, -state.TDTO.Amount, 'Reference Adjustment');
    return save('Reference Adjustment', { AccountID: party }, { ListOfOutstandingsDTO });
  }

  const pending = async (screen: Screen, more: Data = {}): Promise<Data[]> =>
    (await ask('report', { ScreenID: idOf(screen), RptDTO: more })).ReportData;
  return {
    database,
    store,
    stop,
    signIn,
    session,
    ask,
    adjust,
    defaults,
    bank,
    account,
    expense,
    registered,
    balance,
    openBills,
    openOf,
    save,
    saveAgain,
    entry,
    owe,
    receive,
    paying,
    spread,
    pending,
    year,
  };
}
