import { authOperations } from '../../src/app/core/calls/auth-operations.ts';
import { masterOperations } from '../../src/app/core/calls/master-operations.ts';
import type { Operation } from '../../src/app/core/calls/operation.ts';
import { reportOperations } from '../../src/app/core/calls/report-operations.ts';
import { voucherOperations } from '../../src/app/core/calls/voucher-operations.ts';
import { masterFields } from '../../src/app/core/master-fields.ts';
import { settingFields } from '../../src/app/core/setting-fields.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { partOf } from '../basics/allowed-values.ts';
import type { Handler, PersonKind } from '../basics/context.ts';
import { accountOperations } from './masters/account-operations.ts';
import { batchMasterOperations } from './masters/batch-master.ts';
import { closingStockOperations } from './masters/closing-stock.ts';
import { companyOperations } from './masters/company-operations.ts';
import { contractOperations } from './masters/contract-operations.ts';
import { documentOperations } from './masters/documents.ts';
import { gstOperations } from './masters/gst-operations.ts';
import { countLabels, labelOperations, nameBatches } from './masters/label-operations.ts';
import { masterHandlers } from './masters/master-operations.ts';
import { matrixOperations } from './masters/matrices.ts';
import { pickListOperations } from './masters/pick-lists.ts';
import { priceListOperations } from './masters/price-list-operations.ts';
import { productOperations } from './masters/product-operations.ts';
import { productRateOperations } from './masters/product-rates.ts';
import { recordOperations } from './masters/records.ts';
import { roleOperations } from './masters/roles.ts';
import { salesPersonOperations } from './masters/sales-persons.ts';
import { settingOperations } from './masters/setting-operations.ts';
import { taskOperations } from './masters/task-operations.ts';
import { voucherTypeOperations } from './masters/voucher-type-operations.ts';
import { dashboardOperations } from './reports/dashboard.ts';
import { reportOperations as reportHandlers } from './reports/reports.ts';
import { sessionOperations } from './session.ts';
import { reconciliationOperations } from './vouchers/bank-reconciliation.ts';
import { batchOperations } from './vouchers/batch-operations.ts';
import { chequeOperations } from './vouchers/cheques.ts';
import { galleryOperations } from './vouchers/gallery.ts';
import { kitchenOperations } from './vouchers/kitchen.ts';
import { openingBalanceOperations } from './vouchers/opening-balances.ts';
import { printed, printingOperations } from './vouchers/printing.ts';
import { searchOperations } from './vouchers/searches.ts';
import { voucherDialogOperations } from './vouchers/voucher-dialogs.ts';
import { headerOperations } from './vouchers/voucher-header.ts';
import { voucherListOperations } from './vouchers/voucher-lists.ts';
import { openingOperations } from './vouchers/voucher-opening.ts';
import { rowOperations } from './vouchers/voucher-rows.ts';
import { storingOperations } from './vouchers/voucher-storing.ts';
import { yearEndOperations } from './vouchers/year-end.ts';

/** Whatever stores a master or a setting gets no more of a request than its form can say. */
const byTheirForms = (all: Record<string, Handler>): Record<string, Handler> => ({
  ...all,
  ...Object.fromEntries(
    Object.entries({ ...masterFields, ...settingFields }).map(([path, shapes]): [string, Handler] => {
      const said = (body: Data): Data =>
        Object.fromEntries(
          Object.entries(shapes)
            .filter(([name]) => body[name] !== undefined && body[name] !== null)
            .map(([name, shape]) => [name, partOf(shape, body[name])]),
        );
      return [path, (body, context) => all[path]({ ...body, ...said(body) }, context)];
    }),
  ),
});

/**
 * What the server can do, by the path below "api/". Each area has a file with its handlers and joins here. A handler gets
 * the request's body and the context; it answers the reply as the client reads it, or throws a `Refusal`. A master that is
 * stored as its form sends it is one row in `records.ts`; `masters/business/keeping.ts` saves, deletes and merges masters of any
 * kind, `vouchers/record/stored-vouchers.ts` finds vouchers and checks rights on them. What account holders may ask for stands below.
 */
