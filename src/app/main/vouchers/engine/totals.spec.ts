import { TestBed } from '@angular/core/testing';
import { type KindName, voucherKinds } from '../../../core/constants/voucher-kinds.ts';
import { Device } from '../../../core/session/device.ts';
import type { Data } from '../../../kit/data.ts';
import type { Questions } from './questions.ts';
import { VoucherFormEngine } from './voucher-form-engine.ts';

beforeEach(() => {
  TestBed.configureTestingModule({ providers: [{ provide: Device, useValue: {} }] });
});

function make(kind: KindName): VoucherFormEngine {
  const form = TestBed.runInInjectionContext(() => new VoucherFormEngine(voucherKinds[kind], {} as Questions));
  form.app.Company = { CurrencyDecimal: 2 };
  return form;
}

const row = (TaxableAmount: number, more: Data = {}) => ({
  ProductID: 1,
  Amount: TaxableAmount,
  TaxableAmount,
  ...more,
});

test.each<[what: string, value: number, amount: number, setting?: Data]>([
  ['less than half a unit goes down', 118.35, 118],
  ['half a unit goes up', 118.5, 119],
  ['half a unit of returned goods goes back as it came', -118.5, -119],
  ['a step: never less than one', 7, 10, { RoundGrandTotalTo: 10 }],
  ['a step: down to it', 125, 120, { RoundGrandTotalTo: 10 }],
  ['a step: whole units first', 129.6, 130, { RoundGrandTotalTo: 10 }],
  ['a step: returned goods', -13, -10, { RoundGrandTotalTo: 10 }],
  ['the supplier’s amount, a little more', 997.5, 1000, { InvoiceAmount: 1000 }],
  ['the supplier’s amount, half a unit less', 1000.5, 1000, { InvoiceAmount: 1000 }],
  ['a supplier’s amount that is too far away counts for nothing', 994, 994, { InvoiceAmount: 1000 }],
  ['the supplier’s amount in dollars, a rupee more', 99.99, 100, { InvoiceAmount: 100, ForexRate: 83 }],
  ['four dollars are no rounding', 96, 96, { InvoiceAmount: 100, ForexRate: 83 }],
  ['nothing', 0, 0],
  ['cents of another currency stay', 118.35, 118.35, { ForexRate: 83 }],
])('the total is rounded: %s', (_, value, amount, { InvoiceAmount = 0, ForexRate = 1, ...company } = {}) => {
  const form = make(InvoiceAmount ? 'Purchase' : 'Sale');
  Object.assign(form.app.Company, company);
  form.InvoiceAmount = InvoiceAmount;
  form.VVDTO.TDTO.ForexRate = ForexRate;
  form.VVDTO.LblForexTotalVisible = ForexRate !== 1;
  form.BDList = [row(value)];
  form.totals.BillingSummary();
  const { TDTO, BMDTO } = form.VVDTO;
  expect(TDTO.Amount).toBe(amount);
  expect(BMDTO.Round).toBeCloseTo(amount - value, 10);
});

test('rows are added up to the paisa where only whole rupees are shown', () => {
  const form = make('Sale');
  form.app.Company.CurrencyDecimal = 0;
  form.BDList = Array.from({ length: 15 }, () => row(10.4, { Tax1Amount: 0.26, Tax2Amount: 0.26 }));
  form.totals.BillingSummary();
  expect([form.TaxableAmount, form.TotalTax, form.VVDTO.TDTO.Amount]).toEqual([156, 7.8, 164]);
});

test('whole rupees of value and tax leave nothing to round off', () => {
  const form = make('Sale');
  form.VVDTO.VSets = { RoundedTaxableAmountAndTax: true };
  form.BDList = [row(101.3, { IGSTAmount: 18.23 })];
  form.totals.BillingSummary();
  const { TDTO, BMDTO } = form.VVDTO;
  expect([form.TaxableAmount, form.TotalTax, TDTO.Amount, BMDTO.Round]).toEqual([101, 18, 119, 0]);
  form.BDList.push(row(50.3, { IGSTAmount: 9.05 }));
  form.totals.BillingSummary();
  expect([form.TaxableAmount, form.TotalTax, TDTO.Amount, BMDTO.Round]).toEqual([152, 27, 179, 0]);
});

test('what is bought is rounded as its supplier does it', () => {
  const form = make('Purchase');
  Object.assign(form.app.Company, { RoundGrandTotalTo: 10 });
  form.BDList = [row(1237.6)];
  form.totals.BillingSummary();
  expect(form.VVDTO.TDTO.Amount).toBe(1238);
});

test('every addition is rounded; expenses count; rows without an amount do not', () => {
  const form = make('Sale');
  form.BDList = [row(100.004), row(100.004, { Tax1Amount: 9, Tax2Amount: 9 }), row(0, { Tax1Amount: 50 })];
  form.VVDTO.ExpensesCombo = [
    { AddLess: '+', Amount: 30 },
    { AddLess: '-', Amount: 5 },
  ];
  form.totals.BillingSummary();
  expect([form.TaxableAmount, form.TotalTax, form.TotalValue]).toEqual([200, 18, 243]);
});

test('a saved voucher keeps its amount, and a receipt the one that was typed', () => {
  const form = make('Sale');
  form.BDList = [row(118.35)];
  form.totals.showSaved(118.35);
  expect([form.VVDTO.TDTO.Amount, form.VVDTO.BMDTO.Round]).toEqual([118.35, 0]);

  const receipt = make('Receipt');
  receipt.VVDTO.TDTO.Amount = 500;
  receipt.totals.BillingSummary();
  expect(receipt.VVDTO.TDTO.Amount).toBe(500);
});

test.each([
  [true, 1180],
  [false, 1000],
])('a telephone bill has a tax to claim only where taxes are in use: %s', (Tax1AmountVisible, amount) => {
  const form = make('GST Inward');
  Object.assign(form.VVDTO, { Tax1AmountVisible });
  form.BDList = [row(1000, { Tax1Rate: 9, Tax2Rate: 9, IGSTRate: 18 })];
  form.totals.CalculateAllValuesForGSTVoucher(form.BDList[0]);
  expect(form.VVDTO.TDTO.Amount).toBe(amount);
});
