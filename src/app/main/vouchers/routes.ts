import { inject } from '@angular/core';
import type { Route, Routes } from '@angular/router';
import { type Place, pathsOf, screenOf } from '../../core/constants/addresses.ts';
import { captionOf, idOf } from '../../core/constants/screens.ts';
import { Dialogs } from '../../kit/dialog/dialogs.ts';
import { Messages } from '../../kit/dialog/messages.ts';
import { live } from '../../kit/live.ts';
import { analyses, overviews } from '../../layout/menu/analyses.ts';
import { holdingWork, recordsAgree } from '../../shared/holds-work.ts';
import { outline } from '../../shared/outlines/dialog.ts';
import { documents, others, registers, reports } from './screens.ts';

/** The layouts from which the voucher page draws its screens. */
const layouts = {
  invoice: () => import('./page/invoice.ts').then((m) => m.invoice),
  receipt: () => import('./accounting/receipt.ts').then((m) => m.receipt),
  counter: () => import('./counter/counter.ts').then((m) => m.counter),
  phoneCounter: () => import('./phone/phone-counter.ts').then((m) => m.phoneCounter),
  touchCounter: () => import('./counter/touch-counter.ts').then((m) => m.touchCounter),
  appointment: () => import('./counter/touch-counter.ts').then((m) => m.appointment),
  journal: () => import('./accounting/journal.ts').then((m) => m.journal),
  note: () => import('./accounting/note.ts').then((m) => m.note),
  gstJournal: () => import('./accounting/gst-journal.ts').then((m) => m.gstJournal),
  openingBalance: () => import('./accounting/opening-balance.ts').then((m) => m.openingBalance),
  stockJournal: () => import('./stock/stock-journal.ts').then((m) => m.stockJournal),
  physicalStock: () => import('./stock/stock-journal.ts').then((m) => m.physicalStock),
  jobCard: () => import('./stock/job-card.ts').then((m) => m.jobCard),
  production: () => import('./stock/production.ts').then((m) => m.production),
  referenceAdjustment: () => import('./accounting/reference-adjustment.ts').then((m) => m.referenceAdjustment),
};
type Layout = keyof typeof layouts;

/** The other screens of this area. Each is loaded when it is first opened. */
const screens = {
  RegisterComponent: () => import('../reports/register.ts').then((m) => m.RegisterComponent),
  MobileRegisterComponent: () => import('../reports/phone/mobile-register.ts').then((m) => m.MobileRegisterComponent),
  PendingBrsComponent: () => import('./accounting/pending-bank-entries.ts').then((m) => m.PendingBrsComponent),
  ChequeReturnComponent: () => import('./accounting/cheque-return.ts').then((m) => m.ChequeReturnComponent),
  PdcToVoucherComponent: () => import('./accounting/post-dated-cheques.ts').then((m) => m.PdcToVoucherComponent),
  BankReconciliationComponent: () =>
    import('./accounting/bank-reconciliation.ts').then((m) => m.BankReconciliationComponent),
  YearEndProcessComponent: () => import('./accounting/year-end.ts').then((m) => m.YearEndProcessComponent),
  TablesComponent: () => import('./kitchen/tables.ts').then((m) => m.TablesComponent),
  BatchDetailsComponent: () => import('./phone/batch-details.ts').then((m) => m.BatchDetailsComponent),
  MopJewelComponent: outline,
  MopJewelReceiptComponent: outline,
  MopJewelRateCutComponent: outline,
  PointAddLessComponent: outline,
  BarcodePrintingComponent: () => import('../reports/labels.ts').then((m) => m.BarcodePrintingComponent),
  TaskMasterComponent: () => import('../masters/contracts/task-master.ts').then((m) => m.TaskMasterComponent),
  SharePlaceholderComponent: () => import('./share-placeholder.ts').then((m) => m.SharePlaceholderComponent),
};
/** Those that may hold what nobody has saved yet. */
const working = {
  KotComponent: () => import('./kitchen/kot.ts').then((m) => m.KotComponent),
};
export type VouchersScreen = Layout | keyof typeof screens | keyof typeof working;

const page = () => import('./page/voucher-page.ts').then((m) => m.VoucherPage);

/** The voucher page with one of its layouts. The router asks for the page only once it has the layout: begin with both. */
const drawn = (layout: Layout): Route => ({
  ...holdingWork(page),
  resolve: { layout: () => (void page(), layouts[layout]()) },
});

const show = (screen: VouchersScreen): Route => {
  if (screen in layouts) return drawn(screen as Layout);
  if (screen in working) return holdingWork(working[screen as keyof typeof working]);
  return { loadComponent: screens[screen as keyof typeof screens], canDeactivate: [recordsAgree] };
};

/** Opens "Other Details" without a voucher: whatever is typed there is gone afterwards. */
function detailsOfNone() {
  const [dialogs, messages] = [inject(Dialogs), inject(Messages)];
  return async () => {
    const { askInDialogs } = await import('./dialogs/questions.ts');
    const question = { details: live({}), locked: false, isExport: false, date: undefined, transports: [] };
    await askInDialogs(dialogs).otherDetails(question);
    await messages.alert('in close', 'info');
  };
}

/** The routes of a place, those of phones with the second screen where there are two. */
function open(
  shows: VouchersScreen | readonly [onDesktops: VouchersScreen, onPhones: VouchersScreen],
  place: Place,
  voucherType = '',
  caption?: string,
  more?: object,
): Routes {
  const screen = screenOf(place);
  const title = caption ?? (screen && captionOf(screen));
  const data = {
    ...(voucherType && { VoucherType: voucherType }),
    ...(screen && { ScreenID: idOf(screen) }),
    ...(title && { ScreenTitle: title }),
  };
  const [first, second = first] = [shows].flat();
  const [onDesktops, onPhones] = pathsOf(place);
  return [
    ...onDesktops.map((path) => ({ ...show(first), path, data: { ...data, ...more } })),
    ...onPhones.map((path) => ({ ...show(second), path, data })),
  ];
}

/** These reports are too wide for a card: phones show them as desktops do. */
const tablesOnly: readonly Place[] = [
  'SalesQuotationRegister',
  'PurchaseQuotationRegister',
  'PendingSalesQuotations',
  'PendingPurchaseQuotation',
  'CollectionBook',
  'GroupLedger',
  'BalanceSheet',
];
const report = (place: Place, ...more: [voucherType?: string, caption?: string, more?: object]): Routes =>
  open(
    ['RegisterComponent', tablesOnly.includes(place) ? 'RegisterComponent' : 'MobileRegisterComponent'],
    place,
    ...more,
  );

export const VouchersRoutes: Routes = [
  ...documents.flatMap((row) => open('invoice', ...row)),
  ...registers.flatMap((row) => report(...row)),
  ...[...overviews, ...reports, ...Object.values(analyses).flat()].flatMap((screen) => report(screen)),
  ...others.flatMap((row) => open(...row)),
  // Laid out only, and in no menu.
  { path: 'load_receipt', loadComponent: outline, data: { ScreenTitle: 'Load Receipt' } },
  {
    path: 'voucher_design',
    loadComponent: outline,
    data: { ScreenTitle: 'Voucher Design' },
    resolve: { 'Other Details': detailsOfNone },
  },
  { path: 'bulk_update', loadComponent: outline, data: { ScreenTitle: 'Bulk Update' } },
  { path: 'cash_account', loadComponent: outline, data: { ScreenTitle: 'Cash Account' } },
];
