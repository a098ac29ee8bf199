import { GSTStatTypes } from '../../../../core/constants/vocabulary.ts';
import type { Questions } from '../questions.ts';
import type { VoucherFormEngine } from '../voucher-form-engine.ts';
import { answers, divide } from './answers.testing.ts';
import { lastVoucher, open, save, stockUp, type } from './clerk.testing.ts';
import { type Chain, plainBill, taxations } from './mechanisms.testing.ts';
import { openShop, type Shop } from './shop.testing.ts';

/* Four pieces are ordered. From which batch they leave is asked when the bill is saved, and so many may leave as somebody says then. */

const ordered: Chain = { ...plainBill, goods: 'in batches' };

let shop: Shop;
beforeAll(async () => {
  shop = await openShop(true);
  await stockUp(shop, 'here');
});
afterAll(() => shop?.close());

/** Gives the command as its key does, and answers what the person has read until it came to its end. */
async function pressSave(form: VoucherFormEngine): Promise<string[]> {
  await form.keys.perform(() => (form.kind.pos ? form.counter.save(true) : form.saving.CmdSave_Click()));
  return shop.said.splice(0);
}

async function answersQuestions(): Promise<void> {
  for (const bill of ['Sale', 'Counter Sale'] as const)
    for (const pieces of [4, 5]) {
      await save(shop, await type(shop, 'Sale Order', ordered, 4));
      const batches: Questions['batches'] = (question) => divide(question, ([first]) => [{ ...first, Qty: pieces }]);
      const form = await open(bill, { ...answers(ordered, 4, { takesOver: true }), batches });
      await form.loading.chooseParty({ AccountID: await shop.partyOf(ordered) });
      const before = lastVoucher(shop);
      const [asked, ...told] = await pressSave(form);
      expect(asked).toMatch(/^Choose the batch/);
      if (pieces === 5) {
        expect(told, bill).toEqual([expect.stringContaining('comes to 590.00 now, not to 472.00')]);
        expect(lastVoucher(shop), bill).toBe(before);
        expect(await pressSave(form)).toEqual([]);
      } else expect(told, bill).toEqual([]);
      const saved = shop.books.prepare('SELECT Amount FROM vouchers WHERE VouID > ?').all(before);
      expect(saved, bill).toEqual([{ Amount: pieces * 118 }]);
    }
}

const soon = { timeout: 900_000 };

/** What changes a bill of 118 as a whole, what it comes to then, and whether that is read first: what somebody types himself he means. */
const changes: Record<string, [change: (form: VoucherFormEngine) => unknown, amount: number, isRead: boolean]> = {
  'a customer of the place': [
    async ({ loading }) => loading.chooseParty({ AccountID: await shop.partyOf(plainBill) }),
    118,
    false,
  ],
  'a customer abroad': [({ loading }) => loading.chooseParty({ AccountID: shop.stranger }), 110, true],
  'another taxation': [
    ({ VVDTO, header }) => {
      VVDTO.BMDDTO.Taxation = taxations.indexOf('in the rates');
      return header.TaxationChanged();
    },
    100,
    true,
  ],
  'another taxation, where nothing is left to pay': [
    ({ VVDTO, header }) => {
      VVDTO.Deposits = [{ paidSince: 1000 }];
      VVDTO.BMDDTO.Taxation = taxations.indexOf('in the rates');
      return header.TaxationChanged();
    },
    100,
    true,
  ],
  'a discount': [
    ({ VVDTO, discounts }) => {
      VVDTO.BMDTO.CDRate = 50;
      return discounts.rateChanged('CD');
    },
    59,
    false,
  ],
  'a charge that bears tax': [
    ({ VVDTO, rows }) => {
      VVDTO.ExpensesCombo.find(({ OtherCharges }) => OtherCharges === 'Freight')!.Amount = 100;
      rows.changed();
    },
    236,
    false,
  ],
};

