import { TestBed } from '@angular/core/testing';
import { type KindName, voucherKinds } from '../../../core/constants/voucher-kinds.ts';
import { Device } from '../../../core/session/device.ts';
import type { Questions } from './questions.ts';
import { joinRow } from './row-kind.ts';
import { VoucherFormEngine } from './voucher-form-engine.ts';

const rowsOf = (kind: KindName) => {
  TestBed.configureTestingModule({ providers: [{ provide: Device, useValue: {} }] });
  return TestBed.runInInjectionContext(() => new VoucherFormEngine(voucherKinds[kind], {} as Questions)).rowKind;
};

test('a journal offers the side that is short, and one blank entry at a time', () => {
  const rows = rowsOf('Journal');
  rows.more();
  rows.more();
  Object.assign(rows.list()[0], { AccountID: 1, Debit: 100 });
  rows.more();
  Object.assign(rows.list()[1], { AccountID: 2, Credit: 40 });
  rows.more();
  expect(rows.list().map(({ SNo, DrCr }) => `${SNo} ${DrCr}`)).toEqual(['1 Dr', '2 Cr', '3 Cr']);

  rows.remove(rows.list()[0]);
  expect(rows.list().map(({ SNo, AccountID }) => [SNo, AccountID])).toEqual([
    [1, 2],
    [2, undefined],
  ]);
});

test('each list of a production has its blank row, and new rows stand behind those of their list', () => {
  const rows = rowsOf('Production');
  const [made, used, left] = rows.parts!;
  rows.more();
  for (const [part, ProductID] of [
    [made, 1],
    [left, 2],
    [used, 3],
    [made, 4],
  ] as const)
    joinRow(rows, { ...rows.make(part), ProductID });
  rows.more();
  expect(rows.list().map(({ SNo, ListName, ProductID = 0 }) => [SNo, ListName, ProductID])).toEqual([
    [1, made, 1],
    [2, made, 4],
    [3, made, 0],
    [4, used, 3],
    [5, used, 0],
    [6, left, 2],
    [7, left, 0],
  ]);
});
