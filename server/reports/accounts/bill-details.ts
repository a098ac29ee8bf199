import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { timeText } from '../../../src/app/kit/dates.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import type { Context } from '../../basics/context.ts';
import { number } from '../../basics/values.ts';
import { piecesInUnit } from '../../vouchers/earlier/open-lines.ts';
import { among, rowsWhere } from '../shared/clauses.ts';

/*
 * What stands beside a bill when a report is asked for it: its goods, the vouchers that settled it, and where it was written.
 * All is read for the shown vouchers at once.
 */

/** "LED Bulb 9 W × 12, MCB 32 A × 4" */
export const goodsInWords = (goods: readonly Data[]): string =>
  goods.map(({ ProductName, Qty }) => `${ProductName} × ${Qty}`).join(', ');

/** The goods of some vouchers in words, and how many pieces they are. */
export function goodsOf(context: Context, vouchers: Iterable<number>): Map<number, Data> {
  const names = context.store.names('Product');
  const rows = rowsWhere(
    context,
    [`SELECT VouID, ProductID, round(Qty * ${piecesInUnit}, 4) AS Qty FROM items`],
    [among('VouID', vouchers)],
    'ORDER BY VouID, SNo',
  );
  return new Map(
    [...Map.groupBy(rows, ({ VouID }) => VouID as number)].map(([id, own]) => [
      id,
      {
        ProductDetails: goodsInWords(own.map(({ ProductID, Qty }) => ({ ProductName: names.get(ProductID), Qty }))),
        TotalQty: roundTo(
          own.reduce((sum, { Qty }) => sum + number(Qty), 0),
          4,
        ),
      },
    ]),
  );
}

/** The names of the warehouses in which the goods of some rows lay, by the row; `chosen` are those asked for, if only some are. */
export function warehousesOf(
  context: Context,
  rows: Iterable<unknown>,
  chosen: readonly number[],
): Map<unknown, string[]> {
  const names = context.store.names('Warehouse');
  const places = rowsWhere(
    context,
    ['SELECT DISTINCT BillingID, WarehouseID FROM movements JOIN vouchers USING (VouID, LocationID)'],
    [among('BillingID', rows), ...(chosen.length ? [among('WarehouseID', chosen)] : [])],
    'ORDER BY WarehouseID',
  );
  return new Map(
    [...Map.groupBy(places, ({ BillingID }) => BillingID)].map(([id, own]) => [
      id,
      own.map(({ WarehouseID }) => names.get(WarehouseID) ?? ''),
    ]),
  );
}

/** Where some vouchers were written, and since when who wrote them had been signed in, for locations that keep sessions. */
export function sessionsOf(context: Context, vouchers: Iterable<number>): Map<number, Data> {
  const keeping = new Set(
    context.store.list('Location').flatMap((one) => (isOn(one.MaintainSessions) ? [one.LocationID] : [])),
  );
  // One cashier can work at two tills. Older bills do not say at which, and a till may get another address while he is there.
  const signIn = (here: string) =>
    `(SELECT SignInID FROM sign_ins WHERE UserID = actions.UserID AND At <= actions.At ${here} ORDER BY SignInID DESC LIMIT 1)`;
  const rows = rowsWhere(
    context,
    [
      `SELECT actions.VouID, LocationID, sign_ins.At, sign_ins.Person,
         coalesce(nullif(actions.Workstation, ''), sign_ins.Workstation) AS Workstation
       FROM actions JOIN vouchers USING (VouID)
         JOIN sign_ins ON SignInID = coalesce(
           iif(actions.Workstation = '', NULL, ${signIn('AND Workstation = actions.Workstation')}), ${signIn('')})`,
    ],
    [among('actions.VouID', vouchers), ["Action = 'Saved'"]],
  );
  return new Map(
    rows.map(({ VouID, LocationID, At, Person, Workstation: WorkStation }) => [
      VouID,
      { WorkStation, SessionDetails: keeping.has(LocationID) ? `${Person}, since ${timeText(At)}` : '' },
    ]),
  );
}

/**
 * What became of the bills that some vouchers opened, by party and voucher: "101 2034". An advance has paid its part before the
 * bill was opened.
 */
export function settlementsOf(context: Context, vouchers: Iterable<number>): Map<string, Data> {
  const rows = rowsWhere(
    context,
    [
      `SELECT own.*, VoucherType, FullNo FROM (
         SELECT VouID, RefVouID, AccountID, Debit - Credit AS amount, 0 AS isTaken FROM bills
         UNION ALL SELECT RefVouID, VouID, AccountID, Credit - Debit, 1 FROM bills WHERE VouID <> RefVouID
       ) AS own JOIN vouchers USING (VouID)`,
    ],
    [among('RefVouID', vouchers)],
    'ORDER BY isTaken DESC, VouDate, VouID',
  );
  const sum = (own: readonly Data[]) =>
    Math.abs(
      roundTo(
        own.reduce((total, { amount }) => total + amount, 0),
        2,
      ),
    );
  return new Map(
    [...Map.groupBy(rows, ({ RefVouID, AccountID }) => `${AccountID} ${RefVouID}`)].map(([key, own]) => {
      const others = own.filter(({ VouID, RefVouID }) => VouID !== RefVouID);
      const AdjReference = others.map(({ VoucherType, FullNo }) => `${VoucherType} ${FullNo}`).join(', ');
      return [key, { AdjReference, AdjustedAmount: sum(others), Balance: sum(own.filter(({ isTaken }) => !isTaken)) }];
    }),
  );
}

/** Which bills some postings settled, for each party and voucher: "101 2034". */
export function billTexts(context: Context, postings: readonly Data[]): Map<string, string> {
  const rows = rowsWhere(
    context,
    ['SELECT VouID, AccountID, RefNo FROM bills'],
    [among('VouID', new Set(postings.map(({ VouID }) => VouID))), ['VouID <> RefVouID']],
    'ORDER BY BillID',
  );
  const groups = Map.groupBy(rows, ({ AccountID, VouID }) => `${AccountID} ${VouID}`);
  return new Map([...groups].map(([key, own]) => [key, `against ${own.map(({ RefNo }) => RefNo).join(', ')}`]));
}
