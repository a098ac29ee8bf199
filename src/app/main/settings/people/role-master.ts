import { Component } from '@angular/core';
import { RMDTO } from '../../../core/records/organisation.ts';
import { chosen, flag } from '../../../shared/record-screen/fields.ts';
import { inGrid } from '../../../shared/record-screen/finders.ts';
import type { RecordField } from '../../../shared/record-screen/record-kind.ts';
import { RecordPage } from '../../../shared/record-screen/record-page.ts';
import { RecordScreen } from '../../../shared/record-screen/record-screen.ts';
import { PickBox } from '../../../shared/pick-box.ts';

/** What a role may work with; nothing chosen stands for everything. */
const several = (path: string, caption: string, kind: string): RecordField => ({
  path,
  caption,
  kind,
  several: true,
  editor: PickBox,
  placeholder: 'All',
  span: 2,
});

/** Keeps the roles that people work in, and which accounts and voucher types each of them works with. */
@Component({
  selector: 'app-role-master',
  imports: [RecordPage],
  template: `<app-record-page [screen]="screen" />`,
})
export class RoleMasterComponent {
  protected readonly screen = new RecordScreen<RMDTO>({
    make: RMDTO,
    id: 'RoleID',
    groups: [
      {
        columns: 2,
        fields: [
          { path: 'RoleName' },
          chosen('ParentRoleID', 'RoleMasterCombo', 'RoleID', 'RoleName', 'Parent Role'),
          several('SelectedAccountNames', 'Accounts', 'AccountName'),
          {
            ...several('SelectedAccountGroupNames', 'Account Groups', 'AccountGroup'),
            warning: ({ SelectedAccountNames, SelectedAccountGroupNames }) =>
              SelectedAccountNames || SelectedAccountGroupNames
                ? 'Whoever works with an account sees all that is posted to it: with Cash, all that was paid from it.'
                : undefined,
          },
          several('SelectedVoucherTypeNames', 'Voucher Types', 'VoucherType'),
          flag('IsInactive', { caption: 'Inactive', span: 2 }),
          { path: 'Remarks', editor: 'area', span: 2 },
        ],
      },
    ],
    load: ({ masters }) => masters.LoadRoleMasterComboValues(),
    rules: [['Name is required.', 'RoleName']],
    fill: (id, { masters }) => masters.FillRoleMaster(id),
    save: (role, { masters }) => masters.SaveRoleMaster(role),
    remove: ({ RoleID }, { masters }) => masters.DeleteRoleMaster(RoleID),
    search: inGrid('RoleMaster'),
  });
}
