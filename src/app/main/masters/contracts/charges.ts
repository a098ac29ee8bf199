import { inject } from '@angular/core';
import { ReportService } from '../../../core/calls/report-service.ts';
import { saveKey } from '../../../core/calls/save-key.ts';
import { VoucherService } from '../../../core/calls/voucher-service.ts';
import { chargeLists } from '../../../core/constants/contracts.ts';
import { SalesPrices, salesPricesNotSaid } from '../../../core/constants/vocabulary.ts';
import { ContractRecurrenceDTO } from '../../../core/records/organisation.ts';
import { ZeroIfNull } from '../../../core/session/values.ts';
import { monthsAgo, thisDay } from '../../../core/this-day.ts';
import { isOn } from '../../../kit/data.ts';
import { toDate } from '../../../kit/dates.ts';
import { type Column, texts } from '../../../kit/grid/column.ts';
import { bare } from '../../../kit/live.ts';
import type { Command } from '../../../kit/page/command.ts';
import { makeInvoice } from '../../../shared/make-invoice.ts';
import type { Tab } from '../../../shared/record-screen/record-kind.ts';
import { takeOut } from '../../../shared/record-screen/table-rows.ts';
import { type Contract, type ContractScreen, isInner } from './contract-record.ts';

type Charge = ContractRecurrenceDTO;
const rows = 'ContractRecurrenceList';
const title = 'Recurrence Details';

/** Whether the day of a charge is still to come. */
const isAhead = ({ ReminderStartDate }: Charge): boolean => (toDate(ReminderStartDate) ?? 0) > thisDay();

/** Whether prices hold their tax everywhere in the business. Where it is added to them, somebody has to know that charges do. */
const holdsTax = ({ app }: ContractScreen): boolean =>
  ([SalesPrices.WithTax, salesPricesNotSaid] as unknown[]).includes(app.Company.SalesPrices);

/** What a customer is charged under his contract, and the vouchers that are made of it. */
export class Charges {
  private readonly reports = inject(ReportService);
  private readonly vouchers = inject(VoucherService);
  private readonly screen: () => ContractScreen;
  /** Charges that were never saved count down from 0, through all contracts that the screen shows. */
  private nextID = 0;

  constructor(screen: () => ContractScreen) {
    this.screen = screen;
  }

  readonly tab: Tab<Contract> = {
    title,
    shown: isInner,
    groups: [
      {
        columns: 6,
        fields: [
          {
            path: 'ContractDTO.ReportType',
            editor: 'select',
            list: chargeLists,
            finds: true,
            commit: (_, list) => this.load(list),
          },
        ],
      },
    ],
    table: {
      label: 'Recurrences',
      rows,
      columns: (screen) => this.columns(screen),
      grows: true,
      opened: ({ VouID }) => ZeroIfNull(VouID) > 0 && this.reports.ShowVoucher(VouID),
    },
  };

  private columns(screen: ContractScreen): Column<Charge>[] {
    const lookup = (list: string, id: string, name: string) => () => ({ rows: screen.lists?.[list] ?? [], id, name });
    const typed = (field: string, caption: string | undefined, more: Partial<Column<Charge>> = {}): Column<Charge> => ({
      field,
      caption,
      editable: true,
      changed: (charge) => (charge.Changed = true),
      ...more,
    });
    return [
      { field: 'Delete', caption: 'Delete Row', kind: 'button', run: (charge) => this.remove(charge) },
      typed('ChargeType', undefined, { lookup: texts(screen.app.ChargeTypesCombo), width: 92 }),
      typed('ReminderStartDate', 'Start Date', {
        kind: 'date',
        since: monthsAgo(3),
        weight: (charge) => (isAhead(charge) ? undefined : 'bold'),
      }),
      typed('Remarks', 'Description', { width: 200, grows: true }),
      { field: 'DocNo', caption: 'P.InvNo', width: 92 },
      // Once it is billed, the bill says what is due.
      typed('AmountDue', holdsTax(screen) ? 'Amt Due' : 'Amt Due, tax included', {
        kind: 'amount',
        sum: true,
        editable: ({ VouID }) => !ZeroIfNull(VouID),
      }),
      typed('AmountReceived', 'Amt Received', { kind: 'amount', sum: true }),
      typed('CashBankAccountID', 'Receipt Mode', {
        lookup: lookup('CashBankAccountCombo', 'AccountID', 'AliasName'),
        width: 130,
      }),
      typed('ReceiptRemarks', undefined, { width: 118 }),
      typed('Cleared', undefined, { kind: 'flag', put: (charge, on) => this.clear(charge, on) }),
      typed('ClearedByUserID', 'Cleared By', { lookup: lookup('SalesPersonCombo', 'UserID', 'UserName'), width: 96 }),
      typed('ClearedDate', 'Cleared On', { kind: 'date' }),
      typed('HideReminder', 'Hide', { kind: 'flag' }),
    ];
  }

