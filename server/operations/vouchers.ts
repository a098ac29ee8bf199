/*
 * Answers the client's voucher requests by name, from filling the form to saving, cancelling and
 * converting. Form handlers configure the sent state and price the rows with it; the others start
 * from the stored voucher and check the right for its type. A save runs through read, which turns
 * the form into a voucher record, then check, which compares amounts, year and number, and then
 * post inside a transaction. The records packed by read are what FillVoucherDetails later unpacks,
 * so the two must name the same parts.
 */
import type { Data } from '../../src/app/kit/data.ts';
import { roundTo } from '../../src/app/kit/numbers.ts';
import { idOf } from '../../src/app/core/constants/screens.ts';
import { type Context, type Handler, Refusal } from '../context.ts';
import { transaction } from '../database.ts';
import { productsAt } from '../masters/products.ts';
import { dayOf, dayText, today, yearOf } from '../time.ts';
import { billingID, demand, filled, itemsOf, priced, rowsOf, stored, typeOf, typesOf } from '../vouchers/access.ts';
import { pendingLines, refuseIfUsed } from '../vouchers/pending.ts';
import { cancel, creditNotes, isMoney, ledgers, post, remove, type Voucher } from '../vouchers/posting.ts';
import { price, sum, taxOf } from '../vouchers/pricing.ts';
import {
  balanceOf,
  configured,
  dateOf,
  expensesOf,
  fieldOf,
  newMode,
  nextNumber,
  termsOf,
  viewMode,
  withParty,
} from '../vouchers/state.ts';
import { receiveElsewhere, receivedBy } from '../vouchers/transfer.ts';
import { kindOfVoucher } from '../vouchers/types.ts';
import { storeBatches } from './batches.ts';
import { popupsOf } from './voucher-dialogs.ts';

/**
 * Stands behind four operations. The state is configured before the rows are priced, because the
 * price depends on it; BDJSON serves only if BDListJSON is missing.
 */
const recalculated: Handler = (body, context) => {
  const state = configured(context, body['VVDTO'], typeOf(context, body['VVDTO']));
  return { VVDTO: state, BDCombo: priced(context, state, rowsOf(body['BDListJSON'] ?? body['BDJSON'])) };
};

