import type { VoucherKind } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { CommandFlag } from '../../../src/app/core/records/voucher-flags.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import type { Context } from '../../basics/context.ts';
import { may, type Right } from '../../masters/business/rights.ts';

const always = { CmdNewVisible: true, CmdPreviousVisible: true, CmdNextVisible: true };
/** The commands of a voucher that is being written, and of one that is only shown. */
export const newMode: Record<CommandFlag, boolean> = {
  ...always,
  CmdSaveVisible: true,
  CmdEditVisible: false,
  CmdCancelEditVisible: false,
  CmdPrintVisible: false,
  CmdDeleteVisible: false,
  CmdCancelVisible: false,
  CmdMakeInvoiceVisible: false,
  CmdPrintBarcodeVisible: false,
};
export const viewMode: Record<CommandFlag, boolean> = {
  ...newMode,
  CmdSaveVisible: false,
  CmdEditVisible: true,
  CmdPrintVisible: true,
  CmdDeleteVisible: true,
  CmdCancelVisible: true,
};

const needed: Partial<Record<CommandFlag, Right>> = {
  CmdSaveVisible: 'CanAdd',
  CmdNewVisible: 'CanAdd',
  CmdEditVisible: 'CanEdit',
  CmdPrintVisible: 'CanPrint',
  CmdDeleteVisible: 'CanDelete',
  CmdCancelVisible: 'CanCancel',
};

/** The commands of a mode, without those that the caller may not use on such a voucher. */
export const offered = (context: Context, { screens }: VoucherKind, commands: Data): Data => {
  const refused = Object.entries(needed).filter(([, right]) => !may(context, right, ...screens));
  return { ...commands, ...Object.fromEntries(refused.map(([command]) => [command, false])) };
};
