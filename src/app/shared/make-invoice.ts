import type { Router } from '@angular/router';
import type { Ask } from '../core/ask.ts';
import type { VoucherService } from '../core/calls/voucher-service.ts';
import { addressOf } from '../core/constants/addresses.ts';
import { captionOf, idOf, type Screen } from '../core/constants/screens.ts';
import { kindOf } from '../core/constants/voucher-kinds.ts';
import type { AppService } from '../core/session/app-service.ts';
import { isOn } from '../kit/data.ts';
import type { Messages } from '../kit/dialog/messages.ts';

/** The voucher with which another one goes on, as far as the new one tells of it. */
interface Source {
  VouID: number;
  VoucherType: string;
  /** Its number and day. */
  PONo?: string;
  PODate?: string | Date | null;
  /** Entered at the point of sale, where it goes on too. */
  pos?: boolean;
}

interface Tools {
  ask: Ask;
  app: AppService;
  messages: Messages;
  router: Router;
  service: VoucherService;
}

/** What the server answers in place of a screen where the person chooses between invoice and order. */
const eitherOr = { Sales: 11111, Purchase: 22222 };

/**
 * Opens the screen that goes on with a voucher, with a new one that takes over its rows. `stay` begins that one where the
 * screen is there already: an order can go on as another order.
 */
export async function makeInvoice(tools: Tools, source: Source, stay?: () => unknown): Promise<void> {
  const { ask, app, messages, router, service } = tools;
  const { VouID, VoucherType, PONo = '', PODate } = source;
  const reply = await ask(service.MakeInvoice(VouID));
  if (!reply) return;
  const wanted = await targetOf(messages, source, reply.ScreenID, isOn(reply.IsUsed));
  if (!wanted) return messages.alert('This voucher cannot be converted.');
  const target = openedOf(app, wanted);
  if (!target) return messages.alert(`Your role does not open "${captionOf(wanted)}".`);
  Object.assign(app, {
    ImportVouID: VouID,
    ImportCompanyID: app.Company.CompanyID,
    ImportVoucherType: VoucherType,
    ImportPONo: PONo,
    ImportPODate: PODate,
  });
  const address = addressOf(target);
  if (address === router.url) await stay?.();
  else if (!(await router.navigateByUrl(address))) app.ImportVouID = 0;
}

/** Bills are written at the counter or at the desk. Whose role opens one of these alone goes on there. */
function openedOf(app: AppService, wanted: Screen): Screen | undefined {
  const bills: Screen[] = ['Sales', 'POS'];
  const screens = [wanted, ...(bills.includes(wanted) ? bills : [])];
  return screens.find((screen) => app.opens(screen));
}

/** The screen that goes on with a voucher; undefined when there is none. */
async function targetOf(
  messages: Messages,
  { VoucherType, pos }: Source,
  screenID: number,
  used: boolean,
): Promise<Screen | undefined> {
  const kind = kindOf({ VoucherType });
  const choose = (text: string, title = 'Select Conversion Option') => messages.confirm(title, text, ['Yes', 'No']);
  if (!kind?.becomes) return undefined;
  if (kind.name === 'Sale Challan' && pos) {
    if (!used) return undefined;
    const text = 'Select <<Yes>> For POS Voucher, Select <<No>> For Wholesale Voucher.';
    return (await choose(text, 'Conversion Option')) ? 'POS' : 'Sales';
  }
  const invoice = kind.trade === 'sells' ? 'Sales' : 'Purchase';
  const isInvoice =
    screenID === eitherOr[invoice]
      ? await choose(`Select <<Yes>> for ${invoice}, <<No>> for Order`)
      : screenID === idOf(invoice);
  if (isInvoice) return invoice === 'Sales' && pos ? 'POS' : invoice;
  if (invoice === 'Purchase') return 'PurchaseOrder';
  return screenID === idOf('SalesChallan') ? 'SalesChallan' : 'SalesOrder';
}
