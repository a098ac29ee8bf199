import { isInBatches } from '../../../core/constants/vocabulary.ts';
import type { AppService } from '../../../core/session/app-service.ts';
import { type Data, isOn } from '../../../kit/data.ts';
import { PickBox } from '../../../shared/pick-box.ts';
import type { ProductChoice } from '../../../shared/dialogs/searches.ts';
import { namedIn, productFields } from '../../../shared/products/product-fields.ts';
import { OnLocationChanged, type ProductMasterFormDTO } from '../../../shared/products/product-record.ts';
import { productSetup } from '../../../shared/products/product-setup.ts';
import { accountField, chosen, flag, number } from '../../../shared/record-screen/fields.ts';
import type { RecordField, RecordGroup, Tab } from '../../../shared/record-screen/record-kind.ts';
import type { RecordScreen } from '../../../shared/record-screen/record-screen.ts';
import { unitTable } from './unit-table.ts';

type ProductField = RecordField<ProductMasterFormDTO>;
type Screen = () => RecordScreen<ProductMasterFormDTO>;

/** Fields that only some companies use. */
const when = (used: boolean, ...fields: ProductField[]): ProductField[] => (used ? fields : []);
/** Vouchers that have the product rely on the value. */
const kept = (field: ProductField, keeps = true): ProductField => ({
  ...field,
  locked: (record) => keeps && record.IsProductUsedInVouchers,
});

/** A dish or a service that was entered without the box can't be mended there once it is sold. */
const whyStocked = ({ IsProductUsedInVouchers: isUsed, ProductDTO }: ProductMasterFormDTO): string | undefined =>
  isUsed && !ProductDTO.NoInventory
    ? 'Vouchers count its stock already. For a dish or a service, give this one another name and code, make it inactive, and enter it anew with this box.'
    : undefined;

/** Only batches have dates. Else nobody would ever be asked for the one that the product is said to have. */
const whyUndated =
  (app: AppService, field: 'HasExpiryDate' | 'HasMfgDate') =>
  ({ ProductDTO }: ProductMasterFormDTO): string | undefined => {
    const { batchwise, uses } = productSetup(app);
    const hasBatches = isInBatches(ProductDTO) || uses('MaintainBatchwiseForAllProducts');
    if (!isOn(ProductDTO[field]) || hasBatches) return undefined;
    return batchwise
      ? 'Only goods in batches are asked for their date. Tick "Maintain Batch-wise", too.'
      : 'Only goods in batches are asked for their date: see "Enable Batch Wise For Selected Products" in the Product Master Setup.';
  };

