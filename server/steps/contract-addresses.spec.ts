/*
 * Gives a new book one customer and one contract for each case, runs the step and checks what is
 * left of the contract's own address.
 */
import { expect, test } from 'vitest';
import { contractAddresses } from './contract-addresses.ts';
import { openDatabase } from './open-database.ts';
import { Records } from './records.ts';

const main = { Street: 'Salai Road', City: 'Madurai', EMail: 'shop@example.com' };

// An empty e-mail address counts as nothing said. Another street brings the whole place along,
// with '' for fields such as Area that the contract lacked.
test.each([
  ['a copy', main, {}],
  ['a copy from before he had an e-mail address', { ...main, EMail: '' }, {}],
  ['somebody to ask for', { ...main, ContactPerson: 'Mani' }, { ContactPerson: 'Mani' }],
  ['another street in his town', { ...main, Street: 'Lake Road' }, { Street: 'Lake Road', City: 'Madurai', Area: '' }],
])('of the address in a contract stays what somebody typed: %s', (_, AddressDTO, left) => {
  const database = openDatabase(':memory:');
  const records = new Records(database);
  const { AccountID } = records.add('Account', { AccountName: 'Customer', Addresses: [main] });
  records.add('Contract', { AccountName: 'Customer', AccountID, AddressDTO, DetailDTO: { GSTNo: '' } });
  contractAddresses(records);
  const [contract] = records.list('Contract');
  expect(contract.DetailDTO).toEqual({});
  expect(contract.AddressDTO).toMatchObject(left);
  // An empty object matches anything in toMatchObject, so cases without a street are compared
  // exactly.
  if (!('Street' in left)) expect(contract.AddressDTO).toEqual(left);
  database.close();
});
