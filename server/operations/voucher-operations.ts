/*
 * Answers the client's voucher requests by name: filling the form, recalculating typed rows,
 * opening, saving, cancelling, deleting and converting. The form state arrives as VVDTO, is
 * configured for its series and party, and usually goes back with rows priced under that state, so
 * the state has to be settled before the rows. Handlers that alter a stored voucher first pass
 * through changeable, which checks rights, series, closed days and ties to other vouchers.
 * SaveVoucher also recognises a repeated request by its SaveKey and compares the last log entry,
 * so that neither a double save nor another person's change slips in.
 */
import { idOf } from '../../src/app/core/constants/screens.ts';
import { isRemaking, type VoucherKind, voucherKinds } from '../../src/app/core/constants/voucher-kinds.ts';
import { type Data, isOn } from '../../src/app/kit/data.ts';
import { amountText } from '../../src/app/kit/numbers.ts';
import { type Context, type Handler, Refusal } from '../context.ts';
import { transaction } from '../database.ts';
import { partsOfMade } from '../masters/bill-of-materials.ts';
import { taxations } from '../masters/gst-party.ts';
import { goodsOf, openLists } from '../masters/price-lists.ts';
import { productsFor, seesCosts } from '../masters/products.ts';
import { scopeOf } from '../masters/roles.ts';
import { unitNames } from '../masters/units.ts';
import { salesPersons } from '../masters/users.ts';
import { atOwnLocations, demand, may, type Right, seesBalance } from '../rights.ts';
import { dayOf, dayText, today, yearOf } from '../time.ts';
import { number } from '../values.ts';
import { earlierTry, rememberTry } from '../tries.ts';
import { accountingLists, withAmountOnAccount } from '../vouchers/accounting-lists.ts';
import { billingID, itemsOf, priced, rowsOf, stored, typeOf } from '../vouchers/access.ts';
import { freeAdvance, receiveAdvance } from '../vouchers/advance.ts';
import { currencyIn, currencyOf } from '../vouchers/currency.ts';
import { refuseClosedDay } from '../vouchers/closed-days.ts';
import { refuseUnfinished } from '../vouchers/demands.ts';
import { readVoucher } from '../vouchers/entry.ts';
import { lastWritten, note } from '../vouchers/log.ts';
import { isMoney } from '../vouchers/ledgers.ts';
import { greeting, refuseStopped } from '../vouchers/limits.ts';
import { frameOf, nextNumber } from '../vouchers/numbers.ts';
import { madeFrom, openLine, pendingLines, refuseIfUsed, takenOf } from '../vouchers/pending.ts';
import { withTerms } from '../vouchers/party-terms.ts';
import { asTaken } from '../vouchers/payments.ts';
import { cancel, remove } from '../vouchers/posting.ts';
import { price } from '../vouchers/pricing.ts';
import { datedAnew, repriced, usualList, withPrices } from '../vouchers/rates.ts';
import { counted, onItsSide, withoutWorth } from '../vouchers/remaking.ts';
import { inUnit, productRow, takeOver } from '../vouchers/rows.ts';
import {
  balanceOf,
  configured,
  dateOf,
  expensesOf,
  fieldOf,
  newMode,
  offered,
  termsOf,
  refuseBorder,
  viewMode,
  withBillType,
  withHabits,
  withParty,
} from '../vouchers/state.ts';
import { save } from '../vouchers/saving.ts';
import { kindIn, kindOfSeries, kindsAsked, seriesFor } from '../vouchers/series.ts';
import { warehousesAt } from '../masters/warehouses.ts';

/** What follows from a typed row: its difference, if goods were counted, its price, and the side on which it stands. */
function calculated(context: Context, state: Data, row: Data, changed?: string): Data {
  // Each step works on the row as the step before left it: the counted difference goes into the
  // price, and both go into the side. Another order would price a stale quantity.
  const kind = kindIn(context, state);
  const found = counted(context, kind, row, dateOf(state), state.TDTO?.VouID);
  const priced = { ...found, ...price({ ...row, ...found }, termsOf(context, state), changed) };
  return { ...priced, ...onItsSide(kind, { ...row, ...priced }) };
}

