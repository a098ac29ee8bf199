import { expect } from 'vitest';
import { GSTStatTypes } from '../../src/app/core/constants/vocabulary.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { roundTo } from '../../src/app/kit/numbers.ts';
import type { startReader } from './reader.ts';

type Reader = Pick<Awaited<ReturnType<typeof startReader>>, 'ask' | 'store' | 'type'>;

/** With which note a party is let off something, and on which side it stands: 1 for customers, -1 for suppliers. */
type Trade = { note: string; side: 1 | -1 };
const toCustomer: Trade = { note: 'Credit Note', side: 1 };

/** Notes without goods, such as for a scratch: they let a party off something, of a bill or on its account. */
export function startNotes({ ask, store, type }: Reader, day: string) {
  const ContraID: number = store.put('Account', { AccountName: 'Discount for scratches', GroupID: 16 }).AccountID;
  const on = (when: string) => `${when}T06:00:00.000Z`;

  async function save(note: Data, bill: number, Amount: number): Promise<number> {
    const ListOfOutstandingsDTO = bill ? [{ RefType: 'AR', RefVouID: bill, LedgerSNo: '1', Amount }] : [];
    const reply = await ask('SaveVoucher', { ...note, ListOfOutstandingsDTO });
    expect(reply.Message).toBe('');
    return reply.Transaction.VouID;
  }

  return {
    async noteFor(party: number, amount: number, bill = 0, { note, side } = toCustomer, when = day): Promise<number> {
      const typed = await type(note, party, { header: { VouDate: on(when) } });
      const LedgerList = [{ SNo: 1, AccountID: ContraID, Amount: amount }];
      return save({ ...typed, LedgerList }, bill, -amount * side);
    },

    /** The same with GST, 18 percent of it: the note is a journal. */
    async gstNoteFor(party: number, taxable: number, bill = 0, { side } = toCustomer): Promise<number> {
      const GSTStatType = side > 0 ? GSTStatTypes.CreditNote : GSTStatTypes.DebitNote;
      const tax = roundTo(taxable * 0.09, 2);
      const Amount = roundTo(taxable + 2 * tax, 2);
      const header = { VouDate: on(day), ContraID, GSTStatType, DocNo: `N-${Amount}`, Amount };
      const typed = await type(side > 0 ? 'GST Inward' : 'GST Outward', party, { header });
      const taxes = { Tax1Amount: tax, Tax2Amount: tax, GSTClassID: 4, HSNCode: '8516' };
      return save({ ...typed, BDList: [{ SNo: 1, TaxableAmount: taxable, ...taxes }] }, bill, -Amount * side);
    },
  };
}
