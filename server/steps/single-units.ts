import type { Records } from './records.ts';

/** Where products have one unit, nobody stops at it in a row of a voucher. Books that never said so get that, too. */
export function singleUnits(records: Records): void {
  records.change('Setting', (setting) => {
    setting.Company = { EnableGeneralInventory: true, ...setting.Company };
  });
}