/**
 * Serves four operations that differ only in name. The state comes first, because repriced and
 * priced both read it; datedAnew joins in only when the request brings a DateBefore. BDJSON is
 * read only when BDListJSON is absent.
 */
const recalculated: Handler = (body, context) => {
  const shown = configured(context, body.VVDTO, typeOf(context, body.VVDTO));
  const state = body.DateBefore ? datedAnew(context, shown, body.DateBefore) : shown;
  const rows = repriced(context, state, rowsOf(body.BDListJSON ?? body.BDJSON));
  return { VVDTO: state, BDCombo: priced(context, state, rows) };
};

export const voucherOperations: Record<string, Handler> = {
  LoadVoucherComboValues: (body, context) => {
    const { store, place } = context;
    // Repeats each ComboName under the name of its list, so a record of the list Reason also
    // carries a field Reason.
    const combo = (kind: string) => store.list(kind).map((record) => ({ ...record, [kind]: record.ComboName }));
    const accounts = store.list('Account');
    return {
      VoucherTypeCombo: seriesFor(context, body),
      CurrencyCombo: store
        .list('Currency')
        .map((entry) => ({ ...entry, CurrencySymbol: entry.CurrencySymbol || entry.CurrencyName })),
      SalesPersonCombo: salesPersons(store, kindsAsked(body)[0]?.trade),
      LocationCompanyCombo: store
        .list('LocationCompany')
        .filter(({ CompanyID, LocationID }) => CompanyID === place.CompanyID && LocationID === place.LocationID),
      RemarksCombo: combo('Narration'),
      TransportCombo: store.list('Transport'),
      WarehouseCombo: warehousesAt(context),
      TaxCodeCombo: [],
      UnitNameCombo: combo('UnitName'),
      ProductBrandCombo: combo('ProductBrand'),
      PricelistCombo: openLists(store, kindsAsked(body)[0]),
      ReasonsCombo: combo('Reason'),
      ProductPackingCombo: combo('Packing'),
      ProductMfrCombo: combo('Mfr'),
      TransportModeCombo: taxations,
      LocationTransferCombo: store
        .list('LocationCompany')
        .filter((pair) => pair.CompanyID === place.CompanyID && pair.LocationID !== place.LocationID)
        .map((pair) => ({ ...pair, LocationName: pair.LocationCompanyName })),
      CashBankAccountCombo: accounts.filter(isMoney).map(({ AccountID, AccountName }) => ({ AccountID, AccountName })),
      ...accountingLists(context),
    };
  },

  // A voucher that has an id goes back configured but keeps its number. Only a new one asks for
  // the next number, by series and by its own date, or by today's while the date is empty.
  GetMaximumVouNo: ({ VVDTO: state }, context) => {
    const type = typeOf(context, state);
    const { TDTO } = state;
    const shown = configured(context, state, type);
    if (Number(TDTO.VouID) > 0) return shown;
    const { VoucherTypeID } = type;
    const { VouNo } = nextNumber(context, { VoucherTypeID, VouDate: dateOf(state) || today() });
    // The usual list steps in only when no PricelistID was sent at all; a 0 counts as a choice and
    // stays.
    const { PricelistID = usualList(context, shown) } = state.BMDDTO ?? {};
    return {
      ...shown,
      ...offered(context, kindIn(context, shown), newMode),
      TDTO: { ...TDTO, VouNo },
      BMDTO: withBillType(state, shown),
      BMDDTO: { ...state.BMDDTO, PricelistID },
    };
  },

  // SaveAddress asks for a light refresh: the party is read again, but terms, habits, greeting,
  // prices and pending lines stay out of it, and the rows return as they were sent. Without it,
  // the choice of an account sets all of these anew.
  LoadVoucherAccountComboValues: ({ VVDTO, BDJSON, SaveAddress: keepRows }, context) => {
    const { store, caller } = context;
    // Someone who signs in as an account gets that account, whatever AccountID the request names.
    const account = store.get('Account', caller.kind === 'Account' ? caller.id : VVDTO.AMDto?.AccountID);
    if (!account) throw new Refusal('This account does not exist.');
    // The account found is written back into the state, so that the steps below work with it and
    // not with the one that was asked for.
    const asked = { ...VVDTO, AMDto: { ...VVDTO.AMDto, AccountID: account.AccountID } };
    const type = typeOf(context, asked);
    const kind = kindOfSeries(store, type.VoucherTypeID);
    // Habits are laid on first, then the terms, then the party, each upon the result of the one
    // before.
    const party = withParty(context, keepRows ? asked : withTerms(context, kind, withHabits(context, kind, asked)));
    if (!keepRows) refuseBorder(context, kind, party);
    const HText = keepRows ? party.HText : greeting(context, kind, account, party);
    const shown = configured(context, { ...party, HText }, type);
    // Kinds without rows have nothing to price, so they get the amount on account where the others
    // get their prices.
    const isAdjustment = kindIn(context, shown).rows === 'none';
    const state = keepRows ? shown : isAdjustment ? withAmountOnAccount(context, shown) : withPrices(context, shown);
    // The billing choice leaves out addresses of type Shipping, while the shipping choice offers
    // all of them.
    const addresses = (account.Addresses ?? []) as Data[];
    return {
      VVDTO: state,
      BDCombo: keepRows ? rowsOf(BDJSON) : priced(context, state, repriced(context, state, rowsOf(BDJSON))),
      BillingAddressCombo: addresses.filter((address) => address.AddressType !== 'Shipping'),
      ShippingAddressCombo: addresses,
      WarehouseUnitID: 0,
      ReportData: keepRows ? [] : pendingLines(context, kind, account.AccountID, currencyOf(store, state.TDTO)),
    };
  },

  GetAccountBalance: ({ AccountID }, context) => {
    if (!seesBalance(context, context.store.get('Account', AccountID))) throw new Refusal('Permission denied.');
    return balanceOf(context, AccountID);
  },

  GetFirstAccountIDByMobileNo: ({ SearchString }, { store }) => {
    // Only digits are compared, so '12-34 5' finds '12345'. The whole number has to agree: '2345'
    // does not find it.
    const digits = (text: unknown) => String(text ?? '').replace(/\D/g, '');
    // A search without digits leaves an empty text, which matches no address, and the answer is 0.
    const wanted = digits(SearchString);
    const has = (account: Data) =>
      account.Addresses?.some((address: Data) => wanted && digits(address.MobileNo) === wanted);
    return store.list('Account').find(has)?.AccountID ?? 0;
  },

  GetPDTO: ({ ProductID, TDTO }, context) => {
    const master = context.store.get('Product', ProductID);
    // An unknown product is answered with the id 0 and not with a refusal, unlike an unknown
    // account.
    if (!master) return { ProductID: 0 };
    const product = productsFor(context, dateOf({ TDTO }))(master);
    const { GroupID, CategoryID, BrandID } = goodsOf(context.store, master);
    // The grouping is worked out from the master record and laid over the product as the caller
    // may see it. The GST rate then goes out under three names, which all have to carry the same
    // value.
    const grouping = { ProductGroupID: GroupID, ProductCategoryID: CategoryID, ProductBrandID: BrandID };
    return { ...product, ...grouping, IGSTRate: product.GSTRate, TaxRate: product.GSTRate };
  },

  FillVoucherProductDetails: ({ BDJSON, VVDTO: state }, context) => {
    const [row] = rowsOf(BDJSON);
    refuseStopped(context.store.get('Product', row.ProductID) ?? {});
    // What the product brings replaces what the row held before, but a row that already has a
    // BillingID keeps it, so that splits pointing to it still fit.
    const fresh = {
      ...productRow(context, state, row.ProductID),
      BillingID: row.BillingID || billingID(context),
    };
    // The reply holds only the fresh fields and the calculated ones. Other fields of the typed row
    // take part in the calculation but are not sent back.
    return {
      BDDTO: { ...fresh, ...calculated(context, state, { ...row, ...fresh }) },
      VVDTO: state,
      PDTO: productsFor(context, dateOf(state))(context.store.get('Product', row.ProductID)!),
    };
  },

  GetProductionParts: ({ BDJSON }, context) => {
    demand(context, 'CanView', 'Production');
    return { BDCombo: partsOfMade(context, rowsOf(BDJSON)) };
  },

  CalculateAllValues: ({ BDJSON, VVDTO: state, StartsFromSpecificColum }, context) => {
    const [row] = rowsOf(BDJSON);
    const changed = fieldOf(StartsFromSpecificColum);
    // A new unit is worked into the row before the calculation, since the price must start from
    // the converted values.
    const unit = changed === 'UnitID' ? inUnit(context, state, row) : {};
    // Marks a rate that was typed by hand. It is spread last, so nothing calculated can cover it;
    // for any other column the value is false and adds no field.
    const typed = changed === 'Rate' && { IsRateTyped: true };
    return { BDDTO: { ...unit, ...calculated(context, state, { ...row, ...unit }, changed), ...typed } };
  },

  // The report is parsed only if PDTO has no CostRate. A rate of 0 counts as present.
  CalculateCostRate: ({ ReportDTOJSON, PDTO }) => ({
    BDDTO: { CostRate: PDTO?.CostRate ?? JSON.parse(ReportDTOJSON).CostRate },
  }),

  OnTaxCodeChange: recalculated,
  ReCalculateAllDetails: recalculated,
  CheckCD: recalculated,
  CheckSPD: recalculated,

  DeleteProductRow: () => ({ IsDeleted: true }),
  // A row from which another voucher has taken something must stay, because that voucher refers to
  // it by its BillingID.
  MarkBillingDetailsAsDeleted: ({ BillingID }, context) => {
    if (takenOf(context, BillingID)) throw new Refusal('This product is already imported in other voucher.');
    return '';
  },

  /** A number means the voucher of one's own place, if it has one. Account holders leaf through their own vouchers. */
  GetPreviousNextEqualVouIDDetail: ({ VoucherTypeID, VouDate, VouNo, Type }, context) => {
    const { database, place, caller } = context;
    const day = dayOf(VouDate) || today();
    // An operator cannot be bound as a parameter, so it goes into the text of the query, while the
    // values are bound below.
    const compare = { P: '<', N: '>', E: '=' }[Type as 'P' | 'N' | 'E'];
    if (!compare) return 0;
    // One's own frame comes first, then one's own location, and only then the nearest number.
    // Going back from 7, a 3 in the own frame wins over a 5 in another. The bare ? in the account
    // condition is 1 for users, which switches that condition off; for account holders it is 0,
    // and AccountID must be theirs.
    const row = database
      .prepare(
        `SELECT VouID FROM vouchers WHERE VoucherTypeID = ? AND CompanyID = ? AND FinYear = ? AND VouNo ${compare} ?
           AND (? OR AccountID = ?) AND ${atOwnLocations(context)}
         ORDER BY Frame = ? DESC, LocationID = ? DESC, VouNo ${Type === 'P' ? 'DESC' : 'ASC'} LIMIT 1`,
      )
      .get(
        VoucherTypeID,
        place.CompanyID,
        yearOf(day),
        Number(VouNo) || 0,
        Number(caller.kind === 'User'),
        caller.id,
        frameOf(context, { VoucherTypeID: Number(VoucherTypeID), VouDate: day }),
        place.LocationID,
      );
    return row?.VouID ?? 0;
  },

  // Opens a voucher in one of two ways: to be looked at, or, with ImportMode, as the start of a
  // new one. An import takes over the party, the settings and the goods, but gets new row ids, the
  // flags of a new form, and neither the payments nor the settled bills.
  FillVoucherDetails: ({ VVDTO: asked }, context) => {
    const voucher = stored(context, asked.TDTO?.VouID);
    demand(context, 'CanView', ...voucher.kind.screens);
    const { TDTO, BMDTO, BMDDTO, ExpensesCombo, BMPList, WIList, BIList, OutstandingList, LedgerList } =
      voucher.records;
    const importing = !!asked.ImportMode;
    // Has an effect only together with ImportMode, since only imported reads it.
    const copying = !!asked.CopyMode;
    const AMDto = { AccountID: voucher.AccountID };
    // An imported voucher fills a form of another type, which keeps its own settings.
    const type = importing
      ? typeOf(context, { VT: asked.VT })
      : context.store.get('VoucherType', voucher.VoucherTypeID)!;
    // Settled before the state is built, because imported rows are priced with that state. The
    // header in the reply repeats it, so both name the same currency.
    const currency = currencyIn(context.store, type.VoucherTypeID, TDTO);
    const state = configured(
      context,
      withParty(context, {
        ...asked,
        TDTO: { ...asked.TDTO, ...currency },
        BMDTO,
        BMDDTO,
        AMDto,
        IsNew: importing,
        TempAffectStock: false,
      }),
      type,
    );
    const cancelled = !!voucher.IsCancelled;
    // Its entry travels to the client as LastEntry and comes back with the save, where it shows
    // whether somebody else wrote in between.
    const written = lastWritten(context, voucher.VouID);
    const { becomes, stock, behaviour, parts } = voucher.kind;
    const flags = importing
      ? newMode
      : {
          ...viewMode,
          CmdMakeInvoiceVisible: !!becomes && !cancelled,
          // Goods that have come in get their labels.
          CmdPrintBarcodeVisible:
            !!stock && (behaviour === -1 || !!parts) && !cancelled && may(context, 'CanView', 'BarcodePrinting'),
        };
    const items = itemsOf(context, voucher.VouID);
    const goods = voucher.kind.rows === 'items';
    // Only an import of goods renumbers rows and yields ids. In the other cases ids stays
    // undefined, and the splits keep the BillingID they were stored with.
    const { rows, ids } =
      importing && goods
        ? imported(context, state, items, copying)
        : { rows: goods ? used(context, items, voucher.kind) : items };
    // Splits carry worth as well, so they are stripped for the same callers and kinds whose Amount
    // is set to 0 in the header below.
    const told = isRemaking(voucher.kind) && !seesCosts(context) ? withoutWorth : (split: Data) => split;
    // A split follows its row to the new id. If row 12 came over as 90, its splits now say 90; if
    // row 13 was used up and left out, its splits get 0.
    const splits = (list: Data[] = []) =>
      (ids ? list.map((split) => ({ ...split, BillingID: ids.get(split.BillingID) ?? 0 })) : list).map(told);
    return {
      VVDTO: {
        ...state,
        ...offered(context, importing ? kindIn(context, state) : voucher.kind, flags),
        ContraAccountName: context.store.get('Account', voucher.ContraID)?.AccountName ?? '',
        TxtPrintCountText: importing ? 0 : voucher.PrintCount,
        HText: importing ? '' : cancelled ? 'Cancelled' : written.text,
        ...(cancelled && { CmdEditVisible: false, CmdCancelVisible: false }),
      },
      VMDTO: {
        T: {
          ...TDTO,
          ...currency,
          ...(isRemaking(voucher.kind) && !seesCosts(context) && { Amount: 0 }),
          VouID: voucher.VouID,
          VouDate: dayText(voucher.VouDate),
          IsCancelled: cancelled,
          LastEntry: written.entry,
        },
        BM: importing && isOn(state.VTLoc.FixedBillType) ? { ...BMDTO, BillType: state.VTLoc.DefaultBillType } : BMDTO,
        BMD: BMDDTO,
        BDList: rows,
        ExpenseList: expensesOf(type, ExpensesCombo),
        WIList: splits(WIList),
        BIList: splits(BIList),
        LedgerList,
        ...(!importing && {
          BMPList: BMPList?.map(asTaken),
          OutstandingList: standing(context, voucher.VouID, OutstandingList),
        }),
      },
      ReportData: [],
    };
  },

  SaveVoucher: (body, context) =>
    transaction(context.database, () => {
      // Looking for an earlier try, checking the last entry, writing and remembering all share one
      // transaction, so they belong together as one step.
      const { VouID, LastEntry, SaveKey } = body.VVDTO.TDTO;
      const sent = saveKeys.map((key) => body[key]);
      const earlier = SaveKey && earlierTry(context.database, SaveKey, sent);
      // The same key with the same content is not saved again; the client gets the reply for the
      // voucher that already exists.
      if (earlier?.isSame) return savedAs(context, earlier.id);

      // What changed since an earlier try is taken over by whoever may finish what he began.
      const right = earlier && !VouID ? 'CanAdd' : 'CanEdit';
      // The id of an earlier try wins over the one sent. If the first try was stored as 81 but its
      // reply got lost, the client still sends VouID 0; the second try then changes 81, under the
      // right to add, and no twin appears.
      const id = earlier?.id ?? (Number(VouID) || 0);
      const before: Data | undefined = id
        ? { ...changeable(context, id, right, 'Edit'), items: itemsOf(context, id) }
        : undefined;
      const { entry, person } = lastWritten(context, id);
      // A retry is measured against the entry its earlier try left behind, any other save against
      // the LastEntry the client was given. If neither is there, the entry is compared with itself
      // and the save goes on.
      if (before && entry !== (earlier?.entry ?? LastEntry ?? entry))
        throw new Refusal(`${person} has changed this voucher in the meantime. Please open it again.`);
      const voucher = readVoucher(body, context, before);
      // changeable has checked the kind as stored; this checks the kind as sent, which the request
      // may have altered.
      demand(context, before ? right : 'CanAdd', ...voucher.kind.screens);
      refuseUnfinished(voucher, context, before);
      // The advance is freed while the old voucher still stands, and handed on after the save,
      // when the id of a new voucher is known too.
      const advance = before?.kind.advance ? freeAdvance(context, id) : [];
      const saved = save(context, voucher, before);
      receiveAdvance(context, saved, voucher, advance);
      // The entry is read again after saving, so that a further try with this key is compared with
      // what this save wrote.
      if (SaveKey) rememberTry(context.database, SaveKey, sent, saved, lastWritten(context, saved).entry);
      return savedAs(context, saved);
    }),

  EditVoucher: ({ VouID }, context) => {
    const voucher = changeable(context, VouID, 'CanEdit', 'Edit');
    if (voucher.IsCancelled) throw new Refusal('This voucher is cancelled.');
    // The use marks are set before the ids change, because takenOf looks a row up by its stored
    // BillingID. Each row then gets a new id and keeps the stored one as OldBillingID.
    const rows = used(context, itemsOf(context, VouID), voucher.kind).map((row) => ({
      ...row,
      BillingID: billingID(context),
      OldBillingID: row.BillingID,
    }));
    return { Message: '', BDList: rows };
  },
  CancelEditVoucher: () => '',

  CancelVoucher: ({ VouID, CancelledReasonID = 0, CancelledRemarks = '' }, context) => {
    const voucher = changeable(context, VouID, 'CanCancel', 'Cancel');
    if (voucher.IsCancelled) throw new Refusal('This voucher is cancelled.');
    refuseIfUsed(context, VouID);
    // Money that was paid in advance stays with the customer until somebody gives it back.
    if (voucher.kind.advance) freeAdvance(context, VouID);
    cancel(context.database, VouID);
    // Writes the reason into the stored header and leaves the rest of the data as it is. A voucher
    // opened later therefore shows it as part of TDTO.
    context.database
      .prepare(
        `UPDATE vouchers SET data = json_set(data, '$.TDTO.CancelledReasonID', ?, '$.TDTO.CancelledRemarks', ?)
         WHERE VouID = ?`,
      )
      .run(number(CancelledReasonID), String(CancelledRemarks), VouID);
    const reason = context.store.get('Reason', CancelledReasonID)?.ComboName;
    // Empty parts drop out, so without reason and remarks the note holds only the description of
    // the voucher.
    note(context, VouID, 'Cancelled', [described(voucher), reason, CancelledRemarks].filter(Boolean).join(', '));
    return '';
  },

  DeleteVoucher: ({ VouID }, context) => {
    const voucher = changeable(context, VouID, 'CanDelete', 'Delete');
    // The next invoice would get the number that stands on its paper.
    if (voucher.kind.type === 'Sale' && voucher.PrintCount)
      throw new Refusal('This invoice has been printed. It can be cancelled, not deleted.');
    refuseIfUsed(context, VouID);
    remove(context.database, VouID);
    // The text comes from the record read at the start, before remove ran.
    note(context, VouID, 'Deleted', described(voucher));
    return 'Voucher Deleted Successfully.';
  },

  // Stores nothing itself. It checks that something can be taken over and tells the client which
  // screen goes on with it.
  MakeInvoice: ({ VouID }, context) => {
    const voucher = stored(context, VouID);
    const { becomes } = voucher.kind;
    if (!becomes || voucher.IsCancelled) throw new Refusal('This voucher cannot be converted.');
    const rows = itemsOf(context, VouID);
    // One open row is enough; rows already used up are left out later by imported.
    if (!rows.some((row) => openLine(context, row.BillingID).Pending > 0)) throw new Refusal(usedUp);
    // With a single successor its screen is the answer. With two, the client gets the number of a
    // question instead, chosen by whether the kind sells or buys.
    const [only, other] = becomes.map((name) => idOf(voucherKinds[name].screens[0]));
    return { Message: '', ScreenID: other ? invoiceOrOrder[voucher.kind.trade!] : only };
  },

  GetVoucherTypeDetails: ({ VouID }, context) => ({
    VVDTO: { VT: context.store.get('VoucherType', stored(context, VouID).VoucherTypeID) },
  }),
};

