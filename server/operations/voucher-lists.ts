/*
 * Serves the lists and lookups a voucher screen needs as its fields change, and bills goods at the
 * counter. The lookups read the store or the database and change nothing. POSSelectProduct gets
 * the whole list of rows and the state from the client, adds or raises one line, has the list
 * priced again and returns both; nothing is saved here, so the client must send back what it
 * received. A problem comes as ErrorMessage beside the unchanged rows.
 */
import { kindOf, type VoucherKind, voucherKinds } from '../../src/app/core/constants/voucher-kinds.ts';
import type { VoucherType } from '../../src/app/core/constants/vocabulary.ts';
import type { Data } from '../../src/app/kit/data.ts';
import type { Handler } from '../context.ts';
import { mayChangeRates } from '../masters/roles.ts';
import { atOwnLocations, may } from '../rights.ts';
import { dayOf } from '../time.ts';
import { number } from '../values.ts';
import { billingID, priced, rowsOf } from '../vouchers/access.ts';
import { isMoney } from '../vouchers/ledgers.ts';
import { isLockedFor } from '../vouchers/batch-splits.ts';
import { findCode } from '../vouchers/codes.ts';
import { productRow } from '../vouchers/rows.ts';
import { expensesOf } from '../vouchers/state.ts';
import { kindIn, kindsAsked, seriesOf, seriesFor } from '../vouchers/series.ts';
import { warehousesAt } from '../masters/warehouses.ts';
import { inStock } from './batch-operations.ts';

/** The kinds whose rows are made like those of a type, so that a copy finds its place there. */
const alike = (voucherType: VoucherType): VoucherKind[] => {
  const own = kindOf({ VoucherType: voucherType });
  const perRow = (kind: VoucherKind) => kind.behaviour === 0;
  // Behaviour is compared merely as zero or not: a kind with 2 goes with one with 3, but not with
  // one with 0. The rows must be the same as well.
  return Object.values(voucherKinds).filter((kind) => kind.rows === own?.rows && perRow(kind) === perRow(own));
};

