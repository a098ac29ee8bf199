import { Component, computed, effect, ElementRef, inject, input } from '@angular/core';
import { KeyLayer, Keys } from '../../kit/keys.ts';
import { type PanelName, SidePanels } from './side-panels.ts';

/** A panel at the window's edge: a drawer over the page, or, where it is docked, a part of it. */
@Component({
  selector: 'app-side-panel',
  template: `
    @if (open()) {
      <button type="button" class="scrim" tabindex="-1" aria-label="Close" (click)="panels.close(name())"></button>
    }
    <div class="panel" tabindex="-1" [inert]="!docked() && !open()"><ng-content /></div>
  `,
  styleUrl: './side-panel.css',
  host: {
    '[class]': 'side()',
    '[class.docked]': 'docked()',
    '[class.open]': 'open()',
  },
})
export class SidePanel {
  protected readonly panels = inject(SidePanels);
  private readonly element: HTMLElement = inject(ElementRef).nativeElement;
  readonly name = input.required<PanelName>();
  readonly side = input<'left' | 'right'>('left');
  readonly docked = input(false);
  /** Open over the page. */
  protected readonly open = computed(() => !this.docked() && this.panels.isOpen(this.name()));

  constructor() {
    const keys = inject(Keys);
    // An open drawer keeps the commands of the page from being heard. Escape closes it, and so does Back on a phone.
    const layer = new KeyLayer();
    layer.maps.push({ Escape: () => this.panels.close(this.name()) });
    effect((onCleanup) => {
      if (!this.open()) return;
      keys.open(layer);
      setTimeout(() => this.focus());
      onCleanup(() => {
        keys.close(layer);
        const focused = document.activeElement;
        // What had the focus may be gone with the panel's content.
        if (focused === document.body || this.element.contains(focused)) this.panels.return(this.name());
      });
    });
  }

  /** Begins where the person is: at the current entry, if the panel has one. */
  private focus(): void {
    const panel = this.element.querySelector<HTMLElement>('.panel')!;
    (panel.querySelector<HTMLElement>('[aria-current]') ?? panel).focus();
  }
}
