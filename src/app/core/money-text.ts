import { type Data, isOn } from '../kit/data.ts';

/** Lakhs and crores, or thousands and millions: where the digits of an amount are parted, and by what. */
const formats = new Map<string, Intl.NumberFormat>();

function formatOf(language: string, places: number): Intl.NumberFormat {
  const name = `${language} ${places}`;
  const format =
    formats.get(name) ??
    new Intl.NumberFormat(language, { minimumFractionDigits: places, maximumFractionDigits: places });
  formats.set(name, format);
  return format;
}

/** To how many places amounts of a currency are written; two, unless its record says otherwise. */
export const placesOf = ({ DecimalPlaces }: Data = {}): number =>
  DecimalPlaces === undefined || DecimalPlaces === null || DecimalPlaces === ''
    ? 2
    : Math.min(4, Math.max(0, Math.round(Number(DecimalPlaces)) || 0));

/**
 * The figures of an amount as its currency is written: 1,00,303.50, 100,303.50 where the currency counts in millions,
 * 100.303,50 where its decimal symbol is a comma, and 100,304 where it has no places.
 */
export function figuresIn(currency: Data = {}, amount: unknown, places = placesOf(currency)): string {
  const text = formatOf(isOn(currency.ShowAmountInMillions) ? 'en-US' : 'en-IN', places);
  const typed = String(currency.DecimalSymbol ?? '').trim();
  const symbol = typed.length === 1 ? typed : '.';
  return text
    .formatToParts(Number(amount) || 0)
    .map(({ type, value }) => {
      if (type === 'decimal') return symbol;
      return type === 'group' && symbol === ',' ? '.' : value;
    })
    .join('');
}

/** An amount with the symbol of its currency, before or after it: "$ 1,200.50", "1.200,50 €". */
export function moneyText(currency: Data = {}, amount: unknown): string {
  const figures = figuresIn(currency, amount);
  const symbol = String(currency.CurrencySymbol ?? '').trim();
  if (!symbol) return figures;
  const parts = isOn(currency.SymbolSuffixToAmount) ? [figures, symbol] : [symbol, figures];
  return parts.join(isOn(currency.SpaceInBetween) ? '\u00a0' : '');
}