/** What a save says of a voucher. The same again is a try whose reply was lost. */
const saveKeys = [
  'VVDTO',
  'BDList',
  'ListOfOutstandingsDTO',
  'WarehouseInwardJSON',
  'BatchInwardJSON',
  'ListOfBMPDTO',
  'LedgerList',
];

/**
 * Reads the voucher back from the database, so the client learns the number as stored. New saves
 * and repeated ones answer alike through this.
 */
function savedAs(context: Context, id: number): Data {
  const { VouID, VouNo, FullNo: QueryVouNo } = stored(context, id);
  return { Message: '', Transaction: { VouID, VouNo, QueryVouNo } };
}

/** What a voucher settles, without the bills that have been taken away since. */
function standing({ database }: Context, id: number, references: readonly Data[] = []): Data[] {
  // References without a RefVouID always stay. With references to 5 and 9 and a bill left only for
  // 5, the one to 9 drops out.
  const bills = database.prepare('SELECT RefVouID FROM bills WHERE VouID = ?').all(id);
  return references.filter(({ RefVouID }) => !RefVouID || bills.some((bill) => bill.RefVouID === RefVouID));
}

const described = ({ VoucherType, FullNo, Amount }: Data): string => `${VoucherType} ${FullNo}, ${amountText(Amount)}`;

