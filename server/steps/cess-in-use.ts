import type { Records } from './records.ts';

/** The GST setup decides whether cess is charged. It asked for that before it did, so books that charge some go on. */
export function cessInUse(records: Records): void {
  const carried = records.list('GSTRate').some((rate) => Number(rate.Tax3Rate) > 0);
  records.change('Setting', (setting) => {
    if (carried && setting.Company) setting.Company.EnableTax3 = true;
  });
}
