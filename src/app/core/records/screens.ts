import type { Data } from '../../kit/data.ts';
import { off } from './presets.ts';

/** What the signed-in person may do on one screen. */
export interface ScreenPermission extends Data {
  CanAdd: boolean;
  CanEdit: boolean;
  CanDelete: boolean;
  CanView: boolean;
  CanPrint: boolean;
  CanExport: boolean;
  CanEmail: boolean;
  CanSMS: boolean;
  CanDrill: boolean;
  CanViewTotals: boolean;
  CanApprove: boolean;
  CanCancel: boolean;
  OTPForEDC: boolean;
  /** Entries of the menu's screen list also name their screen. */
  ScreenID?: number;
  ScreenName?: string;
  Category?: string;
}
export const ScreenPermission = (): ScreenPermission =>
  off(`
    CanAdd CanEdit CanDelete CanView CanPrint CanExport CanEmail CanSMS CanDrill CanViewTotals CanApprove CanCancel
    OTPForEDC
  `) as Data as ScreenPermission;

/** Which commands an entry screen offers. Its editors are read-only while the Edit button is shown. */
export const ButtonVisibility = () => ({
  ShowSaveButton: true,
  ShowEditButton: false,
  ShowCancelEditButton: false,
  ShowNewButton: true,
  ShowDeleteButton: false,
  ShowSearchButton: true,
  ShowCancelButton: false,
  ShowPrintButton: false,
  ShowPreviousButton: true,
  ShowNextButton: true,
  ShowMergeButton: false,
  DisableSave: false,
});
export type ButtonVisibility = ReturnType<typeof ButtonVisibility>;
