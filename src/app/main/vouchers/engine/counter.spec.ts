import { TestBed } from '@angular/core/testing';
import { voucherKinds } from '../../../core/constants/voucher-kinds.ts';
import { Device } from '../../../core/session/device.ts';
import { BDDTO } from '../../../core/records/voucher.ts';
import type { Data } from '../../../kit/data.ts';
import type { Questions } from './questions.ts';
import { VoucherFormEngine } from './voucher-form-engine.ts';

/** A busy machine answers late: only what never comes is a fault. */
const patience = 900_000;

test('a bill that was closed under the question of another one gets no goods of the customer after it', async () => {
  TestBed.configureTestingModule({ providers: [{ provide: Device, useValue: {} }] });
  const form = TestBed.runInInjectionContext(
    () => new VoucherFormEngine(voucherKinds['Counter Sale'], {} as Questions),
  );
  const printed = Promise.withResolvers<void>();
  vi.spyOn(form.saving, 'CmdSave_Click').mockReturnValue(printed.promise);
  const billed: string[] = [];
  vi.spyOn(form.rows, 'replaceAll').mockImplementation(async () => {
    billed.push(form.VVDTO.TxtProductCodeText);
    return true;
  });
  const told = vi.spyOn(form.messages, 'alert').mockResolvedValue();
  const saved = form.counter.save(true);
  form.counter.take('second');
  // The page did not hear this key: the paper of the first bill lay above it.
  form.keys.unheard = 'F10';
  form.counter.take('third');
  form.keys.unheard = undefined;
  printed.resolve();
  await saved;
  await vi.waitFor(() => expect(told).toHaveBeenCalled(), patience);
  expect(billed).toEqual(['second']);
  expect(told.mock.calls[0][0]).toMatch(/not on this bill.*third$/);
});

test('a tile that is touched while the customer brings all rows anew waits for them', async () => {
  TestBed.configureTestingModule({ providers: [{ provide: Device, useValue: {} }] });
  const form = TestBed.runInInjectionContext(
    () => new VoucherFormEngine(voucherKinds['Counter Sale'], {} as Questions),
  );
  const billed = vi.spyOn(form.rows, 'replaceAll').mockResolvedValue(true);
  const customer = Promise.withResolvers<void>();
  void form.busy.during(customer.promise);
  form.counter.takeChosen({ ProductID: 7 });
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(billed).not.toHaveBeenCalled();
  customer.resolve();
  await vi.waitFor(() => expect(billed).toHaveBeenCalled(), patience);
});

test('a code that is lost while the cashier reads of the last one is named as soon as he has read it', async () => {
  TestBed.configureTestingModule({ providers: [{ provide: Device, useValue: {} }] });
  const form = TestBed.runInInjectionContext(
    () => new VoucherFormEngine(voucherKinds['Counter Sale'], {} as Questions),
  );
  vi.spyOn(form.rows, 'replaceAll').mockResolvedValue(false);
  const read = Promise.withResolvers<void>();
  const told = vi.spyOn(form.messages, 'mention').mockReturnValueOnce(read.promise).mockResolvedValue();
  form.counter.take('first');
  await vi.waitFor(() => expect(told).toHaveBeenCalledTimes(1), patience);
  form.counter.take('second');
  await vi.waitFor(() => expect(form.rows.replaceAll).toHaveBeenCalledTimes(2), patience);
  read.resolve();
  await vi.waitFor(() => expect(told.mock.lastCall![0]).toMatch(/^second/), patience);
});

test('a rate that was typed before an article is for each of the batches that are chosen then', async () => {
  TestBed.configureTestingModule({ providers: [{ provide: Device, useValue: {} }] });
  const form = TestBed.runInInjectionContext(
    () => new VoucherFormEngine(voucherKinds['Counter Sale'], {} as Questions),
  );
  const billed: unknown[] = [];
  vi.spyOn(form.stock, 'pickBatches').mockResolvedValue([{ BatchID: 1 }, { BatchID: 2 }]);
  vi.spyOn(form.rows, 'replaceAll').mockImplementation(async () => {
    const { BatchID, TxtRateText } = form.VVDTO;
    billed.push([BatchID, TxtRateText]);
    // The server asks for the batch first. Once that is billed, the next article has its own rate.
    Object.assign(form.VVDTO, BatchID ? { TxtRateText: 0 } : { ShowBatchPopup: true });
    return true;
  });
  form.VVDTO.TxtRateText = 7300;
  form.counter.take('chain');
  await vi.waitFor(() => expect(billed).toHaveLength(3), patience);
  expect(billed.slice(1)).toEqual([
    [1, 7300],
    [2, 7300],
  ]);
});

