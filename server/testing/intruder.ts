import { afterAll, afterEach, beforeEach, expect, vi } from 'vitest';
import { ScreenIDs } from '../../src/app/core/constants/screen-ids.ts';
import { idOf, type Screen } from '../../src/app/core/constants/screens.ts';
import { ScreenPermission } from '../../src/app/core/records/screens.ts';
import { VVDTO } from '../../src/app/core/records/voucher-state.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { type Kind, kinds } from '../basics/store.ts';
import { today } from '../basics/time.ts';
import { withRatesAt } from '../masters/goods/products.ts';
import { handlers, known } from '../operations/handlers.ts';
import { startTestServer } from './server.ts';

export const everything = Object.fromEntries(Object.keys(ScreenPermission()).map((right) => [right, true]));
export const allScreens = Object.values(ScreenIDs).map((ScreenID) => ({ ScreenID, ...everything }));
export const at = (LocationID: number) => ({ CompanyID: 1, LocationID });

/** What is told to nobody who may not know it: each figure stands in the books but once. */
export const secrets = { worth: 98_765.43, balance: 87_654.32, account: '4711000815', cost: 76.54 };
/** What one piece was sold and bought for: these stand in the books but once, too. */
export const rates = { Sale: 5432.19, Purchase: 3219.87 };
const series = { Sale: 'GST Invoice', Purchase: 'Purchase' };
const views = ['General Register', 'Detailed Register', 'Tax Summary', 'Product Summary', 'Account Summary'];

/** A record of any kind: an id for each kind of master and a name for each. */
const anyRecord = (id: number): Data =>
  Object.fromEntries(
    Object.values(kinds).flatMap((kind: Kind) => [
      [kind.name, 'Marudhanathi'],
      [kind.id, id],
    ]),
  );

const all = Object.keys(handlers).filter((name) => name !== 'LogoutUser');

