import type { VoucherKind } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { PartyKind } from '../../../src/app/core/gst-taxes.ts';
import { AMDTO } from '../../../src/app/core/records/masters.ts';
import { readableBalance } from '../../../src/app/core/session/values.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import type { Context } from '../../basics/context.ts';
import { accountGroups, groupsBelow, isDebited } from '../../masters/business/groups.ts';
import { setup } from '../../masters/business/settings.ts';
import { mainAddress, streetOf } from '../../masters/parties/addresses.ts';
import { isCustomer, isSupplier, partyOf, placeOfSupply } from '../../masters/parties/gst-party.ts';
import { balanceText } from '../money/balances.ts';
import { chargesNoTax } from '../prices/tax-of-a-voucher.ts';
import { kindIn } from '../record/series.ts';
import type { ScreenState } from '../record/voucher.ts';
import { sidesOf, siteIn } from '../record/written-with.ts';

/** The ledger of the party's tax code, if goods are traded this way there: a vendor can be a customer, too. */
export function ledgerOfParty({ store }: Context, { trade }: VoucherKind, BMDTO: Data): number {
  const account = store.get('Account', BMDTO.TaxCodeID);
  const group = trade === 'sells' ? accountGroups.sales : accountGroups.purchase;
  return account && groupsBelow(store, group).has(account.GroupID) ? account.AccountID : 0;
}

/**
 * What decides about the taxes of a voucher and is not plain from the address of its party. Whoever was made by his name alone has no GST
 * number, without which nothing can be deducted, and no state. At the counter he stands in that of the business.
 */
export function aboutTaxes(context: Context, state: ScreenState): string {
  const { store } = context;
  if (!isOn(setup(store).Company.EnableGST)) return '';
  const { PartyKind, StateCode } = sidesOf(context, state);
  const reasons: Partial<Record<PartyKind, string>> = {
    Unregistered: 'No GST number, so no taxes',
    Composition: 'Composition scheme, so no taxes',
  };
  if (chargesNoTax(context, state)) return reasons[PartyKind] ?? '';
  const party = state.AMDto?.AccountID;
  const isAtCounter = isOn(state.IsPOSMode) && kindIn(context, state).rows === 'items';
  const isUnplaced = isCustomer(store, party) && !partyOf(store, party, '', siteIn(context, state)).StateCode;
  return isUnplaced && StateCode && !isAtCounter ? `No state, so taxed as in ${placeOfSupply(StateCode)}` : '';
}

/** The party with its balance and address, as the header shows them, and the GST number under which it stands in this voucher. */
export function withParty(context: Context, state: ScreenState): ScreenState {
  const account = context.store.get('Account', state.AMDto?.AccountID);
  if (!account) return { ...state, TxtAccountBalanceText: '', AccountDetails: '' };
  const { Addresses: _, Banks: __, Login: ___, Detail = {}, ...record } = account;
  const address = mainAddress(account);
  const { City, PostalCode } = address;
  const { CreditDays } = Detail;
  const { GSTNo } = sidesOf(context, state);
  const text = balanceText(context, account);
  const { AccountID, AccountName, IsBillwiseOn } = record;
  const parts = [
    [streetOf(address), City].filter(Boolean).join(', ') + (PostalCode ? ` ${PostalCode}` : ''),
    GSTNo && `GST ${GSTNo}`,
    aboutTaxes(context, state),
    CreditDays && `Credit ${CreditDays} days`,
  ];
  return {
    ...state,
    // Nothing of another party stays.
    AMDto: {
      ...AMDTO(),
      // Account holders learn nothing of the remarks of the business on them.
      ...(context.caller.kind === 'User'
        ? {
            ...record,
            CreditDays,
            IsSupplier: isSupplier(context.store, AccountID),
            IsCustomer: isCustomer(context.store, AccountID),
            IsDrGroup: isDebited(context.store, record.GroupID),
          }
        : { AccountID, AccountName, IsBillwiseOn }),
      QueryGSTNo: GSTNo,
      QueryAccountCity: City ?? '',
      QueryMobileNo: address.MobileNo ?? '',
    },
    ABDto: { QueryAccountBalance: text },
    TxtAccountBalanceText: readableBalance(text),
    AccountDetails: parts.filter(Boolean).join(' · '),
  };
}
