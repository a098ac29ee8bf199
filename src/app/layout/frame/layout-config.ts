import { inject, Service, signal } from '@angular/core';
import { ResolveEnd, Router } from '@angular/router';
import { copy } from '../../kit/live.ts';

export type FrameStyle = 'vertical-layout-1' | 'vertical-layout-2' | 'vertical-layout-3' | 'horizontal-layout-1';
type BarPosition = 'above' | 'above-static' | 'above-fixed' | 'below' | 'below-static' | 'below-fixed';

const defaults = {
  colorTheme: 'theme-default',
  customScrollbars: true,
  layout: {
    style: 'vertical-layout-1' as FrameStyle,
    width: 'fullwidth' as 'fullwidth' | 'boxed',
    navbar: { hidden: false, folded: false, position: 'left' as 'left' | 'right', variant: 'vertical-style-1' },
    toolbar: { hidden: false, position: 'below-static' as BarPosition, customBackgroundColor: false, background: '' },
    footer: { hidden: false, position: 'below-fixed' as BarPosition, customBackgroundColor: false, background: '' },
    sidepanel: { hidden: true, position: 'right' as 'left' | 'right' },
  },
};

export type LayoutSettings = typeof defaults;
type Partly<T> = { [K in keyof T]?: T[K] extends object ? Partly<T[K]> : T[K] };

/**
 * Which parts of the frame are shown, and where. What a screen changes here lasts until the next navigation; the colour
 * theme stays.
 */
@Service()
export class LayoutConfig {
  private readonly settings = signal<LayoutSettings>(copy(defaults));
  readonly current = this.settings.asReadonly();

  constructor() {
    // Before the new screen is made, so that the new screen may speak up while it is created.
    inject(Router).events.subscribe((event) => {
      if (event instanceof ResolveEnd) this.set({ layout: copy(defaults.layout) });
    });
  }

  set(changes: Partly<LayoutSettings>): void {
    this.settings.update((settings) => merged(settings, changes));
  }

  /** For pages that stand alone, such as sign-in. */
  hideFrame(): void {
    const hidden = { hidden: true };
    this.set({ layout: { navbar: hidden, toolbar: hidden, footer: hidden } });
  }
}

function merged<T extends object>(settings: T, changes: Partly<T>): T {
  const result = { ...settings };
  for (const [name, change] of Object.entries(changes) as [keyof T, any][]) {
    result[name] = change !== null && typeof change === 'object' ? merged(settings[name] as object, change) : change;
  }
  return result;
}
