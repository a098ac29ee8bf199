import type { VoucherKind } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { BDDTO } from '../../../src/app/core/records/voucher.ts';
import { signedCharge } from '../../../src/app/core/session/values.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { dashedDay } from '../../../src/app/kit/dates.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import type { Context } from '../../basics/context.ts';
import { prepared } from '../../basics/database.ts';
import { number } from '../../basics/values.ts';
import type { Store } from '../../basics/store.ts';
import { accountScreens, isInBalance } from '../../masters/business/groups.ts';
import { isMoney } from '../../masters/business/program-ledgers.ts';
import { defaultLedgers, weighsGoods } from '../../masters/business/settings.ts';
import { advanceOf } from '../money/advances.ts';
import { dueDay } from '../money/bills.ts';
import { howPaid } from '../money/how-paid.ts';
import { readTyped } from '../record/currency.ts';
import { kindOfSeries } from '../record/series.ts';
import { described } from '../record/log.ts';
import { itemsOf } from '../record/stored-rows.ts';
import { piecesOf, reductions, sum } from '../record/sums-of-rows.ts';
import type { VoucherRow } from '../record/voucher.ts';
import { mainWarehouse } from '../stock/where-goods-lie.ts';
import { otherFields } from './other-fields.ts';

/** What a stored voucher says, as far as somebody could take something from the business by changing it. */
export interface Said {
  kind: VoucherKind;
  party: string;
  number: string;
  day: string;
  due: string;
  /** For how many days the party has credit. */
  creditDays: number;
  seller: string;
  /** Where its goods come from, and where they go if that is a place of the business. */
  from: string;
  to: string;
  Amount: number;
  /** What was paid in advance with it. */
  advance: number;
  goods: Map<string, Goods>;
  charges: Map<string, number>;
  /** What it has brought into the till, the banks and, if it is not about goods, other accounts than that of its party. */
  accounts: Map<string, Posted>;
  /** By which modes it was paid: a card and a telephone may bring money to the same bank. */
  paidBy: string;
  /** The bills that money pays. */
  settles: string;
  /** Whatever else people type into it, such as the number of a cheque, by the words for it. */
  others: Map<string, string>;
  /** By how much it raises what the business has in money, and is owed by customers and vendors. */
  worth: number;
}

export interface Goods {
  pieces: number;
  free: number;
  /** Where goods are weighed. */
  weight: number;
  /** Who did it, if the row names somebody of its own. */
  seller: string;
  rate: number;
  /** What all discounts take off. */
  off: number;
  /** What a piece comes to in the end, free ones counted. */
  price: number;
}

interface Posted {
  AccountID: number;
  name: string;
  amount: number;
  isMoney: boolean;
  /** Money, or what a customer or vendor owes; in a journal also what others do, such as a clerk who got an advance. */
  isWorth: boolean;
}

/** Reads a voucher as it is stored now. */
export function whatItSays(context: Context, id: number): Said {
  const { database, store } = context;
  const row = prepared(database, 'SELECT * FROM vouchers WHERE VouID = ?').get(id) as unknown as VoucherRow;
  const kind = kindOfSeries(store, row.VoucherTypeID);
  const records = readTyped(row.data);
  const { TDTO = {}, BMDTO = {}, BMDDTO = {}, ExpensesCombo = [], WIList = [], BIList = [] } = records;
  const due = kind.ledger && kind.rows === 'items' ? dueDay(row.VouDate, BMDDTO) : row.VouDate;
  const nameOf = (record: string, recordID: unknown) => String(store.get(record, recordID)?.[`${record}Name`] ?? '');
  const posted = postedBy(context, kind, row);
  const items = itemsOf(context, id);
  const modes = kind.ledger && kind.rows === 'items' ? howPaid(database, [id]).get(id)!.modes : [];
  const isWeighed = weighsGoods(store);
  const isTold = (own: Posted) => own.isMoney || (kind.rows !== 'items' && own.AccountID !== row.AccountID);
  return {
    kind,
    party: nameOf('Account', row.AccountID),
    number: row.FullNo,
    day: dashedDay(row.VouDate),
    due: dashedDay(due),
    creditDays: (Date.parse(due) - Date.parse(row.VouDate)) / 86_400_000,
    seller: nameOf('User', row.SalesPersonUserID),
    from: kind.stock ? warehousesOf(store, BMDDTO.FromWarehouseID || mainWarehouse, items, [...WIList, ...BIList]) : '',
    to: nameOf('Warehouse', BMDDTO.ToWarehouseID) || nameOf('LocationCompany', BMDTO.LocationTransferID),
    Amount: number(TDTO.Amount),
    advance: advanceOf({ BMDDTO }),
    paidBy: [...new Set(modes.map(({ name }) => name))].join(' and '),
    others: otherFields(
      store,
      kind,
      { ...records, AccountID: row.AccountID, TDTO, BMDTO, BMDDTO },
      items,
      titleIn(kind),
    ),
    settles: kind.rows === 'items' ? '' : settledBy(context, id),
    goods: grouped(items, titleIn(kind), (own) => goodsIn(store, own, isWeighed)),
    charges: grouped(
      ExpensesCombo as Data[],
      ({ OtherCharges }) => String(OtherCharges),
      (own) => own.reduce((total, charge) => total + signedCharge(charge), 0),
    ),
    accounts: grouped(
      posted.filter(isTold),
      ({ name }) => name,
      (own) => ({ ...own[0], amount: sum(own, 'amount') }),
    ),
    worth: sum(
      posted.filter(({ isWorth }) => isWorth),
      'amount',
    ),
  };
}

