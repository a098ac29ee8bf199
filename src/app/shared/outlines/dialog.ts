import { dialogKind } from '../../kit/dialog/dialog.ts';

/** Loads the screen that draws whatever is only laid out. */
export const outline = () => import('./outline-screen.ts').then((m) => m.OutlineScreen);

/** Shows what is only laid out in a dialog. Its data is the name of the outline. */
export const outlineDialog = dialogKind<string>({ title: '', size: ['60vw'], load: outline });
