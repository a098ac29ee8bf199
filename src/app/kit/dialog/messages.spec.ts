import { TestBed } from '@angular/core/testing';
import { Keys } from '../keys.ts';
import { Messages } from './messages.ts';

test('good news pass by themselves, and what may be overlooked stays until the next command', async () => {
  vi.useFakeTimers();
  const [keys, messages] = [TestBed.inject(Keys), TestBed.inject(Messages)];
  const command = () => keys.perform(() => undefined);
  messages.remind('Still open: Hair Colour');
  messages.notice('Saved');
  expect(messages.noticed()).toEqual({ text: 'Saved · Still open: Hair Colour', isGood: true });
  vi.advanceTimersByTime(60_000);
  expect(messages.noticed()).toEqual({ text: 'Still open: Hair Colour', isGood: false });
  await command();
  expect(messages.noticed()).toBeUndefined();

  // Whoever goes on at once has not read it yet.
  messages.remind('Still open: Hair Colour');
  await command();
  messages.remind('500.00 stay on his account');
  expect(messages.noticed()?.text).toBe('Still open: Hair Colour · 500.00 stay on his account');
  vi.advanceTimersByTime(60_000);
  expect(messages.noticed()?.text).toBe('500.00 stay on his account');

  // What is told about the same later takes the place of the first.
  messages.remind('Open: Order 3. Choose the party again.', 'Open');
  await command();
  messages.remind('Open: Order 3', 'Open');
  expect(messages.noticed()?.text).toBe('Open: Order 3');
  vi.useRealTimers();
});
