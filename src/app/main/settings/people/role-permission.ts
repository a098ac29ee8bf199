import save from '@material-design-icons/svg/filled/save.svg';
import { Component, computed, effect, inject, signal, viewChild } from '@angular/core';
import { Ask } from '../../../core/ask.ts';
import { MasterService } from '../../../core/calls/master-service.ts';
import { ScreenPermission } from '../../../core/records/screens.ts';
import { Device } from '../../../core/session/device.ts';
import type { Data } from '../../../kit/data.ts';
import { DIALOG } from '../../../kit/dialog/dialog.ts';
import { Messages } from '../../../kit/dialog/messages.ts';
import type { Group } from '../../../kit/form/field.ts';
import { Form } from '../../../kit/form/form.ts';
import type { Column } from '../../../kit/grid/column.ts';
import { EntryGrid } from '../../../kit/grid/entry-grid.ts';
import { addIcons } from '../../../kit/icon.ts';
import { live } from '../../../kit/live.ts';
import type { Command } from '../../../kit/page/command.ts';
import { Commands } from '../../../kit/page/commands.ts';
import { MenuService } from '../../../layout/menu/menu-service.ts';
import { HeadTitleComponent } from '../../../shared/head-title.ts';
import { guardWork } from '../../../shared/holds-work.ts';

// Phones show the picture alone.
addIcons({ save });

/** A screen, its place in the menu, and what a role may do there. */
type Permission = ScreenPermission & Data;

const rights: [field: string, caption: string, width?: number][] = [
  ['CanAdd', 'Add'],
  ['CanEdit', 'Edit'],
  ['CanDelete', 'Delete'],
  ['CanCancel', 'Cancel'],
  ['CanView', 'View'],
  ['CanPrint', 'Print'],
  ['CanExport', 'Export'],
  ['CanEmail', 'Email'],
  ['CanSMS', 'SMS'],
  ['CanDrill', 'Drill'],
  ['CanViewTotals', 'Totals'],
  ['CanApprove', 'Approve', 76],
  ['OTPForEDC', 'OTP For EDC', 100],
];
const fields = rights.map(([field]) => field);

/** The line above all screens: a tick there counts for each one that is shown below it. */
const everyScreen = (): Permission => ({ ...ScreenPermission(), Category: '', ScreenName: 'Every Screen' });

/** How many screens of a menu the role may open at all. */
const opened = (rows: readonly Data[]) =>
  `${rows.filter((row) => row.CanView || row.CanAdd).length} of ${rows.length} screens`;

/** Says what a role may do on each screen. */
@Component({
  selector: 'app-role-permission',
  imports: [Commands, EntryGrid, Form, HeadTitleComponent],
  template: `
    @if (!inDialog) {
      <app-head-title screentitle="Role Permission" />
    }
    <div class="chosen">
      <kit-form [groups]="groups" [record]="DTO" [lists]="lists()" (past)="show()" />
      <kit-commands label="Choice" [commands]="showing" />
    </div>
    <kit-entry-grid
      label="Permissions"
      empty="Choose a role and press Show."
      [columns]="columns"
      [rows]="lines()"
      [filtered]="true"
      [stays]="isEvery"
      [completes]="true"
      [(changed)]="changed"
      (opened)="turn($event)"
    />
    <p>
      "All" grants a whole row, "Every Screen" a whole column, as far as it is shown: type the name of a menu, such as
      Accounts, to see only its screens. "Totals", "Approve" and "OTP For EDC" are only kept: nothing asks for them.
      Profit & Loss, Balance Sheet and GST Forms 3B tell of all places, also to whoever works at one.
    </p>
    <footer><kit-commands [commands]="commands" /></footer>
  `,
  styleUrl: '../../../shared/settings/settings-screen.css',
  styles: `
    .chosen {
      display: flex;
      align-items: flex-end;
      gap: 10px;
    }
    .chosen kit-form {
      width: 420px;
    }
    kit-entry-grid {
      flex: 1 1 0;
      min-height: 200px;
    }
  `,
  host: { class: 'fits', '[class.inside]': 'inDialog' },
})
export class RolePermissionComponent {
  protected readonly inDialog = !!inject(DIALOG, { optional: true });
  private readonly masters = inject(MasterService);
  private readonly menu = inject(MenuService);
  private readonly ask = inject(Ask);
  private readonly messages = inject(Messages);

