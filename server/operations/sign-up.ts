/*
 * Takes a stranger from an e-mail address to a customer account with a contract. A code goes out
 * by letter, and the right code opens a registration, kept in this process's memory under the
 * address. SaveAccountMaster and then SaveContract look that registration up by the address in
 * their own request, and write the new ids into it, so that saving again changes the same records.
 * Refusals are thrown, while many answers to wrong input are plain texts or a number the form can
 * show.
 */
import { cleanGstNumber } from '../../src/app/core/gst-number.ts';
import { isEmailAddress, isPhoneNumber } from '../../src/app/core/receivers.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { Allowance } from '../basics/allowance.ts';
import { type Context, Refusal } from '../basics/context.ts';
import { transaction } from '../basics/database.ts';
import { emlOf } from '../basics/letters.ts';
import type { Store } from '../basics/store.ts';
import { thisMoment } from '../basics/time.ts';
import { accountGroups } from '../masters/business/groups.ts';
import { located } from '../masters/parties/accounts.ts';
import { firstPlace } from '../masters/parties/company.ts';
import { subDomainProblem } from '../masters/parties/contracts.ts';
import { companyAsSender } from '../masters/parties/senders.ts';
import { checkCode, enoughLetters, newCode } from '../people/confirmation-codes.ts';
import { personNamed, refuseNamesakes } from '../people/names.ts';
import { setPassword } from '../people/secrets.ts';

/** Somebody who has not signed in, at the book that takes in new customers. */
interface Visitor extends Pick<Context, 'database' | 'store' | 'outbox'> {
  /** The network address of his machine. */
  from: string;
}

/** Nobody has letters sent to a long list of strangers. */
const letters = new Allowance(20, 3);

/** Who has proved an e-mail address may register once, for an hour; saving again changes what was saved. */
interface Registration {
  /**
   * Milliseconds as Date.now() counts them; past this moment registrationOf refuses.
   */
  until: number;
  /**
   * Both ids are missing until the first save has put the record, which is how a first save
   * differs from a later one.
   */
  AccountID?: number;
  ContractID?: number;
}
/**
 * The key is the address as emailOf returns it. The map lives in memory, so a restart of the
 * server ends open registrations.
 */
const registrations = new Map<string, Registration>();

const addressFields =
  'AddressType LocationName ContactPerson EMail MobileNo DoorNo Street Address1 Address2 Area City PostalCode State Country';
const detailFields = 'GSTNo InfluenceAccountID AccountUserName';
const contractFields = 'SolutionType BusinessDomain BusinessVertical ReferralCode';

/** Strangers may fill these fields and no others. */
const only = (fields: string, record: Data): Data =>
  Object.fromEntries(
    fields
      .split(' ')
      .filter((field) => ['string', 'number'].includes(typeof record?.[field]))
      .map((field) => [field, record[field]]),
  );

/**
 * Trimmed and in lower case, because the same text serves as key of the registration, purpose of
 * the code and login of the account. A missing address gives an empty string.
 */
const emailOf = (address: Data | undefined): string =>
  String(address?.EMail ?? '')
    .trim()
    .toLowerCase();

/** The business that takes in new customers writes to them. */
const host = (store: Store) => companyAsSender(store, firstPlace(store));

/**
 * Returns the very object held in the map, not a copy: the save operations set their ids on it and
 * later calls find them there.
 */
function registrationOf(address: Data): Registration {
  const registration = registrations.get(emailOf(address));
  if (!registration || registration.until < Date.now()) throw new Refusal('Please start again and ask for a new code.');
  return registration;
}

