import { TestBed } from '@angular/core/testing';
import { type KindName, voucherKinds } from '../../../core/constants/voucher-kinds.ts';
import { Device } from '../../../core/session/device.ts';
import type { Questions } from '../engine/questions.ts';
import { VoucherFormEngine } from '../engine/voucher-form-engine.ts';
import { itemColumns } from './item-columns.ts';

test.each<[KindName, boolean]>([
  ['Purchase', true],
  ['Purchase Order', true],
  ['Sale', false],
  ['Sale Return', false],
])('who may not change the rates of the business types them into a %s: %s', (kind, isTyped) => {
  TestBed.configureTestingModule({ providers: [{ provide: Device, useValue: { isDesktop: () => true } }] });
  const form = TestBed.runInInjectionContext(() => new VoucherFormEngine(voucherKinds[kind], {} as Questions));
  const { editable } = itemColumns(form).find(({ field }) => field === 'Rate')!;
  expect((editable as (row: object) => boolean)({})).toBe(isTyped);
});
