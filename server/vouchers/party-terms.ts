import type { VoucherKind } from '../../src/app/core/constants/voucher-kinds.ts';
import { type Data, isOn } from '../../src/app/kit/data.ts';
import type { Context } from '../context.ts';
import { accountGroups, groupsBelow } from '../masters/groups.ts';
import { mayGoUntaxed, partyOf, underLut } from '../masters/gst-party.ts';
import { warehousesAt } from '../masters/warehouses.ts';
import { number } from '../values.ts';
import { currencyOf, ownCurrency, usualCurrency } from './currency.ts';

/** Puts what a party brings in the place of what the last one brought. What the person chose himself stays. */
function taken(record: Data, brought: Data, last: Data): Data {
  const open = Object.entries(brought).filter(([field]) => !record[field] || record[field] === last[field]);
  return { ...record, ...Object.fromEntries(open.filter(([field, value]) => value || record[field])) };
}

/** The ledger of the party's tax code, if goods are traded this way there: a vendor can be a customer, too. */
export function ledgerOfParty({ store }: Context, { trade }: VoucherKind, BMDTO: Data): number {
  const account = store.get('Account', BMDTO.TaxCodeID);
  const group = trade === 'sells' ? accountGroups.sales : accountGroups.purchase;
  return account && groupsBelow(store, group).has(account.GroupID) ? account.AccountID : 0;
}

/** The header in the currency of its party, unless the person has chosen another one. */
function withCurrency(context: Context, state: Data): Data {
  const { store } = context;
  const { TDTO = {} } = state;
  const isChosen = currencyOf(store, TDTO).CurrencyID !== (TDTO.PartyCurrencyID ?? ownCurrency(store));
  const usual = usualCurrency(context, state);
  return { ...TDTO, ...(!isChosen && usual), PartyCurrencyID: usual.CurrencyID };
}

/**
 * A bill on the terms of its party: its currency, paid in cash or later, discounts, taxation, tax code and warehouse. The
 * bill remembers them, so that they give way to those of the next party.
 */
export function withTerms(context: Context, kind: VoucherKind, state: Data): Data {
  if (context.caller.kind === 'Account' || kind.rows !== 'items' || kind.internal || !kind.trade) return state;
  const { BMDTO = {}, BMDDTO = {}, VTLoc = {} } = state;
  const { AccountType, Detail = {} } = context.store.get('Account', state.AMDto?.AccountID) ?? {};
  const usual = VTLoc.DefaultBillType === 'PROMPT' ? '' : VTLoc.DefaultBillType;
  const isOpen = kind.ledger && !kind.pos && !isOn(VTLoc.FixedBillType);
  const warehouse = warehousesAt(context).find(({ WarehouseID }) => WarehouseID === number(Detail.DefaultWarehouseID));
  const PartyTerms = {
    ...(isOpen && { BillType: AccountType === 'CASH' ? 'CASH' : usual }),
    CDRate: number(Detail.CDRate),
    SPDRate: number(Detail.SPDRate),
    TaxCodeID: number(Detail.TaxcodeID),
  };
  const DetailTerms = { Taxation: number(Detail.Taxation), FromWarehouseID: warehouse?.WarehouseID ?? 0 };
  const details = taken(BMDDTO, DetailTerms, BMDDTO.PartyTerms ?? {});
  const party = partyOf(context.store, state.AMDto?.AccountID, context.place);
  // What the last party was sold without tax, this one may not be.
  if (details.Taxation === underLut && !(kind.trade === 'sells' && mayGoUntaxed(party))) details.Taxation = 0;
  return {
    ...state,
    TDTO: withCurrency(context, state),
    BMDTO: { ...taken(BMDTO, PartyTerms, { BillType: usual, ...BMDTO.PartyTerms }), PartyTerms },
    BMDDTO: { ...details, PartyTerms: DetailTerms },
  };
}
