import { Component } from '@angular/core';
import type { Data } from '../../../kit/data.ts';
import { chosen } from '../../../shared/record-screen/fields.ts';
import { RecordPage } from '../../../shared/record-screen/record-page.ts';
import { RecordScreen } from '../../../shared/record-screen/record-screen.ts';

/** The hours of the week at one location. */
interface Hours {
  LocationID: number;
  Days: Data[];
}

/** "9", "930" and "9.30" are times of day too. Anything else is no time, and answers undefined. */
function timeOfDay(text: unknown): string | undefined {
  const [, hours, minutes = '0'] = /^\s*(\d{1,2})(?:[:. ]?(\d{2}))?\s*$/.exec(String(text ?? '')) ?? [];
  if (hours === undefined || Number(hours) > 23 || Number(minutes) > 59) return undefined;
  return `${hours.padStart(2, '0')}:${minutes.padStart(2, '0')}`;
}

const time = (field: string, caption: string) => ({
  field,
  caption,
  width: 110,
  editable: true,
  put: (day: Data, typed: unknown) => (day[field] = typed ? (timeOfDay(typed) ?? day[field]) : ''),
});

/** Keeps the business hours of each location. */
@Component({
  selector: 'app-session-timings',
  imports: [RecordPage],
  template: `<app-record-page [screen]="screen" />`,
})
export class SessionTimingsComponent {
  protected readonly screen = new RecordScreen<Hours>({
    make: () => ({ LocationID: 0, Days: [] }),
    single: true,
    groups: [
      {
        columns: 2,
        fields: [
          chosen('LocationID', 'LocationCombo', 'LocationID', 'LocationName', {
            caption: 'Location Name',
            list: { from: 'LocationCombo', id: 'LocationID', name: 'LocationName', always: true },
            shown: (_, { lists }) => (lists?.LocationCombo ?? []).length > 1,
            finds: true,
            commit: (_, location, screen) => screen.turnTo(location),
          }),
        ],
      },
    ],
    panes: [
      {
        title: 'Appointments are offered within these hours.',
        table: {
          label: 'Business Hours',
          rows: 'Days',
          columns: [
            { field: 'DayName', caption: 'Day', width: 160 },
            time('StartTime', 'Opens'),
            time('EndTime', 'Closes'),
          ],
          enter: 'along',
        },
      },
    ],
    load: ({ masters }) => masters.LoadBusinessHoursComboValues(),
    key: ({ LocationID }) => LocationID,
    fill: (location, { masters }) => masters.FillBusinessHoursDetails(location),
    taken: (rows: Data[]) => ({ LocationID: rows[0]?.LocationID, Days: rows }),
    save: ({ Days }, { masters }) => masters.SaveBusinessHours(Days),
    begin: (screen) => screen.FillDetails(screen.app.Company.LocationID),
    texts: { saved: 'Details Saved Successfully' },
  });
}
