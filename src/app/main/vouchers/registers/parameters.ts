import type { RptDTO } from '../../../core/records/report.ts';
import { isOn } from '../../../kit/data.ts';
import { isScreen } from './kinds.ts';

/** The check box and the number field above a report mean something else on some screens. */
export function prepare(screen: number, DTO: RptDTO): void {
  const ticked = isOn(DTO['ChkProductWise']);
  if (isScreen(screen, 'TopNReports')) DTO['TopBottomValue'] = DTO['DueDays'];
  if (isScreen(screen, 'PendingProforma')) DTO['ShowPendingOnly'] = !ticked;
  if (isScreen(screen, 'InterestCalculation')) DTO['ApplyMasterInterestRates'] = !ticked;
  if (isScreen(screen, 'TrackReport', 'BatchMovement')) DTO['ShowSummaryOnly'] = ticked;
  if (isScreen(screen, 'StockSummary') && DTO.RegisterType === 'Detailed Stock Summary')
    for (const part of ['OpeningStock', 'GoodsInward', 'GoodsOutward', 'ClosingStock']) DTO[`Show${part}`] = true;
}
