import { DestroyRef, inject } from '@angular/core';
import { ActivatedRoute, Router } from '@angular/router';
import { Ask, type AskOptions, quietly } from '../../core/ask.ts';
import type { Call } from '../../core/calls/call.ts';
import { MasterService } from '../../core/calls/master-service.ts';
import { saveKey } from '../../core/calls/save-key.ts';
import { home } from '../../core/constants/home.ts';
import { idOf } from '../../core/constants/screens.ts';
import { RptDTO } from '../../core/records/report.ts';
import { ButtonVisibility, type ScreenPermission } from '../../core/records/screens.ts';
import { AppService } from '../../core/session/app-service.ts';
import { Business } from '../../core/session/business.ts';
import {
  ButtonVisibilityForEditMode,
  ButtonVisibilityForFillDetails,
  ButtonVisibilityForNewMode,
} from '../../core/session/buttons.ts';
import { Device } from '../../core/session/device.ts';
import { Rights } from '../../core/session/rights.ts';
import { ZeroIfNull } from '../../core/session/values.ts';
import { Busy } from '../../kit/busy.ts';
import { type Data, isEmpty, read, write } from '../../kit/data.ts';
import { DIALOG } from '../../kit/dialog/dialog.ts';
import { Dialogs } from '../../kit/dialog/dialogs.ts';
import { Messages } from '../../kit/dialog/messages.ts';
import type { EntryGrid } from '../../kit/grid/entry-grid.ts';
import { bare, copy, live } from '../../kit/live.ts';
import { mergeEntries } from '../dialogs/searches.ts';
import { mayLeaveUnanswered, mayLose, OpenRecords } from '../holds-work.ts';
import { RecordCursor } from './record-cursor.ts';
import type { RecordKind, Rule, Tab } from './record-kind.ts';

/** Whether this names a stored record: an id, a text, or a record. */
const isKey = (key: unknown): boolean => (typeof key === 'number' ? key > 0 : !!key);

/**
 * One record on a screen that keeps records: new, shown, or being edited, and what can be done with it. Every master and
 * setting is a definition over this frame. To add one:
 *
 * 1. Define it in the folder of its area. This is a whole master:
 *
 *        @Component({
 *          selector: 'app-division-master',
 *          imports: [RecordPage],
 *          template: `<app-record-page [screen]="screen" />`,
 *        })
 *        export class DivisionMasterComponent {
 *          protected readonly screen = new RecordScreen<DivDTO>({
 *            make: DivDTO,
 *            id: 'DivisionID',
 *            groups: [{ columns: 2, fields: [{ path: 'DivisionName' }, flag('IsInactive', 'Inactive')] }],
 *            rules: [['Name is required.', 'DivisionName']],
 *            fill: (id, { masters }) => masters.FillDivision(id),
 *            save: (division, { masters }) => masters.SaveDivision(division),
 *            remove: ({ DivisionID }, { masters }) => masters.DeleteDivision(DivisionID),
 *            search: inGrid('Division'),
 *          });
 *        }
 *
 * 2. Name it in the `routes.ts` of its area, in a `dialogKind`, or both: the same component is a page and a dialog. As a
 *    dialog it finds what its opener handed over in `screen.data`.
 * 3. Make its record in `core/records`, and name what it asks of the server (fill, save and remove) in
 *    `core/calls/master-operations.ts`.
 * 4. Let the server keep it: its id and name in `server/basics/store.ts`, and a row in `server/operations/masters/records.ts`. `inGrid`
 *    finds it then. Its fields belong into `core/master-fields.ts`, or the server drops them.
 *
 * `record-kind.ts` tells all that a definition can say: tabs, lists and tables, lists for selects, commands, records that
 * are found by something else than an id, settings of which there is only one. `fields.ts` and `finders.ts` have the usual
 * fields and searches.
 */
export class RecordScreen<Record extends Data = any> {
  readonly app = inject(AppService);
  readonly masters = inject(MasterService);
  readonly ask = inject(Ask);
  readonly device = inject(Device);
  readonly dialogs = inject(Dialogs);
  readonly messages = inject(Messages);
  readonly router = inject(Router);
  private readonly business = inject(Business);
  private readonly busy = inject(Busy);
  private readonly place = inject(DestroyRef);
  private readonly dialog = inject(DIALOG, { optional: true });

