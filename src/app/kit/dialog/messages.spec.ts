import { TestBed } from '@angular/core/testing';
import { Messages } from './messages.ts';

test('a reminder stands beside what is told before it and after it, until it can be read', () => {
  vi.useFakeTimers();
  const messages = TestBed.inject(Messages);
  messages.notice('Saved: 1');
  messages.remind('Two boxes are still open');
  expect(messages.noticed()).toBe('Saved: 1 · Two boxes are still open');
  vi.advanceTimersByTime(1000);
  messages.notice('Saved: 2');
  expect(messages.noticed()).toBe('Saved: 2 · Two boxes are still open');
  vi.advanceTimersByTime(6000);
  expect(messages.noticed()).toBeUndefined();
  vi.useRealTimers();
});
