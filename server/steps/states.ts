/** The codes that GST gives the states of India, before their names as people write them, without signs and spaces. */
const table = `
  01jammuandkashmir 02himachalpradesh 03punjab 04chandigarh 05uttarakhand 05uttaranchal 06haryana 07delhi 07newdelhi
  08rajasthan 09uttarpradesh 10bihar 11sikkim 12arunachalpradesh 13nagaland 14manipur 15mizoram 16tripura 17meghalaya
  18assam 19westbengal 20jharkhand 21odisha 21orissa 22chhattisgarh 23madhyapradesh 24gujarat
  26dadraandnagarhavelianddamananddiu 26dadraandnagarhaveli 26damananddiu 27maharashtra 29karnataka 30goa
  31lakshadweep 32kerala 33tamilnadu 34puducherry 34pondicherry 35andamanandnicobarislands 35andamanandnicobar
  36telangana 37andhrapradesh 38ladakh
`;

const plain = (name: unknown): string =>
  String(name ?? '')
    .replaceAll('&', 'and')
    .toLowerCase()
    .replace(/[^a-z]/g, '');

const codes = new Map([...table.matchAll(/(\d\d)([a-z]+)/g)].map(([, code, name]) => [name, code]));

/** The code of a state; "" for none. */
export const stateCode = (name: unknown): string => codes.get(plain(name)) ?? '';

/** Whether an address lies in India. Without a country it does. */
export const isIndia = (country: unknown): boolean => ['', 'india', 'bharat'].includes(plain(country));
