import { inject, Service } from '@angular/core';
import { Router } from '@angular/router';
import type { Data } from '../../kit/data.ts';
import { Messages } from '../../kit/dialog/messages.ts';
import { voucherAddress } from './voucher-addresses.ts';

/** The keys of local storage under which one window leaves work for the next. */
export const SESSION_VOUID = 'SessionVouID';
export const SESSION_COPY_VOUID = 'SessionCopyVouID';
export const SESSION_CONTRACTID = 'SessionContractID';
export const SESSION_REPORT_DATA = 'SessionReportData';

const keys = [SESSION_VOUID, SESSION_COPY_VOUID, SESSION_CONTRACTID, SESSION_REPORT_DATA] as const;
type HandOverKey = (typeof keys)[number];

/** Whoever signs in next takes over nobody's work. */
export const forgetHandOvers = (): void => keys.forEach((key) => localStorage.setItem(key, ''));

const noScreen = 'This document has no screen.';

/** Opens screens in new windows and hands them what they need. */
@Service()
export class HandOver {
  private readonly messages = inject(Messages);
  private readonly router = inject(Router);

  /** Leaves the work first, then opens the window that takes it; takes it back when no window opened. */
  open(address: string | undefined, key?: HandOverKey, work?: string): boolean {
    if (key) localStorage.setItem(key, work ?? '');
    if (address && window.open(address, '_blank')) return true;
    if (key) localStorage.setItem(key, '');
    void this.messages.alert(address ? 'The browser blocked the new window. Allow pop-ups for this page.' : noScreen);
    return false;
  }

  /** The same in this window. */
  async go(address: string | undefined, key: HandOverKey, work: string): Promise<void> {
    if (!address) return this.messages.alert(noScreen);
    localStorage.setItem(key, work);
    if (!(await this.router.navigateByUrl(address))) localStorage.setItem(key, '');
  }

  /** Opens the entry screen of a voucher type. */
  OpenVoucherByType(
    voucherType: string,
    isPOSType: boolean,
    behaviour: number,
    key?: HandOverKey,
    work?: string,
  ): boolean {
    return this.open(voucherAddress(voucherType, isPOSType, behaviour), key, work);
  }

  /** What another window left under a key; the key is emptied, so that only one screen takes it. */
  take(key: HandOverKey): string {
    const work = localStorage.getItem(key) ?? '';
    if (work) localStorage.setItem(key, '');
    return work;
  }

  /** The record that another window left; a text that can't be read counts as none. */
  takeRecord(key: HandOverKey): Data | undefined {
    try {
      return JSON.parse(this.take(key)) ?? undefined;
    } catch {
      return undefined;
    }
  }
}
