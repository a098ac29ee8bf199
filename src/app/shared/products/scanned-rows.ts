import { inject } from '@angular/core';
import { VoucherService } from '../../core/calls/voucher-service.ts';
import { Keys, useScans } from '../../kit/keys.ts';
import type { RecordScreen } from '../record-screen/record-screen.ts';

/**
 * For records with a table of goods: what is scanned there gets a row, as in vouchers. `take` puts the product of the code into it.
 * Everywhere else, as in the name of a list, the code is typed.
 */
export function useScannedRows({ ask }: Pick<RecordScreen, 'ask'>, take: (ProductID: number) => unknown): void {
  const service = inject(VoucherService);
  const { waiting } = inject(Keys);
  useScans(async (code) => {
    if (!document.activeElement?.closest('kit-entry-row')) return waiting.typeCode(code);
    const found = await ask(service.GetProductByCode(code, false));
    if (found) await take(found.ProductID);
  });
}
