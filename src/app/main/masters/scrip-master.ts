import { Component } from '@angular/core';
import { ScripMasterDTO } from '../../core/records/masters.ts';
import { flag, number } from '../../shared/record-screen/fields.ts';
import { inGrid } from '../../shared/record-screen/finders.ts';
import { RecordPage } from '../../shared/record-screen/record-page.ts';
import { RecordScreen } from '../../shared/record-screen/record-screen.ts';

/** Keeps share scrips: listed shares with their codes at the exchanges and their closing rate. */
@Component({
  selector: 'app-scrip-master',
  imports: [RecordPage],
  template: `<app-record-page [screen]="screen" />`,
})
export class ScripMasterComponent {
  protected readonly screen = new RecordScreen<ScripMasterDTO>({
    make: ScripMasterDTO,
    id: 'ScripID',
    groups: [
      {
        columns: 2,
        fields: [
          { path: 'ScripName', span: 2 },
          { path: 'BSECode' },
          { path: 'NSECode' },
          number('ClosingRate'),
          { path: 'Remarks', editor: 'area', span: 2 },
          flag('IsInactive', 'Inactive'),
        ],
      },
    ],
    rules: [['Name is required.', 'ScripName']],
    fill: (ScripID, { masters }) => masters.FillScrip({ ScripID }),
    save: (scrip, { masters }) => masters.SaveScrip(scrip),
    remove: (scrip, { masters }) => masters.DeleteScrip(scrip),
    search: inGrid('Scrip'),
  });
}