/** Somebody who asks every operation and every report for what is none of his business, in books of his own. */
export async function startIntruder() {
  const { book, call, signIn, stop } = await startTestServer();
  afterAll(stop);
  const { database, store } = book;
  const sessions: Record<string, Data | undefined> = Object.fromEntries(
    await Promise.all(['administrator', 'clerk', 'customer'].map(async (role) => [role, await signIn(role)])),
  );
  beforeEach(() => void vi.spyOn(console, 'error').mockReturnValue());
  afterEach(() => void vi.restoreAllMocks());

  const clerk = store.find('User', 'Arun Selvam')!;
  const role = store.find('Role', 'Billing Clerk')!;

  // A party that trades with the second location alone.
  const party = store.put('Account', {
    ...store.get('Account', 103),
    AccountID: 0,
    AccountName: 'Sothuparai Stores',
    Login: '',
    Banks: [{ AccountBankID: 1, AccountNo: secrets.account }],
  });
  const costs = { CostRate: secrets.cost, PurchaseRate: secrets.cost, MRP: 0 };
  store.put('Product', withRatesAt(store, store.get('Product', 9)!, 1, costs));

  async function receipt(AccountID: number, Amount: number, location: number): Promise<number> {
    const VT = store.find('VoucherType', 'Payment')!;
    const TDTO = { VoucherTypeID: VT.VoucherTypeID, VouDate: today(), VouID: 0, AccountID, ContraID: 9, Amount };
    const body = { ...sessions.administrator, Company: at(location), VVDTO: { ...VVDTO(), VT, TDTO } };
    const reply = await call('SaveVoucher', body);
    expect(reply.Message).toBe('');
    return reply.Transaction.VouID;
  }
  const VouID = await receipt(party.AccountID, secrets.worth, 2);
  // What stands on an account is known everywhere; what it consists of is not.
  await receipt(party.AccountID, 1111, 2);
  const other = store.put('Account', { ...party, AccountID: 0, AccountName: 'Kurangani Stores', Banks: [] });
  const here = await receipt(other.AccountID, secrets.balance, 1);
  // What the whole business has paid is no secret. On the first day of a year it would be that one payment.
  await receipt(103, 1, 1);

  /**
   * A request that gives every operation something to answer about, and something to change. Masters are asked for by an id
   * that they have, or as new ones.
   */
  function asking(operation: string, who: string, AccountID: number, master = 1, more: Data = {}): Data {
    const VT = store.find('VoucherType', 'Payment')!;
    const id = more.VouID ?? VouID;
    const TDTO = {
      VouID: id,
      AccountID,
      VoucherTypeID: VT.VoucherTypeID,
      VouDate: today(),
      VouNo: 1,
      ContraID: 9,
      Amount: 1,
    };
    const row = {
      ...anyRecord(master),
      AccountID: master && AccountID,
      ProductID: master && 9,
      VouID: id,
      SNo: 1,
      Qty: 1,
    };
    const named: Data = {
      ...TDTO,
      ProductID: 9,
      ScreenID: idOf('Customer'),
      IDFieldValue: AccountID,
      VoucherType: 'Payment',
      Type: 'E',
      SearchString: '',
      ComboType: 'City',
      RptDTO: { FromDate: '2000-04-01', ToDate: '2099-03-31', VouIDs: String(id), AccountIDs: '' },
      AVDTO: { AccountID, TxtAmountEditValue: -1, VType: 'Receipt' },
      VVDTO: { ...VVDTO(), VT, TDTO, AMDto: { AccountID } },
      ...more,
    };
    const keys = (known[operation]?.keys ?? '').split(' ').map((key) => key.split('=')[0]);
    const valueOf = (key: string) => {
      if (key in named) return named[key];
      if (key.endsWith('JSON')) return JSON.stringify([row]);
      if (/List/.test(key)) return [row];
      return /DTO|Dto|Data|DT$/.test(key) ? row : 1;
    };
    const body = Object.fromEntries(keys.filter(Boolean).map((key) => [key, valueOf(key)]));
    return { ...sessions[who], Company: at(1), ...body };
  }

  /** Everything that the books hold, or only what belongs to the vouchers of a location. */
  const state = (LocationID = 0) =>
    ['records', 'secrets', 'vouchers', 'items', 'postings', 'movements', 'bills'].flatMap((table, index) => {
      if (!LocationID) return database.prepare(`SELECT * FROM ${table}`).all();
      if (index < 2) return [];
      return database
        .prepare(`SELECT * FROM ${table} WHERE VouID IN (SELECT VouID FROM vouchers WHERE LocationID = ?)`)
        .all(LocationID);
    });

  /** Asks every operation and every report in several ways. Answers which of them told a secret, and which. */
  async function learnedBy(who: string, wanted: readonly unknown[] = Object.values(secrets)): Promise<string[]> {
    const told = new Set<string>();
    const ask = async (operation: string, body: Data, name = operation) => {
      const reply = JSON.stringify(await call(operation, body));
      for (const secret of wanted) if (reply.includes(String(secret))) told.add(`${name}: ${secret}`);
    };
    for (const operation of all)
      for (const { AccountID } of [party, other])
        for (const master of [1, 0]) await ask(operation, asking(operation, who, AccountID, master));
    for (const [name, ScreenID] of Object.entries(ScreenIDs))
      for (const VouIDs of ['', String(VouID)]) {
        const RptDTO = { FromDate: '2000-04-01', ToDate: '2099-03-31', VouIDs, AccountIDs: '' };
        await ask('report', asking('report', who, party.AccountID, 1, { ScreenID, RptDTO }), name);
      }
    return [...told];
  }

  /** A bill of one product at a rate that stands in the books but once. */
  async function bill(series: string, AccountID: number, Rate: number): Promise<void> {
    const VT = store.find('VoucherType', series)!;
    const TDTO = { VoucherTypeID: VT.VoucherTypeID, VouDate: today(), VouID: 0, AccountID, Amount: 0 };
    const asked = { ...sessions.administrator, Company: at(1) };
    const state = { ...VVDTO(), VT, TDTO, AMDto: { AccountID } };
    const row = { SNo: 1, ProductID: 9 };
    const typed = async (operation: string, told: Data): Promise<Data> =>
      (await call(operation, { ...asked, VVDTO: state, BDJSON: [told], StartsFromSpecificColum: 1 })).BDDTO;
    const fresh = { ...row, ...(await typed('FillVoucherProductDetails', row)), Qty: 1, Rate, IsRateTyped: true };
    const line: Data = { ...fresh, ...(await typed('CalculateAllValues', fresh)) };
    TDTO.Amount = Math.round(line.NetAmount);
    expect((await call('SaveVoucher', { ...asked, VVDTO: state, BDList: [line] })).Message).toBe('');
  }

  await bill(series.Sale, 103, rates.Sale);
  await bill(series.Purchase, 105, rates.Purchase);

  /** Asks operations about what lies at the person's own place, and for something new. */
  async function repliesTo(who: string, operations: readonly string[] = all): Promise<Map<string, string[]>> {
    const replies = new Map<string, string[]>();
    for (const operation of operations) {
      const asked = [1, 0].map((master) => asking(operation, who, other.AccountID, master, { VouID: here }));
      replies.set(operation, await Promise.all(asked.map(async (body) => JSON.stringify(await call(operation, body)))));
    }
    return replies;
  }

  /** Asks everything about sales and purchases, in the name of a screen. Answers what told a rate. */
  async function learnedOn(screen: Screen, who: string): Promise<string[]> {
    const told = new Set<string>();
    const ScreenID = idOf(screen);
    for (const VoucherType of ['Sale', 'Purchase'] as const) {
      const VT = store.find('VoucherType', series[VoucherType])!;
      const TDTO = { VoucherTypeID: VT.VoucherTypeID, VouDate: today(), VouID: 0, AccountID: 105 };
      const state = { ...VVDTO(), VT, TDTO, AMDto: { AccountID: 105 } };
      const reads = ['GetSummaryReport', 'report'].flatMap((operation) => views.map((view) => [operation, view]));
      for (const [operation, view = ''] of [...all.map((name) => [name]), ...reads]) {
        const period = { FromDate: '2000-04-01', ToDate: '2099-03-31' };
        const RptDTO = { ...period, ScreenID, VoucherType, RegisterType: view, SummaryType: view };
        const more = { ScreenID, VoucherType, RptDTO, Type: view, VVDTO: state };
        const reply = JSON.stringify(await call(operation, asking(operation, who, 105, 1, more)));
        for (const [type, rate] of [...Object.entries(rates), ['Purchase', secrets.cost]])
          if (reply.includes(String(rate))) told.add(`${type} by ${operation}`);
      }
    }
    return [...told];
  }

  return { call, store, sessions, clerk, role, other, state, learnedBy, learnedOn, repliesTo };
}