test.each<[string, Data[], byKey: boolean, ledger: boolean, asks: boolean]>([
  ['nothing was told', [], false, true, true],
  ['two payments make up the bill', [{ Amount: 60 }, { Amount: 40 }], false, true, false],
  ['a card is charged for', [{ Amount: 102, SCAmount: 2 }], false, true, false],
  ['parts of a rupee add up', [{ Amount: 34.45 }, { Amount: 29.6 }, { Amount: 35.95 }], false, true, false],
  ['a rupee is missing', [{ Amount: 99 }], false, true, true],
  ['the key saves at once', [], true, true, false],
  ['nothing is paid for a challan', [], false, false, false],
])('a bill of 100 is saved or asks how it was paid: %s', async (_, payments, byKey, AffectLedger, asks) => {
  TestBed.configureTestingModule({ providers: [{ provide: Device, useValue: {} }] });
  const form = TestBed.runInInjectionContext(
    () => new VoucherFormEngine(voucherKinds['Counter Sale'], {} as Questions),
  );
  Object.assign(form.VVDTO, { VT: { AffectLedger } });
  form.VVDTO.TDTO.Amount = 100;
  form.ListOfBMPDTO = payments;
  const asked = vi.spyOn(form.payments, 'ShowPaymentDetails').mockResolvedValue();
  const saved = vi.spyOn(form.saving, 'CmdSave_Click').mockResolvedValue();
  await form.counter.save(byKey);
  expect([asked, saved].map(({ mock }) => mock.calls.length)).toEqual(asks ? [1, 0] : [0, 1]);
});

const article = (BillingID: number): BDDTO => ({ ...BDDTO(), ProductID: 7, BillingID });

test.each([
  ['Asha, article, Banu, article', 'Asha Banu'],
  ['article, Asha, Banu, article', 'Asha Banu'],
  ['article, Asha, article, Banu', 'Banu Banu'],
  ['article, Asha, Banu', 'Banu'],
  ['Asha, article, Chitra, Banu, article', 'Asha Banu'],
  // Arrows lead to Banu by way of others.
  ['article, past Asha, Banu, article', 'Banu Banu'],
  ['article, Asha, past Chitra, Banu, article', 'Asha Banu'],
  ['Asha, article, Banu, order', 'Asha Banu'],
  ['Asha, article, Banu, order left out, Chitra', 'Chitra'],
])('who has sold what: %s', async (course, expected) => {
  const pending = async ({ rows }: Data) => ({ rows: [...rows, article(rows.length)], batches: [], state: {} });
  const names = ['', 'Asha', 'Banu', 'Chitra'];
  TestBed.configureTestingModule({ providers: [{ provide: Device, useValue: {} }] });
  const questions = { pending } as unknown as Questions;
  const form = TestBed.runInInjectionContext(() => new VoucherFormEngine(voucherKinds['Counter Sale'], questions));
  const { TDTO } = form.VVDTO;
  let now = 0;
  const clock = vi.spyOn(performance, 'now').mockImplementation(() => now);
  for (const step of course.split(', ')) {
    if (step === 'order') await form.loading.choosePending([]);
    else if (step === 'order left out') {
      vi.spyOn(form.questions, 'pending').mockResolvedValueOnce(undefined);
      await form.loading.choosePending([]);
    } else if (step === 'article') {
      form.counter.keepSellers();
      form.BDList.push(article(form.BDList.length));
    } else {
      const before = TDTO.SalesPersonUserID ?? 0;
      TDTO.SalesPersonUserID = names.indexOf(step.replace('past ', ''));
      form.counter.sellerChosen(before);
    }
    now += step.startsWith('past') ? 300 : 3000;
  }
  clock.mockRestore();
  const sellers = form.BDList.map((row) => names[row.SalesPersonUserID || TDTO.SalesPersonUserID!]);
  expect(sellers.join(' ')).toBe(expected);
});
