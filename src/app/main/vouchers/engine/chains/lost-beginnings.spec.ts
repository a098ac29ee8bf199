/*
 * Fills one form of each kind of voucher that has rows of items three times: as usual, while the
 * call for the next number fails, and again once it works. The second filling must leave no rows,
 * and the third must equal the first. The forms stay open throughout, so whatever a lost answer
 * left behind in them would show. In the end a sale moves between two series, whose price lists
 * must decide its rate.
 */
import { toJson } from '../../../../core/calls/post.ts';
import { SalesPrices } from '../../../../core/constants/vocabulary.ts';
import { voucherKinds } from '../../../../core/constants/voucher-kinds.ts';
import type { VoucherFormEngine } from '../voucher-form-engine.ts';
import { open } from './clerk.testing.ts';
import { goTo, openShop, set, type Shop } from './shop.testing.ts';

/* The answer that brings the next number also says how goods are priced and taxed, who sells them, and from where. */

let shop: Shop;
beforeAll(async () => {
  shop = await openShop(true);
  const UserDTO = { UserName: 'Meena', AliasName: 'meena', IsSalesPerson: true };
  await shop.ask('SaveUserMaster', { UserDTO, UADTO: {}, IsFromSalesperson: true });
  await set('GlobalCompanySettings', 'SalespersonID', 'Meena');
  await set('GlobalCompanySettings', 'SalesPrices', SalesPrices.WithTax);
  await set('GlobalCompanySettings', 'FixedCashDiscountForPOS', '3');
  for (const { id } of shop.books.prepare("SELECT id FROM records WHERE kind = 'VoucherType'").all()) {
    await set('VoucherSettings', 'EnableVoucherWiseWarehouseSelection', true, Number(id));
    // The key holds the id of the voucher type: 7 becomes 70001.
    const { VTLocTable } = await shop.ask('FillVoucherTypeLocations', { IDFieldValue: Number(id) * 10_000 + 1 });
    await shop.ask('SaveVoucherTypeLocations', { VTLocDTO: { ...VTLocTable, PriceListID: shop.list } });
  }
  await goTo(shop, 'here');
});
afterAll(() => shop?.close());

/** Chooses party and article, and answers all that the voucher has then. */
async function fill(form: VoucherFormEngine): Promise<any> {
  const { kind, loading, rows } = form;
  if (!kind.internal) await loading.chooseParty({ AccountID: kind.trade === 'buys' ? shop.vendor : shop.stranger });
  await rows.GetEmptyRowAndFillDetails(shop.goods.plain, 0, '');
  await rows.calculated();
  // Ids of rows may differ from one filling to the next, so they are levelled before the
  // comparison.
  const list = form.BDList.map((row) => ({ ...row, BillingID: 0 }));
  // Going through JSON also takes a copy, which stays as it is when the same form is cleared and
  // filled again.
  return JSON.parse(toJson({ ...form.VVDTO, list, due: form.totals.due() }));
}

/**
 * A bill goes into a series that has no price list, and back into that which takes a fifth off. The discount that everybody gets was taken
 * out of it, as for an order that had none.
 */
async function changesSeries(): Promise<void> {
  const form = await open('Sale', {});
  const [own, other] = form.VoucherTypeList.map(({ VoucherTypeID }) => Number(VoucherTypeID));
  const { VTLocTable } = await shop.ask('FillVoucherTypeLocations', { IDFieldValue: other * 10_000 + 1 });
  await shop.ask('SaveVoucherTypeLocations', { VTLocDTO: { ...VTLocTable, PriceListID: 0 } });
  await form.rows.GetEmptyRowAndFillDetails(shop.goods.plain, 0, '');
  form.VVDTO.BMDTO.CDRate = 0;
  const rateIn = async (series: number) => {
    form.VVDTO.TDTO.VoucherTypeID = series;
    await form.header.OnVoucherTypeChanged();
    return Number(form.rows.filled()[0].Rate);
  };
  // The usual price is 100, and a fifth off makes it 80. The changes run one after another,
  // because all work on the same form.
  expect([await rateIn(other), await rateIn(own), await rateIn(other)]).toEqual([100, 80, 100]);
  expect(form.VVDTO.BMDTO.CDRate).toBe(0);
}

test('a voucher whose first answer got lost is like any other, and one in another series has its prices', async () => {
  const kinds = Object.values(voucherKinds).filter(({ rows }) => rows === 'items');
  const forms = await Promise.all(kinds.map(({ name }) => open(name, {})));
  const fillAll = async (): Promise<Record<string, any>> =>
    Object.fromEntries(await Promise.all(forms.map(async (form) => [form.kind.name, await fill(form)])));
  const clearAll = () => Promise.all(forms.map((form) => form.clearing.CmdNew_Click()));
  await clearAll();
  const usual = await fillAll();
  const { TDTO, BMDTO, BMDDTO } = usual.Sale;
  const brought = [TDTO.SalesPersonUserID, BMDTO.CDRate, BMDDTO.Taxation, BMDDTO.PricelistID, BMDDTO.FromWarehouseID];
  // Were one of these empty, the comparison below could succeed although the answer had brought
  // nothing.
  expect(brought.filter(Boolean)).toHaveLength(brought.length);

  const send = fetch;
  const line = vi.spyOn(globalThis, 'fetch').mockImplementation(async (address, more) => {
    if (String(address).endsWith('/GetMaximumVouNo')) throw new Error('Lost');
    return send(address, more);
  });
  await clearAll();
  await fillAll();
  // Without that answer no article gets into a row, rather than coming in at a wrong price.
  expect(forms.flatMap((form) => form.rows.filled())).toEqual([]);
  line.mockRestore();
  // Nothing is cleared in between: the forms must fetch by themselves what they missed.
  expect(await fillAll()).toEqual(usual);
  // This comes last, as it takes the price list away from a series that the fillings may use.
  await changesSeries();
  expect(shop.said).toEqual([]);
});