export const voucherOperations: Record<string, Handler> = {
  LoadVoucherComboValues: ({ VoucherType }, context) => {
    const { store } = context;
    // Copies each ComboName into a field called like the list, so that a Packing record can also
    // be read by its field Packing.
    const combo = (kind: string) => store.list(kind).map((record) => ({ ...record, [kind]: record['ComboName'] }));
    const accounts = store.list('Account');
    return {
      VoucherTypeCombo: typesOf(context, VoucherType),
      CurrencyCombo: store.list('Currency'),
      SalesPersonCombo: store
        .list('User')
        .filter((user) => user['IsSalesPerson'])
        .map(({ UserID, UserName }) => ({ UserID, UserName })),
      LocationCompanyCombo: store
        .list('LocationCompany')
        .filter((pair) => pair['LocationID'] === context.place.LocationID),
      RemarksCombo: combo('Narration'),
      TransportCombo: store.list('Transport'),
      WarehouseCombo: store.list('Warehouse'),
      TaxCodeCombo: [],
      UnitNameCombo: combo('UnitName'),
      ProductBrandCombo: combo('ProductBrand'),
      ReasonsCombo: combo('Reason'),
      ProductPackingCombo: combo('Packing'),
      ProductMfrCombo: combo('Mfr'),
      TransportModeCombo: [
        { ComboID: 0, ComboName: 'Tax Exclusive' },
        { ComboID: 1, ComboName: 'Tax Inclusive' },
      ],
      LocationTransferCombo: store
        .list('LocationCompany')
        .filter((pair) => pair['LocationID'] !== context.place.LocationID)
        .map((pair) => ({ ...pair, LocationName: pair['LocationCompanyName'] })),
      CashBankAccountCombo: accounts.filter(isMoney).map(({ AccountID, AccountName }) => ({ AccountID, AccountName })),
    };
  },

  GetMaximumVouNo: ({ VVDTO: state }, context) => {
    const type = typeOf(context, state);
    // Numbers run within a series and a year, so the year comes from the voucher's date, or from
    // today while no date is set.
    const year = yearOf(dateOf(state) || today());
    const isSaved = Number(state['TDTO'].VouID) > 0;
    const number = isSaved ? state['TDTO'].VouNo : nextNumber(context, type['VoucherTypeID'], year);
    // A saved voucher keeps its number and its flags; only an unsaved one gets those of a new
    // form. TDTO stands last so that the number is not covered by the configured state.
    return { ...configured(context, state, type), ...(!isSaved && newMode), TDTO: { ...state['TDTO'], VouNo: number } };
  },

  // With SaveAddress set, the rows go back untouched and no pending lines are looked up; otherwise
  // the rows are priced anew for the chosen account.
  LoadVoucherAccountComboValues: ({ VVDTO: asked, BDJSON, SaveAddress: keepRows }, context) => {
    const account = context.store.get('Account', asked['AMDto']?.AccountID);
    if (!account) throw new Refusal('This account does not exist.');
    const state = configured(context, withParty(context, asked), typeOf(context, asked));
    const addresses = (account['Addresses'] ?? []) as Data[];
    return {
      VVDTO: state,
      BDCombo: keepRows ? rowsOf(BDJSON) : priced(context, state, rowsOf(BDJSON)),
      BillingAddressCombo: addresses.filter((address) => address['AddressType'] !== 'Shipping'),
      ShippingAddressCombo: addresses,
      WarehouseUnitID: 0,
      ReportData: keepRows ? [] : pendingLines(context, state['VT'].VoucherType, account['AccountID']),
    };
  },

  GetAccountBalance: ({ AccountID }, context) => balanceOf(context, AccountID),

  GetFirstAccountIDByMobileNo: ({ SearchString }, { store }) => {
    const digits = (text: unknown) => String(text ?? '').replace(/\D/g, '');
    const wanted = digits(SearchString);
    // Accounts without addresses are passed over, and of several matches the first in the list is
    // taken. An empty search matches nothing and gives 0.
    const has = (account: Data) =>
      account['Addresses']?.some((address: Data) => wanted && digits(address['MobileNo']) === wanted);
    return store.list('Account').find(has)?.['AccountID'] ?? 0;
  },

  GetPDTO: ({ ProductID, TDTO }, context) => {
    const product = context.store.get('Product', ProductID);
    return product ? productsAt(context, dateOf({ TDTO }))(product) : { ProductID: 0 };
  },

  FillVoucherProductDetails: ({ BDJSON, VVDTO: state }, context) => {
    const [row] = rowsOf(BDJSON);
    const master = context.store.get('Product', row['ProductID']);
    if (!master) throw new Refusal('This product does not exist.');
    const product = productsAt(context, dateOf(state))(master);
    // Behaviour -1 alone does not decide: a type whose name starts with 'Sale' still takes the
    // sales rate, and only the remaining ones take the purchase rate.
    const inward = state['VT']?.Behaviour === -1 && !String(state['VT'].VoucherType).startsWith('Sale');
    // These values replace those of the typed row before pricing, which also sets its discount and
    // scheme back to 0. Only an existing BillingID survives, and a product without a Unit counts
    // as 1.
    const fresh = {
      ...{ ProductID: product['ProductID'], ProductName: product['ProductName'], ProductCode: product['AliasName'] },
      ...{
        UnitID: product['UnitID'],
        Unit: product['Unit'] ?? 1,
        HSNCode: product['HSNCode'],
        GSTRate: product['GSTRate'],
      },
      ...{
        CostRate: product['CostRate'],
        SalesRate: product['SalesRate'],
        MRP: product['MRP'],
        DiscountRate: 0,
        SchemeRate: 0,
      },
      Rate: inward ? product['PurchaseRate'] : product['SalesRate'],
      ...popupsOf(product, state['VT']?.VoucherType),
      BillingID: row['BillingID'] || billingID(context),
    };
    return {
      BDDTO: { ...fresh, ...price({ ...row, ...fresh }, termsOf(context, state)) },
      VVDTO: state,
      PDTO: product,
    };
  },

  CalculateAllValues: ({ BDJSON, VVDTO: state, StartsFromSpecificColum }, context) => {
    const [row] = rowsOf(BDJSON);
    // Only what price works out is returned. The changed column is passed along, as the result
    // depends on which field was typed.
    return { BDDTO: price(row, termsOf(context, state), fieldOf(StartsFromSpecificColum)) };
  },

  // A CostRate in PDTO, even 0, makes the parsing of the report unnecessary.
  CalculateCostRate: ({ ReportDTOJSON, PDTO }) => ({
    BDDTO: { CostRate: PDTO?.CostRate ?? JSON.parse(ReportDTOJSON)['CostRate'] },
  }),

  OnTaxCodeChange: recalculated,
  ReCalculateAllDetails: recalculated,
  CheckCD: recalculated,
  CheckSPD: recalculated,

  // Neither this nor the next operation touches the database.
  DeleteProductRow: () => ({ IsDeleted: true }),
  MarkBillingDetailsAsDeleted: () => '',

  GetPreviousNextEqualVouIDDetail: ({ VoucherTypeID, VouDate, VouNo, Type }, { database, place }) => {
    const compare = { P: '<', N: '>', E: '=' }[Type as 'P' | 'N' | 'E'];
    if (!compare) return 0;
    // The comparison is strict for P and N, and the order puts the nearest number first: from 7,
    // among 3, 5 and 9, P finds 5 and N finds 9. A VouNo that is no number counts as 0, so N then
    // starts at the lowest.
    const row = database
      .prepare(
        `SELECT VouID FROM vouchers WHERE VoucherTypeID = ? AND CompanyID = ? AND FinYear = ? AND VouNo ${compare} ?
         ORDER BY VouNo ${Type === 'P' ? 'DESC' : 'ASC'} LIMIT 1`,
      )
      .get(VoucherTypeID, place.CompanyID, yearOf(dayOf(VouDate) || today()), Number(VouNo) || 0);
    return row?.['VouID'] ?? 0;
  },

  FillVoucherDetails: ({ VVDTO: asked }, context) => {
    const voucher = stored(context, asked['TDTO']?.VouID);
    demand(context, 'CanView', voucher['VoucherType']);
    // These are the parts that read stored under records; a part added there has to be added here
    // to reach the client again.
    const { TDTO, BMDTO, BMDDTO, ExpensesCombo, BMPList, WIList, BIList, OutstandingList, LedgerList } =
      voucher['records'];
    const importing = !!asked['ImportMode'];
    const copying = !!asked['CopyMode'];
    const AMDto = { AccountID: voucher['AccountID'] };
    // An imported voucher fills a form of another type, which keeps its own settings.
    const type = importing
      ? typeOf(context, { VT: asked['VT'] })
      : context.store.get('VoucherType', voucher['VoucherTypeID'])!;
    // The settings and the party come from the stored voucher, the rest from what the client sent.
    // IsNew holds only for an import, which begins a new voucher.
    const state = configured(
      context,
      withParty(context, { ...asked, BMDTO, BMDDTO, AMDto, IsNew: importing, TempAffectStock: false }),
      type,
    );
    const cancelled = !!voucher['IsCancelled'];
    const flags = importing
      ? newMode
      : { ...viewMode, CmdMakeInvoiceVisible: !!kindOfVoucher(voucher['VoucherType']).next && !cancelled };
    // An import gives each row a new id and refers back to the source row through RefBillingID. A
    // copy sets that reference to 0, so it does not count as going on with the source. Rows that
    // are only viewed keep their ids.
    const rows = itemsOf(context, voucher['VouID']).map((row) =>
      importing
        ? { ...row, BillingID: billingID(context), OldBillingID: 0, RefBillingID: copying ? 0 : row['BillingID'] }
        : row,
    );
    return {
      VVDTO: {
        ...state,
        ...flags,
        TxtPrintCountText: importing ? 0 : voucher['PrintCount'],
        ...(cancelled && { CmdEditVisible: false, CmdCancelVisible: false, HText: 'Cancelled' }),
      },
      VMDTO: {
        T: { ...TDTO, VouID: voucher['VouID'], VouDate: dayText(voucher['VouDate']), IsCancelled: cancelled },
        ...{
          BM: BMDTO,
          BMD: BMDDTO,
          BDList: priced(context, state, rows),
          ExpenseList: expensesOf(type, ExpensesCombo),
        },
        ...{ BMPList, WIList, BIList, OutstandingList, LedgerList },
      },
      ReportData: [],
    };
  },

  SaveVoucher: (body, context) => {
    const voucher = read(body, context);
    const id = Number(body['VVDTO'].TDTO.VouID) || 0;
    // The type stored and the type sent may differ, so an edit needs the right for both.
    if (id) demand(context, 'CanEdit', stored(context, id)['VoucherType']);
    demand(context, id ? 'CanEdit' : 'CanAdd', voucher.VoucherType);
    check(voucher, context, id);
    return transaction(context.database, () => {
      // Asked before post, while the earlier state of the voucher still stands, and handed to
      // receiveElsewhere afterwards. Both writings share the transaction, so an outward voucher
      // and its receipt belong together.
      const received = id ? receivedBy(context, id) : undefined;
      const VouID = post(context.database, { ...voucher, VouID: id || undefined });
      if (voucher.VoucherType === 'Location Outward') receiveElsewhere(context, VouID, voucher, received);
      return { Message: '', Transaction: { VouID } };
    });
  },

  EditVoucher: ({ VouID }, context) => {
    const voucher = stored(context, VouID);
    demand(context, 'CanEdit', voucher['VoucherType']);
    if (voucher['IsCancelled']) throw new Refusal('This voucher is cancelled.');
    // The client works with a new id and returns the stored one as OldBillingID. A row stored as
    // 40 may go out as 95; read gives it back its 40 on saving.
    const rows = itemsOf(context, VouID).map((row) => ({
      ...row,
      BillingID: billingID(context),
      OldBillingID: row['BillingID'],
    }));
    return { Message: '', BDList: rows };
  },
  CancelEditVoucher: () => '',

  CancelVoucher: ({ VouID }, context) => {
    demand(context, 'CanCancel', stored(context, VouID)['VoucherType']);
    refuseIfUsed(context, VouID);
    cancel(context.database, VouID);
    return '';
  },

  DeleteVoucher: ({ VouID }, context) => {
    demand(context, 'CanDelete', stored(context, VouID)['VoucherType']);
    refuseIfUsed(context, VouID);
    remove(context.database, VouID);
    return 'Voucher Deleted Successfully.';
  },

  MakeInvoice: ({ VouID }, context) => {
    const voucher = stored(context, VouID);
    const next = kindOfVoucher(voucher['VoucherType']).next;
    if (!next || voucher['IsCancelled']) throw new Refusal('This voucher cannot be converted.');
    // 1 and 2 stand for the sales and the purchase screen and are replaced by their ids; any other
    // value is passed on as the screen itself.
    return { Message: '', ScreenID: next === 1 ? idOf('Sales') : next === 2 ? idOf('Purchase') : next };
  },

  GetVoucherTypeDetails: ({ VouID }, context) => ({
    VVDTO: { VT: context.store.get('VoucherType', stored(context, VouID)['VoucherTypeID']) },
  }),
};

