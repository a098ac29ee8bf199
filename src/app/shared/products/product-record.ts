import { isPharmacy } from '../../core/constants/vocabulary.ts';
import { gramsOf } from '../../core/constants/weights.ts';
import { AMDTO, PMDTO, ProductDetailDTO, PUDTO, PULDTO } from '../../core/records/masters.ts';
import type { AppService } from '../../core/session/app-service.ts';
import { ZeroIfNull } from '../../core/session/values.ts';
import { thisDay } from '../../core/this-day.ts';
import type { Data } from '../../kit/data.ts';

/**
 * A product with its three lists: details for each location, rates for each location and unit, and units. The form shows
 * one row of each, and what is typed there is typed into the list.
 */
export interface ProductMasterFormDTO extends Data {
  ProductDTO: PMDTO;
  /** The preferred vendor, as the server knows him. */
  AccountDTO: AMDTO;
  DetailDTO: ProductDetailDTO;
  PULDTO: PULDTO;
  PUDTO: PUDTO;
  /** The location whose details and rates are shown. */
  LocationID: number;
  PDetailsCombo: ProductDetailDTO[];
  PULCombo: PULDTO[];
  PUCombo: PUDTO[];
  IsProductUsedInVouchers: boolean;
  IsProductUnitExist: boolean;
}

export function newProduct({ Company, PMSetup }: AppService, ProductName?: string): ProductMasterFormDTO {
  const { DefaultProductType, DefaultDecimals } = PMSetup;
  const LocationID = ZeroIfNull(Company.LocationID);
  const record: ProductMasterFormDTO = {
    ProductDTO: { ...PMDTO(), Unit: 1, RateFor: 1, DateOfIncorporation: thisDay(), ChargeType: 'OneTime' },
    AccountDTO: AMDTO(),
    PUDTO: PUDTO(),
    LocationID,
    DetailDTO: { ...ProductDetailDTO(), LocationID },
    PULDTO: { ...PULDTO(), LocationID, ProductUnitID: 0 },
    PDetailsCombo: [],
    PULCombo: [],
    PUCombo: [{ ...PUDTO(), SNo: 1 }],
    IsProductUsedInVouchers: false,
    IsProductUnitExist: false,
  };
  record.PDetailsCombo.push(record.DetailDTO);
  record.PULCombo.push(record.PULDTO);
  if (ProductName) Object.assign(record.ProductDTO, { ProductName, PrintName: ProductName });
  if (DefaultProductType) record.ProductDTO.ProductType = DefaultProductType;
  if ((DefaultDecimals ?? '') !== '') record.ProductDTO.Decimals = DefaultDecimals;
  if (isPharmacy(Company)) record.ProductDTO.MaintainBatchwise = true;
  return record;
}

/** What is poured or cut is sold in parts of its unit, and so is what is weighed. */
const measures = /^(LTR|LIT(RE|ER)|MTR|MET(RE|ER)|SQFT|CFT)S?$/i;

/** How many places a quantity has in a unit, unless somebody says otherwise. */
function placesIn(UnitID: unknown, units: readonly Data[], { DefaultDecimals }: AppService['PMSetup']): number {
  const unit = units.find(({ ComboID }) => ComboID === UnitID);
  const isInParts = gramsOf(unit?.UnitName) > 0 || measures.test(unit?.UnitName);
  return Math.max(ZeroIfNull(DefaultDecimals), isInParts ? 3 : 0);
}

/** A new product is counted as goods in its unit are. What somebody has chosen stays. `before` is the unit that stood there. */
export function proposeDecimals(
  { ProductDTO }: ProductMasterFormDTO,
  { PMSetup }: AppService,
  { UnitNameCombo = [] }: Data = {},
  before?: unknown,
): void {
  const { ProductID, UnitID, Decimals } = ProductDTO;
  if (ProductID || ZeroIfNull(Decimals) !== placesIn(before, UnitNameCombo, PMSetup)) return;
  ProductDTO.Decimals = placesIn(UnitID, UnitNameCombo, PMSetup);
}

/** A stored product, at the location where the person works. */
export function storedProduct(reply: Data, { Company }: AppService): ProductMasterFormDTO {
  const { ProductDTO, PDetailsCombo = [], PULCombo = [], PUCombo = [] } = reply;
  const record = {
    ProductDTO,
    PDetailsCombo,
    PULCombo,
    PUCombo,
    AccountDTO: reply.AMDTO ?? AMDTO(),
    PUDTO: PUCombo.find((row: PUDTO) => row.UnitID === ProductDTO.UnitID) ?? PUDTO(),
    IsProductUsedInVouchers: reply.IsProductUsedInVouchers,
    IsProductUnitExist: reply.IsProductUnitExist,
  } as ProductMasterFormDTO;
  OnLocationChanged(record, ZeroIfNull(Company.LocationID));
  return record;
}

/** Shows the details and rates of a location; one that has none yet gets its own. */
export function OnLocationChanged(record: ProductMasterFormDTO, LocationID: number): void {
  const { PDetailsCombo, PULCombo } = record;
  const ProductUnitID = ZeroIfNull(record.PUDTO.ProductUnitID);
  const here = (row: Data) => row.LocationID === LocationID;
  if (!PDetailsCombo.some(here)) PDetailsCombo.push({ ...ProductDetailDTO(), LocationID });
  const rates = (row: Data) => here(row) && row.ProductUnitID === ProductUnitID;
  if (!PULCombo.some(rates)) PULCombo.push({ ...PULDTO(), LocationID, ProductUnitID });
  record.LocationID = LocationID;
  record.DetailDTO = PDetailsCombo.find(here)!;
  record.PULDTO = PULCombo.find(rates)!;
}

/** The first unit is the product's own, with the rates that are on the screen at this moment. */
export function LoadFirstUnit({ ProductDTO, PUCombo, PULDTO }: ProductMasterFormDTO): void {
  if (!PUCombo.length) PUCombo.push({ ...PUDTO(), SNo: 1 });
  const { UnitID, Unit } = ProductDTO;
  if (!UnitID) return;
  const { PurchaseRate, CostRate, SalesRate, MRP } = PULDTO;
  const [first, ...others] = PUCombo;
  first.UnitID = UnitID;
  // What is made of no other row is made of this one. Whoever passes the name of another row on his way through the list does not mean that.
  const isOther = (id: unknown) => others.some((row) => row.UnitID === id);
  if (!isOther(UnitID))
    for (const row of others) if (row.ParentUnitID && !isOther(row.ParentUnitID)) row.ParentUnitID = UnitID;
  Object.assign(PUCombo[0], { Unit, Conversion: Unit, PurchaseRate, CostRate, SalesRate, MRP });
}
