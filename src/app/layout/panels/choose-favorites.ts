import { dialogKind } from '../../kit/dialog/dialog.ts';

export const favoritesDialog = dialogKind({
  title: 'Favorites',
  size: ['60vw', '77vh'],
  load: () => import('./favorites-dialog.ts').then((m) => m.FavoritesDialogComponent),
});
