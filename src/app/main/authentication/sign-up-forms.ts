import { businessDomains, contractVerticals, solutionTypes } from '../../core/constants/contracts.ts';
import type { ContractDTO } from '../../core/records/organisation.ts';
import { isEmailAddress, isPhoneNumber } from '../../core/receivers.ts';
import { read } from '../../kit/data.ts';
import type { Field, Group } from '../../kit/form/field.ts';
import { countries } from './countries.ts';

/** What the forms edit. The repeated password is checked here and never sent. */
export interface SignUpRecord {
  DTO: ContractDTO;
  ConfirmPassword: string;
}

const required = (path: string, name: string, more: Partial<Field<SignUpRecord>> = {}): Field<SignUpRecord> => ({
  path,
  ...more,
  problem: (record) => (String(read(record, path) ?? '').trim() ? more.problem?.(record) : `${name} is required`),
});

/** Only there an address has a state from the list, and a GST number. */
export const isInIndia = ({ DTO }: SignUpRecord) => DTO.AddressDTO.Country === 'India';

export const accountForm: Group<SignUpRecord>[] = [
  {
    columns: 2,
    fields: [
      required('DTO.AccountName', 'Company Name', { caption: 'Company Name', autocomplete: 'organization' }),
      required('DTO.AddressDTO.ContactPerson', 'Contact Person', { autocomplete: 'name' }),
      required('DTO.AddressDTO.EMail', 'Email', {
        caption: 'EMail (OTP)',
        editor: 'email',
        // The address is the name with which the customer signs in.
        autocomplete: 'username',
        problem: ({ DTO }) => (isEmailAddress(DTO.AddressDTO.EMail!.trim()) ? undefined : 'Email is invalid'),
      }),
      required('DTO.AddressDTO.MobileNo', 'Mobile No.', {
        caption: 'Mobile (OTP)',
        editor: 'phone',
        autocomplete: 'tel',
        problem: ({ DTO }) => (isPhoneNumber(DTO.AddressDTO.MobileNo!.trim()) ? undefined : 'Mobile No. is invalid'),
      }),
      required('DTO.DetailDTO.AccountPassword', 'Password', {
        caption: 'Password',
        editor: 'password',
        autocomplete: 'new-password',
      }),
      required('ConfirmPassword', 'Confirm Password', {
        editor: 'password',
        autocomplete: 'new-password',
        problem: ({ DTO, ConfirmPassword }) =>
          ConfirmPassword === DTO.DetailDTO.AccountPassword ? undefined : 'Password and Confirm Password do not match',
      }),
    ],
  },
];

export const codeForm: Group<SignUpRecord>[] = [
  {
    columns: 1,
    fields: [required('DTO.ParentContract', 'OTP', { caption: 'OTP', autocomplete: 'one-time-code' })],
  },
];

/** The two checks ask the server while the person types on. */
export const contractForm = (checkSubDomain: () => void, checkReferral: () => void): Group<SignUpRecord>[] => [
  {
    caption: 'Address Details',
    columns: 2,
    fields: [
      { path: 'DTO.AddressDTO.DoorNo', caption: 'Door#' },
      { path: 'DTO.AddressDTO.Street', autocomplete: 'address-line1', span: 2 },
      { path: 'DTO.AddressDTO.Address1', caption: 'Add#1' },
      { path: 'DTO.AddressDTO.Address2', caption: 'Add#2' },
      { path: 'DTO.AddressDTO.Area' },
      { path: 'DTO.AddressDTO.City', autocomplete: 'address-level2' },
      { path: 'DTO.AddressDTO.PostalCode', caption: 'PinCode', autocomplete: 'postal-code' },
      required('DTO.AddressDTO.Country', 'Country', { editor: 'select', list: countries }),
      required('DTO.AddressDTO.State', 'State', {
        editor: 'select',
        list: { from: 'StateCombo', id: 'State', name: 'State' },
        shown: isInIndia,
      }),
      { path: 'DTO.DetailDTO.GSTNo', caption: 'GSTNo', shown: isInIndia },
    ],
  },
  {
    caption: 'Contract Details',
    columns: 2,
    fields: [
      required('DTO.SolutionType', 'Solution Type', { editor: 'select', list: solutionTypes }),
      required('DTO.BusinessDomain', 'Business Domain', { editor: 'select', list: businessDomains }),
      required('DTO.BusinessVertical', 'Business Vertical', { editor: 'select', list: contractVerticals }),
      required('DTO.SubDomain', 'Sub Domain', {
        caption: 'Sub Domain',
        problem: ({ DTO }) =>
          !/^[a-z\d]+$/i.test(DTO.SubDomain)
            ? 'Can be Alphanumeric without spaces'
            : DTO.SubDomain.length > 10
              ? 'Sub-Domain cannot be more than 10 Characters.'
              : undefined,
        commit: checkSubDomain,
      }),
      { path: 'DTO.ReferralCode', caption: 'ReferralCode', commit: checkReferral },
    ],
  },
];

/** What is still wrong with the shown fields, in their order. */
export const problemsOf = (groups: readonly Group<SignUpRecord>[], record: SignUpRecord) =>
  groups
    .flatMap((group) => group.fields)
    .filter((field) => !field.shown || field.shown(record))
    .map((field) => ({ path: field.path, text: field.problem?.(record) }))
    .filter(({ text }) => text);
