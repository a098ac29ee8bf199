/*
 * Checks the life of a task, from its first save to its closing with a code sent by letter, by
 * sending requests to a started test server and comparing the replies with the store and the
 * letters. The server and its store are shared, so the tests depend on their order: the closing
 * tests work on the task that the test of signing has stored, found as the one with the highest
 * id. What a test changes for its own purpose, such as a role or an extra running project, it puts
 * back for those after it.
 */
import { afterAll, describe, expect, test } from 'vitest';
import { idOf } from '../../../src/app/core/constants/screens.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { today } from '../../basics/time.ts';
import { startTestServer } from '../../testing/server.ts';

const { book, ask, letters, stop } = await startTestServer();
afterAll(stop);
const { store } = book;
/**
 * The ids come from the names of entries; a name that the test data lacks stops the setup before a
 * test has run.
 */
const entry = (kind: string, name: string): number => store.find(kind, name)!.ComboID;

const { ContractID } = store.list('Contract').find((contract) => contract.AccountID === 101)!;
const task: Data = {
  ContractID,
  AccountID: 101,
  TaskName: 'Two panel lights flicker',
  ProjectID: store.list('Project')[0].ProjectID,
  TaskCategoryID: entry('ProjectTaskCategory', 'Repair'),
  PriorityID: entry('ProjectTaskPriority', 'High'),
  StatusID: entry('ProjectTaskStatus', 'Open'),
  AssignedToUserID: 2,
};
const older = store.find('Task', 'Send revised price list for wires')!;
const closed = { StatusID: entry('ProjectTaskStatus', 'Closed') };
/**
 * The rows go as JSON text because saveTask parses BDJSON. A successful save answers with an empty
 * string, a refused one with the reason.
 */
const save = (PTDTO: Data, rows: Data[] = [], role = 'clerk') =>
  ask('SaveProjectTask', { PTDTO, BDJSON: JSON.stringify(rows) }, role);
const newest = (): Data => store.list('Task').sort((one, other) => other.TaskID - one.TaskID)[0];
/** Has a code sent, and reads it in the customer's place. */
async function codeFor(PTDTO: Data, role = 'clerk'): Promise<string> {
  expect(await ask('GenerateAndSendOTP', { PTDTO }, role)).toBe('');
  // The code is read from the last letter, so nothing else may be sent between the request and
  // this line.
  return /\d{6}/.exec(letters().at(-1)!)![0];
}

test('a category brings priority, points and the day on which the task is due', async () => {
  // A fixed moment of creation keeps the expected days independent of the clock: High adds 24
  // hours and gives 21 December, Low adds 168 and gives 27 December.
  const created = { CreatedDateTime: '2026-12-20T10:00:00' };
  const { PTDTO } = await ask('OnTaskCategoryChange', { PTDTO: { ...created, TaskCategoryID: task.TaskCategoryID } });
  expect(PTDTO).toEqual({ PriorityID: task.PriorityID, Points: 8, DueDateTime: '2026-12-21T10:00:00' });
  const PriorityID = entry('ProjectTaskPriority', 'Low');
  expect((await ask('OnTaskPriorityChange', { PTDTO: { ...created, PriorityID } })).PTDTO).toEqual({
    Points: 2,
    DueDateTime: '2026-12-27T10:00:00',
  });
});

test('a task is signed by who writes it, whatever he says, and stored once though its reply was lost', async () => {
  const count = store.list('Task').length;
  // Both claims have to fail: the author is taken from the caller, and 900 points, being neither
  // stored before nor those of the priority, give way to the 8 of the category.
  const told = { ...task, Key: 'one', CreatedByUserID: 1, Points: 900 };
  const row = { ResponseID: 0, Response: ' Spare panels are here. ', RespondedByUserID: 1, Key: 'two' };
  // The blank response is dropped, and the key of the other keeps it from being added again by the
  // second save.
  const rows = [row, { ResponseID: 0, Response: '' }];
  // The second save starts after the first has ended. It carries no TaskID, so the task is found
  // by its Key and changed instead of added.
  expect([await save(told, rows), await save(told, rows)]).toEqual(['', '']);
  expect(store.list('Task')).toHaveLength(count + 1);
  expect(newest()).toMatchObject({ CreatedByUserID: 2, AccountID: 101, Points: 8 });
  expect(newest().CreatedDateTime).toContain(today());
  const { PTDTO, PTRCombo } = await ask('FillProjectTask', { IDFieldValue: newest().TaskID }, 'clerk');
  expect(PTDTO.ContractDetails).toBe('Sri Kanchana Stores - Shop and godown');
  // Matching an array also compares its length, so this shows that neither the blank nor the
  // repeated response was stored. The row with id 0 is the empty one for the next answer.
  expect(PTRCombo).toMatchObject([
    { ResponseID: 1, Response: 'Spare panels are here.', RespondedByUserID: 2 },
    { ResponseID: 0, RespondedByUserID: 2 },
  ]);
});

