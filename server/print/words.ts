import { placesOf } from '../../src/app/core/money-text.ts';
import { type Data, isOn } from '../../src/app/kit/data.ts';

const ones = `Zero One Two Three Four Five Six Seven Eight Nine Ten Eleven Twelve Thirteen Fourteen Fifteen Sixteen
  Seventeen Eighteen Nineteen`.split(/\s+/);
const tens = '_ _ Twenty Thirty Forty Fifty Sixty Seventy Eighty Ninety'.split(' ');

type Units = readonly (readonly [size: number, name: string])[];
const small: Units = [
  [1000, 'Thousand'],
  [100, 'Hundred'],
];
const lakhs: Units = [[10_000_000, 'Crore'], [100_000, 'Lakh'], ...small];
const millions: Units = [[1_000_000_000, 'Billion'], [1_000_000, 'Million'], ...small];

function whole(value: number, units: Units): string {
  for (const [size, name] of units)
    if (value >= size) {
      const rest = value % size;
      return `${whole(Math.floor(value / size), units)} ${name}${rest ? ` ${whole(rest, units)}` : ''}`;
    }
  if (value < 20) return ones[value];
  return tens[Math.floor(value / 10)] + (value % 10 ? ` ${ones[value % 10]}` : '');
}

/**
 * An amount as it is written on a bill: "One Lakh Three Hundred Three Rupees And Fifty Paise Only". Of another currency
 * only the name is known: "US Dollar One Hundred Eighteen And 50/100 Only".
 */
export function inWords(amount: number, currency?: Data): string {
  const parts = 10 ** (currency ? placesOf(currency) : 2);
  const smallest = Math.round(Math.abs(amount) * parts);
  const [all, rest] = [Math.floor(smallest / parts), smallest % parts];
  if (!currency) return `${whole(all, lakhs)} Rupees${rest ? ` And ${whole(rest, lakhs)} Paise` : ''} Only`;
  const fraction = rest ? ` And ${String(rest).padStart(String(parts).length - 1, '0')}/${parts}` : '';
  const units = isOn(currency.ShowAmountInMillions) ? millions : lakhs;
  return `${currency.CurrencyName} ${whole(all, units)}${fraction} Only`;
}
