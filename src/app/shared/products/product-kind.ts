import { neededInProducts } from '../../core/mandatory-fields.ts';
import type { AppService } from '../../core/session/app-service.ts';
import { ZeroIfNull } from '../../core/session/values.ts';
import { isEmpty } from '../../kit/data.ts';
import { productSearch } from '../dialogs/searches.ts';
import type { RecordKind, Rule } from '../record-screen/record-kind.ts';
import { offerToBatches } from './batches-follow.ts';
import { LoadFirstUnit, newProduct, type ProductMasterFormDTO, storedProduct } from './product-record.ts';
import { proposeTaxes } from './taxes.ts';

type ProductRule = Rule<ProductMasterFormDTO>;

const productRules = (app: AppService): ProductRule[] => [
  ...neededInProducts(app),
  [
    'Cannot add recurring product for a product with charge type Recurring.',
    'ProductDTO.ChargeType',
    ({ ProductDTO }) => ProductDTO.ChargeType === 'Recurring' && !isEmpty(ProductDTO.RecurringProductID),
  ],
];

/** Products, as both their own screen and the quick dialog of the search keep them. */
export const productKind = (app: AppService): RecordKind<ProductMasterFormDTO> => ({
  make: () => newProduct(app),
  id: 'ProductDTO.ProductID',
  rules: productRules(app),
  load: ({ masters, ScreenID }) => masters.LoadProductComboValues(ScreenID),
  loaded: (record, { lists = {} }) => {
    const { ProductTypesCombo = [], TaxClassesCombo = [], CompanyCombo = [] } = lists;
    if (ProductTypesCombo.length === 1) record.ProductDTO.ProductType = ProductTypesCombo[0];
    if (TaxClassesCombo.length === 1) record.DetailDTO.TaxClassID = TaxClassesCombo[0].TaxClassID;
    if (CompanyCombo.length) record.ProductDTO.CompanyID = CompanyCombo[0].CompanyID;
    proposeTaxes(record, lists);
  },
  fill: (id, { masters }) => masters.FillProductDetails(id),
  taken: (reply, { locked }) => {
    const record = storedProduct(reply, app);
    if (!locked) LoadFirstUnit(record);
    return record;
  },
  save: ({ ProductDTO, PDetailsCombo, PUCombo, PULCombo }, { masters }) =>
    masters.SaveProduct(ProductDTO, PDetailsCombo, PUCombo, PULCombo),
  asksNext: ({ ProductDTO, LeftBehind }, screen) =>
    offerToBatches({ ProductID: ProductDTO.ProductID, ...LeftBehind }, screen),
  remove: ({ ProductDTO }, { masters }) => masters.DeleteProduct(ProductDTO),
  search: async ({ dialogs }, ProductName) => {
    const choice = await dialogs.open(productSearch, { ProductName, IncludeInactive: true });
    return choice && ZeroIfNull(choice.ProductID);
  },
  merge: 'Product',
});
