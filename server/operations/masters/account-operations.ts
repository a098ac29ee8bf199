/*
 * Loads, saves and deletes accounts and their addresses, contacts and banks, and enters new ones
 * from a voucher. Opening an account and deleting one of its entries both go through `accountOf`,
 * which finds the account and checks the rights before anything else happens. Saving compares the
 * account before and after, and lets bills, interest and the party's details follow within the
 * same transaction. Replies that show an account are taken from what was stored, by way of
 * `accountParts`.
 */
import { GSTRegistrationTypes } from '../../../src/app/core/constants/vocabulary.ts';
import { kindsOfScreen } from '../../../src/app/core/constants/voucher-kinds.ts';
import { makersOfAccount } from '../../../src/app/core/new-account.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { at, type Context, type Handler, Refusal } from '../../basics/context.ts';
import { transaction } from '../../basics/database.ts';
import { number } from '../../basics/values.ts';
import { accountGroups, accountScreens, isInBalance, tradingAccounts } from '../../masters/business/groups.ts';
import { drop, keep } from '../../masters/business/keeping.ts';
import { choicesOf, entriesOf } from '../../masters/business/lookups.ts';
import { demand, demandAccount, demandScreen, workplaces } from '../../masters/business/rights.ts';
import { salesPersons } from '../../masters/business/users.ts';
import { openLists } from '../../masters/goods/price-lists.ts';
import {
  accountParts,
  type EntryKind,
  entryKinds,
  groupsFor,
  saveAccount,
  withoutEntry,
} from '../../masters/parties/accounts.ts';
import { namedPlaces } from '../../masters/parties/company.ts';
import { taxations } from '../../masters/parties/gst-party.ts';
import { askAboutClosedYears } from '../../vouchers/checks/closed-years.ts';
import { refuseNeededAddress } from '../../vouchers/earlier/addresses-needed.ts';
import { balanceText } from '../../vouchers/money/balances.ts';
import { followBills } from '../../vouchers/money/bills.ts';
import { keepInterest } from '../../vouchers/record/commission-and-interest.ts';
import { dateOpenings } from '../../vouchers/saving/written-postings.ts';
import { mendParty } from './gst-numbers.ts';

/**
 * Each name is both the kind looked up and the start of a field in the reply: `City` is sent as
 * `CityCombo`. Changing one here changes what the client has to read.
 */
const lookups = [
  'Street',
  'Area',
  'City',
  'PostalCode',
  'Country',
  'State',
  'Zone',
  'Referral',
  'Grade',
  'Industry',
  'Designation',
  'Nationality',
  'Gender',
  'Subgroup',
  'ServiceTaxHead',
  'TDSNatureOfPayments',
  'TDSDeducteeTypes',
];

/** The stored account; who may not see accounts of its kind gets none. */
function accountOf(context: Context, id: unknown, right: 'CanView' | 'CanEdit'): Data {
  const account = context.store.get('Account', id);
  // The account has to be found first, because its group decides which screens the right is
  // demanded for. `demandAccount` then checks this one account besides its kind.
  if (!account) throw new Refusal('This account does not exist.');
  demand(context, right, ...accountScreens(context.store, account.GroupID));
  demandAccount(context, id);
  return account;
}

/**
 * Makes the handler for one kind of entry; `entryKinds` tells which list of the account holds it
 * and under which name the reply returns the rest.
 */
const deleteEntry =
  (kind: EntryKind): Handler =>
  ({ AccountID, IDFieldValue }, context) => {
    const account = accountOf(context, AccountID, 'CanEdit');
    // Has to run before the account is stored without the address, as a refusal thrown here leaves
    // it as it was.
    if (kind === 'Address') refuseNeededAddress(context, account, number(IDFieldValue));
    const { list, reply } = entryKinds[kind];
    const kept = withoutEntry(account, kind, IDFieldValue);
    // Losing an entry counts as a change of the account itself, so its revision goes up by one,
    // from 4 to 5 for instance. The reply carries the new revision back to the form.
    const { AMTable } = accountParts(context.store.put('Account', { ...kept, Revision: number(account.Revision) + 1 }));
    return { Message: '', AMDTO: AMTable, [reply]: kept[list], ExistingBankLocations: [] };
  };

/** Whether a known account goes from the balance sheet to profit and loss, or back. */
const isMoved = ({ store }: Context, { AMDTO, SaveAll }: Data, before?: Data): boolean =>
  !!before && isOn(SaveAll) && isInBalance(store, before.GroupID) !== isInBalance(store, AMDTO.GroupID);