/** The stored voucher, if the caller may do this to it. What came from another location is changed there. */
function changeable(context: Context, id: unknown, right: Right, verb: string): Data {
  // A save passes through here as well, with the verb 'Edit' even when the right is CanAdd, so the
  // rules for editing also hold for a retry.
  const voucher = stored(context, id);
  const { rows, opening, screens } = voucher.kind;
  demand(context, right, ...screens);
  if (!scopeOf(context).series(voucher.VoucherTypeID))
    throw new Refusal('Your role does not work with vouchers of this series.');
  // Whoever finishes what he has just begun adds it still.
  if (rows === 'items' && !opening && right !== 'CanAdd') refuseClosedDay(context, voucher.VouDate);
  // Such a voucher was written on behalf of another one. Changing it alone would let the two drift
  // apart, so the refusal names where to go.
  if (voucher.SourceVouID) {
    const { kind, FullNo } = stored(context, voucher.SourceVouID);
    throw new Refusal(
      kind.advance
        ? `This receipt belongs to ${kind.series} ${FullNo}. ${verb} that one instead.`
        : `Cannot ${verb} Location Inward Voucher directly. Use Location Outward instead.`,
    );
  }
  const { IsTransferEntry, IsChequeReturn } = voucher.records.TDTO ?? {};
  if (IsTransferEntry) throw new Refusal('This entry belongs to the year end. "Delete Year End" takes it back.');
  // Only editing is barred; cancelling and deleting such a return go on to the next check.
  if (IsChequeReturn && verb === 'Edit')
    throw new Refusal('The return of a cheque cannot be edited. Delete it, and return the cheque again.');
  // Asked only for kinds that consist of an amount; for the others made is false and nothing is
  // refused here.
  const made = voucher.kind.rows === 'amount' && madeFrom(context, voucher);
  if (made) throw new Refusal(`This voucher is already used in ${made.VoucherType} ${made.FullNo}.`);
  return voucher;
}

