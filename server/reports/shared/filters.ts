import { type Data, isOn } from '../../../src/app/kit/data.ts';
import type { Context } from '../../basics/context.ts';
import { dayOf, firstDayOf } from '../../basics/time.ts';
import { ids, number } from '../../basics/values.ts';
import { detailsShown, expires, keepsBatches } from '../../masters/goods/products.ts';
import { leftOfLine } from '../../vouchers/earlier/open-lines.ts';
import { howPaid } from '../../vouchers/money/how-paid.ts';
import { soldBy } from '../../vouchers/record/commission-and-interest.ts';
import { mainWarehouse } from '../../vouchers/stock/where-goods-lie.ts';
import { among, type Clause, rowsWhere } from './clauses.ts';

/*
 * What the options of a report leave out: accounts, products and vouchers. Every report asks here, so that an option means
 * the same on all of them. An option that holds nothing leaves nothing out.
 */

type Test = (record: Data) => unknown;

/** Whose sales are wanted: filters and options each name some people, and a sale has to meet all that were named. */
export type Sellers = readonly (readonly number[])[];

/** How lists name what has no city, group or the like. Whoever asks for it gets just that. */
export const none = '(none)';

/** Whether a name stands in a list such as "Madurai, Theni", whatever its letters. A name may hold commas itself. */
export function listed(names: unknown): ((name: unknown) => boolean) | undefined {
  const text = String(names ?? '').toLowerCase();
  return text ? (name) => `, ${text}, `.includes(`, ${String(name || none).toLowerCase()}, `) : undefined;
}

/** Tests for the options with names: each with the names that a record has of that kind. */
const byNames = (DTO: Data, fields: Record<string, (record: Data) => unknown>): Test[] =>
  Object.entries(fields).flatMap(([option, namesOf]): Test[] => {
    const isListed = listed(DTO[option]);
    if (!isListed) return [];
    return [
      (record) => {
        const names = [namesOf(record)].flat();
        return names.length ? names.some(isListed) : isListed(none);
      },
    ];
  });

/** Where an account has each of its names. Its place is the one of its first address. */
const address = (field: string) => (account: Data) => account.Addresses?.[0]?.[field];

const ofAccounts = {
  SelectedStreetNames: address('Street'),
  SelectedAreaNames: address('Area'),
  SelectedCityNames: address('City'),
  SelectedPostalCodeNames: address('PostalCode'),
  SelectedStateNames: address('State'),
  SelectedCountryNames: address('Country'),
  SelectedZoneNames: address('Zone'),
  SelectedTransportNames: address('TransportName'),
  SelectedGradeNames: (account: Data) => account.Detail?.Grade,
  SelectedIndustryNames: (account: Data) => account.Detail?.Industry,
};

/** Whether an account, as it is stored, counts. `sellers` are those whose customers are wanted. */
export function accountFilter(DTO: Data, { store }: Context, sellers: readonly number[]): Test {
  const [subgroups, prices] = [store.names('Subgroup'), store.names('PriceList')];
  const { AccountType } = DTO;
  const subgroupsOf = ({ Subgroups = [] }: Data) => Subgroups.map(({ SubgroupID }: Data) => subgroups.get(SubgroupID));
  const tests = byNames(DTO, {
    ...ofAccounts,
    SelectedSubGroupNames: subgroupsOf,
    SelectedPriceListNames: ({ PricelistID }) => prices.get(PricelistID),
  });
  if (AccountType && AccountType !== 'All') tests.push((account) => account.AccountType === AccountType);
  // An account in two subgroups stands in a line of its own, and so behind none of the lines of one.
  const { OwnSubgroupsOf } = DTO;
  if (OwnSubgroupsOf && OwnSubgroupsOf === DTO.SelectedSubGroupNames)
    tests.push((account) => (subgroupsOf(account).join(', ') || none) === OwnSubgroupsOf);
  if (sellers.length) tests.push(({ SalesPersonUserID }) => sellers.includes(SalesPersonUserID));
  return (account) => tests.every((fits) => fits(account));
}

/** Lists of products where one entry stands for all, one for those that have something, and one for the others. */
const either = (choice: unknown, all: string, having: string, has: Test): Test[] =>
  !choice || choice === all ? [] : [(product) => !!has(product) === (choice === having)];