/** What a voucher screen asks for when one of its fields has changed. */
export const voucherListOperations: Record<string, Handler> = {
  /** The types into which a voucher can be copied. */
  LoadVoucherTypeList: ({ VoucherType }) => ({
    VoucherTypesList: [...new Set(alike(VoucherType).map(({ type }) => type))],
  }),

  OnLocationCompanyChange: (body, context) => ({
    VoucherTypeCombo: seriesFor(context, body),
    WarehouseCombo: warehousesAt(context),
    CashBankAccountCombo: context.store.list('Account').filter(isMoney),
  }),
  // The field holds the id of a pair of location and company; the warehouses asked for are those
  // of the pair's location.
  OnLocationTransferComboChange: ({ IDFieldValue }, context) => ({
    Message: '',
    WarehouseCombo: warehousesAt(context, context.store.get('LocationCompany', IDFieldValue)?.LocationID),
  }),

  OnVouDateChange: (body, context) => {
    const { database, store, place } = context;
    const kinds = kindsAsked(body);
    // Without the right to view, the list is empty rather than refused, so changing the date still
    // works for him.
    if (!may(context, 'CanView', ...kinds.flatMap(({ screens }) => screens))) return { Message: '', ReportData: [] };
    const series = seriesOf(context, ...kinds).map(({ VoucherTypeID }) => VoucherTypeID);
    // The series go in as one JSON text, such as [3,8], which json_each unfolds, so one
    // placeholder serves for however many there are. The three values are bound in the order of
    // the question marks, hence the condition from atOwnLocations must not bring one of its own.
    // SNo counts upwards by VouNo while the rows come downwards: three vouchers appear as 3, 2, 1.
    const ReportData = database
      .prepare(
        `SELECT VouID, VouNo, AccountID, ContraID, Amount VoucherAmount, data ->> '$.TDTO.Discount' Discount,
           data ->> '$.TDTO.BankName' BankName, data ->> '$.TDTO.ChequeNo' ChequeNo,
           data ->> '$.TDTO.Remarks' Remarks, row_number() OVER (ORDER BY VouNo) SNo
         FROM vouchers
         WHERE VoucherTypeID IN (SELECT value FROM json_each(?)) AND VouDate = ? AND CompanyID = ? AND NOT IsCancelled
           AND ${atOwnLocations(context)}
         ORDER BY VouNo DESC`,
      )
      .all(JSON.stringify(series), dayOf(body.VouDate), place.CompanyID)
      .map((row) => ({
        ...row,
        AccountName: store.get('Account', row.AccountID)?.AccountName ?? '',
        ContraName: store.get('Account', row.ContraID)?.AccountName ?? '',
      }));
    return { Message: '', ReportData };
  },

  GetSalesPersonList: (_, { store }) =>
    store
      .list('User')
      .filter((user) => user.IsSalesPerson)
      .map(({ UserID, UserName }) => ({ UserID, UserName })),
  GetExpenseList: ({ VoucherTypeID }, { store }) => expensesOf(store.get('VoucherType', VoucherTypeID) ?? {}),
  GetBillingID: (_, context) => billingID(context),

  /** The rate and discount of the party's last voucher with this product. */
  GetPreviousSuppliedRate: ({ ProductID, AccountID, VoucherType, VouID }, { database, place }) => {
    // The voucher being edited is left out, or it would find its own rate; a new one passes 0. On
    // the same day the higher VouID counts as later. With no such voucher both values are 0.
    const row = database
      .prepare(
        `SELECT items.data FROM items JOIN vouchers USING (VouID)
         WHERE ProductID = ? AND AccountID = ? AND VoucherType = ? AND VouID <> ? AND CompanyID = ? AND NOT IsCancelled
         ORDER BY VouDate DESC, VouID DESC LIMIT 1`,
      )
      .get(Number(ProductID) || 0, Number(AccountID) || 0, VoucherType ?? '', Number(VouID) || 0, place.CompanyID);
    const { Rate = 0, DiscountRate = 0 }: Data = row ? JSON.parse(String(row.data)) : {};
    return { Rate, DiscountRate };
  },

  /** Bills what a code stands for: one more of its line, or a new one. Goods that come back stand on lines of their own. */
  POSSelectProduct: ({ VVDTO: state, BDListJSON }, context) => {
    const { store } = context;
    const rows = rowsOf(BDListJSON).filter((row) => row.ProductID > 0);
    const answer = (list: Data[], more: Data) => ({ Message: '', BDCombo: list, VVDTO: { ...state, ...more } });
    // A batch picked in the popup goes before the typed code, which is then not looked up.
    const chosen = store.get('Batch', state.BatchID);
    const found = chosen
      ? { product: store.get('Product', chosen.ProductID)!, batch: chosen }
      : findCode(context, state.TxtProductCodeText);
    if ('problem' in found) return answer(rows, { ErrorMessage: found.problem, TxtProductCodeText: '' });

    const { product, batch } = found;
    // A locked batch cannot be sold, but goods from it may still come back.
    if (state.CmbTypeText !== 'RETURN' && isLockedFor(kindIn(context, state), batch))
      return answer(rows, { ErrorMessage: `Batch "${batch!.BatchName}" is locked.`, TxtProductCodeText: '' });
    const { BatchID = 0, BatchName = '' } = batch ?? {};
    const row = productRow(context, state, product.ProductID, { BatchID });
    // The product needs a batch and the code named none. If some are in stock the screen is told
    // to show them, and the choice arrives as BatchID in a later call; nothing is billed yet.
    if (row.EnableBatchPopup && !batch) {
      if (inStock(context, state, row, []).length)
        return answer(rows, { ErrorMessage: '', ShowBatchPopup: true, ProductID: product.ProductID });
      const problem = `No batch of "${product.ProductName}" that can be sold is in stock here.`;
      return answer(rows, { ErrorMessage: problem, TxtProductCodeText: '' });
    }
    // An empty or zero rate counts as not typed, and one typed without the right to change rates
    // is passed over silently.
    const typed = number(state.TxtRateText);
    const Rate = typed && mayChangeRates(context) ? typed : row.Rate;
    const step = state.CmbTypeText === 'RETURN' ? -1 : 1;
    // The sign keeps sales and returns apart: a return beside a sold line of 2 opens a line of -1
    // and leaves the 2 alone, and a second return makes it -2. A line with another rate or batch,
    // or with a delivery time, is not added to either.
    const line = rows.find(
      (other) =>
        other.ProductID === row.ProductID &&
        number(other.BatchID) === BatchID &&
        number(other.Rate) === number(Rate) &&
        Math.sign(other.Qty) === step &&
        !other.DeliveryDateTime,
    );
    if (line) line.Qty = number(line.Qty) + step;
    else {
      // Spread after the product's row, so these values win. IsRateTyped records that the rate
      // differs from the usual one; typing the usual rate does not set it.
      const own = {
        BillingID: billingID(context),
        Qty: step,
        BatchID,
        BatchName,
        Rate,
        IsRateTyped: Rate !== row.Rate,
        IsReturn: step < 0,
      };
      rows.push({ ...row, SNo: rows.length + 1, ...own });
    }
    // The whole list is priced again, not just the new line. Batch, code and rate are cleared, as
    // a BatchID left in the state would be taken for the next product too.
    return answer(priced(context, state, rows), {
      ErrorMessage: '',
      ShowBatchPopup: false,
      ProductID: row.ProductID,
      BatchID: 0,
      WarehouseID: 0,
      TxtProductCodeText: '',
      TxtRateText: '',
    });
  },
};