/** The voucher as the request tells it, with what the server knows better put in its place. */
function read({ VVDTO: state, BDList, LedgerList, ...lists }: Data, context: Context): Voucher {
  const type = typeOf(context, state);
  const { ledger = false, stock = false, behaviour } = kindOfVoucher(type['VoucherType']);
  const { TDTO, BMDTO, BMDDTO, ExpensesCombo = [] } = state;
  const VouDate = dateOf(state);
  if (!VouDate) throw new Refusal('The date is missing.');
  const holder = context.caller.kind === 'Account';
  // An account holder writes only for his own account, whatever the form says. For users the
  // header comes first and AMDto fills in.
  const AccountID = holder ? context.caller.id : Number(TDTO.AccountID ?? state.AMDto?.AccountID) || 0;
  const account = context.store.get('Account', AccountID);
  // A row keeps its id through every edit: other vouchers may refer to it.
  const ids = new Map<number, number>();
  const rows = filled(BDList ?? []).map((row) => {
    const { BillingID, OldBillingID } = row;
    const id = OldBillingID || BillingID || billingID(context);
    // Both ids lead to the lasting one, because splits may name either. With 95 sent for the
    // stored row 40, splits of 95 and of 40 both end up at 40, and a split of an unknown row gets
    // 0.
    ids.set(BillingID, id).set(id, id);
    return { ...row, BillingID: id, OldBillingID: 0 };
  });
  // The rows of an account holder are priced here again. Those of a user are taken as sent, and
  // check compares their sum later.
  const items = holder ? priced(context, state, rows) : rows;
  const splitsOf = (list: unknown) =>
    rowsOf(list).map((split) => ({ ...split, BillingID: ids.get(split['BillingID']) ?? 0 }));
  const warehouses = splitsOf(lists['WarehouseInwardJSON']);
  // The splits must carry their lasting row ids before the batches are stored, so splitsOf runs
  // first.
  const batches = storeBatches(context, splitsOf(lists['BatchInwardJSON']));
  // Expenses without an amount do not count for the voucher, but the full list still goes into
  // records.
  const expenses = (ExpensesCombo as Data[]).filter((expense) => Number(expense['Amount']));
  // A payment by credit note is booked on the voucher's own account in place of whatever account
  // was sent.
  const payments = rowsOf(lists['ListOfBMPDTO']).map((payment) =>
    payment['ModeOfPaymentID'] === creditNotes ? { ...payment, AccountID } : payment,
  );
  // For an account holder the total is worked out from rows and expenses; for a user the sent
  // amount is only rounded, and check holds it against the rows.
  const Amount = holder ? totalOf(items, expenses) : roundTo(Number(TDTO.Amount) || 0, 2);
  // A cash bill without payments counts as paid in full into the cash ledger. It has to be a kind
  // with ledger entries and must have rows.
  const cash = ledger && items.length && BMDTO.BillType === 'CASH' && !payments.length;
  return {
    ...{ VoucherTypeID: type['VoucherTypeID'], VoucherType: type['VoucherType'], CompanyID: context.place.CompanyID },
    ...{ LocationID: context.place.LocationID, FinYear: yearOf(VouDate), VouDate, VouNo: Number(TDTO.VouNo) || 0 },
    ...{ AccountID, ContraID: Number(TDTO.ContraID) || 0, SalesPersonUserID: Number(TDTO.SalesPersonUserID) || 0 },
    ...{ Amount, behaviour, ledger, stock, billwise: !!account?.['IsBillwiseOn'], items, expenses },
    DueDate: dayOf(BMDDTO?.DueDate) || later(VouDate, Number(BMDDTO?.DueDays) || 0),
    payments: cash ? [{ AccountID: ledgers.cash, Amount }] : payments,
    entries: rowsOf(LedgerList).filter((row) => row['AccountID']),
    references: rowsOf(lists['ListOfOutstandingsDTO']),
    splits: [...warehouses, ...batches.map((batch) => ({ ...batch, WarehouseID: batch['QueryWarehouseID'] }))],
    records: {
      ...{
        TDTO,
        BMDTO,
        BMDDTO,
        ExpensesCombo,
        BMPList: payments,
        OutstandingList: rowsOf(lists['ListOfOutstandingsDTO']),
      },
      ...{ WIList: warehouses, BIList: batches, LedgerList },
    },
  };
}

