import type { VoucherKind } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { VoucherRecords } from '../../../src/app/core/records/voucher.ts';
import { saidByCustomers, saidOf, type SaidPath, sortOf } from '../../../src/app/core/voucher-fields.ts';
import {
  batchFields,
  entryFields,
  type Fields,
  itemFieldsOf,
  orderedFields,
  paymentFields,
  referenceFields,
  warehouseFields,
} from '../../../src/app/core/voucher-row-fields.ts';
import { type Data, isEmpty, isOn } from '../../../src/app/kit/data.ts';
import { pick } from '../../basics/allowed-values.ts';
import type { Context } from '../../basics/context.ts';
import { prepared } from '../../basics/database.ts';
import { dayText, today } from '../../basics/time.ts';
import { number, only } from '../../basics/values.ts';
import { mayChangeRates } from '../../masters/business/roles.ts';
import { voucherSettings } from '../../masters/business/settings.ts';
import { locationCompanyOf } from '../../masters/parties/company.ts';
import { fixedSeller, withSeries, withTerms } from '../form/terms.ts';
import { givenLists } from '../prices/price-list-of-a-voucher.ts';
import { chargesIn } from '../record/charges.ts';
import { dateOf, rowsOf, type StoredType, typeOf } from '../record/requests.ts';
import { kindOfSeries } from '../record/series.ts';
import { rowsBefore } from '../record/stored-rows.ts';
import type { ScreenState, VoucherBefore } from '../record/voucher.ts';

/*
 * What a request says of a voucher, and no more than that: somebody may send what his screen could not say. A screen also sends
 * back whatever the server had told it. That is known here, and better: it is left out without a word.
 */

/** Columns for texts of the business's own. */
const customColumns = Array.from({ length: 10 }, (_, n) => `Custom${n + 1}` as const);

/** The request to save a voucher as `readVoucher` takes it. `before` is the voucher that it changes. */
export function saidIn(context: Context, body: Data, before?: VoucherBefore): Data {
  const { VVDTO: state } = body;
  // Customers say nothing of charges either.
  const charges = context.caller.kind === 'Account' ? before?.records.ExpensesCombo : state.ExpensesCombo;
  const type = typeOf(context, state);
  const kind = kindOfSeries(context.store, type.VoucherTypeID);
  const paths = pathsOpen(context, kind, type.VoucherTypeID);
  const AccountID = partyIn(context, state, paths);
  const VouDate = paths.includes('TDTO.VouDate') && dateOf(state) ? state.TDTO.VouDate : dayText(today());
  const known = knownOf(context, kind, type, { AccountID, VouDate }, before);
  const record = (name: 'TDTO' | 'BMDTO' | 'BMDDTO'): Data => {
    const fields: Fields = Object.fromEntries(
      paths
        .filter((path) => path.startsWith(`${name}.`))
        .map((path) => [path.slice(name.length + 1), sortOf[path as SaidPath]]),
    );
    const own = Object.entries(known[name]).filter(([field]) => !Object.hasOwn(fields, field));
    return { ...Object.fromEntries(own), ...pick(fields, state[name]) };
  };
  const rows: Data = Object.fromEntries(
    Object.entries(rowsSaid(context, kind, type.VoucherTypeID)).map(([list, said]) => [
      list,
      rowsOf(body[list]).map(said),
    ]),
  );
  const charged = { VT: type, TDTO: { VouID: before?.VouID }, ExpensesCombo: charges };
  const said = {
    VT: type,
    IsPartyAnew: isOn(state.IsPartyAnew),
    ReturnOf: number(state.ReturnOf),
    AMDto: { AccountID, AccountName: state.AMDto?.AccountName },
    TDTO: record('TDTO'),
    BMDTO: record('BMDTO'),
    BMDDTO: record('BMDDTO'),
    ExpensesCombo: chargesIn(context, charged).map((row) => ({ ...row, Amount: number(row.Amount) })),
  };
  return {
    ...rows,
    BDList: rows.BDList.map(withNames(context, before)),
    VVDTO: paths.includes('BMDDTO.PricelistID') ? withGivenList(context, said, rows.BDList, before) : said,
  };
}

/** What the caller's screen can say in the head of a voucher of this series, as the business has set it up. */
function pathsOpen(context: Context, kind: VoucherKind, series: number): string[] {
  const { store, caller } = context;
  if (caller.kind === 'Account') return [...saidByCustomers];
  const isPaidBefore = isOn(voucherSettings(store, series).EnableAdvanceAmountOption);
  const closed: (SaidPath | undefined)[] = [
    fixedSeller(context, kind) ? 'TDTO.SalesPersonUserID' : undefined,
    isPaidBefore ? undefined : 'BMDDTO.Advance',
  ];
  return saidOf(kind).filter((path) => !closed.includes(path as SaidPath));
}

