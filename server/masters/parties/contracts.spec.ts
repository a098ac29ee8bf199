/*
 * Tests contracts and their charges from saving to billing, analysis and reminders, with a clerk
 * started once for the whole run. Requests go through `ask` under a role, while `store` and
 * `book.database` look behind the replies or set up what a case needs. The records are shared and
 * outlive each test, so the order counts: rights granted, products renamed and charges added
 * earlier are still there later. Tests that bend a shared account, role or setting therefore put
 * it back.
 */
import { join } from 'node:path';
import { afterAll, describe, expect, test } from 'vitest';
import { idOf } from '../../../src/app/core/constants/screens.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { dayText, later, today } from '../../basics/time.ts';
import { startClerk } from '../../testing/clerk.ts';
import { textOf } from '../../testing/pages.ts';

/**
 * `bill` is taken in under the name `invoice`, because the helper `bill` further down bills a
 * charge. `invoice` saves what `goOn` has prepared from a proforma.
 */
const { book, ask, letters, goOn, bill: invoice, open, type, owed, data, stop } = await startClerk();
afterAll(stop);
const { store } = book;

/** Grants the clerks' role rights on a screen. */
function grant(screen: 'ContractMaster' | 'ContractAnalysis', ...rights: string[]): void {
  // `put` gets the whole role with one more entry in `Screens`, so rights on other screens stay.
  // `grant('ContractMaster', 'CanView', 'CanEdit')` adds `{ ScreenID, CanView: true, CanEdit: true
  // }`. Nothing takes it back afterwards, so a test that expects a refusal has to ask before it
  // grants.
  const role = store.find('Role', 'Billing Clerk')!;
  const granted = Object.fromEntries(rights.map((right) => [right, true]));
  store.put('Role', { ...role, Screens: [...role.Screens, { ScreenID: idOf(screen), ...granted }] });
}

/**
 * Together with an `AccountID` these terms are enough for a save. The refusals below each spoil or
 * add one thing, so the reason that comes back can only stem from that.
 */
const terms = {
  SolutionType: 'CLOUD',
  BillingCycle: 'MONTHLY',
  BusinessDomain: 'RETAIL',
  BusinessVertical: 'Others',
};
const fill = (ContractDTO: Data, role?: string) => ask('FillContractDetails', { ContractDTO }, role);
/**
 * A save replies with a bare string: empty when it is done, otherwise the reason for the refusal.
 * Only when it has a question does it reply with an object, which bears `Message` and `AsksFirst`;
 * the same text sent back in `Agreed` lets it pass.
 */
const save = (ContractDTO: Data, more: Data = {}, role?: string) => ask('SaveContract', { ContractDTO, ...more }, role);
const idFor = (AccountID: number) => store.list('Contract').find((one) => one.AccountID === AccountID)!.ContractID;
/**
 * The ID 0 makes `saveCharges` take the row for a new one, and today's date makes it due at once.
 * `changes` come last and so can replace both. `Changed` is left to the caller: without it the row
 * is passed over in silence.
 */
const charge = (changes: Data) => ({ ContractRecurrenceID: 0, ReminderStartDate: dayText(today()), ...changes });
/**
 * Read once, before any test runs. A test that removes one of these contracts has to put it back
 * under the same ID, or these constants lead nowhere.
 */
const [kanchana, ponVaigai, mullai] = [idFor(101), idFor(110), idFor(112)];

test('a new customer brings his address to what is typed already; one with a contract shows it', async () => {
  const copied = { ...terms, ContractID: 0, AccountID: 103 };
  const { ContractDTO, Message } = await fill(copied);
  expect(Message).toBeUndefined();
  expect(ContractDTO).toMatchObject({ ...copied, AddressDTO: { City: 'Tiruchirappalli' }, DetailDTO: {} });
  // The same input with `ContractID` 0, but account 101 has a contract: the reply bears that
  // contract instead of the terms just typed.
  expect((await fill({ ...copied, AccountID: 101 })).ContractDTO.ContractID).toBe(kanchana);
});

// The sub-domain is typed with a capital and still counts as taken, so case makes no difference.
// The last row would close a ring: `mullai` stands below `ponVaigai` already, so `ponVaigai`
// cannot go below `mullai`.
test.each<[reason: string, contract: Data]>([
  ['Account is required.', terms],
  ['Billing Cycle is required.', { ...terms, AccountID: 103, BillingCycle: '' }],
  ['"Sri Kanchana Stores" has a contract already.', { ...terms, AccountID: 101 }],
  ['The sub-domain "kanchana" is taken.', { ...terms, AccountID: 103, SubDomain: 'Kanchana' }],
  ['A sub-domain has 1 to 10 letters and digits.', { ...terms, AccountID: 103, SubDomain: 'my shop' }],
  [
    'A contract cannot stand below itself.',
    { ...terms, AccountID: 110, ContractID: ponVaigai, ParentContractID: mullai },
  ],
])('refused: %s', async (reason, contract) => expect(await save(contract)).toBe(reason));

