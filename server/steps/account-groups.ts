import type { Data } from '../../src/app/kit/data.ts';
import type { Records } from './records.ts';

/**
 * Clients know the groups of the company's money by their numbers. Earlier books have others, so their groups move, and
 * the accounts along with them. Groups that people added make room for those of the system, which are below 101.
 */
export function accountGroups(records: Records): void {
  const moves = new Map<unknown, number>();
  if (records.list('AccountGroup').some((group) => group.GroupID === 10 && group.IsFixed))
    for (const [from, to] of [
      [10, 18],
      [11, 17],
      [17, 19],
    ])
      moves.set(from, to);
  const own = records.list('AccountGroup').filter((group) => !group.IsFixed && group.GroupID <= 100);
  for (const { GroupID } of own) moves.set(GroupID, GroupID + 100);
  if (!moves.size) return;

  const follow = (record: Data, field: string) => (record[field] = moves.get(record[field]) ?? record[field]);
  // A group may move to where another one still is, so all of them leave first.
  const groups = records.list('AccountGroup');
  records.database.exec("DELETE FROM records WHERE kind = 'AccountGroup'");
  for (const group of groups) {
    follow(group, 'GroupID');
    follow(group, 'ParentGroupID');
    records.add('AccountGroup', group);
  }
  records.change('Account', (account) => follow(account, 'GroupID'));
}
