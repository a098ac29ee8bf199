import { Component, inject } from '@angular/core';
import { Ask } from '../../core/ask.ts';
import { MasterService } from '../../core/calls/master-service.ts';
import { idOf } from '../../core/constants/screens.ts';
import type { RptDTO } from '../../core/records/report.ts';
import { Rights } from '../../core/session/rights.ts';
import { type Data, words } from '../../kit/data.ts';
import { DIALOG, type DialogHandle } from '../../kit/dialog/dialog.ts';
import { Messages } from '../../kit/dialog/messages.ts';
import type { Field, Group } from '../../kit/form/field.ts';
import { Form } from '../../kit/form/form.ts';
import { live } from '../../kit/live.ts';
import type { Command } from '../../kit/page/command.ts';
import { Commands } from '../../kit/page/commands.ts';
import { HeadTitleComponent } from '../head-title.ts';
import { PickBox } from '../pick-box.ts';
import { welcome } from '../welcome.ts';

/** What the screen offers; a master that opens the dialog names its own kind. */
const kinds = `
  AccountName Area BatchCategory City CommodityCode Country DeliveryStatus Department Designation Drug GoodsDescription
  Grade HSNCode Industry Mfr Nationality Packing PostalCode Product ProductBrand ProductCategory ProductGroup Reason
  Referral SalesPerson ServiceTaxHead State Street Subgroup Transport UnitName UserType Warehouse Zone
`
  .trim()
  .split(/\s+/)
  .map((kind) => ({ kind, name: words(kind) }));

interface Merge extends Data {
  ComboType: string;
  MergeFromText: string;
  MergeFromID: number;
  MergeToText: string;
  MergeToID: number;
}

/** Turns one master entry into another: everything that named the first names the second afterwards. */
@Component({
  selector: 'app-merge',
  imports: [Commands, Form, HeadTitleComponent],
  template: `
    @if (!dialog) {
      <app-head-title screentitle="Merge" />
    }
    <kit-form [groups]="groups" [record]="MDTO" />
    <kit-commands [commands]="commands" />
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      gap: 10px;
    }
    :host(.screen) {
      flex: 1;
    }
    :host(.screen) kit-form {
      flex: 1;
      max-width: 560px;
      padding: 0 10px;
    }
    :host(.screen) kit-commands {
      min-height: var(--bar);
      padding: 8px 10px;
      border-top: 1px solid var(--line);
    }
    @media (max-width: 599px) {
      :host(.screen) kit-commands {
        background: var(--paper);
        box-shadow: var(--shadow-phone-bar);
      }
    }
  `,
  host: { '[class.screen]': '!dialog' },
})
export class MergeComponent {
  protected readonly dialog = inject<DialogHandle<RptDTO, void>>(DIALOG, { optional: true });
  private readonly masters = inject(MasterService);
  private readonly ask = inject(Ask);
  private readonly messages = inject(Messages);
  private readonly rights = new Rights();

  protected readonly MDTO = live<Merge>({
    ComboType: this.dialog?.data.ComboType ?? 'City',
    MergeFromText: '',
    MergeFromID: 0,
    MergeToText: '',
    MergeToID: 0,
  });

  protected readonly groups: Group<Merge>[] = [
    {
      columns: 1,
      fields: [
        {
          path: 'ComboType',
          caption: 'Kind',
          editor: 'select',
          list: { from: kinds, id: 'kind', name: 'name' },
          shown: () => !this.dialog,
          commit: (record) =>
            Object.assign(record, { MergeFromText: '', MergeFromID: 0, MergeToText: '', MergeToID: 0 }),
        },
        this.side('From'),
        this.side('To'),
      ],
    },
  ];
  protected readonly commands: Command[] = [{ caption: 'Merge', run: () => this.merge() }];

  constructor() {
    if (!this.dialog) void welcome(this.rights, idOf('Merge'));
  }

  private side(side: 'From' | 'To'): Field<Merge> {
    return {
      path: `Merge${side}Text`,
      caption: side,
      editor: PickBox,
      kind: (record) => ({ Product: 'product', AccountName: 'account' })[record.ComboType] ?? record.ComboType,
      // Who has gone or is sold no more is merged most often.
      filter: () => ({ IncludeInactive: true }),
      commit: (record, choice?: Data) => {
        const id = choice?.ID ?? choice?.AccountID ?? choice?.ProductID ?? 0;
        const name = choice?.Description ?? choice?.AccountName ?? choice?.ProductName ?? '';
        Object.assign(record, { [`Merge${side}ID`]: id, [`Merge${side}Text`]: name });
      },
    };
  }

  private async merge(): Promise<void> {
    const { messages, MDTO } = this;
    const { MergeFromID, MergeToID, MergeFromText, MergeToText, ComboType } = MDTO;
    if (!MergeFromID || !MergeToID) return messages.alert('Please select From / To details.');
    if (MergeFromID === MergeToID) return messages.alert('From and To values cannot be same.');
    if ((await this.rights.learn(this.dialog?.data.ScreenID || idOf('Merge'))) === undefined) return;
    if (!(await this.rights.allows('CanDelete'))) return;
    if (
      !(await messages.warn(
        'Are you sure?',
        `You want to merge! "${MergeFromText}" becomes "${MergeToText}" everywhere.`,
      ))
    )
      return;
    const call = this.masters.MergeEntries(MergeFromID, MergeToID, MergeFromText, MergeToText, ComboType);
    const reply = await this.ask(call);
    if (!reply) return;
    messages.notice(reply.ColumnName || `${MergeFromText} is merged into ${MergeToText}.`);
    Object.assign(MDTO, { MergeFromID: 0, MergeFromText: '' });
  }
}
