import { Component } from '@angular/core';
import { ComboDTO } from '../../core/records/masters.ts';
import { isOn } from '../../kit/data.ts';
import { chosen, flag, nameFields } from '../../shared/record-screen/fields.ts';
import { inGrid } from '../../shared/record-screen/finders.ts';
import { RecordPage } from '../../shared/record-screen/record-page.ts';
import { RecordScreen } from '../../shared/record-screen/record-screen.ts';

/** Keeps the cost centres to which amounts can be allocated, each filed under a category. */
@Component({
  selector: 'app-cost-center',
  imports: [RecordPage],
  template: `<app-record-page [screen]="screen" />`,
})
export class CostCenterComponent {
  protected readonly screen = new RecordScreen<ComboDTO>({
    make: ComboDTO,
    id: 'ComboID',
    groups: [
      {
        columns: 3,
        fields: [
          chosen('ParentComboID', 'CostCategoryCombo', 'ComboID', 'CostCategory', 'Cost Category'),
          ...nameFields('ComboName', 'PrintName').map((field, index) =>
            index ? field : { ...field, caption: 'Name' },
          ),
          { path: 'AliasName' },
          { path: 'Remarks', editor: 'area', span: 2 },
          flag('IsInactive', 'Inactive'),
        ],
      },
    ],
    rules: [
      ['Name is required.', 'ComboName'],
      ['Select Cost Category.', 'ParentComboID'],
    ],
    load: ({ masters }) => masters.LoadCostCenterComboValues(),
    fill: (id, { masters }) => masters.FillComboMaster(id),
    taken: ({ ComboDTO }) => ComboDTO,
    prepare: (entry, { lists }) => {
      entry.ComboTypeID = lists?.ComboTypeID;
    },
    save: (entry, { masters }) => masters.SaveCostCenter(entry),
    undeletable: (_, { reply }) => isOn(reply?.IsUsed) && 'Cost Center Already Used.',
    remove: (entry, { masters }) => masters.DeleteCostCenter(entry),
    search: inGrid('CostCenter', ({ lists }) => ({ ComboTypeID: lists?.ComboTypeID })),
    texts: { missing: 'Error Retrieving Cost Center.' },
  });
}
