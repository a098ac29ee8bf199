import { Component } from '@angular/core';
import { CTypeDTO } from '../../../core/records/masters.ts';
import { inGrid } from '../../../shared/record-screen/finders.ts';
import { RecordPage } from '../../../shared/record-screen/record-page.ts';
import { RecordScreen } from '../../../shared/record-screen/record-screen.ts';
import { otherSteps } from './matrix-steps.ts';

/** Keeps the ways in which the goods of a product differ, such as size and colour. */
@Component({
  selector: 'app-matrix-list',
  imports: [RecordPage],
  template: `<app-record-page [screen]="screen" />`,
})
export class MatrixListComponent {
  protected readonly screen = new RecordScreen<CTypeDTO>({
    make: () => ({ ...CTypeDTO(), Remarks: '' }),
    id: 'ComboTypeID',
    groups: [
      {
        columns: 2,
        fields: [
          { path: 'ComboType', caption: 'Name', placeholder: 'Size' },
          { path: 'Remarks', editor: 'area', span: 2 },
        ],
      },
    ],
    rules: [['Name is required.', 'ComboType']],
    fill: (id, { masters }) => masters.FillMatrixList(id),
    taken: ({ MatrixList }) => MatrixList,
    save: (list, { masters }) => masters.SaveMatrixList(list),
    remove: (list, { masters }) => masters.DeleteMatrixList(list),
    search: inGrid('MatrixList'),
    more: otherSteps('ProductMatrixLists'),
    texts: { missing: 'Error Retrieving Matrix List.' },
  });
}