/**
 * Counts in UTC, where every day has the same length, so no change of clocks can shift the result.
 * Month ends carry over: 30 January and 3 days give 2 February.
 */
const later = (day: string, days: number): string =>
  new Date(Date.parse(`${day}T00:00:00Z`) + days * 86_400_000).toISOString().slice(0, 10);

/**
 * Taxable amounts, the tax of each row and the expenses, where '-' subtracts. Rows of 100 with a
 * tax of 18, an expense of 50 and one of 8 with '-' make 160.
 */
const totalOf = (items: readonly Data[], expenses: readonly Data[]): number =>
  roundTo(
    sum(items, 'TaxableAmount') +
      items.reduce((total, row) => total + taxOf(row), 0) +
      expenses.reduce((total, { AddLess, Amount }) => total + Number(Amount) * (AddLess === '-' ? -1 : 1), 0),
    2,
  );

/** What the client may have got wrong, or what another person did in the meantime. */
function check(voucher: Voucher, context: Context, id: number): void {
  const { items, expenses, Amount, VouNo, VoucherTypeID, CompanyID, FinYear } = voucher;
  // The amount may differ from the rows by less than 5: rows worth 1,004 pass with 1,000, rows
  // worth 1,005 do not. Vouchers without rows have nothing to compare.
  if (items.length && Math.abs(totalOf(items, expenses) - Amount) >= 5)
    throw new Refusal('The amount does not match the rows. Please check the voucher.');
  if (items.length) {
    // Prices the rows again under a state rebuilt from the voucher and compares the sums. The
    // tolerance grows by 0.05 a row, so ten rows may be off by 0.50 together.
    const expected = priced(
      context,
      { ...voucher.records, AMDto: { AccountID: voucher.AccountID }, VT: { VoucherType: voucher.VoucherType } },
      items,
    );
    if (Math.abs(sum(expected, 'NetAmount') - sum(items, 'NetAmount')) > 0.05 * items.length)
      throw new Refusal('The rows are not calculated up to the end. Please check the voucher.');
  }
  const { FirstYear, LastYear } = context.store.get('Company', CompanyID) ?? {};
  // The first and the last year both still belong to the books.
  if (FinYear < FirstYear || FinYear > LastYear) throw new Refusal('The date lies outside the books of the company.');
  // A number is unique within type, company and year. Leaving out the voucher's own id lets an
  // edited voucher keep its number.
  const taken = context.database
    .prepare(
      'SELECT VouID FROM vouchers WHERE VoucherTypeID = ? AND CompanyID = ? AND FinYear = ? AND VouNo = ? AND VouID <> ?',
    )
    .get(VoucherTypeID, CompanyID, FinYear, VouNo, id);
  // The next free number is looked up only for the message; the client has to send it with a new
  // save.
  if (VouNo <= 0 || taken)
    throw new Refusal(`Number ${VouNo} is taken. The next free one is ${nextNumber(context, VoucherTypeID, FinYear)}.`);
}
