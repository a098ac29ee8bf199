import { isDeepStrictEqual } from 'node:util';
import { GSTClassNames } from '../../../src/app/core/constants/vocabulary.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { askFirst, type Context, type Handler, Refusal } from '../../basics/context.ts';
import { dashedDay } from '../../../src/app/kit/dates.ts';
import { transaction } from '../../basics/database.ts';
import type { Store } from '../../basics/store.ts';
import { dayOf, today } from '../../basics/time.ts';
import { number } from '../../basics/values.ts';
import { isNext, withApplied } from '../../masters/business/dated-rows.ts';
import { accountGroups } from '../../masters/business/groups.ts';
import { ratesOf, ratesOn } from '../../masters/business/gst.ts';
import { drop, keep, replace, revisionOf } from '../../masters/business/keeping.ts';
import { demand } from '../../masters/business/rights.ts';

const { sales, purchase } = accountGroups;

/** The four ledgers of a rate: the start of their fields, what they are called, and their group. */
const ledgers: [field: string, name: string, group: number][] = [
  ['Sales', 'Sales', sales],
  ['Purchase', 'Purchase', purchase],
  ['IGSTSales', 'IGST Sales', sales],
  ['IGSTPurchase', 'IGST Purchase', purchase],
];

const taxFields = ['IGSTRate', 'Tax1Rate', 'Tax2Rate'] as const;

/**
 * The taxes of a rate row. Whoever types one of them has said all: CGST and SGST are always the same. What stands there since
 * `before` was not typed.
 */
function taxesOf(row: Data, before?: Data): Data {
  const typed = taxFields.filter((field) => Number(row[field]) !== Number(before?.[field]));
  const said = typed.length ? typed : taxFields;
  if (said.every((field) => row[field] === undefined || row[field] === null || row[field] === ''))
    throw new Refusal('Enter the rate. Goods without tax have the rate 0.');
  const [integrated, central, state] = taxFields.map((field) => (said.includes(field) && Number(row[field])) || 0);
  if (central && state && central !== state) throw new Refusal('CGST and SGST have to be the same.');
  const together = 2 * (central || state);
  if (integrated && together && integrated !== together)
    throw new Refusal('IGST has to be as much as CGST and SGST together.');
  const IGSTRate = integrated || together;
  return { IGSTRate, Tax1Rate: IGSTRate / 2, Tax2Rate: IGSTRate / 2 };
}

/** Whether somebody has paid a rate. */
function isCharged({ database, store }: Context, { GSTClassID, IGSTRate, ApplicableFrom }: Data): boolean {
  const goods = store.list('Product').filter((product) => product.GSTClassID === GSTClassID);
  return !!database
    .prepare(
      `SELECT 1 FROM items CROSS JOIN vouchers USING (VouID)
       WHERE ProductID IN (SELECT value FROM json_each(?)) AND GSTRate = ? AND VouDate >= ? AND NOT IsCancelled LIMIT 1`,
    )
    .get(JSON.stringify(goods.map(({ ProductID }) => ProductID)), number(IGSTRate), dayOf(ApplicableFrom));
}

