import type { RptDTO } from '../../core/records/report.ts';
import type { Data } from '../../kit/data.ts';
import { dialogKind } from '../../kit/dialog/dialog.ts';

/** `RegisterType` names the group of settings, `VoucherTypeIDs` the voucher type or screen to which they belong. */
export const settingsGrid = dialogKind<RptDTO>({
  title: ({ ScreenTitle = 'Settings' }) => ScreenTitle,
  size: ['90vw', '94vh'],
  load: () => import('./settings-grid.ts').then((m) => m.CompanySettingsComponent),
});

/** Shows the voucher type that `VoucherTypeIDs` names; without one it begins with a new one. */
export const voucherTypeSetup = dialogKind<Partial<RptDTO>>({
  title: 'Voucher Type Setup',
  size: ['60vw'],
  load: () => import('./voucher-types.ts').then((m) => m.VoucherTypeSetupComponent),
});

/** The series is named, because several of a kind look alike. */
const titled =
  (title: string) =>
  ({ VoucherName }: Data): string =>
    `${title}: ${VoucherName}`;

/** These three belong to the voucher type that they get. */
export const printFormats = dialogKind<Data>({
  title: titled('Voucher Type Print'),
  size: ['90vw'],
  load: () => import('./print-formats.ts').then((m) => m.VoucherTypePrintComponent),
});
export const voucherNumbering = dialogKind<Data>({
  title: titled('Voucher Type'),
  size: ['60vw'],
  load: () => import('./numbering.ts').then((m) => m.VoucherSettingsComponent),
});
export const voucherExpenses = dialogKind<Data>({
  title: titled('Voucher Type Expenses'),
  size: ['60vw'],
  load: () => import('./expenses.ts').then((m) => m.VoucherExpensesComponent),
});