/** Whether a product, as it is stored, counts; undefined where all do. */
export function productFilter(DTO: Data, { store, place }: Context): Test | undefined {
  const accounts = (id: unknown) => store.get('Account', id)?.AccountName;
  const here = (product: Data): Data => detailsShown(product, place.LocationID);
  const tests = [
    ...byNames(DTO, {
      SelectedProductGroupNames: ({ GroupName }) => GroupName,
      SelectedProductCategoryNames: ({ CategoryName }) => CategoryName,
      SelectedProductBrandNames: ({ BrandName }) => BrandName,
      SelectedMfrNames: ({ Mfr }) => Mfr,
      SelectedDrugNames: ({ Drug }) => Drug,
      SelectedHSNCodeNames: ({ HSNCode }) => HSNCode,
      SelectedUnitNames: ({ UnitName }) => UnitName,
      SelectedPackingNames: ({ Packing }) => Packing,
      SelectedDivisionNames: ({ DivisionID }) => store.get('Division', DivisionID)?.DivisionName,
      SelectedSectionNames: (product) => here(product).ProductSection,
      SelectedSubsectionNames: (product) => here(product).ProductSubSection,
      SelectedPreferredVendorNames: (product) => accounts(here(product).SupplierAccountID),
      SelectedTradingAccountNames: ({ TradingAccountID }) => accounts(TradingAccountID),
      SelectedGSTClassNames: ({ GSTClassID }) => store.names('GSTClass').get(GSTClassID),
    }),
    ...either(DTO.BatchWiseProductsFilter, 'All', 'Batch Products Only', (product) => keepsBatches(store, product)),
    ...either(DTO.MultipleUnitProducts, 'All', 'Multiple Unit Products Only', ({ Units }) => Units?.length > 1),
  ];
  const { ProductType } = DTO;
  if (ProductType && ProductType !== 'All') tests.push((product) => product.ProductType === ProductType);
  if (isOn(DTO.ShowProductsHavingMfgDate)) tests.push(({ HasMfgDate }) => isOn(HasMfgDate));
  if (isOn(DTO.ShowProductsHavingExpiry)) tests.push((product) => expires(store, product));
  return tests.length ? (product) => tests.every((fits) => fits(product)) : undefined;
}

/** A field of the voucher's own records, such as "BMDDTO.LRNo". */
const own = (path: string) => `(data ->> '$.${path}')`;

/** Where goods leave, and where they lie of which nobody said more. */
const startsIn = `coalesce(nullif(${own('BMDDTO.FromWarehouseID')}, 0), ${mainWarehouse})`;

/** Options with ids, and where a voucher has the one that must be among them. */
const idsOfVouchers: Record<string, string> = {
  LocationIDs: 'LocationID',
  VoucherTypeIDs: 'VoucherTypeID',
  RegisterTransportIDs: own('BMDDTO.TransportID'),
  FromWarehouseIDs: startsIn,
  ToWarehouseIDs: own('BMDDTO.ToWarehouseID'),
  RegisterBrandIDs: own('TDTO.ProductBrandID'),
};

/** Options with a text that a voucher must have, whatever its letters. */
const textsOfVouchers: Record<string, string> = {
  BillType: own('BMDTO.BillType'),
  VehicleNo: own('BMDDTO.VehicleNo'),
  LRNo: own('BMDDTO.LRNo'),
};

/** Something is still to come of a row of the voucher. */
const undelivered = `EXISTS (SELECT 1 FROM items WHERE items.VouID = vouchers.VouID AND ${leftOfLine('0')} > 0)`;

/** A row of the voucher was taken over from a delivery note. */
const delivered = `EXISTS (SELECT 1 FROM items billed JOIN items sent ON sent.BillingID = billed.RefBillingID
  JOIN vouchers note ON note.VouID = sent.VouID
  WHERE billed.VouID = vouchers.VouID AND note.VoucherType IN ('Sale Challan', 'Purchase Challan'))`;

const moved = 'EXISTS (SELECT 1 FROM movements WHERE movements.VouID = vouchers.VouID)';

/** The rows that were sold by somebody of each of these lists. */
export const rowsOfSellers = (lists: Sellers): Clause[] =>
  lists.map((sellers) => {
    const [sql, wanted] = among(soldBy, sellers);
    return [`EXISTS (SELECT 1 FROM vouchers WHERE vouchers.VouID = items.VouID AND ${sql})`, wanted!];
  });

/** The vouchers with such a row. Receipts and the like have none, and are of whoever stands above. */
const vouchersOfSellers = (lists: Sellers): Clause[] =>
  lists.map((sellers) => {
    const [sql, wanted] = among(soldBy, sellers);
    return [`EXISTS (SELECT 1 FROM (SELECT 1) LEFT JOIN items ON items.VouID = vouchers.VouID WHERE ${sql})`, wanted!];
  });

/**
 * What a voucher must meet to count, besides its day and kind. `sellers` are those who must have sold something in it, `known` is
 * the condition for those that the caller may know.
 */
