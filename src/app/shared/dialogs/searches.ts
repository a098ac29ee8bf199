import type { AMDTO } from '../../core/records/masters.ts';
import type { Day } from '../../core/records/presets.ts';
import type { RptDTO } from '../../core/records/report.ts';
import { words } from '../../kit/data.ts';
import { dialogKind } from '../../kit/dialog/dialog.ts';
import { listOf, ownName } from './search-kinds.ts';

/** What a search answers. The caller's record changes only when the caller takes it over. */
export interface AccountChoice {
  AccountID: number;
  AccountName: string;
  GroupID?: number;
}
/** Which products a search offers, and the text to begin with. */
export interface ProductFilter {
  ProductName?: string;
  ProductBrandID?: number;
  FromContract?: boolean;
  ChargeType?: string;
  IncludeInactive?: boolean;
  /** The voucher for which somebody searches: its place has the stock and the prices, wherever he sits. */
  VouID?: number;
}
export interface ProductChoice {
  ProductID: number;
  ProductName: string;
  Stock?: string;
  /** Its quantity is divided over batches, and so has a dialog of its own. */
  IsDivided?: boolean;
  /** The batch whose label was typed. */
  BatchID?: number;
  BatchName?: string;
}

/** All searches have one height, so that their commands stand in the same place. */
const height = '92vh';

/** The record's fields are the filter; its `AccountName` is the text to begin with. */
export const accountSearch = dialogKind<AMDTO, AccountChoice>({
  title: 'Account Search',
  size: ['1300px', height],
  load: () => import('./account-search.ts').then((m) => m.AccountSearchComponent),
});

export const productSearch = dialogKind<ProductFilter, ProductChoice>({
  title: 'Product Search',
  size: ['1300px', height],
  load: () => import('./product-search.ts').then((m) => m.ProductSearchComponent),
});

/** The record names the kind and holds the filters and the earlier choice; `typed` is the text to begin with. */
export interface GridSearch {
  record: RptDTO;
  typed?: string;
}
/** What the choice changes in the record, and its first entry. */
export interface GridChoice {
  changes: Partial<RptDTO>;
  ID: number;
  Description: string;
}
export const gridSearch = dialogKind<GridSearch, GridChoice>({
  title: ({ record }) => `Search ${ownName(record) || words(listOf(record.SearchListType))}`,
  size: ['700px', height],
  load: () => import('./grid-search.ts').then((m) => m.GridSearchComponent),
});

/** Answers what the choice changes in the record. */
export const searchList = dialogKind<RptDTO, Partial<RptDTO>>({
  title: ({ SearchListType }) => words(SearchListType),
  size: ['800px', height],
  load: () => import('./search-list.ts').then((m) => m.SearchListComponent),
});

/** The record's `SummaryType` names the summary, its other fields say of what. */
const summary = (width: string) =>
  dialogKind<RptDTO, void>({
    title: ({ SummaryType }) => SummaryType,
    size: [width, 'min(85vh, 420px)'],
    load: () => import('../report/summary-report.ts').then((m) => m.SummaryReportDialog),
  });
export const narrowSummary = summary('50vw');
export const wideSummary = summary('90vw');

export const mergeEntries = dialogKind<RptDTO, void>({
  title: 'Merge',
  size: ['50vw'],
  load: () => import('./merge.ts').then((m) => m.MergeComponent),
});

export interface PeriodChoice {
  FromDate?: Day;
  ToDate?: Day;
  VoucherType: string;
}
/** The period of a report; with `DeliveryMode` 1 the type of a voucher instead. */
export const dateFilter = dialogKind<RptDTO, PeriodChoice>({
  title: ({ DeliveryMode }) => (Number(DeliveryMode) === 1 ? 'Select Voucher Type' : 'Select Date Range'),
  size: ['360px'],
  load: () => import('./date-filter.ts').then((m) => m.DateFilterDialog),
});

/** Makes a new product; the record's `ProductName` is the name to begin with. */
export const quickProduct = dialogKind<ProductFilter, ProductChoice>({
  title: 'New Product',
  size: ['900px'],
  load: () => import('../products/quick-product.ts').then((m) => m.QuickProductDialog),
});