export const handlers: Record<string, Handler> = byTheirForms({
  ...sessionOperations,
  ...dashboardOperations,
  ...searchOperations,
  ...headerOperations,
  ...rowOperations,
  ...openingOperations,
  ...storingOperations,
  ...voucherListOperations,
  ...voucherDialogOperations,
  ...openingBalanceOperations,
  ...chequeOperations,
  ...reconciliationOperations,
  ...yearEndOperations,
  ...kitchenOperations,
  ...galleryOperations,
  ...documentOperations,
  ...batchOperations,
  ...batchMasterOperations,
  ...labelOperations,
  ...masterHandlers,
  ...recordOperations,
  ...roleOperations,
  ...settingOperations,
  ...companyOperations,
  ...voucherTypeOperations,
  ...accountOperations,
  ...gstOperations,
  ...closingStockOperations,
  ...matrixOperations,
  ...priceListOperations,
  ...productOperations,
  ...productRateOperations,
  ...salesPersonOperations,
  ...contractOperations,
  ...taskOperations,
  ...pickListOperations,
  ...printingOperations,
  ...reportHandlers,
});

/**
 * Reports and prints read much and write nothing. They run in processes of their own, so that nobody waits for them, on a
 * connection that can't write. What has to be written down for one is done before it or afterwards, beside all other writing.
 */
export const readers: ReadonlySet<string> = new Set([
  'report',
  'GetSummaryReport',
  'PrintReportDetails',
  'CmdResendClick',
  'GetDashboardCardSummary',
  'monthlysales',
  'PrintReport',
  'PrintBarcodes',
  'PrintTestLabels',
  'BarcodeReport',
  'PriceListLoadAllProducts',
  'ListReceivedCheques',
  'LoadBankReconciliation',
]);
/** A paper that somebody holds is counted, whatever happens while it is made. */
export const beforehand: Record<string, Handler> = { PrintReport: printed, PrintBarcodes: nameBatches };
export const afterwards: Record<string, Handler> = { PrintBarcodes: countLabels };

const tables: Record<string, Operation>[] = [masterOperations, voucherOperations, reportOperations, authOperations];

/** Every operation that the client may call, by path, whether it can be done here or not. */
export const known: Readonly<Record<string, Operation>> = Object.fromEntries(
  tables.flatMap((table) => Object.entries(table).map(([name, operation]) => [operation.path ?? name, operation])),
);

/** Operations that enter a master. Another try at one is known by its key. Of all others no reply is kept. */
export const entering: ReadonlySet<string> = new Set(
  Object.entries(masterOperations as Record<string, Operation>)
    .map(([name, { path = name }]) => path)
    .filter((path) => /^(Save|Create)/.test(path)),
);

/** What a request says to its operation, without what it says of the person and the place. */
export function toldIn(path: string, body: Data): Data {
  const names = known[path].keys.split(' ').map((key) => key.split('=')[0]);
  return Object.fromEntries(names.map((name) => [name, body[name]]));
}

/** A refusal in the shape in which the operation's callers read one. A question comes as a record to all of them. */
export function refusalReply(path: string, reason: string, more?: Data): unknown {
  const kind = known[path]?.reply ?? 'record';
  return kind === 'text' && !more?.AsksFirst ? reason : { ...more, Message: reason };
}

export const isKnown = (path: string): boolean => Object.hasOwn(known, path);

/** What account holders may ask for besides their session. Each of these keeps them to their own account. */
const forHolders = new Set(
  `LoadVoucherComboValues GetMaximumVouNo LoadVoucherAccountComboValues GetPDTO FillVoucherProductDetails products
  CalculateAllValues ReCalculateAllDetails OnTaxCodeChange DeleteProductRow MarkBillingDetailsAsDeleted SaveVoucher
  GetPreviousNextEqualVouIDDetail FillVoucherDetails PrintVoucher PrintReport LoadReportComboValues report PrintReportDetails
  GetDashboardCardSummary monthlysales LoadContractMasterComboValues FillContractDetails SaveContract`.split(/\s+/),
);

export const isOpenTo = (kind: PersonKind, operation: string): boolean =>
  kind === 'User' || forHolders.has(operation) || Object.hasOwn(sessionOperations, operation);
