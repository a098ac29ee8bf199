import { Component, inject, signal } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { Ask } from '../../core/ask.ts';
import { MasterService } from '../../core/calls/master-service.ts';
import type { RptDTO } from '../../core/records/report.ts';
import { Business } from '../../core/session/business.ts';
import { DIALOG, type DialogHandle } from '../../kit/dialog/dialog.ts';
import { Messages } from '../../kit/dialog/messages.ts';
import { goToUnread } from '../../kit/form/form.ts';
import type { Command } from '../../kit/page/command.ts';
import { Commands } from '../../kit/page/commands.ts';
import { HeadTitleComponent } from '../head-title.ts';
import { guardWork } from '../holds-work.ts';
import { type SettingRow, SettingRows } from './setting-rows.ts';

/**
 * One group of settings: those of the book, of accounts or products, or of one voucher type. The opener names the group
 * and whose it is; the page behind an address has them in its route.
 */
@Component({
  selector: 'app-company-settings',
  imports: [Commands, HeadTitleComponent, SettingRows],
  template: `
    @if (!dialog) {
      <app-head-title [screentitle]="route.title" />
    }
    <app-setting-rows [rows]="rows()" (entered)="inHand.set($event)" />
    <footer>
      <kit-commands [commands]="commands" />
      @if (inHand()?.Description; as text) {
        <p>
          <span>Description</span> <output>{{ text }}</output>
        </p>
      }
    </footer>
  `,
  styleUrl: './settings-screen.css',
  host: { class: 'fits', '[class.inside]': '!!dialog' },
})
export class CompanySettingsComponent {
  protected readonly dialog = inject<DialogHandle<RptDTO, void>>(DIALOG, { optional: true });
  protected readonly route = inject(ActivatedRoute).snapshot.data;
  private readonly masters = inject(MasterService);
  private readonly ask = inject(Ask);
  private readonly messages = inject(Messages);
  private readonly business = inject(Business);

  private readonly group = this.dialog?.data.RegisterType ?? this.route.SetupMode;
  private readonly whose = this.dialog?.data.VoucherTypeIDs ?? '';
  protected readonly rows = signal<SettingRow[]>([]);
  protected readonly inHand = signal<SettingRow | undefined>(undefined);
  protected readonly commands: Command[] = [
    { caption: 'Save', key: 'F10', icon: 'save', disabled: () => !this.rows().length, run: () => this.save() },
  ];

  constructor() {
    guardWork(() => this.rows().some((row) => row.IsChanged));
    void this.load();
  }

  private async load(): Promise<void> {
    const call = this.masters.LoadCompanySettingComboValues(this.group, this.whose);
    const reply = await this.ask(call, { needed: true });
    if (reply) this.rows.set(reply.CompanySettingsCombo ?? []);
  }

  private async save(): Promise<void> {
    if (goToUnread(document)) return;
    const changed = this.rows().filter((row) => row.IsChanged);
    const call = this.masters.SaveCompanySettingComboValues(changed, this.group, this.whose);
    if ((await this.ask(call)) === undefined) return;
    await this.business.renew();
    this.messages.notice('Settings saved successfully.');
    if (this.dialog) this.dialog.proceed();
    else await this.load();
  }
}
