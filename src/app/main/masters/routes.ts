import type { Type } from '@angular/core';
import type { Route, Routes } from '@angular/router';
import { lookupLists } from '../../core/constants/lookup-lists.ts';
import { ScreenNames } from '../../core/constants/screen-names.ts';
import { idOf, type Screen } from '../../core/constants/screens.ts';
import { ComboTypes } from '../../core/constants/vocabulary.ts';

const notBuilt = (): Promise<Type<unknown>> => import('../../shared/not-built.ts').then((m) => m.NotBuiltComponent);

/** The screens of this area, each loaded when it is first opened. */
const screens = {
  AccountMasterComponent: () => import('./accounts/account-master.ts').then((m) => m.AccountMasterComponent),
  ScripMasterComponent: () => import('./scrip-master.ts').then((m) => m.ScripMasterComponent),
  ContractMasterComponent: () => import('./contracts/contract-master.ts').then((m) => m.ContractMasterComponent),
  NewsMasterComponent: () => import('./contracts/news-master.ts').then((m) => m.NewsMasterComponent),
  FAQMasterComponent: () => import('./contracts/faq-master.ts').then((m) => m.FAQMasterComponent),
  AppointmentMasterComponent: notBuilt,
  AssetMasterComponent: notBuilt,
  BudgetMasterComponent: notBuilt,
  MergeComponent: () => import('../../shared/dialogs/merge.ts').then((m) => m.MergeComponent),
  GiftMasterComponent: notBuilt,
  GiftVoucherComponent: notBuilt,
  LanguageConversionComponent: notBuilt,
  SchemeMasterComponent: notBuilt,
  CostCenterComponent: () => import('./cost-center.ts').then((m) => m.CostCenterComponent),
  ComboMasterComponent: () => import('./combo-master.ts').then((m) => m.ComboMasterComponent),
  TargetMasterComponent: notBuilt,
  CardIssueComponent: notBuilt,
  CardMasterComponent: notBuilt,
  CouponDetailsComponent: notBuilt,
  BOMComponent: notBuilt,
  PriceListComponent: () => import('./prices/price-list.ts').then((m) => m.PriceListComponent),
  MatrixMasterComponent: () => import('./products/matrix-master.ts').then((m) => m.MatrixMasterComponent),
  MatrixListComponent: () => import('./products/matrix-list.ts').then((m) => m.MatrixListComponent),
  MatrixDetailsComponent: () => import('./products/matrix-details.ts').then((m) => m.MatrixDetailsComponent),
  ProductMasterComponent: () => import('./products/product-master.ts').then((m) => m.ProductMasterComponent),
  ProjectMasterComponent: () => import('./contracts/project-master.ts').then((m) => m.ProjectMasterComponent),
  TransportMasterComponent: () => import('./transport-master.ts').then((m) => m.TransportMasterComponent),
  AccountGroupMasterComponent: () => import('./account-group-master.ts').then((m) => m.AccountGroupMasterComponent),
  SalesPersonMasterComponent: () => import('./sales-person-master.ts').then((m) => m.SalesPersonMasterComponent),
  TaxStructureComponent: notBuilt,
  GSTMasterComponent: () => import('./gst-master.ts').then((m) => m.GSTMasterComponent),
  CurrencyMasterComponent: () => import('./prices/currency-master.ts').then((m) => m.CurrencyMasterComponent),
  ClosingStockComponent: () => import('./closing-stock.ts').then((m) => m.ClosingStockComponent),
  ModeOfPaymentMasterComponent: () => import('./payment-mode-master.ts').then((m) => m.ModeOfPaymentMasterComponent),
};

type Row = readonly [component: keyof typeof screens, screen: Screen | '', path: string, caption: string];

