import { expect, test } from 'vitest';
import { allScreens, secrets, startIntruder } from './intruder.ts';

const { clerk, learnedBy, role, state, store } = await startIntruder();

test('a clerk with every right learns and changes nothing of another location', async () => {
  store.put('Role', { ...role, Screens: allScreens });
  // A sales person would see but his own sales on the home page.
  store.put('User', { ...clerk, UserLocations: '1', IsSalesPerson: false });
  const before = state(2);
  expect(await learnedBy('clerk', [secrets.worth])).toEqual([]);
  expect(state(2)).toEqual(before);
});
