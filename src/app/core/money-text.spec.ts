import { moneyText } from './money-text.ts';

it.each([
  ['₹1,00,303.50', { CurrencySymbol: '₹' }],
  ['$100,303.50', { CurrencySymbol: '$', ShowAmountInMillions: true, DecimalPlaces: 2 }],
  ['¥1,00,304', { CurrencySymbol: '¥', DecimalPlaces: 0 }],
  [
    '100.303,50\u00a0€',
    {
      CurrencySymbol: '€',
      DecimalSymbol: ',',
      ShowAmountInMillions: true,
      SpaceInBetween: true,
      SymbolSuffixToAmount: true,
    },
  ],
  ['1,00,303.500', { DecimalPlaces: 3 }],
])('an amount is written as its currency is: %s', (text, currency) => {
  expect(moneyText(currency, 100_303.5)).toBe(text);
});