/** These screens name the window as well. */
const named: readonly Row[] = [
  ['AccountMasterComponent', 'Customer', 'customers', 'Customers'],
  ['ScripMasterComponent', 'ShareScripMaster', 'ScripMaster', 'Scrip Master'],
  ['AccountMasterComponent', 'AccountMaster', 'accounts', 'Account Master'],
  ['ContractMasterComponent', 'ContractMaster', 'contract', 'Contract Master'],
  ['NewsMasterComponent', 'NewsMaster', 'news', 'News Master'],
  ['FAQMasterComponent', 'FAQMaster', 'faq', 'FAQ Master'],
  ['AppointmentMasterComponent', '', 'appointment', 'Appointments'],
  ['AccountMasterComponent', 'Vendor', 'vendors', 'Vendors'],
  ['AssetMasterComponent', 'AssetMaster', 'assetmaster', 'Asset Master'],
  ['BudgetMasterComponent', 'BudgetSetup', 'budgetmaster', 'Budget Setup'],
  ['MergeComponent', 'Merge', 'merge', 'Merge'],
  ['GiftMasterComponent', 'GiftMaster', 'gift', 'Gift master'],
  ['GiftVoucherComponent', 'GiftVoucherIssue', 'giftvoucher', 'Gift voucher'],
  ['LanguageConversionComponent', 'Language', 'language', 'language'],
  ['SchemeMasterComponent', 'SchemeReport', 'scheme', 'scheme'],
  ['CostCenterComponent', 'CostCenters', 'costcenter', 'Cost Center'],
  ['TargetMasterComponent', 'TargetSetup', 'targetMaster', 'Target Master'],
  ['CardIssueComponent', 'CardIssue', 'CardIssue', 'CardIssue'],
  ['CardMasterComponent', 'CardMaster', 'CardMaster', 'CardMaster'],
  ['CouponDetailsComponent', 'CouponDetails', 'coupon', 'coupon'],
  ['BOMComponent', 'BOM', 'bom', 'Bill Of Material'],
  ['PriceListComponent', 'PriceList', 'pricelist', 'PriceList'],
  ['MatrixMasterComponent', 'ProductMatrixMaster', 'matrixMaster', 'Matrix Master'],
  ['MatrixListComponent', 'ProductMatrixLists', 'matrixList', 'Matrix List'],
  ['MatrixDetailsComponent', 'ProductMatrixDetails', 'matrixDetails', 'Matrix Details'],
  ['AccountMasterComponent', 'OtherAccounts', 'generalledger', 'General Ledger'],
];

/** These leave the window's title alone. */
const unnamed: readonly Row[] = [
  ['ProductMasterComponent', 'ProductMaster', 'products', 'Products'],
  ['ProjectMasterComponent', 'ProjectMaster', 'ProjectMaster', 'Project Master'],
  ['TransportMasterComponent', 'Transport', 'transport', 'Transport'],
  ['AccountGroupMasterComponent', 'AccountGroups', 'accountGroups', 'Account Groups'],
  ['SalesPersonMasterComponent', 'Employee', 'salesPerson', 'Sales Person / Agent'],
  ['TaxStructureComponent', 'Taxation', 'taxStructure', 'Tax Structure'],
  ['TaxStructureComponent', 'ExciseMaster', 'excise', 'Excise Master'],
  ['GSTMasterComponent', 'GSTMaster', 'GSTMaster', 'GST Master'],
  ['CurrencyMasterComponent', 'Currencies', 'currencies', 'Currencies'],
  ['ClosingStockComponent', 'ClosingStock', 'closingStock', 'Closing Stock'],
];

const open = ([component, screen, path]: Row, data: Route['data']): Route => ({
  path,
  loadComponent: screens[component],
  data: { ...data, ...(screen && { ScreenID: idOf(screen) }) },
});

export const MastersRoutes: Routes = [
  ...named.map((row) => open(row, { ScreenTitle: row[3] })),
  ...unnamed.map((row) => open(row, { title: row[3] })),
  ...lookupLists.map(([path, screen, title, ComboType]) =>
    open(['ComboMasterComponent', screen, path, title], { title, ...(ComboType && { ComboType }) }),
  ),
  open(['ModeOfPaymentMasterComponent', 'ModesOfPayment', 'modeOfPayment', ''], {
    title: ScreenNames.ModesOfPayment,
    ComboType: ComboTypes.ModeOfPayment,
  }),
  { path: 'giftreport', redirectTo: '/vouchers/giftVoucherReport' },
];
