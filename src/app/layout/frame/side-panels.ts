import { inject, Service, signal } from '@angular/core';
import { NavigationSkipped, NavigationStart, Router } from '@angular/router';

export type PanelName = 'navbar' | 'quickPanel' | 'themeOptionsPanel';

/** Which side panels are open, by name. Another screen finds them closed. */
@Service()
export class SidePanels {
  private readonly opened = signal<readonly PanelName[]>([]);

  /** Where the focus was when a panel was opened. The page beneath has lost it by the time that the panel is drawn. */
  private readonly openers = new Map<PanelName, HTMLElement>();

  /** The navigation shows its icons alone until somebody points at it. */
  readonly folded = signal(false);

  constructor() {
    inject(Router).events.subscribe((event) => {
      if (event instanceof NavigationStart || event instanceof NavigationSkipped) this.opened.set([]);
    });
  }

  isOpen(name: PanelName): boolean {
    return this.opened().includes(name);
  }

  toggleOpen(name: PanelName): void {
    if (!this.isOpen(name)) this.openers.set(name, document.activeElement as HTMLElement);
    this.opened.update((open) => (open.includes(name) ? open.filter((other) => other !== name) : [...open, name]));
  }

  close(name: PanelName): void {
    this.opened.update((open) => open.filter((other) => other !== name));
  }

  /** Brings the focus back to where it was before a panel. */
  return(name: PanelName): void {
    this.openers.get(name)?.focus();
  }
}
