import { Component } from '@angular/core';
import { ProjectDTO } from '../../../core/records/organisation.ts';
import { Ticks } from '../../../kit/form/ticks.ts';
import { chosen, flag } from '../../../shared/record-screen/fields.ts';
import { inGrid } from '../../../shared/record-screen/finders.ts';
import { RecordPage } from '../../../shared/record-screen/record-page.ts';
import { RecordScreen } from '../../../shared/record-screen/record-screen.ts';

interface Project {
  ProjectDTO: ProjectDTO;
  /** The ids of the task categories from which the project's tasks choose. */
  SelectedCategories: number[];
}

/** Keeps the projects to which the tasks of customers are assigned. */
@Component({
  selector: 'app-project-master',
  imports: [RecordPage],
  template: `<app-record-page [screen]="screen" />`,
})
export class ProjectMasterComponent {
  protected readonly screen = new RecordScreen<Project>({
    make: () => ({ ProjectDTO: ProjectDTO(), SelectedCategories: [] }),
    id: 'ProjectDTO.ProjectID',
    groups: [
      {
        fields: [
          { path: 'ProjectDTO.ProjectName', caption: 'Name' },
          { path: 'ProjectDTO.StartDate', editor: 'date' },
          { path: 'ProjectDTO.Description' },
          chosen('ProjectDTO.OwnerUserID', 'SalesPersonCombo', 'UserID', 'UserName', 'Owner'),
          {
            path: 'SelectedCategories',
            caption: 'Categories:',
            editor: Ticks,
            placeholder: 'Select Categories...',
            list: { from: 'TaskCategoryCombo', id: 'ComboID', name: 'ProjectTaskCategory' },
            span: 4,
          },
          flag('ProjectDTO.IsPrivate'),
          flag('ProjectDTO.IsInActive', 'Inactive'),
        ],
      },
    ],
    rules: [['Name is required.', 'ProjectDTO.ProjectName']],
    load: ({ masters }) => masters.LoadProjectMasterComboValues(),
    fill: (id, { masters }) => masters.FillProjectMaster(id),
    taken: ({ PTTable, SelectedSubgroupIDs }) => ({ ProjectDTO: PTTable, SelectedCategories: SelectedSubgroupIDs }),
    prepare: ({ ProjectDTO, SelectedCategories }) => {
      ProjectDTO.ProjectCategories = SelectedCategories.join();
    },
    save: ({ ProjectDTO }, { masters }) => masters.SaveProjectMaster(ProjectDTO),
    remove: ({ ProjectDTO }, { masters }) => masters.DeleteProjectMaster(ProjectDTO.ProjectID),
    search: inGrid('ProjectMaster'),
  });
}
