import { expect } from 'vitest';
import { consumed, produced } from '../../src/app/core/constants/voucher-kinds.ts';
import type { BDDTO } from '../../src/app/core/records/voucher.ts';
import { sumOfCharges } from '../../src/app/core/session/values.ts';
import { type Data, isOn } from '../../src/app/kit/data.ts';
import { divide, roundTo } from '../../src/app/kit/numbers.ts';
import { dayText, later, today } from '../basics/time.ts';
import { accountGroups } from '../masters/business/groups.ts';
import { withRatesAt } from '../masters/goods/products.ts';
import { adjustWith, type Goods, startClerk } from './clerk.ts';

export const day = later(today(), -2);
export const [shop, branch] = [1, 2];
export const [lamp, switches, board] = [1, 2, 3];
export const seller = 2;

/**
 * A business with papers of the day before yesterday: what it sells, buys, counts and makes, in two currencies, with freight, by a
 * price list. Answers their ids, its parties, and a clerk who knows how its masters are changed.
 */
export async function writeOldPapers() {
  const clerk = await startClerk();
  const { ask, database, store, type } = clerk;
  const VouDate = dayText(day);
  const papers: Record<string, number> = {};

  const change = (kind: string, id: number, more: Data) => store.put(kind, { ...store.get(kind, id), ...more });
  const setting = (part: string, more: Data) => {
    const all = store.get('Setting', 1)!;
    store.put('Setting', { ...all, [part]: { ...all[part], ...more } });
  };
  const series = (name: string) => store.find('VoucherType', name)!.VoucherTypeID;
  const settings = (name: string, more: Data) =>
    store.put('VoucherSettings', {
      ...store.get('VoucherSettings', series(name)),
      VoucherTypeID: series(name),
      ...more,
    });
  const party = (id: number, more: Data, address: Data = {}) => {
    const account = store.get('Account', id)!;
    const Addresses = [{ ...account.Addresses[0], ...address }];
    store.put('Account', { ...account, ...more, Detail: { ...account.Detail, ...more.Detail }, Addresses });
  };

  /** Rows as their screen has them once all are calculated, and what the paper comes to. */
  async function calculated(body: Data): Promise<Data> {
    const { VVDTO } = body;
    const price = async (row: BDDTO) => {
      const { BDDTO } = await ask('CalculateAllValues', { BDJSON: JSON.stringify([row]), VVDTO });
      return { ...row, ...BDDTO };
    };
    const rows: BDDTO[] = await Promise.all(body.BDList.map(price));
    const charges = sumOfCharges(VVDTO.ExpensesCombo);
    const shares = divide(
      isOn(VVDTO.VSets.EnableTaxOnExpenses) ? charges : 0,
      rows.map((row) => row.TaxableAmount!),
    );
    const BDList = await Promise.all(rows.map((row, index) => price({ ...row, ExpenseAmount: shares[index] })));
    const total = BDList.reduce((sum, row) => sum + row.NetAmount! + 0, charges);
    const isOwn = VVDTO.TDTO.ForexRate === 1;
    VVDTO.TDTO.Amount = isOwn ? Math.round(total) : roundTo(total, 2);
    return { ...body, BDList };
  }

  async function save(body: Data): Promise<number> {
    const { Message, Transaction } = await ask('SaveVoucher', body);
    expect(Message).toBe('');
    return Transaction.VouID;
  }

  async function write(name: string, party: number, goods: Goods[], more: Data = {}): Promise<number> {
    const { header, freight, ...rest } = more;
    const typed = await type(name, party, { goods, header: { VouDate, ...header }, ...rest });
    if (freight) typed.VVDTO.ExpensesCombo[0].Amount = freight;
    return save(typed.VVDTO.VT.Expenses?.length ? await calculated(typed) : typed);
  }
  const dollar: number = store.put('Currency', {
    CurrencyName: 'US Dollar',
    CurrencySymbol: '$',
    DefaultRate: 80,
  }).CurrencyID;

  const known = store.get('Account', 103)!;
  const made = (AccountName: string, GroupID: number, GSTNo: string) =>
    store.put('Account', {
      ...known,
      AccountID: 0,
      AccountName,
      GroupID,
      IsBillwiseOn: true,
      Detail: { GSTNo, CreditDays: 30 },
      Addresses: [{ ...known.Addresses[0], State: 'Tamil Nadu', Country: 'India' }],
    }).AccountID;
  const customer = made('Old Customer', accountGroups.customers, '33AABFS4821K1ZA');
  const vendor = made('Old Vendor', accountGroups.vendors, '33AABCR4862J1ZT');
  change('LocationCompany', branch, { State: 'Kerala', GSTNo: '32AAKFM4821P1ZZ' });
  change('Location', branch, { State: 'Kerala' });
  for (const id of [lamp, switches, board])
    store.put('Product', withRatesAt(store, store.get('Product', id)!, branch, { SalesRate: 999, PurchaseRate: 888 }));
  const priced = { PricelistVoucherType: 'Sale', ApplicableFrom: '2020-04-01', CurrencyID: 1, IsRounded: false };
  const list: number = store.put('PriceList', { PricelistName: 'Friends', ...priced }).PricelistID;
  database
    .prepare(
      `INSERT INTO price_rows (PricelistID, SNo, ProductID, GroupID, CategoryID, BrandID, ApplicableOn, Method, Rate)
       VALUES (?, 1, ?, 0, 0, 0, 'SALES RATE', 'RATE', 60)`,
    )
    .run(list, lamp);
  party(customer, { PricelistID: list });

  papers.invoice = await write(
    'GST Invoice',
    customer,
    [
      [lamp, 10],
      [switches, 5],
    ],
    { freight: 100, header: { SalesPersonUserID: seller } },
  );
  papers.dollars = await write('GST Invoice', customer, [[lamp, 5, { Rate: 75, IsRateTyped: true }]], {
    header: { CurrencyID: dollar, ForexRate: 80 },
    freight: 10,
  });
  papers.purchase = await write(
    'Purchase',
    vendor,
    [
      [lamp, 50],
      [switches, 100],
    ],
    { header: { DocNo: 'A 1' }, freight: 200 },
  );
  papers.counter = await write('Counter Sale', 0, [[lamp, 2]]);
  papers.order = await write('Sales Order', customer, [[lamp, 4]]);
  const promised = await type('Sales Order', customer, {
    goods: [[lamp, 4]],
    header: { VouDate },
    details: { Advance: 100 },
  });
  const [{ ModeOfPaymentID }] = store.list('ModeOfPayment');
  papers.advance = await save({ ...promised, ListOfBMPDTO: [{ ModeOfPaymentID, Amount: 100 }] });
  const sent = await type('Location Outward', 0, {
    goods: [[lamp, 4]],
    header: { VouDate },
    bill: { LocationTransferID: branch },
  });
  const { Message } = await ask('SaveVoucher', sent);
  papers.transfer = await save({ ...sent, Agreed: [Message] });
  const money = await type('Receipt', customer, { header: { VouDate, ContraID: 9, Amount: 500, ChequeNo: '7' } });
  const [bill, ...others] = await adjustWith(ask)(customer, -500, 'Receipt');
  const settled = [{ ...bill, Discount: 0.5 }, ...others];
  papers.receipt = await save({ ...money, ListOfOutstandingsDTO: settled });
  papers.count = await write('Physical Stock', 0, [[lamp, 1, { CountedQty: 20 }]]);
  papers.production = await write('Production', 0, [
    [board, 2, { ListName: produced }],
    [switches, 6, { ListName: consumed }],
  ]);

  const changes = { change, setting, series, settings, party };
  return { ...clerk, ...changes, calculated, saved: save, papers, customer, vendor, dollar, list };
}
