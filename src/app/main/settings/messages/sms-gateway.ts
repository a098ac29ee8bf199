import { Component } from '@angular/core';
import { SMSDTO } from '../../../core/records/organisation.ts';
import { flag } from '../../../shared/record-screen/fields.ts';
import { inGrid } from '../../../shared/record-screen/finders.ts';
import type { RecordField } from '../../../shared/record-screen/record-kind.ts';
import { RecordPage } from '../../../shared/record-screen/record-page.ts';
import { RecordScreen } from '../../../shared/record-screen/record-screen.ts';
import { outboxHint } from './outbox-hint.ts';

const area = (path: string, caption: string): RecordField => ({ path, caption, editor: 'area', span: 2 });

/** Keeps the accounts through which text messages are sent. */
@Component({
  selector: 'app-sms-setup',
  imports: [RecordPage],
  template: `<app-record-page [screen]="screen" />`,
})
export class SMSSetupComponent {
  protected readonly screen = new RecordScreen<SMSDTO>({
    make: SMSDTO,
    id: 'SMSAccountID',
    groups: [
      {
        columns: 2,
        fields: [
          { path: 'SMSAccountUserName', caption: 'A/c Name', warning: () => outboxHint },
          { path: 'SMSAccountPassword', caption: 'Password', editor: 'password', autocomplete: 'new-password' },
          { path: 'SMSRoute', caption: 'SMS Route', editor: 'select', list: ['ZORVIK_TRANS', 'ZORVIK_PROMO'] },
          { path: 'SMSLength', caption: 'SMS Length', editor: 'select', list: ['160', '320', '480'] },
          { path: 'SenderID' },
          flag('IsDefault', 'Set As Default'),
          area('DefaultHeader', 'Def. Header'),
          area('DefaultFooter', 'Def. Footer'),
          area('Remarks', 'Remarks'),
        ],
      },
    ],
    fill: (id, { masters }) => masters.FillSMSGateway(id),
    taken: ({ SMSGatewayDTO }) => SMSGatewayDTO,
    save: (gateway, { masters }) => masters.SaveSMSGateway(gateway),
    remove: (gateway, { masters }) => masters.DeleteSMSGateway(gateway),
    search: inGrid('SMSGateway'),
  });
}