export function productGroups(app: AppService, screen: Screen): RecordGroup<ProductMasterFormDTO>[] {
  const setup = productSetup(app);
  const { uses, wants } = setup;
  const common = productFields(app, screen);
  const withUnits = (field: ProductField): ProductField => ({
    ...field,
    locked: (record) => setup.fixedUnits && record.IsProductUnitExist,
  });
  const recurring = ({ ProductDTO }: ProductMasterFormDTO) => ProductDTO.ChargeType === 'Recurring';
  const dated = (name: 'HasExpiryDate' | 'HasMfgDate') =>
    flag(`ProductDTO.${name}`, { warning: whyUndated(app, name) });
  const fields: ProductField[] = [
    common.ProductName,
    common.PrintName,
    common.AliasName,
    ...when(wants('EnableProductRegionalLanguage'), {
      path: 'ProductDTO.ProductRegionalName',
      caption: 'Regional Name',
    }),
    common.ProductType,
    ...when(uses('EnableProduction'), {
      path: 'ProductDTO.ProductKind',
      editor: 'select',
      required: true,
      list: ['Finished Goods', 'Semi Finished', 'Raw Material'],
    }),
    common.GroupName,
    common.CategoryName,
    common.BrandName,
    {
      ...chosen('ProductDTO.TradingAccountID', 'TradingAccountCombo', 'AccountID', 'AccountName', 'Stock Account'),
      shown: () => screen().lists?.TradingAccountCombo?.length > 1,
    },
    common.UnitID,
    { path: 'ProductDTO.Decimals', caption: 'Decimals', editor: 'select', list: { from: 'DecimalsCombo' } },
    ...when(
      uses('GrossWeightRequired'),
      withUnits(number('ProductDTO.Unit')),
      withUnits(chosen('ProductDTO.AlternateUnitID', 'UnitNameCombo', 'ComboID', 'UnitName', 'Alternate Unit')),
    ),
    common.HSNCode,
    common.GSTClassID,
    {
      ...kept(chosen('ProductDTO.MatrixID', 'MatrixCombo', 'MatrixID', 'MatrixName', 'Matrix')),
      shown: () => screen().lists?.MatrixCombo?.length > 0,
    },
    ...when(setup.packing, namedIn('ProductDTO.Packing', 'ProductPackingCombo', 'Packing')),
    ...when(
      setup.pharmacy,
      namedIn('ProductDTO.Drug', 'ProductDrugCombo', 'Drug'),
      namedIn('ProductDTO.Mfr', 'ProductMfrCombo', 'Mfr'),
    ),
    ...when(
      uses('EnableDivisions'),
      chosen('ProductDTO.DivisionID', 'DivisionCombo', 'DivisionID', 'DivisionName', 'Division'),
    ),
    ...when(setup.batchwise, kept(flag('ProductDTO.MaintainBatchwise', 'Maintain Batch-wise'))),
    ...when(wants('EnableExpiryDate'), kept(dated('HasExpiryDate'), !setup.allInBatches)),
    ...when(wants('EnableMfgDate'), kept(dated('HasMfgDate'), !setup.allInBatches)),
    { path: 'ProductDTO.DateOfIncorporation', caption: 'Inc.Dt', editor: 'date' },
    ...when(wants('EnableShelfLife'), number('ProductDTO.ShelfLife'), number('ProductDTO.MinimumShelfLife')),
    ...when(uses('GrossWeightRequired') && wants('EnableRateOn'), flag('ProductDTO.RateOnPrimaryUnit')),
    ...when(wants('EnableNoInventoryProducts'), kept(flag('ProductDTO.NoInventory', { warning: whyStocked }))),
    flag('ProductDTO.IsFavorite', 'Add to Dashboard'),
    flag('ProductDTO.StopTransactions', 'Stop Transactions'),
    { path: 'ProductDTO.Remarks', caption: 'Remarks', editor: 'area', span: 2 },
    { path: 'ProductDTO.ChargeType', editor: 'select', list: app.ChargeTypesCombo, required: true },
    {
      path: 'ProductDTO.RecurringProductName',
      caption: 'Recurring Product',
      editor: PickBox,
      kind: 'product',
      filter: () => ({ ChargeType: 'Recurring' }),
      locked: (record) => !record.ProductDTO.ChargeType || recurring(record),
      commit: ({ ProductDTO }, product?: ProductChoice) =>
        Object.assign(ProductDTO, {
          RecurringProductID: product?.ProductID ?? 0,
          RecurringProductName: product?.ProductName ?? '',
        }),
    },
    flag('ProductDTO.DisplayInCustomerPortal'),
  ];
  return [{ columns: 5, fields }];
}

