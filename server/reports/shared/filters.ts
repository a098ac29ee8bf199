import { namesInList } from '../../../src/app/core/names-in-list.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import type { Context } from '../../basics/context.ts';
import { dayOf, firstDayOf } from '../../basics/time.ts';
import { ids, number } from '../../basics/values.ts';
import { detailsShown, expires, keepsBatches } from '../../masters/goods/products.ts';
import { leftOfLine } from '../../vouchers/earlier/open-lines.ts';
import { howPaid } from '../../vouchers/money/how-paid.ts';
import { mainWarehouse } from '../../vouchers/stock/where-goods-lie.ts';
import { among, type Clause, rowsWhere } from './clauses.ts';

/*
 * What the options of a report leave out: accounts, products and vouchers. Every report asks here, so that an option means
 * the same on all of them. An option that holds nothing leaves nothing out.
 */

type Test = (record: Data) => unknown;

/** How lists name what has no city, group or the like. Whoever asks for it gets just that. */
export const none = '(none)';

/** Whether a name stands in a list such as "Madurai, Theni", whatever its letters. `known` are the names that it could hold. */
export function listed(names: unknown, known: () => Iterable<unknown>): ((name: unknown) => boolean) | undefined {
  const text = String(names ?? '');
  if (!text) return undefined;
  const all = text.includes(',') ? new Set(known()) : undefined;
  const chosen = new Set(namesInList(text, (name) => !!all?.has(name)).map((name) => name.toLowerCase()));
  return (name) => chosen.has(String(name || none).toLowerCase());
}

/** Tests for the options with names: each with the names that a record has of that kind. `records` are all that could be asked for. */
const byNames = (
  DTO: Data,
  fields: Record<string, (record: Data) => unknown>,
  records: () => readonly Data[],
): Test[] =>
  Object.entries(fields).flatMap(([option, namesOf]): Test[] => {
    const isListed = listed(DTO[option], () => records().flatMap(namesOf));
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

/** Whether an account counts, as all of them are stored. `sellers` are those whose customers are wanted. */
export function accountFilter(
  DTO: Data,
  { store }: Context,
  sellers: readonly number[],
  accounts: readonly Data[],
): Test {
  const [subgroups, prices] = [store.names('Subgroup'), store.names('PriceList')];
  const { AccountType } = DTO;
  const subgroupsOf = ({ Subgroups = [] }: Data) => Subgroups.map(({ SubgroupID }: Data) => subgroups.get(SubgroupID));
  const namesOf = {
    ...ofAccounts,
    SelectedSubGroupNames: subgroupsOf,
    SelectedPriceListNames: ({ PricelistID }: Data) => prices.get(PricelistID),
  };
  const tests = byNames(DTO, namesOf, () => accounts);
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

/** Whether a product counts, as all of them are stored; undefined where all do. */
export function productFilter(DTO: Data, { store, place }: Context, products: () => readonly Data[]): Test | undefined {
  const accounts = (id: unknown) => store.get('Account', id)?.AccountName;
  const here = (product: Data): Data => detailsShown(product, place.LocationID);
  const namesOf: Record<string, (product: Data) => unknown> = {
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
  };
  const tests = [
    ...byNames(DTO, namesOf, products),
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
const own = (path: string) => `(vouchers.data ->> '$.${path}')`;

/** Where goods leave, and where they lie of which nobody said more. */
export const startsIn = `coalesce(nullif(${own('BMDDTO.FromWarehouseID')}, 0), ${mainWarehouse})`;

/** The days of which a report tells, as a condition for vouchers. */
export const inPeriodOf = (DTO: Data, { place }: Context): Clause => [
  'VouDate BETWEEN ? AND ?',
  dayOf(DTO.FromDate) || firstDayOf(place.year),
  dayOf(DTO.ToDate) || '9999-12-31',
];

/** The register of bills that nobody has printed yet. */
export const unprinted = 'Un-Printed Voucher List';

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

/** The vouchers with one of the chosen remarks. */
function withRemarks(DTO: Data, context: Context): Clause[] {
  const chosen = String(DTO.SelectedRemarks ?? '');
  if (!chosen) return [];
  const remarks = `trim(${own('TDTO.Remarks')})`;
  const companies = context.store.list('Company').map(({ CompanyID }) => CompanyID);
  const isWritten = (text: string) =>
    rowsWhere(
      context,
      ['SELECT 1 AS found FROM vouchers'],
      [among('CompanyID', companies), [`${remarks} = ? AND ${remarks} <> ''`, text]],
      'LIMIT 1',
    ).length > 0;
  return [among(`${remarks} COLLATE NOCASE`, namesInList(chosen, isWritten))];
}

/**
 * What a voucher must meet to count, besides its day and kind. `others` are conditions that do not follow from its head: for its rows, and for
 * whether the caller may know it.
 */
export function voucherFilter(DTO: Data, context: Context, others: readonly Clause[]): Clause[] {
  const { store } = context;
  const clauses: Clause[] = [...others];
  const where = (wanted: unknown, ...clause: Clause) => wanted && clauses.push(clause);
  const within = (column: string, wanted: readonly number[]) => wanted.length && clauses.push(among(column, wanted));

  for (const [option, column] of Object.entries(idsOfVouchers)) within(column, ids(DTO[option]));
  for (const [option, column] of Object.entries(textsOfVouchers)) {
    const text = typeof DTO[option] === 'string' ? DTO[option].trim().toLowerCase() : '';
    where(text, `lower(${column}) = ?`, text);
  }

  const [places, users, modes] = ['ToLocationIDs', 'UserIDs', 'ModeOfPaymentIDs'].map((option) => ids(DTO[option]));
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
  clauses.push(...withRemarks(DTO, context));
  // Other views of this list are about the same bills.
  where(DTO.RegisterType === unprinted, 'PrintCount = 0');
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
  const period = asked.length ? among('VouID', asked) : inPeriodOf(DTO, context);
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