test.each([
  ['Contract is required.', { ContractID: 0 }],
  ['Task name is required.', { TaskName: '' }],
  ['Assigned to is required.', { AssignedToUserID: 0 }],
])('refused: %s', async (reason, changes) => expect(await save({ ...task, ...changes })).toBe(reason));

test('whose role names some customers, he learns and changes nothing of what is done for others', async () => {
  const role = store.find('Role', 'Billing Clerk')!;
  // The task belongs to account 101, so a role limited to 103 is shut out.
  store.put('Role', { ...role, AccountIDs: '103' });
  const refused = 'Your role does not work with this account.';
  expect(await save(task)).toBe(refused);
  expect(await ask('FillProjectTask', { IDFieldValue: older.TaskID }, 'clerk')).toEqual({ Message: refused });
  const asked = { IDFieldValue: ContractID };
  expect(await ask('GetProjectTaskContractDetails', asked, 'clerk')).toEqual({ Message: refused });
  // Later tests save as clerk for account 101 and need the role without this limit.
  store.put('Role', role);
});

describe('nobody closes a task without the code that the customer got', () => {
  test.each(['clerk', 'administrator'])('a %s who asks for nothing, or guesses', async (role) => {
    const { TaskID } = newest();
    // The first would be a new task that is closed from the start, the second closes the stored
    // one with an empty code.
    for (const told of [
      { ...task, ...closed },
      { ...task, ...closed, TaskID, HappyCode: '' },
    ])
      expect(await save(told, [], role)).toMatch(/not the code/);
    // Once a code has been sent, the refusal below is due to the wrong guess and not to the lack
    // of any code.
    const code = await codeFor({ ...task, TaskID }, role);
    // The guess has to differ from the real code, which might itself be 000000.
    const wrong = code === '000000' ? '000001' : '000000';
    expect(await save({ ...task, ...closed, TaskID, HappyCode: wrong }, [], role)).toMatch(/not the code/);
    expect(store.get('Task', TaskID)!.StatusID).toBe(task.StatusID);
  });

  test('the newest code closes its own task, once', async () => {
    const { TaskID } = newest();
    const told = { ...task, ...closed, TaskID };
    const first = await codeFor(told);
    const second = await codeFor(told);
    // Two codes may happen to be equal; the first would then be valid and close the task too
    // early.
    if (first !== second) expect(await save({ ...told, HappyCode: first })).toMatch(/not the code/);
    // A code is bound to the task and contract for which it was made, so it fails for another task
    // of the same contract.
    expect(await save({ ...told, TaskID: older.TaskID, HappyCode: second })).toMatch(/not the code/);
    expect(await save({ ...told, HappyCode: second })).toBe('');
    expect(store.get('Task', TaskID)).toMatchObject(closed);
    expect(JSON.stringify(store.get('Task', TaskID))).not.toContain(second);
    // The code is used up, and saving a task that stays closed asks for one again.
    expect(await save({ ...told, HappyCode: second })).toMatch(/not the code/);
  });

  test('it goes to the address of the contract, or to one that an administrator put on the task', async () => {
    const sentTo = async (PTDTO: Data) => {
      await codeFor(PTDTO);
      return /^To: (.*)/.exec(letters().at(-1)!)![1];
    };
    // The clerk's own address is ignored both when he asks for a code and when he saves. This save
    // also puts the older task under the contract, and an address kept on a task counts only while
    // its contract stays the same.
    const mine = { ...task, TaskID: older.TaskID, TaskEmailID: 'arun@home.example' };
    expect(await sentTo(mine)).toBe('kanchana@example.com');
    expect(await save(mine)).toBe('');
    expect(await sentTo(mine)).toBe('kanchana@example.com');
    expect(await save({ ...mine, TaskEmailID: 'owner@kanchana.example' }, [], 'administrator')).toBe('');
    expect(await sentTo(mine)).toBe('owner@kanchana.example');
    expect(await ask('GenerateAndSendOTP', { PTDTO: mine }, 'customer')).toEqual({ Message: 'Permission denied.' });
  });

  test('nor by giving its status another name', async () => {
    // A task counts as closed by the name of its status, so renaming or merging statuses could
    // close open tasks without a code, or let a renamed one pass unasked.
    const rename = { ComboDTO: { ComboID: task.StatusID, ComboName: 'Closed' }, ComboType: 'ProjectTaskStatus' };
    expect(await ask('SaveCombo', rename, 'administrator')).toMatch(/exists already/);
    const merge = { MergeFromID: task.StatusID, MergeToID: closed.StatusID, ComboType: 'ProjectTaskStatus' };
    expect((await ask('MergeEntries', merge, 'administrator')).Message).toMatch(/one by one/);
    const away = { ComboDTO: { ComboID: closed.StatusID, ComboName: 'Done' }, ComboType: 'ProjectTaskStatus' };
    expect(await ask('SaveCombo', away, 'administrator')).toMatch(/part of the system/);
  });
});

