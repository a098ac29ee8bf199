import { Component } from '@angular/core';
import { ComboDTO } from '../../../core/records/masters.ts';
import { isOn } from '../../../kit/data.ts';
import { chosen, number } from '../../../shared/record-screen/fields.ts';
import { inGrid } from '../../../shared/record-screen/finders.ts';
import { RecordPage } from '../../../shared/record-screen/record-page.ts';
import { RecordScreen } from '../../../shared/record-screen/record-screen.ts';

const find = inGrid('MatrixDetails', ({ DTO }) => ({ ComboTypeID: DTO.ComboTypeID }));

/** Keeps the values of each matrix list, such as the sizes and the colours that there are. */
@Component({
  selector: 'app-matrix-details',
  imports: [RecordPage],
  template: `<app-record-page [screen]="screen" />`,
})
export class MatrixDetailsComponent {
  protected readonly screen = new RecordScreen<ComboDTO>({
    make: ComboDTO,
    id: 'ComboID',
    groups: [
      {
        columns: 3,
        fields: [
          { ...chosen('ComboTypeID', 'MatrixDefinitionCombo', 'ComboTypeID', 'ComboType', 'Matrix Name'), finds: true },
          { path: 'ComboName', caption: 'Name' },
          number('CommissionValue'),
          { path: 'Remarks', editor: 'area', span: 3 },
        ],
      },
    ],
    rules: [
      ['Name is required.', 'ComboName'],
      ['Select Matrix Name.', 'ComboTypeID'],
    ],
    load: ({ masters }) => masters.LoadMatrixDetailsComboValues(),
    fill: (id, { masters }) => masters.FillMatrixDetails(id),
    taken: ({ ComboDTO }) => ComboDTO,
    save: (value, { masters }) => masters.SaveMatrixDetails(value),
    undeletable: (_, { reply }) => isOn(reply?.IsUsed) && 'Matrix Details Already Used.',
    remove: (value, { masters }) => masters.DeleteMatrixDetails(value),
    search: async (screen, typed) => {
      if (screen.DTO.ComboTypeID) return find(screen, typed);
      await screen.messages.alert('Select Matrix Name.');
      return undefined;
    },
    texts: { missing: 'Error Retrieving Matrix Details.' },
  });
}
