import { expect } from 'vitest';
import { VVDTO as blank } from '../../src/app/core/records/voucher-state.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { dayText, later } from '../basics/time.ts';
import { only } from '../basics/values.ts';
import { day, shop, switches, type writeOldPapers } from './old-papers.ts';

/*
 * Somebody corrects, copies or returns against an old paper, and whoever wants to know compares what the book holds then.
 */

const tables = ['vouchers', 'items', 'postings', 'movements', 'bills'];
/** Given anew at each save, or told by the clock. */
const passing = ['LogTime', 'PostingID', 'MovementID', 'BillID', 'HeadID'];

/** The rows of two states of the book that are not the same, such as ["items.data.Rate", 60, 72]. */
export const differences = (one: Data, other: Data): unknown[] =>
  tables.flatMap((table) => {
    const rows = Array.from({ length: Math.max(one[table].length, other[table].length) }, (_, index) => index);
    return rows.flatMap((index) => {
      const [own, theirs] = [one[table][index], other[table][index]];
      return own === theirs ? [] : fieldsApart(table, own ?? {}, theirs ?? {});
    });
  });

const fieldsApart = (path: string, one: Data, other: Data): unknown[] =>
  Object.keys({ ...one, ...other }).flatMap((field) => {
    const [own, theirs] = [one[field], other[field]];
    const isRecord = own && theirs && typeof own === 'object' && typeof theirs === 'object';
    if (isRecord) return fieldsApart(`${path}.${field}`, own, theirs);
    return own === theirs ? [] : [[`${path}.${field}`, own, theirs]];
  });

export type Action = 'remark' | 'quantity' | 'date' | 'party' | 'copy' | 'return';