test('a task keeps the project and the category that nobody else can choose any more', async () => {
  const Delivery = entry('ProjectTaskCategory', 'Delivery');
  const { ProjectID } = store.put('Project', {
    ProjectName: 'Old Works',
    IsInActive: true,
    ProjectCategories: String(Delivery),
  });
  await save({ ...task, ProjectID });
  const names = ({ ProjectMasterCombo, TaskCategoryCombo }: Data) => [
    ProjectMasterCombo.map((project: Data) => project.ProjectName).sort(),
    TaskCategoryCombo.map((category: Data) => category.ProjectTaskCategory).sort(),
  ];
  const usual = [['Customer Service'], ['Delivery', 'Office', 'Repair']];
  expect(names(await ask('LoadProjectTaskComboValues', {}))).toEqual(usual);
  // Old Works allows Delivery alone, so Office drops out, while Repair stays because the task
  // already has it.
  const own = [
    ['Customer Service', 'Old Works'],
    ['Delivery', 'Repair'],
  ];
  expect(names(await ask('FillProjectTask', { IDFieldValue: newest().TaskID }))).toEqual(own);
});

test('a new task belongs to the only project that runs, and of several to none that nobody chose', async () => {
  const proposed = async () => (await ask('LoadProjectTaskComboValues', {})).PTDTO?.ProjectID;
  expect(await proposed()).toBe(task.ProjectID);
  const { ProjectID } = store.put('Project', { ProjectName: 'New Works' });
  // With Customer Service and New Works both running, no project is proposed.
  expect(await proposed()).toBeUndefined();
  store.remove('Project', ProjectID);
});

test('home page and register follow every save', async () => {
  const home = async () => {
    const { OutstandingChartData, ReportData } = await ask('GenerateProjectTaskDashboard', {}, 'clerk');
    const { TotalPoints } = OutstandingChartData.find((row: Data) => row.UserName === 'Arun Selvam');
    return { points: TotalPoints, pending: ReportData.map((row: Data) => row.TaskID) };
  };
  const status = async (TaskID: number) => {
    const ScreenID = idOf('TaskReport');
    const { RDTO } = await ask('LoadReportComboValues', { ScreenID, RptDTO: {} });
    const { ReportData } = await ask('report', { ScreenID, RptDTO: RDTO });
    return ReportData.find((row: Data) => row.TaskID === TaskID);
  };
  // Earlier tests left tasks and points behind, so the changes are measured against this state.
  const before = await home();
  expect(await save(task, [{ ResponseID: 0, Response: 'On my way' }])).toBe('');
  const { TaskID } = newest();
  expect(await home()).toEqual({ points: before.points, pending: [TaskID, ...before.pending] });
  expect(await status(TaskID)).toMatchObject({ Status: 'Open', AssignedTo: 'Arun Selvam', LastResponse: 'On my way' });
  const told = { ...task, ...closed, TaskID };
  expect(await save({ ...told, HappyCode: await codeFor(told) })).toBe('');
  // Points count once the task is closed: the open one was pending and added nothing, closing it
  // adds its 8.
  expect(await home()).toEqual({ points: before.points + 8, pending: before.pending });
  expect(await status(TaskID)).toMatchObject({ Status: 'Closed' });
});