/** Stores a rate row of a class. Its ledgers are known by their ids alone. */
function keepRate(context: Context, { GSTClassID, GSTClassName }: Data, row: Data): void {
  const { store } = context;
  const day = dayOf(row.ApplicableFrom);
  if (!day) throw new Refusal('Applicable From is required.');
  const before = store.get('GSTRate', row.GSTMasterID);
  const isKept = (field: string) => field !== 'Revision' && !field.endsWith('AccountName');
  const own = Object.fromEntries(Object.entries(row).filter(([field]) => isKept(field)));
  const taxes = taxesOf(row, before);
  const kept = { ...own, ...taxes, GSTClassID, GSTClassName, ApplicableFrom: `${day}T00:00:00` };
  const others = ratesOf(store, GSTClassID).filter((other) => other.GSTMasterID !== row.GSTMasterID);
  const sameDay = others.find((other) => dayOf(other.ApplicableFrom) === day);
  if (sameDay && isNext(before, row)) {
    // The same again is a save whose reply was lost.
    const { GSTMasterID } = sameDay;
    if (isDeepStrictEqual({ ...sameDay, ...kept, GSTMasterID }, sameDay)) return;
  }
  if (sameDay) throw new Refusal(`Class ${GSTClassName} has a rate from this day already.`);
  // An emptied box reads as 0.
  const last = before ?? others.filter((other) => dayOf(other.ApplicableFrom) < day).at(-1);
  if (!taxes.IGSTRate && last?.IGSTRate)
    askFirst(context, `Goods of class ${GSTClassName} will bear no tax from ${dashedDay(day)} on.`);
  // Whoever forgets to type the day on which the next rate begins would change the one that bills have borne.
  else if (
    before &&
    dayOf(before.ApplicableFrom) === day &&
    isCharged(context, before) &&
    before.IGSTRate !== taxes.IGSTRate
  )
    askFirst(
      context,
      `Class ${GSTClassName} would have ${taxes.IGSTRate} % since ${dashedDay(day)}, and bills with ${before.IGSTRate} % are written already. If the new rate begins later, enter its day first.`,
    );
  // "No cess" means nothing where no goods bear any: whoever saved his setup meanwhile has kept it as it stood there.
  const isFirstCess = number(row.Tax3Rate) > 0 && !store.list('GSTRate').some(({ Tax3Rate }) => number(Tax3Rate) > 0);
  const settings = store.get('Setting', 1)!;
  if (isFirstCess) store.put('Setting', { ...settings, Company: { ...settings.Company, EnableTax3: true } });
  const stored = before ? [before] : [];
  for (const rate of withApplied(stored, [kept], 'GSTMasterID')) {
    const { GSTMasterID } = store.put('GSTRate', rate);
    if (!number(rate.GSTMasterID)) context.entered?.('GSTRate', GSTMasterID);
  }
}

function demandRate(context: Context, row: Data): void {
  demand(context, Number(row.GSTMasterID) > 0 ? 'CanEdit' : 'CanAdd', 'GSTMaster');
}

/** The class of a rate row, by its id or its letter; a letter without a class begins one. */
const classOf = (context: Context, { GSTClassID, GSTClassName }: Data): Data =>
  context.store.get('GSTClass', GSTClassID) ??
  context.store.find('GSTClass', String(GSTClassName ?? '')) ??
  keep(context, 'GSTClass', { GSTClassName }, ['GSTMaster']);

/** The rates that the GST setup offers or leaves out. */
const slabs = [0, 3, 5, 12, 18, 28];

/** A class with one of its rates, as the form shows them together. A new rate has no id yet. */
const inForm = (store: Store, { GSTClassName, GSTMasterID }: Data) => [
  store.find('GSTClass', String(GSTClassName ?? '')),
  store.get('GSTRate', GSTMasterID),
];

const classesAt = (store: Store, rate: number): Data[] => {
  const rates = ratesOn(store);
  return store.list('GSTClass').filter(({ GSTClassID }) => rates.get(GSTClassID)?.IGSTRate === rate);
};

/** Which rates products can choose, as the GST setup ticks them: `EnableGST5` and so on. */
export const offeredRates = (store: Store): Data =>
  Object.fromEntries(
    slabs.map((rate) => [`EnableGST${rate}`, classesAt(store, rate).some((entry) => !entry.IsInactive)]),
  );

/** A ticked rate has a class, which is made if it is missing; the classes of the others are no longer offered. */
export function offerRates(context: Context, ticks: Data): void {
  const { store } = context;
  for (const rate of slabs) {
    const offered = isOn(ticks[`EnableGST${rate}`]);
    const classes = classesAt(store, rate);
    for (const entry of classes) store.put('GSTClass', { ...entry, IsInactive: !offered });
    if (!offered || classes.length) continue;
    const GSTClassName = GSTClassNames.find((name) => !store.find('GSTClass', name));
    gstOperations.CreateGSTClass({ GSTDTO: { GSTClassName, IGSTRate: rate, ApplicableFrom: today() } }, context);
  }
}

