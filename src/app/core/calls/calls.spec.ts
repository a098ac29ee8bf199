import { TestBed } from '@angular/core/testing';
import { live } from '../../kit/live.ts';
import { AppService } from '../session/app-service.ts';
import { AuthService } from './auth-service.ts';
import { MasterService } from './master-service.ts';
import { toJson } from './post.ts';
import { refusal } from './reply.ts';
import { VoucherService } from './voucher-service.ts';

let app: AppService;
let masters: MasterService;
let sent: any;
let respond: () => Response;
beforeEach(() => {
  localStorage.clear();
  app = TestBed.inject(AppService);
  masters = TestBed.inject(MasterService);
  respond = () => new Response('""');
  vi.stubGlobal('fetch', async (address: string, request: any) => {
    sent = { address, ...request, body: JSON.parse(request.body) };
    return respond();
  });
});
afterEach(() => vi.unstubAllGlobals());

describe('a request', () => {
  it('before sign-in carries twenty empty lists first and no key for what is not known yet', async () => {
    app.SetSubdomain('shop');
    await TestBed.inject(AuthService).GetAPIURL().send();
    const keys = Object.keys(sent.body);
    expect(keys.slice(0, 20).every((key) => Array.isArray(sent.body[key]) && !sent.body[key].length)).toBe(true);
    expect(keys.slice(20)).toEqual([
      'SubDomain',
      'SelfHostAPIEnabled',
      'DebugMode',
      'IsMobileScreen',
      'User',
      'Company',
      'IsAccountLogin',
    ]);
    expect(sent.headers).toEqual({ 'Content-Type': 'application/json; charset=utf-8' });
  });

  it('carries its own keys in order, derived ones included', async () => {
    await masters.GetAccountMasterSearchList({ AccountName: 'sri', VoucherType: 'Sale', IsPOSMode: true }).send();
    expect(Object.keys(sent.body).slice(-3)).toEqual(['AMDTO', 'VoucherType', 'IsPOS']);
    await masters.SaveProduct({ ProductID: 1 }, [{ LocationID: 2 }], [], []).send();
    expect([sent.body.PDJSON, sent.body.PUJSON]).toEqual(['[{"LocationID":2}]', '[]']);
    await TestBed.inject(VoucherService)
      .SaveVoucher(1, false, {}, [{ Qty: 1 }], [], [], [], [], [], [])
      .send();
    expect([sent.body.BDList, sent.body.BDListJSON]).toEqual([[{ Qty: 1 }], '[{"Qty":1}]']);
  });

  it('carries the account of its holder, and ids that a device shell has left', async () => {
    localStorage.setItem('CompanyID', '12');
    app.SetCompanyVariables({ CompanyID: 0 });
    await masters.GoNextYear().send();
    expect([sent.body.Company, app.Company.CompanyID, 'AccountID' in sent.body]).toEqual([
      { CompanyID: 12 },
      12,
      false,
    ]);
    app.setAccountVariables(true, 3, 'Sri Kanchana Stores', 0);
    await masters.GoNextYear().send();
    expect(sent.body.AccountID).toBe(3);
    await masters.FillAccountDetails(8).send();
    expect(sent.body.AccountID).toBe(8);
  });

  it('asks for the billing rows of a contract with a new contract', async () => {
    await masters.GetRecurrenceDetails(4, 'All').send();
    expect(sent.body.ContractDTO).toMatchObject({ ContractID: 4, ReportType: 'All', Disabled: false });
  });

  it('fails when the answer is an error or no JSON', async () => {
    respond = () => new Response('""', { status: 500 });
    await expect(masters.GoNextYear().send()).rejects.toThrow('500');
    respond = () => new Response('<html>');
    await expect(masters.GoNextYear().send()).rejects.toThrow();
  });

  it('sends a calendar day as that of the business and a moment as it is', () => {
    const period = live({ From: new Date(2026, 3, 1), To: new Date(2026, 3, 1, 23, 59, 59, 999) });
    expect(toJson(period)).toBe('{"From":"2026-03-31T18:30:00.000Z","To":"2026-04-01T18:29:59.999Z"}');
    expect(toJson(new Date(Date.UTC(2026, 3, 1, 10, 30, 15)))).toBe('"2026-04-01T10:30:15.000Z"');
  });
});

it('reads a reply as its operation says', () => {
  const vouchers = TestBed.inject(VoucherService);
  const unexplained = 'The server gave no reason for refusing this.';
  const cases = [
    [masters.FillCurrency({}), { Message: '' }, undefined],
    [masters.FillProductDetails(1), { Message: '' }, unexplained],
    [masters.FillProductDetails(1), { ProductDTO: {} }, undefined],
    [vouchers.EditVoucher(1, [], false), {}, unexplained],
    [vouchers.EditVoucher(1, [], false), { Message: '' }, undefined],
    [masters.DeleteCombo(1, 'Area'), 'In use', 'In use'],
    [masters.DeleteCombo(1, 'Area'), '', undefined],
    [masters.GetUserMasterDTForOptions(), [], undefined],
    [masters.GetUserMasterDTForOptions(), { Message: 'Invalid user session' }, 'Invalid user session'],
    [vouchers.DeleteVoucher(1, false), 'Voucher Deleted Successfully.', undefined],
  ] as const;
  for (const [call, reply, reason] of cases) expect(refusal(call.reply, reply), call.operation).toBe(reason);
});
