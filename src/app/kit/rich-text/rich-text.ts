import justify from '@material-design-icons/svg/filled/format_align_justify.svg';
import center from '@material-design-icons/svg/filled/format_align_center.svg';
import left from '@material-design-icons/svg/filled/format_align_left.svg';
import right from '@material-design-icons/svg/filled/format_align_right.svg';
import bold from '@material-design-icons/svg/filled/format_bold.svg';
import formatClear from '@material-design-icons/svg/filled/format_clear.svg';
import color from '@material-design-icons/svg/filled/format_color_text.svg';
import fill from '@material-design-icons/svg/filled/format_color_fill.svg';
import italic from '@material-design-icons/svg/filled/format_italic.svg';
import bulleted from '@material-design-icons/svg/filled/format_list_bulleted.svg';
import numbered from '@material-design-icons/svg/filled/format_list_numbered.svg';
import quote from '@material-design-icons/svg/filled/format_quote.svg';
import strike from '@material-design-icons/svg/filled/format_strikethrough.svg';
import underline from '@material-design-icons/svg/filled/format_underlined.svg';
import code from '@material-design-icons/svg/filled/code.svg';
import image from '@material-design-icons/svg/filled/image.svg';
import link from '@material-design-icons/svg/filled/link.svg';
import redo from '@material-design-icons/svg/filled/redo.svg';
import undo from '@material-design-icons/svg/filled/undo.svg';
import { Component, DestroyRef, effect, type ElementRef, inject, input, signal, viewChild } from '@angular/core';
import DOMPurify from 'dompurify';
import Squire from 'squire-rte';
import { type Data, read, write } from '../data.ts';
import type { Field } from '../form/field.ts';
import { addIcons, Icon } from '../icon.ts';
import { resizePicture } from './picture.ts';
import { type Tool, toolGroups } from './tools.ts';

addIcons({ justify, center, left, right, bold, color, fill, italic, bulleted, numbered, quote, strike });
addIcons({ format_clear: formatClear, underline, code, image, link, redo, undo });

/** Only text with its looks, links and pictures; nothing that runs. */
const clean = (html: string): DocumentFragment =>
  DOMPurify.sanitize(html, {
    USE_PROFILES: { html: true },
    FORBID_TAGS: ['style', 'form', 'input', 'button'],
    RETURN_DOM_FRAGMENT: true,
  })!;

/** The form editor "rich": text with fonts, lists, links and pictures, kept as markup. */
@Component({
  selector: 'kit-rich-text',
  imports: [Icon],
  template: `
    @if (!locked()) {
      <div class="tools" role="toolbar" aria-label="Text">
        @for (group of groups; track group) {
          <span>
            @for (tool of group; track tool) {
              @if (tool.options; as options) {
                <select #list [attr.aria-label]="tool.caption" (change)="use(tool, list.value); list.value = ''">
                  <option value="" selected>{{ tool.caption }}</option>
                  @for (option of options; track option) {
                    <option>{{ option }}</option>
                  }
                </select>
              } @else {
                <!-- An address that is still in its box comes into the text first: the box reports it as the cursor leaves. -->
                <button
                  type="button"
                  [attr.aria-label]="tool.caption"
                  [title]="tool.caption"
                  (mousedown)="$event.preventDefault()"
                  (click)="text.focus(); tool.asks ? asking.set(tool) : use(tool)"
                >
                  <kit-icon [name]="tool.icon!" />
                </button>
              }
            }
          </span>
        }
        @if (asking(); as tool) {
          <label>
            {{ tool.caption }}
            <input
              #answer
              [type]="tool.asks === 'color' ? 'color' : 'url'"
              (change)="use(tool, answer.value); answer.value = ''"
              (keydown.enter)="$event.preventDefault(); use(tool, answer.value)"
            />
          </label>
        }
      </div>
    }
    <div
      #text
      class="text"
      role="textbox"
      aria-multiline="true"
      [id]="id()"
      [attr.name]="field().path"
      [attr.aria-label]="field().caption"
    ></div>
  `,
  styleUrl: './rich-text.css',
})
export class RichText {
  readonly field = input.required<Field>();
  readonly record = input.required<Data>();
  readonly locked = input(false);
  readonly id = input('');
  private readonly text = viewChild.required<ElementRef<HTMLElement>>('text');
  protected readonly groups = toolGroups;
  protected readonly asking = signal<Tool | undefined>(undefined);
  private editor?: Squire;

  constructor() {
    effect(() => {
      const html = String(read(this.record(), this.field().path) ?? '');
      const editor = (this.editor ??= this.begin());
      if (html !== this.written()) editor.setHTML(html);
      this.text().nativeElement.contentEditable = String(!this.locked());
    });
    inject(DestroyRef).onDestroy(() => this.editor?.destroy());
  }

  private begin(): Squire {
    const editor = new Squire(this.text().nativeElement, { sanitizeToDOMFragment: clean });
    this.text().nativeElement.addEventListener('pointerdown', resizePicture);
    editor.addEventListener('input', () => write(this.record(), this.field().path, this.written()));
    return editor;
  }

  /** The markup; nothing once only empty lines are left. */
  private written(): string {
    const text = this.text().nativeElement;
    const isEmpty = !/[^\s\u200b]/.test(text.textContent!) && !text.querySelector('img');
    return isEmpty ? '' : this.editor!.getHTML();
  }

  protected use(tool: Tool, value = ''): void {
    // The box of an address reports it again as it is left, and the cursor leaves it below.
    if (tool.asks && this.asking() !== tool) return;
    this.asking.set(undefined);
    if (tool.asks && !value) return;
    this.editor!.focus();
    tool.run(this.editor!, value);
  }
}
