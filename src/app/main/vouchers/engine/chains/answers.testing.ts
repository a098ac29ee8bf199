import { TestBed } from '@angular/core/testing';
import { Ask } from '../../../../core/ask.ts';
import { VoucherService } from '../../../../core/calls/voucher-service.ts';
import { directionOf, kindOf } from '../../../../core/constants/voucher-kinds.ts';
import { BatchDTO } from '../../../../core/records/masters.ts';
import { SLDTO } from '../../../../core/records/voucher.ts';
import type { Data } from '../../../../kit/data.ts';
import { bare } from '../../../../kit/live.ts';
import type { BatchesQuestion, Questions, WarehousesQuestion } from '../questions.ts';
import type { Chain } from './mechanisms.testing.ts';
import { hasTwoRows, rateOf } from './reckoning.testing.ts';

/** The batches in which so many pieces come. The first goods of the shop come in two. */
function brought(chain: Chain | undefined, pieces: number): Data[] {
  const batch = (BatchName: string, PurchaseRate: number, Qty: number, Free = 0, SalesRate = 100) => ({
    BatchName,
    Qty,
    Free,
    PurchaseRate,
    CostRate: PurchaseRate,
    SalesRate,
  });
  if (!chain) return [batch('Cheap', 50, pieces / 2), batch('Dear', 70, pieces / 2, 0, 200)];
  const free = chain.free === 'a piece' ? 1 : 0;
  const rate = rateOf(chain);
  if (chain.goods !== 'in two batches') return [batch('New', rate, pieces, free)];
  return [batch('New', rate, 2, free), batch('Other', hasTwoRows(chain) ? 2 * rate : rate, pieces - 2)];
}

/** So many pieces of the batches that lie there, and what is free with them. */
function taken({ goods, free }: Chain, lying: readonly Data[], pieces: number): Data[] {
  const [first, second] = lying.filter((batch) => batch.Stock >= pieces);
  const Free = free === 'a piece' ? 1 : 0;
  if (goods !== 'in two batches' || pieces < 3) return [{ ...first, Qty: pieces, Free }];
  return [
    { ...first, Qty: 2, Free },
    { ...second, Qty: pieces - 2 },
  ];
}

/** Opens the dialog of batches, and ends it with those that are chosen there. */
export async function divide(
  { state, row, batches, picks, take }: BatchesQuestion,
  choose: (opened: Data[], isOutward: boolean) => Data[],
): Promise<true | undefined> {
  const [ask, service] = [TestBed.inject(Ask), TestBed.inject(VoucherService)];
  const own = batches.filter((batch) => batch.BillingID === row.BillingID);
  const opened = await ask(service.LoadInitialBatchValues(state, { IsPOSMode: !!picks }, own, [row]));
  const list = choose(bare(opened!.BatchCombo), opened!.BVDTO.IsOutward);
  const done = await ask(service.BatchValidateAndProceed(state, opened!.BVDTO, batches, list));
  return (await take(done?.BatchCombo ?? [])) || undefined;
}

/** So many pieces from two warehouses, or into two, and what is free with them. */
async function spread({ state, row, splits, warehouses }: WarehousesQuestion, pieces: number, Free: number) {
  const [ask, service] = [TestBed.inject(Ask), TestBed.inject(VoucherService)];
  const isOutward = directionOf(kindOf(state.VT)!, row) === 1;
  const lying = isOutward
    ? (await ask(service.GetWarehouseDetails(state, row, splits)))!.SLCombo.filter(({ Stock }: Data) => Stock >= pieces)
    : warehouses.map(({ WarehouseID }) => ({ ...SLDTO(), WarehouseID, BillingID: row.BillingID }));
  const half = Math.ceil(pieces / 2);
  const [first, second] = lying.slice(0, 2);
  return [
    { ...bare(first), Qty: half, Free },
    { ...bare(second), Qty: pieces - half, Free: 0 },
  ].filter(({ Qty }) => Qty);
}

/** What a clerk answers when the program asks: so many pieces, from batches that are there or into new ones. */
export function answers(
  chain: Chain | undefined,
  pieces: number,
  { takesOver = false, paid = chain?.paid } = {},
): Partial<Questions> {
  const [ask, service] = [TestBed.inject(Ask), TestBed.inject(VoucherService)];
  return {
    pending: async ({ state, lines, rows }) => {
      if (!takesOver) return undefined;
      // The newest document is the one of this chain. What comes back in part comes from its last lines.
      const newest = lines.toSorted((one, other) => other.BillingID - one.BillingID);
      let rest = pieces;
      const taken = newest.map((line): Data => {
        const ImportQty = line.DocNo === newest[0].DocNo ? Math.min(rest, line.Pending) : 0;
        rest -= ImportQty;
        return { ...line, ImportQty };
      });
      const told = taken.toSorted((one, other) => one.SNo - other.SNo);
      const done = await ask(service.PendingItemsValidateAndProceed(state, told, rows));
      return done && { rows: done.BDCombo, state: done.VVDTO, batches: done.BatchCombo };
    },
    batches: (question) =>
      divide(question, (opened, isOutward) =>
        isOutward
          ? taken(chain!, opened, pieces)
          : brought(chain, pieces).map((batch, index) => ({
              ...BatchDTO(),
              ProductID: question.row.ProductID,
              BillingID: question.row.BillingID,
              SNo: index + 1,
              ...batch,
            })),
      ),
    warehouses: (question) => spread(question, pieces, chain?.free === 'a piece' ? 1 : 0),
    payments: async ({ state, due, payments }) => {
      const asked = { TxtAmountText: due };
      const offered = await ask(service.LoadInitialMOPValues(asked, state, payments));
      const mode = paid === 'in cash' ? 'Cash' : 'Card';
      const rows = offered!.BMPCombo.map((row: Data) => ({
        ...bare(row),
        Amount: row.ModeOfPaymentName === mode ? due : 0,
      }));
      const done = await ask(service.SaveMOPDetails(asked, state, rows));
      return done && { payments: done.BMPCombo, state: done.VVDTO };
    },
    print: async () => undefined,
  };
}

/** What somebody answers who takes one piece less, from the last batch of the row. */
export const oneLess: Partial<Questions> = {
  batches: (question) =>
    divide(question, (opened) => {
      const last = opened.findLast(({ Qty }) => Qty > 0);
      return opened.map((batch) => (batch === last ? { ...batch, Qty: batch.Qty - 1 } : batch));
    }),
  warehouses: async ({ splits }) =>
    splits.map((split) => ({ ...bare(split), Qty: split.Qty! - Number(split === splits.at(-1)) })),
  print: async () => undefined,
};

/** What somebody answers who leaves everything as it was. */
export const unchanged: Partial<Questions> = {
  batches: (question) => divide(question, (opened) => opened),
  warehouses: async ({ splits }) => splits,
  print: async () => undefined,
};