test('a contract that others need stays; a free one goes with its charges', async () => {
  const remove = (ContractID: number) => ask('DeleteContract', { ContractDTO: { ContractID } });
  expect(await remove(kanchana)).toMatch(/in use/);
  // The refused deletion must not have taken the charges along on its way.
  expect(store.list('ContractRecurrence').length).toBeGreaterThan(0);
  const more = { ContractRecurrenceList: [charge({ Remarks: 'Visit', Changed: true })] };
  expect(await save({ ...terms, AccountID: 106 }, more)).toBe('');
  expect(store.find('ContractRecurrence', 'Visit')).toBeDefined();
  expect(await remove(idFor(106))).toBe('');
  expect(store.find('ContractRecurrence', 'Visit')).toBeUndefined();
});

test('a place of its own stays whole when the customer moves, and he is reached as his record says', async () => {
  const main = { Street: 'Salai Road', City: 'Madurai', PostalCode: '625001', EMail: 'old@example.com' };
  const customer = store.put('Account', { AccountName: 'Two Places', GroupID: 22, Addresses: [main] });
  const { ContractDTO } = await fill({ ...terms, AccountID: customer.AccountID });
  // Only the street differs from the customer's record, yet from now on the contract has a place
  // of its own.
  const AddressDTO = { ...ContractDTO.AddressDTO, Street: 'Lake Road' };
  expect(await save({ ...ContractDTO, AddressDTO })).toBe('');
  const moved = {
    Street: 'Mount Road',
    Area: 'Anna Salai',
    City: 'Chennai',
    PostalCode: '600002',
    EMail: 'new@example.com',
  };
  store.put('Account', { ...customer, Addresses: [moved] });
  const told = (await fill({ AccountID: customer.AccountID })).ContractDTO.AddressDTO;
  // Street, city and postal code come from the contract as one piece, and `Area` stays empty.
  // Filling that gap with "Anna Salai" from the new record would make up an address that exists
  // nowhere. The e-mail address is no part of the place and follows the customer's record.
  expect(told).toMatchObject({ ...main, Street: 'Lake Road', Area: '', EMail: 'new@example.com' });
});

describe('a save changes only what the person was shown', () => {
  test('charges that were not listed stay, and a lost reply adds none twice', async () => {
    const { ContractDTO, ContractRecurrenceList } = await fill({ ContractID: kanchana, ReportType: 'Cleared' });
    const before = store.list('ContractRecurrence').length;
    // Makes sure that some charges really are left out of the list. Otherwise the save below could
    // not show that unlisted ones survive.
    expect(ContractRecurrenceList.length).toBeLessThan(before);
    // Both saves send this row with ID 0, as a screen does that never got the first reply. The
    // second time `saveCharges` finds the stored charge by its `Key` and updates it, so the count
    // grows by one and not by two.
    const fresh = charge({ Remarks: 'New lamp', Key: 'one', Changed: true });
    const more = { ContractRecurrenceList: [...ContractRecurrenceList, fresh] };
    expect([await save(ContractDTO, more), await save(ContractDTO, more)]).toEqual(['', '']);
    expect(store.list('ContractRecurrence')).toHaveLength(before + 1);
  });

  test('a clerk keeps what only administrators see', async () => {
    const internal = { PublicIP: '203.0.113.9', DBUserName: 'kanchana' };
    const { ContractDTO } = await fill({ ContractID: kanchana });
    expect(await save({ ...ContractDTO, ...internal, DBPassword: 'kavithai' })).toBe('');
    // The save accepts the password, but its plain text must not be found anywhere in the stored
    // contract.
    expect(JSON.stringify(store.get('Contract', kanchana))).not.toContain('kavithai');
    const charges = store.list('ContractRecurrence');
    expect(await save(ContractDTO, {}, 'clerk')).toBe('Permission denied.');

    grant('ContractMaster', 'CanView', 'CanEdit');
    const seen = await fill({ ContractID: kanchana }, 'clerk');
    expect(seen).toMatchObject({ ContractRecurrenceList: [], ContractBookList: [] });
    expect(seen.ContractDTO).not.toHaveProperty('PublicIP');
    // The clerk was not shown `PublicIP`, so an empty one from him must not wipe out the stored
    // address. The same goes for the charge that he asks to delete next: the save succeeds with
    // his remark, and the charges stay as they were.
    const told = { ...seen.ContractDTO, Remarks: 'Calls on Fridays', PublicIP: '' };
    expect(await save(told, { ListOfDeletedIDs: [charges[0].ContractRecurrenceID] }, 'clerk')).toBe('');
    expect(store.get('Contract', kanchana)).toMatchObject({ ...internal, Remarks: 'Calls on Fridays' });
    expect(store.list('ContractRecurrence')).toEqual(charges);
    expect(await ask('GetRecurrenceDetails', { ContractDTO: { ContractID: kanchana } }, 'clerk')).toEqual({
      Message: 'Permission denied.',
    });
  });
});

