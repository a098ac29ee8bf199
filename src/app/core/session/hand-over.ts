import { inject, Service } from '@angular/core';
import type { Data } from '../../kit/data.ts';
import { Messages } from '../../kit/dialog/messages.ts';
import { voucherAddress } from './voucher-addresses.ts';

/** The keys of local storage under which one window leaves work for the next. */
export const SESSION_VOUID = 'SessionVouID';
export const SESSION_COPY_VOUID = 'SessionCopyVouID';
export const SESSION_CONTRACTID = 'SessionContractID';
export const SESSION_REPORT_DATA = 'SessionReportData';

type HandOverKey =
  typeof SESSION_VOUID | typeof SESSION_COPY_VOUID | typeof SESSION_CONTRACTID | typeof SESSION_REPORT_DATA;

/** Opens screens in new windows and hands them what they need. */
@Service()
export class HandOver {
  private readonly messages = inject(Messages);

  /** Leaves the work first, then opens the window that takes it; takes it back when no window opened. */
  open(address: string | undefined, key?: HandOverKey, work?: string): boolean {
    if (key) localStorage.setItem(key, work ?? '');
    if (address && window.open(address, '_blank')) return true;
    if (key) localStorage.setItem(key, '');
    void this.messages.alert(
      address ? 'The browser blocked the new window. Allow pop-ups for this page.' : 'This document has no screen.',
    );
    return false;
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
