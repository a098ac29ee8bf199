import { TestBed } from '@angular/core/testing';
import type { KindName } from '../../../../core/constants/voucher-kinds.ts';
import { AppService } from '../../../../core/session/app-service.ts';
import type { VoucherFormEngine } from '../voucher-form-engine.ts';
import { answers } from './answers.testing.ts';
import { lastVoucher, open, save, stockUp, type } from './clerk.testing.ts';
import { type Chain, plainBill } from './mechanisms.testing.ts';
import { openShop, set, type Shop } from './shop.testing.ts';

/*
 * "Make Invoice" goes on with a document at the desk, at the counter or on its tiles. Whether the rates hold the tax there or not,
 * the bill comes to what was agreed, also when somebody chooses the party once more.
 */

const agreed: Chain = { ...plainBill, terms: 'of the party', price: 'typed', discount: 'on the bill' };
const documents = ['Sale Quotation', 'Sale Order', 'Job Card', 'Proforma', 'Sale Challan'] as const;
const bills = [
  ['Sale', 'typed'],
  ['Counter Sale', 'scanned'],
  ['Counter Sale', 'touched'],
] as const;

let shop: Shop;
beforeAll(async () => {
  shop = await openShop(true);
  await stockUp(shop, 'here');
});
afterAll(() => shop?.close());

/** Says of the bills of a kind whether their rates hold the tax, unless somebody says otherwise. */
async function holdTax(kind: KindName, isHeld: boolean): Promise<void> {
  const { id } = shop.books
    .prepare("SELECT id FROM records WHERE kind = 'VoucherType' AND data ->> '$.Kind' = ?")
    .get(kind)!;
  await set('VoucherSettings', 'TaxIncludedInProductRates', isHeld, Number(id));
}

/** Opens a bill that goes on with a document, as the screen does to which "Make Invoice" leads. */
async function goOn(id: number, kind: KindName, rows: Chain['rows'], chain: Chain): Promise<VoucherFormEngine> {
  TestBed.inject(AppService).ImportVouID = id;
  return open(kind, answers(chain, 4), { rows });
}

/** What a voucher comes to, with and without its taxes, and how many pieces have left with it. */
const figures = (id: number) =>
  shop.books
    .prepare(
      `SELECT Amount, (SELECT round(total(data ->> '$.TaxableAmount'), 1) FROM items WHERE VouID = :id) AS goods,
         (SELECT total(QtyOut) FROM movements WHERE VouID = :id) AS moved FROM vouchers WHERE VouID = :id`,
    )
    .get({ id })!;