test('a customer sees his own contract and nothing internal, and adds one only while he has none', async () => {
  // Puts an internal address and a parent contract into the record, so that there is something
  // that could leak to the customer.
  store.put('Contract', { ...store.get('Contract', kanchana), PublicIP: '203.0.113.9', ParentContractID: ponVaigai });
  // The customer asks for account 102 and gets the contract of 101: whose contract he sees does
  // not hang on the number he sends. The save below shows the same, as the contract that he adds
  // with 102 is found under 101.
  const own = await fill({ AccountID: 102 }, 'customer');
  expect(own.ContractDTO.ContractID).toBe(kanchana);
  expect(JSON.stringify(own)).not.toMatch(/203\.0|Pon Vaigai|Arun|New lamp/);
  expect(await fill({ ContractID: ponVaigai }, 'customer')).toEqual({ Message: 'Permission denied.' });
  const lists = await ask('LoadContractMasterComboValues', {}, 'customer');
  expect([lists.StreetCombo, lists.SalesPersonCombo, lists.CashBankAccountCombo]).toEqual([[], [], []]);
  expect(await save({ ...own.ContractDTO, Remarks: 'mine' }, {}, 'customer')).toBe('Permission denied.');

  // Kept aside because the customer may add a contract only while he has none. It goes back with
  // its old ID, which later tests use, and without a parent, since `saveCharges` refuses new
  // charges on a contract that stands below another.
  const kept = store.get('Contract', kanchana)!;
  store.remove('Contract', kanchana);
  expect(await save({ ...terms, AccountID: 102, PublicIP: '198.51.100.1', IsInActive: true }, {}, 'customer')).toBe('');
  const added = store.list('Contract').find((contract) => contract.AccountID === 101)!;
  expect([added.PublicIP, added.IsInActive]).toEqual([undefined, undefined]);
  store.remove('Contract', added.ContractID);
  store.put('Contract', { ...kept, ParentContractID: 0 });
});

const billAsked = (IDFieldValue: number, VoucherType: string, role?: string, more: Data = {}) =>
  ask('GenerateVoucherForContractRecurrence', { IDFieldValue, VoucherType, ...more }, role);
/** Bills a charge with the code that its service has. Whoever bills the first one is asked about that. */
async function bill(id: number, type: string, role?: string): Promise<Data> {
  const reply = await billAsked(id, type, role);
  const isFirst = /^Charges are billed as/.test(reply.Message);
  // Agrees only to the question about product and code, by sending its exact text back. Other
  // questions, such as the one about an ended contract, are returned unanswered, so that a test
  // can look at them.
  return isFirst ? billAsked(id, type, role, { Agreed: [reply.Message] }) : reply;
}

