import { roundAlike, roundTo } from '../kit/numbers.ts';

/** What a bill asks for: the nearest whole rupee, or the multiple of the `step` to which the business rounds. */
export function roundedTotal(total: number, step: number): number {
  if (!(step > 0)) return roundAlike(total, 0);
  const whole = roundTo(total, 0);
  return roundTo(whole + ((step - whole) % step), 0);
}
