import type { AskOptions } from '../../../core/ask.ts';
import { saveKey } from '../../../core/calls/save-key.ts';
import { PTDTO, TaskResponseDTO } from '../../../core/records/organisation.ts';
import { ZeroIfNull } from '../../../core/session/values.ts';
import { thisMoment } from '../../../core/this-day.ts';
import type { Data } from '../../../kit/data.ts';
import type { Column } from '../../../kit/grid/column.ts';
import type { GridChoice } from '../../../shared/dialogs/searches.ts';
import { PickBox } from '../../../shared/pick-box.ts';
import { chosen } from '../../../shared/record-screen/fields.ts';
import type { Part, RecordGroup } from '../../../shared/record-screen/record-kind.ts';
import type { RecordScreen } from '../../../shared/record-screen/record-screen.ts';

/** A task with its responses, as the server tells them. */
export interface Task extends Data {
  /** The number of a task to be shown. It becomes the task's own only when there is such a task. */
  Search?: number;
  PTDTO: PTDTO;
  PTRCombo: TaskResponseDTO[];
  /** Earlier tasks of the customer, for a new one. */
  ReportData: Data[];
  /** What this task can choose from. */
  ProjectMasterCombo: Data[];
  TaskCategoryCombo: Data[];
}
export type TaskScreen = RecordScreen<Task>;

/** A task that is being written by somebody, with room for a first response. */
export function newTask(UserID: number): Task {
  const now = thisMoment();
  const blank = { ...TaskResponseDTO(), RespondedByUserID: UserID, ResponseDateTime: now, Key: saveKey() };
  return {
    PTDTO: { ...PTDTO(), CreatedDateTime: now, CreatedByUserID: UserID, Key: saveKey() },
    PTRCombo: [blank],
    ReportData: [],
    ProjectMasterCombo: [],
    TaskCategoryCombo: [],
  };
}

/** The customer of the contract and whom to ask there, and what was done for him before. */
async function takeContract(task: Task, choice: GridChoice | undefined, { ask, masters }: TaskScreen): Promise<void> {
  const ContractID = choice?.ID ?? 0;
  Object.assign(task.PTDTO, { ContractID, ContractDetails: choice?.Description ?? '', AccountID: 0 });
  const told = ContractID ? await ask(masters.GetProjectTaskContractDetails(ContractID)) : undefined;
  if (!told) return;
  const { AccountID, QueryContactPerson, QueryEMail, QueryMobileNo } = told.AMDTO;
  const contact = { TaskContact: QueryContactPerson, TaskEmailID: QueryEMail, TaskMobileNo: QueryMobileNo };
  Object.assign(task.PTDTO, { AccountID, ...contact });
  task.ReportData = told.ReportData ?? [];
}

/** Another project has other categories. The chosen one stays until the person chooses again. */
async function takeProject(task: Task, ProjectID: number, { ask, masters }: TaskScreen): Promise<void> {
  const reply = await ask(masters.OnProjectChange(ProjectID));
  if (!reply) return;
  const own = task.TaskCategoryCombo.find(({ ComboID }) => ComboID === task.PTDTO.TaskCategoryID);
  const others = reply.TaskCategoryCombo.filter(({ ComboID }: Data) => ComboID !== own?.ComboID);
  task.TaskCategoryCombo = own ? [own, ...others] : others;
}

async function takeCategory({ PTDTO }: Task, id: number, { ask, masters }: TaskScreen): Promise<void> {
  const reply = id > 0 && (await ask(masters.OnTaskCategoryChange(PTDTO)));
  if (!reply) return;
  const { PriorityID, Points, DueDateTime } = reply.PTDTO;
  Object.assign(PTDTO, { PriorityID, Points, DueDateTime });
}

async function takePriority({ PTDTO }: Task, id: number, { ask, masters }: TaskScreen): Promise<void> {
  const reply = id > 0 && (await ask(masters.OnTaskPriorityChange(PTDTO)));
  if (!reply) return;
  const { Points, DueDateTime } = reply.PTDTO;
  Object.assign(PTDTO, { Points, DueDateTime });
}

/** Shows the task of a typed number. One that no task has goes out of its box, to which the cursor returns. */
async function find(_: Task, id: number, screen: TaskScreen): Promise<boolean> {
  const refused: AskOptions['refused'] = async (reason, icon) => {
    await screen.messages.alert(reason, icon);
    screen.cursor.goTo('Search');
  };
  if (id > 0) await screen.FillDetails(id, { refused });
  return false;
}

