import { DestroyRef, inject } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { addressOf } from '../../../core/constants/addresses.ts';
import { home } from '../../../core/constants/home.ts';
import { kindsOfScreen, type VoucherKind, voucherKinds } from '../../../core/constants/voucher-kinds.ts';
import { onNewDay } from '../../../core/new-day.ts';
import { ZeroIfNull } from '../../../core/session/values.ts';
import { beginOfYear, monthsAgo } from '../../../core/this-day.ts';
import { isOn } from '../../../kit/data.ts';
import { openYear, toDate } from '../../../kit/dates.ts';
import { Dialogs } from '../../../kit/dialog/dialogs.ts';
import { askInDialogs } from '../dialogs/questions.ts';
import { VoucherFormEngine } from '../engine/voucher-form-engine.ts';
import type { VoucherLayout } from './layout.ts';

/**
 * Makes the engine for the voucher of this route and starts it, or sends away who can't enter one here. Call it where
 * `inject` may be called.
 */
export function startVoucher({ begin }: VoucherLayout): VoucherFormEngine {
  const { ScreenTitle = '', ScreenID = 0, IsTouchPOS = false, counter } = inject(ActivatedRoute).snapshot.data;
  const [kind] = kindsOfScreen(ScreenID);
  const form = new VoucherFormEngine(kind ?? voucherKinds.Sale, askInDialogs(inject(Dialogs)));
  Object.assign(form, { ScreenTitle, IsTouchPOS, PDCMode: !!kind?.postDated });
  Object.assign(form.VVDTO, { ScreenID, IsPOSMode: !!kind?.pos });
  begin?.(form);
  followDays(form);
  readDaysOf(form);
  inject(DestroyRef).onDestroy(() => form.otherCompany.leave());

  const leave = async (address: string, reason?: string) => {
    if (reason) await form.messages.alert(reason);
    await form.router.navigateByUrl(address, { replaceUrl: true });
  };
  if (!kind) void leave(home, 'ScreenID cannot be 0');
  else if (counter && isOn(form.company.OutwardAsPOS)) {
    form.handOver.passOn(addressOf(counter));
    void leave(addressOf(counter));
  } else if (kind.opening && isAfterBeginYear(form)) void leave(home, tooLate(kind));
  else void load(form, leave);
  return form;
}

/** A page that was left open over night begins with the new day, unless somebody has begun a voucher or set its date. */
function followDays(form: VoucherFormEngine): void {
  onNewDay((before) => {
    const { TDTO } = form.VVDTO;
    const isBlank = !form.vouID && !TDTO.AccountID && !form.isUnsaved();
    if (isBlank && Number(toDate(TDTO.VouDate)) === Number(before)) void form.clearing.CmdNew_Click();
  });
}

/**
 * A day that is typed without its year is meant in the year of the voucher that is corrected. One of the last months may have to move into
 * the next year, or back: there a day of the last nine months is meant, or of the next three.
 */
export function readDaysOf(form: Pick<VoucherFormEngine, 'company' | 'VVDTO'>): void {
  const { begins } = openYear;
  openYear.begins = () => {
    const { VouID, VouDate } = form.VVDTO.TDTO;
    const day = toDate(VouDate);
    if (!ZeroIfNull(VouID) || !day) return begins();
    return day < monthsAgo(4)() ? beginOfYear(form.company, day) : monthsAgo(9)();
  };
  inject(DestroyRef).onDestroy(() => (openYear.begins = begins));
}

const tooLate = ({ rows, type }: VoucherKind): string =>
  rows === 'balances'
    ? "Opening Balance/Stock Can Be Added/Edited Only In The Company's Begin Year"
    : `${type} can be Added/Edited only in the Company's Begin Year.`;

const isAfterBeginYear = ({ company }: VoucherFormEngine) =>
  (toDate(company.YearFrom)?.getTime() ?? 0) > (toDate(company.BeginDate)?.getTime() ?? 0);

async function load(form: VoucherFormEngine, leave: (address: string) => Promise<void>): Promise<void> {
  await form.busy.during(async () => {
    // What is shown here, or made of another voucher, belongs to the company of that.
    const { ImportVouID, ImportCompanyID } = form.app;
    await form.otherCompany.enter(ImportVouID ? ImportCompanyID : form.handOver.companyOfWork());
    if (!(await form.start.InitializeValues())) return;
    const ordering = form.app.IsAccountLogin && form.VoucherType === 'Sale Order';
    if (!ordering && !form.rights.may('CanView') && !form.rights.may('CanAdd')) return leave(home);
    await form.start.begin();
    await form.tries.tell();
    if (!form.VVDTO.TDTO.VouID) form.toFirstEditor();
  });
}
