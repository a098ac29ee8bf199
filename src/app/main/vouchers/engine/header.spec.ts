import { TestBed } from '@angular/core/testing';
import { GSTStatTypes } from '../../../core/constants/vocabulary.ts';
import { voucherKinds } from '../../../core/constants/voucher-kinds.ts';
import { LedgerEntryDTO } from '../../../core/records/voucher.ts';
import { Device } from '../../../core/session/device.ts';
import type { Questions } from './questions.ts';
import { VoucherFormEngine } from './voucher-form-engine.ts';

test.each([
  ['with price lists', [{ PricelistID: 3 }], 1],
  ['without any', [], 0],
])('another date brings the prices of that day to a business %s', async (_, lists, asked) => {
  TestBed.configureTestingModule({ providers: [{ provide: Device, useValue: {} }] });
  const form = TestBed.runInInjectionContext(() => new VoucherFormEngine(voucherKinds.Sale, {} as Questions));
  form.PricelistDetails = lists;
  form.VVDTO.TDTO.VouDate = '2026-11-10';
  const prices = vi.spyOn(form.rows, 'RecalculateAllDetails').mockResolvedValue(true);
  const followed = form.header.VouDateChanged('2026-12-10');
  // They are on their way before somebody can save, and he waits for them.
  expect(prices.mock.calls).toEqual(Array(asked).fill(['2026-12-10']));
  expect(await followed).toBe(true);
});

test('a bill stays in the series into which it went, also where its prices are still to come', async () => {
  TestBed.configureTestingModule({ providers: [{ provide: Device, useValue: {} }] });
  const form = TestBed.runInInjectionContext(() => new VoucherFormEngine(voucherKinds.Sale, {} as Questions));
  form.PricelistDetails = [{ PricelistID: 3 }];
  form.VVDTO.TDTO.VouDate = '2026-11-10';
  vi.spyOn(form.start, 'FillVouNo').mockResolvedValue(true);
  const prices = vi.spyOn(form.rows, 'RecalculateAllDetails').mockResolvedValue(false);
  expect(await form.header.OnVoucherTypeChanged()).toBe(true);
  expect(prices).toHaveBeenCalledOnce();
});

test.each([
  ['Receipt', 1],
  ['PDC Receipt', 9],
] as const)('a %s begins with account %i', async (kind, account) => {
  TestBed.configureTestingModule({ providers: [{ provide: Device, useValue: {} }] });
  const form = TestBed.runInInjectionContext(() => new VoucherFormEngine(voucherKinds[kind], {} as Questions));
  vi.spyOn(form.header, 'OnCashBankChanged').mockResolvedValue();
  const closed = { AccountID: 8, GroupID: 17, IsInactive: true };
  form.CashBankList = [closed, { AccountID: 9, GroupID: 17 }, { AccountID: 1, GroupID: 18 }];
  await form.header.LoadFirstCashBankAccount();
  expect(form.VVDTO.TDTO.ContraID).toBe(account);
});

test('a date on which goods are taxed otherwise brings their tax, and says so once for each product', async () => {
  TestBed.configureTestingModule({ providers: [{ provide: Device, useValue: {} }] });
  const form = TestBed.runInInjectionContext(() => new VoucherFormEngine(voucherKinds.Sale, {} as Questions));
  const row = (SNo: number, ProductName: string, GSTRate: number) => ({ SNo, ProductID: 1, ProductName, GSTRate });
  form.BDList = [row(1, 'Lamp', 5), row(2, 'Lamp', 5), row(3, 'Wire', 18)];
  form.VVDTO.TDTO.VouDate = '2026-08-10';
  vi.spyOn(form.rows, 'RecalculateAllDetails').mockImplementation(async () => {
    form.BDList = form.BDList.map((own) => ({ ...own, GSTRate: own.ProductName === 'Lamp' ? 12 : 18 }));
    return true;
  });
  const told = vi.spyOn(form.messages, 'alert').mockResolvedValue();
  await form.header.VouDateChanged('2026-10-10');
  expect(told.mock.calls).toEqual([['"Lamp" is taxed at 12% on this day.', 'info']]);
});

