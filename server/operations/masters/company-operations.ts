/*
 * Answers the screens for companies, locations, business hours and the two setups. What a company
 * is at a location lies in a `LocationCompany` record; `pairUp` completes these pairs within the
 * same transaction whenever a company or location is saved. A pair stores only what differs from
 * company and location, which `ownDetails` sees to, and `companyAt` puts the whole together for
 * reading. Both setups write to the `Setting` record with id 1 and are compared through `setupOf`,
 * so a change in one also counts as a change for the other.
 */
import { ledgerPurposes, unposted } from '../../../src/app/core/constants/default-ledgers.ts';
import { isIndia } from '../../../src/app/core/constants/states.ts';
import { cleanGstNumber } from '../../../src/app/core/gst-number.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { type Context, type Handler, type Place, Refusal } from '../../basics/context.ts';
import { transaction } from '../../basics/database.ts';
import type { Store } from '../../basics/store.ts';
import { dayOf, dayText, yearOf } from '../../basics/time.ts';
import { only } from '../../basics/values.ts';
import { chargesCess } from '../../masters/business/gst.ts';
import { demandKeeping, drop, keep, refuseOvertaken, replace, revisionOf } from '../../masters/business/keeping.ts';
import { demand } from '../../masters/business/rights.ts';
import { defaultLedgers, endSeries, setup } from '../../masters/business/settings.ts';
import { askAboutGoods } from '../../masters/goods/warehouses.ts';
import { located } from '../../masters/parties/accounts.ts';
import { booksBegin, businessHours, companyAt, detailsFrom, locationCompanyOf } from '../../masters/parties/company.ts';
import { numberBegins, numbersBefore, toldBefore, withMended } from '../../masters/parties/gst-number-of-place.ts';
import { numbersOfPlace } from '../../masters/parties/gst-party.ts';
import { followNumbers, refuseSharedNumber } from './gst-numbers.ts';
import { offeredRates, offerRates } from './gst-operations.ts';

/**
 * Every company works at every location: each pair of them has an id, by which vouchers and settings know it, and is called
 * what the location is called now. A place whose state nobody has told lies in that of the company's first one, as soon as
 * this is known: without a state nothing could be sold there.
 */
function pairUp(store: Store): void {
  const pairs = store.list('LocationCompany');
  // The order by id decides which place is the first: the state is taken from the lowest
  // `LocationID` that has one.
  const locations = store.list('Location').sort((one, other) => one.LocationID - other.LocationID);
  for (const { CompanyID } of store.list('Company')) {
    const stateAt = ({ LocationID }: Data) => only('State Country', companyAt(store, { CompanyID, LocationID }));
    // Stays undefined while no place of the company has a state; then nothing is filled in, and a
    // later run does it.
    const first = locations.map(stateAt).find(({ State }) => State);
    for (const location of locations) {
      const { LocationID, LocationName } = location;
      const pair = pairs.find((own) => own.CompanyID === CompanyID && own.LocationID === LocationID);
      const { State, Country } = stateAt(location);
      // Places outside India are left without a state, since that of the first place would be
      // wrong there.
      const lacksState = first && !State && isIndia(Country);
      // Writes only where something changes: a pair that is missing, has an old name or lacks its
      // state.
      if (pair?.LocationCompanyName === LocationName && !lacksState) continue;
      const told = { LocationCompanyName: LocationName, CompanyID, LocationID };
      // Later parts win. A missing pair spreads to nothing, so the record is put without an id and
      // becomes a new one. The state comes along only where it was lacking, and name and ids are
      // set last.
      store.put('LocationCompany', { ...pair, ...(lacksState && first), ...told });
    }
  }
}

/**
 * `kind` becomes part of the column name and so can be only one of the two literals, while the id
 * is bound as a parameter. An id that is not a number is looked up as 0.
 */
const hasVouchers = ({ database }: Context, id: unknown, kind: 'Company' | 'Location' = 'Company'): boolean =>
  !!database.prepare(`SELECT 1 FROM vouchers WHERE ${kind}ID = ? LIMIT 1`).get(Number(id) || 0);

