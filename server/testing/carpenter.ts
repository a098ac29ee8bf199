import { expect } from 'vitest';
import type { Data } from '../../src/app/kit/data.ts';
import { roundTo } from '../../src/app/kit/numbers.ts';
import { add } from '../reports/shared/request.ts';
import type { Goods } from './clerk.ts';
import type { startReader } from './reader.ts';

export type Carpenter = Awaited<ReturnType<ReturnType<typeof startCarpenter>['carpenter']>>;

/** People who make tables of wood in December 2026, and one who types what they do. What they send away goes to `place`. */
export function startCarpenter(reader: Awaited<ReturnType<typeof startReader>>, place = 2) {
  const { article, ask, enter, one, open, run, save } = reader;

  const on = (day: number) => ({ header: { VouDate: `2026-12-${String(day).padStart(2, '0')}T06:30:00.000Z` } });
  const at = (Rate: number, more: Data = {}) => ({ Rate, IsRateTyped: true, ...more });

  /** The only row of a voucher. */
  const rowOf = (VouID: number) => one(`SELECT BillingID FROM items WHERE VouID = ${VouID}`);

  /** Somebody who makes a table of each piece of wood. He thinks that wood costs 48. */
  async function carpenter() {
    const [wood, top, table] = [await article([]), await article([]), await article([])];
    const ofNotes = (notes: readonly [note: number, pieces: number, rate: number, more?: Data][]) =>
      notes.map(([note, pieces, rate, more]): Goods => [
        wood,
        pieces,
        at(rate, { RefBillingID: rowOf(note), ...more }),
      ]);
    const parts = (made: number, of: number, pieces: number): Goods[] => [
      [made, pieces, { ListName: 'Production List' }],
      [of, pieces, { ListName: 'Consumption List' }],
    ];
    return {
      wood,
      top,
      table,
      /** What all that he has is worth. */
      async worth(): Promise<number> {
        const rows = await run('StockSummary', { ProductIDs: [wood, top, table].join(), IncludeNilStock: true });
        return roundTo(add(rows, 'ClAmount'), 2);
      },
      receive: (day: number, pieces: number) => save('Receipt Note', 201, { ...on(day), goods: [[wood, pieces]] }),
      make: (day: number, pieces: number) => save('Production', 0, { ...on(day), goods: parts(table, wood, pieces) }),
      /** Brings pieces to another warehouse, or to another place. */
      shelve: (day: number, pieces: number) =>
        save('Stock Transfer', 0, {
          ...on(day),
          goods: [[wood, pieces]],
          details: { FromWarehouseID: 1, ToWarehouseID: 2 },
        }),
      send: (day: number, pieces: number) =>
        save('Location Outward', 0, { ...on(day), goods: [[wood, pieces]], bill: { LocationTransferID: place } }),
      makeTops: (day: number, pieces: number) => save('Production', 0, { ...on(day), goods: parts(top, wood, pieces) }),
      useTops: (day: number, pieces: number) => save('Production', 0, { ...on(day), goods: parts(table, top, pieces) }),
      sell: (day: number, pieces: number) =>
        save('GST Invoice', 102, { ...on(day), goods: [[table, pieces, at(1000)]] }),
      bill: (day: number, ...notes: Parameters<typeof ofNotes>[0]) =>
        save('Purchase', 201, { ...on(day), goods: ofNotes(notes) }),
      buy: (day: number, pieces: number, rate: number) =>
        save('Purchase', 201, { ...on(day), goods: [[wood, pieces, at(rate)]] }),
      billWithFreight: (day: number, freight: number, ...notes: Parameters<typeof ofNotes>[0]) =>
        enter('Purchase', 201, { ...on(day), goods: ofNotes(notes) }, freight),
    };
  }

  /** Opens a voucher, gives its rows other quantities or rates, and saves it. */
  async function change(id: number, more: Data): Promise<void> {
    const { VVDTO, BDList } = await open(id);
    const rows = BDList.map((row: Data) => ({ ...row, ...more }));
    const { BDCombo } = await ask('ReCalculateAllDetails', { VVDTO, BDListJSON: JSON.stringify(rows) });
    VVDTO.TDTO.Amount = Math.round(BDCombo.reduce((sum: number, row: Data) => sum + row.NetAmount, 0));
    expect((await ask('SaveVoucher', { VVDTO, BDList: BDCombo })).Message).toBe('');
  }

  return { at, carpenter, change, on, rowOf };
}
