import type { Data } from '../../../kit/data.ts';
import { type LineAnswer, LineReplay, type LineRules } from './line-replay.ts';
import { putBack } from './put-back.ts';

/** Repeatable chance. */
function dice(seed: number): () => number {
  return () => {
    seed = (seed * 1664525 + 1013904223) % 2 ** 32;
    return seed / 2 ** 32;
  };
}

const codes: Record<string, number> = { Qty: 20, Rate: 21, DiscountRate: 22, DiscountAmount: 23 };

/** A server whose answers depend on the column that changed, and on what it had answered before. */
function calculated(row: Data, code: number): Data {
  const { Qty = 0, ProductID } = row;
  const Rate = code <= 20 ? (Qty >= 50 ? 9 : 10) * ProductID : (row.Rate ?? 0);
  const Amount = Qty * Rate;
  const DiscountRate = code === 23 ? Amount && (row.DiscountAmount / Amount) * 100 : (row.DiscountRate ?? 0);
  const DiscountAmount = code === 23 ? row.DiscountAmount : (Amount * DiscountRate) / 100;
  const Tax = (Amount - DiscountAmount) * 0.18;
  return { Rate, Amount, DiscountRate, DiscountAmount, Tax, Answers: (row.Answers ?? 0) + 1 };
}
const filled = ({ ProductID }: Data): Data => ({ ProductName: `Product ${ProductID}`, DiscountRate: ProductID % 7 });

const weigh = (row: Data) => (row.GrossWeight = row.Qty * (row.Unit ?? 1));
const typed = (field: string, value: number) => (row: Data) => {
  row[field] = value;
  if (field === 'Qty') weigh(row);
};
const pick = (ProductID: number) => (row: Data) => void Object.assign(row, { ProductID, ProductName: '…' });

const rules: LineRules<Data> = {
  calculate: async (row, code) => ({ row: calculated(row, code) }),
  fill: async (row) => ({ row: filled(row) }),
  afterFill: (row) => (row.Qty ? 1 : undefined),
  counts: (row) => !!row.ProductID,
  copy: structuredClone,
};

const wait = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it.each([
  ['12 keys a second', 250],
  ['full speed', 2],
])('gives what somebody who waits for every answer gets, typing at %s', async (_, pause) => {
  const chance = dice(pause);
  const refusedLast = new Set<number>();
  const slow = async (id: number, answer: () => Data): Promise<LineAnswer> => {
    await wait(20 + chance() * 380);
    if (chance() < 0.04) return { refused: 'lost', lost: true };
    if (chance() < 0.04) await wait(5000);
    if (chance() < 0.04 && !refusedLast.delete(id)) {
      refusedLast.add(id);
      return { refused: 'No.' };
    }
    return { row: answer() };
  };
  const lines = new LineReplay<Data>({
    ...rules,
    calculate: (row, code) => slow(row.SNo, () => calculated(row, code)),
    fill: (row) => slow(row.SNo, () => filled(row)),
    patience: 1000,
  });
  const rows = Array.from({ length: 200 }, (_, index): Data => ({ SNo: index + 1 }));
  const patient = structuredClone(rows);

  const type = async () => {
    for (let at = 0; at < rows.length * 10; at++) {
      // Mostly the row in hand, now and then an earlier one.
      const index = chance() < 0.9 ? Math.floor(at / 10) : Math.floor((chance() * at) / 10);
      const [row, other] = [rows[index]!, patient[index]!];
      if (!row.ProductID || chance() < 0.03) {
        const change = pick(Math.ceil(chance() * 99));
        void lines.fill(row, change);
        change(other);
        Object.assign(other, filled(other));
        if (other.Qty) Object.assign(other, calculated(other, 1));
      } else {
        const field = [...Object.keys(codes), 'Unit'][Math.floor(chance() * 5)]!;
        const change = typed(field, Math.ceil(chance() * 99));
        void lines.edit(row, change, codes[field]);
        change(other);
        if (codes[field]) Object.assign(other, calculated(other, codes[field]));
      }
      await wait(pause);
    }
    // Whatever is refused is tried again, as Save does.
    while ((await lines.settled()).length);
  };
  const typing = type();
  await vi.runAllTimersAsync();
  await typing;

  const wrong = rows.flatMap((row, index) =>
    Object.keys(patient[index]!).filter((field) => field !== 'Answers' && row[field] !== patient[index]![field]),
  );
  expect(wrong).toEqual([]);
});

describe('a server that says no', () => {
  /** Allows a discount of 10 %, or any on rates from 100 on. */
  const strict = () => {
    const asked: Data[] = [];
    const lines = new LineReplay<Data>({
      ...rules,
      calculate: async (row, code) => {
        asked.push({ ...row, code });
        await wait(100);
        const high = row.DiscountRate > 10 && row.Rate < 100;
        return high ? { refused: 'Too high.' } : { row: calculated(row, code) };
      },
    });
    const row: Data = { ProductID: 3, Qty: 2, Rate: 30, Amount: 60, DiscountRate: 0 };
    return { lines, row, asked };
  };

  it.each([
    ['is content with a correction', typed('DiscountRate', 5), codes.DiscountRate, { Amount: 60, DiscountAmount: 3 }],
    ['accepts two edits that only hold together', typed('Rate', 200), codes.Rate, { Amount: 400, DiscountAmount: 80 }],
  ])('%s', async (_, change, code, expected) => {
    const { lines, row } = strict();
    void lines.edit(row, typed('DiscountRate', 20), codes.DiscountRate);
    await vi.runAllTimersAsync();
    expect(row).toMatchObject({ DiscountRate: 20, Amount: 60 });
    expect(lines.stateOf(row)).toEqual({ busy: false, refused: 'Too high.' });

    void lines.edit(row, change, code);
    await vi.runAllTimersAsync();
    expect(row).toMatchObject(expected);
    expect(lines.stateOf(row).refused).toBeUndefined();
    expect(await lines.settled()).toEqual([]);
  });

  it('is asked once more before saving, and the row that it still refuses is named', async () => {
    const { lines, row, asked } = strict();
    void lines.edit(row, typed('DiscountRate', 20), codes.DiscountRate);
    await vi.runAllTimersAsync();
    const settled = lines.settled();
    await vi.runAllTimersAsync();
    expect(await settled).toEqual([row]);
    expect(asked).toHaveLength(2);
  });

  it('has no say in rows that are gone, or have no product', async () => {
    const { lines, row, asked } = strict();
    const edited = lines.edit(row, typed('Qty', 7), codes.Qty);
    lines.forget(row);
    void lines.edit({ SNo: 2 }, typed('Qty', 7), codes.Qty);
    await vi.runAllTimersAsync();
    expect(await edited).toBe(false);
    expect(row.Amount).toBe(60);
    expect(asked).toHaveLength(1);
  });
});

it('puts back what was typed into a record while its successor was on the way', () => {
  const sent = { Remarks: '', TDTO: { Date: new Date(1), Amount: 5 }, Expenses: [{ Amount: 0 }, { Amount: 0 }] };
  const now = structuredClone(sent);
  now.Remarks = 'Typed';
  now.TDTO.Date = new Date(2);
  now.Expenses[1]!.Amount = 350;
  const reply = { Remarks: 'Old', TDTO: { Date: new Date(1), Amount: 9 }, Expenses: [{ Amount: 1 }, { Amount: 0 }] };
  putBack(reply, sent, now);
  expect(reply).toEqual({
    Remarks: 'Typed',
    TDTO: { Date: new Date(2), Amount: 9 },
    Expenses: [{ Amount: 1 }, { Amount: 350 }],
  });
});
