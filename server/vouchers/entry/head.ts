import type { VoucherKind } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { BDDTO, BMDDTO } from '../../../src/app/core/records/voucher.ts';
import { needsParty, voucherRules } from '../../../src/app/core/voucher-rules.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { type Context, Refusal } from '../../basics/context.ts';
import { later } from '../../basics/time.ts';
import { number } from '../../basics/values.ts';
import { setup } from '../../masters/business/settings.ts';
import { warehouseInUse } from '../../masters/goods/warehouses.ts';
import { booksBegin } from '../../masters/parties/company.ts';
import { type Currency, currencyAsked } from '../record/currency.ts';
import { dateOf, rowsOf, typeOf } from '../record/requests.ts';
import { kindOfSeries } from '../record/series.ts';
import type { ScreenState, Settings, Sides, VoucherBefore } from '../record/voucher.ts';
import { isBillwise, settingsOf, sidesOf } from '../record/written-with.ts';
import { hasMoved } from '../stock/where-goods-lie.ts';

/** The head of a voucher as a request tells it, with what the server knows better put in its place. */
export interface Head {
  state: ScreenState;
  VoucherTypeID: number;
  kind: VoucherKind;
  VouDate: string;
  /** Whom the request names. */
  party: number;
  /** On whose account the voucher stands: at the counter nobody needs to have a name. */
  AccountID: number;
  isBillwise: boolean;
  currency: Currency;
  sides: Sides;
  settings: Settings;
  BMDDTO: BMDDTO;
}

export function readHead({ VVDTO: state, BDList }: Data, context: Context, before?: VoucherBefore): Head {
  const { store, caller, place } = context;
  const { TDTO, AMDto } = state;
  const { VoucherTypeID } = typeOf(context, state);
  const kind = billedLater(context, kindOfSeries(store, VoucherTypeID), before);
  // What is stored is known by its id here, not by what the request says of it.
  const known = { ...state, VT: { VoucherTypeID }, TDTO: { ...TDTO, VouID: before?.VouID } };
  const settings = settingsOf(context, known);
  const currency = currencyAsked(context, known);
  // The balances of accounts are there when the books begin.
  const VouDate = kind.rows === 'balances' ? booksBegin(store, place.CompanyID) : dateOf(state);
  if (!VouDate) throw new Refusal('The date is missing.');
  if (later(VouDate, 0) !== VouDate) throw new Refusal('There is no such day.');

  const party = caller.kind === 'Account' ? caller.id : number(TDTO.AccountID) || number(AMDto?.AccountID);
  const AccountID = party || (isCounter(kind) ? settings.Ledgers.Cash : 0);
  const account = store.get('Account', AccountID);
  if (!account && needsParty(kind, false)) {
    // Somebody has deleted or merged it while this voucher was written.
    const name = String(AMDto?.AccountName || 'This account');
    throw new Refusal(
      AccountID ? `${name} does not exist any more. Choose the account anew.` : voucherRules.party.message,
    );
  }
  return {
    state,
    VoucherTypeID,
    kind,
    VouDate,
    party,
    AccountID,
    isBillwise: isBillwise(context, AccountID, before?.VouID),
    currency,
    settings,
    sides: sidesOf(context, { ...known, AMDto: { AccountID } }, rowsOf(BDList)),
    BMDDTO: withWarehouse(context, kind, state.BMDDTO, !before),
  };
}

/** Over the counter a bill can be paid in many ways, and by nobody in particular. */
export const isCounter = ({ pos, ledger, rows }: VoucherKind): boolean => !!pos && !!ledger && rows === 'items';

/** Where the business works so, goods that come in are billed by a purchase. What was saved stays as it was. */
function billedLater({ store, database }: Context, kind: VoucherKind, before?: VoucherBefore): VoucherKind {
  if (kind.name !== 'Stock Inward') return kind;
  const unbilled = before
    ? (before.items as BDDTO[]).some((row) => hasMoved(database, row.BillingID, kind))
    : isOn(setup(store).Company.LinkStockInwardWithPurchase);
  return unbilled ? { ...kind, unbilled } : kind;
}

/** Goods of which nobody says more go into the default warehouse, and leave it. What was saved stays where it is. */
function withWarehouse({ store, place }: Context, kind: VoucherKind, BMDDTO: BMDDTO, isNew: boolean): BMDDTO {
  const isOpen = isNew && kind.stock && kind.name !== 'Stock Transfer';
  const FromWarehouseID = number(BMDDTO?.FromWarehouseID) || (isOpen ? warehouseInUse(store, place.LocationID) : 0);
  return { ...BMDDTO, ...(FromWarehouseID && { FromWarehouseID }) };
}
