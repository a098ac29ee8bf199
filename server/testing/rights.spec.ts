import { expect, test } from 'vitest';
import { allScreens, at, startIntruder } from './intruder.ts';

const { call, clerk, learnedBy, role, sessions, state, store } = await startIntruder();

test.each([
  ['somebody without a session', 'nobody', {}, []],
  ['a customer', 'customer', {}, []],
  ['a clerk without rights', 'clerk', {}, []],
])('%s learns and changes nothing', async (_, who, user, Screens) => {
  store.put('Role', { ...role, Screens });
  store.put('User', { ...clerk, ...user });
  const before = state();
  expect(await learnedBy(who)).toEqual([]);
  expect(state()).toEqual(before);
});

test('who keeps sales persons cannot remove an administrator', async () => {
  store.put('Role', { ...role, Screens: allScreens });
  store.put('User', clerk);
  const { UserID, UserName } = store.find('User', 'Meenakshi')!;
  const refused = 'Only an administrator can change an administrator.';
  const UserDTO = { UserID, UserName, IsInactive: true };
  const asked = { ...sessions.clerk, Company: at(1) };
  expect(await call('SaveUserMaster', { ...asked, UserDTO, IsFromSalesperson: true })).toBe(refused);
  expect(await call('DeleteUserMaster', { ...asked, IDFieldValue: UserID })).toBe(refused);
  const merge = { MergeFromID: UserID, MergeToID: clerk.UserID, ComboType: 'SalesPerson' };
  expect(await call('MergeEntries', { ...asked, ...merge })).toMatchObject({ Message: refused });
});

test('a new password ends the sessions of a customer', async () => {
  const [{ AccountID }] = store.accountsNamed('kanchana');
  const person = () => call('GetUserVariable', sessions.customer!);
  const type = async (AccountPassword: string) => {
    const { AMTable: AMDTO, DetailsDTO } = await call('FillAccountDetails', { ...sessions.administrator, AccountID });
    const ADDTO = { ...DetailsDTO, AccountPassword };
    const saved = await call('SaveAccountMaster', { ...sessions.administrator, AMDTO, ADDTO, SaveAll: true });
    expect(saved.Message).toBe('');
  };
  await type('');
  expect(await person()).toMatchObject({ AccountID });
  await type('something new');
  expect(await person()).toMatchObject({ Message: 'Invalid user session. Please sign in again.' });
});
