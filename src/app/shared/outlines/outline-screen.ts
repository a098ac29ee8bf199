import { Component, inject } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { Rights } from '../../core/session/rights.ts';
import type { Data } from '../../kit/data.ts';
import { DIALOG, type DialogHandle } from '../../kit/dialog/dialog.ts';
import type { Group } from '../../kit/form/field.ts';
import { Form } from '../../kit/form/form.ts';
import { EntryGrid } from '../../kit/grid/entry-grid.ts';
import { live } from '../../kit/live.ts';
import { captionOf, type Command } from '../../kit/page/command.ts';
import { Commands } from '../../kit/page/commands.ts';
import { HeadTitleComponent } from '../head-title.ts';
import { welcome } from '../welcome.ts';
import { masterOutlines } from './master-outlines.ts';
import { settingOutlines, voucherOutlines } from './other-outlines.ts';
import type { Outline } from './outline.ts';

const outlines: Record<string, Outline> = { ...masterOutlines, ...voucherOutlines, ...settingOutlines };

/**
 * Draws any screen that is laid out and does nothing yet. A page finds its outline under the last part of its address, a
 * dialog is told the same word.
 */
@Component({
  selector: 'app-outline',
  imports: [Commands, EntryGrid, Form, HeadTitleComponent],
  template: `
    @if (!dialog) {
      <app-head-title [screentitle]="outline.title" />
    }
    <div>
      <p>Nothing that is typed here is kept yet.</p>
      <kit-form [groups]="groups" [record]="state.record" />
      @for (table of tables; track table) {
        <kit-entry-grid [label]="table.caption" [columns]="table.columns" [rows]="table.rows" />
      }
    </div>
    <kit-commands [commands]="commands" />
  `,
  styleUrl: './outline-screen.css',
  host: { '[class.page]': '!dialog' },
})
export class OutlineScreen {
  protected readonly dialog = inject<DialogHandle<string>>(DIALOG, { optional: true });
  private readonly route = inject(ActivatedRoute, { optional: true });
  protected readonly outline = outlines[this.dialog?.data ?? this.route!.snapshot.url.at(-1)!.path];
  protected readonly state = live({ record: {} as Data, step: 0 });

  protected readonly groups: Group[] = this.outline.sections.map((section, place) => ({
    ...section,
    fields: section.fields.map((box, at) => ({ path: `${place}-${at}`, ...box })),
    shown: () => !this.outline.steps || this.state.step === place,
  }));
  protected readonly tables = live(this.outline.tables?.(this.state.record) ?? []);
  protected readonly commands: Command[] = [
    ...(this.outline.steps ? [this.goes('Previous', -1), this.goes('Next', 1)] : []),
    ...(this.outline.commands ?? []).map((command) => this.laidOut(command)),
  ];

  constructor() {
    this.dialog?.title(this.outline.title);
    if (this.outline.guarded) void welcome(new Rights(), this.route!.snapshot.data.ScreenID);
  }

  private laidOut(command: Command): Command {
    const run = this.route?.snapshot.data[captionOf(command)];
    return { ...command, run, disabled: () => !run, menu: command.menu?.map((entry) => this.laidOut(entry)) };
  }

  private goes(caption: string, by: number): Command {
    const next = () => this.state.step + by;
    return { caption, disabled: () => !this.groups[next()], run: () => (this.state.step = next()) };
  }
}
