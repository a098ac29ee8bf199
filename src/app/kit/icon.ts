import { Component, computed, inject, input } from '@angular/core';
import { DomSanitizer } from '@angular/platform-browser';
import arrowDropDown from '@material-design-icons/svg/filled/arrow_drop_down.svg';
import arrowRight from '@material-design-icons/svg/filled/arrow_right.svg';
import calendar from '@material-design-icons/svg/filled/calendar_today.svg';
import cancel from '@material-design-icons/svg/filled/cancel.svg';
import checkCircle from '@material-design-icons/svg/filled/check_circle.svg';
import close from '@material-design-icons/svg/filled/close.svg';
import done from '@material-design-icons/svg/filled/done.svg';
import error from '@material-design-icons/svg/filled/error.svg';
import info from '@material-design-icons/svg/outlined/info.svg';
import search from '@material-design-icons/svg/filled/search.svg';
import warning from '@material-design-icons/svg/outlined/warning_amber.svg';

const icons = new Map(
  Object.entries({
    arrow_drop_down: arrowDropDown,
    arrow_right: arrowRight,
    calendar,
    cancel,
    check_circle: checkCircle,
    close,
    done,
    error,
    info,
    search,
    warning,
  }),
);

/** Adds the icons of an area, so that they are loaded together with it. */
export function addIcons(table: Record<string, string>): void {
  for (const [name, svg] of Object.entries(table)) icons.set(name, svg);
}

/** A picture that only accompanies words; a button without words names itself by `aria-label`. */
@Component({
  selector: 'kit-icon',
  template: '',
  host: { 'aria-hidden': 'true', '[innerHTML]': 'svg()' },
  styles: `
    :host {
      display: inline-flex;
      width: var(--icon, 20px);
      height: var(--icon, 20px);
      flex: none;
    }
    :host ::ng-deep svg {
      width: 100%;
      height: 100%;
      fill: currentColor;
    }
  `,
})
export class Icon {
  private readonly sanitizer = inject(DomSanitizer);
  readonly name = input.required<string>();
  /** The drawings are files of this program, never outside text. */
  protected readonly svg = computed(() => this.sanitizer.bypassSecurityTrustHtml(icons.get(this.name()) ?? ''));
}
