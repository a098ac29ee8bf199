import { Location } from '@angular/common';
import { TestBed } from '@angular/core/testing';
import { Messages } from '../../kit/dialog/messages.ts';
import { AppService } from './app-service.ts';
import { HandOver, SESSION_VOUID } from './hand-over.ts';
import { checkCrDr, RoundValue, ZeroIfNull } from './values.ts';
import { voucherAddress } from '../constants/voucher-addresses.ts';

const stored = () => JSON.parse(localStorage.getItem('SessionData')!);

let app: AppService;
beforeEach(() => {
  localStorage.clear();
  app = TestBed.inject(AppService);
});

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

it('turns loose values into numbers and texts', () => {
  expect(['12', ' 7 ', '12abc', null, false, true, undefined, ''].map(ZeroIfNull)).toEqual([12, 7, 0, 0, 0, 1, 0, 0]);
  expect([RoundValue(1.005, 2), RoundValue(-2.5, 0), RoundValue(5e-17, 2)]).toEqual([1.01, -2, 0]);
  expect([-1234.5, undefined, 1.005, -1e-9].map(checkCrDr)).toEqual(['1234.50 Cr', '0.00 Dr', '1.00 Dr', '0.00 Dr']);
});

it('hands work only to a window that opens, and only once', () => {
  const alert = vi.spyOn(TestBed.inject(Messages), 'alert').mockResolvedValue();
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  const handOver = TestBed.inject(HandOver);
  const show = (type: string) => handOver.OpenVoucherByType(type, false, 1, SESSION_VOUID, '12');
  expect([show('Sale'), show('Issue To Jobber'), alert.mock.calls.length]).toEqual([false, false, 2]);
  const here = vi.spyOn(TestBed.inject(Location), 'path').mockReturnValue('/vouchers/saleInvoice');
  expect(handOver.take(SESSION_VOUID)).toBe('');
  open.mockImplementation(() => window);
  expect([show('Sale'), open.mock.lastCall?.[0]]).toEqual([true, '/vouchers/saleInvoice']);
  expect([handOver.take(SESSION_VOUID), handOver.take(SESSION_VOUID)]).toEqual(['12', '']);

  // Two that were opened at once have each their own.
  for (const id of [7, 8]) handOver.open('/vouchers/saleInvoice', SESSION_VOUID, String(id), id);
  const other = TestBed.runInInjectionContext(() => new HandOver());
  expect([handOver.companyOfWork(), other.companyOfWork()]).toEqual([7, 8]);
  expect([other.take(SESSION_VOUID), handOver.take(SESSION_VOUID)]).toEqual(['8', '7']);

  // Another screen does not find it, and its own one only while it is fresh.
  show('Sale');
  here.mockReturnValue('/vouchers/receipt');
  expect(handOver.take(SESSION_VOUID)).toBe('');
  here.mockReturnValue('/vouchers/saleInvoice');
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 600_000);
  expect(handOver.take(SESSION_VOUID)).toBe('');
  vi.restoreAllMocks();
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
    '/vouchers/gstInward',
    '/vouchers/gstOutward',
    '/vouchers/journal',
    undefined,
    undefined,
    '/vouchers/MSaleInvoice',
  ]);
});
