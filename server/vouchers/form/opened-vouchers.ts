import { isRemaking, isReturn } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { CommandFlag } from '../../../src/app/core/records/voucher-flags.ts';
import type { BDDTO } from '../../../src/app/core/records/voucher.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { type Context, Refusal } from '../../basics/context.ts';
import { dayText } from '../../basics/time.ts';
import { number, only } from '../../basics/values.ts';
import { may } from '../../masters/business/rights.ts';
import { seesCosts } from '../../masters/goods/products.ts';
import { unitNames } from '../../masters/goods/units.ts';
import { locationCompanyOf } from '../../masters/parties/company.ts';
import { onlyBatches, withBatches } from '../batches/batches-without-choice.ts';
import { openCharges } from '../earlier/open-charges.ts';
import { openLine, takenOf } from '../earlier/open-lines.ts';
import { taxationGoingOn } from '../earlier/terms-taken-over.ts';
import { withDeposits } from '../money/deposits.ts';
import { balanceText } from '../money/balances.ts';
import { standing } from '../money/bills.ts';
import { asTaken } from '../money/payments.ts';
import { withPrices } from '../prices/price-list-of-a-voucher.ts';
import { priced, pricedTogether } from '../prices/price-of-all-rows.ts';
import { type Currency, currencyIn, currencyOf, isInWholeUnits } from '../record/currency.ts';
import { lastWritten } from '../record/log.ts';
import { type StoredType, typeOf } from '../record/requests.ts';
import { kindIn, kindOfSeries } from '../record/series.ts';
import { itemsOf } from '../record/stored-rows.ts';
import type { ScreenState, StoredVoucher } from '../record/voucher.ts';
import { settingsOf } from '../record/written-with.ts';
import { atCostOfToday } from '../stock/cost-of-made-goods.ts';
import { tellable, withoutWorth } from '../stock/goods-in-and-out.ts';
import { withAmountOnAccount } from './accounting-lists.ts';
import { newMode, offered, viewMode } from './commands.ts';
import { withParty } from './party.ts';
import { copied, takeOver } from './rows-taken-over.ts';
import { configured } from './screen-state.ts';
import { withSeries } from './terms.ts';

/** A stored voucher as its own screen shows it. `asked` is the state of that screen. */
export function opened(context: Context, voucher: StoredVoucher, asked: ScreenState): Data {
  const { VouID, VoucherTypeID, kind, PrintCount, IsCancelled, records } = voucher;
  const type = typeOf(context, { TDTO: { VoucherTypeID } });
  const shown = stateOf(context, voucher, asked, type);
  // An adjustment spreads what stands on account, its own part included.
  const state = kind.rows === 'none' ? withAmountOnAccount(context, shown, VouID) : shown;
  const items = itemsOf(context, VouID);
  const { BMDTO, BMPList, WIList = [], BIList = [] } = records;
  const told = tellable(context, kind);
  const own = recordsOf(context, voucher, shown);
  return {
    VVDTO: {
      ...withDeposits(context, state, items),
      ...offered(context, kind, commandsOf(context, voucher)),
      TxtPrintCountText: PrintCount,
      HText: IsCancelled ? 'Cancelled' : lastWritten(context, VouID).text,
    },
    VMDTO: {
      ...own,
      ...(kind.rows === 'none' && { T: { ...own.T, Amount: state.TDTO.Amount } }),
      BM: BMDTO,
      BDList: kind.rows === 'items' ? used(context, voucher, items) : items,
      WIList: WIList.map(told),
      BIList: BIList.map(told),
      BMPList: BMPList?.map(asTaken),
      OutstandingList: standing(context.database, voucher),
    },
    ReportData: [],
  };
}

