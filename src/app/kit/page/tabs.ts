import { Component, ElementRef, inject, input, output } from '@angular/core';
import { Icon } from '../icon.ts';

let count = 0;

/** A row of tabs. The arrow keys go from one to the next; what a tab shows is the screen's own. */
@Component({
  selector: 'kit-tabs',
  imports: [Icon],
  template: `
    @for (tab of tabs(); track tab) {
      <button
        type="button"
        role="tab"
        [id]="id + '-' + $index"
        [attr.aria-selected]="tab === chosen()"
        [tabIndex]="tab === chosen() ? 0 : -1"
        [title]="icons().length ? tab : ''"
        (click)="chosenChange.emit(tab)"
      >
        @if (icons()[$index]; as icon) {
          <kit-icon [name]="icon" /><span class="unseen">{{ tab }}</span>
        } @else {
          {{ tab }}
        }
      </button>
    }
  `,
  styleUrl: './tabs.css',
  host: { role: 'tablist', '(keydown.arrowRight)': 'walk(1)', '(keydown.arrowLeft)': 'walk(-1)' },
})
export class Tabs {
  private readonly element: HTMLElement = inject(ElementRef).nativeElement;
  protected readonly id = `tabs-${++count}`;
  readonly tabs = input.required<readonly string[]>();
  /** Pictures to show in place of the words, in the same order. */
  readonly icons = input<readonly string[]>([]);
  readonly chosen = input.required<string>();
  /** The screen may stay with the tab that it has, so the choice is its own. */
  readonly chosenChange = output<string>();

  protected walk(step: number): void {
    const tabs = this.tabs();
    const next = (tabs.indexOf(this.chosen()) + step + tabs.length) % tabs.length;
    this.element.querySelectorAll('button')[next].focus();
    this.chosenChange.emit(tabs[next]);
  }
}
