import type { Router } from '@angular/router';
import type { Ask } from '../core/ask.ts';
import type { VoucherService } from '../core/calls/voucher-service.ts';
import { ScreenIDs } from '../core/constants/screen-ids.ts';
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

const saleSide = ['Sale Order', 'Sale Challan', 'Sale Quotation', 'Proforma'];
const purchaseSide = ['Purchase Order', 'Purchase Challan', 'Purchase Quotation'];

/**
 * Opens the screen that goes on with a voucher, with a new one that takes over its rows. `stay` begins that one where the
 * screen is there already: an order can go on as another order.
 */
export async function makeInvoice(tools: Tools, source: Source, stay?: () => unknown): Promise<void> {
  const { ask, app, messages, router, service } = tools;
  const { VouID, VoucherType, PONo = '', PODate } = source;
  const reply = await ask(service.MakeInvoice(VouID));
  if (!reply) return;
  const route = await targetOf(messages, source, reply.ScreenID, isOn(reply.IsUsed));
  if (!route) return messages.alert('This voucher cannot be converted.');
  Object.assign(app, {
    ImportVouID: VouID,
    ImportVoucherType: VoucherType,
    ImportPONo: PONo,
    ImportPODate: PODate,
  });
  const address = `/vouchers/${route}`;
  if (address === router.url) await stay?.();
  else if (!(await router.navigateByUrl(address))) app.ImportVouID = 0;
}

/** The screen that goes on with a voucher; undefined when there is none. */
async function targetOf(
  messages: Messages,
  { VoucherType, pos }: Source,
  screenID: number,
  used: boolean,
): Promise<string | undefined> {
  const choose = (text: string, title = 'Select Conversion Option') => messages.confirm(title, text, ['Yes', 'No']);
  if (VoucherType === 'Sale Challan' && pos) {
    if (!used) return undefined;
    const answer = await choose(
      'Select <<Yes>> For POS Voucher, Select <<No>> For Wholesale Voucher.',
      'Conversion Option',
    );
    return answer ? 'pos' : 'saleInvoice';
  }
  if (saleSide.includes(VoucherType)) {
    const sale =
      screenID === 11111
        ? await choose('Select <<Yes>> for Sales, <<No>> for Order')
        : screenID === ScreenIDs.ID_ButtonSales;
    if (sale) return pos ? 'pos' : 'saleInvoice';
    return screenID === ScreenIDs.ID_ButtonSalesChallan ? 'saleChallan' : 'saleOrder';
  }
  if (purchaseSide.includes(VoucherType)) {
    const purchase =
      screenID === 22222
        ? await choose('Select <<Yes>> for Purchase, <<No>> for Order')
        : screenID === ScreenIDs.ID_ButtonPurchase;
    return purchase ? 'purchase' : 'purchase_order';
  }
  return undefined;
}
