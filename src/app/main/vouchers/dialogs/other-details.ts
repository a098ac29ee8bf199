import { Component, ElementRef, inject } from '@angular/core';
import type { BMDDTO } from '../../../core/records/voucher.ts';
import type { SaidPath } from '../../../core/voucher-fields.ts';
import { toDate } from '../../../kit/dates.ts';
import { DIALOG, type DialogHandle } from '../../../kit/dialog/dialog.ts';
import { Messages } from '../../../kit/dialog/messages.ts';
import type { Field, Group } from '../../../kit/form/field.ts';
import { enterEditor, Form } from '../../../kit/form/form.ts';
import { Keys } from '../../../kit/keys.ts';
import type { Command } from '../../../kit/page/command.ts';
import { Commands } from '../../../kit/page/commands.ts';
import type { OtherDetailsQuestion } from '../engine/questions.ts';
import { tellUnread } from '../engine/unread.ts';
import { useNextCode } from '../page/scanned.ts';

/** Only fields that are stored from there. */
type Detail = SaidPath<'items'> extends infer Path ? (Path extends `BMDDTO.${infer Name}` ? Name : never) : never;
type DetailField = Field<BMDDTO> & { path: Detail };

/** What the tax return tells of an export. */
const customsPapers: DetailField[] = [
  { path: 'PortCode', length: 6 },
  { path: 'ShippingBillNo', caption: 'Shipping Bill' },
  { path: 'ShippingBillDate', caption: 'Shp.Bill Dt', editor: 'date' },
];

const otherDetails = ({
  transports,
  date,
  isExport,
}: OtherDetailsQuestion): (Group<BMDDTO> & { fields: DetailField[] })[] => [
  {
    caption: 'Other Details',
    fields: [
      { path: 'LRNo', caption: 'LR No' },
      { path: 'LRDate', caption: 'LR.Dt', editor: 'date' },
      {
        path: 'TransportID',
        caption: 'Transport',
        editor: 'select',
        list: { from: transports, id: 'TransportID', name: 'TransportName' },
        span: 2,
        commit: (details, id) => {
          // A number that was typed by hand stays when the transporter is taken out.
          const transport = transports.find(({ TransportID }) => TransportID === id);
          if (transport) details.TransportGST = transport.TransportGSTNo ?? '';
        },
      },
      { path: 'Cases' },
      { path: 'eWayBillNo', caption: 'EWay #' },
      { path: 'TransportGST', caption: 'Trans GST' },
      { path: 'DocumentsThrough', caption: 'Doc.Thru' },
      { path: 'FreightToPayPaid', caption: 'Freight', editor: 'select', list: ['To Pay', 'Paid'] },
      { path: 'FreightAmount', caption: 'Frgt Amt', editor: 'amount' },
      { path: 'VehicleNo' },
      { path: 'DueDays', caption: 'Crdt Days', editor: 'number' },
      {
        path: 'DueDate',
        editor: 'date',
        since: () => date,
        refused: (_, due) => (due && toDate(date)! > due ? 'The voucher is of a later day' : undefined),
        // Whoever has to pay on the day of his bill has no credit.
        commit: (details, due) => {
          if (due && !(toDate(due)! > toDate(date)!)) details.DueDays = 0;
        },
      },
      { path: 'PONo', caption: 'PO No' },
      { path: 'PODate', caption: 'PO.Dt', editor: 'date' },
      { path: 'DCNo', caption: 'DC No' },
      { path: 'DCDate', caption: 'DC.Dt', editor: 'date' },
      { path: 'Reference', caption: 'Enq.Ref' },
      ...(isExport ? customsPapers : []),
    ],
  },
];

/** How the goods travel, and the papers that belong to them. What is typed is in the voucher at once. */
@Component({
  selector: 'app-other-details',
  imports: [Commands, Form],
  template: `
    <kit-form [groups]="groups" [record]="dialog.data.details" [locked]="dialog.data.locked" />
    <kit-commands [commands]="commands" />
  `,
  styleUrl: './dialog.css',
})
export class OtherDetailsDialog {
  protected readonly dialog = inject<DialogHandle<OtherDetailsQuestion, true>>(DIALOG);
  private readonly element: HTMLElement = inject(ElementRef).nativeElement;
  private readonly messages = inject(Messages);
  protected readonly groups = otherDetails(this.dialog.data);
  protected readonly commands: Command[] = [
    { caption: 'Proceed', key: 'F5', otherKey: 'F10', icon: 'done', run: () => this.Proceed() },
    { caption: 'Cancel', key: 'Escape', icon: 'cancel', run: () => this.dialog.cancel() },
  ];

  constructor() {
    const { missing } = this.dialog.data;
    useNextCode(inject(Keys), () => this.Proceed());
    if (missing) this.dialog.start = () => enterEditor(this.element.querySelector(`[name="${missing}"]`)!);
  }

  private Proceed(): void {
    if (!tellUnread(this.messages)) this.dialog.proceed(true);
  }
}