  readonly cursor: RecordCursor;
  readonly kind: RecordKind<Record>;
  readonly ScreenTitle: string;
  readonly ScreenID: number;
  /** What the opener of a dialog handed over; nothing on a page. */
  readonly data: any = this.dialog?.data;
  DTO: Record;
  /** The mode of the screen, as the buttons that it shows. */
  BDTO = ButtonVisibility();
  readonly rights = new Rights();
  /** What the selects offer: the reply that brought the lists. */
  lists?: Data;
  /** What the server answered when it was asked for the stored record: often more than that, such as `IsUsed`. */
  reply?: Data;
  /** The ids of stored rows that were taken out of the record's tables. */
  removed: number[] = [];
  /** The rows of its tables that the person changed. */
  changed: ReadonlySet<Data> = new Set();
  /** The title of the tab in front. */
  tab: string;
  /** The tables that are on the screen. */
  readonly tables = new Set<EntryGrid>();
  /** The only record there is could not be read: saving would overwrite it. */
  lost = false;
  /** The selects have nothing to offer, because their lists did not come. */
  listless = false;
  /** The fields that the person changed since the record came to the screen. */
  private readonly touched = new Set<string>();
  /** Whether the screen may open, once the server has told. */
  private welcome?: Promise<boolean | undefined>;
  /** One save or delete at a time. */
  private storing = false;
  /** By it the server knows the next try to store the same new record. */
  private tryKey = saveKey();
  /** Such a try got no answer: the record may be stored. */
  private isUnanswered = false;

  constructor(kind: RecordKind<Record>) {
    const { ScreenTitle, title = '', ScreenID } = inject(ActivatedRoute).snapshot.data;
    this.kind = kind;
    this.ScreenTitle = kind.title ?? ScreenTitle ?? title;
    this.ScreenID = kind.screen ? idOf(kind.screen) : (ScreenID ?? 0);
    this.tab = this.tabs[0]?.title ?? '';
    this.DTO = kind.make(this);
    const screen = live(this);
    this.cursor = new RecordCursor(screen);
    if (this.dialog) this.dialog.mayClose = () => screen.mayLeave();
    inject(OpenRecords).add(screen);
    // The page is being drawn; it has editors to go to once that is done.
    queueMicrotask(() => void screen.start());
    return screen;
  }

  get id(): number {
    return this.kind.id ? ZeroIfNull(read(this.DTO, this.kind.id)) : 0;
  }

  /** A saved record is shown and can't be changed before Edit. */
  get locked(): boolean {
    return this.BDTO.ShowEditButton || this.lost;
  }

  /** The rows of its tables that no filter box hides. What acts on many rows at once acts on these. */
  get shownRows(): readonly any[] {
    return [...this.tables].flatMap((table) => table.shown());
  }

  get tabs(): readonly Tab<Record>[] {
    return (bare(this.kind).tabs ?? []).filter(({ shown }) => !shown || shown(this));
  }

  /**
   * What got lost while the screen opened is asked for again with the first letter, which the message must not swallow. Whoever may not
   * be here is on his way home, and needs no lists.
   */
  private readonly mention: AskOptions['refused'] = async (reason, icon) => {
    if ((await this.welcome) !== false) await this.messages.mention(reason, icon);
  };

  private start(): Promise<void> {
    return this.busy.during(async () => {
      this.welcome = this.learnRights();
      const [welcome] = await Promise.all([this.welcome, this.CmdNew_Click()]);
      if (this.place.destroyed || welcome === undefined) return;
      if (!welcome) return void (await this.leave());
      if (this.kind.single) await this.FillDetails();
      await this.kind.begin?.(this);
      if (!this.cursor.isHere()) this.cursor.goTo();
    });
  }

  /** Whether the screen may open; undefined when the server did not tell. */
  private async learnRights(): Promise<boolean | undefined> {
    if (!this.ScreenID) return true;
    const welcome = await this.rights.learn(this.ScreenID, { opening: true, refused: this.mention });
    return welcome === false ? !!this.kind.stays : welcome;
  }

  private async leave(): Promise<void> {
    if (this.dialog) this.close();
    else await this.router.navigateByUrl(home, { replaceUrl: true });
  }

  /** Ends the dialog in which the screen stands; a page stays. */
  close(): void {
    this.dialog?.cancel();
  }

  /** Another record comes to the screen. */
  private take(record: Record): Record {
    this.DTO = live(record);
    this.reply = undefined;
    this.removed = [];
    this.changed = new Set();
    this.touched.clear();
    this.tryKey = saveKey();
    this.isUnanswered = false;
    // What was looked for in the last record would hide the rows of this one.
    for (const table of this.tables) table.showAll();
    return this.DTO;
  }

  /** The person changed a field. */
  touch(path: string): void {
    this.touched.add(path);
    // Whatever got lost when the screen opened is asked for again, or the typed record could never be saved.
    if (this.listless) void this.loadLists(quietly);
    if (this.rights.isUnanswered) void this.rights.learn(this.ScreenID, quietly);
  }

