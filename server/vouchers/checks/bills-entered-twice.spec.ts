/*
 * Saves purchases of one supplier through a running test server and checks when the clerk is asked
 * whether a bill is there already. A bill numbered A/17 is saved before the tests begin, and the
 * table of cases is measured against it. The order of the tests matters: the last one cancels that
 * bill to show that its number is free again.
 */
import { afterAll, expect, test } from 'vitest';
import type { TDTO } from '../../../src/app/core/records/voucher.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { dayText, later, today, yearOf } from '../../basics/time.ts';
import { startClerk, type Typed } from '../../testing/clerk.ts';

const { ask, goOn, open, save, type, stop } = await startClerk();
afterAll(stop);

const [supplier, other] = [201, 202];
const goods: Typed['goods'] = [[1, 10]];
/**
 * The eve of the first of April on which the current year begins: for 2024 it is 2024-03-31, so
 * the bill falls into the year before.
 */
const lastYear = dayText(later(`${yearOf(today())}-04-01`, -1));
const saving = async (body: Data) => (await ask('SaveVoucher', body)).Message;

/** A bill for a service, as it is entered with its tax. */
async function service(DocNo: string, GSTStatType: TDTO['GSTStatType'] = 5): Promise<Data> {
  // The amount is the taxable 100 and twice 9 of tax from the row below.
  const header = { DocNo, GSTStatType, ContraID: 14, Amount: 118 };
  const body = await type('GST Inward', supplier, { header });
  const row = { BillingID: 1, SNo: 1, TaxableAmount: 100, GSTRate: 18, Tax1Rate: 9, Tax2Rate: 9 };
  return { ...body, BDList: [{ ...row, Tax1Amount: 9, Tax2Amount: 9 }] };
}

/** Goods that came with an order or a note, and are billed now. */
async function billed(series: string, DocNo: string): Promise<Data> {
  const source = await goOn(await save(series, supplier, { goods }), 'Purchase');
  const [{ VVDTO: state, VMDTO, BDList, number }, { VT }] = [source, (await type('Purchase', supplier, {})).VVDTO];
  // A VouID of 0 makes this a new voucher, while its rows still come from the order or note. The
  // type is taken from a freshly typed purchase.
  const TDTO = { ...VMDTO.T, VouID: 0, VouNo: number, VoucherTypeID: VT.VoucherTypeID, DocNo };
  const Amount = Math.round(BDList.reduce((sum: number, row: Data) => sum + row.NetAmount, 0));
  return { VVDTO: { ...state, TDTO: { ...TDTO, Amount } }, BDList };
}

const first = await save('Purchase', supplier, { goods, header: { DocNo: 'A/17' } });

test.each<[what: string, isAsked: boolean, body: () => Promise<Data>]>([
  ['another purchase', true, () => type('Purchase', supplier, { goods, header: { DocNo: ' a/17 ' } })],
  ['a bill for a service', true, () => service('A/17')],
  ['goods that were ordered', true, () => billed('Purchase Order', 'A/17')],
  ['goods that came with a note', true, () => billed('Receipt Note', 'A/17')],
  ['the tax on this import', false, () => service('A/17', 1)],
  ['a purchase with another number', false, () => type('Purchase', supplier, { goods, header: { DocNo: 'A/18' } })],
  ['a purchase without one', false, () => type('Purchase', supplier, { goods })],
  ['somebody else’s bill', false, () => type('Purchase', other, { goods, header: { DocNo: 'A/17' } })],
  [
    'a bill of last year',
    false,
    () => type('Purchase', supplier, { goods, header: { DocNo: 'A/17' }, bill: { InvoiceDate: lastYear } }),
  ],
])('a supplier’s bill is there already: %s is asked about: %s', async (_what, isAsked, body) => {
  const typed = await body();
  const message = await saving(typed);
  expect(message).toMatch(isAsked ? /^Bill a\/17 of .* is entered already, as Purchase PUR-\S+ of \d\d-/i : /^$/);
  if (!isAsked) return;
  // The answer has to repeat the question word for word, so the message itself is sent back as
  // agreed.
  const { Message, Transaction } = await ask('SaveVoucher', { ...typed, Agreed: [message] });
  expect(Message).toBe('');
  // Whoever meant it is not asked again, and it leaves the books as it came.
  expect(await saving(await open(Transaction.VouID))).toBe('');
  // Only bills that are not cancelled are compared. Left in the books, this one would still raise
  // the question in the last test after the first bill is gone.
  await ask('CancelVoucher', { VouID: Transaction.VouID });
});

test('shops that are paid from the till may have written the same number', async () => {
  // The second round is the one that counts, as only then does a bill with this number exist for
  // the same account.
  for (let shop = 0; shop < 2; shop++) {
    const body = await type('Purchase', 1, { goods, header: { DocNo: '17' }, bill: { BillType: 'CASH' } });
    expect(await saving(body)).toBe('');
  }
});

test('a corrected number is asked about, until the first bill is cancelled', async () => {
  const second = await open(await save('Purchase', supplier, { goods, header: { DocNo: 'A/71' } }));
  // The voucher was saved as A/71, so the new number is not known from its earlier state and is
  // looked up again.
  second.VVDTO.TDTO.DocNo = 'A/17';
  expect(await saving(second)).toMatch(/^Bill A\/17/);
  await ask('CancelVoucher', { VouID: first });
  expect(await saving(second)).toBe('');
});
