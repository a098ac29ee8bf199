import { Component, DOCUMENT, inject } from '@angular/core';
import { accountGroups } from '../../core/constants/account-groups.ts';
import { GSTClassNames } from '../../core/constants/vocabulary.ts';
import { GSTCDTO, type GSTDTO } from '../../core/records/masters.ts';
import { AppService } from '../../core/session/app-service.ts';
import { whenItApplies } from '../../core/this-day.ts';
import { type Data, isEmpty } from '../../kit/data.ts';
import type { Column } from '../../kit/grid/column.ts';
import { copy, live } from '../../kit/live.ts';
import type { Command } from '../../kit/page/command.ts';
import { accountField, number } from '../../shared/record-screen/fields.ts';
import type { Rule } from '../../shared/record-screen/record-kind.ts';
import { RecordPage } from '../../shared/record-screen/record-page.ts';
import { RecordScreen } from '../../shared/record-screen/record-screen.ts';

/** A GST class with its rates, one of which is in the form. */
interface GSTMasterFormDTO extends Data {
  GSTClassName: string;
  GSTCDTO: GSTCDTO;
  GSTMDTO: GSTDTO;
  Rates: GSTDTO[];
}

/** A class as it is stored, its last rate in the form; without rates, one that is only begun. */
function classOf(GSTClassName = '', { GSTCDTO: stored, GstMasterCombo: Rates = [] }: Data = {}): GSTMasterFormDTO {
  const last = Rates.at(-1);
  return {
    GSTClassName,
    GSTCDTO: { ...GSTCDTO(), ...(last && { ...stored, GSTClassID: last.GSTClassID }), GSTClassName },
    GSTMDTO: last ? copy(last) : { GSTClassName },
    Rates,
  };
}

/** The ledgers of a rate: their fields, and the account group in which they are found. */
const ledgers = [
  ['SalesAccount', 'Sales Account', accountGroups.sales],
  ['PurchaseAccount', 'Purchase Account', accountGroups.purchase],
  ['IGSTSalesAccount', 'IGST Sales Account', accountGroups.sales],
  ['IGSTPurchaseAccount', 'IGST Purchase Account', accountGroups.purchase],
] as const;

const rules = [1, 0, 3, 2].map((index): Rule<GSTMasterFormDTO> => {
  const [field, caption] = ledgers[index];
  return [`${caption} is required.`, `GSTMDTO.${field}Name`, ({ GSTMDTO }) => isEmpty(GSTMDTO[`${field}ID`])];
});

/** Keeps the GST classes: each is a letter, with rates that hold from a day on and the ledgers in which they are booked. */
@Component({
  selector: 'app-gst-master',
  imports: [RecordPage],
  template: `<app-record-page [screen]="screen" />`,
})
export class GSTMasterComponent {
  private readonly document = inject(DOCUMENT);
  private readonly company = inject(AppService).Company;
  /** The rates of a day, as the company calls its taxes. */
  private readonly rates = ([1, 2, 3] as const).map((n) => {
    const name = this.company[`Tax${n}Caption`];
    return [`Tax${n}Rate`, name && `${name} Rate`] as const;
  });

  protected readonly screen: RecordScreen<GSTMasterFormDTO> = new RecordScreen<GSTMasterFormDTO>({
    make: () => classOf(),
    id: 'GSTMDTO.GSTMasterID',
    open: true,
    groups: [
      {
        columns: 6,
        fields: [
          {
            path: 'GSTClassName',
            caption: 'GST Class',
            editor: 'select',
            list: GSTClassNames,
            finds: true,
            // The rates that were typed belong to the letter before.
            commit: async (_, __, screen) => (await screen.mayLeave()) && this.FillDetails(),
          },
          { path: 'GSTCDTO.IsDefault', editor: 'flag' },
        ],
      },
    ],
    list: {
      label: 'Rates',
      rows: 'Rates',
      page: 14,
      columns: [
        { field: 'ApplicableFrom', kind: 'date' },
        ...this.rates.map(([field, caption]): Column => ({ field, caption, kind: 'amount' })),
        { field: 'IGSTRate', caption: 'IGST Rate', kind: 'amount' },
      ],
    },
    panes: [
      {
        groups: [
          {
            caption: 'GST Master Details',
            columns: 6,
            fields: [
              { path: 'GSTMDTO.ApplicableFrom', editor: 'date', since: whenItApplies },
              number('GSTMDTO.IGSTRate', 'IGST Rate'),
              ...this.rates.map(([field, caption]) => number(`GSTMDTO.${field}`, caption)),
            ],
          },
        ],
        commands: () => [{ caption: 'Create GST Ledgers', look: 'plain', run: () => this.CmdCreateLedgers_Click() }],
      },
      {
        groups: [
          {
            columns: 2,
            fields: ledgers.map(([field, caption, group]) =>
              accountField(`GSTMDTO.${field}ID`, `GSTMDTO.${field}Name`, {
                caption,
                filter: () => ({ AcGroupIDs: String(group) }),
              }),
            ),
          },
        ],
      },
    ],
    rules,
    key: ({ GSTClassName }) => GSTClassName,
    fill: (letter, { masters }) => masters.FillGSTMaster(letter),
    taken: (reply, { DTO }) => classOf(DTO.GSTClassName, reply),
    save: ({ GSTCDTO, GSTMDTO }, { masters }) => masters.SaveGSTMaster(GSTCDTO, GSTMDTO),
    saved: (_, { messages }) => {
      messages.notice('Record Saved Successfully');
      return this.Clear();
    },
    // A letter without rates begins a class of its own.
    texts: { missing: '' },
    bar: (screen) => this.bar(screen),
    begin: () => this.Clear(),
  });

