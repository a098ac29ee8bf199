import type { Data } from '../../kit/data.ts';
import { dashedDay } from '../../kit/dates.ts';
import { optionPages, pagesOf } from './option-pages.ts';

/*
 * What a report is about, as it stands above it: on the screen, on paper, in the workbook and in the names of files. Whoever
 * finds the paper later has to know what was left out.
 */

/** Of which days a report tells. One that knows no first day tells how things stand on the last one. */
export function periodOf({ FromDate, ToDate, OnlyMonth }: Data, { NotOffered = [] }: Data): string {
  if (NotOffered.includes('FromDate')) return `As on ${dashedDay(ToDate)}`;
  const month = OnlyMonth && new Date(2000, Number(OnlyMonth) - 1).toLocaleString('en', { month: 'long' });
  return `From ${dashedDay(FromDate)} to ${dashedDay(ToDate)}${month ? `, ${month} only` : ''}`;
}

/** Whoever chose hundreds of entries still wants to see the report below them. */
export const shortened = (names: string): string =>
  names.length > 120 ? `${names.slice(0, 120).replace(/,[^,]*$/, '')} …` : names;

/**
 * By whom and what a report is filtered, such as "City: Madurai". It may have been opened for something that nobody can choose on
 * its own pages, and these know best what they call their fields.
 */
export function filtersOf(screen: number, DTO: Data, RDTO: Data): string[] {
  const pages = [...optionPages, ...pagesOf(screen, RDTO, false)];
  const fields = pages.flatMap(({ groups }) => groups.flatMap((group) => group.fields));
  const chosen = new Map(
    fields.filter(({ path, several }) => several && DTO[path]).map((field) => [field.path, field]),
  );
  return [...chosen.values()].map(({ path, caption }) => {
    const name = typeof caption === 'function' ? caption({ DTO, RDTO }) : caption;
    return `${name}: ${shortened(String(DTO[path]))}`;
  });
}

/** The name of a file with a report. Those of two accounts, companies, GST numbers or years can lie in one folder. */
export function fileNameOf(title: string, company: string, DTO: Data, RDTO: Data): string {
  const about = [DTO.OwnGSTNo, DTO.SelectedAccountNames, DTO.SelectedProductNames, DTO.SelectedLocationNames].filter(
    (names) => names && names.length <= 50,
  );
  return [title, ...about, DTO.SelectedCompanyNames || company, periodOf(DTO, RDTO)].filter(Boolean).join(', ');
}