/** A new voucher that goes on with a stored one, or copies it. It fills a form that keeps its own type and settings. */
export function begunFrom(context: Context, source: StoredVoucher, asked: ScreenState): Data {
  const type = typeOf(context, { VT: asked.VT });
  const voucher = asked.CopyMode ? source : withOpenOnly(context, source, type);
  const { VouID, kind, records } = voucher;
  const isBack = isReturn(kindOfSeries(context.store, type.VoucherTypeID)) && !isReturn(kind);
  // What goes back is credited with what was paid for it, the discount of the whole bill taken off already.
  const bill = isBack ? { ...records.BMDTO, CDRate: 0, SPDRate: 0 } : records.BMDTO;
  const begun = { ...asked, ReturnOf: isBack ? VouID : 0 };
  const Taxation = taxationGoingOn(
    kindOfSeries(context.store, type.VoucherTypeID),
    asked.BMDDTO?.Taxation,
    records.BMDDTO?.Taxation,
  );
  // What is added has the prices of its day. A list that somebody chose for one bill is not that of its copy.
  const { PartyTerms, PricelistID: chosen } = records.BMDDTO ?? {};
  const PricelistID = asked.CopyMode ? PartyTerms?.PricelistID : chosen;
  const agreed = {
    ...asked,
    VT: type,
    AMDto: { AccountID: voucher.AccountID },
    BMDTO: bill,
    BMDDTO: { ...records.BMDDTO, Taxation, PricelistID },
  };
  // An order says nothing of how and when its bill is paid, so that follows from the series of the bill.
  const isBilled = !asked.CopyMode && !kind.ledger;
  const { BMDTO = {}, BMDDTO = {} } = isBilled ? withSeries(context, agreed, true) : withPrices(context, agreed);
  const goingOn = { ...voucher, records: { ...records, BMDTO, BMDDTO } };
  const state = stateOf(context, goingOn, begun, type);
  const goods = kind.rows === 'items' ? takenGoods(context, state, voucher, !!asked.CopyMode) : undefined;
  // Only a copy takes the same goods once more. What goes on with a document takes what is open of it, or has moved already.
  const follow = (splits: readonly Data[] = []) =>
    (asked.CopyMode ? splits : [])
      .map((split) => ({ ...split, BillingID: goods?.ids.get(split.BillingID) ?? 0 }))
      .map(tellable(context, kind));
  const { WIList, BIList } = records;
  const onlyThere = asked.CopyMode || !goods ? [] : onlyBatches(context, state, goods.rows);
  const own = recordsOf(context, goingOn, state);
  const BDList = goods ? withBatches(goods.rows, onlyThere) : itemsOf(context, VouID);
  return {
    VVDTO: {
      ...withDeposits(context, { ...state, TDTO: { ...state.TDTO, VouID: 0 } }, BDList),
      ...offered(context, kindIn(context, state), newMode),
      TxtPrintCountText: 0,
      HText: '',
      WrittenAt: '',
    },
    VMDTO: {
      ...own,
      T: newHeader(own.T),
      BM: newBill(context, state, BMDTO, asked),
      BDList,
      WIList: follow(WIList),
      BIList: [...follow(BIList), ...onlyThere],
    },
    ReportData: [],
  };
}

/** How a new bill is paid is its own affair, most of all at the counter: what another one took or gave back is settled there. */
function newBill(context: Context, { VTLoc }: Data, BMDTO: Data, asked: ScreenState): Data {
  const { BillType: usual } = kindIn(context, asked).pos ? (asked.BMDTO ?? {}) : BMDTO;
  const BillType = isOn(VTLoc.FixedBillType) ? VTLoc.DefaultBillType : usual;
  return { ...BMDTO, BillType, AmountReceived: 0, AmountRefund: 0 };
}

/** A document as the next one goes on with it: what others have charged of its freight is not charged again. */
function withOpenOnly(context: Context, source: StoredVoucher, type: StoredType): StoredVoucher {
  const { VouID, records } = source;
  const open = openCharges(
    context,
    [VouID],
    currencyIn(context, { VT: type, TDTO: only('CurrencyID ForexRate', records.TDTO) }),
  );
  const ExpensesCombo = [...open].map(([AccountID, Amount]) => ({ AccountID, Amount }));
  return { ...source, records: { ...records, ExpensesCombo } };
}

/** The currency of a stored voucher, as far as it can be that of the one on the screen. */
const currencyFor = (context: Context, { CurrencyID, ForexRate }: Data, asked: ScreenState, VT: StoredType): Currency =>
  currencyIn(context, { ...asked, VT, TDTO: { ...asked.TDTO, CurrencyID, ForexRate } });

/** The state of a screen of this type, with the header and the party of the voucher. */
function stateOf(
  context: Context,
  { AccountID, ContraID, records }: StoredVoucher,
  asked: ScreenState,
  type: StoredType,
): Data {
  const { TDTO, BMDTO, BMDDTO, ExpensesCombo } = records;
  const header = { ...asked.TDTO, ...currencyFor(context, TDTO, asked, type) };
  const state = { ...asked, TDTO: header, BMDTO, BMDDTO, AMDto: { AccountID }, ExpensesCombo };
  const ContraAccountName = context.store.get('Account', ContraID)?.AccountName ?? '';
  const own = {
    IsNew: !!asked.ImportMode,
    TempAffectStock: false,
    // What is open of the charges of another document is told in the currency of this one already.
    TypedIn: currencyOf(context.store, asked.ImportMode && !asked.CopyMode ? header : TDTO),
    IsPartyAnew: false,
    TakenOut: [],
    OldAccountID: AccountID,
    ContraAccountName,
  };
  const shown = withParty(context, { ...state, ...own, VT: type });
  return configured(context, shown, type);
}

