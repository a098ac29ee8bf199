import { kindOf, voucherKinds } from '../../../src/app/core/constants/voucher-kinds.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { type Context, type Handler, Refusal } from '../../basics/context.ts';
import { transaction } from '../../basics/database.ts';
import type { Store } from '../../basics/store.ts';
import { dayOf } from '../../basics/time.ts';
import { number } from '../../basics/values.ts';
import { withApplied } from '../../masters/business/dated-rows.ts';
import { drop, keep, replace, revisionOf } from '../../masters/business/keeping.ts';
import { demand } from '../../masters/business/rights.ts';
import { endSeries, seriesAndPlace, seriesAt, seriesAtID } from '../../masters/business/settings.ts';
import { checkFrame } from '../../vouchers/saving/numbers.ts';

/** Numbers begin anew with each year; nothing else is offered. */
const yearly = 'Yearly';

const kinds = Object.keys(voucherKinds).sort();

const isUsed = ({ database }: Context, series: unknown): boolean =>
  !!database.prepare('SELECT 1 FROM vouchers WHERE VoucherTypeID = ? LIMIT 1').get(number(series));

const stored = ({ store }: Context, series: unknown): Data => {
  const type = store.get('VoucherType', series);
  if (!type) throw new Refusal('This voucher type does not exist.');
  return type;
};

/** The places at which a voucher type is used, each with the id of its settings there. */
const placesOf = (store: Store, series: number): Data[] =>
  store.list('LocationCompany').map(({ LocationCompanyID, CompanyID, LocationCompanyName }) => {
    const name = [store.get('Company', CompanyID)?.CompanyName, LocationCompanyName].join(', ');
    const VoucherTypeLocationID = seriesAtID(series, LocationCompanyID);
    return { LocationCompanyID, VoucherTypeLocationID, CompanyLocation: name, LocationsCompanies: name };
  });

/** A charge has no record of its own: its id says of which voucher type it is, and of which account. */
const accounts = 10_000_000;
const expenseID = (series: number, account: number): number => series * accounts + account;

const expensesOf = (type: Data): Data[] =>
  ((type.Expenses ?? []) as Data[]).map((expense) => ({
    ...expense,
    VoucherTypeID: type.VoucherTypeID,
    VoucherTypeExpenseID: expenseID(type.VoucherTypeID, expense.AccountID),
  }));

function findExpense(context: Context, id: unknown): Data {
  const type = stored(context, Math.floor(number(id) / accounts));
  const expense = expensesOf(type).find(({ VoucherTypeExpenseID }) => VoucherTypeExpenseID === number(id));
  if (!expense) throw new Refusal('This record does not exist any more.');
  return expense;
}

/** The charges of a voucher type as the search offers them. */
export const expenseList = (store: Store, series: unknown): Data[] =>
  expensesOf(store.get('VoucherType', series) ?? {}).map(({ VoucherTypeExpenseID, AccountName }) => ({
    ID: VoucherTypeExpenseID,
    Description: AccountName,
  }));

/** How long the two files of a print format may be together, as the text in which they are sent. */
const longest = 5_000_000;

function checkNumbering(record: Data, prefixes: readonly Data[]): void {
  const [first, last, length] = ['StartingNo', 'EndingNo', 'Length'].map((field) => number(record[field]));
  if (first < 0 || last < 0 || length < 0) throw new Refusal('Numbers begin with 1.');
  if (last && last < first) throw new Refusal('End No cannot be below Start No.');
  const days = prefixes.map((row) => dayOf(row.ApplicableFrom));
  if (new Set(days).size < days.length) throw new Refusal('Two prefixes begin on the same day.');
  const digits = Math.max(length, String(last || first || 1).length);
  for (const { Prefix, Suffix } of prefixes) checkFrame(Prefix, Suffix, digits);
}

/** A place begins the vouchers of a kind in one series: the one that was chosen last. */
function onlyDefault(store: Store, VoucherTypeID: number, LocationCompanyID: number): void {
  const kindOfID = (id: unknown) => kindOf(store.get('VoucherType', id));
  for (const other of store.list('VoucherTypeLocation')) {
    const isReplaced =
      other.LocationCompanyID === LocationCompanyID &&
      other.VoucherTypeID !== VoucherTypeID &&
      kindOfID(other.VoucherTypeID) === kindOfID(VoucherTypeID);
    if (isReplaced && isOn(other.SetasDefault)) store.put('VoucherTypeLocation', { ...other, SetasDefault: false });
  }
}