/** What a location has for itself. */
function locationFields(app: AppService, screen: Screen): ProductField[] {
  const setup = productSetup(app);
  const { gst, uses, wants } = setup;
  const { MRP, CostRate, PurchaseRate, SalesRate, GSTClassID } = productFields(app, screen);
  const { SectionCaption, SubSectionCaption } = app.PMSetup;
  return [
    ...when(setup.locations, {
      ...chosen('LocationID', 'LocationCombo', 'LocationID', 'LocationName', 'Location'),
      list: { from: 'LocationCombo', id: 'LocationID', name: 'LocationName', always: true },
      commit: OnLocationChanged,
    }),
    ...when(
      !gst,
      // Under GST, goods are taxed alike at all places.
      uses('EnableGST')
        ? { ...GSTClassID, caption: 'Tax Class', shown: () => true, list: { ...GSTClassID.list, always: true } }
        : chosen('DetailDTO.TaxClassID', 'TaxClassesCombo', 'TaxClassID', 'TaxClass', 'Tax Class'),
      namedIn('DetailDTO.CommodityCode', 'CommodityCodeCombo', 'CommodityCode'),
    ),
    MRP,
    CostRate,
    PurchaseRate,
    ...when(setup.markup, number('DetailDTO.DefaultMarkup')),
    {
      ...SalesRate,
      caption: 'Sales Rate',
      // Whoever raises a price would go on selling for the old one, and not know it.
      warning: ({ ProductDTO }) => {
        const { id, locked } = screen();
        const isOwn = id > 0 && isInBatches(ProductDTO) && setup.uses('ApplyRatesFromProductMaster');
        return isOwn && !locked
          ? 'What lies in stock keeps the rate of its batch, unless you say otherwise once this is saved.'
          : undefined;
      },
    },
    number('DetailDTO.DiscountRate', 'Discount %'),
    number('DetailDTO.SchemeRate', 'Scheme %'),
    number('DetailDTO.MaxDiscountRate', 'Max Disc%'),
    ...when(
      !wants('DisableReorderLevel'),
      ...['MinQty', 'MaxQty', 'ReOrderQty', 'ReOrderQtyLeadTime'].map((name) => number(`DetailDTO.${name}`)),
    ),
    ...when(
      wants('EnableRackShelfAndBoxDetails'),
      ...['RackNo', 'ShelfNo', 'BoxNo', 'SectionNo'].map((name) => ({ path: `DetailDTO.${name}` })),
    ),
    ...when(
      setup.warehouses,
      chosen('DetailDTO.InwardWarehouseID', 'WarehouseCombo', 'WarehouseID', 'WarehouseName', 'Inward Warehouse'),
      chosen('DetailDTO.OutwardWarehouseID', 'WarehouseCombo', 'WarehouseID', 'WarehouseName', 'Outward Warehouse'),
      number('DetailDTO.MinWarehouseQty'),
    ),
    ...when(
      wants('EnableSectionAndSubSection'),
      { ...namedIn('DetailDTO.ProductSection', 'ProductSectionCombo', 'ProductSection'), caption: SectionCaption },
      {
        ...namedIn('DetailDTO.ProductSubSection', 'ProductSubsectionCombo', 'ProductSubSection'),
        caption: SubSectionCaption,
      },
    ),
    accountField('DetailDTO.SupplierAccountID', 'DetailDTO.PreferredVendor', {
      caption: 'Vendor',
      span: 2,
      filter: () => ({ Type: 'Vendor' }),
    }),
    flag('DetailDTO.IsInactive', 'Set Product As Inactive'),
  ];
}

const pointOfSale: ProductField[] = [
  { ...number('ProductDTO.DefaultQty'), locked: () => true },
  flag('ProductDTO.FetchQty'),
  flag('ProductDTO.QtyEditable'),
  { path: 'DetailDTO.POSAlertMessage', caption: 'POS Alert Message', editor: 'area', span: 2 },
];

export function productTabs(app: AppService, screen: Screen): Tab<ProductMasterFormDTO>[] {
  const { uses } = productSetup(app);
  const tab = (title: string, used: boolean, pane: Data): Tab<ProductMasterFormDTO> => ({
    title,
    shown: () => used,
    ...pane,
  });
  return [
    tab('Rates', true, { groups: [{ columns: 6, fields: locationFields(app, screen) }] }),
    tab('POS Setup', uses('EnablePOS'), { groups: [{ columns: 6, fields: pointOfSale }] }),
    tab('Multiple Unit', uses('EnableMultipleUnit'), { table: unitTable(screen) }),
  ];
}
