import type { Data } from '../../../src/app/kit/data.ts';
import { number } from '../../basics/values.ts';
import { type Request, round } from '../shared/request.ts';

/** What has settled a part of a bill. */
export interface Settlement {
  /** When it came, though somebody may have said only later which bill it pays. */
  day: string;
  /** When it was matched with the bill. */
  matched: string;
  FullNo: string;
  /** How much of the bill it settles; below zero for a cheque that came back. */
  amount: number;
  /** How much of that is money. Goods that came back are none, and neither is what the party was let off. */
  money: number;
}

const keyOf = ({ RefVouID, AccountID }: Data): string => `${RefVouID} ${AccountID}`;

/** What has settled each bill up to now, the earliest first, by bill and account: "2034 101". */
export function settlementsByBill({ context: { database } }: Request): Map<string, Settlement[]> {
  const rows = database
    .prepare(
      `SELECT bills.VouID, bills.RefVouID, bills.AccountID, bills.VouDate AS day, VoucherType, FullNo,
         round(Credit - Debit, 2) AS amount, iif(VoucherType = 'Journal', data ->> '$.TDTO.IsChequeReturn', 0) AS isReturned,
         iif(VoucherType = 'Journal', data ->> '$.TDTO.ReferenceVouID', VouID) AS money
       FROM bills JOIN vouchers USING (VouID) WHERE bills.VouID <> RefVouID ORDER BY BillID`,
    )
    .all() as Data[];
  const letOff = letOffBy(database);
  const sources = sourcesOf(database);
  const settled = rows.flatMap((row): (Settlement & { key: string })[] => {
    const { day, FullNo, amount, VoucherType } = row;
    const key = keyOf(row);
    const own = { key, matched: day, day, FullNo, amount };
    if (VoucherType === 'Reference Adjustment')
      return (sources.get(`${row.VouID} ${row.AccountID}`)?.take(amount) ?? []).map((source) => ({
        ...own,
        ...source,
      }));
    const isMoney = VoucherType === 'Receipt' || VoucherType === 'Payment' || row.isReturned;
    if (!isMoney) return [{ ...own, money: 0 }];
    const off = letOff.get(`${row.money} ${row.RefVouID}`) ?? 0;
    return [{ ...own, money: round(amount - Math.sign(amount) * Math.min(off, Math.abs(amount))) }];
  });
  const inTime = settled.sort((one, other) => one.day.localeCompare(other.day));
  return Map.groupBy(inTime, ({ key }) => key);
}

/** What parties were let off, by the money that paid the rest and by bill. */
function letOffBy(database: Request['context']['database']): Map<string, number> {
  const rows = database
    .prepare(
      `SELECT VouID, settled.value ->> '$.RefVouID' AS bill, sum(settled.value ->> '$.Discount') AS off
       FROM vouchers, json_each(data, '$.OutstandingList') AS settled
       WHERE VoucherType IN ('Receipt', 'Payment') AND data ->> '$.TDTO.Discount' > 0 GROUP BY 1, 2`,
    )
    .all();
  return new Map(rows.map(({ VouID, bill, off }) => [`${VouID} ${bill}`, number(off)]));
}

/** What an adjustment gives to bills. It came on the day of the money, which is the one that counts. */
class Source {
  private readonly rows: Data[];

  constructor(rows: readonly Data[]) {
    this.rows = rows.map((row) => ({ ...row }));
  }

  take(amount: number): Pick<Settlement, 'day' | 'FullNo' | 'amount' | 'money'>[] {
    let left = amount;
    return this.rows.flatMap((row) => {
      if (row.left * left <= 0) return [];
      const part = Math.sign(left) * Math.min(Math.abs(left), Math.abs(row.left));
      [row.left, left] = [round(row.left - part), round(left - part)];
      const isMoney = row.VoucherType === 'Receipt' || row.VoucherType === 'Payment';
      return [{ day: row.day, FullNo: row.FullNo, amount: part, money: isMoney ? part : 0 }];
    });
  }
}

/** The other side of what each adjustment says of a bill, by adjustment and party. */
function sourcesOf(database: Request['context']['database']): Map<string, Source> {
  const rows = database
    .prepare(
      `SELECT bills.VouID, bills.AccountID, source.VouDate AS day, source.VoucherType, source.FullNo,
         round(Debit - Credit, 2) AS left
       FROM vouchers AS adjustment JOIN bills USING (VouID) JOIN vouchers AS source ON source.VouID = RefVouID
       WHERE adjustment.VoucherType = 'Reference Adjustment' ORDER BY source.VouDate, BillID`,
    )
    .all() as Data[];
  const groups = Map.groupBy(rows, ({ VouID, AccountID }) => `${VouID} ${AccountID}`);
  return new Map([...groups].map(([key, own]) => [key, new Source(own)]));
}