/** What people do to become customers, before they can sign in. */
export const signUpOperations: Record<string, (body: Data, visitor: Visitor) => unknown> = {
  LoadContractMasterComboValues: (_, { store }) => ({
    Message: '',
    StateCombo: store.list('State').map(({ ComboID, ComboName }) => ({ ComboID, State: ComboName })),
  }),

  GenerateAndSendOTP: ({ ContractDTO }, { database, store, outbox, from }) => {
    const email = emailOf(ContractDTO?.AddressDTO);
    const mobile = String(ContractDTO?.AddressDTO?.MobileNo ?? '').trim();
    if (!isEmailAddress(email)) return 'Email is invalid';
    if (mobile && !isPhoneNumber(mobile)) return 'Mobile No. is invalid';
    // Taken after both format checks, so a mistyped address or number costs the visitor nothing of
    // his allowance.
    if (!letters.take(from)) throw new Refusal(enoughLetters);
    // ValidateOTP has to build the same purpose, "sign-up" and the address, or the code would not
    // be found.
    const text = `Your code for Zorvik ERP is ${newCode({ database }, `sign-up ${email}`)}\n`;
    if (mobile) outbox('sign-up code.txt', `To: ${mobile}\n\n${text}`);
    outbox('sign-up code.eml', emlOf({ sender: host(store), to: email, subject: 'Your code for Zorvik ERP', text }));
    return 1;
  },

  ValidateOTP: ({ ContractDTO }, { database, store }) => {
    const email = emailOf(ContractDTO?.AddressDTO);
    // The typed code arrives in the field ParentContract.
    if (!checkCode({ database }, `sign-up ${email}`, ContractDTO?.ParentContract)) return 'Invalid OTP';
    const begun = registrations.get(email);
    // Once a registration has saved its account, the address is the login of that account.
    // Somebody who has begun is therefore not turned away for his own name, and may prove the
    // address again to go on.
    if (!begun && personNamed(store, database, email))
      return 'This e-mail address has an account already. Please sign in with it.';
    // The spread keeps the ids saved so far while the hour, 3,600,000 milliseconds, starts anew.
    registrations.set(email, { ...begun, until: Date.now() + 60 * 60_000 });
    return '';
  },

  ValidateSubDomain: ({ SearchString }, { store }) => subDomainProblem(store, SearchString),

  /** Customers recommend the business by their alias. */
  ValidateReferralCode: ({ SearchString }, { store }) => {
    const code = String(SearchString ?? '').toLowerCase();
    const referrer = store.list('Account').find((account) => account.AliasName?.toLowerCase() === code);
    return referrer?.AccountID ?? 0;
  },

  SaveAccountMaster: ({ AMDTO, ADDTO, AADTO }, { database, store }) => {
    const registration = registrationOf(AADTO);
    const name = String(AMDTO?.AccountName ?? '').trim();
    const { AccountID: own } = registration;
    if (!name || !ADDTO?.AccountPassword) throw new Refusal('Company Name and Password are required.');
    const login = emailOf(AADTO);
    // Many shops bear the same name; the book tells its accounts apart by theirs.
    const namesake = store.find('Account', name)?.AccountID;
    // If account 12 already bears the name, a newcomer gets the name with his login in brackets,
    // while PrintName stays plain. When the registration's own id is 12, the name is his and
    // remains as it is.
    const AccountName = namesake && namesake !== own ? `${name} (${login})` : name;
    refuseNamesakes(store, 'Account', { AccountID: own, Login: login });
    // Record and password are written in one transaction, since an account without its password
    // could not be used to sign in.
    return transaction(database, () => {
      // On the first save the id is undefined and the one that put returns is used from here on;
      // on a later save the same account is written again.
      const { AccountID } = store.put('Account', {
        AccountID: own,
        AccountName,
        PrintName: name,
        GroupID: accountGroups.customers,
        AccountType: 'GENERAL',
        IsBillwiseOn: true,
        Login: login,
        Detail: { ...only(detailFields, ADDTO), GSTNo: cleanGstNumber(ADDTO.GSTNo) },
        Addresses: [{ ...located(only(addressFields, AADTO)), IsPrimary: true }],
      });
      setPassword(database, 'Account', AccountID, String(ADDTO.AccountPassword));
      registration.AccountID = AccountID;
      return { Message: '', AMDTO: { AccountID, AccountName } };
    });
  },

  SaveContract: ({ ContractDTO }, { store, outbox }) => {
    const registration = registrationOf(ContractDTO?.AddressDTO);
    // The contract needs the id that SaveAccountMaster left in the registration, so the account
    // has to be saved first.
    const { AccountID, ContractID } = registration;
    if (!AccountID) return 'Please save the account first.';
    const problem = subDomainProblem(store, ContractDTO.SubDomain, ContractID);
    if (problem) return problem;
    const SubDomain = ContractDTO.SubDomain.toLowerCase();
    const { AccountName } = store.get('Account', AccountID)!;
    const own = { ContractID, AccountID, AccountName, SubDomain, CreatedDateTime: thisMoment() };
    // The server's own values are spread last and win over what the visitor sent. The id is kept
    // for the next save.
    registration.ContractID = store.put('Contract', { ...only(contractFields, ContractDTO), ...own }).ContractID;
    const email = emailOf(ContractDTO.AddressDTO);
    const text = `Your sub-domain is ${SubDomain}, your user name ${email}.\n`;
    outbox('welcome.eml', emlOf({ sender: host(store), to: email, subject: 'Welcome to Zorvik ERP', text }));
    return '';
  },
};
