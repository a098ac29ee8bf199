import { Service } from '@angular/core';
import type { Call } from './call.ts';
import { answer } from './post.ts';
import { serviceOf } from './service.ts';
import { voucherOperations } from './voucher-operations.ts';

const purchaseSide = [
  'Opening Stock',
  'Purchase',
  'Purchase Order',
  'Stock Inward',
  'Purchase Quotation',
  'Purchase Return',
  'Receive From Jobber',
  'Issue To Jobber',
  'Purchase Challan',
  'Purchase Challan Return',
  'Rejection Out',
  'Work Order Issue',
  'Purchase Requisition',
];

/** Voucher entry: lists and numbers, calculation, the dialogs' rows, saving, printing, and the restaurant's tickets. */
@Service()
export class VoucherService extends serviceOf(voucherOperations) {
  IsMainTransactionTypeSale(voucherType: string): boolean {
    return !purchaseSide.includes(voucherType);
  }

  /** The one operation that only reads an address: no body, no header. */
  override getUserClaims = (): Call => ({
    operation: 'GetUserClaims',
    reply: 'plain',
    send: async () => answer(await fetch(`${this.app.API_ENDPOINT}api/GetUserClaims`, { credentials: 'omit' })),
  });
}
