import { isOn } from '../../kit/data.ts';
import type { ButtonVisibility, ScreenPermission } from '../records/screens.ts';

/** A new, empty record is on the screen. */
export function ButtonVisibilityForNewMode(buttons: ButtonVisibility, permission: ScreenPermission): void {
  Object.assign(buttons, shown('Save Search New Merge'), browsing(permission), { DisableSave: false });
}

/** A saved record is shown. */
export function ButtonVisibilityForFillDetails(buttons: ButtonVisibility, permission: ScreenPermission): void {
  Object.assign(buttons, shown('Edit Delete Search New Cancel Print Merge'), browsing(permission));
}

/** The record is being edited. Merge stays as it was. */
export function ButtonVisibilityForEditMode(buttons: ButtonVisibility): void {
  Object.assign(buttons, shown('Save CancelEdit'), { ShowMergeButton: buttons.ShowMergeButton });
}

const all = 'Save Edit Delete CancelEdit Search New Cancel Print Merge Previous Next'.split(' ');

const shown = (names: string) =>
  Object.fromEntries(all.map((name) => [`Show${name}Button`, names.split(' ').includes(name)]));

const browsing = ({ CanView }: ScreenPermission) => ({
  ShowPreviousButton: isOn(CanView),
  ShowNextButton: isOn(CanView),
});
