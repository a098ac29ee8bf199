import { randomUUID } from 'node:crypto';
import { TaskResponseDTO } from '../../../src/app/core/records/organisation.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { type Context, type Handler, Refusal } from '../../basics/context.ts';
import { thisMoment } from '../../basics/time.ts';
import { ids, number } from '../../basics/values.ts';
import { drop } from '../../masters/business/keeping.ts';
import { entriesOf } from '../../masters/business/lookups.ts';
import { demandAccount, demandStaff } from '../../masters/business/rights.ts';
import { staffOf } from '../../masters/business/users.ts';
import { addressOf } from '../../masters/parties/contracts.ts';
import {
  demandTasks,
  isClosed,
  saveTask,
  sendClosingCode,
  taskFor,
  taskRows,
  termsOfCategory,
  termsOfPriority,
} from '../../masters/parties/tasks.ts';

/** The categories of a project; one that names none has them all. */
const categoriesOf = ({ store }: Context, projectID: unknown): Data[] => {
  const own = ids(store.get('Project', projectID)?.ProjectCategories);
  return entriesOf(store, 'ProjectTaskCategory').filter(({ ComboID }) => !own.length || own.includes(ComboID));
};

/** What a task chooses from: running projects, and the categories of its own. What it has chosen stays among them. */
function choicesOf(context: Context, { ProjectID, TaskCategoryID }: Data): Data {
  const { store } = context;
  const projects = store
    .list('Project')
    .filter((project) => !isOn(project.IsInActive) || project.ProjectID === ProjectID);
  const categories = categoriesOf(context, ProjectID);
  const chosen = store.get('ProjectTaskCategory', TaskCategoryID);
  const isMissing = chosen && !categories.some(({ ComboID }) => ComboID === TaskCategoryID);
  return {
    ProjectMasterCombo: projects.map(({ ProjectID, ProjectName }) => ({ ProjectID, ProjectName })),
    TaskCategoryCombo: isMissing
      ? [...categories, { ComboID: TaskCategoryID, ProjectTaskCategory: chosen.ComboName }]
      : categories,
  };
}

/** What is done for customers under their contracts. */
export const taskOperations: Record<string, Handler> = {
  LoadProjectTaskComboValues: (_, context) => {
    demandStaff(context);
    const { store } = context;
    const running = store.list('Project').filter((project) => !isOn(project.IsInActive));
    // Nobody has to choose the only one.
    const usual = running.length === 1 ? running[0] : running.find((project) => isOn(project.SetAsDefault));
    return {
      ...choicesOf(context, { ProjectID: usual?.ProjectID }),
      TaskPriorityCombo: entriesOf(store, 'ProjectTaskPriority'),
      TaskStatusCombo: entriesOf(store, 'ProjectTaskStatus'),
      SalesPersonCombo: staffOf(store),
      ...(usual && { PTDTO: { ProjectID: usual.ProjectID } }),
    };
  },

  /** The last of the responses is blank, for the next one to be written. */
  FillProjectTask: ({ IDFieldValue }, context) => {
    demandTasks(context, 'CanView');
    const task = context.store.get('Task', IDFieldValue);
    if (!task) throw new Refusal('This task does not exist.');
    demandAccount(context, task.AccountID);
    const blank = { RespondedByUserID: context.caller.id, ResponseDateTime: thisMoment(), Key: randomUUID() };
    return {
      ...choicesOf(context, task),
      PTDTO: taskFor(context, task),
      PTRCombo: [...(task.Responses ?? []), { ...TaskResponseDTO(), ...blank }],
    };
  },

  /** The customer of a contract, and what was done for him before. */
  GetProjectTaskContractDetails: ({ IDFieldValue }, context) => {
    demandTasks(context, 'CanView');
    const { store } = context;
    const contract = store.get('Contract', IDFieldValue);
    if (!contract) throw new Refusal('This contract does not exist any more.');
    const { AccountID } = contract;
    demandAccount(context, AccountID);
    const { ContactPerson = '', EMail = '', MobileNo = '' } = addressOf(store, contract);
    return {
      AMDTO: { AccountID, QueryContactPerson: ContactPerson, QueryEMail: EMail, QueryMobileNo: MobileNo },
      ReportData: taskRows(store).filter((task) => task.AccountID === AccountID),
    };
  },

  OnProjectChange: ({ IDFieldValue }, context) => {
    demandStaff(context);
    return { TaskCategoryCombo: categoriesOf(context, IDFieldValue) };
  },
  OnTaskCategoryChange: ({ PTDTO }, context) => {
    demandStaff(context);
    return { PTDTO: termsOfCategory(context.store, PTDTO) };
  },
  OnTaskPriorityChange: ({ PTDTO }, context) => {
    demandStaff(context);
    return { PTDTO: termsOfPriority(context.store, PTDTO) };
  },

  GenerateAndSendOTP: ({ PTDTO }, context) => {
    sendClosingCode(context, PTDTO ?? {});
    return '';
  },
  SaveProjectTask: (body, context) => {
    saveTask(context, body);
    return '';
  },
  DeleteProjectTask: ({ PTDTO }, context) => {
    drop(context, 'Task', PTDTO?.TaskID, ['TaskMaster']);
    return '';
  },

  /** Who has done how much, and what is left to do: of everybody for an administrator, else of the person himself. */
  GenerateProjectTaskDashboard: (_, { store, caller, isAdmin }) => {
    const tasks = store.list('Task').map((task): Data => ({ ...task, closed: isClosed(store, task) }));
    const performers = store.list('User').flatMap(({ UserID, UserName }) => {
      const own = tasks.filter((task) => task.AssignedToUserID === UserID);
      const closed = own.filter((task) => task.closed);
      const TotalPoints = closed.reduce((sum, task) => sum + number(task.Points), 0);
      const counts = { TicketsOpen: own.length - closed.length, TicketsClosed: closed.length, TotalPoints };
      return own.length ? [{ UserName, ...counts }] : [];
    });
    const pending = new Set(tasks.filter((task) => !task.closed).map((task) => task.TaskID));
    return {
      OutstandingChartData: performers.sort((one, other) => other.TotalPoints - one.TotalPoints),
      ReportData: taskRows(store)
        .filter((task) => pending.has(task.TaskID) && (isAdmin || task.AssignedToUserID === caller.id))
        .map(({ TaskID, TaskName, Status, AccountName }) => ({ TaskID, TaskName, Status, AccountName })),
    };
  },
};