  /** Something was typed that is not stored yet. */
  isUnsaved(): boolean {
    return this.touched.size + this.changed.size + this.removed.length > 0;
  }

  /** Whether something else may take the place of this record: what was typed is given up only on purpose. */
  async mayLeave(): Promise<boolean> {
    if (!this.isUnsaved()) return true;
    if (!this.isUnanswered) return mayLose(this.messages);
    return mayLeaveUnanswered(this.messages, 'Save again to be sure: nothing is stored twice.');
  }

  /** Shows the buttons of a mode, but for those that this kind of record has no use for. */
  private enter(mode: (buttons: ButtonVisibility, permission: ScreenPermission) => void): void {
    const { single, open } = this.kind;
    mode(this.BDTO, this.rights.granted);
    if (single || open) Object.assign(this.BDTO, { ShowSaveButton: true, ShowEditButton: false });
    if (!single) return;
    for (const button of ['New', 'Delete', 'Search', 'Merge'] as const) this.BDTO[`Show${button}Button`] = false;
  }

  async CmdNew_Click(): Promise<void> {
    this.take(this.kind.make(this));
    this.enter(ButtonVisibilityForNewMode);
    this.tab = this.tabs[0]?.title ?? '';
    // From the second record on the lists are known: they are renewed while the person goes on typing.
    const known = !!this.lists;
    if (known) this.kind.loaded?.(this.DTO, this);
    this.cursor.goTo();
    await this.loadLists({ cover: !known });
  }

  /** Asks for what the selects offer. Nothing that was typed meanwhile changes. */
  async loadLists(options: AskOptions = {}): Promise<void> {
    const { kind, ScreenTitle, lists: before } = this;
    if (!kind.load) return;
    const latest = `lists ${ScreenTitle} ${kind.id}`;
    const lists = await this.ask(kind.load(this), { latest, refused: this.mention, ...options });
    this.listless = !lists && !before;
    if (!lists) return;
    this.lists = lists;
    // Some tabs are there only once their lists are.
    this.tab ||= this.tabs[0]?.title ?? '';
    // A stored record that came before the lists has its own values.
    if (before || this.id) return;
    const typed = [...this.touched].map((path) => [path, read(this.DTO, path)] as const);
    kind.loaded?.(this.DTO, this);
    for (const [path, value] of typed) write(this.DTO, path, value);
  }

  private get key(): unknown {
    return this.kind.key ? this.kind.key(this.DTO) : this.id;
  }

  /**
   * Shows a stored record, by what its kind is filled by. It takes the place of the one on the screen only when the server
   * has found it; answers whether it did.
   */
  async FillDetails(key = this.key, options: AskOptions = {}): Promise<boolean> {
    const { fill, taken, single, id, texts } = this.kind;
    const isOnlyOne = single && !this.kind.key;
    if (!fill || !(isOnlyOne || isKey(key))) return false;
    const reply = await this.ask(fill(key, this), { latest: `record ${this.ScreenTitle} ${id}`, ...options });
    if (!reply) {
      this.lost ||= !!isOnlyOne && !this.reply;
      return false;
    }
    this.lost = false;
    this.take(taken?.(reply, this) ?? reply);
    this.reply = reply;
    const { missing = 'Error retrieving account details.' } = texts ?? {};
    if (this.id || !id || missing) this.enter(ButtonVisibilityForFillDetails);
    if (!this.id && id && missing) await this.messages.alert(missing);
    return true;
  }

  /** A field of the screen chose another record. Answers false where this one stays, which takes the choice back. */
  async turnTo(key: unknown): Promise<boolean> {
    return (await this.mayLeave()) && this.FillDetails(key);
  }

  async CmdEdit_Click(): Promise<void> {
    if (!this.id || !(this.kind.mayEdit ? await this.kind.mayEdit(this) : this.rights.may('CanEdit'))) return;
    this.enter(ButtonVisibilityForEditMode);
    this.cursor.begin();
  }

  async CmdCancelEdit_Click(): Promise<void> {
    await this.FillDetails();
  }

  /** The first broken rule; the role's rights come first. */
  private broken(): Rule<Record> | undefined {
    if (!this.rights.may(this.id ? 'CanEdit' : 'CanAdd')) return ['Permission denied.', ''];
    return this.kind.rules?.find(([, path, broken]) =>
      broken ? broken(this.DTO, this) : isEmpty(read(this.DTO, path)),
    );
  }

  /** Whether no record can be saved without this field: some rule is broken once it is empty. */
  demands(path: string): boolean {
    const emptied = copy(this.DTO);
    write(emptied, path, undefined);
    return !!this.kind.rules?.some(([, about, broken]) => about === path && (!broken || broken(emptied, this)));
  }

