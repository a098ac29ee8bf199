import type { VoucherKind } from '../../src/app/core/constants/voucher-kinds.ts';
import type { VoucherRecords } from '../../src/app/core/records/voucher.ts';
import { saidByCustomers, saidOf } from '../../src/app/core/voucher-fields.ts';
import {
  batchFields,
  entryFields,
  itemFieldsOf,
  paymentFields,
  referenceFields,
  warehouseFields,
} from '../../src/app/core/voucher-row-fields.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { locationCompanyOf } from '../company.ts';
import type { Context } from '../context.ts';
import { refuseLongTexts } from '../long-texts.ts';
import { seriesAt } from '../settings.ts';
import { dayText, today } from '../time.ts';
import { number, only } from '../values.ts';
import { rowsOf, typeOf } from './access.ts';
import { fixedSeller, withTerms } from './party-terms.ts';
import { withPrices } from './rates.ts';
import { kindOfSeries } from './series.ts';
import { expensesOf, withBillType } from './state.ts';

/*
 * What a request says of a voucher, and no more than that: somebody may send what his screen could not say. A screen also sends
 * back whatever the server had told it. That is known here, and better: it is left out without a word.
 */

/** The request to save a voucher as `readVoucher` takes it. `before` is the voucher that it changes. */
export function saidIn(context: Context, body: Data, before?: Data): Data {
  const { VVDTO: state } = body;
  const type = typeOf(context, state);
  const kind = kindOfSeries(context.store, type.VoucherTypeID);
  const seller = fixedSeller(context, kind);
  const paths: readonly string[] =
    context.caller.kind === 'Account'
      ? saidByCustomers
      : saidOf(kind).filter((path) => !(seller && path === 'TDTO.SalesPersonUserID'));
  const AccountID = partyIn(context, state, paths);
  const known = knownOf(context, kind, type, AccountID, before);
  const record = (name: 'TDTO' | 'BMDTO' | 'BMDDTO'): Data => {
    const fields = paths.filter((path) => path.startsWith(`${name}.`)).map((path) => path.slice(name.length + 1));
    const own = Object.entries(known[name]).filter(([field]) => !fields.includes(field));
    return { ...Object.fromEntries(own), ...pick(fields, state[name]) };
  };
  const rows: Data = Object.fromEntries(
    Object.entries(rowsSaid(kind)).map(([list, said]) => [list, rowsOf(body[list]).map(said)]),
  );
  return {
    ...rows,
    BDList: rows.BDList.map(withNames(context, before)),
    VVDTO: {
      VT: type,
      AMDto: { AccountID, AccountName: state.AMDto?.AccountName },
      TDTO: record('TDTO'),
      BMDTO: record('BMDTO'),
      BMDDTO: record('BMDDTO'),
      ExpensesCombo: expensesOf(type, state.ExpensesCombo).map((row) => ({ ...row, Amount: number(row.Amount) })),
    },
  };
}

/** The lists of a request, with what it says in a row of each. */
const rowsSaid = (kind: VoucherKind): Readonly<Record<string, (row: Data) => Data>> => ({
  BDList: (row) => ({
    ...pick(itemFieldsOf(kind), row),
    ...(row.NewRates && { NewRates: pick(['SalesRate', 'MRP'], row.NewRates) }),
  }),
  LedgerList: (row) => pick(entryFields, row),
  ListOfOutstandingsDTO: (row) => pick(referenceFields, row),
  ListOfBMPDTO: (row) => pick(paymentFields, row),
  WarehouseInwardJSON: (row) => pick(warehouseFields, row),
  BatchInwardJSON: (row) => pick(batchFields, row),
});

/**
 * Goods are called as their product is, and stand in the returns under its code. What was called otherwise when it was stored, in
 * this voucher or in the one from which it comes, stays so.
 */
function withNames({ database, store }: Context, before?: Data): (row: Data) => Data {
  const saved = new Map(((before?.items ?? []) as Data[]).map((row) => [row.BillingID, row]));
  const source = database.prepare('SELECT data FROM items WHERE BillingID = ?');
  return (row) => {
    const { ProductID, RefBillingID, OldBillingID, BillingID } = row;
    const product = store.get('Product', ProductID);
    if (!product) return row;
    const taken = number(RefBillingID) ? source.get(number(RefBillingID)) : undefined;
    const others = [saved.get(OldBillingID || BillingID), taken && JSON.parse(String(taken.data))];
    const known = others.find((other) => other?.ProductID === ProductID) ?? {
      ...product,
      ProductCode: product.AliasName,
    };
    return { ...row, ...only('ProductName ProductCode HSNCode', known) };
  };
}

/** These fields of a record, as far as it has them. A record in the place of a value is none that somebody has typed. */
function pick(fields: readonly string[], record: Data = {}): Data {
  const told = Object.fromEntries(
    fields
      .map((field) => [field, record[field]])
      .filter(([, value]) => value === null || !['object', 'undefined'].includes(typeof value)),
  );
  refuseLongTexts(told);
  return told;
}

function partyIn({ caller }: Context, { TDTO, AMDto }: Data, paths: readonly string[]): number {
  if (caller.kind === 'Account') return caller.id;
  return paths.includes('TDTO.AccountID') ? number(TDTO.AccountID) || number(AMDto?.AccountID) : 0;
}

/** What is known of a voucher before anybody says something: what is stored of it, and what a new party brings. */
function knownOf(
  context: Context,
  kind: VoucherKind,
  VT: Data,
  AccountID: number,
  before?: Data,
): Pick<VoucherRecords, 'TDTO' | 'BMDTO' | 'BMDDTO'> {
  const { store, place } = context;
  const { TDTO, BMDTO, BMDDTO } = before?.records ?? {};
  const stored = { TDTO: { ...TDTO }, BMDTO: { ...BMDTO }, BMDDTO: { ...BMDDTO } };
  if (before && before.AccountID === AccountID) return stored;

  const LocationCompanyID = locationCompanyOf(store, place);
  const blank = {
    VT,
    VTLoc: seriesAt(store, VT.VoucherTypeID, LocationCompanyID),
    TDTO: { VouDate: dayText(today()), LocationCompanyID, SalesPersonUserID: fixedSeller(context, kind) },
    AMDto: { AccountID },
  };
  const begun: Data = { ...blank, BMDTO: kind.rows === 'items' ? withBillType({}, blank) : {} };
  const brought = AccountID ? withPrices(context, withTerms(context, kind, begun)) : begun;
  return {
    TDTO: { ...stored.TDTO, ...brought.TDTO },
    BMDTO: { ...stored.BMDTO, ...brought.BMDTO },
    BMDDTO: { ...stored.BMDDTO, ...brought.BMDDTO },
  };
}
