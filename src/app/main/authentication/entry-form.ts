import { afterNextRender, ApplicationRef, Directive, ElementRef, inject } from '@angular/core';

/** A short form that is filled in without a mouse: its first empty field has the focus, and Enter sends it from anywhere. */
@Directive({ selector: 'form[appEntryForm]', host: { '(keydown.enter)': 'send($event)', '(click)': 'once($event)' } })
export class EntryForm {
  private readonly application = inject(ApplicationRef);
  private readonly form: HTMLFormElement = inject(ElementRef).nativeElement;

  constructor() {
    afterNextRender(() => {
      const fields = [...this.form.querySelectorAll<HTMLInputElement | HTMLSelectElement>('input, select')];
      (fields.find((field) => !field.value) ?? fields[0])?.focus();
    });
  }

  /** The second click of a double click sends nothing. */
  protected once(event: MouseEvent): void {
    if (event.detail > 1 && (event.target as HTMLElement).closest('button')) event.preventDefault();
  }

  /**
   * Text boxes press the button by themselves, once it knows what was typed a moment ago. Lists don't, and no field does when the
   * key had to wait: then it was only told of it.
   */
  protected send(event: Event): void {
    this.application.tick();
    const target = event.target as Element;
    if (event.defaultPrevented || target.matches('button, a') || (event.isTrusted && !target.matches('select'))) return;
    event.preventDefault();
    this.form.querySelector<HTMLButtonElement>('button:not([type])')!.click();
  }
}
