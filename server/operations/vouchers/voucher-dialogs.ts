import { GSTStatTypes } from '../../../src/app/core/constants/vocabulary.ts';
import { follows, isReturn } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { BDDTO } from '../../../src/app/core/records/voucher.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { amountText, roundTo } from '../../../src/app/kit/numbers.ts';
import { type Context, type Handler, Refusal } from '../../basics/context.ts';
import { dayText, today } from '../../basics/time.ts';
import { number } from '../../basics/values.ts';
import { seesBalance } from '../../masters/business/rights.ts';
import { setup } from '../../masters/business/settings.ts';
import { warehousesEver } from '../../masters/goods/warehouses.ts';
import { isCustomer } from '../../masters/parties/gst-party.ts';
import { piecesTyped, splitsBack } from '../../vouchers/batches/batches-going-back.ts';
import { onlyBatches, withBatches } from '../../vouchers/batches/batches-without-choice.ts';
import { refuseBackHere, refuseOtherNumber } from '../../vouchers/checks/gst-number-checks.ts';
import { refuseParts } from '../../vouchers/checks/row-checks.ts';
import { withTakenOff } from '../../vouchers/earlier/foot-discounts.ts';
import { besideRows, withFreeBelow } from '../../vouchers/earlier/free-beside.ts';
import { withOpenCharges } from '../../vouchers/earlier/open-charges.ts';
import { foreignRows, openLine } from '../../vouchers/earlier/open-lines.ts';
import { leftBeside } from '../../vouchers/earlier/sold-lines.ts';
import { withSourceTerms } from '../../vouchers/earlier/terms-taken-over.ts';
import { areBack, withChosenBack } from '../../vouchers/form/goods-back.ts';
import { olderRows } from '../../vouchers/form/older-goods.ts';
import { takeOver } from '../../vouchers/form/rows-taken-over.ts';
import { configured } from '../../vouchers/form/screen-state.ts';
import { linesBilled, openAdvances } from '../../vouchers/money/advances.ts';
import { withDeposits } from '../../vouchers/money/deposits.ts';
import { nameOfBill } from '../../vouchers/money/bills.ts';
import { settledBy } from '../../vouchers/money/double-entry.ts';
import { daysOpen, openBills } from '../../vouchers/money/open-bills.ts';
import {
  asKept,
  asTaken,
  chargeRate,
  checkRefunds,
  handedOver,
  howToOwe,
  offeredModes,
  paymentsOf,
  withoutChange,
} from '../../vouchers/money/payments.ts';
import { pricedTogether } from '../../vouchers/prices/price-of-all-rows.ts';
import { dateOf, filled, rowsOf, rowsOfVoucher, typeOf } from '../../vouchers/record/requests.ts';
import { kindIn, kindOfSeries } from '../../vouchers/record/series.ts';
import { stored } from '../../vouchers/record/stored-vouchers.ts';
import { partsTogether, sum } from '../../vouchers/record/sums-of-rows.ts';
import type { ScreenState } from '../../vouchers/record/voucher.ts';
import { tellable } from '../../vouchers/stock/goods-in-and-out.ts';
import { hasMoved } from '../../vouchers/stock/where-goods-lie.ts';
import { lyingIn, usualSource } from '../../vouchers/stock/warehouses-of-rows.ts';
import { soldOf } from '../../vouchers/stock/worth.ts';

/** Numbers the columns of a dialog, so that the client can say which was typed into. */
export const numbered = (state: ScreenState): Data =>
  Object.fromEntries(
    Object.keys(state)
      .filter((field) => /^Col[A-Z]/.test(field))
      .map((field, index) => [field, index + 1]),
  );

/**
 * Where rests are rounded off, a bill that is paid but for less than one rupee is settled, and so is money of which less than
 * one rupee is left. Discounts can be typed on phones alone there, and stay as they are.
 */
