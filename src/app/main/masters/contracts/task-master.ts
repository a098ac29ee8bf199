import { Component, inject } from '@angular/core';
import { AuthService } from '../../../core/calls/auth-service.ts';
import type { Call } from '../../../core/calls/call.ts';
import { closedStatus, taskRules } from '../../../core/constants/contracts.ts';
import { HandOver, SESSION_CONTRACTID } from '../../../core/session/hand-over.ts';
import { ZeroIfNull } from '../../../core/session/values.ts';
import type { Data } from '../../../kit/data.ts';
import type { Rule } from '../../../shared/record-screen/record-kind.ts';
import { RecordPage } from '../../../shared/record-screen/record-page.ts';
import { RecordScreen } from '../../../shared/record-screen/record-screen.ts';
import { newTask, type Task, taskGroups, taskParts, type TaskScreen } from './task-form.ts';

/** The customer of a task comes with its contract. */
const rules = taskRules.map(([message, field]): Rule<Task> => [
  message,
  `PTDTO.${field === 'ContractID' || field === 'AccountID' ? 'ContractDetails' : field}`,
  ({ PTDTO }) => !PTDTO[field],
]);

/** Keeps what is done for a customer under his contract. He confirms that it is done with a code that he is sent. */
@Component({
  selector: 'app-task-master',
  imports: [RecordPage],
  template: `<app-record-page [screen]="screen" />`,
})
export class TaskMasterComponent {
  private readonly auth = inject(AuthService);
  private readonly handOver = inject(HandOver);

  protected readonly screen: TaskScreen = new RecordScreen<Task>({
    title: 'Project Task Master',
    screen: 'TaskMaster',
    make: ({ app }) => newTask(ZeroIfNull(app.User.UserID)),
    id: 'PTDTO.TaskID',
    dense: true,
    groups: taskGroups,
    panes: taskParts,
    rules,
    load: ({ masters }) => masters.LoadProjectTaskComboValues(),
    loaded: (task, { lists }) => {
      const { ProjectMasterCombo = [], TaskCategoryCombo = [], PTDTO } = lists!;
      Object.assign(task, { ProjectMasterCombo, TaskCategoryCombo });
      task.PTDTO.ProjectID = PTDTO?.ProjectID;
    },
    fill: (id, { masters }) => masters.FillProjectTask(id),
    taken: (reply) => ({ ...reply, Search: reply.PTDTO.TaskID, ReportData: [] }),
    save: (task, screen) => this.save(task, screen),
    remove: ({ PTDTO }, { masters }) => masters.DeleteProjectTask(PTDTO),
    begin: (screen) => screen.FillDetails(ZeroIfNull(this.handOver.take(SESSION_CONTRACTID))),
  });

  private async save({ PTDTO, PTRCombo }: Task, screen: TaskScreen): Promise<Call | false> {
    const { lists, masters } = screen;
    const isClosed = ({ ComboID, ProjectTaskStatus }: Data) =>
      ComboID === PTDTO.StatusID && ProjectTaskStatus === closedStatus;
    const HappyCode = lists?.TaskStatusCombo?.some(isClosed) ? await this.askCode(PTDTO, screen) : undefined;
    return HappyCode !== '' && masters.SaveProjectTask({ ...PTDTO, HappyCode }, JSON.stringify(PTRCombo));
  }

  /** Has a code sent to the customer, who passes it on; "" when there is none to save with. */
  private async askCode(PTDTO: Data, { ask, messages }: TaskScreen): Promise<string> {
    const reply = await ask(this.auth.GenerateAndSendOTP(null, PTDTO));
    if (reply === undefined) return '';
    if (isNaN(reply)) {
      await messages.alert(String(reply));
      return '';
    }
    const caption = 'Enter Happy Code given by customer (Email)';
    const problem = (text: string) => (text.trim() ? undefined : 'Happy Code is required!');
    return (await messages.ask('Happy Code', caption, problem))?.trim() ?? '';
  }
}
