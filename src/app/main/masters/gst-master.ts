import { Component, DOCUMENT, inject, signal } from '@angular/core';
import type { Call } from '../../core/calls/call.ts';
import { GSTClassNames } from '../../core/constants/vocabulary.ts';
import { GSTCDTO, type GSTDTO } from '../../core/records/masters.ts';
import { AppService } from '../../core/session/app-service.ts';
import type { Data } from '../../kit/data.ts';
import type { Column } from '../../kit/grid/column.ts';
import { ReportGrid } from '../../kit/grid/report-grid.ts';
import { useKeys } from '../../kit/keys.ts';
import { copy, live } from '../../kit/live.ts';
import type { Command } from '../../kit/page/command.ts';
import { accountField } from '../../shared/record-screen/fields.ts';
import type { Pane, Rule } from '../../shared/record-screen/record-kind.ts';
import { RecordPage } from '../../shared/record-screen/record-page.ts';
import { RecordPane } from '../../shared/record-screen/record-pane.ts';
import { isEmpty, RecordScreen } from '../../shared/record-screen/record-screen.ts';

/** A GST class, and the one of its rates that is in the form. */
interface GSTMasterFormDTO extends Data {
  GSTClassName: string;
  GSTCDTO: GSTCDTO;
  GSTMDTO: GSTDTO;
}

const newClass = (GSTClassName = ''): GSTMasterFormDTO => ({
  GSTClassName,
  GSTCDTO: { ...GSTCDTO(), GSTClassName },
  GSTMDTO: { GSTClassName },
});

const number = (field: string, caption?: string) => ({ path: `GSTMDTO.${field}`, caption, editor: 'number' });

/** The ledgers of a rate: their fields, and the account group in which they are found. */
const ledgers = [
  ['SalesAccount', 'Sales Account', '15'],
  ['PurchaseAccount', 'Purchase Account', '14'],
  ['IGSTSalesAccount', 'IGST Sales Account', '15'],
  ['IGSTPurchaseAccount', 'IGST Purchase Account', '14'],
] as const;

const rules = [1, 0, 3, 2].map((index): Rule<GSTMasterFormDTO> => {
  const [field, caption] = ledgers[index];
  return [`${caption} is required.`, `GSTMDTO.${field}Name`, ({ GSTMDTO }) => isEmpty(GSTMDTO[`${field}ID`])];
});

/** Keeps the GST classes: each is a letter, with rates that hold from a day on and the ledgers in which they are booked. */
@Component({
  selector: 'app-gst-master',
  imports: [RecordPage, RecordPane, ReportGrid],
  template: `
    <app-record-page [screen]="screen">
      <kit-report-grid label="Rates" [columns]="columns" [rows]="GMData()" [page]="14" />
      <app-record-pane [screen]="screen" [pane]="rate" (past)="screen.goOn($event)" />
      <app-record-pane [screen]="screen" [pane]="accounts" (past)="screen.goOn($event)" />
    </app-record-page>
  `,
  styles: `
    kit-report-grid {
      height: 260px;
    }
  `,
})
export class GSTMasterComponent {
  private readonly document = inject(DOCUMENT);
  private readonly company = inject(AppService).Company;
  /** The rates of the class, as they are stored. */
  protected readonly GMData = signal<readonly GSTDTO[]>([]);
  /** A class with rates has been on the screen, so there is something to delete and to add to. */
  private readonly known = signal(false);

  /** The rates of a day, as the company calls its taxes. */
  private readonly rates = ([1, 2, 3] as const).map((n) => {
    const name = this.company[`Tax${n}Caption`];
    return [`Tax${n}Rate`, name && `${name} Rate`] as const;
  });

  protected readonly columns: Column[] = [
    { field: 'ApplicableFrom', kind: 'date' },
    ...this.rates.map(([field, caption]): Column => ({ field, caption, kind: 'amount' })),
    { field: 'IGSTRate', caption: 'IGST Rate', kind: 'amount' },
  ];

  protected readonly screen = new RecordScreen<GSTMasterFormDTO>({
    make: () => newClass(),
    id: 'GSTMDTO.GSTMasterID',
    groups: [
      {
        columns: 6,
        fields: [
          {
            path: 'GSTClassName',
            caption: 'GST Class',
            editor: 'select',
            list: GSTClassNames,
            commit: () => this.FillDetails(),
          },
          { path: 'GSTCDTO.IsDefault', editor: 'flag' },
        ],
      },
    ],
    rules,
    save: ({ GSTCDTO, GSTMDTO }, { masters }) => masters.SaveGSTMaster(GSTCDTO, GSTMDTO),
    saved: () => {
      this.screen.messages.notice('Record Saved Successfully');
      return this.Clear();
    },
    bar: () => this.commands,
    begin: () => this.Clear(),
  });

  protected readonly rate: Pane<GSTMasterFormDTO> = {
    groups: [
      {
        caption: 'GST Master Details',
        columns: 6,
        fields: [
          { path: 'GSTMDTO.ApplicableFrom', editor: 'date' },
          number('IGSTRate', 'IGST Rate'),
          ...this.rates.map(([field, caption]) => number(field, caption)),
        ],
      },
    ],
    commands: () => [{ caption: 'Create GST Ledgers', look: 'plain', run: () => this.CmdCreateLedgers_Click() }],
  };

