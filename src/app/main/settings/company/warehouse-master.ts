import { Component } from '@angular/core';
import { WarehouseDTO } from '../../../core/records/organisation.ts';
import type { Data } from '../../../kit/data.ts';
import { chosen, flag, idleWithout, nameFields } from '../../../shared/record-screen/fields.ts';
import { inGrid } from '../../../shared/record-screen/finders.ts';
import { RecordPage } from '../../../shared/record-screen/record-page.ts';
import { RecordScreen } from '../../../shared/record-screen/record-screen.ts';

const [name, printName] = nameFields('WarehouseName', 'PrintName');
const locations = (lists: Data | undefined): Data[] => lists?.LocationCombo ?? [];
const findInLocation = inGrid('Warehouse', ({ DTO }) => ({ LocationIDs: String(DTO.LocationID) }));

/** Keeps the warehouses of each location. */
@Component({
  selector: 'app-warehouse-master',
  imports: [RecordPage],
  template: `<app-record-page [screen]="screen" />`,
})
export class WarehouseMasterComponent {
  protected readonly screen = new RecordScreen<WarehouseDTO>({
    make: WarehouseDTO,
    id: 'WarehouseID',
    groups: [
      {
        columns: 3,
        fields: [
          chosen('LocationID', 'LocationCombo', 'LocationID', 'LocationName', {
            required: true,
            finds: true,
            // The cursor begins here, so the field is there before the lists are.
            shown: (_, { app }) => Number(app.Company.LocationCount) > 1,
          }),
          { ...name, ...idleWithout('EnableMultipleWarehouse') },
          printName,
          chosen('ParentWarehouseID', 'WarehouseCombo', 'WarehouseID', 'WarehouseName'),
          flag('IsInactive', 'Inactive'),
          flag('IsDamageWarehouse', 'Damage Warehouse'),
          flag('SetAsDefault'),
          { path: 'Remarks', editor: 'area', span: 3 },
        ],
      },
    ],
    load: ({ masters }) => masters.LoadWarehouseComboValues(),
    loaded: (warehouse, { lists }) => {
      const [only, another] = locations(lists);
      if (only && !another) warehouse.LocationID = only.LocationID;
    },
    rules: [['Name is required.', 'WarehouseName']],
    fill: (id, { masters }) => masters.FillWarehouseDetails(id),
    save: (warehouse, { masters }) => masters.SaveWarehouse(warehouse),
    remove: ({ WarehouseID }, { masters }) => masters.DeleteWarehouse(WarehouseID),
    merge: 'Warehouse',
    mergeTitle: 'Merge Warehouses',
    search: async (screen, typed) => {
      if (screen.DTO.LocationID > 0) return findInLocation(screen, typed);
      return void (await screen.messages.alert('Please select location to proceed'));
    },
  });
}
