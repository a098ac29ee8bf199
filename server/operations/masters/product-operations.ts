/*
 * Serves the product form with its choices, the stored product, saving and deleting. The choices
 * come mostly from the lookup lists, and some are narrowed by what the business has turned on in
 * its settings. A save stores the product and runs `followUnasked` in one transaction, then puts
 * the result of `leftBehind` into the reply. Both need the product as it was, so it is read before
 * the save.
 */
import { ProductTypes } from '../../../src/app/core/constants/vocabulary.ts';
import { isOn } from '../../../src/app/kit/data.ts';
import type { Handler } from '../../basics/context.ts';
import { transaction } from '../../basics/database.ts';
import type { Store } from '../../basics/store.ts';
import { accountGroups, groupsBelow, tradingAccounts } from '../../masters/business/groups.ts';
import { gstClasses } from '../../masters/business/gst.ts';
import { choicesOf, entriesOf, taxedEntries } from '../../masters/business/lookups.ts';
import { demand, demandStaff } from '../../masters/business/rights.ts';
import type { ProductSetting } from '../../masters/business/setting-groups.ts';
import { productSetup, setup } from '../../masters/business/settings.ts';
import { dropProduct } from '../../masters/goods/batches.ts';
import { saveProduct } from '../../masters/goods/product-saving.ts';
import { productParts } from '../../masters/goods/products.ts';
import { followUnasked, leftBehind } from '../../vouchers/prices/new-sales-rate.ts';

/** Lookup lists of the product form, by the name under which the reply carries them. */
const lookups = {
  ProductGroup: 'ProductGroup',
  ProductCategory: 'ProductCategory',
  ProductBrand: 'ProductBrand',
  ProductSection: 'ProductSection',
  ProductSubsection: 'ProductSubSection',
  UnitName: 'UnitName',
  ProductPacking: 'Packing',
  ProductDrug: 'Drug',
  ProductMfr: 'Mfr',
  CommodityCode: 'CommodityCode',
  HSNCode: 'HSNCode',
  Section: 'ProductSection',
  Subsection: 'ProductSubSection',
  Mfr: 'Mfr',
  Drug: 'Drug',
  Packing: 'Packing',
};

/** Ways to track goods that a business takes up in its settings, or has goods of. */
const tracked = {
  [ProductTypes.AUTOTRACKING_UNIQUE]: 'EnableAutotrackingUnique',
  [ProductTypes.AUTOTRACKING_SET]: 'EnableAutotrackingSet',
  [ProductTypes.MANUALTRACKING]: 'EnableManualAutotracking',
  [ProductTypes.IMEITRACKING]: 'EnableIMEItracking',
};

/**
 * Leaves out the ways of tracking that the business has not taken up. A type stays if its setting
 * is on, if a product already has it or if it is the default, so turning a setting off does not
 * take the type from the form of a product that has it.
 */
function offeredTypes(store: Store): string[] {
  const { PMSetup } = setup(store);
  const used = new Set(store.list('Product').map((product) => product.ProductType));
  const isOffered = (type: string) => {
    // Types that `tracked` does not list have no setting here and are offered in any case.
    const setting = (tracked as Record<string, ProductSetting>)[type];
    return !setting || isOn(PMSetup[setting]) || used.has(type) || PMSetup.DefaultProductType === type;
  };
  return Object.values(ProductTypes).filter(isOffered);
}

export const productOperations: Record<string, Handler> = {
  LoadProductMasterComboValues: (_, context) => {
    demandStaff(context);
    const { store } = context;
    const vendors = groupsBelow(store, accountGroups.vendors);
    // Read once for two lists of the reply: `TaxClassesCombo` holds the same classes under other
    // field names.
    const classes = gstClasses(store);
    // The order counts: the spread first fills `ProductGroupCombo` and `HSNCodeCombo` with plain
    // entries, and the two lines after it replace them with taxed ones. Some kinds go out twice,
    // such as `Mfr` as `ProductMfrCombo` and `MfrCombo`. Trading accounts and matrices stay empty
    // unless their setting is on.
    return {
      ...Object.fromEntries(Object.entries(lookups).map(([name, kind]) => [`${name}Combo`, entriesOf(store, kind)])),
      ProductGroupCombo: taxedEntries(store, 'ProductGroup'),
      HSNCodeCombo: taxedEntries(store, 'HSNCode'),
      ProductTypesCombo: offeredTypes(store),
      DecimalsCombo: [0, 1, 2, 3, 4],
      ProductionProductTypeCombo: ['Finished Goods', 'Semi Finished', 'Raw Material'],
      PMCustomDTO: [],
      WarehouseCombo: store.list('Warehouse'),
      TradingAccountCombo: isOn(setup(store).Company.EnableMultipleTrading) ? tradingAccounts(store) : [],
      GSTClassesCombo: classes,
      TaxClassesCombo: classes.map(({ GSTClassID, GSTClass, IsInactive }) => ({
        TaxClassID: GSTClassID,
        TaxClass: GSTClass,
        IsInactive,
      })),
      CompanyCombo: choicesOf(store, 'Company'),
      LocationCombo: choicesOf(store, 'Location'),
      MatrixCombo: isOn(productSetup(store).EnableMatrix) ? choicesOf(store, 'Matrix') : [],
      DivisionCombo: store.list('Division'),
      VendorCombo: choicesOf(store, 'Account', '', store.accountsIn(vendors)),
    };
  },
  FillProductDetails: ({ ProductID }, context) => {
    demand(context, 'CanView', 'ProductMaster');
    const product = context.store.get('Product', ProductID);
    return product ? productParts(context, product) : { ProductDTO: { ProductID: 0 } };
  },
  SaveProduct: (body, context) => {
    // Undefined for a new product. After the save the store would give the new state, so this
    // cannot move down.
    const before = context.store.get('Product', body.PMDTO?.ProductID);
    // Both steps hold or fail together: if `followUnasked` throws, the product is not saved
    // either.
    const saved = transaction(context.database, () => {
      const product = saveProduct(context, body);
      followUnasked(context, before, product);
      return product;
    });
    // Only the reply goes without these three lists; `leftBehind` still gets the whole product.
    const { Details: _, Units: __, Rates: ___, ...ProductDTO } = saved;
    return { Message: '', ProductDTO, LeftBehind: leftBehind(context, before, saved) };
  },
  DeleteProduct: ({ PMDTO }, context) => {
    dropProduct(context, PMDTO?.ProductID);
    return '';
  },
  /** Every product is sold by every company, so its locations are the company's. */
  LoadLocationsByCompany: ({ IDFieldValue }, { store }) => ({
    LocationCombo: store.list('LocationCompany').filter((pair) => pair.CompanyID === Number(IDFieldValue)),
  }),
};
