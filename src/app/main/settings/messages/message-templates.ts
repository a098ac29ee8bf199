import { Component } from '@angular/core';
import { CommunicationDTO } from '../../../core/records/organisation.ts';
import { flag } from '../../../shared/record-screen/fields.ts';
import { inGrid } from '../../../shared/record-screen/finders.ts';
import { RecordPage } from '../../../shared/record-screen/record-page.ts';
import { RecordScreen } from '../../../shared/record-screen/record-screen.ts';

/** Keeps the texts that go out by SMS and e-mail, and to whom. */
@Component({
  selector: 'app-sms-template',
  imports: [RecordPage],
  template: `<app-record-page [screen]="screen" />`,
})
export class SMSTemplateComponent {
  protected readonly screen = new RecordScreen<CommunicationDTO>({
    make: CommunicationDTO,
    id: 'CommunicationScreenID',
    groups: [
      {
        columns: 2,
        fields: [
          {
            path: 'TemplateName',
            caption: 'Template',
            warning: () => 'Templates are only kept: no message is written by them.',
          },
          { path: 'ScreenName', caption: 'Screen' },
        ],
      },
      {
        columns: 4,
        fields: [
          { path: 'Action', editor: 'select', list: ['Send SMS', 'Send Email'] },
          flag('AskConfirmation', 'Confirmation'),
          flag('AttachPDF', 'Attach PDF'),
          flag('IsInactive', 'Inactive'),
        ],
      },
      {
        caption: 'Send To',
        columns: 5,
        fields: [
          flag('SendToAdmin', 'Admin'),
          flag('SendToAccount', 'Account'),
          flag('SendToEmployee', 'Salesperson'),
          flag('SendToUser', 'User'),
          flag('SendToSupervisor', 'Supervisor'),
        ],
      },
      { columns: 1, fields: [{ path: 'Template', caption: 'Message', editor: 'area' }] },
    ],
    fill: (id, { masters }) => masters.FillCommunicationScreen(id),
    save: (template, { masters }) => masters.SaveCommunicationScreen(template),
    remove: ({ CommunicationScreenID }, { masters }) => masters.DeleteCommunicationScreen(CommunicationScreenID),
    search: inGrid('SMSCommunication'),
  });
}
