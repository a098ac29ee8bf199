import { ApplicationRef, Component, ElementRef, inject, input, output } from '@angular/core';
import type { Data } from '../data.ts';
import { commitFocused } from '../keys.ts';
import { FieldBox } from './field-box.ts';
import type { Group } from './field.ts';

/** Editors that take keys, without the tools above a text. A box that opens a search is read-only, yet its keys do something. */
export const editable =
  ':is(input, select, textarea, [contenteditable=true]):not([readonly]:not(.open), :disabled, [tabindex="-1"], [role=toolbar] *)';

/** Goes into an editor as Tab does: what is typed then replaces what stands there. */
export function enterEditor(editor: HTMLElement): void {
  editor.focus();
  if (editor instanceof HTMLInputElement) editor.select();
}

/**
 * The editors of a page can be typed into from now on. Whoever has the cursor in one of them types that anew, as if he had come there
 * just now. Answers whether the cursor is on the page.
 */
export function enterInHand(page: HTMLElement): boolean {
  const editor = page.ownerDocument.activeElement as HTMLElement | null;
  if (!editor || !page.contains(editor)) return false;
  if (editor.matches(editable)) enterEditor(editor);
  return true;
}

/** Some fields are not on the way of Enter. The radio buttons of a choice are one stop: the chosen one, else the first. */
function isPassed(editor: HTMLElement, from: HTMLElement): boolean {
  if (editor.closest('.passed')) return true;
  if (!(editor instanceof HTMLInputElement) || editor.type !== 'radio') return false;
  const choice = [...editor.closest('[role=radiogroup]')!.querySelectorAll('input')];
  return choice.includes(from as HTMLInputElement) || editor !== (choice.find(({ checked }) => checked) ?? choice[0]);
}

/**
 * Draws groups of fields over a live record. Enter goes to the next editor, as Tab does.
 * `labels="beside"` puts captions beside the editors, for the dense panels of vouchers.
 */
@Component({
  selector: 'kit-form',
  imports: [FieldBox],
  template: `
    @for (group of groups(); track group) {
      @if (!group.shown || group.shown(record())) {
        <fieldset [class.many]="(group.columns ?? 4) > 5" [style.--columns]="group.columns ?? 4">
          @if (group.caption) {
            <legend>{{ group.caption }}</legend>
          }
          @for (field of group.fields; track field) {
            @if (!field.shown || field.shown(record())) {
              <kit-field
                [style.--span]="field.span ?? 1"
                [field]="field"
                [record]="record()"
                [lists]="lists()"
                [allLocked]="locked()"
              />
            }
          }
        </fieldset>
      }
    }
  `,
  styleUrl: './form.css',
  host: { '[class.beside]': "labels() === 'beside'", '(keydown.enter)': 'next($event)', '(keydown.tab)': 'settle()' },
})
export class Form {
  private readonly element: HTMLElement = inject(ElementRef).nativeElement;
  private readonly application = inject(ApplicationRef);
  readonly groups = input.required<readonly Group[]>();
  readonly record = input.required<Data>();
  /** The lists that selects name, usually the reply that brought them. */
  readonly lists = input<Data>({});
  readonly locked = input(false);
  readonly labels = input<'above' | 'beside'>('above');

  /** Enter was pressed in the last editor. */
  readonly past = output<Event>();

  /** What follows from the text that was typed stands in its editors before the cursor gets there. */
  protected settle(): void {
    commitFocused(this.element.ownerDocument);
    this.application.tick();
  }

  protected next(event: Event): void {
    const from = event.target as HTMLElement;
    if (event.defaultPrevented || !from.matches('input, select, textarea') || from.closest('[role=toolbar]')) return;
    this.settle();
    // Tab also leads to what can only be read, and from there Enter goes on.
    const next = [...this.element.querySelectorAll<HTMLElement>(editable)].find(
      (editor) =>
        from.compareDocumentPosition(editor) & Node.DOCUMENT_POSITION_FOLLOWING &&
        editor.checkVisibility() &&
        !isPassed(editor, from),
    );
    if (!next) return this.past.emit(event);
    event.preventDefault();
    enterEditor(next);
  }
}

/**
 * Goes to the first editor on the screen whose text could not be understood, and answers what is wrong with it: a command that
 * stores things waits until it is put right.
 */
export function goToUnread(document: Document): string | undefined {
  const wrong = [...document.querySelectorAll<HTMLElement>(':is(input, textarea, [tabindex])[aria-invalid="true"]')];
  const first = wrong.find((editor) => !editor.closest('[inert]'));
  if (!first) return undefined;
  first.focus();
  // A cell has its editor only now.
  const editor = document.activeElement as HTMLInputElement;
  const caption = editor.ariaLabel ?? editor.labels?.[0]?.textContent?.trim();
  const complaint =
    editor.getAttribute('aria-description') ??
    document.getElementById(editor.getAttribute('aria-describedby') ?? '')?.textContent;
  return `${caption}: ${complaint}`;
}
