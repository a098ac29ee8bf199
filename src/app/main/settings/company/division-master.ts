import { Component } from '@angular/core';
import { DivDTO } from '../../../core/records/organisation.ts';
import { flag, idleWithout } from '../../../shared/record-screen/fields.ts';
import { inGrid } from '../../../shared/record-screen/finders.ts';
import { RecordPage } from '../../../shared/record-screen/record-page.ts';
import { RecordScreen } from '../../../shared/record-screen/record-screen.ts';

/** Keeps the divisions to which people and products belong. */
@Component({
  selector: 'app-division-master',
  imports: [RecordPage],
  template: `<app-record-page [screen]="screen" />`,
})
export class DivisionMasterComponent {
  protected readonly screen = new RecordScreen<DivDTO>({
    make: DivDTO,
    id: 'DivisionID',
    groups: [
      {
        columns: 2,
        fields: [
          { path: 'DivisionName', ...idleWithout('EnableDivisions') },
          { path: 'PrintName' },
          { path: 'AliasName', caption: 'Alias' },
          flag('IsInactive', 'Inactive'),
          { path: 'Remarks', editor: 'area', span: 2 },
        ],
      },
    ],
    rules: [['Name is required.', 'DivisionName']],
    fill: (id, { masters }) => masters.FillDivision(id),
    save: (division, { masters }) => masters.SaveDivision(division),
    remove: ({ DivisionID }, { masters }) => masters.DeleteDivision(DivisionID),
    search: inGrid('Division'),
  });
}
