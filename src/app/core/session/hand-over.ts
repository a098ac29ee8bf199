import { Location } from '@angular/common';
import { inject, Service } from '@angular/core';
import { Router } from '@angular/router';
import type { Data } from '../../kit/data.ts';
import { Messages } from '../../kit/dialog/messages.ts';
import { voucherAddress } from '../constants/voucher-addresses.ts';

/** The keys of local storage under which one window leaves work for the next. */
export const SESSION_VOUID = 'SessionVouID';
export const SESSION_COPY_VOUID = 'SessionCopyVouID';
export const SESSION_CONTRACTID = 'SessionContractID';
export const SESSION_REPORT_DATA = 'SessionReportData';

const keys = [SESSION_VOUID, SESSION_COPY_VOUID, SESSION_CONTRACTID, SESSION_REPORT_DATA] as const;
type HandOverKey = (typeof keys)[number];

/** Whoever signs in next takes over nobody's work. */
export const forgetHandOvers = (): void => keys.forEach((key) => localStorage.setItem(key, ''));

/** Work as it lies in storage: for whom, and since when. */
interface Left {
  address: string;
  since: number;
  work: string;
  /** The company whose vouchers it names. */
  company?: number;
}

/** Work that nobody took in this time was for a window that never came; a slow line may need that long for a page. */
const patience = 120_000;

const noScreen = 'This document has no screen.';

/**
 * Opens screens in new windows and hands them what they need. Work names the address that it is for: whoever opens
 * another screen meanwhile must not find it there.
 */
@Service()
export class HandOver {
  private readonly messages = inject(Messages);
  private readonly router = inject(Router);
  private readonly location = inject(Location);
  /** What this window has found for its screen, which takes it as soon as it is ready. */
  private readonly found = new Map<HandOverKey, Left>();

  /** Leaves the work first, then opens the window that takes it; takes it back when no window opened. */
  open(address: string | undefined, key?: HandOverKey, work?: string, company?: number): boolean {
    if (key && address && work) this.leave(key, { address, since: Date.now(), work, company });
    if (address && window.open(address, '_blank')) return true;
    if (key && address) this.take(key, address);
    void this.messages.alert(address ? 'The browser blocked the new window. Allow pop-ups for this page.' : noScreen);
    return false;
  }

  /** Leaves the work, then leads to the screen that takes it in this window; takes it back when the person stays. */
  async go(address: string | undefined, key: HandOverKey, work: string, company?: number): Promise<void> {
    if (!address) return this.messages.alert(noScreen);
    this.leave(key, { address, since: Date.now(), work, company });
    if (!(await this.router.navigateByUrl(address))) this.take(key, address);
  }

  /** Opens the entry screen of a voucher type. */
  OpenVoucherByType(
    voucherType: string,
    isPOSType: boolean,
    behaviour: number,
    key?: HandOverKey,
    work?: string,
    company?: number,
  ): boolean {
    return this.open(voucherAddress(voucherType, isPOSType, behaviour), key, work, company);
  }

  private leave(key: HandOverKey, work: Left): void {
    localStorage.setItem(key, JSON.stringify([...this.left(key), work]));
  }

  /**
   * The company whose vouchers the work names that was left for this screen. The work is this window's from now on: one that opens the same
   * screen a moment later has its own.
   */
  companyOfWork(): number | undefined {
    this.found.clear();
    for (const key of keys) {
      const work = this.taken(key);
      if (work) this.found.set(key, work);
    }
    return [...this.found.values()].find(({ company }) => company)?.company;
  }

  /** What was left for this screen under a key, first come, first served; nobody else takes it again. */
  take(key: HandOverKey, screen?: string): string {
    return this.taken(key, screen)?.work ?? '';
  }

  private taken(key: HandOverKey, screen = this.location.path().split('?')[0]): Left | undefined {
    const found = this.found.get(key);
    if (found?.address === screen) {
      this.found.delete(key);
      return found;
    }
    const left = this.left(key);
    const own = left.findIndex(({ address }) => address === screen);
    const [taken] = own < 0 ? [] : left.splice(own, 1);
    localStorage.setItem(key, left.length ? JSON.stringify(left) : '');
    return taken;
  }

  /** This screen sends on to another one, which is to find what was left for this. */
  passOn(address: string): void {
    for (const key of keys) {
      const work = this.taken(key);
      if (work) this.leave(key, { ...work, address });
    }
  }

  private left(key: HandOverKey): Left[] {
    const left = parsed(localStorage.getItem(key));
    return Array.isArray(left) ? left.filter(({ since }: Left) => Date.now() - since < patience) : [];
  }

  /** The record that another window left; a text that can't be read counts as none. */
  takeRecord(key: HandOverKey): Data | undefined {
    return parsed(this.take(key));
  }
}

function parsed(text: string | null): Data | undefined {
  try {
    return JSON.parse(text ?? '') ?? undefined;
  } catch {
    return undefined;
  }
}
