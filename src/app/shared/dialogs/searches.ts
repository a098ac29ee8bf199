import type { AMDTO } from '../../core/records/masters.ts';
import type { BDDTO } from '../../core/records/voucher.ts';
import { dialogKind } from '../../kit/dialog/dialog.ts';

/** What a search answers. The caller's record changes only when the caller takes it over. */
export interface AccountChoice {
  AccountID: number;
  AccountName: string;
  GroupID?: number;
}
export interface ProductChoice {
  ProductID: number;
  ProductName: string;
  Stock?: string;
}

const size = ['1300px', '94vh'] as const;

/** The record's fields are the filter; its `AccountName` is the text to begin with. */
export const accountSearch = dialogKind<AMDTO, AccountChoice>({
  title: 'Account Search',
  size,
  load: () => import('./account-search.ts').then((m) => m.AccountSearchComponent),
});

export const productSearch = dialogKind<BDDTO, ProductChoice>({
  title: 'Product Search',
  size: ['1300px', '85vh'],
  load: () => import('./product-search.ts').then((m) => m.ProductSearchComponent),
});

/** Makes a new product; the record's `ProductName` is the name to begin with. */
export const quickProduct = dialogKind<BDDTO, ProductChoice>({
  title: 'Quick Product',
  size: ['900px'],
  load: () => import('../not-built.ts').then((m) => m.NotBuiltComponent),
});
