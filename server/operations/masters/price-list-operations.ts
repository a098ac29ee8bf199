/*
 * Answers the requests of the price list form: its choices, a stored list with its rows, proposed
 * rows, saving and deleting. The reads check the right here, while the two writes pass what they
 * were sent straight on to `savePriceList` and `deletePriceList`.
 */
import type { Handler } from '../../basics/context.ts';
import { entriesOf } from '../../masters/business/lookups.ts';
import { demand, demandStaff } from '../../masters/business/rights.ts';
import {
  deletePriceList,
  priceBases,
  priceMethods,
  priceRows,
  proposedRows,
  savePriceList,
} from '../../masters/goods/price-lists.ts';
import { currenciesInUse } from '../../masters/parties/company.ts';

/** Price lists with their rows. */
export const priceListOperations: Record<string, Handler> = {
  LoadPriceListComboValues: (_, context) => {
    demandStaff(context);
    const { store } = context;
    return {
      ProductGroupCombo: entriesOf(store, 'ProductGroup'),
      ProductCategoryCombo: entriesOf(store, 'ProductCategory'),
      ProductBrandCombo: entriesOf(store, 'ProductBrand'),
      UnitNameCombo: entriesOf(store, 'UnitName'),
      TaxClassesCombo: [],
      PriceListMethodsList: priceMethods,
      PriceListApplyOnList: priceBases,
      CurrencyCombo: currenciesInUse(store),
      BatchCombo: [],
    };
  },
  FillPriceList: ({ IDFieldValue }, context) => {
    demand(context, 'CanView', 'PriceList');
    // An id that finds nothing gives a record with the id 0. That 0 counts as false below, so
    // `priceRows` is not asked and the form gets no rows.
    const PListTable = context.store.get('PriceList', IDFieldValue) ?? { PricelistID: 0 };
    const { PricelistID } = PListTable;
    return { PricelistID, PListTable, PLDetailsCombo: PricelistID ? priceRows(context, PricelistID) : [] };
  },
  PriceListLoadAllProducts: (_, context) => {
    demand(context, 'CanView', 'PriceList');
    return { PLDetailsCombo: proposedRows(context) };
  },
  // Deleted rows come as ids, apart from the rows to save. A request may leave out either list,
  // which then counts as empty.
  SavePriceList: ({ PLMasterDTO, ListOfPLDetailsDTO = [], ListOfDeletedIDs = [] }, context) => {
    savePriceList(context, PLMasterDTO, ListOfPLDetailsDTO, ListOfDeletedIDs);
    return '';
  },
  DeletePriceList: ({ IDFieldValue }, context) => {
    deletePriceList(context, Number(IDFieldValue));
    return '';
  },
};
