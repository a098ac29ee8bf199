import type { Data } from '../../src/app/kit/data.ts';
import { ids, number } from '../basics/values.ts';
import { withCharges } from './shared/bill-shares.ts';
import { none } from './shared/filters.ts';
import { add, type Request, round, total } from './shared/request.ts';
import { piecesMoved } from './shared/row-filters.ts';
import { linesOf, plain, signOf, vouchersOf } from './shared/voucher-registers.ts';
import { shownTrade, tradeOf } from './trade/trading.ts';

const amounts = ['Qty', 'TaxableAmount', 'TaxableValue', 'Charges', 'SGST', 'CGST', 'IGST', 'Cess', 'NetAmount'];

/** What the lines of each summary are added up by. */
const fields: Record<string, string> = {
  'State Summary': 'State',
  'Subgroup Summary': 'SubGroup',
  'City Summary': 'City',
  'Country Summary': 'Country',
  'Brand Summary': 'Brand',
  'Division Summary': 'Division',
  'Category Summary': 'Category',
  'Group Summary': 'Group',
  'Product Summary': 'ProductName',
  'Account Summary': 'AccountName',
  'Voucher Types Summary': 'Series',
  'Group/Product Summary': 'Group',
  'Brand/Product Summary': 'Brand',
  'Warehouse Summary': 'Warehouse',
};

const shared = (row: Data): Data => ({
  Amount: row.TaxableAmount,
  Expenses: row.Charges,
  SGST: row.SGST,
  CGST: row.CGST,
  IGST: row.IGST,
  Cess: row.Cess,
  Total: round(row.NetAmount),
});

/** The goods of a voucher by the codes and rates that the way bill names. */
const wayBill = (row: Data): Data => {
  const { HSNCode, Qty, UnitName, NetAmount, TaxableValue, GSTRate, CessRate, IGST, CGST, SGST, Cess } = row;
  const half = IGST ? 0 : GSTRate / 2;
  return {
    HSNCode,
    Qty,
    UnitName,
    Amount: NetAmount,
    CGSTRate: half,
    SGSTRate: half,
    IGSTRate: IGST ? GSTRate : 0,
    CessRate,
    TaxableValue,
    IGST,
    CGST,
    SGST,
    Cess,
    TotalTax: round(IGST + CGST + SGST + Cess),
  };
};

/** A code stands there once for each rate of its taxes: those of the state, those across its border, and cess. */
const wayBillRow = ({ HSNCode, GSTRate, CessRate, IGST }: Data): string => [HSNCode, GSTRate, CessRate, !!IGST].join();

/** The other voucher that a line came from or went into. */
function references({ context: { database } }: Request, lines: readonly Data[]): Data[] {
  const other = database.prepare(
    `SELECT vouchers.VouID, VoucherType, FullNo, VouDate FROM items JOIN vouchers USING (VouID)
     WHERE BillingID = ? OR RefBillingID = ? ORDER BY VouDate`,
  );
  return lines.flatMap((line) =>
    (other.all(line.RefBillingID || -1, line.BillingID) as Data[]).map(({ VouID, VoucherType, FullNo, VouDate }) => ({
      ...line,
      RefType: VoucherType,
      VoucherType,
      VouID,
      DocNo: FullNo,
      VouDate: `${VouDate}T00:00:00`,
    })),
  );
}

/** Lines divided over the chosen warehouses where their goods lay. What moved nothing belongs to the warehouse of its voucher. */
function byWarehouse({ DTO, context: { database, store } }: Request, lines: readonly Data[]): Data[] {
  const warehouses = store.names('Warehouse');
  const chosen = ids(DTO.WarehouseIDs);
  const moves = database.prepare(
    `SELECT WarehouseID, sum(${piecesMoved}) AS moved FROM movements WHERE BillingID = ? GROUP BY WarehouseID`,
  );
  return lines.flatMap((line) => {
    const all = moves.all(line.BillingID) as Data[];
    const parts = all.filter(({ WarehouseID }) => !chosen.length || chosen.includes(WarehouseID));
    if (!parts.length) return [line];
    const whole = add(parts, 'moved');
    return parts.map(({ WarehouseID, moved }) => ({
      ...line,
      Warehouse: warehouses.get(WarehouseID) ?? '',
      ...Object.fromEntries(amounts.map((field) => [field, (line[field] * moved) / whole])),
    }));
  });
}