function roundedOff(rows: readonly Data[], amount: number): Data[] {
  const isSmall = (rest: number) => rest > 0 && rest < 1;
  const rounded = rows.map((row) => {
    if (number(row.Discount) >= 1 || number(row.Excess) >= 1) return row;
    const rest = roundTo(Math.abs(number(row.Pending)) - number(row.AdjustedAmount), 2);
    return { ...row, Excess: 0, Discount: number(row.AdjustedAmount) && isSmall(rest) ? rest : 0 };
  });
  const left = roundTo(amount - sum(rounded, 'AdjustedAmount'), 2);
  const last = rounded.findLast((row: Data) => number(row.AdjustedAmount) && !row.Discount);
  return rounded.map((row) => (row === last && isSmall(left) ? { ...row, Excess: left } : row));
}

export const voucherDialogOperations: Record<string, Handler> = {
  GetOutstandingAdjustmentList: ({ AVDTO: state, VouID, ListOfOutstandingsDTO, BDList }, context) => {
    const references = rowsOf(ListOfOutstandingsDTO);
    const chosen = references.filter((row) => ofLedger(row, state.LedgerSNo));
    const newBill = chosen.find(({ RefType }) => RefType === 'NR' || RefType === 'AD');
    // What other rows of a journal settle is no more open here.
    const taken = references.filter(
      (row) => !ofLedger(row, state.LedgerSNo) && number(row.AccountID ?? state.AccountID) === number(state.AccountID),
    );
    const account = context.store.get('Account', state.AccountID);
    if (account && !seesBalance(context, account)) throw new Refusal('Permission denied.');
    const amount = number(state.TxtAmountEditValue);
    // What was paid in advance for the goods is taken off their bill without a word.
    const lines = linesBilled(rowsOf(BDList));
    const advances = openAdvances(context.database, lines, number(state.AccountID), number(VouID));
    const money = ['Receipt', 'Payment'].includes(state.VType);
    const bills = openBills(context, number(state.AccountID), number(VouID))
      .filter(({ RefVouID }) => !advances.some((advance) => advance.VouID === RefVouID))
      .map((bill) => withoutTaken(bill, taken))
      // Only what stands on the other side can be settled.
      .filter(({ RefVouID, Pending }) => RefVouID !== VouID && Pending * amount < 0);
    // Who pays all that he owes, or owes for one bill alone, has nothing to choose. What he had chosen for another amount is replaced.
    const isAll = bills.length === 1 || Math.abs(amount) >= Math.abs(sum(bills, 'Pending'));
    const isOther = chosen.length ? sum(chosen, 'Amount') !== amount : !number(VouID);
    const isProposed = money && isAll && isOther;
    const kept = isProposed ? [] : chosen.filter(({ RefType }) => RefType === 'AR');
    let running = 0;
    const rows = bills.map((bill) => {
      const { RefVouID, Pending, VoucherType, VouDate, due, SalesPersonUserID } = bill;
      const own = kept.find((row) => row.RefID === RefVouID);
      const side = Math.sign(Pending);
      const [Discount, Excess] = [number(own?.Discount), number(own?.Excess)];
      const proposed = isProposed ? Math.min(Math.abs(amount), roundTo(Math.abs(Pending), 2)) : 0;
      // The money of a row is what it settles and what was paid too much.
      const adjusted = own ? roundTo(Math.abs(number(own.Amount)) - Excess, 2) : proposed;
      running = roundTo(running + Pending, 2);
      const settled = -roundTo(adjusted + Discount, 2) * side || 0;
      return {
        RefID: RefVouID,
        Type: VoucherType,
        RefName: nameOfBill(bill),
        VouDate: dayText(VouDate),
        Amount: bill.Amount * side,
        Balance: roundTo(Pending, 2),
        Pending: roundTo(Pending, 2),
        BalanceType: side,
        AdjustedAmount: adjusted,
        Discount,
        Excess,
        TotalAdj: settled,
        AdjExcess: -roundTo(adjusted + Excess, 2) * side || 0,
        Difference: adjusted ? roundTo(Pending + settled, 2) : 0,
        RunTotal: running,
        BillDisc: 0,
        OD: daysOpen(bill, due, today()),
        SalesPersonUserID,
        ...(isOn(state.ShowStockAndSales) && soldOf(context.database, RefVouID)),
      };
    });
    const left = roundTo(amount - rows.reduce((total, row) => total + row.AdjExcess, 0), 2);
    return {
      Message: '',
      OutstandingCombo: rows,
      AVDTO: {
        ...state,
        ...numbered(state),
        TxtDaysText: state.TxtDaysText || newBill?.DueDays,
        TxtAdjustedEditValue: 0,
        TxtDifferenceEditValue: left,
        HideDiscountColumns: state.HideDiscountColumns || !money,
      },
    };
  },

  SaveAdjustmentDetails: ({ AVDTO: state, VVDTO, OutstandingListJSON, ListOfOutstandingsDTO }, { store }) => {
    const { LedgerSNo, AccountID, TxtRefNameText, TxtDaysText, NewRefID, VType, BehaviourValue } = state;
    const amount = number(state.TxtAmountEditValue);
    const isMoney = ['Receipt', 'Payment'].includes(VType);
    const rounds = isMoney && isOn(setup(store).Company.EnableRoundOffInReceiptPayment);
    const rows = rowsOf(OutstandingListJSON);
    const settled = (rounds ? roundedOff(rows, Math.abs(amount)) : rows)
      .filter((row) => number(row.AdjustedAmount) || number(row.Discount))
      .map(({ RefID, RefName, AdjustedAmount, Discount, Excess }) => ({
        RefType: 'AR',
        LedgerSNo,
        AccountID,
        RefID,
        RefVouID: RefID,
        RefNo: RefName,
        RefName,
        Amount: roundTo(Math.sign(amount) * (number(AdjustedAmount) + number(Excess)), 2),
        Discount: number(Discount),
        Excess: number(Excess),
      }));
    const left = roundTo(amount - sum(settled, 'Amount'), 2);
    if (left * amount < 0) throw new Refusal('More is adjusted than the voucher is worth.');
    const RefType = isMoney ? 'AD' : 'NR';
    const rest = {
      RefType,
      LedgerSNo,
      RefID: NewRefID,
      RefName: TxtRefNameText,
      RefNo: TxtRefNameText,
      DueDays: TxtDaysText,
    };
    const others = rowsOf(ListOfOutstandingsDTO).filter((row) => !ofLedger(row, LedgerSNo));
    // A bill that we write is called by its own number unless somebody names it. Journals of GST write one. Plain ones do so only where
    // nothing is open that they could settle: TDS that a customer holds back belongs to his bill.
    const isSettled = ({ Pending, AdjustedAmount }: Data) => number(AdjustedAmount) >= Math.abs(number(Pending));
    // A debit note to a supplier lowers a bill of his.
    const isToSupplier = VVDTO?.TDTO?.GSTStatType === GSTStatTypes.DebitNote && !isCustomer(store, AccountID);
    const isBill = (isOn(VVDTO?.IsPOSMode) && !isToSupplier) || rows.every(isSettled);
    const isOurs = VType === 'Journal' && BehaviourValue === 1 && isBill;
    return {
      Message: left && !TxtRefNameText && !isOurs ? `Amount Yet To Be Adjusted : ${Math.abs(left).toFixed(2)}` : '',
      OutstandingCombo: [...others, ...settled, ...(left ? [{ ...rest, Amount: left }] : [])],
    };
  },

  LoadInitialMOPValues: ({ MVDTO: state, VVDTO, BMPListJSON }, context) => {
    const paid = rowsOf(BMPListJSON).map(asKept);
    const { VoucherTypeID } = typeOf(context, VVDTO);
    const kind = kindOfSeries(context.store, VoucherTypeID);
    const modes = offeredModes(context, VoucherTypeID, paid);
    // Over the counter the cashier may have typed already what was handed over.
    const received = VVDTO.IsPOSMode && !paid.length ? number(VVDTO.BMDTO?.AmountReceived) : 0;
    const cash = modes.find(({ ModeOfPaymentType }) => ModeOfPaymentType === 'Cash');
    return {
      Message: '',
      MVDTO: { ...state, ...numbered(state) },
      BMPCombo: modes.map((mode) => ({
        ModeOfPaymentID: mode.ModeOfPaymentID,
        ModeOfPaymentName: mode.ModeOfPaymentName,
        SCRate: chargeRate(mode, kind),
        Amount: mode === cash ? received : 0,
        Remarks: '',
        ...paid.find((row) => row.ModeOfPaymentID === mode.ModeOfPaymentID),
      })),
    };
  },

  SaveMOPDetails: ({ MVDTO: state, VVDTO, BMPListJSON }, context) => {
    const typed = rowsOf(BMPListJSON).filter((row) => number(row.Amount));
    checkRefunds(context, typed);
    const due = number(state.TxtAmountText);
    const rows = VVDTO.IsPOSMode ? withoutChange(context, typed, due, !!VVDTO.TDTO.VouID) : typed;
    const left = roundTo(due - sum(rows, 'Amount'), 2);
    const { VoucherTypeID } = typeOf(context, VVDTO);
    const payer = { kind: kindOfSeries(context.store, VoucherTypeID), AccountID: number(VVDTO.AMDto?.AccountID) };
    if (left) {
      const hint = left > 0 ? howToOwe(context, VoucherTypeID, payer) : '';
      throw new Refusal(`The payments do not add up to the amount: ${amountText(left)} is left.${hint}`);
    }
    const before = VVDTO.TDTO.VouID ? stored(context, VVDTO.TDTO.VouID).records.BMPList : [];
    const BMPCombo = paymentsOf(context, payer, rows, before).map(asTaken);
    const handed = VVDTO.IsPOSMode && handedOver(context, typed, due);
    return {
      Message: '',
      MVDTO: { ...state, TxtBalanceText: 0 },
      BMPCombo,
      VVDTO: { ...VVDTO, BMDTO: { ...VVDTO.BMDTO, ...handed } },
    };
  },

  PendingItemsValidateAndProceed: ({ VVDTO: state, ListOfRData, BDJSON }, context) => {
    const voucher = number(state.TDTO?.VouID);
    const rows = filled(rowsOfVoucher(context, BDJSON));
    const asked = rowsOfVoucher(context, ListOfRData).filter((line) => number(line.ImportQty) > 0);
    if (areBack(state, kindIn(context, state), asked)) {
      const BDCombo = pricedTogether(context, state, withChosenBack(context, state, rows, asked));
      for (const row of BDCombo.filter(({ RefBillingID }) => asked.some(({ BillingID }) => BillingID === RefBillingID)))
        refuseParts(context, row, [row.Qty], openLine(context, row.RefBillingID, voucher).row);
      refuseBackHere(context, state, BDCombo, rows);
      return { Message: '', VVDTO: withDeposits(context, state, BDCombo), Question: '', BDCombo, BatchCombo: [] };
    }
    const older = olderRows(
      context,
      state,
      rows,
      asked.filter((line) => !number(line.BillingID)),
    );
    const kind = kindIn(context, state);
    const ofBills = asked.filter((line) => number(line.BillingID));
    const chosen = linesChosen(context, state, rows, withFreeBelow(context, kind, ofBills, rows, voucher));
    const documents = chosen.map(({ line }) => line.VouID);
    refuseOtherNumber(
      context,
      kind,
      chosen.map(({ line }) => line),
      dateOf(state) || today(),
    );
    const [ReturnOf] = isReturn(kind) && !rows.length ? documents : [state.ReturnOf];
    const { state: terms, Question } = withSourceTerms(context, { ...state, ReturnOf }, !rows.length, documents);
    const charged = withOpenCharges(context, configured(context, terms, typeOf(context, state)), rows, documents);
    const shown = withTakenOff(context, charged, chosen);
    const taken: Data[] = [];
    for (const { line, ImportQty, batches } of chosen)
      taken.push(takeOver(context, shown, besideRows(line, [...rows, ...taken]), ImportQty, batches));
    const all = pricedTogether(context, shown, [...rows, ...taken, ...older.rows]);
    // What goes back brings its batches; what goes on chooses them from the shelf, if there is a choice.
    const batches = isReturn(kind)
      ? [...taken.flatMap((row, index) => splitsBack(context, row, chosen[index].batches, voucher)), ...older.batches]
      : onlyBatches(context, shown, taken);
    const BDCombo = withBatches(all, batches).map((row, index) => ({ ...row, SNo: index + 1 }));
    const BatchCombo = batches.map(tellable(context, kind));
    return { Message: '', VVDTO: withDeposits(context, shown, BDCombo), Question, BDCombo, BatchCombo };
  },

  GetWarehouseDetails: ({ VVDTO: state, BDDTO: row, WarehouseInwardJSON }, context) => {
    const splits = rowsOf(WarehouseInwardJSON);
    const stock = lyingIn(context, context.place, row.ProductID, state.TDTO?.VouID);
    const usual = usualSource(context, state, row.ProductID);
    const isUsual = ({ WarehouseID }: Data) => Number(WarehouseID === usual);
    // Goods that have left stay where they came from, also if that is closed by now.
    const named = new Set([usual, ...splits.map(({ WarehouseID }) => WarehouseID)]);
    const warehouses = warehousesEver(context.store, context.place.LocationID).filter(
      ({ WarehouseID, IsInactive }) => !isOn(IsInactive) || named.has(WarehouseID),
    );
    return {
      Message: '',
      // Most goods leave from the first.
      SLCombo: warehouses
        .toSorted((one, other) => isUsual(other) - isUsual(one))
        .map(({ WarehouseID }, index) => ({
          Qty: 0,
          Free: 0,
          ...partsTogether(splits.filter((split) => split.WarehouseID === WarehouseID)),
          ID: index + 1,
          BillingID: row.BillingID,
          WarehouseID,
          Stock: roundTo((stock.get(WarehouseID) ?? 0) / (number(row.Conversion) || 1), 4),
        })),
    };
  },
};