export function correcting(archive: Awaited<ReturnType<typeof writeOldPapers>>) {
  const { ask, calculated, database, dated, goTo, papers, saved, type } = archive;
  const newest = Math.max(...Object.values(papers));

  function readable(table: string, row: Data): Data[] {
    const { data, ...columns } = row;
    const { PricelistID: _, ExpensesCombo = [], ...records } = JSON.parse(data ?? '{}');
    // Screens show a charge beside which nothing stands only as long as the series has it.
    const charges = ExpensesCombo.filter(({ Amount }: Data) => Amount).map((charge: Data) =>
      only('AccountID Amount', charge),
    );
    if (columns.VouID > newest && !isReturn(columns.VouID)) {
      // A copy is a new paper, for whose taxes and ledgers today's rules hold. What it sells costs the same.
      if (table === 'vouchers') return [{ ...only('AccountID', columns), charges }];
      return table === 'items' ? [only('ProductID Qty Rate', records)] : [];
    }
    // So is a return: it names its party as it is called now, and has its terms.
    if (table === 'vouchers' && columns.VouID > newest)
      return [only('AccountID Amount GSTNo PartyKind StateCode', columns)];
    return [data ? { ...columns, data: { ...records, charges } } : columns];
  }
  const kindOf = database.prepare('SELECT VoucherType FROM vouchers WHERE VouID = ?');
  const isReturn = (id: number) => /Return$/.test(String(kindOf.get(id)?.VoucherType));

  /** Most rows stay as they were, and the book is read again and again. So each is taken apart once, and compared at a glance. */
  const known = new Map<string, Data[]>();
  const rows = tables.map((table) => {
    const columns = database
      .prepare('SELECT name FROM pragma_table_info(?)')
      .all(table)
      .flatMap(({ name }) => (passing.includes(String(name)) ? [] : [`'${name}', ${name}`]));
    const query = `SELECT VouID, json_object(${columns}) AS row FROM ${table} ORDER BY VouID, rowid`;
    const read = (row: unknown) => readable(table, JSON.parse(String(row)));
    const all = () =>
      (database.prepare(query).all() as Data[]).flatMap(({ VouID, row }) => {
        // What is new is gone again afterwards, and the next may have its number.
        if (VouID > newest) return read(row);
        const found = known.get(row) ?? read(row);
        known.set(row, found);
        return found;
      });
    return [table, all] as const;
  });
  const book = (): Data => Object.fromEntries(rows.map(([table, all]) => [table, all()]));
  const masters = () => database.prepare('SELECT kind, id, data FROM records').all();

  /** Opens a paper to change it, and answers all that its screen sends back then. */
  async function opened(VouID: number): Promise<Data> {
    const { VVDTO, VMDTO } = await ask('FillVoucherDetails', { VVDTO: { ...blank(), TDTO: { VouID } } });
    const { Message, BDList = VMDTO.BDList } = await ask('EditVoucher', { VouID });
    expect(Message).toBe('');
    const ids = new Map(BDList.map((row: Data) => [row.OldBillingID, row.BillingID]));
    const linked = (splits: Data[] = []) =>
      splits.map((split) => ({ ...split, BillingID: ids.get(split.BillingID) ?? split.BillingID }));
    return {
      VVDTO: { ...VVDTO, TDTO: VMDTO.T, BMDTO: VMDTO.BM, BMDDTO: VMDTO.BMD },
      BDList,
      WarehouseInwardJSON: linked(VMDTO.WIList),
      BatchInwardJSON: linked(VMDTO.BIList),
      ListOfBMPDTO: VMDTO.BMPList,
      ListOfOutstandingsDTO: VMDTO.OutstandingList,
      LedgerList: VMDTO.LedgerList,
    };
  }

  const goodsBack: Record<string, string> = { purchase: 'Purchase Return' };
  const actions: Record<Action, (id: number, paper: string) => Promise<unknown>> = {
    remark: async (id) => {
      const body = await opened(id);
      body.VVDTO.TDTO.Remarks = 'Corrected';
      return saved(body);
    },
    quantity: async (id, paper) => {
      const body = await opened(id);
      const [row] = body.BDList;
      if (paper === 'count') row.CountedQty += 1;
      else row.Qty += 1;
      if (paper === 'production') {
        const { BDCombo } = await ask('GetProductionParts', { BDJSON: JSON.stringify([row]) });
        expect(BDCombo).toMatchObject([{ ProductID: switches, Qty: 9 }]);
        body.BDList[1].Qty = 9;
      }
      return saved(await calculated(body));
    },
    date: async (id) => {
      const body = await opened(id);
      const { Amount } = body.VVDTO.TDTO;
      const moved = await dated(body, dayText(later(day, -1)));
      moved.VVDTO.TDTO.Amount = Amount;
      return saved(moved);
    },
    // Somebody chooses the same party again, to bring in its GST number.
    party: async (id) => {
      const { VVDTO, BDList, ...lists } = await opened(id);
      const reply = await ask('LoadVoucherAccountComboValues', { VVDTO, BDJSON: JSON.stringify(BDList) });
      return saved(await calculated({ ...lists, VVDTO: reply.VVDTO, BDList: reply.BDCombo }));
    },
    copy: async (VouID) => {
      const { VoucherTypeID } = database.prepare('SELECT VoucherTypeID FROM vouchers WHERE VouID = ?').get(VouID)!;
      const VT = archive.store.get('VoucherType', VoucherTypeID);
      const asked = { VT, ImportMode: true, CopyMode: true, TDTO: { VouID, VouDate: dayText(day), VoucherTypeID } };
      const { VVDTO, VMDTO } = await ask('FillVoucherDetails', { VVDTO: { ...blank(), ...asked } });
      const TDTO = { ...VMDTO.T, VouID: 0, DocNo: 'Copy' };
      const state = { ...VVDTO, TDTO, BMDTO: VMDTO.BM, BMDDTO: VMDTO.BMD };
      return saved(await calculated({ VVDTO: state, BDList: VMDTO.BDList }));
    },
    return: async (id, paper) => {
      const { AccountID, FullNo } = database.prepare('SELECT * FROM vouchers WHERE VouID = ?').get(id) as Data;
      const { VVDTO } = await type(goodsBack[paper] ?? 'Sales Return', AccountID, {});
      const { ReportData } = await ask('LoadVoucherAccountComboValues', { VVDTO, BDJSON: '[]' });
      const line = ReportData.find(({ DocNo }: Data) => DocNo.endsWith(` ${FullNo}`));
      const chosen = { VVDTO, ListOfRData: [{ ...line, ImportQty: 1 }], BDJSON: '[]' };
      const { VVDTO: state, BDCombo, Message } = await ask('PendingItemsValidateAndProceed', chosen);
      expect(Message).toBe('');
      return saved(await calculated({ VVDTO: state, BDList: BDCombo }));
    },
  };

  /** Does something with a paper, and answers what the book holds then. Nothing of it stays. */
  async function outcome(paper: string, action: Action, before = () => {}): Promise<Data> {
    database.exec('BEGIN');
    try {
      before();
      const known = masters();
      await actions[action](papers[paper], paper);
      expect(masters()).toEqual(known);
      return book();
    } finally {
      database.exec('ROLLBACK');
      goTo(shop);
    }
  }
  return { book, outcome };
}
