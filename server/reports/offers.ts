import { idOf, type Screen } from '../../src/app/core/constants/screens.ts';
import { ProductTypes } from '../../src/app/core/constants/vocabulary.ts';
import { RegDTO } from '../../src/app/core/records/report-layout.ts';
import { RptDTO } from '../../src/app/core/records/report.ts';
import type { Company } from '../../src/app/core/records/session.ts';
import { type Data, isOn } from '../../src/app/kit/data.ts';
import { listOf } from '../../src/app/shared/dialogs/search-kinds.ts';
import { pagesOf } from '../../src/app/shared/report/option-pages.ts';
import { isPivot } from '../../src/app/shared/report/pivot-fields.ts';
import type { Context } from '../basics/context.ts';
import type { Store } from '../basics/store.ts';
import { dayText, firstDayOf, lastDayOf, today } from '../basics/time.ts';
import { only } from '../basics/values.ts';
import { setup } from '../masters/business/settings.ts';
import { staffOf } from '../masters/business/users.ts';
import { dimensions } from '../masters/goods/matrices.ts';
import { damageWarehouses } from '../masters/goods/warehouses.ts';
import { moneyAccounts } from '../masters/parties/accounts.ts';
import { booksBegin, companyVariables } from '../masters/parties/company.ts';
import { entryOf } from './all-reports.ts';
import { valuations } from './stock/movements.ts';

const entry = (ComboName: string, index: number) => ({ ComboID: index + 1, ComboName });

/** What businesses call the texts that people type into rows, as `BDCustom1` and so on. Two series may call one differently. */
export function rowCaptions(store: Store): Data {
  const settings = store.list('VoucherSettings');
  const told = Array.from({ length: 10 }, (_, n): [string, string] => {
    const captions = settings.map((own) => String(own[`DetailCustom${n + 1}`] ?? '').trim()).filter(Boolean);
    return [`BDCustom${n + 1}`, [...new Set(captions)].join(' / ')];
  });
  return Object.fromEntries(told.filter(([, caption]) => caption));
}

/** Settings of the book on which columns depend. Clients read them from what a report is asked for. */
const habits = 'BusinessVertical MaintainInventoryByWeightForJewel SyncEnabled';

/** Whoever arranges an analysis himself can have the groups of its lines added up. */
const subtotals = { parts: { ProductWise: '' }, more: { ChkProductwiseText: 'Sub Totals' } };

/** What is offered only where a business has something of the kind. */
const missing = (store: Store): RegExp[] => [
  ...(damageWarehouses(store).length ? [] : [/^Damage/]),
  ...(store.has('Division') ? [] : [/^Division/]),
  ...(store.has('CommodityCode') ? [] : [/Commodity Code/]),
];

/** Who works here, at which banks the business is, and who delivers its goods: staff alone chooses from that. */
const namesFor = (store: Store): Data => ({
  SalesPersonCombo: staffOf(store),
  // Reports tell of closed accounts, too.
  CashBankAccountCombo: moneyAccounts(store).map(({ IsInactive: _, ...account }) => account),
  TransportCombo: store.list('Transport'),
});