/** The records that a screen takes over, whatever becomes of the voucher there. */
function recordsOf(context: Context, voucher: StoredVoucher, state: ScreenState): Data {
  const { VouID, VouDate, IsCancelled, kind, records } = voucher;
  const LocationCompanyID = locationCompanyOf(context.store, voucher);
  const { TDTO, BMDDTO, LedgerList } = records;
  return {
    T: {
      ...TDTO,
      ...only('CurrencyID ForexRate', state.TDTO),
      ...(isRemaking(kind) && !seesCosts(context) && { Amount: 0 }),
      VouID,
      LocationCompanyID,
      VouDate: dayText(VouDate),
      IsCancelled: !!IsCancelled,
      LastEntry: lastWritten(context, VouID).entry,
    },
    BMD: BMDDTO,
    ExpenseList: state.ExpensesCombo,
    // Balances have moved on since the rows were typed.
    LedgerList: LedgerList?.map((row) => {
      const account = context.store.get('Account', row.AccountID);
      const AccountDTO = only('AccountID AccountName GroupID IsBillwiseOn IsCostCenterOn', account);
      return { ...row, AccountDTO, Balance: balanceText(context, account) };
    }),
  };
}

/** A new voucher is not cancelled, whatever became of the one with which it begins. */
function newHeader({ CancelledReasonID: _, CancelledRemarks: __, ...header }: Data): Data {
  return { ...header, IsCancelled: false };
}

/** What can be done with a stored voucher. One that is cancelled is only read. */
function commandsOf(context: Context, { kind, IsCancelled }: StoredVoucher): Record<CommandFlag, boolean> {
  if (IsCancelled) return { ...viewMode, CmdEditVisible: false, CmdCancelVisible: false };
  const { becomes, stock, behaviour, parts } = kind;
  // Goods that have come in get their labels.
  const comesIn = !!stock && (behaviour === -1 || !!parts);
  return {
    ...viewMode,
    CmdMakeInvoiceVisible: !!becomes,
    CmdPrintBarcodeVisible: comesIn && may(context, 'CanView', 'BarcodePrinting'),
  };
}

export const usedUp = 'Everything in this voucher has been taken over already.';

/**
 * The rows of a new voucher that goes on with this one take what is open of them; a copy takes all and knows no source.
 * The ids tell which row came from which.
 */
function takenGoods(context: Context, state: ScreenState, voucher: StoredVoucher, isCopy: boolean) {
  const ids = new Map<number, number>();
  const items = itemsOf(context, voucher.VouID);
  const rows = items.flatMap((row) => {
    const taken = isCopy ? copied(context, state, voucher, row) : goneOn(context, state, row);
    if (taken) ids.set(number(row.BillingID), taken.BillingID);
    return taken ? [{ ...taken, SNo: ids.size }] : [];
  });
  if (!rows.length && items.length) throw new Refusal(usedUp);
  return { rows: pricedTogether(context, state, rows), ids };
}

function goneOn(context: Context, state: ScreenState, row: BDDTO): Data | undefined {
  const line = openLine(context, row.BillingID);
  return line.Pending > 0 ? takeOver(context, state, line, line.Pending) : undefined;
}

/**
 * The rows of a stored voucher for whoever changes it. In a bill of whole rupees the first ones have taken what was missing to these.
 * They give it back, so that it is reckoned anew from what each row comes to.
 */
export function rowsToChange(context: Context, voucher: StoredVoucher): Data[] {
  const { VouID, VoucherTypeID, AccountID, kind, records } = voucher;
  const items = itemsOf(context, VouID);
  const state = { ...records, TDTO: { ...records.TDTO, VouID }, VT: { VoucherTypeID }, AMDto: { AccountID } };
  const isWhole = isInWholeUnits(kind, settingsOf(context, state), currencyOf(context.store, records.TDTO));
  return used(context, voucher, isWhole ? priced(context, state, items) : items);
}

/** Rows as they are stored, with a mark on those that other vouchers took over. What was made tells what it costs by now. */
function used(context: Context, { VouID, kind }: StoredVoucher, rows: BDDTO[]): Data[] {
  const costs = seesCosts(context);
  return atCostOfToday(context.database, VouID, kind, rows).map(
    ({ CostRate, CostValue, MarkUp, NewRates: _, ...row }) => ({
      ...(costs || !isRemaking(kind) ? row : withoutWorth(row)),
      ...(costs && { CostRate, CostValue, MarkUp }),
      Units: unitNames(context, row, isReturn(kind) || isOn(row.IsReturn)),
      IsUsed: takenOf(context, row.BillingID) > 0,
    }),
  );
}
