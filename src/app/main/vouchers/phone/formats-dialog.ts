import { Component, inject, signal } from '@angular/core';
import { DIALOG, type DialogHandle } from '../../../kit/dialog/dialog.ts';
import type { Command } from '../../../kit/page/command.ts';
import { Commands } from '../../../kit/page/commands.ts';
import { type Format, formats } from './code-reader.ts';

/** Chooses which kinds of codes the camera looks for. */
@Component({
  selector: 'app-formats-dialog',
  imports: [Commands],
  template: `
    @for (format of all; track format) {
      <label>
        <input type="checkbox" [checked]="chosen().includes(format)" (change)="toggle(format)" />
        {{ formats[format] }}
      </label>
    }
    <kit-commands [commands]="commands" />
  `,
  styles: `
    label {
      display: flex;
      align-items: center;
      gap: 10px;
      min-height: 44px;
    }
    kit-commands {
      justify-content: flex-end;
    }
  `,
})
export class BarcodeFormatsDialog {
  private readonly dialog = inject<DialogHandle<readonly Format[], readonly Format[]>>(DIALOG);
  protected readonly formats = formats;
  protected readonly all = Object.keys(formats) as Format[];
  protected readonly chosen = signal(this.dialog.data);
  protected readonly commands: Command[] = [{ caption: 'Done', run: () => this.dialog.proceed(this.chosen()) }];

  protected toggle(format: Format): void {
    this.chosen.update((before) => this.all.filter((one) => before.includes(one) !== (one === format)));
  }
}