/** Numbered series of vouchers, and what each decides: papers, numbers at a location, charges. */
export const voucherTypeOperations: Record<string, Handler> = {
  LoadVoucherTypeComboValues: (_, context) => {
    demand(context, 'CanView');
    return { Message: '', VoucherTypesList: kinds, NumberSystemCombo: [yearly], AccessLocationList: [] };
  },

  FillVoucherTypes: ({ VoucherTypeID }, context) => {
    demand(context, 'CanView');
    const { Expenses: _, ...series } = stored(context, VoucherTypeID);
    const VoucherType = kindOf(series)?.name;
    return {
      Message: '',
      VTTable: { AliasName: series.VoucherName, NumberSystem: yearly, ...series, VoucherType },
      IsUsed: isUsed(context, VoucherTypeID),
    };
  },

  /** The kind says what its vouchers do; the form only names it and the series. */
  SaveVouchertypes: ({ VTDTO }, context) => {
    const { store } = context;
    const before = store.get('VoucherType', VTDTO.VoucherTypeID);
    const kind = kindOf(before ?? { Kind: VTDTO.VoucherType });
    if (!kind) throw new Refusal('Voucher Type is required.');
    const { VoucherName, AliasName, NumberSystem, AllowManualNos, Revision } = VTDTO;
    const own = {
      VoucherTypeID: before?.VoucherTypeID ?? 0,
      VoucherType: kind.type,
      Kind: kind.name,
      Behaviour: kind.behaviour,
      AffectLedger: !!kind.ledger,
      AffectStock: !!kind.stock,
      VoucherName,
      AliasName,
      Revision,
      ...(!(before && isUsed(context, before.VoucherTypeID)) && { NumberSystem, AllowManualNos }),
    };
    // A further series bears the charges of the first.
    const first = store.list('VoucherType').find((type) => type.Kind === kind.name);
    keep(context, 'VoucherType', before ? own : { Expenses: first?.Expenses ?? [], ...own }, []);
    return '';
  },

  DeleteVouchertypes: ({ VTDTO }, context) => {
    demand(context, 'CanDelete');
    const { store, database } = context;
    const { VoucherTypeID, Kind, VoucherName } = stored(context, VTDTO.VoucherTypeID);
    if (isUsed(context, VoucherTypeID)) throw new Refusal(`"${VoucherName}" has vouchers and cannot be deleted.`);
    if (!store.list('VoucherType').some((type) => type.Kind === Kind && type.VoucherTypeID !== VoucherTypeID))
      throw new Refusal(`"${VoucherName}" is the only one of its kind and cannot be deleted.`);
    transaction(database, () => {
      drop(context, 'VoucherType', VoucherTypeID, []);
      endSeries(store, 'VoucherTypeID', VoucherTypeID);
    });
    return '';
  },

  LoadVoucherTypePrintComboValues: ({ VoucherTypeID }, context) => {
    demand(context, 'CanView');
    return { Message: '', LocationCompanyCombo: placesOf(context.store, number(VoucherTypeID)), ComboTypeID: 0 };
  },

  FillVoucherTypePrints: ({ IDFieldValue }, context) => {
    demand(context, 'CanView');
    const format = context.store.get('VoucherTypePrint', IDFieldValue);
    if (!format) throw new Refusal('This record does not exist any more.');
    return format;
  },

  SaveVoucherTypePrints: ({ VTPDTO }, context) => {
    const { store, database } = context;
    stored(context, VTPDTO.VoucherTypeID);
    if (!store.get('LocationCompany', VTPDTO.LocationCompanyID)) throw new Refusal('Location is required.');
    const { PrintFileAsBase64, ExportFileAsBase64, ...format } = VTPDTO;
    if (String(PrintFileAsBase64 ?? '').length + String(ExportFileAsBase64 ?? '').length > longest)
      throw new Refusal('These files are too large.');
    // The files stay with the format, and its links lead to them.
    if (PrintFileAsBase64) format.PrintFileURL = PrintFileAsBase64;
    if (ExportFileAsBase64) format.ExportFileURL = ExportFileAsBase64;
    transaction(database, () => {
      const { VoucherTypePrintID, VoucherTypeID, LocationCompanyID } = keep(context, 'VoucherTypePrint', format, []);
      if (!format.SetasDefault) return;
      for (const other of store.list('VoucherTypePrint'))
        if (
          other.SetasDefault &&
          other.VoucherTypePrintID !== VoucherTypePrintID &&
          other.VoucherTypeID === VoucherTypeID &&
          other.LocationCompanyID === LocationCompanyID
        )
          store.put('VoucherTypePrint', { ...other, SetasDefault: false });
    });
    return '';
  },

  DeleteVoucherTypePrints: ({ VTPDTO }, context) => {
    drop(context, 'VoucherTypePrint', VTPDTO.VoucherTypePrintID, []);
    return '';
  },

  LoadVoucherTypeLocationsComboValues: ({ VoucherTypeID }, context) => {
    demand(context, 'CanView');
    const { store } = context;
    return {
      Message: '',
      LocationCompanyCombo: placesOf(store, number(VoucherTypeID)),
      WarehouseCombo: store.list('Warehouse'),
      PricelistCombo: store.list('PriceList').map(({ PricelistID, PricelistName, PriceListName }) => ({
        PriceListID: PricelistID,
        PriceListName: PriceListName ?? PricelistName,
      })),
      TaxCodeCombo: [],
    };
  },

  FillVoucherTypeLocations: ({ IDFieldValue }, context) => {
    demand(context, 'CanView');
    const [series, place] = seriesAndPlace(IDFieldValue);
    stored(context, series);
    const all = seriesAt(context.store, series, place);
    const { VTPrefixSuffixList, ...VTLocTable } = all;
    return {
      Message: '',
      VTLocTable: { ...VTLocTable, Revision: revisionOf(all) },
      VTPrefixSuffixCombo: VTPrefixSuffixList,
    };
  },

  SaveVoucherTypeLocations: ({ VTLocDTO, VTPrefixSuffixList = [] }, context) => {
    demand(context, 'CanEdit');
    const { store } = context;
    const { Revision, ...settings } = VTLocDTO;
    const [VoucherTypeID, LocationCompanyID] = seriesAndPlace(settings.VoucherTypeLocationID);
    const { VoucherName } = stored(context, VoucherTypeID);
    const sent = (VTPrefixSuffixList as Data[]).filter(
      ({ ApplicableFrom, Prefix, Suffix }) => ApplicableFrom || Prefix || Suffix,
    );
    const known: Data[] = seriesAt(store, VoucherTypeID, LocationCompanyID).VTPrefixSuffixList ?? [];
    const told = withApplied(known, sent, 'VTPrefixSuffixID');
    checkNumbering(settings, told);
    let last = Math.max(0, ...told.map((row) => number(row.VTPrefixSuffixID)));
    const prefixes = told.map(({ VTPrefixSuffixID, ApplicableFrom, Prefix = '', Suffix = '' }) => ({
      VTPrefixSuffixID: VTPrefixSuffixID || ++last,
      ApplicableFrom: dayOf(ApplicableFrom),
      Prefix: String(Prefix).trim(),
      Suffix: String(Suffix).trim(),
    }));
    const all = () => seriesAt(store, VoucherTypeID, LocationCompanyID);
    replace(context, VoucherName, Revision, all, () => {
      store.put('VoucherTypeLocation', {
        ...settings,
        // Nobody could choose a bill type that is asked for and fixed.
        FixedBillType: isOn(settings.FixedBillType) && settings.DefaultBillType !== 'PROMPT',
        VoucherTypeID,
        LocationCompanyID,
        VTPrefixSuffixList: prefixes,
      });
      if (isOn(settings.SetasDefault)) onlyDefault(store, VoucherTypeID, LocationCompanyID);
    });
    return '';
  },

  LoadVoucherTypeExpenseComboValues: ({ VoucherTypeID }, context) => {
    demand(context, 'CanView');
    return { Message: '', VTECombo: expensesOf(stored(context, VoucherTypeID)) };
  },

  FillVoucherTypeExpenses: ({ VoucherTypeExpenseID }, context) => {
    demand(context, 'CanView');
    const expense = findExpense(context, VoucherTypeExpenseID);
    return { Message: '', VTExpDTO: { ...expense, Revision: revisionOf(expense) } };
  },

  SaveVoucherTypeExpenses: ({ VTEDTO }, context) => {
    demand(context, 'CanEdit');
    const { store } = context;
    const account = store.get('Account', VTEDTO.AccountID);
    if (!account) throw new Refusal('Account is required.');
    const before = number(VTEDTO.VoucherTypeExpenseID) ? findExpense(context, VTEDTO.VoucherTypeExpenseID) : undefined;
    const type = stored(context, before?.VoucherTypeID ?? VTEDTO.VoucherTypeID);
    const { AccountID, AccountName } = account;
    const others = ((type.Expenses ?? []) as Data[]).filter((expense) => expense.AccountID !== before?.AccountID);
    if (others.some((expense) => expense.AccountID === AccountID))
      throw new Refusal(`"${AccountName}" is an expense of this voucher type already.`);
    const own = () =>
      expensesOf(stored(context, type.VoucherTypeID)).find((one) => one.AccountID === before?.AccountID);
    replace(context, before?.AccountName, VTEDTO.Revision, own, () =>
      store.put('VoucherType', { ...type, Expenses: [...others, { AccountID, AccountName, Less: !!VTEDTO.Less }] }),
    );
    return '';
  },

  DeleteVoucherTypeExpenses: ({ VTEDTO }, context) => {
    demand(context, 'CanDelete');
    const { store } = context;
    const { VoucherTypeID, AccountID } = findExpense(context, VTEDTO.VoucherTypeExpenseID);
    const type = stored(context, VoucherTypeID);
    const left = (type.Expenses as Data[]).filter((expense) => expense.AccountID !== AccountID);
    store.put('VoucherType', { ...type, Expenses: left });
    return '';
  },
};