  protected readonly accounts: Pane<GSTMasterFormDTO> = {
    groups: [
      {
        columns: 2,
        fields: ledgers.map(([field, caption, AcGroupIDs]) =>
          accountField(`GSTMDTO.${field}ID`, `GSTMDTO.${field}Name`, { caption, filter: () => ({ AcGroupIDs }) }),
        ),
      },
    ],
  };

  private readonly commands = this.bar();

  constructor() {
    useKeys({ F8: () => this.OpenSearchDialog() });
  }

  private bar(): Command[] {
    const { device } = this.screen;
    const wide = () => this.known() && !device.isPhone();
    return [
      { caption: 'Save', key: 'F10', icon: 'save', run: () => this.screen.CmdSave_Click() },
      {
        caption: 'Delete GST Class',
        icon: 'delete',
        look: 'bad',
        shown: () => this.known() || device.isPhone(),
        run: () => this.CmdDeleteClass_Click(),
      },
      {
        caption: 'New Class',
        icon: 'create_new_folder',
        shown: () => this.known() || device.isPhone(),
        run: () => this.Clear(),
      },
      { caption: 'New GST Master', shown: wide, run: () => this.CmdNewGSTMaster_Click() },
      { caption: 'Delete GST Master', look: 'bad', shown: wide, run: () => this.CmdDeleteGSTMaster_Click() },
      { caption: 'Create GST Ledgers', shown: wide, run: () => this.CmdCreateLedgers_Click() },
    ];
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

  private begin(letter: string): void {
    this.screen.DTO = live(newClass(letter));
    this.GMData.set([]);
  }

  /** Reads the class whose letter is chosen. A letter without rates begins a class of its own. */
  async FillDetails(): Promise<void> {
    const { screen } = this;
    const letter = screen.DTO.GSTClassName;
    if (!letter) return;
    const reply = await screen.ask(screen.masters.FillGSTMaster(letter), {
      latest: 'GST class',
      refused: async (reason, icon) => {
        if (icon === 'warning') await this.Clear();
        else this.begin(letter);
        await screen.messages.alert(reason, icon);
      },
    });
    if (!reply) return;
    this.begin(letter);
    const rows: GSTDTO[] = reply.GstMasterCombo ?? [];
    const last = rows.at(-1);
    if (!last) return;
    this.GMData.set(rows);
    this.known.set(true);
    screen.DTO.GSTMDTO = copy(last);
    Object.assign(screen.DTO.GSTCDTO, reply.GSTCDTO, { GSTClassID: last.GSTClassID });
    if (!last.GSTMasterID) await screen.messages.alert('Error retrieving GST details.');
  }

  /** F8 opens the list of classes: there is nothing else to search for. */
  OpenSearchDialog(): void {
    const box = this.document.querySelector<HTMLSelectElement>('app-gst-master select');
    box?.focus();
    box?.showPicker();
  }

  CmdNewGSTMaster_Click(): void {
    const { GSTCDTO, GSTClassName } = this.screen.DTO;
    this.screen.DTO.GSTMDTO = { GSTClassID: GSTCDTO.GSTClassID, GSTClassName };
    this.screen.goTo('GSTMDTO.ApplicableFrom');
  }

  /** The server makes the ledgers that the rate still lacks, so they are not asked for here. */
  async CmdCreateLedgers_Click(): Promise<void> {
    const { screen } = this;
    if (!screen.may(screen.id ? 'CanEdit' : 'CanAdd')) return screen.messages.alert('Permission denied.');
    const { GSTMDTO, GSTCDTO } = screen.DTO;
    const reply = await screen.store(async () => screen.masters.CreateGSTClass(GSTMDTO));
    if (!reply) return;
    await this.FillDetails();
    // Only Save stores the mark of the default class.
    screen.DTO.GSTCDTO.IsDefault = GSTCDTO.IsDefault;
  }

  async CmdDeleteGSTMaster_Click(): Promise<void> {
    const { screen } = this;
    const { GSTMDTO } = screen.DTO;
    if (screen.id && this.GMData().length === 1)
      return screen.messages.alert('This class is having only one GST Master.');
    if (!(await this.remove(() => screen.masters.DeleteGSTMaster(GSTMDTO)))) return;
    this.GMData.update((rows) => rows.filter((row) => row.GSTMasterID !== GSTMDTO.GSTMasterID));
    this.CmdNewGSTMaster_Click();
  }

  async CmdDeleteClass_Click(): Promise<void> {
    const { screen } = this;
    const { GSTClassID } = screen.DTO.GSTMDTO;
    if (await this.remove(() => screen.masters.DeleteGSTClass(GSTClassID))) await this.Clear();
  }

  private async remove(call: () => Call): Promise<boolean> {
    const { screen } = this;
    if (!screen.id) await screen.messages.alert('Select the record that needs to be deleted.');
    else if (!screen.may('CanDelete')) await screen.messages.alert('Permission Denied.');
    else if ((await screen.store(async () => call())) !== undefined) {
      screen.messages.notice('Record Deleted Successfully');
      return true;
    }
    return false;
  }
}
