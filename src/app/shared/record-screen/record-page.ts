import { Component, computed, inject, input } from '@angular/core';
import { DIALOG } from '../../kit/dialog/dialog.ts';
import { bare } from '../../kit/live.ts';
import { Commands } from '../../kit/page/commands.ts';
import { Reckoning } from '../../kit/page/reckoning.ts';
import { Tabs } from '../../kit/page/tabs.ts';
import { HeadTitleComponent } from '../head-title.ts';
import { recordCommands } from './record-commands.ts';
import { RecordPane } from './record-pane.ts';
import type { RecordScreen } from './record-screen.ts';

/** Draws a record's screen: title, fields, tabs and commands. In a dialog the title is the dialog's own. */
@Component({
  selector: 'app-record-page',
  imports: [Commands, HeadTitleComponent, Reckoning, RecordPane, Tabs],
  templateUrl: './record-page.html',
  styleUrl: './record-page.css',
  host: { '[class.inside]': 'inDialog' },
})
export class RecordPage {
  protected readonly inDialog = !!inject(DIALOG, { optional: true });
  readonly screen = input.required<RecordScreen>();

  protected readonly commands = computed(() => recordCommands(this.screen()));
  protected readonly kind = computed(() => bare(this.screen().kind));
  protected readonly panes = computed(() => this.kind().panes?.filter(({ shown }) => !shown || shown(this.screen())));
  protected readonly tabs = computed(() => bare(this.screen().tabs));
  protected readonly titles = computed(() => this.tabs().map(({ title }) => title));
}