export function voucherFilter(DTO: Data, context: Context, sellers: Sellers, known: string): Clause[] {
  const { store } = context;
  const clauses: Clause[] = [...(known === 'true' ? [] : [[known] satisfies Clause]), ...vouchersOfSellers(sellers)];
  const where = (wanted: unknown, ...clause: Clause) => wanted && clauses.push(clause);
  const within = (column: string, wanted: readonly number[]) => wanted.length && clauses.push(among(column, wanted));

  for (const [option, column] of Object.entries(idsOfVouchers)) within(column, ids(DTO[option]));
  for (const [option, column] of Object.entries(textsOfVouchers)) {
    const text = typeof DTO[option] === 'string' ? DTO[option].trim().toLowerCase() : '';
    where(text, `lower(${column}) = ?`, text);
  }

  const [places, users, modes, warehouses] = ['ToLocationIDs', 'UserIDs', 'ModeOfPaymentIDs', 'WarehouseIDs'].map(
    (option) => ids(DTO[option]),
  );
  if (places.length) {
    const pairs = store.list('LocationCompany').filter(({ LocationID }) => places.includes(LocationID));
    clauses.push(
      among(
        own('BMDTO.LocationTransferID'),
        pairs.map(({ LocationCompanyID }) => LocationCompanyID),
      ),
    );
  }
  if (users.length) {
    const [sql, list] = among('UserID', users);
    clauses.push([`VouID IN (SELECT VouID FROM actions WHERE Action = 'Saved' AND ${sql})`, list]);
  }
  if (warehouses.length) {
    // What moved nothing, such as an order, names the warehouse in its head.
    const [sql, list] = among('WarehouseID', warehouses);
    const [head] = among(startsIn, warehouses);
    const there = `EXISTS (SELECT 1 FROM movements WHERE movements.VouID = vouchers.VouID AND ${sql})`;
    clauses.push([`CASE WHEN ${moved} THEN ${there} ELSE ${head} END`, list, list]);
  }
  const isTrading = listed(DTO.SelectedRegisterTradingAccounts);
  if (isTrading) {
    const accounts = store.list('Account').filter(({ AccountName }) => isTrading(AccountName));
    const [sql, list] = among(
      'AccountID',
      accounts.map(({ AccountID }) => AccountID),
    );
    clauses.push([`VouID IN (SELECT VouID FROM postings WHERE ${sql})`, list]);
  }

  for (let n = 1; n <= 10; n++) {
    const texts = String(DTO[`SelectedBDCustom${n}Names`] ?? '').toLowerCase();
    const isOne = `instr(?, ', ' || lower(trim(items.data ->> '$.Custom${n}')) || ', ') > 0`;
    where(texts, `EXISTS (SELECT 1 FROM items WHERE items.VouID = vouchers.VouID AND ${isOne})`, `, ${texts}, `);
  }
  const remarks = String(DTO.SelectedRemarks ?? '').toLowerCase();
  where(remarks, `instr(?, ', ' || lower(trim(${own('TDTO.Remarks')})) || ', ') > 0`, `, ${remarks}, `);
  // The sum of a month may count the same month of several years.
  where(DTO.OnlyMonth, 'substr(VouDate, 6, 2) = ?', DTO.OnlyMonth);
  where(number(DTO.Amount), 'Amount = ?', number(DTO.Amount));
  where(number(DTO.BillsFrom), 'VouNo >= ?', number(DTO.BillsFrom));
  where(number(DTO.BillsTo), 'VouNo <= ?', number(DTO.BillsTo));
  where(isOn(DTO.ShowLRBillsOnly), `${own('BMDDTO.LRNo')} <> ''`);
  where(isOn(DTO.DCConvertedBills), delivered);
  where(DTO.StockStatus === 'Stock Affected Entries', moved);
  where(DTO.StockStatus === 'Stock Unaffected Entries', `NOT ${moved}`);
  where(DTO.DeliveryStatusIDs === 'Pending' || isOn(DTO.ShowUnDeliveredOnly), undelivered);
  where(DTO.DeliveryStatusIDs === 'Delivered', `NOT ${undelivered}`);
  return modes.length ? [...clauses, paidBy(DTO, context, modes, clauses)] : clauses;
}

/** Keeps the bills that were paid by some modes. No field tells it, so those of the period that meet all else are looked at. */
function paidBy(DTO: Data, context: Context, modes: readonly number[], clauses: Clause[]): Clause {
  const asked = ids(DTO.VouIDs);
  const period: Clause = asked.length
    ? among('VouID', asked)
    : [
        'VouDate BETWEEN ? AND ?',
        dayOf(DTO.FromDate) || firstDayOf(context.place.year),
        dayOf(DTO.ToDate) || '9999-12-31',
      ];
  const found = rowsWhere(context, ['SELECT VouID FROM vouchers'], [period, ...clauses]).map(({ VouID }) => VouID);
  const bills = [...howPaid(context.database, found)].filter(([, { ways }]) =>
    ways.some(({ ModeOfPaymentID }) => modes.includes(ModeOfPaymentID)),
  );
  return among(
    'VouID',
    bills.map(([VouID]) => VouID),
  );
}

/** The days between which bills or purchases are wanted; open ends unless given. */
export const purchaseDays = (DTO: Data): [from: string, to: string] => [
  dayOf(DTO.PurchaseDateFrom),
  dayOf(DTO.PurchaseDateTo) || '9999-12-31',
];
