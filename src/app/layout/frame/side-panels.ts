import { Service, signal } from '@angular/core';

export type PanelName = 'navbar' | 'quickPanel' | 'themeOptionsPanel';

/** Which side panels are open, by name. */
@Service()
export class SidePanels {
  private readonly opened = signal<readonly PanelName[]>([]);

  /** The navigation shows its icons alone until somebody points at it. */
  readonly folded = signal(false);

  isOpen(name: PanelName): boolean {
    return this.opened().includes(name);
  }

  toggleOpen(name: PanelName): void {
    this.opened.update((open) => (open.includes(name) ? open.filter((other) => other !== name) : [...open, name]));
  }

  close(name: PanelName): void {
    this.opened.update((open) => open.filter((other) => other !== name));
  }
}
