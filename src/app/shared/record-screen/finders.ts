import { RptDTO } from '../../core/records/report.ts';
import { ZeroIfNull } from '../../core/session/values.ts';
import { type Data, read } from '../../kit/data.ts';
import { gridSearch, searchList } from '../dialogs/searches.ts';
import type { RecordScreen } from './record-screen.ts';

/** The name that somebody began to type for a new record; a stored one is not what he looks for. */
const begun = (screen: RecordScreen, typed: string): string => (screen.id ? '' : typed);

/** Finds a record of a kind in the grid search. */
export const inGrid =
  (SearchListType: string, filter?: (screen: RecordScreen) => Data) =>
  async (screen: RecordScreen, typed: string): Promise<number | undefined> => {
    const record = { ...RptDTO(), SearchListType, SingleSelectionMode: true, ...filter?.(screen) };
    return (await screen.dialogs.open(gridSearch, { record, typed: begun(screen, typed) }))?.ID;
  };

/** Finds a record of a kind in its whole list; `id` is the path of its id in what the list answers. */
export const inList =
  (SearchListType: string, id: string) =>
  async (screen: RecordScreen, typed: string): Promise<number | undefined> => {
    const SearchValue = begun(screen, typed);
    const record = { ...RptDTO(), SearchListType, SingleSelectionMode: true, SearchValue };
    const choice = await screen.dialogs.open(searchList, record);
    return choice && ZeroIfNull(read(choice, id));
  };