test.each([
  ['follows the date of a new purchase', true, '2026-12-10', '2026-07-05'],
  ['stays where somebody typed another', true, '2026-12-08', '2026-12-08'],
  ['stays when a saved purchase is corrected', false, '2026-12-10', '2026-12-10'],
])("the date of a supplier's invoice %s", async (_, IsNew, InvoiceDate, expected) => {
  TestBed.configureTestingModule({ providers: [{ provide: Device, useValue: {} }] });
  const form = TestBed.runInInjectionContext(() => new VoucherFormEngine(voucherKinds.Purchase, {} as Questions));
  form.VVDTO.IsNew = IsNew;
  form.VVDTO.BMDTO.InvoiceDate = InvoiceDate;
  form.VVDTO.TDTO.VouDate = '2026-07-05';
  vi.spyOn(form.start, 'FillVouNo').mockResolvedValue(true);
  await form.header.VouDateChanged('2026-12-10');
  expect(form.VVDTO.BMDTO.InvoiceDate).toBe(expected);
});

test.each(['Journal', 'Credit Note'] as const)(
  'a %s for another company settles no bills of this one',
  async (kind) => {
    TestBed.configureTestingModule({ providers: [{ provide: Device, useValue: {} }] });
    const form = TestBed.runInInjectionContext(() => new VoucherFormEngine(voucherKinds[kind], {} as Questions));
    form.LocationCompanyList = [{ LocationCompanyID: 2, CompanyID: 2 }];
    form.VVDTO.TDTO.LocationCompanyID = 2;
    form.LedgerList = [101, 102, 0].map((AccountID, index) => ({ ...LedgerEntryDTO(), SNo: index + 1, AccountID }));
    form.OutstandingList = [1, 2].map((LedgerSNo) => ({ LedgerSNo, RefVouID: 7, Amount: 100 }));
    vi.spyOn(form.otherCompany, 'enter').mockResolvedValue(true);
    vi.spyOn(form, 'ask').mockResolvedValue({});
    vi.spyOn(form.start, 'FillVouNo').mockResolvedValue(true);
    const balances = vi.spyOn(form.loading, 'FillJournalDetails').mockResolvedValue();
    expect(await form.header.OnLocationCompanyChanged()).toBe(true);
    expect(form.OutstandingList).toEqual([]);
    expect(balances.mock.calls.map(([row]) => row.AccountID)).toEqual([101, 102]);
  },
);

test.each(['OnLocationCompanyChange', 'GetMaximumVouNo'])(
  'a voucher stays with its company where the answer to %s gets lost',
  async (lost) => {
    TestBed.configureTestingModule({ providers: [{ provide: Device, useValue: {} }] });
    const form = TestBed.runInInjectionContext(() => new VoucherFormEngine(voucherKinds.Sale, {} as Questions));
    const here = { CompanyID: 1, LocationCompanyID: 1 };
    form.app.Company = here;
    form.LocationCompanyList = [{ LocationCompanyID: 2, CompanyID: 2 }];
    form.VoucherTypeList = [{ VoucherTypeID: 5 }];
    Object.assign(form.VVDTO.TDTO, { LocationCompanyID: 2, VoucherTypeID: 5 });
    vi.spyOn(form.otherCompany, 'enter').mockImplementation(async (CompanyID) => {
      form.app.Company = { CompanyID, LocationCompanyID: 2 };
      return true;
    });
    const reply = { VoucherTypeCombo: [{ VoucherTypeID: 6 }] };
    vi.spyOn(form, 'ask').mockImplementation(async ({ operation }) =>
      operation === lost ? undefined : (reply as never),
    );
    expect(await form.header.OnLocationCompanyChanged()).toBe(false);
    expect([form.company, form.VoucherTypeList]).toEqual([here, [{ VoucherTypeID: 5 }]]);
    expect(form.VVDTO.TDTO).toMatchObject({ LocationCompanyID: 1, VoucherTypeID: 5 });
  },
);

test('a credit note that names its invoice late shows the taxes of that', async () => {
  TestBed.configureTestingModule({ providers: [{ provide: Device, useValue: {} }] });
  const form = TestBed.runInInjectionContext(() => new VoucherFormEngine(voucherKinds['GST Inward'], {} as Questions));
  const sides = (StateCode: string) => ({ PartyKind: 'Unregistered' as const, StateCode, HomeState: '33' });
  form.VVDTO.AMDto.IsCustomer = true;
  form.VVDTO.TDTO.GSTStatType = GSTStatTypes.CreditNote;
  Object.assign(form.VVDTO, { Sides: sides('33'), Tax1AmountVisible: true });
  form.BDList = [{ SNo: 1, TaxableAmount: 1000, Tax1Amount: 90, Tax2Amount: 90 }];
  // He lived in Kerala when he bought.
  vi.spyOn(form, 'ask').mockResolvedValue({ VVDTO: { Sides: sides('32') } });
  await form.header.followInvoice();
  expect(form.BDList).toMatchObject([{ Tax1Amount: 0, Tax2Amount: 0, IGSTAmount: 180 }]);
});
