import { dialogKind } from '../../kit/dialog/dialog.ts';

/** Changes the rates of a product. Answers whether they were saved. */
export const changeRates = dialogKind<{ ProductID: number }, true>({
  title: 'Product Price Update',
  size: ['760px', '80vh'],
  load: () => import('./price-update.ts').then((m) => m.ChangeRatesDialog),
});
