import type { Route, Routes } from '@angular/router';
import { addressOf, type Place, pathsOf, screenOf } from '../../core/constants/addresses.ts';
import { lookupLists } from '../../core/constants/lookup-lists.ts';
import { ScreenNames } from '../../core/constants/screen-names.ts';
import { idOf } from '../../core/constants/screens.ts';
import { ComboTypes } from '../../core/constants/vocabulary.ts';
import { recordsAgree } from '../../shared/holds-work.ts';
import { outline } from '../../shared/outlines/dialog.ts';

/** The screens of this area, each loaded when it is first opened. */
const screens = {
  AccountMasterComponent: () => import('./accounts/account-master.ts').then((m) => m.AccountMasterComponent),
  ScripMasterComponent: () => import('./scrip-master.ts').then((m) => m.ScripMasterComponent),
  ContractMasterComponent: () => import('./contracts/contract-master.ts').then((m) => m.ContractMasterComponent),
  NewsMasterComponent: () => import('./contracts/news-master.ts').then((m) => m.NewsMasterComponent),
  FAQMasterComponent: () => import('./contracts/faq-master.ts').then((m) => m.FAQMasterComponent),
  AppointmentMasterComponent: outline,
  AssetMasterComponent: outline,
  BudgetMasterComponent: outline,
  MergeComponent: () => import('../../shared/dialogs/merge.ts').then((m) => m.MergeComponent),
  GiftMasterComponent: outline,
  GiftVoucherComponent: outline,
  LanguageConversionComponent: outline,
  SchemeMasterComponent: outline,
  CostCenterComponent: () => import('./cost-center.ts').then((m) => m.CostCenterComponent),
  ComboMasterComponent: () => import('./combo-master.ts').then((m) => m.ComboMasterComponent),
  TargetMasterComponent: outline,
  CardIssueComponent: outline,
  CardMasterComponent: outline,
  CouponDetailsComponent: outline,
  BOMComponent: () => import('./products/bill-of-materials.ts').then((m) => m.BOMComponent),
  PriceListComponent: () => import('./prices/price-list.ts').then((m) => m.PriceListComponent),
  MatrixMasterComponent: () => import('./products/matrix-master.ts').then((m) => m.MatrixMasterComponent),
  MatrixListComponent: () => import('./products/matrix-list.ts').then((m) => m.MatrixListComponent),
  MatrixDetailsComponent: () => import('./products/matrix-details.ts').then((m) => m.MatrixDetailsComponent),
  ProductMasterComponent: () => import('./products/product-master.ts').then((m) => m.ProductMasterComponent),
  ProjectMasterComponent: () => import('./contracts/project-master.ts').then((m) => m.ProjectMasterComponent),
  TransportMasterComponent: () => import('./transport-master.ts').then((m) => m.TransportMasterComponent),
  AccountGroupMasterComponent: () => import('./account-group-master.ts').then((m) => m.AccountGroupMasterComponent),
  SalesPersonMasterComponent: () => import('./sales-person-master.ts').then((m) => m.SalesPersonMasterComponent),
  TaxStructureComponent: outline,
  GSTMasterComponent: () => import('./gst-master.ts').then((m) => m.GSTMasterComponent),
  CurrencyMasterComponent: () => import('./prices/currency-master.ts').then((m) => m.CurrencyMasterComponent),
  ClosingStockComponent: () => import('./closing-stock.ts').then((m) => m.ClosingStockComponent),
  ModeOfPaymentMasterComponent: () => import('./payment-mode-master.ts').then((m) => m.ModeOfPaymentMasterComponent),
};

type Row = readonly [component: keyof typeof screens, place: Place, caption: string];

/** These screens name the window as well. */
const named: readonly Row[] = [
  ['AccountMasterComponent', 'Customer', 'Customers'],
  ['ScripMasterComponent', 'ShareScripMaster', 'Scrip Master'],
  ['AccountMasterComponent', 'AccountMaster', 'Account Master'],
  ['ContractMasterComponent', 'ContractMaster', 'Contract Master'],
  ['NewsMasterComponent', 'NewsMaster', 'News Master'],
  ['FAQMasterComponent', 'FAQMaster', 'FAQ Master'],
  ['AppointmentMasterComponent', 'AppointmentMaster', 'Appointments'],
  ['AccountMasterComponent', 'Vendor', 'Vendors'],
  ['AssetMasterComponent', 'AssetMaster', 'Asset Master'],
  ['BudgetMasterComponent', 'BudgetSetup', 'Budget Setup'],
  ['MergeComponent', 'Merge', 'Merge'],
  ['GiftMasterComponent', 'GiftMaster', 'Gift master'],
  ['GiftVoucherComponent', 'GiftVoucherIssue', 'Gift voucher'],
  ['LanguageConversionComponent', 'Language', 'language'],
  ['SchemeMasterComponent', 'SchemeReport', 'scheme'],
  ['CostCenterComponent', 'CostCenters', 'Cost Center'],
  ['TargetMasterComponent', 'TargetSetup', 'Target Master'],
  ['CardIssueComponent', 'CardIssue', 'CardIssue'],
  ['CardMasterComponent', 'CardMaster', 'CardMaster'],
  ['CouponDetailsComponent', 'CouponDetails', 'coupon'],
  ['BOMComponent', 'BOM', 'Bill Of Material'],
  ['PriceListComponent', 'PriceList', 'PriceList'],
  ['MatrixMasterComponent', 'ProductMatrixMaster', 'Matrix Master'],
  ['MatrixListComponent', 'ProductMatrixLists', 'Matrix List'],
  ['MatrixDetailsComponent', 'ProductMatrixDetails', 'Matrix Details'],
  ['AccountMasterComponent', 'OtherAccounts', 'General Ledger'],
];

/** These leave the window's title alone. */
const unnamed: readonly Row[] = [
  ['ProductMasterComponent', 'ProductMaster', 'Products'],
  ['ProjectMasterComponent', 'ProjectMaster', 'Project Master'],
  ['TransportMasterComponent', 'Transport', 'Transport'],
  ['AccountGroupMasterComponent', 'AccountGroups', 'Account Groups'],
  ['SalesPersonMasterComponent', 'Employee', 'Sales Person / Agent'],
  ['TaxStructureComponent', 'Taxation', 'Tax Structure'],
  ['TaxStructureComponent', 'ExciseMaster', 'Excise Master'],
  ['GSTMasterComponent', 'GSTMaster', 'GST Master'],
  ['CurrencyMasterComponent', 'Currencies', 'Currencies'],
  ['ClosingStockComponent', 'ClosingStock', 'Closing Stock'],
];

function open([component, place]: Row, data: Route['data']): Route {
  const screen = screenOf(place);
  const [[path]] = pathsOf(place);
  return {
    path,
    loadComponent: screens[component],
    canDeactivate: [recordsAgree],
    data: { ...data, ...(screen && { ScreenID: idOf(screen) }) },
  };
}

export const MastersRoutes: Routes = [
  ...named.map((row) => open(row, { ScreenTitle: row[2] })),
  ...unnamed.map((row) => open(row, { title: row[2] })),
  ...lookupLists.map(([screen, title, ComboType]) =>
    open(['ComboMasterComponent', screen, title], { title, ...(ComboType && { ComboType }) }),
  ),
  open(['ModeOfPaymentMasterComponent', 'ModesOfPayment', ''], {
    title: ScreenNames.ModesOfPayment,
    ComboType: ComboTypes.ModeOfPayment,
  }),
  { path: 'giftreport', redirectTo: addressOf('GiftVoucherReport') },
];
