import { afterNextRender, Component, inject, signal, viewChild } from '@angular/core';
import { Ask } from '../../core/ask.ts';
import { MasterService } from '../../core/calls/master-service.ts';
import { makersOfAccount } from '../../core/new-account.ts';
import type { AMDTO } from '../../core/records/masters.ts';
import { Device } from '../../core/session/device.ts';
import { ZeroIfNull } from '../../core/session/values.ts';
import { Busy } from '../../kit/busy.ts';
import { type Data, isOn } from '../../kit/data.ts';
import { DIALOG, type DialogHandle } from '../../kit/dialog/dialog.ts';
import { Messages } from '../../kit/dialog/messages.ts';
import type { Column } from '../../kit/grid/column.ts';
import { mayMake, wantsNew } from './create-new.ts';
import type { Find } from './incremental-search.ts';
import { nameColumn, SearchPane } from './search-pane.ts';
import type { AccountChoice } from './searches.ts';

const details = [
  [
    ['Address', 'QueryDoorNoStreet'],
    ['Address1', 'QueryAddress1'],
    ['Address2', 'QueryAddress2'],
    ['Address3', 'QueryAddress3'],
    ['Address4', 'QueryAddress5'],
    ['Transport', 'TransportName'],
    ['Mark', 'TransportMark'],
  ],
  [
    ['Group', 'GroupName'],
    ['Salesperson', 'Salesperson'],
    ['Contact', 'QueryContactPerson'],
    ['Email', 'QueryEMail'],
    ['Mobile', 'QueryMobileNo'],
    ['Phone', 'QueryPhoneNo'],
    ['Reg/GST', 'QueryGSTNo'],
  ],
];

/** Finds a customer, vendor or ledger by a part of its name. At the point of sale it also makes a new one. */
@Component({
  selector: 'app-account-search',
  imports: [SearchPane],
  template: `
    <app-search-pane
      label="Account Search"
      [columns]="columns"
      [find]="searchFile"
      [making]="making"
      [(text)]="text"
      (marked)="SetSelectedRow($event)"
      (picked)="pick($event)"
      (entered)="enter()"
    />
    @if (account(); as account) {
      @for (group of details; track group) {
        <dl [style.visibility]="isMarked(account) ? null : 'hidden'">
          @for (line of group; track line) {
            @if (account[line[1]]; as value) {
              <div>
                <dt>{{ line[0] }}</dt>
                <dd>{{ value }}</dd>
              </div>
            }
          }
        </dl>
      }
    }
  `,
  styleUrl: './account-search.css',
})
export class AccountSearchComponent {
  private readonly dialog = inject<DialogHandle<AMDTO, AccountChoice>>(DIALOG);
  private readonly masters = inject(MasterService);
  private readonly ask = inject(Ask);
  private readonly busy = inject(Busy);
  private readonly messages = inject(Messages);
  private readonly pane = viewChild.required(SearchPane);
  private readonly desktop = !inject(Device).isPhone();

  protected readonly details = details;
  protected readonly text = signal(this.dialog.data.AccountName ?? '');
  protected readonly making = isOn(this.dialog.data.IsPOSMode)
    ? 'Enter makes a new one.'
    : 'New ones are made in the menu, below Masters.';
  private readonly mayMake = isOn(this.dialog.data.IsPOSMode)
    ? mayMake(...makersOfAccount(this.dialog.data))
    : Promise.resolve(false);
  /** The account that was marked last, with its addresses. */
  protected readonly account = signal<Data | undefined>(undefined);
  protected readonly columns: Column[] = [
    nameColumn('AccountName'),
    ...['Area', 'City', 'AliasName', 'MobileNo'].map((field) => ({ field, shown: this.desktop })),
  ];

  constructor() {
    afterNextRender(() => this.pane().begin());
  }

  private filter(AccountName: string): AMDTO {
    return { ...this.dialog.data, AccountName, WildcardChecked: true };
  }

  /** The account whose whole name was typed. No other can have it. */
  private named?: Data;

  protected readonly searchFile: Find = async (text, refused) => {
    const call = this.masters.GetAccountMasterSearchList(this.filter(text));
    const hits: Data[] | undefined = await this.ask(call, { cover: false, asksAgain: true, refused });
    const name = text.trim().toLowerCase();
    this.named = hits?.find(({ AccountName }) => AccountName.toLowerCase() === name);
    return hits;
  };

  protected async SetSelectedRow({ AccountID }: Data): Promise<void> {
    const call = this.masters.GetAccountDetailByAccountID(AccountID);
    const account = await this.ask(call, { cover: false, latest: 'account details', refused: () => undefined });
    if (ZeroIfNull(account?.AccountID) > 0) this.account.set(account);
  }

  /** What is known of one account never stands below the name of the next, whose details are still on their way. */
  protected isMarked({ AccountID }: Data): boolean {
    return this.pane().current()?.AccountID === AccountID;
  }

  protected pick({ AccountID, AccountName, GroupID }: Data): void {
    this.dialog.proceed({ AccountID, AccountName, GroupID });
  }

  /**
   * Enter leads from the box to the first hit. At the point of sale it takes the account of that name, or makes a new one for whoever
   * may do so.
   */
  protected async enter(): Promise<void> {
    if (await this.mayMake) await this.create();
    else if (this.desktop) this.pane().mark(0);
  }

  private async create(): Promise<void> {
    const name = this.text().trim();
    if (!name) return;
    if (this.named) return this.pick(this.named);
    if (!(await wantsNew(this.messages, name, await this.pane().found()))) return;
    const reply = await this.busy.during(this.ask(this.masters.CreateAndReturnAccountID(this.filter(name))));
    const id = ZeroIfNull(reply);
    if (id > 0) this.dialog.proceed({ AccountID: id, AccountName: name });
    else if (reply !== undefined) await this.messages.alert('No account was created.');
  }
}
