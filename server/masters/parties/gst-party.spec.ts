import { expect, test } from 'vitest';
import { voucherKinds } from '../../../src/app/core/constants/voucher-kinds.ts';
import { gstNumberProblem } from '../../../src/app/core/gst-number.ts';
import { taxesOf, underLut } from '../../../src/app/core/gst-taxes.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { Books } from '../../books.ts';
import { partyOf } from './gst-party.ts';

const { store } = new Books().open('Marudham Traders')!;

/** Taxed or not, and across a border or not. */
type Taxes = [taxed: boolean, interstate: boolean];
const [no, own, other]: Taxes[] = [
  [false, false],
  [true, false],
  [true, true],
];

test.each<[what: string, address: Data, detail: Data, kind: string, code: string, sold: Taxes, bought: Taxes]>([
  ['a registered neighbour', {}, { GSTNo: '33AABFS4821K1ZA' }, 'Regular', '33', own, own],
  [
    'his number, wherever his letters go',
    { State: 'Kerala' },
    { GSTNo: '29AABCR1718E1ZL' },
    'Regular',
    '29',
    other,
    other,
  ],
  ['a state in small letters', { State: 'tamil nadu' }, {}, 'Unregistered', '33', own, no],
  ['a state by its former name', { State: 'Pondicherry' }, {}, 'Unregistered', '34', other, [false, true]],
  ['nobody knows where', {}, { RegistrationType: 'Consumer' }, 'Unregistered', '33', own, no],
  ['a small trader', { State: 'Tamil Nadu' }, { RegistrationType: 'Composition' }, 'Composition', '33', own, no],
  ['an SEZ next door', { State: 'Tamil Nadu' }, { RegistrationType: 'SEZ' }, 'SEZ', '33', other, no],
  ['a customer abroad', { State: 'Dubai', Country: 'UAE' }, {}, 'Overseas', '96', other, [false, true]],
])('%s', (_, address, Detail, kind, code, sold, bought) => {
  const { AccountID } = store.put('Account', { AccountName: 'Somebody', Detail, Addresses: [address] });
  const party = partyOf(store, AccountID, '33');
  expect([party.PartyKind, party.StateCode]).toEqual([kind, code]);
  const taxes = (name: 'Sale' | 'Purchase', taxation = 0) => {
    const { taxed, interstate } = taxesOf(party, '33', voucherKinds[name], taxation);
    return [taxed, interstate];
  };
  expect([taxes('Sale'), taxes('Purchase')]).toEqual([sold, bought]);
  // Only what leaves the country, as the law sees it, may go untaxed.
  expect(taxes('Sale', underLut)[0]).toBe(!(kind === 'SEZ' || kind === 'Overseas'));
});

test.each([
  ['33AABFS4821K1ZA', 'Tamil Nadu', ''],
  [' 24aaqca8719h1zc ', 'Gujarat', ''],
  ['20ALYPD6528PQC5', '', ''],
  ['33AABFS4821K1Z5', 'Tamil Nadu', 'last character'],
  ['33AABFS4821K1Z', 'Tamil Nadu', '15 characters, this one 14'],
  ['33AABFS4821K1ZA', 'kerala', 'of Tamil Nadu, the address in Kerala'],
  ['331234567890123', '', 'made up'],
  ['0717USA00029UNB', 'Delhi', ''],
  ['47AABFS4821K1Z1', '', 'no state'],
  ['33AAKFM4821P1ZX', 'Tamil Nadu', 'your own business'],
])('the GST number %s in %s', (number, state, problem) => {
  expect(gstNumberProblem(number, { state, own: '33AAKFM4821P1ZX' })).toContain(problem);
  if (!problem) expect(gstNumberProblem(number, { state, own: '33AAKFM4821P1ZX' })).toBe('');
});
