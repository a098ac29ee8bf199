import type { VoucherKind } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { BDDTO, ItemField } from '../../../src/app/core/records/voucher.ts';
import { saidOf, type SaidPath, sortOf } from '../../../src/app/core/voucher-fields.ts';
import { type Data, read, words } from '../../../src/app/kit/data.ts';
import { dashedDay, timeText } from '../../../src/app/kit/dates.ts';
import { kindOf, type Store } from '../../basics/store.ts';
import { addressOf, nameOfAddress } from '../../masters/parties/addresses.ts';
import { taxations } from '../../masters/parties/gst-party.ts';

/** The fields of a head that `whatItSays` tells in another way, or that follow from what it tells. */
const toldElsewhere = new Set(
  `TDTO.VoucherTypeID TDTO.VouDate TDTO.VouNo TDTO.IsVouNoTyped TDTO.Amount TDTO.AccountID TDTO.ContraID TDTO.Discount
  TDTO.SalesPersonUserID BMDTO.BillType BMDTO.Round BMDTO.CDRate BMDTO.SPDRate BMDTO.LocationTransferID BMDTO.Expenses
  BMDTO.AmountReceived BMDTO.AmountRefund BMDDTO.Advance BMDDTO.FromWarehouseID
  BMDDTO.ToWarehouseID`.split(/\s+/),
);

/** By these a bill has its due day, which is told. An order or a note hands them on to its bill. */
const dueFields = ['BMDDTO.DueDays', 'BMDDTO.DueDate'];

/** The masters that some fields name by their ids. */
const masters: Readonly<Record<string, string>> = {
  'TDTO.ProductBrandID': 'ProductBrand',
  'TDTO.CurrencyID': 'Currency',
  'BMDDTO.TransportID': 'Transport',
  'BMDDTO.PricelistID': 'PriceList',
  'BMDDTO.AssignedToUserID': 'User',
};

const ofRows: readonly ItemField[] = ['Remarks', ...Array.from({ length: 10 }, (_, n) => `Custom${n + 1}` as const)];
/** For how much goods are sold from then on. */
const ofBoughtRows: readonly ItemField[] = ['SalesRate', 'MRP'];

/** What else people type into a voucher, in its head and beside its goods, by the words for each field. */
export function otherFields(
  store: Store,
  kind: VoucherKind,
  head: Data,
  items: readonly BDDTO[],
  titleOf: (row: BDDTO) => string,
): Map<string, string> {
  const account = store.get('Account', head.AccountID) ?? {};
  const textOf = (path: string): string => {
    const value = read(head, path);
    if (path === 'BMDDTO.Taxation') return taxations.find(({ ComboID }) => ComboID === (value || 0))?.ComboName ?? '';
    if (!value) return '';
    if (path.endsWith('AddressID')) return nameOfAddress(addressOf(account, value));
    const master = masters[path];
    if (master) return String(store.get(master, value)?.[kindOf(master).name] ?? '');
    return sortOf[path as SaidPath] === 'day' ? dashedDay(value) : String(value);
  };
  const told = new Map<string, string>();
  for (const path of saidOf(kind))
    if (!toldElsewhere.has(path) && !(kind.ledger && dueFields.includes(path)))
      told.set(words(path).replace(/ ID$/, ''), textOf(path));

  const add = (title: string, text: string) => told.set(title, [told.get(title), text].filter(Boolean).join(' and '));
  for (const { AccountID, Remarks } of (head.LedgerList ?? []) as Data[])
    if (Remarks) add(`Remarks of ${store.get('Account', AccountID)?.AccountName}`, Remarks);
  const batchesOf = Map.groupBy((head.BIList ?? []) as Data[], ({ BillingID }) => BillingID);
  for (const row of items) {
    const title = titleOf(row);
    const batches = batchesOf.get(row.BillingID) ?? [];
    // The row names its batches, and has the quantity of one alone.
    if (batches.length > 1) for (const { BatchName, Qty } of batches) add(`batches of ${title}`, `${Qty} ${BatchName}`);
    for (const field of [...ofRows, ...(kind.trade === 'buys' ? ofBoughtRows : [])])
      if (row[field]) add(`${words(field)} of ${title}`, String(row[field]));
    if (row.DeliveryDateTime) add(`time of ${title}`, timeText(row.DeliveryDateTime));
  }
  return told;
}
