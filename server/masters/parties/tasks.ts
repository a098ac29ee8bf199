import { closedStatus, taskRules } from '../../../src/app/core/constants/contracts.ts';
import { isEmailAddress } from '../../../src/app/core/receivers.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { type Context, Refusal } from '../../basics/context.ts';
import { readJson } from '../../basics/json.ts';
import { emlOf } from '../../basics/letters.ts';
import type { Store } from '../../basics/store.ts';
import { dayText, thisMoment } from '../../basics/time.ts';
import { number, only } from '../../basics/values.ts';
import { checkCode, newCode } from '../../people/confirmation-codes.ts';
import { keep } from '../business/keeping.ts';
import { demand, demandAccount, type Right } from '../business/rights.ts';
import { addressOf, captionOf } from './contracts.ts';
import { senderFor } from './senders.ts';

const typed = `
  TaskName ContractID ProjectID TaskCategoryID PriorityID StatusID AssignedToUserID TaskContact TaskMobileNo Description
  Notes BusinessValue FollowUpDateTime Points Revision
`;

/** Refuses unless the caller has the right on the screen of tasks. */
export const demandTasks = (context: Context, right: Right): void => demand(context, right, 'TaskMaster');

const statusOf = (store: Store, { StatusID }: Data): string =>
  store.get('ProjectTaskStatus', StatusID)?.ComboName ?? '';

export const isClosed = (store: Store, task: Data): boolean => statusOf(store, task) === closedStatus;

/** Tasks as lists show them, the newest first. */
export function taskRows(store: Store): Data[] {
  const [users, accounts] = [store.names('User'), store.names('Account')];
  return store
    .list('Task')
    .sort((one, other) => other.TaskID - one.TaskID)
    .map((task) => ({
      ...only('TaskID TaskName AccountID ContractID AssignedToUserID Description Points BusinessValue', task),
      CreatedDate: task.CreatedDateTime,
      DueDate: task.DueDateTime,
      Status: statusOf(store, task),
      AccountName: accounts.get(task.AccountID) ?? '',
      AssignedTo: users.get(task.AssignedToUserID) ?? '',
      MobileNo: task.TaskMobileNo ?? '',
      LastResponse: task.Responses?.at(-1)?.Response ?? '',
    }));
}

/** What a category says of its tasks: how urgent they are, and how many points they bring. */
export function termsOfCategory(store: Store, task: Data): Data {
  const { SMSTemplateID, CommissionPercentage } = store.get('ProjectTaskCategory', task.TaskCategoryID) ?? {};
  const PriorityID = number(SMSTemplateID) || task.PriorityID;
  const byPriority = termsOfPriority(store, { ...task, PriorityID });
  return { PriorityID, ...byPriority, Points: number(CommissionPercentage) || byPriority.Points };
}

/** The points of a priority, and the day on which a task is due: so many hours after it was created. */
export function termsOfPriority(store: Store, { PriorityID, CreatedDateTime, Points }: Data): Data {
  const priority = store.get('ProjectTaskPriority', PriorityID);
  const hours = number(priority?.CommissionValue);
  const created = Date.parse(`${String(CreatedDateTime ?? thisMoment()).slice(0, 19)}Z`);
  return {
    Points: number(priority?.CommissionPercentage) || number(Points),
    DueDateTime: hours && created ? new Date(created + hours * 3_600_000).toISOString().slice(0, 19) : dayText(''),
  };
}

/** The customer's word goes to the contract's e-mail address, or to one that an administrator put on the task. */
function emailOf({ store, isAdmin }: Context, told: Data): { email: string; own: string } {
  const { TaskID, ContractID } = told;
  const before = store.get('Task', TaskID);
  const common = String(addressOf(store, store.get('Contract', ContractID)).EMail ?? '').trim();
  const kept = before?.ContractID === number(ContractID) ? before?.TaskEmailID : '';
  const own = String((isAdmin ? told.TaskEmailID : kept) ?? '').trim();
  return { email: own || common, own: own === common ? '' : own };
}