  /** Lists other charges. What is not saved yet stays among them, and what was removed stays away. */
  private async load(list: string): Promise<boolean> {
    const screen = this.screen();
    if (!screen.id) return true;
    const reply = await screen.ask(screen.masters.GetRecurrenceDetails(screen.id, list));
    if (!reply) return false;
    const unsaved = this.all.filter((charge) => isOn(charge.Changed));
    const known = new Set([...screen.removed, ...unsaved.map((charge) => charge.ContractRecurrenceID)]);
    const stored = (bare(reply[rows]) as Charge[]).filter((charge) => !known.has(charge.ContractRecurrenceID));
    screen.DTO[rows] = [...stored, ...unsaved];
    return true;
  }

  private remove(charge: Charge): unknown {
    const screen = this.screen();
    if (screen.locked) return screen.messages.alert('Click Edit to continue.');
    return takeOut(screen, rows, charge, 'ContractRecurrenceID');
  }

  /** A charge whose day is still to come is cleared, or opened again, only on purpose. */
  private async clear(charge: Charge, Cleared: boolean): Promise<void> {
    const { app, messages } = this.screen();
    const before = charge.Cleared;
    charge.Cleared = Cleared;
    const question = 'Recurrence date greater than cleared date.';
    if (isAhead(charge) && !(await messages.confirm(question, 'Do you want to proceed?'))) {
      charge.Cleared = before;
      return;
    }
    if (isOn(app.User.IsSalesPerson)) charge.ClearedByUserID ||= app.User.UserID;
    charge.ClearedDate = thisDay();
  }

  private add(from: Partial<Charge> = {}): void {
    const screen = this.screen();
    const { ContractID, ParentContractID } = screen.DTO.ContractDTO;
    if (ParentContractID) return void screen.messages.alert('New recurrence can be added only in parent contract.');
    const ids = { ContractRecurrenceID: this.nextID--, ContractID, Key: saveKey() };
    const charge = { ...ContractRecurrenceDTO(), ...from, ...ids, Changed: true };
    screen.DTO[rows] = [...this.all, charge];
    screen.cursor.goToRow(title, charge, 'ChargeType');
  }

  private get all(): Charge[] {
    return bare(this.screen().DTO[rows]);
  }

  /** The marked charge; none while another tab is in front. */
  private get current(): Charge | undefined {
    const marked = Array.from(this.screen().tables, (table) => bare(table.current()));
    return this.all.find((charge) => marked.includes(charge));
  }

  private copy(): void {
    const charge = this.current;
    if (!charge) return;
    const { ChargeType, ReminderStartDate, Remarks, AmountDue, HideReminder } = charge;
    this.add({ ChargeType, ReminderStartDate, Remarks, AmountDue, HideReminder });
  }

  private async generate(type: 'Proforma' | 'Sale'): Promise<void> {
    const screen = this.screen();
    const { app, ask, masters, messages, router } = screen;
    const charge = this.current;
    const id = ZeroIfNull(charge?.ContractRecurrenceID);
    if (!charge || id <= 0) return messages.alert('Select the recurrence for which voucher needs to be generated.');
    const VouID = ZeroIfNull(charge.VouID);
    if (VouID > 0 && type === 'Proforma') return messages.alert('Proforma already generated for this recurrence.');
    // Only a proforma goes on as an invoice. The server tells with what else the charge is billed already.
    if (VouID > 0 && charge.VoucherType === 'Proforma') {
      const source = { VouID, VoucherType: 'Proforma', PONo: charge.DocNo };
      return makeInvoice({ app, ask, messages, router, service: this.vouchers }, source);
    }
    const reply = await ask(masters.GenerateVoucherForContractRecurrence(id, type));
    if (!reply) return;
    const question = `${type} generated successfully. Do you want to open voucher?`;
    const [answer] = await Promise.all([messages.choose('Success', ['Yes', 'Cancel'], question), screen.FillDetails()]);
    if (answer === 0 && reply.VouID > 0) await this.reports.ShowVoucher(reply.VouID);
  }

  /** The commands that a contract has for its charges. Only one without a parent has any. */
  readonly commands = (screen: ContractScreen): Command[] => {
    const isOwn = () => isInner(screen) && !screen.device.isPhone() && !screen.DTO.ContractDTO.ParentContractID;
    const isEdited = () => isOwn() && screen.BDTO.ShowSaveButton && screen.id > 0;
    return [
      { caption: 'Add Recurrence', shown: isEdited, run: () => this.add() },
      { caption: 'Copy Recurrence', shown: isEdited, run: () => this.copy() },
      {
        caption: 'Action',
        shown: () => isOwn() && screen.BDTO.ShowEditButton,
        menu: [
          { caption: 'Generate Proforma', run: () => this.generate('Proforma') },
          { caption: 'Generate Invoice', run: () => this.generate('Sale') },
        ],
      },
    ];
  };
}
