import { Component } from '@angular/core';
import { ComboDTO } from '../../../core/records/masters.ts';
import { isOn } from '../../../kit/data.ts';
import { chosen, number } from '../../../shared/record-screen/fields.ts';
import { inGrid } from '../../../shared/record-screen/finders.ts';
import { RecordPage } from '../../../shared/record-screen/record-page.ts';
import { RecordScreen } from '../../../shared/record-screen/record-screen.ts';
import { otherSteps } from './matrix-steps.ts';

const find = inGrid('MatrixDetails', ({ DTO }) => ({ ComboTypeID: DTO.ComboTypeID }));

/** Keeps the values of each matrix list, such as the sizes and the colours that there are. */
@Component({
  selector: 'app-matrix-details',
  imports: [RecordPage],
  template: `<app-record-page [screen]="screen" />`,
})
export class MatrixDetailsComponent {
  protected readonly screen = new RecordScreen<ComboDTO>({
    // Sizes are typed one after the other: the next one belongs to the same list.
    make: ({ DTO }) => ({ ...ComboDTO(), ComboTypeID: DTO?.ComboTypeID }),
    id: 'ComboID',
    groups: [
      {
        columns: 3,
        fields: [
          { ...chosen('ComboTypeID', 'MatrixDefinitionCombo', 'ComboTypeID', 'ComboType', 'Matrix Name'), finds: true },
          { path: 'ComboName', caption: 'Name', placeholder: 'XL' },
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
    more: otherSteps('ProductMatrixDetails'),
    texts: { missing: 'Error Retrieving Matrix Details.' },
  });
}
