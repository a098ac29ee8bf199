import { isHsnCode } from '../../core/gst-number.ts';
import type { AppService } from '../../core/session/app-service.ts';
import type { Field } from '../../kit/form/field.ts';
import { nameFields } from '../record-screen/fields.ts';
import type { RecordField } from '../record-screen/record-kind.ts';
import type { RecordScreen } from '../record-screen/record-screen.ts';
import { LoadFirstUnit, type ProductMasterFormDTO, proposeDecimals } from './product-record.ts';
import { productSetup } from './product-setup.ts';
import { proposeTaxes } from './taxes.ts';

type ProductField = RecordField<ProductMasterFormDTO>;

/** A name out of a list; where the company allows it, a new one too. */
export const namedIn = (path: string, list: string, name: string, typed = true): Field => ({
  path,
  editor: typed ? 'suggest' : 'select',
  list: { from: list, id: name, name },
});

const number = (path: string, shown: boolean): ProductField => ({ path, editor: 'number', shown: () => shown });

/** The fields without which no product can be sold. */
export function productFields(app: AppService, screen: () => RecordScreen<ProductMasterFormDTO>) {
  const { gst, mrp, wants, typedNames, unitCaption } = productSetup(app);
  const names = nameFields('ProductDTO.ProductName', 'ProductDTO.PrintName');
  const [ProductName, PrintName] = names.map((field) => ({ ...field, span: 2, required: true }));
  return {
    ProductName,
    PrintName,
    AliasName: { path: 'ProductDTO.AliasName', caption: 'Product Code', span: 2 },
    ProductType: {
      path: 'ProductDTO.ProductType',
      editor: 'select',
      required: true,
      list: { from: 'ProductTypesCombo' },
      shown: () => screen().lists?.ProductTypesCombo?.length !== 1,
      locked: (record) => record.IsProductUsedInVouchers,
    },
    GroupName: {
      ...namedIn('ProductDTO.GroupName', 'ProductGroupCombo', 'ProductGroup', typedNames),
      required: true,
      commit: (record, _, { lists }, GroupName) => proposeTaxes(record, lists, { GroupName }),
    },
    CategoryName: namedIn('ProductDTO.CategoryName', 'ProductCategoryCombo', 'ProductCategory', typedNames),
    BrandName: namedIn('ProductDTO.BrandName', 'ProductBrandCombo', 'ProductBrand', typedNames),
    UnitID: {
      path: 'ProductDTO.UnitID',
      caption: unitCaption,
      editor: 'select',
      list: { from: 'UnitNameCombo', id: 'ComboID', name: 'UnitName' },
      required: true,
      locked: (record) => record.IsProductUsedInVouchers,
      commit: (record, _, { lists }, before) => {
        LoadFirstUnit(record);
        proposeDecimals(record, app, lists, before);
      },
    },
    HSNCode: {
      ...namedIn('ProductDTO.HSNCode', 'HSNCodeCombo', 'HSNCode'),
      caption: 'HSN Code',
      shown: () => gst,
      required: true,
      // Else the first return tells it, when a month of invoices bears the code.
      warning: ({ ProductDTO: { HSNCode } }) =>
        HSNCode && !isHsnCode(HSNCode) ? 'GST returns take codes of 4 to 8 digits.' : undefined,
      commit: (record, _, { lists }, HSNCode) => proposeTaxes(record, lists, { HSNCode }),
    },
    GSTClassID: {
      path: 'ProductDTO.GSTClassID',
      caption: 'GST Class',
      editor: 'select',
      shown: () => gst,
      list: { from: 'GSTClassesCombo', id: 'GSTClassID', name: 'GSTClass' },
      required: true,
    },
    MRP: number('PULDTO.MRP', mrp),
    CostRate: number('PULDTO.CostRate', !wants('HideCostRate')),
    PurchaseRate: number('PULDTO.PurchaseRate', !wants('HidePurchaseRate')),
    SalesRate: number('PULDTO.SalesRate', true),
  } satisfies Record<string, ProductField>;
}
