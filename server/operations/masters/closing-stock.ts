import type { Data } from '../../../src/app/kit/data.ts';
import { type Handler, Refusal } from '../../basics/context.ts';
import { number } from '../../basics/values.ts';
import { tradingAccounts } from '../../masters/business/groups.ts';
import { demandKeeping, drop, keep } from '../../masters/business/keeping.ts';
import { demand, demandStaff } from '../../masters/business/rights.ts';
import { namedPlaces } from '../../masters/parties/company.ts';

/**
 * The trading account in which each location shows its closing stock. Clients know these records by `AccountID` and the
 * trading account by `ParentGroupID`; in the book, these fields would name other masters.
 */
export const closingStockOperations: Record<string, Handler> = {
  LoadClosingStockComboValues: (_, context) => {
    demandStaff(context);
    const { store } = context;
    return {
      LocationCompanyCombo: namedPlaces(store),
      TradingAccountCombo: tradingAccounts(store),
    };
  },
  FillClosingStock: ({ GroupID }, context) => {
    demand(context, 'CanView', 'ClosingStock');
    const stock = context.store.get('ClosingStock', GroupID);
    const { ClosingStockID = 0, LocationCompanyID, TradingAccountID, Revision } = stock ?? {};
    return { AccountID: ClosingStockID, LocationCompanyID, ParentGroupID: TradingAccountID, Revision };
  },
  SaveClosingStock: ({ AccountID, ClosingStockComboList }, context) => {
    demandKeeping(context, 'ClosingStock', { ClosingStockID: AccountID }, ['ClosingStock']);
    const [{ LocationCompanyID, ParentGroupID: TradingAccountID, Revision }] = ClosingStockComboList;
    const place = namedPlaces(context.store).find((pair) => pair.LocationCompanyID === number(LocationCompanyID));
    if (!place) throw new Refusal('Location is required.');
    if (!context.store.get('Account', TradingAccountID)) throw new Refusal('Trading Account is required.');
    // Each company shows its own at each of its places, once. Places may have got other names since.
    const LocationCompanyName = place.LocationsCompanies;
    const isSame = (other: Data) => other.LocationCompanyID === place.LocationCompanyID;
    const known = context.store.list('ClosingStock').find(isSame);
    if (known && known.ClosingStockID !== number(AccountID))
      throw new Refusal(`"${LocationCompanyName}" exists already.`);
    const stock = { LocationCompanyID, LocationCompanyName, TradingAccountID, Revision };
    keep(context, 'ClosingStock', { ClosingStockID: number(AccountID), ...stock }, ['ClosingStock']);
    return '';
  },
  DeleteclosingStock: ({ AccountID }, context) => {
    drop(context, 'ClosingStock', AccountID, ['ClosingStock']);
    return '';
  },
};
