import type { RptDTO } from '../../core/records/report.ts';
import { isOn } from '../../kit/data.ts';
import { toDate } from '../../kit/dates.ts';
import { bare } from '../../kit/live.ts';
import { isScreen } from '../../shared/report/kinds.ts';

/** The check box and the number field above a report mean something else on some screens. */
export function prepare(screen: number, DTO: RptDTO): void {
  const ticked = isOn(DTO.ChkProductWise);
  if (isScreen(screen, 'TopNReports')) DTO.TopBottomValue = DTO.DueDays;
  if (isScreen(screen, 'PendingProforma')) DTO.ShowPendingOnly = !ticked;
  if (isScreen(screen, 'InterestCalculation')) DTO.ApplyMasterInterestRates = !ticked;
  if (isScreen(screen, 'TrackReport', 'BatchMovement')) DTO.ShowSummaryOnly = ticked;
}

/** The request's own copy names the days alone, so that no time of day moves the period. */
export function withDays(DTO: RptDTO): RptDTO {
  const day = (value: unknown) => {
    const date = toDate(value);
    return date && new Date(Date.UTC(date.getFullYear(), date.getMonth(), date.getDate())).toISOString();
  };
  return { ...bare(DTO), FromDate: day(DTO.FromDate), ToDate: day(DTO.ToDate) };
}
