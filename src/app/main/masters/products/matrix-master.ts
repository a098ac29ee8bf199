import { Component } from '@angular/core';
import { MMDTO } from '../../../core/records/masters.ts';
import { flag } from '../../../shared/record-screen/fields.ts';
import { inGrid } from '../../../shared/record-screen/finders.ts';
import type { RecordField } from '../../../shared/record-screen/record-kind.ts';
import { RecordPage } from '../../../shared/record-screen/record-page.ts';
import { RecordScreen } from '../../../shared/record-screen/record-screen.ts';
import { otherSteps } from './matrix-steps.ts';

const slots = Array.from({ length: 10 }, (_, index) => index + 1);

/** Whether goods of this matrix differ by the list in a slot. A slot without a list can't be chosen. */
const slot = (n: number): RecordField<MMDTO> => ({
  path: `Matrix${n}Required`,
  editor: 'flag',
  caption: (_, { lists }) => lists?.[`Matrix${n}Text`] || `Matrix ${n}`,
  locked: (_, { lists }) => !lists?.[`Matrix${n}Text`],
});

/** Keeps the matrices that products can have: which of the matrix lists their goods differ by. */
@Component({
  selector: 'app-matrix-master',
  imports: [RecordPage],
  template: `<app-record-page [screen]="screen" />`,
})
export class MatrixMasterComponent {
  protected readonly screen: RecordScreen<MMDTO> = new RecordScreen<MMDTO>({
    make: MMDTO,
    id: 'MatrixID',
    groups: [
      {
        columns: 10,
        fields: [
          {
            path: 'MatrixName',
            caption: 'Name',
            span: 9,
            placeholder: 'Clothes',
            warning: () =>
              this.lacksLists() ? 'First name what goods differ by, such as size, in Matrix List.' : undefined,
          },
          flag('IsInactive', 'Inactive'),
        ],
      },
      { columns: 10, fields: slots.map(slot) },
    ],
    rules: [['Name is required.', 'MatrixName']],
    load: ({ masters }) => masters.LoadMatrixMasterComboValues(),
    fill: (id, { masters }) => masters.FillMatrixMaster(id),
    taken: ({ MatrixMaster }) => MatrixMaster,
    save: (matrix, { masters }) => masters.SaveMatrixMaster(matrix),
    remove: (matrix, { masters }) => masters.DeleteMatrixMaster(matrix),
    search: inGrid('MatrixMaster'),
    more: otherSteps('ProductMatrixMaster'),
    texts: { missing: 'Error Retrieving Matrix.' },
  });

  private lacksLists(): boolean {
    const { lists } = this.screen;
    return !!lists && !slots.some((n) => lists[`Matrix${n}Text`]);
  }
}
