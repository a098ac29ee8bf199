import type { Type } from '@angular/core';
import type { Routes } from '@angular/router';
import { captionOf, idOf, type Screen } from '../../core/constants/screens.ts';
import { analyses, analysisPath, overviews } from '../../layout/menu/analyses.ts';
import { documents, others, registers, reports } from './addresses.ts';

const notBuilt = (): Promise<Type<unknown>> => import('../../shared/not-built.ts').then((m) => m.NotBuiltComponent);

/** The screens of this area, each loaded when it is first opened. */
const screens = {
  VoucherComponent: () => import('./page/voucher.ts').then((m) => m.VoucherComponent),
  MobileVoucherComponent: notBuilt,
  RegisterComponent: () => import('../reports/register.ts').then((m) => m.RegisterComponent),
  MobileRegisterComponent: notBuilt,
  JobCardComponent: notBuilt,
  StockJournalComponent: notBuilt,
  ProductionComponent: notBuilt,
  ReceiptPaymentComponent: notBuilt,
  JournalComponent: notBuilt,
  CreditDebitNoteComponent: notBuilt,
  GstVoucherComponent: notBuilt,
  RefAdjustmentComponent: notBuilt,
  OpeningBalanceComponent: notBuilt,
  PendingBrsComponent: notBuilt,
  ChequeReturnComponent: notBuilt,
  PdcToVoucherComponent: notBuilt,
  BankReconciliationComponent: notBuilt,
  YearEndProcessComponent: notBuilt,
  PosComponent: notBuilt,
  MobilePosComponent: notBuilt,
  TablesComponent: notBuilt,
  KotComponent: notBuilt,
  BatchDetailsComponent: notBuilt,
  MopJewelComponent: notBuilt,
  MopJewelReceiptComponent: notBuilt,
  MopJewelRateCutComponent: notBuilt,
  PointAddLessComponent: notBuilt,
  BarcodePrintingComponent: notBuilt,
  TaskMasterComponent: notBuilt,
  SharePlaceholderComponent: () => import('./share-placeholder.ts').then((m) => m.SharePlaceholderComponent),
};
export type VouchersScreen = keyof typeof screens;

/** Voucher screens hold what was typed in `VForm`. */
const mayLeave = ({ VForm }: { VForm?: { mayLeave(): Promise<boolean> } }) => VForm?.mayLeave() ?? true;

function open(
  component: VouchersScreen,
  screen: Screen | '',
  voucherType: string,
  addresses: string,
  caption = screen && captionOf(screen),
  more = {},
): Routes {
  const data = {
    ...(voucherType && { VoucherType: voucherType }),
    ...(screen && { ScreenID: idOf(screen) }),
    ...(caption && { ScreenTitle: caption }),
    ...more,
  };
  const paths = addresses.split(' ').filter(Boolean);
  return paths.map((path) => ({ path, loadComponent: screens[component], data, canDeactivate: [mayLeave] }));
}

export const VouchersRoutes: Routes = [
  ...documents.flatMap(([screen, type, paths, onPhones = '', caption]) => [
    ...open('VoucherComponent', screen, type, paths, caption),
    ...open('MobileVoucherComponent', screen, type, onPhones, caption),
  ]),
  ...registers.flatMap(([screen, type, paths, onPhones = '', caption]) => [
    ...open('RegisterComponent', screen, type, paths, caption),
    ...open('MobileRegisterComponent', screen, type, onPhones, caption),
  ]),
  ...[...overviews, ...reports, ...Object.values(analyses).flat()].flatMap((screen) =>
    open('RegisterComponent', screen, '', analysisPath(screen)),
  ),
  ...others.flatMap((row) => open(...row)),
];