/** A code closes one task of one contract. A task that was never saved is known by who writes it. */
const matterOf = ({ caller }: Context, { TaskID, ContractID }: Data): string =>
  `task ${number(TaskID) || `new from ${caller.id}`} of contract ${number(ContractID)}`;

/** Sends the customer the code with which he confirms that a task is done. */
export function sendClosingCode(context: Context, told: Data): void {
  demandTasks(context, number(told.TaskID) ? 'CanEdit' : 'CanAdd');
  const { email } = emailOf(context, told);
  if (!email) throw new Refusal('The contract has no e-mail address to which the code could be sent.');
  if (!isEmailAddress(email)) throw new Refusal(`"${email}" is no e-mail address.`);
  const code = newCode(context, matterOf(context, told));
  const matter = `Your code for "${told.TaskName ?? ''}"`;
  const sender = senderFor(context);
  context.outbox('task code.eml', emlOf({ sender, to: email, subject: matter, text: `${matter} is ${code}\n` }));
}

/** A task as its screen shows it. */
export function taskFor(context: Context, task: Data): Data {
  const { Responses: _, ...PTDTO } = task;
  const { store } = context;
  const contract = store.get('Contract', task.ContractID);
  const TaskEmailID = task.TaskEmailID || addressOf(store, contract).EMail;
  return { ...PTDTO, ContractDetails: captionOf(store, contract), TaskEmailID };
}

/** Responses that are written stay as they are; new ones are signed by who writes them. */
function withResponses({ caller }: Context, stored: readonly Data[], told: readonly Data[]): Data[] {
  const first = Math.max(0, ...stored.map((response) => number(response.ResponseID))) + 1;
  const known = new Set(stored.map(({ Key }) => Key).filter(Boolean));
  const added = told.filter(
    ({ ResponseID, Response, Key }) => !number(ResponseID) && String(Response ?? '').trim() && !known.has(Key),
  );
  return [
    ...stored,
    ...added.map(({ Response, IsPrivate, Key }, index) => ({
      ResponseID: first + index,
      Response: String(Response).trim(),
      IsPrivate: isOn(IsPrivate),
      RespondedByUserID: caller.id,
      ResponseDateTime: thisMoment(),
      Key,
    })),
  ];
}

/** Stores a task with its new responses. Whoever closes it has to know the code that the customer got. */
export function saveTask(context: Context, { PTDTO: told, BDJSON }: Data): void {
  const { store, caller } = context;
  // The reply to an earlier save may have been lost on its way.
  const before = number(told.TaskID)
    ? store.get('Task', told.TaskID)
    : told.Key && store.list('Task').find((task) => task.Key === told.Key);
  demandTasks(context, before ? 'CanEdit' : 'CanAdd');
  const contract = store.get('Contract', told.ContractID);
  for (const one of [before, contract]) demandAccount(context, one?.AccountID);
  const task: Data = {
    ...before,
    ...only(typed, told),
    TaskID: before?.TaskID ?? told.TaskID,
    Key: before?.Key ?? told.Key,
    ContractID: contract?.ContractID,
    AccountID: contract?.AccountID,
    TaskEmailID: emailOf(context, told).own,
    CreatedByUserID: before ? before.CreatedByUserID : caller.id,
    CreatedDateTime: before ? before.CreatedDateTime : thisMoment(),
    Responses: withResponses(context, before?.Responses ?? [], readJson(BDJSON || '[]')),
  };
  const [missing] = taskRules.find(([, field]) => !task[field]) ?? [];
  if (missing) throw new Refusal(missing);

  const [byCategory, byPriority] = [termsOfCategory(store, task), termsOfPriority(store, task)];
  if (task.PriorityID !== before?.PriorityID) task.DueDateTime = byPriority.DueDateTime;
  // Nobody gives himself points.
  const isGiven = task.Points && [before?.Points, byPriority.Points].includes(task.Points);
  if (!isGiven) task.Points = byCategory.Points;

  if (isClosed(store, task) && !checkCode(context, matterOf(context, told), told.HappyCode))
    throw new Refusal('This is not the code that the customer got. Save again to send a new one.');
  keep(context, 'Task', task, ['TaskMaster']);
}
