import type { Records } from './records.ts';

/** Counters always sold a batch at its own rate. Now that all sales follow one setting, it says so from the start. */
export function batchRates(records: Records): void {
  records.change('Setting', (setting) => {
    setting.Company = { ...setting.Company, ApplyRatesFromProductMaster: true };
  });
}
