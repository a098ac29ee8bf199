import { TestBed } from '@angular/core/testing';
import { AuthService } from '../calls/auth-service.ts';
import { MasterService } from '../calls/master-service.ts';
import { toJson } from '../calls/post.ts';
import { refusal } from '../calls/reply.ts';
import { VoucherService } from '../calls/voucher-service.ts';
import { AppService } from './app-service.ts';
import { checkCrDr, RoundValue, ZeroIfNull } from './values.ts';
import { voucherAddress } from './voucher-addresses.ts';

const stored = () => JSON.parse(localStorage.getItem('SessionData')!);

let app: AppService;
let sent: any;
beforeEach(() => {
  localStorage.clear();
  app = TestBed.inject(AppService);
  vi.stubGlobal('fetch', async (address: string, request: any) => {
    sent = { address, ...request, body: JSON.parse(request.body) };
    return new Response('""');
  });
});
afterEach(() => vi.unstubAllGlobals());

describe('the stored session', () => {
  it('keeps what other setters wrote', () => {
    localStorage.setItem('SessionData', JSON.stringify({ Company: { CompanyID: 1, State: 'Tamil Nadu' } }));
    app.SetCompanyIDAndName(5, 'X');
    expect(stored().Company).toEqual({ CompanyID: 5, CompanyName: 'X', State: 'Tamil Nadu' });
  });

  it('takes an unreadable text for no session', () => {
    localStorage.setItem('SessionData', '{bad');
    app.SetSessionDataFromLocalStorage();
    app.SetSubdomain('shop');
    expect(stored()).toEqual({ Company: {}, User: {}, AccountDTO: {}, Subdomain: 'shop' });
  });

  it("is left alone by a window whose session has ended, until that window's next sign-in", () => {
    localStorage.setItem('SessionData', JSON.stringify({ UserSessionID: 'theirs', BookName: 'Book' }));
    app.UserSessionID = 'mine';
    app.SetBookName('Other');
    app.EndSession();
    expect(stored().BookName).toBe('Book');
    app.SetSubdomain('shop');
    app.SetUserSessionID('new');
    expect(stored()).toMatchObject({ UserSessionID: 'new', Subdomain: 'shop', User: {}, RoleScreens: [] });
  });

  it('forgets the person but not the customer when it ends', () => {
    app.SetSubdomain('shop');
    app.SetUserSessionID('one');
    app.setUserVariables({ UserID: 7, IsAdmin: true });
    app.EndSession();
    expect([app.User, app.SubDomain, app.isAdmin(), stored()]).toEqual([{}, 'shop', false, null]);
  });

  it('knows no administrator among account holders', () => {
    app.setUserVariables({ IsAdmin: true });
    expect(app.isAdmin()).toBe(true);
    app.setAccountVariables(true, 3, 'Sri Kanchana Stores', 0);
    expect(app.isAdmin()).toBe(false);
  });
});

describe('a request', () => {
  it('before sign-in carries twenty empty lists first and no key for what is not known yet', async () => {
    app.SetSubdomain('shop');
    await TestBed.inject(AuthService).GetAPIURL().send();
    const keys = Object.keys(sent.body);
    expect(keys.slice(0, 20).every((key) => Array.isArray(sent.body[key]) && !sent.body[key].length)).toBe(true);
    expect(keys.slice(20)).toEqual([
      ...['SubDomain', 'SelfHostAPIEnabled', 'DebugMode', 'IsMobileScreen', 'User', 'Company', 'IsAccountLogin'],
    ]);
    expect(sent.headers).toEqual({ 'Content-Type': 'application/json; charset=utf-8' });
  });

  it('carries its own keys in order, derived ones included', async () => {
    const masters = TestBed.inject(MasterService);
    await masters.GetAccountMasterSearchList({ AccountName: 'sri', VoucherType: 'Sale', IsPOSMode: true }).send();
    expect(Object.keys(sent.body).slice(-3)).toEqual(['AMDTO', 'VoucherType', 'IsPOS']);
    await masters.SaveProduct({ ProductID: 1 }, [{ LocationID: 2 }], [], []).send();
    expect([sent.body.PDJSON, sent.body.PUJSON]).toEqual(['[{"LocationID":2}]', '[]']);
    await TestBed.inject(VoucherService)
      .SaveVoucher(1, false, {}, [{ Qty: 1 }], [], [], [], [], [], [])
      .send();
    expect([sent.body.BDList, sent.body.BDListJSON]).toEqual([[{ Qty: 1 }], '[{"Qty":1}]']);
  });

  it('sends a calendar day as the midnight of the business and a moment as it is', () => {
    expect(toJson({ VouDate: new Date(2026, 3, 1) })).toBe('{"VouDate":"2026-03-31T18:30:00.000Z"}');
    expect(toJson(new Date(Date.UTC(2026, 3, 1, 10, 30, 15)))).toBe('"2026-04-01T10:30:15.000Z"');
  });
});

it('reads a reply as its operation says', () => {
  const masters = TestBed.inject(MasterService);
  expect(refusal(masters.FillCurrency({}).reply, { Message: '' })).toBeUndefined();
  expect(refusal(masters.FillProductDetails(1).reply, { Message: '' })).toBe('');
  expect(refusal('confirmed', {})).toBe('');
  expect(refusal('text', 'In use')).toBe('In use');
});

it('turns loose values into numbers and texts', () => {
  expect(['12', ' 7 ', '12abc', null, false, true, undefined, ''].map(ZeroIfNull)).toEqual([12, 7, 0, 0, 0, 1, 0, 0]);
  expect([RoundValue(1.005, 2), RoundValue(-2.5, 0), RoundValue(5e-17, 2)]).toEqual([1.01, -2, 0]);
  expect([checkCrDr(-1234.5), checkCrDr(undefined), checkCrDr(1.005)]).toEqual(['1234.50 Cr', '0.00 Dr', '1.00 Dr']);
});

it('knows where a voucher is entered', () => {
  expect([
    voucherAddress('Journal', true, -1),
    voucherAddress('Journal', true, 1),
    voucherAddress('Journal', false, -1),
    voucherAddress('Receive From Jobber', false, 1),
    voucherAddress('sale', false, 1),
    voucherAddress('Sale', false, 1, true),
  ]).toEqual([
    ...['/vouchers/gstInward', '/vouchers/gstOutward', '/vouchers/journal', undefined, undefined],
    '/vouchers/MSaleInvoice',
  ]);
});
