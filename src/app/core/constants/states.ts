/** The states and union territories of India with the codes that GST gives them. */
export const states: Record<string, string> = {
  'Jammu and Kashmir': '01',
  'Himachal Pradesh': '02',
  Punjab: '03',
  Chandigarh: '04',
  Uttarakhand: '05',
  Haryana: '06',
  Delhi: '07',
  Rajasthan: '08',
  'Uttar Pradesh': '09',
  Bihar: '10',
  Sikkim: '11',
  'Arunachal Pradesh': '12',
  Nagaland: '13',
  Manipur: '14',
  Mizoram: '15',
  Tripura: '16',
  Meghalaya: '17',
  Assam: '18',
  'West Bengal': '19',
  Jharkhand: '20',
  Odisha: '21',
  Chhattisgarh: '22',
  'Madhya Pradesh': '23',
  Gujarat: '24',
  'Dadra and Nagar Haveli and Daman and Diu': '26',
  Maharashtra: '27',
  Karnataka: '29',
  Goa: '30',
  Lakshadweep: '31',
  Kerala: '32',
  'Tamil Nadu': '33',
  Puducherry: '34',
  'Andaman and Nicobar Islands': '35',
  Telangana: '36',
  'Andhra Pradesh': '37',
  Ladakh: '38',
};

/** Names that a state had before, or that people write for it. */
const otherNames: Record<string, string> = {
  andamanandnicobar: '35',
  dadraandnagarhaveli: '26',
  damananddiu: '26',
  newdelhi: '07',
  orissa: '21',
  pondicherry: '34',
  uttaranchal: '05',
};

/** A name without what people write differently: capitals, spaces, dots, "&" for "and". */
const plain = (name: unknown): string =>
  String(name ?? '')
    .replaceAll('&', 'and')
    .toLowerCase()
    .replace(/[^a-z]/g, '');

const codes = new Map([
  ...Object.entries(otherNames),
  ...Object.entries(states).map(([name, code]): [string, string] => [plain(name), code]),
]);
const names = new Map(Object.entries(states).map(([name, code]) => [code, name]));

/** The code of a state, however its name is written; "" for none. Its beginning is enough where no other has the same. */
export function stateCode(name: unknown): string {
  const typed = plain(name);
  const whole = codes.get(typed);
  if (whole || typed.length < 3) return whole ?? '';
  const begun = new Set([...codes].filter(([known]) => known.startsWith(typed)).map(([, code]) => code));
  return begun.size === 1 ? [...begun][0] : '';
}

/** The name that belongs to a code, as the list above writes it. */
export const stateName = (code: string): string => names.get(code) ?? '';

/** Whether an address lies in India. Without a country it does. */
export const isIndia = (country: unknown): boolean => ['', 'india', 'bharat'].includes(plain(country));

/** What is wrong with the state of an address: in India it is one of the list, however it is written. "" for nothing. */
export const stateProblem = ({ State, Country }: { State?: unknown; Country?: unknown }): string =>
  !isIndia(Country) || !plain(State) || stateCode(State) ? '' : `"${String(State)}" is no state of India.`;
