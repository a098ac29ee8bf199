import { Component } from '@angular/core';
import { AGDTO } from '../../core/records/masters.ts';
import { isEmpty, isOn } from '../../kit/data.ts';
import { inList } from '../../shared/record-screen/finders.ts';
import { RecordPage } from '../../shared/record-screen/record-page.ts';
import { RecordScreen } from '../../shared/record-screen/record-screen.ts';

/** Groups of the system keep their name and their place. */
const ofSystem = ({ IsFixed }: AGDTO) => isOn(IsFixed);

/** Keeps the tree of groups under which every account is filed. */
@Component({
  selector: 'app-account-group-master',
  imports: [RecordPage],
  template: `<app-record-page [screen]="screen" />`,
})
export class AccountGroupMasterComponent {
  protected readonly screen = new RecordScreen<AGDTO>({
    make: AGDTO,
    id: 'GroupID',
    groups: [
      {
        columns: 2,
        fields: [
          { path: 'GroupName', locked: ofSystem },
          {
            path: 'ParentGroupID',
            caption: 'Parent Group',
            editor: 'select',
            locked: ofSystem,
            list: { from: 'AccountGroupCombo', id: 'GroupID', name: 'GroupName' },
          },
          { path: 'IsAddressRequired', editor: 'flag' },
          { path: 'IsTradingRequired', editor: 'flag' },
          { path: 'Remarks', editor: 'area', span: 2 },
        ],
      },
    ],
    rules: [
      ['Name is required.', 'GroupName'],
      [
        'Parent Group is required.',
        'ParentGroupID',
        ({ ParentGroupID, IsFixed }) => isEmpty(ParentGroupID) && !isOn(IsFixed),
      ],
    ],
    load: ({ masters }) => masters.LoadAccountGroupComboValues(),
    fill: (id, { masters }) => masters.FillAccountGroupDetails(id),
    save: (group, { masters }) => masters.SaveAccountGroup(group),
    remove: ({ GroupID }, { masters }) => masters.DeleteAccountGroup(GroupID),
    search: inList('Account Groups', 'AccountDTO.GroupID'),
  });
}
