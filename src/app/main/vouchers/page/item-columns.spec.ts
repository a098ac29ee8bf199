import { TestBed } from '@angular/core/testing';
import { type KindName, voucherKinds } from '../../../core/constants/voucher-kinds.ts';
import type { BDDTO } from '../../../core/records/voucher.ts';
import { AppService } from '../../../core/session/app-service.ts';
import { Device } from '../../../core/session/device.ts';
import type { Data } from '../../../kit/data.ts';
import type { Questions } from '../engine/questions.ts';
import { VoucherFormEngine } from '../engine/voucher-form-engine.ts';
import { itemColumns } from './item-columns.ts';

/** Whether somebody can type into a column of a row. */
function isTyped(kind: KindName, column: string, row: BDDTO = {}, company: Data = {}): boolean {
  TestBed.configureTestingModule({ providers: [{ provide: Device, useValue: { isDesktop: () => true } }] });
  TestBed.inject(AppService).Company = company;
  const form = TestBed.runInInjectionContext(() => new VoucherFormEngine(voucherKinds[kind], {} as Questions));
  const { editable } = itemColumns(form).find(({ field }) => field === column)!;
  return (editable as (row: BDDTO) => boolean)(row);
}

test.each<[KindName, boolean]>([
  ['Purchase', true],
  ['Purchase Order', true],
  ['Sale', false],
  ['Sale Return', false],
])('who may not change the rates of the business types them into a %s: %s', (kind, expected) => {
  expect(isTyped(kind, 'Rate')).toBe(expected);
});

test.each<[goods: string, row: BDDTO, company: Data, isTyped: boolean]>([
  ['in batches, at a jeweller', { EnableBatchPopup: true }, { IsJewel: true }, false],
  ['in batches, elsewhere', { EnableBatchPopup: true }, {}, true],
  ['without batches, at a jeweller', {}, { IsJewel: true }, true],
])('the weight of a row is typed unless its batches say it: %s', (_, row, company, expected) => {
  expect(isTyped('Purchase', 'GrossWeight', row, company)).toBe(expected);
});

const DeliveryDateTime = '2026-12-30T10:00:00';

test.each<[what: string, row: BDDTO, isTyped: boolean]>([
  ['an hour that is booked now', { DeliveryDateTime }, false],
  ['the bill for an hour that was booked', { DeliveryDateTime, RefBillingID: 7 }, true],
  ['what comes back from a bill', { IsReturn: true, RefBillingID: 7 }, false],
])('the row says who sells it, and another name is typed there: %s', (_, row, expected) => {
  expect(isTyped('Counter Sale', 'SalesPersonUserID', row)).toBe(expected);
});
