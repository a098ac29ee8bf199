import type { Data } from '../../src/app/kit/data.ts';
import { type Handler, Refusal } from '../context.ts';
import { productsAt } from '../masters/products.ts';
import { dayOf, dayText } from '../time.ts';
import { billingID, priced, rowsOf, typeOf, typesOf } from '../vouchers/access.ts';
import { isMoney } from '../vouchers/posting.ts';
import { expensesOf } from '../vouchers/state.ts';
import { voucherKinds } from '../vouchers/types.ts';
import { popupsOf } from './voucher-dialogs.ts';

/** What a voucher screen asks for when one of its fields has changed. */
export const voucherListOperations: Record<string, Handler> = {
  /** The types into which a voucher can be copied. */
  LoadVoucherTypeList: ({ VoucherType }) => ({
    VoucherTypesList: Object.keys(voucherKinds).filter(
      (name) => !!voucherKinds[name].money === !!voucherKinds[VoucherType]?.money,
    ),
  }),

  OnLocationCompanyChange: ({ VoucherType }, context) => ({
    VoucherTypeCombo: typesOf(context, VoucherType),
    WarehouseCombo: context.store.list('Warehouse'),
    CashBankAccountCombo: context.store.list('Account').filter(isMoney),
  }),
  OnLocationTransferComboChange: (_, { store }) => ({ Message: '', WarehouseCombo: store.list('Warehouse') }),

  OnVouDateChange: ({ VoucherType, VouDate }, { database, store, place }) => ({
    Message: '',
    ReportData: database
      .prepare(
        `SELECT VouID, VouNo, VouDate, AccountID, ContraID, Amount FROM vouchers
         WHERE VoucherType = ? AND VouDate = ? AND CompanyID = ? AND NOT IsCancelled ORDER BY VouNo`,
      )
      .all(VoucherType, dayOf(VouDate), place.CompanyID)
      .map((row) => ({
        ...{ ...row, VouDate: dayText(String(row['VouDate'])) },
        AccountName: store.get('Account', row['AccountID'])?.['AccountName'] ?? '',
        ContraAccountName: store.get('Account', row['ContraID'])?.['AccountName'] ?? '',
      })),
  }),

  GetSalesPersonList: (_, { store }) =>
    store
      .list('User')
      .filter((user) => user['IsSalesPerson'])
      .map(({ UserID, UserName }) => ({ UserID, UserName })),
  GetExpenseList: ({ VoucherTypeID }, { store }) => expensesOf(store.get('VoucherType', VoucherTypeID) ?? {}),
  GetBillingID: (_, context) => billingID(context),

  /** The rate and discount of the party's last voucher with this product. */
  GetPreviousSuppliedRate: ({ ProductID, AccountID, VoucherType, VouID }, { database, place }) => {
    const row = database
      .prepare(
        `SELECT items.data FROM items JOIN vouchers USING (VouID)
         WHERE ProductID = ? AND AccountID = ? AND VoucherType = ? AND VouID <> ? AND CompanyID = ? AND NOT IsCancelled
         ORDER BY VouDate DESC, VouID DESC LIMIT 1`,
      )
      .get(Number(ProductID) || 0, Number(AccountID) || 0, VoucherType ?? '', Number(VouID) || 0, place.CompanyID);
    const { Rate = 0, DiscountRate = 0 }: Data = row ? JSON.parse(String(row['data'])) : {};
    return { Rate, DiscountRate };
  },

  POSSelectProduct: ({ VVDTO: state, BDListJSON }, context) => {
    const { store } = context;
    const code = String(state['TxtProductCodeText'] ?? '')
      .trim()
      .toLowerCase();
    const answer = (rows: Data[], more: Data) => ({ Message: '', BDCombo: rows, VVDTO: { ...state, ...more } });
    const rows = rowsOf(BDListJSON).filter((row) => row['ProductID'] > 0);
    const batch = store.get('Batch', state['BatchID']) ?? store.find('Batch', code);
    const product =
      store.get('Product', batch?.['ProductID']) ??
      store
        .list('Product')
        .find(
          ({ AliasName, Barcode }) =>
            code && [AliasName, Barcode].some((name) => String(name ?? '').toLowerCase() === code),
        );
    if (!code && !product) throw new Refusal('Enter a product code.');
    if (!product) return answer(rows, { ErrorMessage: `No product has the code "${code}".` });
    const { ProductID, ProductName, AliasName, UnitID, HSNCode, GSTRate, CostRate, SalesRate, MRP } =
      productsAt(context)(product);
    const popups = popupsOf(product, typeOf(context, state)['VoucherType']);
    if (popups['EnableBatchPopup'] && !batch) return answer(rows, { ShowBatchPopup: true, ProductID });
    const same = rows.find(
      (row) => row['ProductID'] === ProductID && (row['BatchID'] || 0) === (batch?.['BatchID'] ?? 0),
    );
    if (same) same['Qty'] = Number(same['Qty']) + 1;
    else
      rows.push({
        ...{ SNo: rows.length + 1, BillingID: billingID(context), ProductID, ProductName, ProductCode: AliasName },
        ...{
          UnitID,
          Unit: 1,
          HSNCode,
          GSTRate,
          CostRate,
          SalesRate,
          MRP,
          Qty: 1,
          Rate: batch?.['SalesRate'] || SalesRate,
        },
        ...{ DiscountRate: 0, SchemeRate: 0, BatchID: batch?.['BatchID'] ?? 0, BatchName: batch?.['BatchName'] ?? '' },
      });
    return answer(priced(context, state, rows), {
      ...{ ErrorMessage: '', ShowBatchPopup: false, ProductID, BatchID: 0, TxtProductCodeText: '' },
    });
  },
};