/**
 * The lines of earlier documents that somebody takes over, and how much of each. Of a line in several batches each is chosen by itself, and
 * all together become one row.
 */
function linesChosen(context: Context, state: Data, rows: readonly BDDTO[], asked: readonly Data[]) {
  const kind = kindIn(context, state);
  const voucher = number(state.TDTO?.VouID);
  return [...Map.groupBy(asked, ({ BillingID }) => BillingID)].flatMap(([BillingID, own]) => {
    const ImportQty = sum(own, 'ImportQty', 4);
    const line = openLine(context, BillingID, voucher);
    const { row, Pending } = line;
    // Who names any other line would learn what others pay. Goods come back from wherever they were sold.
    if (!isReturn(kind)) stored(context, line.VouID);
    const isForeign = foreignRows(context, [{ RefBillingID: BillingID }], number(state.AMDto?.AccountID)).length > 0;
    if (!follows(kind, line.kind) || isForeign) throw new Refusal('This line is not open for this voucher.');
    refuseParts(context, row, [ImportQty], row);
    const here = rows.filter((other) => other.RefBillingID === BillingID);
    if (ImportQty > leftBeside(Pending, row, here))
      throw new Refusal(`Only ${Pending} of "${row.ProductName}" are open.`);
    const batches = piecesTyped(context, row, own, voucher);
    // Goods that have moved before cannot be divided anew: where only some of them are billed, each batch gets a row of its own.
    const isWhole = batches.length < 2 || ImportQty === Pending;
    if (isWhole || !hasMoved(context.database, BillingID, kind)) return [{ line, ImportQty, batches }];
    const inUnit = (pieces: number) => roundTo(pieces / (number(row.Conversion) || 1), 4);
    return batches.map((batch) => ({ line, ImportQty: inUnit(batch.pieces), batches: [batch] }));
  });
}

/** A bill less what some references settle of it. */
function withoutTaken(bill: Data, references: readonly Data[]): Data {
  const own = references.filter(({ RefType, RefVouID }) => RefType === 'AR' && RefVouID === bill.RefVouID);
  const settled = own.reduce((total, reference) => total + settledBy(reference), 0);
  const left = Math.max(0, roundTo(Math.abs(bill.Pending) - settled, 2));
  return { ...bill, Pending: Math.sign(bill.Pending) * left };
}

const ofLedger = (row: Data, LedgerSNo: unknown) => String(row.LedgerSNo ?? '1') === String(LedgerSNo || '1');
