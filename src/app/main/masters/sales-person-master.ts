import { Component } from '@angular/core';
import { UADTO, UserDTO } from '../../core/records/organisation.ts';
import type { Field } from '../../kit/form/field.ts';
import { accountField, chosen, nameFields } from '../../shared/record-screen/fields.ts';
import { inGrid } from '../../shared/record-screen/finders.ts';
import { RecordPage } from '../../shared/record-screen/record-page.ts';
import { RecordScreen } from '../../shared/record-screen/record-screen.ts';

interface SalesPerson {
  UserDTO: UserDTO;
  AddressDTO: UADTO;
}

const types = ['All', 'For Sales Only', 'For Purchase Only'].map((Name, ID) => ({ ID, Name }));

/** A select over the names of a list. */
const named = (field: string): Field => ({
  path: `AddressDTO.${field}`,
  editor: 'select',
  list: { from: `${field}Combo`, id: field, name: field },
});

/** Keeps the company's sales persons and agents. Each is a user of the book; what else a user has is kept elsewhere. */
@Component({
  selector: 'app-sales-person-master',
  imports: [RecordPage],
  template: `<app-record-page [screen]="screen" />`,
})
export class SalesPersonMasterComponent {
  protected readonly screen = new RecordScreen<SalesPerson>({
    make: () => ({ UserDTO: UserDTO(), AddressDTO: UADTO() }),
    id: 'UserDTO.UserID',
    groups: [
      {
        fields: [
          ...nameFields('UserDTO.UserName', 'UserDTO.PrintName'),
          { path: 'UserDTO.AliasName' },
          { path: 'UserDTO.MobileNo', editor: 'phone' },
          { path: 'AddressDTO.DoorNo' },
          named('Street'),
          { path: 'AddressDTO.Address1' },
          { path: 'AddressDTO.Address2' },
          named('Area'),
          named('City'),
          named('PostalCode'),
          chosen('UserDTO.SalesPersonType', types, 'ID', 'Name'),
          { path: 'UserDTO.EMail', caption: 'EMail', editor: 'email' },
          chosen('UserDTO.UserGroupID', 'UserGroupCombo', 'ComboID', 'UserGroup'),
          chosen('UserDTO.UserSubGroupID', 'UserSubGroupCombo', 'ComboID', 'UserSubGroup'),
          accountField('UserDTO.AccountID', 'UserDTO.AccountName'),
          { path: 'UserDTO.SpouseName' },
          { path: 'UserDTO.BirthDate', editor: 'date' },
          { path: 'UserDTO.AnniversaryDate', editor: 'date' },
          { path: 'UserDTO.CommissionRate', editor: 'number' },
          { path: 'UserDTO.ApplyCommissionPerPC', caption: 'Apply Commission Per Piece', editor: 'flag' },
          { path: 'UserDTO.Remarks', editor: 'area', span: 2 },
          { path: 'UserDTO.IsInactive', editor: 'flag' },
        ],
      },
    ],
    rules: [['Name is required.', 'UserDTO.UserName']],
    load: ({ masters }) => masters.LoadUserMasterComboValues(),
    fill: (id, { masters }) => masters.FillUserMasterDetails(id),
    taken: ({ UMTable, UATable }) => ({ UserDTO: UMTable, AddressDTO: UATable ?? UADTO() }),
    prepare: ({ UserDTO }) => Object.assign(UserDTO, { IsSalesPerson: true }),
    save: ({ UserDTO, AddressDTO }, { masters }) => masters.SaveUserMaster(UserDTO, AddressDTO, true),
    remove: ({ UserDTO }, { masters }) => masters.DeleteUserMaster(UserDTO.UserID),
    search: inGrid('SalesPerson'),
    merge: 'SalesPerson',
    mergeTitle: 'Merge Sales Person',
    // Editing needs no right here: saving does.
    mayEdit: () => true,
  });
}