/** Who may not change rates chooses no price list either. */
function withGivenList(
  context: Context,
  state: ScreenState,
  rows: readonly Data[],
  before?: VoucherBefore,
): ScreenState {
  if (mayChangeRates(context)) return state;
  const lists = givenLists(context, state, rows, before);
  const [usual] = lists;
  const told = number(state.BMDDTO?.PricelistID);
  return { ...state, BMDDTO: { ...state.BMDDTO, PricelistID: lists.includes(told) ? told : usual } };
}

/** The lists of a request, with what it says in a row of each. Columns that the business has not named are none. */
function rowsSaid(
  { store, caller }: Context,
  kind: VoucherKind,
  series: number,
): Readonly<Record<string, (row: Data) => Data>> {
  if (caller.kind === 'Account') return { BDList: (row) => pick(orderedFields, row) };
  const settings = voucherSettings(store, series);
  const fields = itemFieldsOf(
    kind,
    customColumns.filter((column) => !isEmpty(settings[`Detail${column}`])),
  );
  const isBought = kind.trade === 'buys';
  return {
    BDList: (row) => ({
      ...pick(fields, row),
      ...(isBought && row.NewRates && { NewRates: pick({ SalesRate: 'number', MRP: 'number' }, row.NewRates) }),
    }),
    LedgerList: (row) => pick(entryFields, row),
    ListOfOutstandingsDTO: (row) => pick(referenceFields, row),
    ListOfBMPDTO: (row) => pick(paymentFields, row),
    WarehouseInwardJSON: (row) => pick(warehouseFields, row),
    BatchInwardJSON: (row) => pick(batchFields, row),
  };
}

/**
 * Goods are called as their product is, and stand in the returns under its code. What was called otherwise when it was stored, in
 * this voucher or in the one from which it comes, stays so, and so do texts under columns that are gone.
 */
function withNames({ database, store }: Context, before?: VoucherBefore): (row: Data) => Data {
  const saved = rowsBefore(before);
  const source = prepared(database, 'SELECT data FROM items WHERE BillingID = ?');
  return (row) => {
    const { ProductID, RefBillingID, OldBillingID, BillingID } = row;
    const product = store.get('Product', ProductID);
    if (!product) return row;
    const taken = number(RefBillingID) ? source.get(number(RefBillingID)) : undefined;
    const others = [saved.get(OldBillingID || BillingID), taken && JSON.parse(String(taken.data))];
    const known = others.find((other) => other?.ProductID === ProductID);
    return {
      ...only(customColumns.join(' '), known),
      ...row,
      ...only('ProductName ProductCode HSNCode', known ?? { ...product, ProductCode: product.AliasName }),
      // Papers call the goods so ever after, also when they are corrected.
      ...(known && { PrintName: known.PrintName ?? known.ProductName }),
    };
  };
}

function partyIn({ caller }: Context, { TDTO, AMDto }: ScreenState, paths: readonly string[]): number {
  if (caller.kind === 'Account') return caller.id;
  return paths.includes('TDTO.AccountID') ? number(TDTO?.AccountID) || number(AMDto?.AccountID) : 0;
}

/** What is known of a voucher before anybody says something: what is stored of it, and what a new party brings. */
function knownOf(
  context: Context,
  kind: VoucherKind,
  VT: StoredType,
  { AccountID, VouDate }: { AccountID: number; VouDate: string },
  before?: VoucherBefore,
): Pick<VoucherRecords, 'TDTO' | 'BMDTO' | 'BMDDTO'> {
  const { store, place } = context;
  const { TDTO, BMDTO, BMDDTO } = before?.records ?? {};
  const stored = { TDTO: { ...TDTO }, BMDTO: { ...BMDTO }, BMDDTO: { ...BMDDTO } };
  if (before && before.AccountID === AccountID) return stored;

  const LocationCompanyID = locationCompanyOf(store, place);
  const header = { VouDate, LocationCompanyID, SalesPersonUserID: fixedSeller(context, kind) };
  const blank: Data = { VT, TDTO: header, AMDto: { AccountID } };
  const begun = kind.rows === 'items' ? withSeries(context, blank) : { ...blank, BMDTO: {} };
  const brought: Data = AccountID ? withTerms(context, kind, begun) : begun;
  return {
    TDTO: { ...stored.TDTO, ...brought.TDTO },
    BMDTO: { ...stored.BMDTO, ...brought.BMDTO },
    BMDDTO: { ...stored.BMDDTO, ...brought.BMDDTO },
  };
}
