import type { VoucherType } from '../../../src/app/core/constants/vocabulary.ts';
import { kindOf, type VoucherKind, voucherKinds } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import type { Handler } from '../../basics/context.ts';
import { dayOf } from '../../basics/time.ts';
import { demandScreen, may, ownVouchers } from '../../masters/business/rights.ts';
import { detailsAt } from '../../masters/goods/products.ts';
import { usualWarehouse, warehousesAt, warehousesEver } from '../../masters/goods/warehouses.ts';
import { moneyAccounts } from '../../masters/parties/accounts.ts';
import { refuseBackHere } from '../../vouchers/checks/gst-number-checks.ts';
import { withCode } from '../../vouchers/form/counter.ts';
import { withDeposits } from '../../vouchers/money/deposits.ts';
import { withPricesNow } from '../../vouchers/prices/price-list-of-a-voucher.ts';
import { pricedTogether } from '../../vouchers/prices/price-of-all-rows.ts';
import { chargesWith } from '../../vouchers/record/charges.ts';
import { filled, rowsOf, rowsOfVoucher } from '../../vouchers/record/requests.ts';
import { kindsAsked, seriesFor, seriesOf } from '../../vouchers/record/series.ts';
import { billingID } from '../../vouchers/record/stored-rows.ts';

/** The kinds whose rows are made like those of a type, so that a copy finds its place there. */
const alike = (voucherType: VoucherType): VoucherKind[] => {
  const own = kindOf({ VoucherType: voucherType });
  const perRow = (kind: VoucherKind) => kind.behaviour === 0;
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
    WarehouseCombo: warehousesEver(context.store, context.place.LocationID),
    CashBankAccountCombo: moneyAccounts(context.store),
  }),
  /** The usual one stands first: it is chosen unless somebody says more. */
  OnLocationTransferComboChange: ({ IDFieldValue }, context) => {
    const { LocationID } = context.store.get('LocationCompany', IDFieldValue) ?? {};
    const usual = usualWarehouse(context.store, LocationID);
    const isUsual = ({ WarehouseID }: Data) => Number(WarehouseID === usual);
    const WarehouseCombo = warehousesAt(context, LocationID).sort((one, other) => isUsual(other) - isUsual(one));
    return { Message: '', WarehouseCombo };
  },

  OnVouDateChange: (body, context) => {
    const { database, store, place } = context;
    const kinds = kindsAsked(body);
    if (!may(context, 'CanView', ...kinds.flatMap(({ screens }) => screens))) return { Message: '', ReportData: [] };
    const series = seriesOf(context, ...kinds).map(({ VoucherTypeID }) => VoucherTypeID);
    const ReportData = database
      .prepare(
        `SELECT VouID, VouNo, AccountID, ContraID, Amount VoucherAmount, data ->> '$.TDTO.Discount' Discount,
           data ->> '$.TDTO.BankName' BankName, data ->> '$.TDTO.ChequeNo' ChequeNo,
           data ->> '$.TDTO.Remarks' Remarks, row_number() OVER (ORDER BY VouNo) SNo
         FROM vouchers
         WHERE VoucherTypeID IN (SELECT value FROM json_each(?)) AND VouDate = ? AND CompanyID = ? AND NOT IsCancelled
           AND ${ownVouchers(context)}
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
  GetExpenseList: ({ VoucherTypeID }, { store }) =>
    chargesWith(store.get('VoucherType', VoucherTypeID)?.Expenses ?? []),
  GetBillingID: (_, context) => billingID(context),

  /** The rate and discount of the party's last voucher with this product. */
  GetPreviousSuppliedRate: (body, context) => {
    const { ProductID, AccountID, VoucherType, VouID } = body;
    const { database, place } = context;
    demandScreen(context, ...kindsAsked(body).flatMap(({ screens }) => screens));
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

  /** Bills what a code stands for. Its batches are the splits of the bill, as at the desk. */
  POSSelectProduct: ({ VVDTO, BDListJSON, BatchInwardJSON }, context) => {
    const bill = { rows: filled(rowsOfVoucher(context, BDListJSON)), batches: rowsOf(BatchInwardJSON) };
    const state = withPricesNow(context, VVDTO, bill.rows);
    const billed = withCode(context, state, bill);
    refuseBackHere(context, state, billed.rows, bill.rows);
    const { Deposits } = withDeposits(context, state, billed.rows);
    const answer = { Message: '', BDCombo: pricedTogether(context, state, billed.rows), BatchCombo: billed.batches };
    if ('problem' in billed)
      return { ...answer, VVDTO: { ...state, ErrorMessage: billed.problem, TxtProductCodeText: '' } };
    if ('lines' in billed) return { ...answer, VVDTO: { ...state, ErrorMessage: '', SoldLines: billed.lines } };
    if ('choose' in billed)
      return { ...answer, VVDTO: { ...state, ErrorMessage: '', ShowBatchPopup: true, ProductID: billed.choose } };
    const product = context.store.get('Product', billed.product) ?? {};
    const { POSAlertMessage: usual = '' } = detailsAt(product, context.place.LocationID);
    const POSAlertMessage = billed.told ?? usual;
    const done = { ErrorMessage: '', ShowBatchPopup: false, BatchID: 0, WarehouseID: 0, POSAlertMessage };
    return {
      ...answer,
      VVDTO: { ...state, Deposits, ...done, ProductID: 0, TxtProductCodeText: '', TxtRateText: '' },
    };
  },
};
