import type { VoucherKind } from '../../src/app/core/constants/voucher-kinds.ts';
import type { VoucherRecords } from '../../src/app/core/records/voucher.ts';
import { saidByCustomers, saidOf } from '../../src/app/core/voucher-fields.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { locationCompanyOf } from '../company.ts';
import type { Context } from '../context.ts';
import { seriesAt } from '../settings.ts';
import { dayText, today } from '../time.ts';
import { number } from '../values.ts';
import { typeOf } from './access.ts';
import { withTerms } from './party-terms.ts';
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
  const paths: readonly string[] = context.caller.kind === 'Account' ? saidByCustomers : saidOf(kind);
  const AccountID = partyIn(context, state, paths);
  const known = knownOf(context, kind, type, AccountID, before);
  const record = (name: 'TDTO' | 'BMDTO' | 'BMDDTO'): Data => {
    const fields = paths.filter((path) => path.startsWith(`${name}.`)).map((path) => path.slice(name.length + 1));
    const said = fields.filter((field) => isPlain(state[name]?.[field])).map((field) => [field, state[name][field]]);
    const own = Object.entries(known[name]).filter(([field]) => !fields.includes(field));
    return Object.fromEntries([...own, ...said]);
  };
  return {
    ...body,
    VVDTO: {
      VT: type,
      AMDto: { AccountID, AccountName: state.AMDto?.AccountName },
      TDTO: record('TDTO'),
      BMDTO: record('BMDTO'),
      BMDDTO: record('BMDDTO'),
      ExpensesCombo: expensesOf(type, state.ExpensesCombo),
    },
  };
}

const isPlain = (value: unknown): boolean => value !== undefined && (value === null || typeof value !== 'object');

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
    TDTO: { VouDate: dayText(today()), LocationCompanyID },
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