/** The layout record of a screen and the parameters with which it begins. */
export function offerOf(name: Screen, asked: Data, context: Context): { RDTO: Data; RegDTO: Data } {
  const { store, place, caller } = context;
  const {
    types = [],
    begins,
    status = [],
    summary: told = [],
    parts = isPivot(idOf(name)) ? subtotals.parts : {},
    options,
    views = [],
    more = isPivot(idOf(name)) ? subtotals.more : {},
    DTO,
    since,
    ahead = false,
  } = entryOf(name);
  const summary = typeof told === 'function' ? told(context) : told;
  const now = today();
  const [first, last] = [firstDayOf(place.year), lastDayOf(place.year)];
  const to = now < last && !ahead ? now : last;
  const books = () => store.list('Company').map(({ CompanyID }) => booksBegin(store, CompanyID));
  const from = since === 'month' ? `${to.slice(0, 8)}01` : since === 'books' ? books().sort()[0] : first;
  const without = missing(store);
  const offered = (entry: string) => !without.some((pattern) => pattern.test(entry));
  return {
    RDTO: {
      ...RptDTO(),
      ...asked,
      ...only(habits, setup(store).Company),
      ValuationBy: valuations[0],
      ShowODOnDueDate: true,
      ...DTO,
      ScreenID: idOf(name),
      FromDate: dayText(from),
      ToDate: dayText(to),
      VouDate: dayText(to),
    },
    RegDTO: {
      ...RegDTO(),
      RegisterTypeCombo: types.filter(offered),
      CmbRegisterTypeSelectedIndex: begins ? types.filter(offered).indexOf(begins(context)) : 0,
      StatusCombo: status,
      SummaryCombo: summary,
      SummaryButtonCombo: views.filter(offered).map(entry),
      LayoutRegisterTypeVisible: !!types.length,
      LayoutRegisterTypeText: 'Register Type',
      LayoutStatusVisible: !!status.length,
      LayoutStatusText: 'Status',
      LayoutSummaryOnVisible: !!summary.length,
      LayoutSummaryOnText: 'Summary On',
      LayoutOptionsVisible: true,
      ...rowCaptions(store),
      HasSeveralLocations: store.list('Location').filter(({ IsInactive }) => !isOn(IsInactive)).length > 1,
      ...Object.fromEntries(dimensions(store).map(({ Slot, ComboType }) => [`Matrix${Slot}`, ComboType])),
      LayoutDateRangeVisible: true,
      LayoutOtherViewsVisible: !!views.length,
      ...Object.fromEntries(
        Object.entries(parts).flatMap(([part, caption]) => [
          [`Layout${part}Visible`, true],
          [`Layout${part}Text`, caption],
        ]),
      ),
      ...Object.fromEntries(options.flatMap(({ page }) => (page ? [[`Option${page}`, true]] : []))),
      ValuationMethodCombo: valuations,
      ProductTypesCombo: Object.values(ProductTypes),
      ...(caller.kind === 'User' && namesFor(store)),
      ...more,
    },
  };
}

const hasSeveralUnits = ({ EnableMultipleUnit, ShowPrimaryUnitInInventory }: Company): boolean =>
  isOn(EnableMultipleUnit) && !isOn(ShowPrimaryUnitInInventory);

/** Options that say nothing as long as a business has none of what they are about. */
const needed: [fields: string, has: (company: Company, context: Context, name: Screen) => unknown][] = [
  ['ShowBatch SortByBatch', ({ HavingBatchProducts }) => isOn(HavingBatchProducts)],
  ['WithWarehouse', ({ EnableMultipleWarehouse }) => isOn(EnableMultipleWarehouse)],
  ['ShowDamageStock', (_, { store }) => damageWarehouses(store).length],
  ['ShowProductImage', (_, { store }) => store.has('Document')],
  ['ShowForexColumns ShowForexRates', ({ EnableMultiCurrency }) => isOn(EnableMultiCurrency)],
  ['DefaultUnit', hasSeveralUnits],
  // The summary tells quantities in several units or with their weight.
  [
    'ShowAlternateUnit',
    (company, _, name) => isOn(company.GrossWeightRequired) && !(name === 'StockSummary' && hasSeveralUnits(company)),
  ],
];

/**
 * The fields on the pages of a report that its options dialog leaves out: those that the report does not know, and boxes that
 * look for entries of a list as long as nobody made any, which `hasChoices` tells.
 */
export function notOffered(
  name: Screen,
  RegDTO: Data,
  context: Context,
  hasChoices: (list: string) => boolean,
): string[] {
  const known = new Set(entryOf(name).options.flatMap(({ fields }) => fields));
  const company = companyVariables(context.store, context.place);
  for (const [fields, has] of needed)
    if (!has(company, context, name)) for (const field of fields.split(' ')) known.delete(field);
  return pagesOf(idOf(name), RegDTO, false)
    .flatMap(({ groups }) => groups.flatMap(({ fields }) => fields))
    .filter(({ path, kind, several }) => !known.has(path) || (several && !hasChoices(listOf(String(kind)))))
    .map(({ path }) => path);
}
