import { Component, inject } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { idOf } from '../../core/constants/screens.ts';
import { ComboDTO } from '../../core/records/masters.ts';
import type { Company } from '../../core/records/session.ts';
import { AppService } from '../../core/session/app-service.ts';
import { type Data, isOn, words } from '../../kit/data.ts';
import { nameFields } from '../../shared/record-screen/fields.ts';
import { inGrid } from '../../shared/record-screen/finders.ts';
import type { RecordField } from '../../shared/record-screen/record-kind.ts';
import { RecordPage } from '../../shared/record-screen/record-page.ts';
import { RecordScreen } from '../../shared/record-screen/record-screen.ts';

/** Lists whose route names no kind. */
const kinds: Data = { [idOf('FreightMaster')]: 'Freight', [idOf('MergeBanks')]: 'BankName' };

/** What an entry is called where its list says more than people do. */
const names: Record<string, string> = {
  CostCategory: 'Category',
  ProductGroup: 'Group Name',
  ProductCategory: 'Category Name',
  ProductBrand: 'Brand Name',
  ProjectTaskCategory: 'Category',
  ProjectTaskPriority: 'Priority',
};

/** What entries may hold beside their names. */
const details: readonly RecordField[] = [
  {
    path: 'HSNCodeID',
    editor: 'select',
    list: { from: 'HSNCodeCombo', id: 'ComboID', name: 'HSNCode' },
  },
  {
    path: 'TaxClassID',
    editor: 'select',
    list: { from: 'GSTClassesCombo', id: 'GSTClassID', name: 'GSTClass' },
  },
  { path: 'Remarks', editor: 'area', span: 2 },
  {
    path: 'SMSTemplateID',
    editor: 'select',
    list: { from: 'TaskPriorityCombo', id: 'ComboID', name: 'ProjectTaskPriority' },
  },
  { path: 'CommissionPercentage', editor: 'number' },
  { path: 'CommissionValue', editor: 'number' },
];

/** Which of the details a list has, with their captions. */
const captions: Record<string, Record<string, string | undefined>> = {
  ProductGroup: { HSNCodeID: 'HSN Code', TaxClassID: 'GST Class' },
  ProductCategory: { CommissionPercentage: 'Disc. %' },
  ProjectTaskCategory: { SMSTemplateID: 'Priority', CommissionPercentage: 'Points' },
  ProjectTaskPriority: { CommissionPercentage: 'Points', CommissionValue: 'Hours' },
  ProductBrand: { CommissionPercentage: 'Comm %' },
  CommodityCode: { TaxClassID: undefined },
  HSNCode: { TaxClassID: 'GST Class' },
};

const [name, printName] = nameFields('ComboName', 'PrintName');

function detailsOf(kind: string, company: Company): RecordField[] {
  const taxed = kind !== 'ProductGroup' || isOn(company.EnableGST);
  const own: Record<string, string | undefined> = { Remarks: undefined, ...(taxed && captions[kind]) };
  return details.filter(({ path }) => path in own).map((field) => ({ ...field, caption: own[field.path] }));
}

/** Keeps one of the lookup lists from which other screens pick; the route tells which. */
@Component({
  selector: 'app-combo-master',
  imports: [RecordPage],
  template: `<app-record-page [screen]="screen" />`,
})
export class ComboMasterComponent {
  private readonly route = inject(ActivatedRoute).snapshot.data;
  private readonly ComboType: string = this.route.ComboType ?? kinds[this.route.ScreenID];

  protected readonly screen = new RecordScreen<ComboDTO>({
    make: ComboDTO,
    id: 'ComboID',
    groups: [
      {
        columns: 2,
        fields: [
          { ...name, caption: names[this.ComboType] ?? words(this.ComboType) },
          printName,
          { path: 'AliasName' },
          { path: 'IsInactive', editor: 'flag' },
          ...detailsOf(this.ComboType, inject(AppService).Company),
        ],
      },
    ],
    rules: [['Name is required.', 'ComboName']],
    load: ({ masters, ScreenID }) => masters.LoadComboValues(ScreenID, this.ComboType),
    fill: (id, { masters }) => masters.FillComboMaster(id),
    taken: (reply) => reply.ComboDTO,
    prepare: (entry, { lists }) => {
      entry.ComboTypeID = lists?.ComboTypeID;
      entry.PrintName ||= entry.ComboName;
    },
    save: (entry, { masters }) => masters.SaveCombo(entry, this.ComboType),
    remove: ({ ComboID }, { masters }) => masters.DeleteCombo(ComboID, this.ComboType),
    search: inGrid(this.ComboType, ({ lists }) => ({ ComboTypeID: lists?.ComboTypeID })),
    merge: this.ComboType,
  });
}
