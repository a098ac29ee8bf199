import type { PrintViewDTO } from '../../core/records/voucher-dialogs.ts';
import { dialogKind } from '../../kit/dialog/dialog.ts';

export interface Printed extends PrintViewDTO {
  /** Goes on to the printer by itself. */
  direct: boolean;
  /** It is a voucher that the person may mail. */
  canEmail?: boolean;
}

/** Shows a document that the server has made, before it goes to the printer. */
export const printPreview = dialogKind<Printed, true>({
  title: 'Print Preview',
  size: ['100vw', '100vh'],
  load: () => import('./print-view.ts').then((m) => m.PrintViewDialog),
});