/** Who did what to a voucher, and when. */
const actionLog = ({ context: { database }, DTO }: Request): Data[] =>
  database
    .prepare('SELECT At AS VouDate, Action AS ActionType, Person AS UserName, Remarks FROM actions WHERE VouID = ?')
    .all(number(DTO.VouIDs)) as Data[];

/** The bill that a voucher opened, and everything that was paid or set against it. */
const status = ({ context: { database }, DTO }: Request): Data[] =>
  database
    .prepare(
      `SELECT bills.VouDate || 'T00:00:00' AS VouDate, VoucherType, FullNo AS DocNo, RefType, Debit - Credit AS Amount
       FROM bills JOIN vouchers USING (VouID)
       WHERE ?1 IN (VouID, RefVouID) ORDER BY bills.VouDate, BillID`,
    )
    .all(number(DTO.VouIDs)) as Data[];

/** The summaries of one voucher, or of the register on the screen. */
export function summarize(request: Request, type: string): Data[] {
  if (type === 'User Action Log') return actionLog(request);
  if (type === 'Voucher Status') return status(request);
  const { DTO, accounts, context } = request;
  // Who sold what is told beside what came back. The others add up what the register shows.
  const types = type === 'Sales Person Summary' ? tradeOf(request) : shownTrade(request);
  const vouchers = vouchersOf(request, DTO.VouIDs ? undefined : types);
  // Returns count against sales beside them; by themselves they are what they are.
  const counts = !DTO.VouIDs && types.length > 1 ? signOf : () => 1;
  if (type === 'Ledger Entries') {
    const postings = context.database.prepare('SELECT AccountID, Debit, Credit FROM postings WHERE VouID = ?');
    const entries = vouchers.flatMap(({ VouID }) => postings.all(VouID) as Data[]);
    const rows = entries.map(({ AccountID, Debit, Credit }) => ({ AccountID, Amount: Debit - Credit }));
    return total(rows, (row) => row.AccountID, ['Amount']).map(({ AccountID, Amount }) => ({
      AccountID,
      AccountName: accounts.get(AccountID)?.AccountName,
      Amount,
    }));
  }

  const lines = withCharges(request, linesOf(request, vouchers));
  const field = fields[type];
  if (field) {
    const isGrouped = type.includes('/') || field === 'Warehouse';
    const key = (line: Data) => line[field] + (isGrouped ? ` ${line.ProductName}` : '');
    return total(field === 'Warehouse' ? byWarehouse(request, lines) : lines, key, amounts, counts).map((row) => ({
      Description: row[field] || none,
      ProductName: row.ProductName,
      Qt: row.Qty,
      UnitName: row.UnitName,
      // Some of his bills may name an earlier one.
      GSTNo: accounts.get(row.AccountID)?.GSTNo,
      ...shared(row),
    }));
  }
  switch (type) {
    case 'Tax Summary':
      return total(lines, (line) => line.GSTRate, amounts, counts).map((row) => ({
        Description: `GST ${row.GSTRate}%`,
        ...shared(row),
      }));
    case 'e-Way Summary':
      return total(lines, wayBillRow, amounts, counts).map(wayBill);
    case 'Sales Person Summary':
      return [...Map.groupBy(lines, (line) => line.SalesPerson || none)].map(([Description, own]) => {
        const [Turnover, GoodsReturn] = [1, -1].map((sign) =>
          add(
            own.filter((line) => signOf(line) === sign),
            'NetAmount',
          ),
        );
        return { Description, Turnover, GoodsReturn, Total: round(Turnover - GoodsReturn) };
      });
    case 'Batch Used Report':
      return plain(lines.filter((line) => line.BatchID)).map((line) => ({ ...line, BatchName: line.Batch }));
    case 'References':
      return plain(references(request, lines));
    default:
      return [];
  }
}
