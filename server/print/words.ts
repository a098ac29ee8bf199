const ones = `Zero One Two Three Four Five Six Seven Eight Nine Ten Eleven Twelve Thirteen Fourteen Fifteen Sixteen
  Seventeen Eighteen Nineteen`.split(/\s+/);
const tens = '_ _ Twenty Thirty Forty Fifty Sixty Seventy Eighty Ninety'.split(' ');
const units: [size: number, name: string][] = [
  [10_000_000, 'Crore'],
  [100_000, 'Lakh'],
  [1000, 'Thousand'],
  [100, 'Hundred'],
];

function whole(value: number): string {
  for (const [size, name] of units)
    if (value >= size) {
      const rest = value % size;
      return `${whole(Math.floor(value / size))} ${name}${rest ? ` ${whole(rest)}` : ''}`;
    }
  if (value < 20) return ones[value];
  return tens[Math.floor(value / 10)] + (value % 10 ? ` ${ones[value % 10]}` : '');
}

/**
 * An amount as it is written on a bill: "One Lakh Three Hundred Three Rupees And Fifty Paise Only". Of another `currency`
 * only the name is known: "US Dollar One Hundred Eighteen And 50/100 Only".
 */
export function inWords(amount: number, currency?: string): string {
  const hundredths = Math.round(Math.abs(amount) * 100);
  const [all, rest] = [Math.floor(hundredths / 100), hundredths % 100];
  if (currency) return `${currency} ${whole(all)}${rest ? ` And ${String(rest).padStart(2, '0')}/100` : ''} Only`;
  return `${whole(all)} Rupees${rest ? ` And ${whole(rest)} Paise` : ''} Only`;
}
