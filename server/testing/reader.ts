import { expect } from 'vitest';
import { idOf, type Screen } from '../../src/app/core/constants/screens.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { today } from '../basics/time.ts';
import { withRatesAt } from '../masters/goods/products.ts';
import { add } from '../reports/shared/request.ts';
import { startClerk, type Typed } from './clerk.ts';

/** A voucher with so many pieces of an article; they cost 100 unless it says more. */
export type Step = [series: string, party: number, day: string, pieces: number, more?: Data, typed?: Typed];

/** A server with new books, and somebody who types vouchers there and reads what reports make of them. */
export async function startReader() {
  const clerk = await startClerk();
  const { ask, save, store } = clerk;

  /** The rows of a report until today, as the administrator reads them. */
  const run = async (screen: Screen, more: Data = {}): Promise<Data[]> => {
    const { ReportData, Message } = await ask('report', {
      ScreenID: idOf(screen),
      RptDTO: { ToDate: today(), ...more },
    });
    if (!ReportData) throw new Error(Message);
    return ReportData;
  };

  /** Enters a voucher that charges something for freight. */
  async function enter(series: string, party: number, typed: Typed, freight: number): Promise<number> {
    const { VVDTO, BDList } = await clerk.type(series, party, typed);
    VVDTO.ExpensesCombo[0].Amount = freight;
    const { BDCombo } = await ask('ReCalculateAllDetails', { VVDTO, BDListJSON: JSON.stringify(BDList) });
    VVDTO.TDTO.Amount = Math.round(add(BDCombo, 'NetAmount') + freight);
    const { Message, Transaction } = await ask('SaveVoucher', { VVDTO, BDList: BDCombo });
    expect(Message).toBe('');
    return Transaction.VouID;
  }

  /** A new article with all that happened to it. Answers its id. */
  async function article(steps: readonly Step[], more: Data = {}): Promise<number> {
    const name = `Torch ${store.list('Product').length}`;
    const { ProductID } = store.put('Product', {
      // Each test says what a piece costs, which may be more than the sample's MRP.
      ...withRatesAt(store, store.get('Product', 1)!, 1, { MRP: 0 }),
      ...more,
      ProductID: 0,
      ProductName: name,
    });
    for (const [series, party, day, pieces, own, typed] of steps)
      await save(series, party, {
        ...typed,
        header: { VouDate: `${day}T06:30:00.000Z`, ...typed?.header },
        goods: [[ProductID, pieces, { Rate: 100, IsRateTyped: true, ...own }]],
      });
    return ProductID;
  }

  return { ...clerk, run, enter, article };
}
