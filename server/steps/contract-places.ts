import type { Data } from '../../src/app/kit/data.ts';
import type { Records } from './records.ts';

const place =
  `DoorNo Street StreetID Address1 Address2 Address3 Address4 Area AreaID City CityID PostalCode PostalCodeID
  Country CountryID State StateID`.split(/\s+/);

/**
 * Contracts that stand at another place than their customer had kept only what differs: when he moved, their street stood in his new
 * town. They keep the whole place. What was empty in them is no answer: he may have an e-mail address by now.
 */
export function contractPlaces(records: Records): void {
  const customers = new Map(records.list('Account').map((account) => [account.AccountID, account]));
  records.change('Contract', (contract) => {
    const own = filled(contract.AddressDTO);
    const customer: Data = customers.get(contract.AccountID)?.Addresses?.[0] ?? {};
    const whole = { ...customer, ...contract.AddressDTO };
    const isElsewhere = place.some((field) => field in own);
    contract.AddressDTO = {
      ...own,
      ...(isElsewhere && Object.fromEntries(place.map((field) => [field, whole[field] ?? '']))),
    };
    contract.DetailDTO = filled(contract.DetailDTO);
  });
}

const filled = (record: Data = {}): Data => Object.fromEntries(Object.entries(record).filter(([, value]) => value));
