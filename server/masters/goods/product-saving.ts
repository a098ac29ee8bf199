import { ProductTypes } from '../../../src/app/core/constants/vocabulary.ts';
import { isReckoned, unitWithoutSize, withConversions } from '../../../src/app/core/conversions.ts';
import { neededInProducts } from '../../../src/app/core/mandatory-fields.ts';
import { type Data, isEmpty, isOn, read } from '../../../src/app/kit/data.ts';
import { type Context, Refusal } from '../../basics/context.ts';
import { transaction } from '../../basics/database.ts';
import { readJson } from '../../basics/json.ts';
import type { Store } from '../../basics/store.ts';
import { number } from '../../basics/values.ts';
import { ratesOn } from '../business/gst.ts';
import { demandKeeping, keep } from '../business/keeping.ts';
import { asListed, learn } from '../business/lookups.ts';
import { setup } from '../business/settings.ts';
import { batchLabelled } from './label-codes.ts';
import { costFields, isInVouchers, ratesIn, seesCosts, unitsOf } from './products.ts';

const named = 'GroupName CategoryName BrandName Packing Drug Mfr';
const lists = { GroupName: 'ProductGroup', CategoryName: 'ProductCategory', BrandName: 'ProductBrand' };

/** Stores a product with its units, and its rates and details at each location. */
export function saveProduct(context: Context, { PMDTO: typed = {}, PDJSON, PUJSON, PULJSON }: Data): Data {
  const { store, database } = context;
  const PMDTO = asListed(store, typed, named, lists);
  demandKeeping(context, 'Product', PMDTO, ['ProductMaster']);
  refuseNamesake(context, PMDTO);
  const sentRates: Data[] = readJson(PULJSON);
  const PULDTO = { MRP: sentRates.some((row) => number(row.MRP)) };
  const missing = neededInProducts(setup(store)).find(([, path]) => isEmpty(read({ ProductDTO: PMDTO, PULDTO }, path)));
  if (missing) throw new Refusal(missing[0]);

  const before = store.get('Product', PMDTO?.ProductID);
  if (before) refuseSettled(context, before, PMDTO);
  const Units = unitsSent(context, readJson(PUJSON), before);
  const first = Units[0]?.ProductUnitID;
  const Rates = sentRates
    .map((row): Data => ({ ...row, ProductUnitID: Number(row.ProductUnitID) || first }))
    .map((row) => {
      const isSame = (other: Data) => other.LocationID === row.LocationID && other.ProductUnitID === row.ProductUnitID;
      return keepCosts(context, row, before?.Rates?.find(isSame), row.ProductUnitID === first ? before : undefined);
    });
  const common = Rates.find((row) => row.ProductUnitID === first) ?? PMDTO;

  return transaction(database, () => {
    const { GroupName, CategoryName, BrandName, HSNCode, Packing, Drug, Mfr, GSTClassID, UnitID } = PMDTO;
    learn(store, { ProductGroup: GroupName, ProductCategory: CategoryName, ProductBrand: BrandName });
    learn(store, { HSNCode, Packing, Drug, Mfr });
    const Details = (readJson(PDJSON) as Data[]).map((row) => asListed(store, row, 'ProductSection ProductSubSection'));
    for (const { CommodityCode, ProductSection, ProductSubSection } of Details)
      learn(store, { CommodityCode, ProductSection, ProductSubSection });
    const own = {
      ...ratesIn(common),
      UnitName: store.get('UnitName', UnitID)?.ComboName ?? '',
      GSTRate: rateOfClass(store, GSTClassID),
    };
    return keep(context, 'Product', { ...PMDTO, ...own, Units, Rates, Details }, ['ProductMaster']);
  });
}

const rateOfClass = (store: Store, GSTClassID: unknown): number => ratesOn(store).get(GSTClassID)?.IGSTRate ?? 0;

/** As long as a business is not under GST, its goods have a tax class. That is their GST class from the day on which it is. */
export function classifyLate(store: Store): void {
  for (const product of store.list('Product')) {
    const Details: Data[] = product.Details ?? [];
    const GSTClassID = Details.map(({ TaxClassID }) => number(TaxClassID)).find(Boolean);
    if (!GSTClassID) continue;
    const GSTRate = rateOfClass(store, GSTClassID);
    // What they are given under GST holds, also should that be switched off and on again.
    const rest = Details.map((row) => ({ ...row, TaxClassID: 0 }));
    store.put('Product', { ...product, GSTClassID, GSTRate, Details: rest });
  }
}

