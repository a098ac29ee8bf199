import type { Data } from '../../kit/data.ts';
import { dashedDay } from '../../kit/dates.ts';

/** Of which days a report tells. One that knows no first day tells how things stand on the last one. */
export const periodOf = ({ FromDate, ToDate }: Data, { NotOffered = [] }: Data): string =>
  NotOffered.includes('FromDate')
    ? `As on ${dashedDay(ToDate)}`
    : `From ${dashedDay(FromDate)} to ${dashedDay(ToDate)}`;