/** Changes the bill, and saves before the answer has come. */
async function isTooQuick(): Promise<void> {
  const press = () => document.dispatchEvent(new KeyboardEvent('keydown', { key: 'F10', bubbles: true }));
  for (const [name, [change, amount, isRead]] of Object.entries(changes)) {
    const form = await open('Counter Sale', {});
    form.counter.take('PLAIN');
    await vi.waitFor(() => expect([form.totals.left(), ...shop.said]).toEqual([118]), soon);
    const before = lastVoucher(shop);
    const keys = { F10: () => form.counter.save(true) };
    form.keys.page.maps.push(keys);
    const release = form.keys.waiting.hold();
    press();
    await change(form);
    release();
    if (isRead) {
      const told = expect.stringContaining(`comes to ${amount}.00 now, not to 118.00`);
      await vi.waitFor(() => expect(shop.said, name).toEqual([told]), soon);
      shop.said.length = 0;
      expect(lastVoucher(shop)).toBe(before);
      press();
    }
    const saved = shop.books.prepare('SELECT Amount FROM vouchers WHERE VouID > ?');
    await vi.waitFor(() => expect(saved.all(before), name).toEqual([{ Amount: amount }]), soon);
    expect(shop.said.splice(0)).toEqual([]);
    form.keys.page.maps.splice(form.keys.page.maps.indexOf(keys), 1);
  }
}

/** Takes 50 off, looks at the payments, and then sells one more: the discount has grown with it. */
async function takesAnAmountOff(): Promise<void> {
  const form = await open('Counter Sale', { payments: async () => undefined });
  const sells = async () => {
    form.counter.take('PLAIN');
    await vi.waitFor(() => expect([form.totals.left(), ...shop.said]).toEqual([118]), soon);
  };
  await sells();
  form.VVDTO.TxtCDAmount = 50;
  await form.discounts.amountChanged('CD');
  await form.counter.pay();
  await sells();
  expect(await pressSave(form)).toEqual([expect.stringContaining('typed as 50.00, and is 100.00 now')]);
  expect(await pressSave(form)).toEqual([]);
}

/** Types the freight of a purchase last, and saves from that box: it comes to what the paper of the supplier says. */
async function copiesTheirAmount(): Promise<void> {
  const form = await open('Purchase', answers(undefined, 1));
  const { rows, keys, saving } = form;
  await form.loading.chooseParty({ AccountID: shop.vendor });
  form.VVDTO.TDTO.DocNo = 'F 1';
  form.InvoiceAmount = 160;
  const [row] = form.BDList;
  await rows.choose(row, { ProductID: shop.goods.plain });
  rows.ColQtyChanged(row, (target) => (target.Qty = 1));
  await rows.calculated();
  const before = lastVoucher(shop);
  await keys.perform(() => {
    form.VVDTO.ExpensesCombo.find(({ OtherCharges }) => OtherCharges === 'Freight')!.Amount = 100;
    rows.changed();
    return saving.CmdSave_Click();
  });
  expect(shop.said.splice(0)).toEqual([]);
  expect(lastVoucher(shop)).toBeGreaterThan(before);
}

/** Names who has sent a bill, and saves before it is known that he charges tax. */
async function namesWhoChargesTax(): Promise<void> {
  const bills: Questions['bills'] = async ({ amount }) => ({
    references: [{ EntryNo: '1', RefNo: 'R 1', Amount: amount }],
    paid: 0,
  });
  const form = await open('GST Inward', { bills });
  const ContraID = shop.books.prepare("SELECT id FROM records WHERE kind = 'Account' AND name = 'Freight'").get()!.id;
  Object.assign(form.VVDTO.TDTO, { DocNo: 'R 1', ContraID, GSTStatType: GSTStatTypes.GSTInward_Purchase });
  form.rowKind.more();
  Object.assign(form.BDList[0], { TaxableAmount: 1000, Tax1Rate: 9, Tax2Rate: 9, IGSTRate: 18 });
  form.totals.CalculateAllValuesForGSTVoucher(form.BDList[0]);
  const AccountID = await shop.partyOf({ ...plainBill, trade: 'buys' });
  await form.keys.perform(async () => {
    await form.loading.chooseParty({ AccountID });
    await form.saving.CmdSave_Click();
  });
  expect(shop.said.splice(0)).toEqual([expect.stringContaining('comes to 1,180.00 now, not to 1,000.00')]);
}

test('an amount that nobody has seen is read before it is saved', async () => {
  await isTooQuick();
  await takesAnAmountOff();
  await copiesTheirAmount();
  await answersQuestions();
  await namesWhoChargesTax();
});
