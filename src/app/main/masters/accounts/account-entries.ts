import type { Call } from '../../../core/calls/call.ts';
import { ABDTO, ACDTO } from '../../../core/records/masters.ts';
import { ZeroIfNull } from '../../../core/session/values.ts';
import { type Data, isEmpty } from '../../../kit/data.ts';
import { copy } from '../../../kit/live.ts';
import type { Command } from '../../../kit/page/command.ts';
import type { RecordField } from '../../../shared/record-screen/record-kind.ts';
import type { RecordScreen } from '../../../shared/record-screen/record-screen.ts';
import { type AccountMasterData, newAddress, saveAccount } from './account-record.ts';

type Screen = RecordScreen<AccountMasterData>;

/** What an account has several of. One of them is on the screen, where it can be saved and deleted by itself. */
interface EntryKind {
  make: () => Data;
  /** What the list of stored entries calls one. */
  title: (entry: Data) => string;
  /** The field with which an entry begins; `missing` is said when it can't be saved without. */
  first: string;
  missing?: string;
  saved: string;
  sure: string;
  remove: (screen: Screen, account: number, entry: number) => Call;
}

const join = (...parts: unknown[]) => parts.filter(Boolean).join(', ');

const kinds = {
  Address: {
    make: newAddress,
    title: ({ LocationName, City, Street, AddressType }) => `${LocationName || City || Street || ''} (${AddressType})`,
    first: 'LocationName',
    saved: 'Address Saved Successfully',
    sure: 'You want to delete address!',
    remove: ({ masters }, account, entry) => masters.DeleteAccountAddress(account, entry),
  },
  Contact: {
    make: ACDTO,
    title: ({ ContactPerson, Designation }) => join(ContactPerson, Designation),
    first: 'ContactPerson',
    missing: 'Contact Person is required.',
    saved: 'Contact Saved Successfully',
    sure: 'You want to delete contact!',
    remove: ({ masters }, account, entry) => masters.DeleteAccountContact(account, entry),
  },
  Bank: {
    make: ABDTO,
    title: ({ BankName, AccountNumber }) => join(BankName, AccountNumber),
    first: 'BankName',
    missing: 'Bank name is required.',
    saved: 'Bank details saved successfully',
    sure: 'You want to delete bank details!',
    remove: ({ masters }, account, entry) => masters.DeleteAccountBank(account, entry),
  },
} satisfies Record<string, EntryKind>;

/** The entries of one kind that an account has: the one on the screen, and those that are stored. */
export class Entries {
  private readonly what: keyof typeof kinds;
  private readonly kind: EntryKind;
  private readonly list: 'ExistingAddresses' | 'ExistingContacts' | 'ExistingBanks';

  constructor(what: keyof typeof kinds) {
    this.what = what;
    this.kind = kinds[what];
    this.list = ({ Address: 'ExistingAddresses', Contact: 'ExistingContacts', Bank: 'ExistingBanks' } as const)[what];
  }

  private idOf = (entry: Data): number => ZeroIfNull(entry[`Account${this.what}ID`]);
  private stored = (record: AccountMasterData): Data[] => record[this.list];
  private shown = (record: AccountMasterData): Data => record[`${this.what}DTO`];

  /** Shows a stored entry, else an empty one. It is a copy: what is typed counts once it is saved. */
  show(record: AccountMasterData, entry?: Data): void {
    record[`${this.what}DTO`] = entry ? copy(entry) : this.kind.make();
    record[`SelectedAccount${this.what}ID`] = entry ? this.idOf(entry) : 0;
  }

  /** Shows the primary entry of an account that has just come. */
  begin(record: AccountMasterData): void {
    this.show(
      record,
      this.stored(record).findLast((entry) => entry.IsPrimary),
    );
  }

  /** The list of stored entries, which can be looked through at any time. */
  chooser(screen: () => Screen): RecordField<AccountMasterData> {
    return {
      path: `SelectedAccount${this.what}ID`,
      caption: 'Saved Entries',
      editor: 'select',
      finds: true,
      list: {
        from: (record) =>
          this.stored(record).map((entry) => ({ id: this.idOf(entry), name: this.kind.title(entry) || 'No name' })),
        id: 'id',
        name: 'name',
      },
      commit: (record, id) => this.choose(screen(), record, id),
    };
  }

  private async choose({ messages }: Screen, record: AccountMasterData, id: number): Promise<void> {
    const shown = this.shown(record);
    const find = (id: number) => this.stored(record).find((entry) => this.idOf(entry) === id);
    // The id of the state follows its name by itself.
    const typed = (entry: Data) => JSON.stringify({ ...entry, StateID: 0 });
    const changed = typed(shown) !== typed(find(this.idOf(shown)) ?? this.kind.make());
    if (!changed || (await messages.warn('Are you sure?', 'What you changed here is not saved.')))
      this.show(record, find(id));
    else record[`SelectedAccount${this.what}ID`] = this.idOf(shown);
  }

  /** The stored entries have changed, and the account with them: what else is typed goes on from its new revision. */
  private take(record: AccountMasterData, reply: Data): void {
    record[this.list] = reply[this.list];
    record.AccountDTO.Revision = reply.AMDTO.Revision;
  }

  commands(screen: Screen): Command[] {
    const disabled = () => screen.locked;
    return [
      { caption: 'Save & Proceed', look: 'plain', disabled, run: () => this.save(screen, true) },
      { caption: 'Save & New', disabled, run: () => this.save(screen, false) },
      { caption: `Delete ${this.what}`, look: 'bad', disabled, run: () => this.remove(screen) },
    ];
  }

  private async save(screen: Screen, proceed: boolean): Promise<void> {
    const { DTO: record, messages } = screen;
    const { first, missing, saved } = this.kind;
    if (!screen.id) return messages.alert('Save the account first.');
    const reply = await screen.store(async () => {
      if (!(await screen.isValid())) return false;
      if (!missing || !isEmpty(this.shown(record)[first])) return saveAccount(screen, this.what);
      await messages.alert(missing);
      screen.cursor.goTo(`${this.what}DTO.${first}`);
      return false;
    }, `${this.what}DTO.`);
    if (!reply) return;
    const id = this.idOf(this.shown(record));
    const before = this.stored(record).map(this.idOf);
    this.take(record, reply);
    const kept = this.stored(record).find((entry) =>
      id ? this.idOf(entry) === id : !before.includes(this.idOf(entry)),
    );
    this.show(record, proceed ? kept : undefined);
    messages.notice(saved);
    const next = screen.tabs[screen.tabs.findIndex(({ title }) => title === screen.tab) + 1];
    if (proceed) screen.cursor.goToTab(next.title);
    else screen.cursor.goTo(`${this.what}DTO.${first}`);
  }

  private async remove(screen: Screen): Promise<void> {
    const { DTO: record, messages } = screen;
    const id = this.idOf(this.shown(record));
    if (!screen.id || !id) return;
    const reply = await screen.store(
      async () => (await messages.warn('Are you sure?', this.kind.sure)) && this.kind.remove(screen, screen.id, id),
      `${this.what}DTO.`,
    );
    if (!reply) return;
    this.take(record, reply);
    this.show(record);
    messages.notice(`${this.what} Deleted Successfully`);
  }
}

export const addresses = new Entries('Address');
export const contacts = new Entries('Contact');
export const banks = new Entries('Bank');
