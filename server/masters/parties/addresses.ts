import type { Data } from '../../../src/app/kit/data.ts';

/** Where an account is reached when nobody says otherwise: its primary address stands first. */
export const mainAddress = (account: Data | undefined): Data => account?.Addresses?.[0] ?? {};

/** One of the addresses of an account, by its id; the main one unless it is known. What has no addresses may be one itself. */
export const addressOf = (owner: Data, id?: unknown): Data =>
  (owner.Addresses as Data[] | undefined)?.find((address) => address.AccountAddressID === id) ??
  owner.Addresses?.[0] ??
  owner;

/** "14 Salai Road" */
export const streetOf = ({ DoorNo, Street }: Data): string => [DoorNo, Street].filter(Boolean).join(' ');

/** What tells an address from others of the same account. Few people give each a name. */
export const nameOfAddress = (address: Data): string =>
  address.LocationName || addressLines(address).filter(Boolean).join(', ') || 'No name';

/** An address as it stands on paper. */
export const addressLines = (address: Data): string[] => {
  const { Address1, Address2, Address3, Address4, Area, City, PostalCode, State } = address;
  return [
    [streetOf(address), Address1, Address2, Address3, Address4, Area].filter(Boolean).join(', '),
    [City, PostalCode].filter(Boolean).join(' '),
    State,
  ];
};
