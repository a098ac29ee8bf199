import type { Data } from '../../src/app/kit/data.ts';
import type { Records } from './records.ts';

const place =
  `DoorNo Street StreetID Address1 Address2 Address3 Address4 Area AreaID City CityID PostalCode PostalCodeID
  Country CountryID State StateID`.split(/\s+/);

/**
 * Contracts had a copy of their customer's address, and of his tax numbers. It stayed when he moved. They keep only what they say
 * otherwise than his own record, and a place of their own whole: its street means nothing in another town.
 */
export function contractAddresses(records: Records): void {
  const customers = new Map(records.list('Account').map((account) => [account.AccountID, account]));
  records.change('Contract', (contract) => {
    const { Addresses, Detail } = customers.get(contract.AccountID) ?? {};
    const { AddressDTO: told = {}, DetailDTO } = contract;
    const own = saidOtherwise(told, Addresses?.[0]);
    const isElsewhere = place.some((field) => field in own);
    const whole = isElsewhere && Object.fromEntries(place.map((field) => [field, told[field] ?? '']));
    contract.AddressDTO = { ...own, ...whole };
    contract.DetailDTO = saidOtherwise(DetailDTO, Detail);
  });
}

/** What a contract says and its customer does not. What is empty there is no answer: he may have an e-mail address by now. */
const saidOtherwise = (told: Data = {}, customer: Data = {}): Data =>
  Object.fromEntries(
    Object.entries(told).filter(([field, value]) => {
      const name = field.replace(/ID$/, '');
      return value && String(told[name] ?? '') !== String(customer[name] ?? '');
    }),
  );
