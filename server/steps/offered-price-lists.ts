import type { Records } from './records.ts';

/** Accounts and vouchers offer price lists, unless somebody has decided otherwise. */
export function offeredPriceLists(records: Records): void {
  records.change('Setting', (setting) => {
    setting.Company = { EnablePriceList: true, ...setting.Company };
  });
}
