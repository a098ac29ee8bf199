import { dialogKind } from '../../kit/dialog/dialog.ts';

/** Which batch to open; with a product alone, a new one of it. */
export interface BatchQuestion {
  ProductID?: number;
  BatchID?: number;
}

export const batchMaster = dialogKind<BatchQuestion, true>({
  title: 'Batch Master',
  size: ['1300px', '94vh'],
  load: () => import('./batch-master.ts').then((m) => m.BatchMasterDialog),
});
