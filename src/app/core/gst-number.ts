import { stateCode, stateName } from './constants/states.ts';
import type { Data } from '../kit/data.ts';

const digits = '0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ';
const normal = /^\d{2}[A-Z]{5}\d{4}[A-Z][1-9A-Z][Z1-9A-J][0-9A-Z]$/;
/** Embassies and offices of the United Nations have numbers without a check digit. */
const diplomatic = /^\d{4}[A-Z]{3}\d{5}[UO]N[0-9A-Z]$/;
/** Islands and waters that belong to no state. */
const otherTerritory = '97';

/** A GST number as it is stored and compared. */
export const cleanGstNumber = (typed: unknown): string =>
  String(typed ?? '')
    .trim()
    .toUpperCase();

/** The digit with which a GST number has to end, from the 14 before it. */
function checkDigit(number: string): string {
  const sum = [...number.slice(0, 14)].reduce((total, digit, index) => {
    const product = digits.indexOf(digit) * (1 + (index % 2));
    return total + Math.floor(product / 36) + (product % 36);
  }, 0);
  return digits[(36 - (sum % 36)) % 36];
}

/**
 * What is wrong with a GST number; "" when nothing is, or when there is none. `state` is that of its address. `own` is the
 * number of the business itself, which nobody else can have.
 */
export function gstNumberProblem(typed: unknown, { state, own }: { state?: unknown; own?: unknown } = {}): string {
  const number = cleanGstNumber(typed);
  if (!number) return '';
  if (number.length !== 15) return `A GST number has 15 characters, this one ${number.length}.`;
  const isDiplomatic = diplomatic.test(number);
  if (!isDiplomatic && !normal.test(number)) return 'This is not how a GST number is made up.';
  if (!isDiplomatic && number[14] !== checkDigit(number))
    return 'The last character does not fit the others. Was it mistyped?';
  const [code, home] = [number.slice(0, 2), stateCode(state)];
  const name = code === otherTerritory ? 'other territory' : stateName(code);
  if (!name) return `The number begins with ${code}, which is no state.`;
  if (home && code !== home) return `The number is of ${name}, the address in ${stateName(home)}.`;
  if (number === cleanGstNumber(own)) return 'This is the GST number of your own business.';
  return '';
}

/** Whether GST returns take an HSN code. */
export const isHsnCode = (code: string): boolean => /^\d{4,8}$/.test(code);

/** The HSN code under which a row is told. Its product may have got a better one after it was sold. */
export const hsnCodeOf = (row: Data, product: Data | undefined): string =>
  String(isHsnCode(row.HSNCode) ? row.HSNCode : product?.HSNCode || row.HSNCode || '');