const fixed = () => true;

export const taskGroups: RecordGroup<Task>[] = [
  {
    columns: 3,
    fields: [
      { path: 'Search', editor: 'number', locked: (_, screen) => screen.id > 0, commit: find },
      {
        path: 'PTDTO.ContractDetails',
        caption: 'Contract Details',
        span: 2,
        editor: PickBox,
        kind: 'Contract',
        commit: takeContract,
      },
      { path: 'PTDTO.TaskContact', caption: 'Contact Person' },
      { path: 'PTDTO.TaskMobileNo', caption: 'MobileNo', editor: 'phone' },
      { path: 'PTDTO.TaskEmailID', caption: 'EMail', editor: 'email', locked: (_, { app }) => !app.isAdmin() },
      { path: 'PTDTO.TaskName', caption: 'Task', span: 2 },
      chosen('PTDTO.CreatedByUserID', 'SalesPersonCombo', 'UserID', 'UserName', {
        caption: 'Created By',
        locked: fixed,
      }),
      { path: 'PTDTO.Description', caption: 'Description', span: 3 },
      { path: 'PTDTO.Notes', caption: 'Internal Notes', span: 2 },
      { path: 'PTDTO.BusinessValue', caption: 'Business Value', editor: 'amount' },
      { path: 'PTDTO.CreatedDateTime', caption: 'Created Date', editor: 'date', locked: fixed },
      { path: 'PTDTO.DueDateTime', caption: 'Due Date', editor: 'date', locked: fixed },
      { path: 'PTDTO.FollowUpDateTime', caption: 'Follow Date', editor: 'date' },
    ],
  },
  {
    columns: 1,
    fields: [
      chosen('PTDTO.ProjectID', (task) => task.ProjectMasterCombo, 'ProjectID', 'ProjectName', {
        caption: 'Project',
        commit: takeProject,
      }),
      chosen('PTDTO.TaskCategoryID', (task) => task.TaskCategoryCombo, 'ComboID', 'ProjectTaskCategory', {
        caption: 'Category',
        commit: takeCategory,
      }),
      chosen('PTDTO.PriorityID', 'TaskPriorityCombo', 'ComboID', 'ProjectTaskPriority', {
        caption: 'Priority',
        commit: takePriority,
      }),
      chosen('PTDTO.StatusID', 'TaskStatusCombo', 'ComboID', 'ProjectTaskStatus', 'Status'),
      chosen('PTDTO.AssignedToUserID', 'SalesPersonCombo', 'UserID', 'UserName', 'Assigned To'),
      { path: 'PTDTO.Points', caption: 'Points', editor: 'shown' },
    ],
  },
];

/** What was written once stays as it is. */
const isOpen = ({ ResponseID }: TaskResponseDTO): boolean => !(ZeroIfNull(ResponseID) > 0);

const responseColumns = (screen: TaskScreen): Column<TaskResponseDTO>[] => [
  { field: 'ResponseDateTime', caption: 'Date', kind: 'date', width: 110 },
  { field: 'Response', editable: isOpen, width: 300, grows: true },
  { field: 'IsPrivate', caption: 'Is Internal', kind: 'flag', editable: isOpen, width: 100 },
  {
    field: 'RespondedByUserID',
    caption: 'Responded By',
    width: 180,
    lookup: () => ({ rows: screen.lists?.SalesPersonCombo ?? [], id: 'UserID', name: 'UserName' }),
  },
];

const historyColumns: Column[] = [
  { field: 'TaskID', caption: 'Ref No.', kind: 'number', width: 76 },
  { field: 'CreatedDate', caption: 'Date', kind: 'date', width: 100 },
  { field: 'TaskName', caption: 'Task', width: 290 },
  { field: 'LastResponse', width: 300 },
  { field: 'AssignedTo', width: 120 },
  { field: 'Status', width: 80 },
  { field: 'Description', width: 200, grows: true },
];

export const taskParts: Part<Task>[] = [
  {
    title: 'Response Details',
    table: {
      label: 'Responses',
      columns: responseColumns,
      rows: 'PTRCombo',
      // A response can be added to a task that is only shown; Save stores it.
      locked: () => false,
      enter: 'down',
      grows: 1,
    },
  },
  {
    title: 'Task History',
    shown: (screen) => !screen.id,
    table: { label: 'Task History', columns: historyColumns, rows: 'ReportData', locked: fixed, grows: 3 },
  },
];