  private bar(screen: RecordScreen<GSTMasterFormDTO>): Command[] {
    const { device } = screen;
    /** A class with rates has been on the screen, so there is something to delete and to add to. */
    const known = () => screen.BDTO.ShowDeleteButton;
    const wide = () => known() && !device.isPhone();
    const always = () => known() || device.isPhone();
    return [
      { caption: 'Save', key: 'F10', icon: 'save', run: () => screen.CmdSave_Click() },
      {
        caption: 'Delete GST Class',
        icon: 'delete',
        look: 'bad',
        shown: always,
        run: () => this.CmdDeleteClass_Click(),
      },
      { caption: 'New Class', icon: 'create_new_folder', shown: always, run: () => this.Clear() },
      { caption: 'New GST Master', shown: wide, run: () => this.CmdNewGSTMaster_Click() },
      { caption: 'Delete GST Master', look: 'bad', shown: wide, run: () => this.CmdDeleteGSTMaster_Click() },
      { caption: 'Create GST Ledgers', shown: wide, run: () => this.CmdCreateLedgers_Click() },
      // There is nothing else to search for than the list of classes.
      { caption: 'Search', key: 'F8', anytime: true, shown: () => false, run: () => this.OpenSearchDialog() },
    ];
  }

  private begin(letter: string): void {
    this.screen.DTO = live(classOf(letter));
  }

  /** Starts the next class: the server proposes its letter. */
  async Clear(): Promise<void> {
    const { screen } = this;
    const before = screen.DTO.GSTClassName;
    const letter: string | undefined = await screen.ask(screen.masters.GetMaxGSTClassName());
    if (letter === undefined) return;
    this.begin(letter);
    if (letter !== before) await this.FillDetails();
  }

  /** Reads the class whose letter is chosen. If that fails, no rates of another class stay below the letter. */
  async FillDetails(): Promise<void> {
    const { screen } = this;
    const letter = screen.DTO.GSTClassName;
    const found = await screen.FillDetails(letter, {
      refused: async (reason, icon) => {
        if (icon === 'warning') await this.Clear();
        else this.begin(letter);
        await screen.messages.alert(reason, icon);
      },
    });
    if (found && screen.DTO.Rates.length && !screen.id) await screen.messages.alert('Error retrieving GST details.');
  }

  OpenSearchDialog(): void {
    const box = this.document.querySelector<HTMLSelectElement>('app-gst-master select');
    box?.focus();
    box?.showPicker();
  }

  CmdNewGSTMaster_Click(): void {
    const { GSTCDTO, GSTClassName } = this.screen.DTO;
    this.screen.DTO.GSTMDTO = { GSTClassID: GSTCDTO.GSTClassID, GSTClassName };
    this.screen.cursor.goTo('GSTMDTO.ApplicableFrom');
  }

  /** The server makes the ledgers that the rate still lacks, so they are not asked for here. */
  async CmdCreateLedgers_Click(): Promise<void> {
    const { screen } = this;
    if (!(await screen.knowsRights())) return;
    if (!screen.rights.may(screen.id ? 'CanEdit' : 'CanAdd')) return screen.messages.alert('Permission denied.');
    const { GSTMDTO, GSTCDTO } = screen.DTO;
    const reply = await screen.store(async () => screen.masters.CreateGSTClass(GSTMDTO));
    if (!reply) return;
    await this.FillDetails();
    // Only Save stores the mark of the default class.
    screen.DTO.GSTCDTO.IsDefault = GSTCDTO.IsDefault;
  }

  async CmdDeleteGSTMaster_Click(): Promise<void> {
    const { screen } = this;
    const { GSTMDTO, Rates } = screen.DTO;
    const reason = Rates.length === 1 ? 'This class is having only one GST Master.' : undefined;
    if (!(await screen.erase(() => screen.masters.DeleteGSTMaster(GSTMDTO), reason))) return;
    screen.DTO.Rates = Rates.filter((row) => row.GSTMasterID !== GSTMDTO.GSTMasterID);
    this.CmdNewGSTMaster_Click();
  }

  async CmdDeleteClass_Click(): Promise<void> {
    const { screen } = this;
    const { GSTClassID } = screen.DTO.GSTMDTO;
    if (await screen.erase(() => screen.masters.DeleteGSTClass(GSTClassID))) await this.Clear();
  }
}
