const indian = new Intl.NumberFormat('en-IN', { minimumFractionDigits: 2, maximumFractionDigits: 2 });

/** An amount for people: 1,00,303.00. */
export const amountText = (value: unknown): string => indian.format(Number(value) || 0);

/** An amount for people with the places of its currency, such as 1,00,303 yen; "" for a missing value. */
export function groupedText(value: unknown, decimals: number): string {
  const [whole = '', ...places] = fixedText(value, decimals).split('.');
  // A comma stands before the last three figures, and before each two in front of them.
  return [whole.replace(/\d(?=(\d\d)+\d$)/g, '$&,'), ...places].join('.');
}

/** An amount without its sign and the side on which it stands: "1234.50 Cr". The first side is the one above zero. */
export function sidedText(value: number, [above, below]: readonly [string, string]): string {
  const text = Math.abs(value).toFixed(2);
  // Sums of many amounts may miss 0 by a hair.
  return `${text} ${value < 0 && Number(text) ? below : above}`;
}

/** A number with fixed places and no separators; "" for a missing value. */
export function fixedText(value: unknown, decimals: number): string {
  if (value === null || value === undefined || value === '') return '';
  const number = Number(value);
  return isNaN(number) ? String(value) : roundTo(number, decimals).toFixed(decimals);
}

/**
 * Rounds on the decimal text, so that 1.005 gives 1.01; a half goes up, towards positive infinity. What was reckoned may miss a half by
 * a hair, such as 1312.1249999999998 for 1312.125: fourteen digits leave that out.
 */
export function roundTo(value: number, decimals: number): number {
  const scale = 10 ** decimals;
  const scaled = value * scale;
  // Only near a half does the text decide; elsewhere plain arithmetic gives the same, many times faster.
  const isShort = Math.abs(scaled) < 1e12;
  if (isShort && Math.abs(Math.abs(scaled % 1) - 0.5) > 1e-3) return Math.round(scaled) / scale + 0;
  const shift = (number: number, places: number) => {
    const [digits, exponent = '0'] = String(number).split('e');
    return Number(`${digits}e${Number(exponent) + places}`);
  };
  return shift(Math.round(shift(isShort ? Number(value.toPrecision(14)) : value, decimals)), -decimals) + 0;
}

/** Rounds what goes back as it was rounded when it came: a half of either goes away from zero. */
export const roundAlike = (value: number, decimals: number): number =>
  Math.sign(value) * roundTo(Math.abs(value), decimals) + 0;

/** The number that somebody typed, separators allowed; undefined when the text is no number. */
export function readNumber(text: string): number | undefined {
  const typed = text.replace(/[,\s]/g, '');
  if (typed === '') return 0;
  return /^[+-]?(\d+\.?\d*|\.\d+)$/.test(typed) ? Number(typed) : undefined;
}

/** Divides an amount of money by weights, to the paisa: the last part that weighs anything takes what rounding leaves. */
export function divide(amount: number, weights: readonly number[]): number[] {
  const whole = weights.reduce((total, weight) => total + weight, 0);
  const last = whole ? weights.findLastIndex((weight) => weight) : weights.length - 1;
  let left = amount;
  const parts = weights.map((weight) => {
    const part = roundTo(whole ? (amount * weight) / whole : 0, 2);
    left = roundTo(left - part, 2);
    return part;
  });
  if (left) parts[last] = roundTo(parts[last] + left, 2);
  return parts;
}