/** What the client reads as a question in place of a screen: an invoice or another order? */
const invoiceOrOrder = { sells: 11111, buys: 22222 };

const usedUp = 'Everything in this voucher has been taken over already.';

/**
 * The rows of a new voucher that goes on with this one take what is open of them; a copy takes all and knows no source.
 * The ids tell which row came from which.
 */
function imported(context: Context, state: Data, items: readonly Data[], copying: boolean) {
  const ids = new Map<number, number>();
  const rows = items.flatMap((row) => {
    const line = openLine(context, row.BillingID);
    // With a Qty of 10 of which 6 are pending, an import takes 6 and a copy takes 10. Rows with
    // nothing left are skipped.
    const open = copying ? Number(row.Qty) : line.Pending;
    if (open <= 0) return [];
    const taken = takeOver(context, state, line, open);
    ids.set(row.BillingID, taken.BillingID);
    // The size of ids counts the rows taken so far, so the serial numbers run on without a gap
    // where a row was skipped. A copy also loses its links to orders and its delivery date.
    return [{ ...taken, SNo: ids.size, ...(copying && { RefBillingID: 0, POBillingID: 0, DeliveryDateTime: null }) }];
  });
  // A voucher that never had rows may go on empty; the refusal is for one whose rows are all used
  // up.
  if (!rows.length && items.length) throw new Refusal(usedUp);
  return { rows: priced(context, state, rows), ids };
}

/** Rows as they are stored, with a mark on those that other vouchers took over. */
function used(context: Context, rows: readonly Data[], kind: VoucherKind): Data[] {
  // The three cost fields are taken out of every row and put back only for callers who may see
  // costs. For remaking kinds the others lose the worth of the row as well. IsUsed is already true
  // when only a part was taken.
  const costs = seesCosts(context);
  return rows.map(({ CostRate, CostValue, MarkUp, ...row }) => ({
    ...(costs || !isRemaking(kind) ? row : withoutWorth(row)),
    ...(costs && { CostRate, CostValue, MarkUp }),
    Units: unitNames(context, row),
    IsUsed: takenOf(context, row.BillingID) > 0,
  }));
}