describe('a charge is billed for exactly its amount', () => {
  // Goes through a real save, so the rules of `saveCharges` apply to the charge. It is found again
  // by its remark, which therefore has to differ from those of other tests. A refused save shows
  // up here as well, because then nothing is found and reading the ID throws.
  const add = async (changes: Data): Promise<number> => {
    const { ContractDTO } = await fill({ ContractID: kanchana });
    await save(ContractDTO, { ContractRecurrenceList: [charge({ ...changes, Changed: true })] });
    return store.find('ContractRecurrence', changes.Remarks)!.ContractRecurrenceID;
  };
  // Asks for all charges, since the usual list leaves out the cleared ones. The amount in the row
  // is that of the bill as long as there is one, and the agreed amount otherwise.
  const listed = async (id: number): Promise<Data> => {
    const { ContractRecurrenceList } = await fill({ ContractID: kanchana, ReportType: 'All' });
    return ContractRecurrenceList.find((row: Data) => row.ContractRecurrenceID === id);
  };

  test('the first bill names its product and its code, which the owner may change', async () => {
    const id = await add({ Remarks: 'Lift of the godown', AmountDue: 1180 });
    // Uses `billAsked`, because `bill` would answer the question at once and hide it. It also
    // needs a book in which no charge has been billed yet.
    expect(await billAsked(id, 'Sale')).toMatchObject({
      Message: expect.stringMatching(/"Contract Charges".*998313/),
      AsksFirst: true,
    });
    const product = store.find('Product', 'Contract Charges')!;
    const ProductName = 'Care of lifts';
    // Once renamed, the product must still be recognised as the one for charges. If it were looked
    // up by its first name, a second "Contract Charges" would be created, which the last line of
    // this test rules out.
    store.put('Product', { ...product, ProductName, HSNCode: '998718' });
    expect((await billAsked(id, 'Sale')).Message).toMatch(/"Care of lifts".*998718/);
    const { BDList } = await open((await bill(id, 'Sale')).VouID);
    expect(BDList).toMatchObject([{ ProductID: product.ProductID, HSNCode: '998718', NetAmount: 1180 }]);
    expect(store.find('Product', 'Contract Charges')).toBeUndefined();
  });

  test('an invoice is taxed within the amount, posted, and moves no stock', async () => {
    const id = await add({ Remarks: 'Maintenance of lighting', AmountDue: 5000 });
    expect((await bill(id, 'Sale', 'clerk')).Message).toBe('Permission denied.');
    const { VouID, Message } = await bill(id, 'Sale');
    expect(Message).toBe('');
    const all = (table: string) => book.database.prepare(`SELECT * FROM ${table} WHERE VouID = ?`).all(VouID) as Data[];
    const [item] = all('items').map(({ data }) => JSON.parse(data));
    // The tax is inside the 5000. 5000 / 1.18 rounds to 4237.29, but with two halves of 381.36
    // that makes 5000.01. One paisa less gives 4237.28 + 381.36 + 381.36 = 5000.00, exactly what
    // was agreed.
    expect(item).toMatchObject({ ProductName: 'Maintenance of lighting', TaxableAmount: 4237.28 });
    // Debit less credit: the customer owes 5000, while income and the two halves of the tax stand
    // against it with a minus, so the four add up to zero.
    expect(all('postings').map(({ Debit, Credit }) => Debit - Credit)).toEqual(
      expect.arrayContaining([5000, -4237.28, -381.36, -381.36]),
    );
    expect(all('bills')).toMatchObject([{ AccountID: 101, Debit: 5000 }]);
    expect(all('movements')).toEqual([]);
    expect(await listed(id)).toMatchObject({ VouID, DocNo: expect.stringMatching(/^Sale \d+$/) });
    expect((await bill(id, 'Sale')).Message).toMatch(/billed already/);
    const { ContractDTO } = await fill({ ContractID: kanchana });
    expect(await save(ContractDTO, { ListOfDeletedIDs: [id] })).toMatch(/is billed with/);
    const change = async (more: Data) =>
      save(ContractDTO, { ContractRecurrenceList: [{ ...(await listed(id)), ...more, Changed: true }] });
    expect(await change({ AmountDue: 6500 })).toMatch(/so its amount stays 5,000.00\.$/);
    // Gives the bill another amount than the 5000 agreed, as spare parts on it would. The list now
    // shows 5500, because `billOfCharge` puts the amount of the voucher over that of the charge.
    book.database.prepare('UPDATE vouchers SET Amount = 5500 WHERE VouID = ?').run(VouID);
    expect(await listed(id)).toMatchObject({ AmountDue: 5500 });
    // The row goes back with the 5500 that was listed. That matches the bill, so it is not
    // refused, but `saveCharges` stores the old 5000 in its place. This is why the charge costs
    // 5000 again once the voucher is cancelled.
    expect(await change({ Cleared: true })).toBe('');
    expect(await ask('CancelVoucher', { VouID })).toBe('');
    expect(await listed(id)).toMatchObject({ AmountDue: 5000, Cleared: true });
  });

  test('one of a contract that has ended is billed only on purpose', async () => {
    const id = await add({ Remarks: 'Last visit', AmountDue: 100 });
    const contract = store.get('Contract', kanchana)!;
    store.put('Contract', { ...contract, IsInActive: true });
    // `bill` hands this question back unanswered, as it is not the one about the first bill. Only
    // the second request, with the text in `Agreed`, bills the charge.
    const { Message, AsksFirst } = await bill(id, 'Sale');
    expect([Message, AsksFirst]).toEqual([expect.stringMatching(/has ended\.$/), true]);
    expect((await billAsked(id, 'Sale', undefined, { Agreed: [Message] })).Message).toBe('');
    store.put('Contract', contract);
  });

  test('an invoice that goes on with a proforma is the bill, and asks as well', async () => {
    const id = await add({ Remarks: 'Yearly visit', AmountDue: 700 });
    const proforma = await goOn((await bill(id, 'Proforma')).VouID, 'GST Invoice');
    const contract = store.get('Contract', kanchana)!;
    store.put('Contract', { ...contract, IsInActive: true });
    expect(await invoice(proforma, 1)).toMatchObject({
      Message: expect.stringMatching(/has ended\.$/),
      AsksFirst: true,
    });
    store.put('Contract', contract);
    const { Transaction } = await invoice(proforma, 1);
    // The charge was billed with the proforma, yet its bill is now the invoice: `billOfCharge`
    // looks for a sale whose row refers to the first row of the proforma and prefers it.
    expect(await listed(id)).toMatchObject({ VouID: Transaction.VouID, DocNo: expect.stringMatching(/^Sale \d/) });
  });

  test('spare parts of its proforma that are billed apart are no bill of a charge', async () => {
    const id = await add({ Remarks: 'Lift with bulbs', AmountDue: 1180 });
    const { VouID } = await bill(id, 'Proforma');
    const { VVDTO, BDList } = await open(VouID);
    const { BDList: parts } = await type('Proforma Invoice', 101, {
      goods: [[1, 10, { Rate: 72 }]],
      details: VVDTO.BMDDTO,
    });
    const TDTO = { ...VVDTO.TDTO, Amount: Math.round(1180 + parts[0].NetAmount) };
    expect((await ask('SaveVoucher', { VVDTO: { ...VVDTO, TDTO }, BDList: [...BDList, ...parts] })).Message).toBe('');
    const { Transaction } = await invoice(await goOn(VouID, 'GST Invoice'), 1);
    // This second invoice takes up the bulbs and is the newer one. It still does not become the
    // bill, because its row refers to a later row of the proforma, and only the lowest `BillingID`
    // stands for the charge.
    expect((await invoice(await goOn(VouID, 'GST Invoice'), 10)).Message).toBe('');
    expect(await listed(id)).toMatchObject({ VouID: Transaction.VouID, AmountDue: 1180 });
  });

  // With 18% tax, a rate of 1000 beside the tax and one of 1180 with the tax inside both come to
  // 1180. The setting changes how the rate is written, never what the customer pays for the
  // charge.
  test.each([
    ['beside the tax', false, 1000],
    ['with the tax inside', true, 1180],
  ])('spare parts on a bill are sold %s, as everywhere', async (_, TaxIncludedInProductRates, Rate) => {
    const { VoucherTypeID } = store.find('VoucherType', 'GST Invoice')!;
    const before = store.get('VoucherSettings', VoucherTypeID);
    store.put('VoucherSettings', { ...before, VoucherTypeID, TaxIncludedInProductRates });
    const id = await add({ Remarks: `Lift, ${Rate}`, AmountDue: 1180 });
    const { VVDTO, BDList } = await open((await bill(id, 'Sale')).VouID);
    expect(BDList).toMatchObject([{ Rate, TaxableAmount: 1000, NetAmount: 1180 }]);
    const { BDList: parts } = await type('GST Invoice', 101, {
      goods: [[1, 10, { Rate: 72 }]],
      details: { Taxation: Number(TaxIncludedInProductRates) },
    });
    // Ten bulbs at 72 make 720. If the tax is inside, that is the price; if it comes on top, it is
    // 720 * 1.18 = 849.6. The voucher then totals 1900, or 2029.6 rounded to 2030.
    const bulbs = TaxIncludedInProductRates ? 720 : 849.6;
    expect(parts[0].NetAmount).toBe(bulbs);
    const TDTO = { ...VVDTO.TDTO, Amount: Math.round(1180 + bulbs) };
    const saved = await ask('SaveVoucher', { VVDTO: { ...VVDTO, TDTO }, BDList: [...BDList, ...parts] });
    expect(saved.Message).toBe('');
    expect((await open(TDTO.VouID)).BDList.map((row: Data) => row.NetAmount)).toEqual([1180, bulbs]);
    store.put('VoucherSettings', { ...before, VoucherTypeID });
  });

  test('a bill in whole rupees rounds it as everywhere', async () => {
    const { VoucherTypeID } = store.find('VoucherType', 'GST Invoice')!;
    const before = store.get('VoucherSettings', VoucherTypeID);
    store.put('VoucherSettings', { ...before, VoucherTypeID, RoundedTaxableAmountAndTax: true });
    const { VouID } = await bill(await add({ Remarks: 'Lift in rupees', AmountDue: 1234.56 }), 'Sale');
    // 1234.56 / 1.18 is 1046.24, rounded to 1046, and the tax of 188.32 becomes 188. The bill thus
    // comes to 1234: here the rounding that was set wins over the agreed paise.
    expect((await open(VouID)).VVDTO.TDTO.Amount).toBe(1046 + 188);
    store.put('VoucherSettings', { ...before, VoucherTypeID });
  });

  test('whatever was agreed is billed to the coin, and stays so when the bill is saved again', async () => {
    // Very small amounts, some just below a round one, and forty neighbours from 1234.56 to
    // 1234.95, as the rounding of the tax falls differently from one paisa to the next. Dividing
    // whole paise by 100 avoids the drift that adding 0.01 again and again would bring.
    const amounts = [0.01, 0.07, 99.99, 4999.97, ...Array.from({ length: 40 }, (_, n) => (123_456 + n) / 100)];
    const { ContractDTO } = await fill({ ContractID: kanchana });
    const rows = amounts.map((AmountDue) => charge({ Remarks: `Agreed, ${AmountDue}`, AmountDue, Changed: true }));
    expect(await save(ContractDTO, { ContractRecurrenceList: rows })).toBe('');
    for (const amount of amounts) {
      const { ContractRecurrenceID } = store.find('ContractRecurrence', `Agreed, ${amount}`)!;
      const { VouID, Message } = await bill(ContractRecurrenceID, 'Sale');
      expect(Message).toBe('');
      const { VVDTO, BDList } = await open(VouID);
      // Saves the bill just as it was opened. Its amounts are worked out from the rows once more,
      // and must not slip by a paisa.
      expect((await ask('SaveVoucher', { VVDTO, BDList })).Message).toBe('');
      expect((await listed(ContractRecurrenceID)).AmountDue).toBe(amount);
    }
  });

  test('papers name each charge as the screen does, also when a proforma became the invoice', async () => {
    const [direct, asked] = [
      await add({ Remarks: 'Lift A', AmountDue: 500 }),
      await add({ Remarks: 'Lift B', AmountDue: 500 }),
    ];
    const { VouID } = await bill(direct, 'Sale');
    const { Transaction } = await invoice(await goOn((await bill(asked, 'Proforma')).VouID, 'GST Invoice'), 1);
    const pages = [VouID, Transaction.VouID].map(async (VouID) =>
      textOf(join(data, 'files', await ask('PrintReport', { VouID, VTPID: 1, ListOfCopies: ['Original'] }))),
    );
    expect((await Promise.all(pages)).map(String)).toEqual([
      expect.stringContaining('Lift A'),
      expect.stringContaining('Lift B'),
    ]);
  });

  test('a customer who buys under LUT pays no tax, and the whole amount', async () => {
    const id = await add({ Remarks: 'Visit abroad', AmountDue: 5000 });
    const customer = store.get('Account', 101)!;
    const Addresses = customer.Addresses.map((address: Data) => ({ ...address, Country: 'Sri Lanka', State: '' }));
    store.put('Account', { ...customer, Addresses, Detail: { CreditDays: 30, Taxation: 2 } });
    const { VouID, Message } = await bill(id, 'Sale');
    // Restored before the checks, so that a failing one does not leave later tests with a customer
    // abroad.
    store.put('Account', customer);
    expect(Message).toBe('');
    // Without tax nothing is taken out of the amount: the whole 5000 is taxable, not the 4237.28
    // of a taxed bill.
    expect(book.database.prepare('SELECT TaxableAmount, TaxAmount FROM items WHERE VouID = ?').get(VouID)).toEqual({
      TaxableAmount: 5000,
      TaxAmount: 0,
    });
  });

  test('a proforma becomes the invoice once; without its voucher a charge can be billed again', async () => {
    const id = await add({ Remarks: 'Emergency call', AmountDue: 950 });
    const { VouID } = await bill(id, 'Proforma');
    expect(await ask('MakeInvoice', { VouID })).toMatchObject({ Message: '', ScreenID: idOf('Sales') });
    expect(await ask('CancelVoucher', { VouID })).toBe('');
    // `billOfCharge` passes over cancelled vouchers and returns the ID 0 and an empty number,
    // which is how a charge looks that is still to be billed.
    expect(await listed(id)).toMatchObject({ VouID: 0, DocNo: '' });
    const again = await bill(id, 'Sale');
    expect(again.VouID).toBeGreaterThan(VouID);
    await ask('DeleteVoucher', { VouID: again.VouID });
    expect((await bill(id, 'Proforma')).Message).toBe('');
  });

  test('a charge without a day is due from the day on which it is entered', async () => {
    // The `null` replaces the date that `charge` would set, so it is `saveCharges` that has to
    // fill in today.
    const id = await add({ Remarks: 'Visit on Sunday', ReminderStartDate: null });
    expect(await listed(id)).toMatchObject({ ReminderStartDate: dayText(today()) });
  });

  test('nothing is billed without an amount', async () => {
    const { Message } = await bill(await add({ Remarks: 'To be agreed' }), 'Sale');
    expect(Message).toMatch(/amount/);
  });
});

