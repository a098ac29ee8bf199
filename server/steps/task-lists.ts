import type { Records } from './records.ts';

/** How urgent a task is: within how many hours it is due, and how many points it brings. */
const priorities: [name: string, hours: number, points: number][] = [
  ['High', 24, 8],
  ['Normal', 72, 5],
  ['Low', 168, 2],
];

/**
 * Tasks told their status in words; now they name an entry of its list. "Closed" stays there: without it nobody could be
 * asked whether his task is done. Contracts are called as the accounts of their customers are.
 */
export function taskLists(records: Records): void {
  const add = (kind: string, ComboName: string, more: object = {}) =>
    records.add(kind, { ComboName, PrintName: ComboName, ...more });
  for (const name of ['Open', 'On Hold', 'Closed']) add('ProjectTaskStatus', name);
  records.change('ProjectTaskStatus', (status) => {
    if (status.ComboName === 'Closed') status.IsFixed = true;
  });
  if (!records.list('ProjectTaskPriority').length)
    for (const [name, CommissionValue, CommissionPercentage] of priorities)
      add('ProjectTaskPriority', name, { CommissionValue, CommissionPercentage });

  records.change('Task', (task) => {
    if (typeof task.Status === 'string') task.StatusID = add('ProjectTaskStatus', task.Status || 'Open').ComboID;
    delete task.Status;
  });
  const names = new Map(records.list('Account').map(({ AccountID, AccountName }) => [AccountID, AccountName]));
  records.change('Contract', (contract) => {
    contract.AccountName = names.get(contract.AccountID) ?? contract.AccountName;
  });
}