  protected readonly DTO = live({ SelectedRoleID: 0 });
  protected readonly lists = signal<Data>({});
  /** The permissions of the chosen role. There are none until they have come, so that no role gets another one's. */
  protected readonly rows = signal<Permission[]>([]);
  private readonly every = live(everyScreen());
  protected readonly lines = computed(() => (this.rows().length ? [this.every, ...this.rows()] : []));
  protected readonly isEvery = ({ Category }: Data) => !Category;
  private readonly grid = viewChild.required(EntryGrid);
  private readonly shown = computed(() =>
    this.rows().length ? (this.grid().shown() as Permission[]).filter((row) => !this.isEvery(row)) : [],
  );
  protected readonly changed = signal<ReadonlySet<Data>>(new Set());
  private readonly mayLeave = guardWork(() => this.changed().size > 0);
  /** The role whose permissions are shown. */
  private role = 0;
  private readonly isFilled = computed(() => this.rows().length > 0);

  protected readonly groups: Group[] = [
    {
      columns: 1,
      fields: [
        {
          path: 'SelectedRoleID',
          caption: 'Role',
          editor: 'select',
          required: true,
          list: { from: 'RoleMasterCombo', id: 'RoleID', name: 'RoleName' },
          commit: () => this.turnTo(),
        },
      ],
    },
  ];
  protected readonly columns: Column<Permission>[] = [
    { field: 'Category', group: 0, shown: false, figure: opened },
    {
      field: 'ScreenName',
      width: inject(Device).isPhone() ? 150 : 240,
      grows: true,
      pinned: 'left',
      // An accountant needs all of Accounts: the name of a menu finds its screens, and one tick grants them.
      found: ({ Category, ScreenName }) => `${Category} ${ScreenName}`,
    },
    this.right('All', 'All', 60),
    ...rights.map(([field, caption, width = 60]) => this.right(field, caption, width)),
  ];
  protected readonly showing: Command[] = [{ caption: 'Show', look: 'soft', run: () => this.show() }];
  protected readonly commands: Command[] = [
    { caption: 'Save', key: 'F10', icon: 'save', disabled: () => !this.isFilled(), run: () => this.save() },
  ];

  constructor() {
    const call = this.masters.LoadRoleScreenSettingComboValues();
    void this.ask(call, { needed: true }).then((reply) => reply && this.lists.set(reply));
    effect(() => this.addUp());
  }

  /** The chosen role takes the place of another one, unless that would lose what was typed. */
  private async turnTo(): Promise<void> {
    if (!(await this.mayLeave())) return void (this.DTO.SelectedRoleID = this.role);
    this.role = this.DTO.SelectedRoleID;
    this.take([]);
  }

  protected async show(): Promise<void> {
    if (await this.mayLeave()) await this.fill();
  }

  private right(field: string, caption: string, width: number): Column<Permission> {
    const put = (row: Permission, on: boolean) => this.grant(row, field === 'All' ? fields : [field], on);
    // Where a filter finds nothing, a tick would grant nothing, and stay.
    const editable = (row: Permission) => !this.isEvery(row) || this.shown().length > 0;
    return { field, caption, width, kind: 'flag', editable, put };
  }

  /** Grants rights on a screen, or on all of them, or takes them away. */
  private grant(row: Permission, granted: readonly string[], on: boolean): void {
    const rows = this.isEvery(row) ? this.shown() : [row];
    for (const other of rows) for (const field of granted) other[field] = on;
    this.changed.update((changed) => new Set([...changed, ...rows]));
  }

  /** "All" stands for every right of a row, and the first line for every row that is shown. */
  private addUp(): void {
    const rows = this.shown();
    for (const row of rows) row.All = fields.every((field) => row[field]);
    for (const field of ['All', ...fields]) this.every[field] = rows.length > 0 && rows.every((row) => row[field]);
  }

  private take(rows: Permission[]): void {
    this.rows.set(rows);
    this.changed.set(new Set());
  }

  private async fill(): Promise<void> {
    const role = this.DTO.SelectedRoleID;
    if (!(role > 0)) return;
    const call = this.masters.FillRoleScreenSettings(role, this.menu.ScreenList());
    const reply = await this.ask(call, { latest: 'role permissions' });
    if (reply && role === this.DTO.SelectedRoleID) this.take(reply.RoleScreenSettingCombo ?? []);
  }

  /** A double click grants everything on a screen, or takes everything away. */
  protected turn(row: Permission): void {
    this.grant(row, fields, !row.CanAdd);
  }

  private async save(): Promise<void> {
    const rows = this.rows().map(({ All: _, ...row }) => row);
    if ((await this.ask(this.masters.SaveRoleScreenSettings(rows))) === undefined) return;
    this.changed.set(new Set());
    this.messages.notice('Details Saved Successfully');
    // From here on, the server compares with what is stored now.
    await this.fill();
  }
}
