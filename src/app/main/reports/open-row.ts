import { ZeroIfNull } from '../../core/session/values.ts';
import type { Data } from '../../kit/data.ts';
import { batchMaster } from '../../shared/batches/batch-dialog.ts';
import type { Layout } from '../../shared/report/layout.ts';
import type { RegisterComponent } from './register.ts';

/** Which voucher a cell stands for, where both sides stand in one row. */
const sides: Record<string, string> = {
  Credit: 'CrVouID',
  CreditDescription: 'CrVouID',
  Debit: 'DrVouID',
  DebitDescription: 'DrVouID',
  InvoiceNo: 'InVouID',
  OutInvNo: 'OutVouID',
};

/** Cells that name a batch, whatever else their row is about. */
const batchFields = ['Batch', 'BatchName', 'BatchNo'];

/** Opens what a row stands for: a task, a contract, a batch, a voucher, or the report that the server finds behind it. */
export async function openRow(
  screen: RegisterComponent,
  row: Data,
  field: string,
  { cellOpen: byCell, ofBatches }: Layout,
): Promise<void> {
  const { app, reports, ScreenID, state } = screen;
  if (app.IsAccountLogin || !(await screen.rights.allows('CanDrill'))) return;
  state.DTO.ColumnName = field;
  const has = (name: string) => ZeroIfNull(row[name]) > 0;
  if (has('TaskID')) return reports.ShowProjectTask(row);
  if (has('ContractID')) return reports.ShowContract(row);
  if (has('BatchID') && (ofBatches || batchFields.includes(field))) {
    await screen.dialogs.open(batchMaster, { BatchID: row.BatchID });
    return;
  }
  const voucher = byCell ? (sides[field] ?? '') : 'VouID';
  if (has(voucher)) return reports.ShowVoucher(row[voucher]);
  await reports.OpenDrillDownReport(ScreenID, state.DTO, row);
}
