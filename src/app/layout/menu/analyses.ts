import type { Screen } from '../../core/constants/screens.ts';

/*
 * The analyses of trade, dimension by dimension: each dimension alone ("Normal"), and broken down by another one. The
 * menu, its checks and the routes are made from these lists.
 */
const byProduct = `WithProduct WithProductGroup WithProductCategory WithProductBrand WithProductDrug WithProductMfr`;
const byAccount = `WithAccount WithAccountGroup`;
const byPlace = `WithArea WithCity WithState WithCountry WithZone`;
const ofAccounts = `Normal ${byAccount} ${byProduct}`;
const ofProducts = `Normal ${byAccount} WithAccountSubgroup ${byPlace} WithSalesPerson`;

const dimensions = {
  AccountWise: byProduct,
  AccountGroupWise: `Normal ${byProduct}`,
  AccountSubgroupWise: ofAccounts,
  AreaWise: ofAccounts,
  CityWise: ofAccounts,
  StateWise: ofAccounts,
  CountryWise: ofAccounts,
  ZoneWise: ofAccounts,
  SalesPersonWise: `
    Normal ${byAccount} WithAccountSubgroup ${byPlace} WithProduct WithProductGroup WithProductGroupWithAccount
    WithProductCategory WithProductBrand WithProductBrandWithAccount WithProductDrug WithProductMfr
  `,
  ProductWise: ofProducts,
  ProductGroupWise: ofProducts,
  ProductCategoryWise: ofProducts,
  ProductBrandWise: ofProducts,
  ProductDrugWise: ofProducts,
  ProductMfrWise: ofProducts,
};
export type Dimension = keyof typeof dimensions;

/** The screens of each dimension, in the order of the menu. */
export const analyses = Object.fromEntries(
  Object.entries(dimensions).map(([dimension, variants]) => [
    dimension,
    variants
      .trim()
      .split(/\s+/)
      .map((variant) => dimension + variant),
  ]),
) as Record<Dimension, Screen[]>;

/** The analyses that take the trade as a whole. */
export const overviews: readonly Screen[] = [
  'BusinessSummary',
  'TopNReports',
  'TradingMonthlyAnalysis',
  'FreeQtyAnalysis',
  'PurchaseVsSales',
  'TradingHistory',
  'VendorPerformance',
];
