import type { Screen } from '../../../src/app/core/constants/screens.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { type Context, Refusal } from '../../basics/context.ts';
import { transaction } from '../../basics/database.ts';
import { kindOf } from '../../basics/store.ts';
import { number } from '../../basics/values.ts';
import { refuseNamesakes } from '../../people/names.ts';
import { endAccess, isInactive } from '../../people/secrets.ts';
import { digestOf } from '../../people/tries.ts';
import { tellNewName } from './action-log.ts';
import { forgetPrices, isUsed, rename } from './references.ts';
import { demand, demandAccount } from './rights.ts';

/** Administrators are changed by their like alone, and nobody shuts himself out. So one of them always stays. */
export function refuseLockout({ caller, isAdmin }: Context, kind: string, before: Data, after?: Data): void {
  if (kind !== 'User') return;
  if (before.IsAdmin && !isAdmin) throw new Refusal('Only an administrator can change an administrator.');
  if (caller.kind === 'User' && caller.id === before.UserID && (!after || isInactive(after)))
    throw new Refusal('You cannot take away your own access.');
}

const overtaken = (name: unknown) =>
  new Refusal(`Somebody has changed "${name}" in the meantime. Please open it again.`);

/** Refuses to undo what somebody else has stored since a form was opened, which is known by the revision it had then. */
export function refuseOvertaken(name: unknown, opened: unknown, stored: Data, sent: Data): void {
  const { Revision } = stored;
  if (opened === undefined || number(opened) === number(Revision)) return;
  // The same again is a save whose reply was lost.
  if (JSON.stringify({ ...stored, ...sent, Revision }) === JSON.stringify(stored)) return;
  throw overtaken(name);
}

/**
 * Some screens show a part of a record or a list, and send all of it back: the rights of a role, the hours of a location.
 * Its digest is the revision that travels with it, and `replace` stores what came back.
 */
export const revisionOf = (part: unknown): string => digestOf(part ?? null);

/** Does what replaces such a part, unless that undoes what somebody else has stored since it was shown. */
export function replace(
  { database }: Context,
  name: unknown,
  opened: unknown,
  part: () => unknown,
  work: () => void,
): void {
  transaction(database, () => {
    const before = revisionOf(part());
    work();
    // What changes nothing is a save whose reply was lost.
    if (opened !== undefined && opened !== before && revisionOf(part()) !== before) throw overtaken(name);
  });
}

/** Refuses whoever may not enter or change such a master. Whatever looks at it before `keep` asks this first. */
export function demandKeeping(context: Context, kind: string, record: Data, screens: readonly Screen[]): void {
  const isNew = !(Number(record?.[kindOf(kind).id]) > 0);
  demand(context, isNew ? 'CanAdd' : 'CanEdit', ...screens);
}

/**
 * Stores a master as new or in place of what it was. Two of a kind never share a name. Answers it with its id.
 *
 * A record has a revision that travels with it to the form and back. Whoever sends an old one is told that somebody was
 * quicker. One without any is written by the program, or by a client that shows nothing of what is stored.
 */
export function keep(context: Context, kind: string, record: Data, screens: readonly Screen[]): Data {
  const { store, database } = context;
  const { id, name, repeats } = kindOf(kind);
  const isNew = !(Number(record[id]) > 0);
  demandKeeping(context, kind, record, screens);
  const before = isNew ? undefined : store.get(kind, record[id]);
  if (!isNew && !before) throw new Refusal('This record does not exist any more.');
  if (before) refuseLockout(context, kind, before, record);
  if (kind === 'Account') demandAccount(context, before?.AccountID);
  const called = String(record[name] ?? '').trim();
  if (!called) throw new Refusal('Name is required.');
  const namesake = repeats ? undefined : store.find(kind, called);
  if (namesake && namesake[id] !== before?.[id]) throw new Refusal(`"${called}" exists already.`);
  if (kind === 'User' || kind === 'Account') refuseNamesakes(store, kind, { ...before, ...record });
  const revision = number(before?.Revision);
  const isRevised = record.Revision !== undefined;
  if (before) refuseOvertaken(before[name], record.Revision, before, record);
  return transaction(database, () => {
    const own = { [name]: called, IsFixed: !!before?.IsFixed, Revision: revision + Number(isRevised || !before) };
    // Whoever has an alias gives up the name that he got at the first start.
    const Login = kind === 'User' && (record.AliasName ?? before?.AliasName) ? { Login: undefined } : {};
    const kept = store.put(kind, { ...before, ...record, ...own, ...Login });
    if (!before) context.entered?.(kind, kept[id]);
    // Some records know this one by its name alone.
    if (before && before[name] !== called) {
      rename(database, kind, before, kept);
      tellNewName(context, kind, before, kept, 'Renamed');
    }
    return kept;
  });
}

/** Removes a record; a person's name, password and sessions go with it. */
export function forget({ store, database }: Context, kind: string, id: number): void {
  store.remove(kind, id);
  forgetPrices(database, kind, id);
  if (kind === 'User' || kind === 'Account') endAccess(database, kind, id);
}

/** Takes a master out of the book, unless something still needs it. */
export function drop(context: Context, kind: string, recordID: unknown, screens: readonly Screen[]): void {
  const { store, database } = context;
  const { id, name } = kindOf(kind);
  demand(context, 'CanDelete', ...screens);
  const record = store.get(kind, recordID);
  if (!record) throw new Refusal('This record does not exist any more.');
  refuseLockout(context, kind, record);
  if (kind === 'Account') demandAccount(context, record.AccountID);
  if (record.IsFixed) throw new Refusal(`"${record[name]}" is part of the system and cannot be deleted.`);
  if (isUsed(database, kind, record)) throw new Refusal(`"${record[name]}" is in use and cannot be deleted.`);
  forget(context, kind, record[id]);
}