/** Customers, vendors and ledgers. */
export const accountOperations: Record<string, Handler> = {
  LoadAccountComboValues: ({ ScreenID }, context) => {
    demandScreen(context, 'Customer', 'Vendor', 'OtherAccounts', 'AccountMaster', 'AccountList');
    const { store } = context;
    return {
      AccountGroupCombo: groupsFor(context, ScreenID),
      ...Object.fromEntries(lookups.map((kind) => [`${kind}Combo`, entriesOf(store, kind)])),
      LocationCompanyCombo: namedPlaces(store),
      RegistrationTypes: Object.values(GSTRegistrationTypes),
      SalesPersonCombo: salesPersons(store),
      Taxation: taxations,
      TransportCombo: choicesOf(store, 'Transport'),
      TransportModeCombo: ['Road', 'Rail', 'Air', 'Ship'].map((ModeOfTransport) => ({ ModeOfTransport })),
      CurrencyCombo: store.list('Currency'),
      WarehouseCombo: store.list('Warehouse'),
      PricelistCombo: openLists(store),
      TermsCombo: entriesOf(store, 'Term'),
      // A tax code is the ledger in which goods are bought or sold.
      TaxCodeCombo: tradingAccounts(store).map(({ AccountID, AccountName, IsInactive }) => ({
        AccountID,
        TaxAccount: AccountName,
        IsInactive,
      })),
      AccountTypesCombo: [],
    };
  },
  FillAccountDetails: ({ AccountID }, context) => {
    // The right to view is enough here, while deleting an entry asks for the right to edit.
    const account = accountOf(context, AccountID, 'CanView');
    // Companies share their accounts, so who owes nothing here may owe something to another one.
    const balances = workplaces(context, 'Company').map(({ CompanyID }) =>
      balanceText(at(context, { CompanyID }), account),
    );
    // `parseFloat` reads the number at the start of each text. Zero, or a text without a number,
    // is dropped, so companies where nothing is open aren't mentioned, and the balance is empty
    // when that holds for all of them.
    return { ...accountParts(account), Balance: balances.filter((balance) => parseFloat(balance)).join(' and ') };
  },
  SaveAccountMaster: (body, context) => {
    const { store, database } = context;
    // Read before saving, since the steps below need the earlier state to compare with. It is
    // missing for a new account.
    const before = store.get('Account', body.AMDTO?.AccountID);
    const account = transaction(database, () => {
      // Moving an account across the balance sheet, say from a bank group to an expense, touches
      // years already closed. Saving is therefore handed over as a function to be run by
      // `askAboutClosedYears`, and the openings are dated from the account just saved.
      const kept = isMoved(context, body, before)
        ? askAboutClosedYears(context, () => dateOpenings(context, saveAccount(context, body)))
        : saveAccount(context, body);
      // Bills are followed just when the setting goes from off to on for a known account. A new
      // account, or one that had it on already, skips this.
      if (isOn(kept.IsBillwiseOn) && before && !isOn(before.IsBillwiseOn)) followBills(database, kept.AccountID);
      keepInterest(context, before, kept);
      mendParty(context, before, kept);
      return kept;
    });
    const { AMTable, ExistingAddresses, ExistingContacts, ExistingBanks } = accountParts(account);
    return {
      Message: '',
      AMDTO: AMTable,
      ExistingAddresses,
      ExistingContacts,
      ExistingBanks,
      ExistingBankLocations: [],
    };
  },
  DeleteAccount: ({ AMDTO }, context) => {
    // The group is read while the account still exists, because it decides which screens' rights
    // `drop` is given.
    const group = context.store.get('Account', AMDTO?.AccountID)?.GroupID;
    drop(context, 'Account', AMDTO?.AccountID, accountScreens(context.store, group));
    return '';
  },
  DeleteAccountAddress: deleteEntry('Address'),
  DeleteAccountContact: deleteEntry('Contact'),
  DeleteAccountBank: deleteEntry('Bank'),

  /** Vouchers need no more of a new account than its name. What they are about tells where it belongs. */
  CreateAndReturnAccountID: ({ AMDTO = {} }, context) => {
    const { AccountName, Type, ScreenID, QueryMobileNo: MobileNo } = AMDTO;
    // The first kind of voucher on the screen decides the side. A screen without one counts as
    // selling.
    const buys = kindsOfScreen(ScreenID)[0]?.trade === 'buys';
    // An expense entered on a purchase goes to other expenses, and on a sale to other income. Any
    // other type becomes a vendor or a customer in the same way.
    const GroupID =
      Type === 'Expense'
        ? accountGroups[buys ? 'otherExpenses' : 'otherIncome']
        : accountGroups[buys ? 'vendors' : 'customers'];
    // Customers and vendors settle bill by bill; expenses and income don't. A mobile number
    // becomes the primary address, numbered 1 as the first of its account; without one, no address
    // is added.
    const account = {
      AccountName,
      PrintName: AccountName,
      GroupID,
      AccountType: 'GENERAL',
      IsBillwiseOn: Type !== 'Expense',
      ...(MobileNo && { Addresses: [{ AccountAddressID: 1, MobileNo, IsPrimary: true }] }),
    };
    return keep(context, 'Account', account, makersOfAccount(AMDTO)).AccountID;
  },
};
