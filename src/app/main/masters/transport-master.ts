import { Component } from '@angular/core';
import { TransportDTO } from '../../core/records/masters.ts';
import { inList } from '../../shared/record-screen/finders.ts';
import { RecordPage } from '../../shared/record-screen/record-page.ts';
import { RecordScreen } from '../../shared/record-screen/record-screen.ts';

/** Keeps the transporters that vouchers and accounts name for their deliveries. */
@Component({
  selector: 'app-transport-master',
  imports: [RecordPage],
  template: `<app-record-page [screen]="screen" />`,
})
export class TransportMasterComponent {
  protected readonly screen = new RecordScreen<TransportDTO>({
    make: TransportDTO,
    id: 'TransportID',
    groups: [
      {
        columns: 2,
        fields: [
          { path: 'TransportName' },
          { path: 'AliasName' },
          { path: 'TransportGSTNo', caption: 'Transport GST No' },
          { path: 'IsInactive', editor: 'flag' },
          { path: 'Remarks', editor: 'area', span: 2 },
        ],
      },
    ],
    rules: [['Name is required.', 'TransportName']],
    fill: (id, { masters }) => masters.FillTransportDetails(id),
    save: (transport, { masters }) => masters.SaveTransport(transport),
    remove: ({ TransportID }, { masters }) => masters.DeleteTransport(TransportID),
    search: inList('Transport', 'TransportDTO.TransportID'),
    merge: 'Transport',
  });
}