/** GST classes, their dated rates and their ledgers. */
export const gstOperations: Record<string, Handler> = {
  GetMaxGSTClassName: (_, { store }) => GSTClassNames.find((name) => !store.find('GSTClass', name)) ?? '',

  FillGSTMaster: ({ SearchString }, context) => {
    demand(context, 'CanView', 'GSTMaster');
    const { store } = context;
    const GSTCDTO = store.find('GSTClass', String(SearchString ?? ''));
    const withRevision = (record: Data): Data => ({ ...record, Revision: revisionOf(inForm(store, record)) });
    const named = (row: Data): Data =>
      Object.fromEntries(
        ledgers.map(([field]) => [
          `${field}AccountName`,
          store.get('Account', row[`${field}AccountID`])?.AccountName ?? '',
        ]),
      );
    const rows = GSTCDTO ? ratesOf(store, GSTCDTO.GSTClassID) : [];
    return {
      Message: '',
      GSTCDTO: GSTCDTO && withRevision(GSTCDTO),
      GstMasterCombo: rows.map((row) => ({ ...withRevision(row), ...named(row) })),
    };
  },

  SaveGSTMaster: ({ GSTCDTO, GSTDTO }, context) => {
    const { store } = context;
    demandRate(context, GSTDTO);
    const stored = () => inForm(store, GSTDTO);
    replace(context, GSTDTO.GSTClassName, GSTDTO.Revision ?? GSTCDTO.Revision, stored, () => {
      const entry = store.put('GSTClass', { ...classOf(context, GSTCDTO), IsDefault: !!GSTCDTO.IsDefault });
      if (entry.IsDefault)
        for (const other of store.list('GSTClass'))
          if (other.IsDefault && other.GSTClassID !== entry.GSTClassID)
            store.put('GSTClass', { ...other, IsDefault: false });
      keepRate(context, entry, GSTDTO);
    });
    return '';
  },

  /** Makes the ledgers that a rate still lacks, and stores it with them. */
  CreateGSTClass: ({ GSTDTO }, context) => {
    const { store } = context;
    demandRate(context, GSTDTO);
    const stored = () => inForm(store, GSTDTO);
    replace(context, GSTDTO.GSTClassName, GSTDTO.Revision, stored, () => {
      const row: Data = { ...GSTDTO, ...taxesOf(GSTDTO, store.get('GSTRate', GSTDTO.GSTMasterID)) };
      for (const [field, name, GroupID] of ledgers) {
        const AccountName = `${name} ${row.IGSTRate}%`;
        row[`${field}AccountID`] ||= (
          store.find('Account', AccountName) ??
          store.put('Account', { AccountName, PrintName: AccountName, GroupID, AccountType: 'GENERAL' })
        ).AccountID;
      }
      keepRate(context, classOf(context, row), row);
    });
    return { Message: '' };
  },

  DeleteGSTMaster: ({ GSTDTO }, context) => {
    const { store } = context;
    demand(context, 'CanDelete', 'GSTMaster');
    const row = store.get('GSTRate', GSTDTO?.GSTMasterID);
    if (!row) throw new Refusal('This record does not exist any more.');
    if (ratesOf(store, row.GSTClassID).length === 1) throw new Refusal('This class is having only one GST Master.');
    store.remove('GSTRate', row.GSTMasterID);
    return '';
  },

  DeleteGSTClass: ({ IDFieldValue }, context) => {
    const rows = ratesOf(context.store, IDFieldValue);
    transaction(context.database, () => {
      for (const row of rows) context.store.remove('GSTRate', row.GSTMasterID);
      drop(context, 'GSTClass', IDFieldValue, ['GSTMaster']);
    });
    return '';
  },
};