/** Codes that differ in capitals only are one code. */
const plainCode = (code: unknown): string =>
  String(code ?? '')
    .trim()
    .toLowerCase();

/** Whoever types a code means one product. */
function refuseNamesake(context: Context, { AliasName, ProductID }: Data = {}): void {
  const { store } = context;
  const code = plainCode(AliasName);
  if (!code) return;
  const hasCode = (other: Data) => other.ProductID !== Number(ProductID) && plainCode(other.AliasName) === code;
  const namesake = store.productsCoded(code).find(hasCode);
  if (namesake) throw new Refusal(`The code "${namesake.AliasName}" belongs to "${namesake.ProductName}".`);
  const isNew = plainCode(store.get('Product', ProductID)?.AliasName) !== code;
  const labelled = isNew && store.get('Batch', batchLabelled(context, code));
  const { ProductName } = (labelled && store.get('Product', labelled.ProductID)) || {};
  if (ProductName) throw new Refusal(`The code "${AliasName}" stands on labels of "${ProductName}".`);
}

/** What stays as it is once a voucher has the product, because quantities and batches in the books mean just that. */
const settled: readonly [field: string, name: string, plain: (value: unknown) => unknown][] = [
  ['UnitID', 'unit', number],
  ['MatrixID', 'matrix', number],
  ['MaintainBatchwise', 'way of being kept in batches', isOn],
  ['NoInventory', '"No Inventory"', isOn],
  ['ProductType', 'type', (type) => type || ProductTypes.GENERAL],
];

/** The form locks these fields, but it may have been opened before the first voucher was saved. */
function refuseSettled({ database }: Context, before: Data, sent: Data): void {
  const changed = settled.find(([field, , plain]) => field in sent && plain(sent[field]) !== plain(before[field]));
  if (changed && isInVouchers(database, before.ProductID))
    throw new Refusal(`Vouchers have "${before.ProductName}" already, so its ${changed[1]} stays as it is.`);
}

/**
 * The units that were sent, each with an id of its own and with how many of the first one it holds. What was reckoned before is
 * reckoned again, because a box may hold fewer pieces now.
 */
function unitsSent(context: Context, rows: readonly Data[], before: Data | undefined): Data[] {
  const stored = before ? unitsOf(before) : [];
  const isAsReckoned = ({ ProductUnitID, Conversion }: Data) => {
    const own = stored.findIndex((unit) => unit.ProductUnitID === ProductUnitID);
    return isReckoned(stored, own) && number(stored[own].Conversion) === number(Conversion);
  };
  const named = rows.filter((row, index) => !index || Number(row.UnitID) > 0);
  if (named.some((row) => row.ParentUnitID && row.ParentUnitID === row.UnitID))
    throw new Refusal('Invalid Parent Unit.');
  if (new Set(named.map((row) => number(row.UnitID))).size < named.length)
    throw new Refusal('Two rows have the same unit. Please delete one of them.');
  let last = Math.max(0, ...named.map((row) => Number(row.ProductUnitID) || 0));
  const units = named.map((row, index): Data => {
    const known = stored.find((unit) => unit.ProductUnitID === row.ProductUnitID);
    const ProductUnitID = Number(row.ProductUnitID) || ++last;
    const Conversion = index && isAsReckoned(row) ? 0 : row.Conversion;
    return { ...keepCosts(context, row, known), Conversion, SNo: index + 1, ProductUnitID };
  });
  const unclear = unitWithoutSize(units);
  if (unclear) {
    const name = context.store.get('UnitName', unclear.UnitID)?.ComboName;
    throw new Refusal(`What does a ${name} hold? Choose its Parent Unit among the others.`);
  }
  return withConversions(units);
}

/** Rates that came back from somebody who may not know costs: what he left empty stays as it was. */
function keepCosts(context: Context, typed: Data, ...stored: readonly (Data | undefined)[]): Data {
  if (seesCosts(context)) return typed;
  const known = stored.find(Boolean) ?? {};
  return { ...typed, ...Object.fromEntries(costFields.map((field) => [field, typed[field] || known[field] || 0])) };
}
