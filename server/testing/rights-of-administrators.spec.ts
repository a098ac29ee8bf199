import { expect, test } from 'vitest';
import { secrets, startIntruder } from './intruder.ts';

const { learnedBy, state } = await startIntruder();

// Otherwise all tests of what others learn would hold because they ask for nothing.
test('an administrator learns and changes all of that', async () => {
  const before = new Set(state().map((row) => JSON.stringify(row)));
  const told = String(await learnedBy('administrator'));
  for (const secret of Object.values(secrets)) expect(told).toContain(String(secret));
  expect(state().filter((row) => !before.has(JSON.stringify(row))).length).toBeGreaterThan(15);
});
