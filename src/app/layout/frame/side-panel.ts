import { Component, effect, ElementRef, inject, input } from '@angular/core';
import { type PanelName, SidePanels } from './side-panels.ts';

/** A panel at the window's edge: a drawer over the page, or, where it is docked, a part of it. */
@Component({
  selector: 'app-side-panel',
  template: `
    @if (!docked() && panels.isOpen(name())) {
      <button type="button" class="scrim" tabindex="-1" aria-label="Close" (click)="panels.close(name())"></button>
    }
    <div class="panel" tabindex="-1" [inert]="!docked() && !panels.isOpen(name())"><ng-content /></div>
  `,
  styleUrl: './side-panel.css',
  host: {
    '[class]': 'side()',
    '[class.docked]': 'docked()',
    '[class.open]': 'panels.isOpen(name())',
    '(keydown.escape)': 'panels.close(name())',
  },
})
export class SidePanel {
  protected readonly panels = inject(SidePanels);
  private readonly element: HTMLElement = inject(ElementRef).nativeElement;
  readonly name = input.required<PanelName>();
  readonly side = input<'left' | 'right'>('left');
  readonly docked = input(false);
  private before?: HTMLElement;

  constructor() {
    effect(() => {
      if (this.docked()) return;
      if (this.panels.isOpen(this.name())) {
        this.before = document.activeElement as HTMLElement;
        setTimeout(() => this.focus());
      } else if (this.element.contains(document.activeElement)) {
        this.before?.focus();
      }
    });
  }

  /** Begins where the person is: at the current entry, if the panel has one. */
  private focus(): void {
    const panel = this.element.querySelector<HTMLElement>('.panel')!;
    (panel.querySelector<HTMLElement>('[aria-current]') ?? panel).focus();
  }
}