describe('Contract Analysis', () => {
  // Works in two steps, like the screen: the first request brings the report's own choices, the
  // second runs it with them and the given register. `place` goes with both, so that they speak of
  // the same company.
  const run = async (RegisterType: string, role?: string, place?: Data) => {
    const ScreenID = idOf('ContractAnalysis');
    const { RDTO } = await ask('LoadReportComboValues', { ScreenID, RptDTO: {}, ...place }, role);
    return (await ask('report', { ScreenID, RptDTO: { ...RDTO, RegisterType }, ...place }, role)).ReportData as Data[];
  };
  // `ListOfDeletedIDs` carries the charges to remind of; nothing is deleted here.
  const remind = (way: 'SMS' | 'Email', ListOfDeletedIDs: number[], role?: string) =>
    ask(`SendReport${way}`, { ScreenID: idOf('ContractAnalysis'), ListOfDeletedIDs }, role);

  test('its pending charges are due and not cleared; customers are reminded of them', async () => {
    // Only "Due" passes `isDue`. Each of the others fails on one point: hidden, cleared, or with a
    // day that is still to come.
    const rows = [
      charge({ Remarks: 'Due', AmountDue: 700, ReminderStartDate: dayText(later(today(), -500)), Changed: true }),
      charge({ Remarks: 'Hidden', AmountDue: 1, HideReminder: true, Changed: true }),
      charge({ Remarks: 'Paid', AmountDue: 2, Cleared: true, Changed: true }),
      charge({ Remarks: 'Later', AmountDue: 3, ReminderStartDate: dayText(later(today(), 1)), Changed: true }),
    ];
    const { ContractDTO } = await fill({ ContractID: ponVaigai });
    expect(await save(ContractDTO, { ContractRecurrenceList: rows })).toBe('');
    const own = (list: Data[]) => list.filter((row) => row.ContractID === ponVaigai).map((row) => row.Remarks);
    expect(own(await run('Pending Analysis'))).toEqual(['Due']);
    expect(own(await run('All Charges'))).toEqual(expect.arrayContaining(['Hidden', 'Paid']));

    const ids = store.list('ContractRecurrence').filter((row) => row.ContractID === ponVaigai);
    const all = ids.map((row) => row.ContractRecurrenceID);
    grant('ContractAnalysis', 'CanView');
    expect(await remind('Email', all, 'clerk')).toEqual({ Message: 'Permission denied.' });
    expect(await remind('Email', all)).toEqual({ Message: '' });
    // The line is that of `textOfCharge`: date, remark and amount, two spaces apart. The empty
    // line right after it shows that no other charge follows, although all four were asked for.
    expect(letters().at(-1)).toMatch(/^To: pon\.vaigai@example\.com.*\n\d\d\/\d\d\/\d{4} {2}Due {2}700\.00\n\n/s);
    expect(letters().at(-1)).not.toMatch(/Hidden|Paid|Later/);

    const ended = { ...(await fill({ ContractID: ponVaigai })).ContractDTO, IsInActive: true };
    const Message = expect.stringMatching(/never billed:\n\d\d\/\d\d\/\d{4} {2}Due {2}700\.00$/);
    const question = await save(ended);
    expect(question).toEqual({ Message, AsksFirst: true });
    expect(await save(ended, { Agreed: [question.Message] })).toBe('');
    // The contract has ended by now, and `isDue` is false for the charges of an inactive one, so
    // nobody is left to remind.
    expect((await remind('SMS', all)).Message).toMatch(/None/);
    expect(own(await run('Pending Analysis'))).toEqual([]);
  });

  test('what was paid of a charge is asked for no more', async () => {
    const { ContractDTO } = await fill({ ContractID: mullai });
    const names = ['Paid in part', 'Settled', 'Received without a bill', 'Not billed yet'];
    const rows = names.map((Remarks) =>
      charge({ Remarks, AmountDue: 1000, AmountReceived: Remarks.startsWith('Received') ? 400 : 0, Changed: true }),
    );
    // `mullai` stands below another contract, where `saveCharges` refuses new charges, so it is
    // set free first.
    store.put('Contract', { ...store.get('Contract', mullai), ParentContractID: 0 });
    expect(await save({ ...ContractDTO, ParentContractID: 0 }, { ContractRecurrenceList: rows })).toBe('');
    const all = names.map((Remarks) => store.find('ContractRecurrence', Remarks)!.ContractRecurrenceID);
    const credit = (CreditDays: number, more: Data = {}) => {
      const account = store.get('Account', 112)!;
      store.put('Account', { ...account, Detail: { ...account.Detail, CreditDays }, ...more });
    };
    credit(0);
    // The first charge gets 300 of its 1000 and 700 stay open; the second is paid in full and
    // drops out. The third has no bill, but 400 noted as received, which leaves 600.
    for (const [index, Amount] of [300, 1000].entries()) {
      const { VouID: RefVouID } = await bill(all[index], 'Sale');
      const money = await type('Receipt', 112, { header: { ContraID: 9, Amount, ChequeNo: '7' } });
      const paid = { RefType: 'AR', LedgerSNo: '1', AccountID: 112, RefID: RefVouID, RefVouID, Amount: -Amount };
      expect((await ask('SaveVoucher', { ...money, ListOfOutstandingsDTO: [paid] })).Message).toBe('');
    }
    const listed = (await run('Pending Analysis')).filter((row) => row.ContractID === mullai);
    expect(listed.map((row) => [row.Remarks, row.Amount])).toEqual([
      ['Paid in part', 700],
      ['Received without a bill', 600],
      ['Not billed yet', 1000],
    ]);
    const cleared = await fill({ ContractID: mullai, ReportType: 'Cleared' });
    expect(cleared.ContractRecurrenceList.map((row: Data) => row.Remarks)).toEqual(['Settled']);
    const { ContractRecurrenceList } = await fill({ ContractID: mullai });
    expect(ContractRecurrenceList.map((row: Data) => row.Remarks)).not.toContain('Settled');
    expect(await remind('Email', all)).toEqual({ Message: '' });
    expect(letters().at(-1)).toMatch(/part {2}700\.00\n[^\n]*bill {2}600\.00\n[^\n]*yet {2}1,000\.00\n\n/);

    // What stands on account has paid, too, also when nobody follows the bills of this customer any more, and before there is a bill.
    const asked = async () =>
      (await run('Pending Analysis')).filter((row) => row.ContractID === mullai).map(({ Amount }) => Amount);
    // `left` is what the account owes after a receipt of `owed(112) - left`. With 250 left, the
    // part-paid bill shrinks from 700 to 250. With -900 the customer is ahead: the bill is gone,
    // and the next charge falls to 1000 - 900 = 100. The 400 noted on it is not taken off once
    // more.
    for (const [left, amounts] of [
      [250, [250, 600, 1000]],
      [-900, [100, 1000]],
    ] as const) {
      credit(0, { IsBillwiseOn: true });
      const money = await type('Receipt', 112, { header: { ContraID: 9, Amount: owed(112) - left, ChequeNo: '8' } });
      expect((await ask('SaveVoucher', money)).Message).toBe('');
      for (const IsBillwiseOn of [true, false]) {
        credit(0, { IsBillwiseOn });
        expect(await asked()).toEqual(amounts);
      }
    }
    // A bill with thirty days is not due yet.
    credit(30);
    await bill(all[3], 'Sale');
    // The new bill of 1000 uses up the 900 paid ahead, so the account owes 100. That bill is not
    // due for thirty days and is not listed. The third charge has lost the advance and is back at
    // 1000 - 400 = 600.
    expect([owed(112), await asked()]).toEqual([100, [600]]);
  });

  test('who pays one charge owes the others, to the company that bills them', async () => {
    const party = store.put('Account', { AccountName: 'Vaanavil Flats', GroupID: 22, IsBillwiseOn: true }).AccountID;
    const paid = { Remarks: 'Pump', AmountDue: 1800, AmountReceived: 1800, Cleared: true };
    const rows = [{ Remarks: 'Lift of the flats', AmountDue: 5000 }, paid].map((row) =>
      charge({ ...row, Changed: true }),
    );
    expect(await save({ ...terms, AccountID: party }, { ContractRecurrenceList: rows })).toBe('');
    const money = await type('Receipt', party, { header: { ContraID: 9, Amount: 1800, ChequeNo: '9' } });
    expect((await ask('SaveVoucher', money)).Message).toBe('');
    const asked = async (place?: Data) =>
      (await run('Pending Analysis', undefined, place))
        .filter(({ AccountID }) => AccountID === party)
        .map(({ Amount }) => Amount);
    // The 1800 on account belong to the pump, which is cleared. They must not be taken off the
    // lift as well, or it would show 3200.
    expect(await asked()).toEqual([5000]);

    store.put('Company', { CompanyID: 2, CompanyName: 'Lift Care', FirstYear: 2026, GSTNo: '33AAKFM4821P1ZX' });
    store.put('LocationCompany', { LocationCompanyID: 9, CompanyID: 2, LocationID: 1, LocationCompanyName: 'Care' });
    const there = { Company: { CompanyID: 2, LocationID: 1 } };
    const { ContractRecurrenceID } = store.find('ContractRecurrence', 'Lift of the flats')!;
    expect((await billAsked(ContractRecurrenceID, 'Sale', undefined, there)).Message).toBe('');
    // The second company has billed the lift, so the debt is owed there. The first one no longer
    // lists it, although the contract was made with it.
    expect([await asked(), await asked(there)]).toEqual([[], [5000]]);
  });

  test('reminders go to whoever owes, where he is reached now', async () => {
    const customer = (AccountName: string): Data => {
      const EMail = `${AccountName.toLowerCase()}@example.com`;
      return store.put('Account', {
        AccountName,
        GroupID: 22,
        IsBillwiseOn: true,
        Addresses: [{ EMail, City: 'Theni' }],
      });
    };
    const [first, second] = ['Anbu', 'Balu'].map(customer);
    const { ContractDTO: begun } = await fill({ ...terms, AccountID: first.AccountID });
    const lifts = ['Old lift', 'New lift'];
    const rows = lifts.map((Remarks) => charge({ Remarks, AmountDue: 500, Changed: true }));
    const own = { ...begun, AddressDTO: { ...begun.AddressDTO, ContactPerson: 'Mani' } };
    expect(await save(own, { ContractRecurrenceList: rows })).toBe('');
    const ids = lifts.map((name) => store.find('ContractRecurrence', name)!.ContractRecurrenceID);
    const sent = async (): Promise<unknown[]> => {
      const before = letters().length;
      expect(await remind('Email', ids)).toEqual({ Message: '' });
      // Looks only at letters sent by this call, and takes the address and the name from each. Two
      // charges of one customer make a single letter.
      return letters()
        .slice(before)
        .map((letter) => [/^To: (.*)/m.exec(letter)?.[1], /Dear (.*),/.exec(letter)?.[1]]);
    };
    expect(await sent()).toEqual([['anbu@example.com', 'Mani']]);
    store.put('Account', { ...first, Addresses: [{ EMail: 'office@example.com', City: 'Theni' }] });
    expect(await sent()).toEqual([['office@example.com', 'Mani']]);

    // Another one takes over the contract. What was billed before is for the first one to pay.
    await bill(ids[0], 'Sale');
    const { ContractDTO } = await fill({ AccountID: first.AccountID });
    expect(await save({ ...ContractDTO, AccountID: second.AccountID })).toBe('');
    // The old lift was billed to Anbu, and the account on the bill goes before that of the
    // contract. The new lift has no bill and follows the contract to Balu. "Mani" was the contact
    // under the first customer and is named to neither of them.
    expect(await sent()).toEqual([
      ['office@example.com', 'customer'],
      ['balu@example.com', 'customer'],
    ]);
  });

  test('a clerk whose role names some customers lists and reminds no others', async () => {
    const role = store.find('Role', 'Billing Clerk')!;
    const Screens = [{ ScreenID: idOf('ContractAnalysis'), CanView: true, CanEmail: true }];
    store.put('Role', { ...role, Screens, AccountIDs: '112' });
    const own = await run('Pending Analysis', 'clerk');
    expect(new Set(own.map((row) => row.ContractID))).toEqual(new Set([mullai]));
    const [mine, all] = [own, await run('Pending Analysis')].map((rows) => rows.map((row) => row.ContractRecurrenceID));
    expect(all.length).toBeGreaterThan(mine.length);
    const sent = letters().length;
    // One charge of another customer is enough to refuse the whole request: no letter goes out,
    // not even for the clerk's own customer.
    expect(await remind('Email', all, 'clerk')).toEqual({ Message: 'Your role does not work with this account.' });
    expect(letters()).toHaveLength(sent);
    expect(await remind('Email', mine, 'clerk')).toEqual({ Message: '' });
    expect(letters()).toHaveLength(sent + 1);
    store.put('Role', role);
  });
});
