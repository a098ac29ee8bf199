import { TestBed } from '@angular/core/testing';
import { Messages } from '../kit/dialog/messages.ts';
import { Ask } from './ask.ts';
import { VoucherService } from './calls/voucher-service.ts';

afterEach(() => vi.unstubAllGlobals());

it.each([
  [true, '', [undefined, ['One?'], ['One?', 'Two?']]],
  [false, undefined, [undefined]],
])('asks what the server asks first, and goes on with what was agreed to: %s', async (isMeant, reply, agreed) => {
  const sent: unknown[] = [];
  const asks = (Message: string) => ({ Message, AsksFirst: true });
  vi.stubGlobal('fetch', async (_: string, { body }: { body: string }) => {
    sent.push(JSON.parse(body).Agreed);
    return new Response(JSON.stringify([asks('One?'), asks('Two?'), ''][sent.length - 1]));
  });
  const warn = vi.spyOn(TestBed.inject(Messages), 'warn').mockResolvedValue(isMeant);
  const call = TestBed.inject(VoucherService).CancelVoucher(7, false, 0, '');
  expect(await TestBed.inject(Ask)(call)).toBe(reply);
  expect([sent, warn.mock.calls[0][1]]).toEqual([agreed, 'One?']);
});