  /** What is wrong with the record, in words; "" when it can be saved. */
  ValidateScreen(): string {
    return this.broken()?.[0] ?? '';
  }

  /** Waits for rights that are still on their way, which forbid nothing yet. False when they did not come: the person has read why. */
  async knowsRights(): Promise<boolean> {
    return !this.rights.isUnanswered || (await this.rights.learn(this.ScreenID, {})) !== undefined;
  }

  /** Whether the record can be saved. If not, the person reads why and the cursor goes to the field that is wrong. */
  async isValid(): Promise<boolean> {
    if (this.cursor.isUnread()) return false;
    if (!(await this.knowsRights())) return false;
    this.kind.prepare?.(this.DTO, this);
    const [message, path] = this.broken() ?? [];
    if (message === undefined) return true;
    await this.messages.alert(message);
    if (path) this.cursor.goTo(path);
    return false;
  }

  async CmdSave_Click(): Promise<void> {
    const { saved, save, asksNext, texts, single, next = single ? 'fill' : 'new' } = this.kind;
    if (this.lost) return;
    const reply = await this.store(async () => (await this.isValid()) && save(this.DTO, this));
    if (reply === undefined) return;
    this.changed = new Set();
    this.removed = [];
    await asksNext?.(reply, this);
    if (saved) return void (await saved(reply, this));
    this.messages.notice(texts?.saved ?? 'Record Saved Successfully');
    if (next === 'close' && this.dialog) this.close();
    // Whoever may only add records can't see them again.
    else if (next === 'new' || !this.rights.may('CanView')) await this.CmdNew_Click();
    else await this.FillDetails();
  }

  async CmdDelete_Click(): Promise<void> {
    const { undeletable, remove } = this.kind;
    const reason = this.id ? undeletable?.(this.DTO, this) : undefined;
    if (await this.erase(() => remove!(this.DTO, this), reason)) await this.CmdNew_Click();
  }

  /** Deletes what the record on the screen stands for, unless there is a reason not to. Answers whether it is gone. */
  async erase(call: () => Call, reason?: string | false): Promise<boolean> {
    if (!(await this.knowsRights())) return false;
    const { messages } = this;
    const {
      sure = 'You want to delete this!',
      deleted = 'Record Deleted Successfully',
      unchosen = 'Select the record that needs to be deleted.',
    } = this.kind.texts ?? {};
    const refusal = this.id ? reason || (this.rights.may('CanDelete') ? undefined : 'Permission Denied.') : unchosen;
    if (refusal) {
      await messages.alert(refusal);
      return false;
    }
    const reply = await this.store(async () => (await messages.warn('Are you sure?', sure)) && call());
    if (reply !== undefined) messages.notice(deleted);
    return reply !== undefined;
  }

  /**
   * Runs what changes stored records, never twice at the same time. Answers undefined when nothing was changed. Where only a `part` is
   * stored, such as "AddressDTO.", whatever else was typed still waits for its save.
   */
  async store(call: () => Promise<Call | false>, part = ''): Promise<any> {
    if (this.storing) return undefined;
    this.storing = true;
    try {
      const ready = await call();
      // Whoever has left the screen meanwhile has given up what he typed.
      if (!ready || this.place.destroyed) return undefined;
      const isNew = !!this.kind.id && !this.id;
      const refused: AskOptions['refused'] = (reason, icon) => {
        this.isUnanswered ||= isNew && icon === 'error';
        void this.messages.alert(reason, icon);
      };
      const options = { stores: true, key: isNew ? this.tryKey : undefined, refused };
      const reply = await this.ask(ready, options);
      if (reply === undefined) return reply;
      this.tryKey = saveKey();
      this.isUnanswered = false;
      for (const path of this.touched) if (path.startsWith(part)) this.touched.delete(path);
      if (this.kind.renews) await this.business.renew();
      return reply;
    } finally {
      this.storing = false;
    }
  }

  /** Finds a record. `typed` is the text from which the search starts. */
  async OpenSearchDialog(typed = ''): Promise<void> {
    // The text that he looks for is no loss.
    if (typed) for (const path of this.touched) if (read(this.DTO, path) === typed) this.touched.delete(path);
    const key = await this.kind.search?.(this, typed);
    if (isKey(key) && (await this.mayLeave())) await this.FillDetails(key);
  }

  CmdMerge_Click(): Promise<void> {
    const { merge: ComboType = '', mergeTitle: ScreenTitle = 'Merge Accounts' } = this.kind;
    return this.dialogs.open(mergeEntries, { ...RptDTO(), ComboType, ScreenID: this.ScreenID, ScreenTitle });
  }
}
