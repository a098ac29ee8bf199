import type { Call } from '../../../core/calls/call.ts';
import { AADTO, ABDTO, ACDTO, ADDTO, AMDTO } from '../../../core/records/masters.ts';
import type { Data } from '../../../kit/data.ts';
import type { RecordScreen } from '../../../shared/record-screen/record-screen.ts';

/** An account with its details, and one each of its addresses, contacts and bank accounts. */
export interface AccountMasterData extends Data {
  AccountDTO: AMDTO;
  DetailDTO: ADDTO;
  AddressDTO: AADTO;
  ContactDTO: ACDTO;
  BankDTO: ABDTO;
  /** Which of the stored entries is shown; 0 for a new one. */
  SelectedAccountAddressID: number;
  SelectedAccountContactID: number;
  SelectedAccountBankID: number;
  /** The entries that are stored. */
  ExistingAddresses: AADTO[];
  ExistingContacts: ACDTO[];
  ExistingBanks: ABDTO[];
  SelectedSubGroups: number[];
  SelectedLocationCompanies: number[];
}

export const AccountMasterData = (): AccountMasterData => ({
  AccountDTO: AMDTO(),
  DetailDTO: ADDTO(),
  AddressDTO: newAddress(),
  ContactDTO: ACDTO(),
  BankDTO: ABDTO(),
  SelectedAccountAddressID: 0,
  SelectedAccountContactID: 0,
  SelectedAccountBankID: 0,
  ExistingAddresses: [],
  ExistingContacts: [],
  ExistingBanks: [],
  SelectedSubGroups: [],
  SelectedLocationCompanies: [],
});

export const newAddress = (): AADTO => ({ ...AADTO(), AddressType: 'Billing' });

/** Saves the whole account with the entries on the screen, or one of these entries alone. */
export function saveAccount(screen: RecordScreen<AccountMasterData>, only?: 'Address' | 'Contact' | 'Bank'): Call {
  const { AccountDTO, DetailDTO, AddressDTO, ContactDTO, BankDTO, ...chosen } = screen.DTO;
  return screen.masters.SaveAccount(
    screen.ScreenID,
    AccountDTO,
    DetailDTO,
    AddressDTO,
    ContactDTO,
    BankDTO,
    only ? '' : chosen.SelectedSubGroups.join(),
    only ? '' : chosen.SelectedLocationCompanies.join(),
    !only,
    only === 'Address',
    only === 'Contact',
    only === 'Bank',
  );
}