/** Ends a place of work: the pairs that it is part of go with it. Whoever works there now keeps it. */
function end(context: Context, kind: 'Company' | 'Location', asked: unknown): void {
  demand(context, 'CanDelete');
  const { store, place, database } = context;
  // Ids may come as text, but the comparisons below are strict and need a number.
  const id = Number(asked);
  if (id === place[`${kind}ID`]) throw new Refusal(`You work at this ${kind.toLowerCase()} and cannot take it away.`);
  if (hasVouchers(context, id, kind))
    throw new Refusal(`"${store.names(kind).get(id)}" has vouchers and cannot be deleted.`);
  // The pairs, their number series, the record itself and the rows in products go together, so no
  // pair is left that names an ended company or location.
  transaction(database, () => {
    for (const pair of store.list('LocationCompany'))
      if (pair[`${kind}ID`] === id) {
        drop(context, 'LocationCompany', pair.LocationCompanyID, []);
        // Settings know a place by the id of its pair, so the series of each pair is ended along
        // with it.
        endSeries(store, 'LocationCompanyID', pair.LocationCompanyID);
      }
    drop(context, kind, id, []);
    if (kind === 'Location') forgetProductsAt(store, id);
  });
}

/** Whoever sets up the business cannot shut himself out, and is told what he shuts in. */
function checkClosing(context: Context, kind: 'Company' | 'Location', record: Data): void {
  // Everything here runs before the caller opens its transaction: first the right to save, then
  // one's own place, then the question about goods. A refusal or question therefore leaves the
  // book as it was.
  demandKeeping(context, kind, record, []);
  // A new record has no id, which gives NaN and equals no place, so it may be created inactive.
  if (record.IsInactive && Number(record[`${kind}ID`]) === context.place[`${kind}ID`])
    throw new Refusal(`You work at this ${kind.toLowerCase()}, so it stays active.`);
  askAboutGoods(context, kind, record);
}

/** The year in which the books of a company begin. Two fields tell it until there are vouchers: the changed one counts. */
function firstYear(context: Context, { CompanyID, FinancialYearFrom }: Data, { BeginDate }: Data): number {
  const begins = booksBegin(context.store, CompanyID);
  // Once there are vouchers, neither field is looked at and the year stays, whatever was sent.
  const told = hasVouchers(context, CompanyID) ? [] : [dayOf(BeginDate), dayOf(FinancialYearFrom)];
  // Takes the first day that is told and differs from the stored one. If the books begin on
  // 2025-04-01, an unchanged `BeginDate` is passed over and a `FinancialYearFrom` of 2023-04-01
  // gives 2023. If both were changed, `BeginDate` wins; if neither was, the stored day counts.
  return yearOf(told.find((day) => day && day !== begins) ?? begins);
}

/** Forms show what was typed last, also when it holds from a later day on. */
const lastDay = '9999-12-31';

/** What a company is at one location. What it lacks there follows the company and the location. */
const atLocation = `
  LocationCompanyID CompanyID LocationID BeginDate PrintName Subcaption Address1 Address2 Address3 Area City PostalCode
  Country State Zone Phone1 Phone2 MobileNo Fax EMail Website GSTNo ServiceTaxNo FSSAINo Remarks Remarks1 Remarks2
  Remarks3 Remarks4 Remarks5
`;

/** Details without those that say the same as company and location: these follow when the company gets another name. */
function ownDetails(store: Store, details: Data, place: Omit<Place, 'year'>): Data {
  // Has to run before the pair is put, because it compares with the number that holds at the place
  // until now.
  const known = companyAt(store, place, lastDay);
  // A place that was told its GST number keeps it, even if others have the same.
  const GSTNo = store.get('LocationCompany', locationCompanyOf(store, place))?.GSTNo ? '' : known.GSTNo;
  // A value equal to the one here is stored as empty and goes on following. A branch that sends
  // back the number it was only shown thus keeps none of its own. Where the pair already has a
  // number, the empty text here equals no typed number, so that one is kept.
  const followed: Data = { ...detailsFrom(store, place), GSTNo };
  return Object.fromEntries(
    Object.entries(details).map(([field, value]) => [field, value === followed[field] ? '' : value]),
  );
}

/** Copies what another location asks for the products: rates and details. */
function importProducts(store: Store, from: number, to: number): void {
  // Replaces instead of merging: with rows at 1 and 2, a copy from 1 to 2 drops the row at 2 and
  // adds that of 1 under the id 2. Where the source has no rows, the target ends up with none.
  const copied = (rows: Data[] = []) => [
    ...rows.filter((row) => row.LocationID !== to),
    ...rows.filter((row) => row.LocationID === from).map((row) => ({ ...row, LocationID: to })),
  ];
  for (const product of store.list('Product'))
    store.put('Product', { ...product, Rates: copied(product.Rates), Details: copied(product.Details) });
}

