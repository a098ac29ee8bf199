import { TestBed } from '@angular/core/testing';
import { voucherKinds } from '../../../core/constants/voucher-kinds.ts';
import { LedgerEntryDTO } from '../../../core/records/voucher.ts';
import { Device } from '../../../core/session/device.ts';
import type { BillsQuestion, Questions } from './questions.ts';
import { VoucherFormEngine } from './voucher-form-engine.ts';

const make = (kind: 'Sale' | 'Journal', questions: Partial<Questions>): VoucherFormEngine => {
  TestBed.configureTestingModule({ providers: [{ provide: Device, useValue: {} }] });
  return TestBed.runInInjectionContext(() => new VoucherFormEngine(voucherKinds[kind], questions as Questions));
};

test.each([
  ['accepted', true, ['CN 7'], 1],
  ['cancelled', false, ['old'], 0],
])('credit notes that were chosen count once the payments are %s', async (_, accepts, references, saves) => {
  const form = make('Sale', {
    bills: async () => ({ references: [{ RefName: 'CN 7' }], paid: 300 }),
    payments: async ({ notes }) => {
      expect(await notes(500)).toBe(300);
      return accepts ? { payments: [{ Amount: 300 }], state: {} } : undefined;
    },
  });
  Object.assign(form.VVDTO.AMDto, { AccountID: 101, IsBillwiseOn: true });
  form.VVDTO.TDTO.Amount = 500;
  form.OutstandingList = [{ RefName: 'old' }];
  const save = vi.spyOn(form.saving, 'CmdSave_Click').mockResolvedValue();
  await form.payments.ShowPaymentDetails();
  expect(form.OutstandingList.map(({ RefName }) => RefName)).toEqual(references);
  expect(save).toHaveBeenCalledTimes(saves);
});

test.each([
  ['is no credit note for a bill that takes it', {}, 1],
  ['can be one for a bill that was paid before it came', { before: { amount: 500, advance: 0 } }, 0],
])('money in advance %s', async (_, before, told) => {
  let rows: BillsQuestion['rows'] = [];
  const form = make('Sale', {
    bills: async (question) => void ({ rows } = question),
    payments: async ({ notes }) => void (await notes(200)),
  });
  Object.assign(form.VVDTO.AMDto, { AccountID: 101, IsBillwiseOn: true });
  form.BDList = [{ ...form.BDList[0], ProductID: 2, RefBillingID: 7, NetAmount: 500 }];
  Object.assign(form.VVDTO, { Deposits: [{ rows: [7], open: 300, ...before }] });
  form.VVDTO.TDTO.Amount = 500;
  await form.payments.ShowPaymentDetails();
  expect(rows).toHaveLength(told);
});

test('a journal settles the bills of the entry in hand, and keeps its own party', async () => {
  const asked: BillsQuestion[] = [];
  const form = make('Journal', {
    bills: async (question) => {
      asked.push(question);
      return { references: [{ RefName: 'INV 12' }], paid: 0 };
    },
  });
  form.VVDTO.AMDto.AccountID = 7;
  const entry = { ...LedgerEntryDTO(), SNo: 2, Credit: 250 };
  Object.assign(entry.AccountDTO, { AccountID: 101, IsBillwiseOn: true });
  form.row = entry;
  await form.payments.ShowBillwise();
  expect(asked).toMatchObject([{ amount: -250, entry: '2', state: { AMDto: { AccountID: 101 } } }]);
  expect(form.VVDTO.AMDto.AccountID).toBe(7);
  expect(form.OutstandingList).toEqual([{ RefName: 'INV 12' }]);

  entry.AccountDTO.IsBillwiseOn = false;
  await form.payments.ShowBillwise();
  expect(asked).toHaveLength(1);
});
