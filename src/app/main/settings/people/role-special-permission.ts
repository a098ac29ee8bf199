import { Component, inject, signal } from '@angular/core';
import { Ask } from '../../../core/ask.ts';
import { MasterService } from '../../../core/calls/master-service.ts';
import type { Data } from '../../../kit/data.ts';
import { DIALOG, type DialogHandle } from '../../../kit/dialog/dialog.ts';
import { Messages } from '../../../kit/dialog/messages.ts';
import type { Field, Group } from '../../../kit/form/field.ts';
import { Form, goToUnread } from '../../../kit/form/form.ts';
import { live } from '../../../kit/live.ts';
import type { Command } from '../../../kit/page/command.ts';
import { Commands } from '../../../kit/page/commands.ts';
import { HeadTitleComponent } from '../../../shared/head-title.ts';
import { guardWork } from '../../../shared/holds-work.ts';
import { type SettingRow, SettingRows } from '../../../shared/settings/setting-rows.ts';

/** What a role may do beside opening screens, such as seeing cost rates. It can be taken over from another role. */
@Component({
  selector: 'app-role-special-permission',
  imports: [Commands, Form, HeadTitleComponent, SettingRows],
  template: `
    @if (!dialog) {
      <app-head-title screentitle="Special Permission" />
    }
    <kit-form [groups]="groups" [record]="DTO" [lists]="lists()" />
    <app-setting-rows [rows]="rows()" empty="Choose a role." />
    <footer><kit-commands [commands]="commands" /></footer>
  `,
  styleUrl: '../../../shared/settings/settings-screen.css',
  host: { class: 'fits', '[class.inside]': '!!dialog' },
})
export class RoleSpecialPermissionComponent {
  protected readonly dialog = inject<DialogHandle<void, void>>(DIALOG, { optional: true });
  private readonly masters = inject(MasterService);
  private readonly ask = inject(Ask);
  private readonly messages = inject(Messages);

  protected readonly DTO = live({ SelectedRoleID: 0, CopyRoleID: 0 });
  protected readonly lists = signal<Data>({});
  /** The settings of the chosen role. There are none until they have come, so that no role gets another one's. */
  protected readonly rows = signal<SettingRow[]>([]);
  private readonly mayLeave = guardWork(() => this.rows().some((row) => row.IsChanged));
  /** The roles whose settings are shown. */
  private shown = { SelectedRoleID: 0, CopyRoleID: 0 };

  private readonly role = (path: string, caption: string, from: string, copying: boolean): Field => ({
    path,
    caption,
    editor: 'select',
    list: { from, id: 'RoleID', name: 'RoleName' },
    commit: (_, id: number) => this.turnTo(copying && id > 0),
  });
  protected readonly groups: Group[] = [
    {
      columns: 2,
      fields: [
        this.role('SelectedRoleID', 'Role', 'RoleCombo', false),
        this.role('CopyRoleID', 'Copy From Role', 'CopyRoleCombo', true),
      ],
    },
  ];
  protected readonly commands: Command[] = [
    { caption: 'Save', key: 'F10', icon: 'save', disabled: () => !this.rows().length, run: () => this.save() },
  ];

  constructor() {
    const call = this.masters.LoadRoleSpecialPermissionsComboValues();
    void this.ask(call, { needed: true }).then((reply) => reply && this.lists.set(reply));
  }

  /**
   * The chosen role takes the place of another one, unless that would lose what was typed. It begins with what it has itself: what was
   * copied was for the role before.
   */
  private async turnTo(copying: boolean): Promise<void> {
    if (!(await this.mayLeave())) return void Object.assign(this.DTO, this.shown);
    if (!copying) {
      this.rows.set([]);
      this.DTO.CopyRoleID = 0;
    }
    this.shown = { ...this.DTO };
    const { SelectedRoleID, CopyRoleID } = this.shown;
    if (!(SelectedRoleID > 0)) return;
    const call = this.masters.FillRoleSpecialPermissions(CopyRoleID || SelectedRoleID, copying);
    const reply = await this.ask(call, { latest: 'special permissions' });
    if (reply && SelectedRoleID === this.DTO.SelectedRoleID) this.rows.set(reply.CompanySettingsCombo ?? []);
  }

  private async save(): Promise<void> {
    if (goToUnread(document)) return;
    const call = this.masters.SaveRoleSpecialPermissions(this.DTO.SelectedRoleID, this.rows());
    if ((await this.ask(call)) === undefined) return;
    this.rows.update((rows) => rows.map((row) => ({ ...row, IsChanged: false })));
    this.messages.notice('Settings saved successfully.');
    if (this.dialog) this.dialog.proceed();
    else await this.turnTo(false);
  }
}