/** Products have no rates and details at a location that has ended. */
function forgetProductsAt(store: Store, ended: number): void {
  const elsewhere = (rows: Data[] = []) => rows.filter((row) => row.LocationID !== ended);
  for (const product of store.list('Product')) {
    const [Rates, Details] = [elsewhere(product.Rates), elsewhere(product.Details)];
    // Fewer rows than before means that the product named the ended location. The others are not
    // written again.
    const isNamed = Rates.length < (product.Rates?.length ?? 0) || Details.length < (product.Details?.length ?? 0);
    if (isNamed) store.put('Product', { ...product, Rates, Details });
  }
}

/**
 * Closed locations are in this list as well.
 */
const names = (store: Store) => store.list('Location').map((location) => only('LocationID LocationName', location));

export const companyOperations: Record<string, Handler> = {
  FillCompanyMaster: ({ LCMDTO: asked = {} }, context) => {
    demand(context, 'CanView');
    const { store, place } = context;
    const named = store.get('LocationCompany', asked.LocationCompanyID);
    // The id of the company counts first, then that of the pair. Without either, the company is
    // looked up by its typed name below.
    const known = store.get('Company', Number(asked.CompanyID) || named?.CompanyID);
    const company = known ?? store.find('Company', String(asked.CompanyName ?? '').trim());
    if (!company) throw new Refusal('This company does not exist any more.');
    const { CompanyID } = company;
    // If neither the request nor the pair tells a location, the one where the caller works is
    // shown.
    const LocationID = Number(asked.LocationID) || Number(named?.LocationID) || place.LocationID;
    const begins = booksBegin(store, CompanyID);
    // In `LCMDTO` later entries win: the ids at the end are those that were worked out above,
    // whatever the details hold. The details are read as of the last day, so that a number that
    // holds only from a later day is shown already.
    return {
      Message: '',
      CompanyMasterTable: { ...company, FinancialYearFrom: dayText(begins) },
      LCMDTO: {
        BeginDate: dayText(begins),
        ...only(atLocation, companyAt(store, { CompanyID, LocationID }, lastDay)),
        ...toldBefore(store.get('LocationCompany', locationCompanyOf(store, { CompanyID, LocationID }))),
        LocationCompanyID: locationCompanyOf(store, { CompanyID, LocationID }),
        CompanyID,
        LocationID,
      },
      LocationCombo: names(store),
      IsUsed: hasVouchers(context, CompanyID),
    };
  },

  SaveCompany: ({ CMDTO, LCMDTO = {} }, context) => {
    const { store, database, place } = context;
    checkClosing(context, 'Company', CMDTO);
    transaction(database, () => {
      // The date is not stored with the company; it lives on as `FirstYear`.
      const { FinancialYearFrom: _, ...company } = CMDTO;
      // Read before `keep` replaces the record, since the comparison of revisions below needs the
      // earlier one.
      const before = store.get('Company', company.CompanyID);
      // For a new company this also gives the id that everything below needs.
      const { CompanyID } = keep(context, 'Company', { ...company, FirstYear: firstYear(context, CMDTO, LCMDTO) }, []);
      const LocationID = Number(LCMDTO.LocationID) || place.LocationID;
      const id = locationCompanyOf(store, { CompanyID, LocationID });
      // The ids and the begin date are taken out, because the server sets the ids itself and keeps
      // the begin as the year of the company.
      const { LocationCompanyID: __, BeginDate: ___, ...details } = only(atLocation, LCMDTO);
      // A new company has no pair yet: its first one is put below, and `pairUp` adds those at the
      // other locations.
      const pair = store.get('LocationCompany', id);
      const typed: Data = { ...located(details), GSTNo: cleanGstNumber(details.GSTNo) };
      // A corrected earlier number is checked like the current one, as neither may belong to
      // another company.
      for (const number of [typed.GSTNo, cleanGstNumber(LCMDTO.GSTNoBefore)])
        refuseSharedNumber(store, CompanyID, number);
      // Runs after `keep`, so details are compared with the new name of the company. A print name
      // that equals it is stored as empty and goes along with the next renaming.
      const own = ownDetails(store, typed, { CompanyID, LocationID });
      // A request without this field leaves the day from which the number holds as it was.
      const begins = LCMDTO.GSTNoFrom === undefined ? numberBegins(pair) : dayOf(LCMDTO.GSTNoFrom);
      // The state may have followed that of the location until now.
      const { State } = companyAt(store, { CompanyID, LocationID }, lastDay);
      // The stored state may be empty because it follows, so the one that really held is put in.
      // Otherwise the comparison with the typed state would see a change where there is none.
      const last = pair && { ...withMended(pair, LCMDTO.GSTNoBefore), State };
      // `own` has lost a state that only follows, hence the typed one is given here.
      const EarlierGSTNos = numbersBefore(last, { ...own, State: typed.State }, begins);
      const told = { ...own, EarlierGSTNos, CompanyID, LocationID };
      // Has to be read before the pair is put, since `followNumbers` is handed what held until
      // then.
      const known = numbersOfPlace(store, { CompanyID, LocationID });
      // Its address changes with the company, whose revision holds for both.
      if (before && pair)
        refuseOvertaken(before.CompanyName, company.Revision, { ...pair, Revision: before.Revision }, told);
      store.put('LocationCompany', { ...pair, ...told });
      followNumbers(context, { CompanyID, LocationID }, known);
      // Comes last, so that a state told just now already counts for the places that have none.
      pairUp(store);
    });
    return '';
  },

  DeleteCompany: ({ IDFieldValue }, context) => {
    end(context, 'Company', IDFieldValue);
    return '';
  },

  LoadLocationMasterComboValues: (_, context) => {
    demand(context, 'CanView');
    return { LocationCombo: names(context.store) };
  },

  FillLocationMaster: ({ IDFieldValue }, context) => {
    demand(context, 'CanView');
    const LMTable = context.store.get('Location', IDFieldValue);
    if (!LMTable) throw new Refusal('This location does not exist any more.');
    return { LMTable, LocationCombo: names(context.store) };
  },

  SaveLocation: ({ LMDTO }, context) => {
    const { store, database } = context;
    checkClosing(context, 'Location', LMDTO);
    // The two import fields are an order and not part of the location, so they are not stored with
    // it.
    const { ImportProducts, ImportLocationID, ...location } = LMDTO;
    if (ImportProducts && !ImportLocationID) throw new Refusal('Choose the location whose products are imported.');
    transaction(database, () => {
      // A new location gets its id here, and both the pairs and the import depend on it.
      const { LocationID } = keep(context, 'Location', location, []);
      // There is one head office.
      if (location.IsHeadOffice)
        for (const other of store.list('Location'))
          if (other.IsHeadOffice && other.LocationID !== LocationID)
            store.put('Location', { ...other, IsHeadOffice: false });
      pairUp(store);
      // Copies all rates and details of the chosen location, replacing those that products already
      // have at this one.
      if (ImportProducts) importProducts(store, Number(ImportLocationID), LocationID);
    });
    return '';
  },

  DeleteLocation: ({ IDFieldValue }, context) => {
    end(context, 'Location', IDFieldValue);
    return '';
  },

  LoadBusinessHoursComboValues: (_, context) => {
    demand(context, 'CanView');
    return { Message: '', LocationCombo: names(context.store) };
  },
  FillBusinessHoursDetails: ({ IDFieldValue }, context) => {
    demand(context, 'CanView');
    const hours = businessHours(context.store, Number(IDFieldValue));
    // Every day carries the revision of the whole week, so a change to one day overtakes them all.
    return hours.map((day) => ({ ...day, Revision: revisionOf(hours) }));
  },
  SaveBusinessHours: ({ STList = [] }, context) => {
    demand(context, 'CanEdit');
    const { store } = context;
    // The first row speaks for the whole week: it tells the location here and the revision below.
    const location = store.get('Location', STList[0]?.LocationID);
    if (!location) throw new Refusal('This location does not exist any more.');
    // A day with neither time passes as closed. One with a single time is refused, and so is one
    // that ends when it begins.
    for (const { DayName, StartTime, EndTime } of STList as Data[])
      if (!!StartTime !== !!EndTime || (StartTime && StartTime >= EndTime))
        throw new Refusal(`${DayName} has to end after it begins.`);
    const { LocationID, LocationName } = location;
    // The revision is worked out from the stored days, so it must not be stored among them.
    const Hours = (STList as Data[]).map(({ Revision: _, ...day }) => day);
    const stored = () => businessHours(store, LocationID);
    replace(context, LocationName, STList[0].Revision, stored, () => store.put('Location', { ...location, Hours }));
    return '';
  },

  FillCompanySetup: (_, context) => {
    demand(context, 'CanView');
    const { store } = context;
    const chosen = defaultLedgers(store);
    // Each purpose gives two fields, one for the id and one for the name of its account. The name
    // is empty where no account is found.
    const ledgers = Object.entries(chosen).flatMap(([purpose, AccountID]) => [
      [`${purpose}AccountID`, AccountID],
      [`${purpose}AccountName`, store.get('Account', AccountID)?.AccountName ?? ''],
    ]);
    // The order decides: what stands before `setupOf` is a default that the stored setup replaces,
    // while the first two taxes are on whatever it says. The revision leaves out the account
    // names, so renaming an account does not overtake an open screen.
    return {
      Message: '',
      EnableIGST: true,
      EnableTax3: chargesCess(store),
      ...setupOf(store),
      EnableTax1: true,
      EnableTax2: true,
      ...Object.fromEntries(ledgers),
      Revision: revisionOf(setupOf(store)),
    };
  },

  SaveCompanySetup: ({ CSDTO }, context) => {
    demand(context, 'CanEdit');
    const { store } = context;
    const told = Object.keys(ledgerPurposes).map((purpose) => `${purpose}AccountID`);
    for (const [purpose, caption] of Object.entries(ledgerPurposes)) {
      // A field that was not sent is passed over; only one that was sent empty is refused, unless
      // nothing is posted for its purpose.
      const field = `${purpose}AccountID`;
      // Bills that post there could not be saved any more.
      if (field in CSDTO && !CSDTO[field] && !unposted.has(purpose)) throw new Refusal(`${caption} is required.`);
      if (CSDTO[field] && !store.get('Account', CSDTO[field]))
        throw new Refusal('This account does not exist any more.');
    }
    const settings = store.get('Setting', 1)!;
    // Takes nothing but the ledger fields from the request and lays them over the stored ones.
    const Ledgers = { ...settings.Ledgers, ...only(told.join(' '), CSDTO) };
    // "Default Settings" leads back to those with which the book began.
    const FirstLedgers = settings.FirstLedgers ?? settings.Ledgers;
    const stored = () => setupOf(store);
    // The first save also stores `FirstLedgers`. From then on it is handed on unchanged, so later
    // saves cannot move the defaults.
    replace(context, 'Company Setup', CSDTO.Revision, stored, () =>
      store.put('Setting', { ...settings, Ledgers, FirstLedgers }),
    );
    return '';
  },

  DefaultCompanySetup: (_, context) => {
    demand(context, 'CanEdit');
    const { store } = context;
    const settings = store.get('Setting', 1)!;
    // Before the first save there are no `FirstLedgers`, and the ledgers stay as they are.
    store.put('Setting', { ...settings, Ledgers: settings.FirstLedgers ?? settings.Ledgers });
    return { Message: '' };
  },

  SaveGSTSetup: ({ CSDTO }, context) => {
    demand(context, 'CanEdit');
    const { store } = context;
    const stored = () => setupOf(store);
    replace(context, 'GST Setup', CSDTO.Revision, stored, () => {
      const settings = store.get('Setting', 1)!;
      // The tax fields are laid over the company settings, so that what else is kept there
      // survives.
      store.put('Setting', { ...settings, Company: { ...settings.Company, ...taxes(CSDTO) } });
      offerRates(context, CSDTO);
    });
    return '';
  },
};

/** What the two setups keep: their screens show one record. */
const setupOf = (store: Store): Data => {
  // Serves both as content of the screens and as the record from which revisions are made. A field
  // added here therefore also counts when changes are compared.
  const { Company, Ledgers } = setup(store);
  return { ...Ledgers, ...taxes(Company), ...offeredRates(store) };
};

/** From when on GST applies, and what its parts are called. */
const taxes = (record: Data): Data =>
  only('GSTStartDate EnableIGST Tax1Caption Tax2Caption EnableTax3 Tax3Caption', record);
