/** Dice that fall the same way each time for the same number, so that a course that went wrong can be looked at again. */
export function startDice(number: number): (sides: number) => number {
  let state = number;
  return (sides) => (state = (state * 48271) % 2147483647) % sides;
}

const { CHANCE, NUMBER } = process.env;

/**
 * Numbers that nobody has chosen, for random tests to try beside those that they always do. Usually there are none:
 * CHANCE=500 brings so many, others each time, and NUMBER=81723 brings back the one that a failed test has named.
 */
export const freshNumbers: number[] = NUMBER
  ? [Number(NUMBER)]
  : Array.from({ length: Number(CHANCE ?? 0) }, () => 1 + Math.floor(Math.random() * 1_000_000));
