/*
 * Pins down what other code relies on in the record makers and screen tables: how many fields are
 * preset, what JSON keeps, that sampled records share nothing nested, and that screen numbers are
 * unique.
 */
import { ScreenIDs } from '../constants/screen-ids.ts';
import { ScreenNames } from '../constants/screen-names.ts';
import { RegDTO } from './report-layout.ts';
import { RptDTO } from './report.ts';
import { VVDTO } from './voucher-state.ts';
import { BMDDTO, BMDTO, LedgerEntryDTO } from './voucher.ts';

it('knows every field that the server expects of a new record', () => {
  // Counts preset names only: an optional interface field adds nothing, and a name preset twice
  // counts once. One more preset in RptDTO turns 703 into 704, to be changed here too.
  expect([VVDTO, RptDTO, RegDTO].map((make) => Object.keys(make()).length)).toEqual([623, 703, 221]);
});

it('leaves out what was never set and keeps what is known to be empty', () => {
  expect(JSON.stringify(BMDTO())).toBe('{}');
  expect(JSON.parse(JSON.stringify(BMDDTO()))).toHaveProperty('LRDate', null);
});

it('never shares nested records or lists', () => {
  const [one, other] = [LedgerEntryDTO(), LedgerEntryDTO()];
  one.AccountDTO.IsFixed = true;
  expect(other.AccountDTO.IsFixed).toBe(false);
  expect(VVDTO().ExpensesCombo).not.toBe(VVDTO().ExpensesCombo);
});

it('names every screen as people know it, by numbers that are unique', () => {
  expect(Object.keys(ScreenNames)).toHaveLength(937);
  expect([ScreenNames.StockSummary, ScreenNames.GSTMaster, ScreenNames.TopNReports, ScreenNames.OtherAccounts]).toEqual(
    ['Stock Summary', 'GST Master', 'Top N Reports', 'General Ledger'],
  );
  expect(new Set(Object.values(ScreenIDs)).size).toBe(Object.keys(ScreenIDs).length);
});
