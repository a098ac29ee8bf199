import { computed, Service, signal } from '@angular/core';
import { commitFocused } from '../../kit/keys.ts';

const phones = /iPhone|iPod|Android.+Mobile|Windows Phone/i;
const tablets = /iPad|Android|Tablet|Silk/i;

/** The kind of device. A narrow window counts as a phone, so that the phone's screens fit whatever is narrow. */
@Service()
export class Device {
  private readonly narrow = signal(false);
  readonly isPhone = computed(() => this.narrow() || phones.test(navigator.userAgent));
  readonly isTablet = computed(() => !this.isPhone() && (tablets.test(navigator.userAgent) || isTouchMac()));
  readonly isDesktop = computed(() => !this.isPhone() && !this.isTablet());
  /** Android and iOS, where new windows belong to the device's own shell. */
  readonly isMobileSystem = [phones, tablets].some((kind) => kind.test(navigator.userAgent)) || isTouchMac();

  constructor() {
    // A phone keeps its screens however it is turned.
    if (phones.test(navigator.userAgent)) return;
    const width = matchMedia('(max-width: 599px)');
    this.narrow.set(width.matches);
    width.addEventListener('change', () => {
      // The other screens have editors of their own. Only some browsers have one that goes away report what was typed into it.
      commitFocused(document);
      this.narrow.set(width.matches);
    });
  }
}

/** Tablets of one maker call themselves desktops. */
const isTouchMac = () => /Macintosh/.test(navigator.userAgent) && navigator.maxTouchPoints > 1;
