import { TestBed } from '@angular/core/testing';
import { type KindName, produced, voucherKinds } from '../../../core/constants/voucher-kinds.ts';
import { LedgerEntryDTO } from '../../../core/records/voucher.ts';
import { Device } from '../../../core/session/device.ts';
import type { Questions } from './questions.ts';
import { VoucherFormEngine } from './voucher-form-engine.ts';

type Steps = [problem: string, mend: (form: VoucherFormEngine) => unknown][];

const party: Steps[number] = ['Account is required', ({ VVDTO }) => (VVDTO.AMDto.AccountID = 101)];
const items: Steps = [
  ['Voucher should have atleast one item.', (form) => form.BDList.push({ ProductID: 1 })],
  ['Qty is required.', (form) => (form.BDList[0].Qty = -1)],
  [
    'Amount cannot be zero. Type the rate of the goods, or 0 where they cost nothing.',
    (form) => (form.TotalValue = 500),
  ],
];

const documents: Record<string, Steps> = {
  Sale: [
    ['Permission denied.', ({ rights }) => (rights.granted.CanAdd = true)],
    party,
    ...items,
    ['Enter P.O.Details', ({ VVDTO }) => (VVDTO.BMDDTO.PONo = 'PO 7')],
    // Who sells one of the rows has sold.
    ['Sales Person is required.', (form) => (form.BDList[0].SalesPersonUserID = 2)],
  ],
  Purchase: [
    ['Permission denied.', ({ app }) => (app.User = { UserID: 1, IsAdmin: true })],
    party,
    ...items,
    ["Amount doesnot matches with supplier's invoice amount", (form) => (form.InvoiceAmount = 500)],
    [
      'Enter "Invoice No": the number of the paper that came with the goods.',
      ({ VVDTO }) => (VVDTO.TDTO.DocNo = 'KS-1907'),
    ],
  ],
  Journal: [
    ['Permission denied.', ({ rights }) => (rights.granted.CanAdd = true)],
    ['Dr/Cr Amount cannot be zero.', ({ LedgerList }) => Object.assign(LedgerList[0], { Debit: 100.1 })],
    ['Dr/Cr Amount cannot be zero.', ({ LedgerList }) => Object.assign(LedgerList[1], { Credit: 90 })],
    ['Debit And Credit Should Be Equal', ({ LedgerList }) => Object.assign(LedgerList[2], { Credit: 10.1 })],
    [
      'Profit & Loss Account Cannot Be Used In Regular Entries',
      ({ VVDTO }) => Object.assign(VVDTO.TDTO, { IsTransferEntry: true }),
    ],
  ],
};

test.each(Object.entries(documents))('what is missing in a %s is told one after the other', (name, steps) => {
  TestBed.configureTestingModule({ providers: [{ provide: Device, useValue: {} }] });
  const form = TestBed.runInInjectionContext(
    () => new VoucherFormEngine(voucherKinds[name as KindName], {} as Questions),
  );
  form.ShowInvoiceNo = name === 'Purchase';
  form.app.Company = { PODetailsRequired: true, ProfitLossAccountID: 11 };
  form.SalesPersonList = [{ UserID: 2 }, { UserID: 3 }];
  const outward = name === 'Sale';
  Object.assign(form.VVDTO, { VT: { Behaviour: outward ? 1 : -1 }, MainTransactionTypeIsSales: outward });
  Object.assign(form.VVDTO, { VSets: { SalesPersonRequired: outward } });
  for (const AccountID of [11, 12, 13]) {
    form.LedgerList.push(LedgerEntryDTO());
    form.LedgerList.at(-1)!.AccountID = AccountID;
  }
  for (const [problem, mend] of steps) {
    expect(form.saving.ValidateVoucher()).toBe(problem);
    mend(form);
  }
  expect(form.saving.ValidateVoucher()).toBe('');
});

const [noNumber, otherAmount] = [
  'Enter "Invoice No": the number of the paper that came with the goods.',
  "Amount doesnot matches with supplier's invoice amount",
];
test.each([
  ['Regular', '', 500, noNumber],
  ['Regular', '', 0, otherAmount],
  ['Overseas', '', 500, noNumber],
  // Old gold is brought without a paper.
  ['Unregistered', '', 0, ''],
  ['Unregistered', 'B-7', 400, otherAmount],
] as const)('who is %s to GST brings goods with the paper "%s" of %d: "%s"', (PartyKind, DocNo, amount, problem) => {
  TestBed.configureTestingModule({ providers: [{ provide: Device, useValue: {} }] });
  const form = TestBed.runInInjectionContext(() => new VoucherFormEngine(voucherKinds.Purchase, {} as Questions));
  form.ShowInvoiceNo = true;
  form.app.User = { UserID: 1, IsAdmin: true };
  form.BDList.push({ ProductID: 1, Qty: -1 });
  [form.TotalValue, form.InvoiceAmount] = [500, amount];
  Object.assign(form.VVDTO, { VT: { Behaviour: -1 }, Sides: { PartyKind, StateCode: '33', HomeState: '33' } });
  form.VVDTO.AMDto.AccountID = 101;
  form.VVDTO.TDTO.DocNo = DocNo;
  expect(form.saving.ValidateVoucher()).toBe(problem);
});

test('a production shows what it costs, also while a question about it waits', () => {
  TestBed.configureTestingModule({ providers: [{ provide: Device, useValue: {} }] });
  const form = TestBed.runInInjectionContext(() => new VoucherFormEngine(voucherKinds.Production, {} as Questions));
  form.app.User = { UserID: 1, IsAdmin: true };
  form.BDList.push({ ListName: produced, ProductID: 1, Qty: 20, SalesRate: 40 });
  form.totals.BillingSummary();
  expect([form.saving.ValidateVoucher(), form.TotalValue, form.VVDTO.TDTO.Amount]).toEqual(['', 800, 0]);
});

test('the next receipt goes on from the last one that was entered, not from one that was looked at', async () => {
  TestBed.configureTestingModule({ providers: [{ provide: Device, useValue: {} }] });
  const form = TestBed.runInInjectionContext(() => new VoucherFormEngine(voucherKinds.Receipt, {} as Questions));
  vi.spyOn(form, 'ask').mockResolvedValue({ Transaction: {} });
  vi.spyOn(form.start, 'begin').mockResolvedValue(true);
  const begun = () => [form.VVDTO.TDTO.VouDate, form.VVDTO.TDTO.ContraID];
  form.VVDTO.VSets = { DisableCurrentDateForNewVoucher: true };
  form.VVDTO.IsNew = true;
  form.VVDTO.AMDto.AccountID = 101;
  form.app.User = { UserID: 1, IsAdmin: true };
  Object.assign(form.VVDTO.TDTO, { VouDate: '2026-12-12', ContraID: 9, Amount: 10 });
  await form.saving.CmdSave_Click();
  expect(begun()).toEqual(['2026-12-12', 9]);
  form.VVDTO.IsNew = false;
  Object.assign(form.VVDTO.TDTO, { VouDate: '2026-06-01', ContraID: 1 });
  await form.clearing.CmdNew_Click();
  expect(begun()).toEqual(['2026-12-12', undefined]);
});
