import type { RptDTO } from '../../core/records/report.ts';
import type { Data } from '../../kit/data.ts';
import { dialogKind } from '../../kit/dialog/dialog.ts';

/** The parameters and layout record of a report's screen. */
export interface OptionsDialogData {
  DTO: RptDTO;
  RDTO: Data;
  ScreenID: number;
}

/** Answers the changed parameters. */
export const reportOptions = dialogKind<OptionsDialogData, RptDTO>({
  title: 'Options',
  size: ['80vw', '92vh'],
  load: () => import('./options.ts').then((m) => m.ReportOptionsDialog),
});