/** The warehouse of a voucher, and which of its goods lie in another one. */
function warehousesOf(store: Store, usual: unknown, items: readonly BDDTO[], parts: readonly Data[]): string {
  const goods = new Map(items.map((row) => [row.BillingID, row.ProductName]));
  const nameOf = (id: unknown) => String(store.get('Warehouse', id)?.WarehouseName ?? '');
  const elsewhere = parts.flatMap(({ BillingID, WarehouseID, QueryWarehouseID, Qty }) => {
    const other = number(WarehouseID) || number(QueryWarehouseID) || usual;
    return other === usual ? [] : `${nameOf(other)} for ${Qty} ${goods.get(BillingID)}`;
  });
  return [nameOf(usual), ...elsewhere].filter(Boolean).join(' and ');
}

const grouped = <Row, Value>(rows: readonly Row[], key: (row: Row) => string, of: (own: Row[]) => Value) =>
  new Map([...Map.groupBy(rows, key)].map(([name, own]): [string, Value] => [name, of(own)]));

function settledBy({ database }: Context, id: number): string {
  const bills = prepared(
    database,
    `SELECT VoucherType, FullNo, abs(sum(Debit - Credit)) AS Amount FROM bills JOIN vouchers ON vouchers.VouID = RefVouID
     WHERE bills.VouID = ?1 AND RefVouID <> ?1 GROUP BY RefVouID ORDER BY RefVouID`,
  ).all(id);
  return bills.map(described).join(' and ');
}

/** What a voucher posts. A cheque of a later date will do so on its day, and nobody wants to learn of a change only then. */
function postedBy({ database, store }: Context, kind: VoucherKind, voucher: VoucherRow): Posted[] {
  const { VouID, AccountID, ContraID, Amount } = voucher;
  const off = number(JSON.parse(voucher.data).TDTO?.Discount);
  const sides = kind.postDated
    ? [
        { AccountID, amount: (Amount + off) * kind.behaviour },
        { AccountID: ContraID, amount: -Amount * kind.behaviour },
        ...(off ? [{ AccountID: defaultLedgers(store).Discount, amount: -off * kind.behaviour }] : []),
      ]
    : (prepared(database, 'SELECT AccountID, Debit - Credit AS amount FROM postings WHERE VouID = ?').all(
        VouID,
      ) as Data[]);
  return sides.map((side) => {
    const account = store.get('Account', side.AccountID) ?? {};
    const ofMoney = isMoney(account);
    return {
      AccountID: side.AccountID,
      name: String(account.AccountName ?? ''),
      amount: side.amount,
      isMoney: ofMoney,
      isWorth:
        ofMoney ||
        accountScreens(store, account.GroupID)[0] !== 'OtherAccounts' ||
        (kind.rows === 'ledger' && isInBalance(store, account.GroupID)),
    };
  });
}

/** Telephones and rings are known by their batches. */
export const titleOf = ({ ProductName, BatchName, ReferenceDetails }: BDDTO): string =>
  [ProductName ?? ReferenceDetails ?? '', BatchName && `(${BatchName})`].filter(Boolean).join(' ');

/** Where goods come in and go out by one document, the side counts too: one heater sold and one taken back are not none. */
const titleIn =
  ({ behaviour }: VoucherKind) =>
  (row: BDDTO): string => {
    const side = behaviour > 0 && number(row.Qty) < 0 ? 'that came back' : row.ListName || row.InwardOutward;
    return [titleOf(row), side].filter(Boolean).join(' ');
  };

/** Rows of the same goods together, in the first unit of the product. */
function goodsIn(store: Store, rows: readonly BDDTO[], isWeighed: boolean): Goods {
  const piecesIn = (field: 'Qty' | 'Free') =>
    roundTo(
      rows.reduce((total, row) => total + piecesOf({ Qty: row[field], Conversion: row.Conversion }), 0),
      4,
    );
  const rates = new Set(rows.map((row) => roundTo(number(row.Rate) / (number(row.Conversion) || 1), 4)));
  const [pieces, free] = [piecesIn('Qty'), piecesIn('Free')];
  const [rate] = rates.size === 1 ? rates : [roundTo(sum(rows, 'Amount') / (pieces || 1), 2)];
  return {
    pieces,
    free,
    weight: isWeighed ? roundTo(sum(rows, 'GrossWeight'), 4) : 0,
    seller: [...new Set(rows.map((row) => store.get('User', row.SalesPersonUserID)?.UserName ?? ''))].join(' '),
    rate,
    off: roundTo(
      reductions.reduce((total, field) => total + sum(rows, field), 0),
      2,
    ),
    price: sum(rows, 'NetAmount') / (pieces + free || 1),
  };
}
