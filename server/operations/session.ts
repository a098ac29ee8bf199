/*
 * Answers what a client asks about the person at work: his record, the screens and places open to
 * him, and the company variables for his place and year. Whenever a user loads his company, that
 * place is noted in the database; GetUserVariable later reads it back through begins to propose
 * where he starts. A year step computes variables for the neighbouring year and stores nothing.
 */
import type { Data } from '../../src/app/kit/data.ts';
import type { Context, Handler } from '../basics/context.ts';
import { today, yearOf } from '../basics/time.ts';
import { demandPlace, permissionOf, workplaces } from '../masters/business/rights.ts';
import { personOf, roleOf } from '../masters/business/roles.ts';
import { productSetup, setup } from '../masters/business/settings.ts';
import { booksBegin, companyVariables, firstPlace } from '../masters/parties/company.ts';
import { endSession, lastPlace, notePlace } from '../people/sessions.ts';

const pick = (record: Data, ...fields: string[]) => Object.fromEntries(fields.map((field) => [field, record[field]]));

export const sessionOperations: Record<string, Handler> = {
  LogoutUser: ({ UserSessionID }, { database }) => {
    endSession(database, UserSessionID);
    return '';
  },

  /** The record of an account holds what the business thinks of him. */
  GetUserVariable: (_, context) =>
    context.caller.kind === 'User'
      ? { ...personOf(context), ...begins(context) }
      : pick(personOf(context), 'AccountID', 'AccountName'),

  // Without a role, or with one that lists no screens, the answer is an empty list. The right to
  // add suffices, even where CanView is off.
  GetRoleScreenDetails: (_, context) => {
    const screens = (roleOf(context)?.Screens ?? []) as Data[];
    return screens.filter(({ CanView, CanAdd }) => CanView || CanAdd).map(({ ScreenID }) => ScreenID);
  },

  GetRoleScreenSettings: ({ ScreenID }, context) => permissionOf(context, ScreenID),

  GetCompanyList: (_, context) =>
    workplaces(context, 'Company').map((company) => pick(company, 'CompanyID', 'CompanyName')),

  GetLocationList: (_, context) =>
    workplaces(context, 'Location').map((location) => pick(location, 'LocationID', 'LocationName')),

  /** Account holders choose no company: they deal with the first that is open. */
  GetCompanyVariable: (_, context) => {
    demandPlace(context);
    const { store, place, caller, database } = context;
    if (caller.kind === 'User') notePlace(database, caller.id, place);
    // A place whose CompanyID is 0 or missing takes the fields of the first place and keeps its
    // others, such as the year.
    return companyVariables(store, place.CompanyID ? place : { ...place, ...firstPlace(store) });
  },
  GetOtherCompanyVariable: (_, context) => {
    demandPlace(context);
    return companyVariables(context.store, context.place);
  },
  GetProductSetupVariable: (_, { store }) => productSetup(store),
  GetAccountSetupVariable: (_, { store }) => setup(store).AMSetup,

  GoPreviousYear: (_, context) => inYear(context, -1),
  GoNextYear: (_, context) => inYear(context, 1),
};

/** Where somebody begins who has signed in: where he worked last, else where his record has him begin, else at his oldest place. */
function begins(context: Context): Data {
  const { DefaultCompanyID, DefaultLocationID } = context.store.get('User', context.caller.id) ?? {};
  const last = lastPlace(context.database, context.caller.id);
  const placeOf = (kind: 'Company' | 'Location', ...usual: unknown[]) => {
    const open = workplaces(context, kind).map((record): number => record[`${kind}ID`]);
    // Candidates are tried in the order given. With 3 and 7 open, last 5 and default 7 give 7;
    // last 5 and default 9 give 3. Nothing open gives 0, because Math.min of nothing would be
    // Infinity.
    return usual.map(Number).find((id) => open.includes(id)) ?? (open.length ? Math.min(...open) : 0);
  };
  return {
    DefaultCompanyID: placeOf('Company', last?.Company, DefaultCompanyID),
    DefaultLocationID: placeOf('Location', last?.Location, DefaultLocationID),
  };
}

/** The company in the year before or after; outside its books there is none. */
function inYear({ store, place }: Context, step: number): Data {
  const year = place.year + step;
  // The first and the current year are themselves allowed: with books begun in 2021, stepping back
  // from 2022 works, from 2021 it yields the message.
  if (year < yearOf(booksBegin(store, place.CompanyID))) return { Message: 'No previous year' };
  if (year > yearOf(today())) return { Message: 'No next year' };
  return companyVariables(store, { ...place, year });
}
