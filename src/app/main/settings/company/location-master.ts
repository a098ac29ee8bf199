import { Component } from '@angular/core';
import { LMDTO } from '../../../core/records/organisation.ts';
import type { Company } from '../../../core/records/session.ts';
import { isOn } from '../../../kit/data.ts';
import { chosen, flag } from '../../../shared/record-screen/fields.ts';
import { inGrid } from '../../../shared/record-screen/finders.ts';
import type { RecordField } from '../../../shared/record-screen/record-kind.ts';
import { RecordPage } from '../../../shared/record-screen/record-page.ts';
import { RecordScreen } from '../../../shared/record-screen/record-screen.ts';

/** A switch that makes sense only where the company works with what it is about; some are set by the head office alone. */
const where = (setting: keyof Company, atHeadOffice = false): Pick<RecordField, 'shown'> => ({
  shown: (_, { app: { Company } }) => isOn(Company[setting]) && (!atHeadOffice || isOn(Company.IsHeadOffice)),
});

/** Keeps the places at which the business works. */
@Component({
  selector: 'app-location-master',
  imports: [RecordPage],
  template: `<app-record-page [screen]="screen" />`,
})
export class LocationMasterComponent {
  protected readonly screen = new RecordScreen<LMDTO>({
    make: LMDTO,
    id: 'LocationID',
    groups: [
      {
        columns: 2,
        fields: [
          { path: 'LocationName', caption: 'Name' },
          { path: 'PrintName' },
          { path: 'AliasName', caption: 'Alias' },
          flag('EnableSubLocations', where('EnableSubLocations')),
          flag('IsInactive', 'Inactive'),
          flag('IsFranchise', { shown: (_, { app }) => !isOn(app.Company.EnableLogistics) }),
          flag('IsHeadOffice'),
          flag('CanSync', where('SyncEnabled', true)),
          flag('MaintainSessions', where('EnableSessionsAndDayClosing', true)),
        ],
      },
    ],
    tabs: [
      {
        title: 'Import Options',
        shown: ({ lists, app }) => lists?.LocationCombo?.length && app.Company.BusinessVertical !== 'LOGISTICS',
        groups: [
          {
            columns: 2,
            fields: [
              chosen('ImportLocationID', 'LocationCombo', 'LocationID', 'LocationName', {
                caption: 'Import From',
              }),
              flag('ImportProducts'),
            ],
          },
        ],
      },
    ],
    load: ({ masters }) => masters.LoadLocationMasterComboValues(),
    rules: [['Name is required.', 'LocationName']],
    fill: (id, { masters }) => masters.FillLocationMaster(id),
    taken: ({ LMTable }) => LMTable,
    save: (location, { masters }) => masters.SaveLocation(location),
    renews: true,
    remove: ({ LocationID }, { masters }) => masters.DeleteLocation(LocationID),
    search: inGrid('Location'),
  });
}
