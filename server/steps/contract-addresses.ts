import type { Data } from '../../src/app/kit/data.ts';
import type { Records } from './records.ts';

/**
 * Contracts had a copy of their customer's address, and of his tax numbers. It stayed when he moved. They keep only what they say
 * otherwise than his own record.
 */
export function contractAddresses(records: Records): void {
  const customers = new Map(records.list('Account').map((account) => [account.AccountID, account]));
  records.change('Contract', (contract) => {
    const { Addresses, Detail } = customers.get(contract.AccountID) ?? {};
    contract.AddressDTO = withoutSame(contract.AddressDTO, Addresses?.[0]);
    contract.DetailDTO = withoutSame(contract.DetailDTO, Detail);
  });
}

const withoutSame = (own: Data = {}, customer: Data = {}): Data =>
  Object.fromEntries(
    Object.entries(own).filter(([field]) => {
      const name = field.replace(/ID$/, '');
      return String(own[name] ?? '') !== String(customer[name] ?? '');
    }),
  );
