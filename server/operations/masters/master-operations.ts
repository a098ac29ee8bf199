/*
 * Answers the requests that read, save and delete lookup entries, account groups and transporters,
 * and the one that merges two masters of a kind. The reads check the right themselves and then
 * look into the store; the writes hand the record to `keep` and `drop` together with the screens
 * that give the right. A read that finds nothing answers a record whose id is 0 instead of
 * failing. Refusals are thrown, so the empty text of `done` is reached only when the write has
 * returned.
 */
import type { Screen } from '../../../src/app/core/constants/screens.ts';
import { isOn } from '../../../src/app/kit/data.ts';
import { type Handler, Refusal } from '../../basics/context.ts';
import { accountScreens, checkGroup, groupsWithRoots } from '../../masters/business/groups.ts';
import { gstClasses } from '../../masters/business/gst.ts';
import { demandKeeping, drop, keep } from '../../masters/business/keeping.ts';
import { entriesOf, listNumber, lookupScreens } from '../../masters/business/lookups.ts';
import { isUsed } from '../../masters/business/references.ts';
import { demand, demandStaff } from '../../masters/business/rights.ts';
import { merge, refuseOtherPlace } from '../../merging/merging.ts';

/** Saving and deleting answer an empty text when they are done. */
const done = (_: unknown) => '';

/** Which masters can be merged besides the lookup lists, by the name that the merge dialog has for them. */
const merged: Record<string, [kind: string, ...screens: Screen[]]> = {
  AccountName: ['Account', 'AccountMaster'],
  Product: ['Product', 'ProductMaster'],
  SalesPerson: ['User', 'Employee'],
  Transport: ['Transport', 'Transport'],
  Warehouse: ['Warehouse', 'Merge'],
};

/** Lookup lists, transporters and account groups, and merging. */
export const masterHandlers: Record<string, Handler> = {
  LoadComboMasterComboValues: ({ ComboType }, context) => {
    demandStaff(context);
    const { store } = context;
    return {
      ComboTypeID: listNumber(ComboType),
      HSNCodeCombo: entriesOf(store, 'HSNCode'),
      GSTClassesCombo: gstClasses(store),
      TaskPriorityCombo: entriesOf(store, 'ProjectTaskPriority'),
    };
  },
  FillComboMaster: ({ ComboID }, context) => {
    // The id alone finds the entry, whatever list it is in. That list then decides which screens
    // must be viewable, so the lookup has to come before the check.
    const found = context.store.lookup(ComboID);
    if (!found) return { ComboDTO: { ComboID: 0 } };
    demand(context, 'CanView', ...lookupScreens(found.kind));
    // Only cost centres are asked, because it takes a look at the whole book.
    const IsUsed = found.kind === 'CostCenter' && isUsed(context.database, found.kind, found.entry);
    return { ComboDTO: found.entry, IsUsed };
  },
  SaveCombo: ({ ComboDTO, ComboType }, context) => {
    const screens = lookupScreens(ComboType);
    // For a new entry nothing is found, and the three checks below are passed over.
    const before = context.store.get(ComboType, ComboDTO?.ComboID);
    // The comparison is exact: a fixed entry "Nos" that comes back as "nos", or without any
    // `ComboName`, is refused too.
    if (before?.IsFixed && before.ComboName !== ComboDTO.ComboName)
      throw new Refusal(`"${before.ComboName}" is part of the system and keeps its name.`);
    if (before?.IsFixed && isOn(ComboDTO.IsInactive))
      throw new Refusal(`"${before.ComboName}" is part of the system and stays active.`);
    // It gets the old and the new name, and has to throw before `keep` writes the entry.
    if (before) refuseOtherPlace(ComboType, before.ComboName, ComboDTO.ComboName);
    return done(keep(context, ComboType, ComboDTO, screens));
  },
  DeleteCombo: ({ ComboID, ComboType }, context) => done(drop(context, ComboType, ComboID, lookupScreens(ComboType))),

  LoadAccountGroupComboValues: (_, context) => {
    demandStaff(context);
    return { AccountGroupCombo: groupsWithRoots(context.store) };
  },
  FillAccountGroup: ({ GroupID }, context) => {
    demand(context, 'CanView', 'AccountGroups');
    return context.store.get('AccountGroup', GroupID) ?? { GroupID: 0 };
  },
  SaveAccountGroup: ({ AGDTO }, context) => {
    // The right is asked before `checkGroup`, so that someone without it is not told first what is
    // wrong with the group.
    demandKeeping(context, 'AccountGroup', AGDTO, ['AccountGroups']);
    checkGroup(context.store, AGDTO);
    return done(keep(context, 'AccountGroup', AGDTO, ['AccountGroups']));
  },
  DeleteAccountGroup: ({ GroupID }, context) => done(drop(context, 'AccountGroup', GroupID, ['AccountGroups'])),

  FillTransportDetails: ({ TransportID }, context) => {
    demandStaff(context);
    return context.store.get('Transport', TransportID) ?? { TransportID: 0 };
  },
  SaveTransport: ({ TransportDTO }, context) => done(keep(context, 'Transport', TransportDTO, ['Transport'])),
  DeleteTransport: ({ TransportID }, context) => done(drop(context, 'Transport', TransportID, ['Transport'])),

  MergeEntries: ({ MergeFromID, MergeToID, ComboType }, context) => {
    // A name that `merged` lacks is taken for the kind itself. "SalesPerson" gives the kind `User`
    // with the screen `Employee`, while "City" gives the kind `City` with the screens of that
    // lookup list.
    const [kind, ...screens] = merged[ComboType] ?? [ComboType, ...lookupScreens(ComboType)];
    // Who may delete customers may merge them, but not into accounts of another kind.
    const [from, to] = [MergeFromID, MergeToID].map((id) =>
      kind === 'Account' ? accountScreens(context.store, context.store.get(kind, id)?.GroupID) : [],
    );
    // Only screens that both accounts share are added: from A and B into B and C leaves B. For
    // other kinds both lists are empty, and nothing is added.
    const own = from.filter((screen) => to.includes(screen));
    return merge(context, kind, MergeFromID, MergeToID, [...screens, ...own, 'Merge']);
  },
};
