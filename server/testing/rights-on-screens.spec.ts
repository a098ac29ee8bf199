import { expect, test } from 'vitest';
import { idOf } from '../../src/app/core/constants/screens.ts';
import { everything, startIntruder } from './intruder.ts';

const { clerk, learnedOn, role, store } = await startIntruder();

test.each([
  ['clerk', 'PendingKOTs'],
  ['clerk', 'SalesOrderRegister'],
  ['clerk', 'POS'],
  ['clerk', 'Ledger'],
  ['clerk', 'SalesOrder'],
  ['customer', 'SalesOrder'],
] as const)('a %s who has the screen %s learns nothing of sales and purchases by naming them', async (who, screen) => {
  store.put('Role', { ...role, Screens: [{ ScreenID: idOf(screen), ...everything }] });
  store.put('User', clerk);
  expect(await learnedOn(screen, who)).toEqual([]);
});

test('whoever has the register of purchases learns of purchases alone', async () => {
  store.put('Role', { ...role, Screens: [{ ScreenID: idOf('PurchaseRegister'), ...everything }] });
  expect(new Set((await learnedOn('PurchaseRegister', 'clerk')).map((told) => told.split(' ')[0]))).toEqual(
    new Set(['Purchase']),
  );
});