test('a bill comes to what was agreed in the document with which it goes on', async () => {
  for (const document of documents)
    for (const [bill, rows] of bills)
      for (const tax of ['on top', 'in the rates'] as const) {
        const chain = { ...agreed, tax };
        await holdTax(bill, tax === 'on top');
        const source = figures(await save(shop, await type(shop, document, chain, 4)));
        const { id } = shop.books.prepare('SELECT max(VouID) AS id FROM vouchers').get()!;
        const form = await goOn(Number(id), bill, rows, chain);
        await form.loading.chooseParty({ AccountID: await shop.partyOf(chain) });
        const made = figures(await save(shop, form, 'in cash'));
        const moved = document === 'Sale Challan' ? 0 : 4;
        expect.soft(made, `${document}, ${tax}, ${bill}, ${rows}`).toEqual({ ...source, moved });
      }

  // What was not rounded there is not rounded here.
  await holdTax('Sale', false);
  const exact = await type(shop, 'Proforma', { ...agreed, tax: 'on top' }, 3);
  exact.VVDTO.BMDTO.Round = 0;
  exact.totals.roundOffTyped();
  const { Amount } = exact.VVDTO.TDTO;
  expect(Amount).not.toBe(Math.round(Amount!));
  const billed = await goOn(await save(shop, exact), 'Sale', 'typed', agreed);
  expect(figures(await save(shop, billed))).toMatchObject({ Amount });

  // Goods that are not for the new party go, and with them the terms that were agreed for them.
  await holdTax('Sale', false);
  const id = await save(shop, await type(shop, 'Sale Order', agreed, 4));
  const form = await goOn(id, 'Sale', 'typed', agreed);
  const free = form.BDList.find((row) => form.rows.isEmpty(row))!;
  await form.rows.choose(free, { ProductID: shop.goods['a service'] });
  await form.rows.calculated();
  expect(form.rows.filled().map(({ CDRate }) => CDRate)).toEqual([5, 5]);
  await form.loading.chooseParty({ AccountID: shop.stranger });
  await form.rows.calculated();
  const left = form.rows.filled().map(({ ProductID, CDRate }) => [ProductID, CDRate]);
  expect(left).toEqual([[shop.goods['a service'], 7]]);

  // The freight of an order goes with the last of its goods.
  const freight = shop.books.prepare("SELECT id FROM records WHERE kind = 'Account' AND name = 'Freight'").get()!;
  const series = shop.books
    .prepare("SELECT id FROM records WHERE kind = 'VoucherType' AND data ->> '$.Kind' = 'Proforma'")
    .get()!;
  const VTEDTO = { VoucherTypeID: series.id, AccountID: freight.id };
  expect(await shop.ask('SaveVoucherTypeExpenses', { VTEDTO })).toBe('');
  const sent = await type(shop, 'Proforma', agreed, 4);
  sent.VVDTO.ExpensesCombo[0].Amount = 80;
  sent.rows.changed();
  const charged = await goOn(await save(shop, sent), 'Sale', 'typed', agreed);
  expect(charged.totals.GetTotalExpenses()).toBe(80);
  for (const row of charged.rows.filled()) await charged.rows.removeItem(row);
  expect([charged.rows.filled(), charged.totals.GetTotalExpenses()]).toEqual([[], 0]);

  // Goods go to the site for which they were ordered, whichever document brings them.
  const chain = { ...agreed, terms: 'chosen', tax: 'on top' } as const;
  const AccountID = await shop.partyOf(chain);
  const AADTO = { LocationName: 'Site', Street: 'Lake Road', City: 'Attur', State: 'Tamil Nadu', Country: 'India' };
  const entered = { AMDTO: { AccountID }, AADTO, SaveAddress: true };
  expect(await shop.ask('SaveAccountMaster', entered)).toMatchObject({ Message: '' });
  const order = await type(shop, 'Sale Order', chain, 4);
  const [office, site] = order.ShippingAddressList.map(({ AccountAddressID }) => AccountAddressID);
  expect(order.VVDTO.BMDTO.ShippingAddressID).toBe(office);
  order.VVDTO.BMDTO.ShippingAddressID = site;
  await save(shop, order);
  for (const next of ['Sale Challan', 'Sale'] as const) {
    const taking = await open(next, answers(chain, 4, { takesOver: true }));
    await taking.loading.chooseParty({ AccountID });
    expect(taking.VVDTO.BMDTO.ShippingAddressID).toBe(site);
    // Somebody looks the party up once more.
    taking.questions.pending = async () => undefined;
    await taking.loading.chooseParty({ AccountID });
    expect(taking.VVDTO.BMDTO.ShippingAddressID).toBe(site);
    await save(shop, taking);
  }

  // The site is finished and deleted. Its bill goes on telling where the goods went, and the next one like it sends them to the office.
  const bill = lastVoucher(shop);
  expect(await shop.ask('DeleteAccountAddress', { AccountID, IDFieldValue: site })).toMatchObject({ Message: '' });
  const opened = await open('Sale', answers(chain, 4));
  const shippedTo = () => {
    const { VVDTO, ShippingAddressList } = opened;
    return ShippingAddressList.find((address) => address.AccountAddressID === VVDTO.BMDTO.ShippingAddressID);
  };
  await opened.loading.FillDetails(bill);
  expect(shippedTo()?.LocationName).toBe('Deleted since');
  await opened.commands.CmdEdit_Click();
  await opened.loading.chooseParty({ AccountID });
  expect(shippedTo()?.AccountAddressID).toBe(office);
  await opened.loading.FillDetails(bill);
  await opened.loading.FillDetails(bill, { ImportMode: true, CopyMode: true, ImportVouID: 0, ImportVoucherType: '' });
  expect(shippedTo()?.AccountAddressID).toBe(office);
});
