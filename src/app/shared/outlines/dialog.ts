import { dialogKind } from '../../kit/dialog/dialog.ts';

/** Loads the screen that draws whatever is only laid out. */
export const outline = () => import('./outline-screen.ts').then((m) => m.OutlineScreen);

/** The same in a dialog, which is told the outline's name. */
export const outlineDialog = dialogKind<string>({ title: '', size: ['60vw'], load: outline });
