import { changeUnit, renameUnit, withoutUnit } from '../../../core/conversions.ts';
import { PUDTO } from '../../../core/records/masters.ts';
import type { Data } from '../../../kit/data.ts';
import type { Column } from '../../../kit/grid/column.ts';
import type { ProductMasterFormDTO } from '../../../shared/products/product-record.ts';
import type { Table } from '../../../shared/record-screen/record-kind.ts';
import type { RecordScreen } from '../../../shared/record-screen/record-screen.ts';

/**
 * One more unit, unless there is an empty one below the product's own. How many pieces it holds follows from its parent,
 * unless somebody types that.
 */
function addUnit({ PUCombo, ProductDTO }: ProductMasterFormDTO): void {
  const own = { SNo: PUCombo.length + 1, ParentUnitID: ProductDTO.UnitID ?? 0, Conversion: '', Unit: 1 };
  if (PUCombo.length < 2 || PUCombo.at(-1)!.UnitID) PUCombo.push({ ...PUDTO(), ...own });
}

/** The units of a product. The first is the product's own: the form sets it, so it is neither edited nor removed here. */
export function unitTable(screen: () => RecordScreen<ProductMasterFormDTO>): Table<ProductMasterFormDTO> {
  const units = (): Data[] => screen().lists?.UnitNameCombo ?? [];
  const isFurther = (row: PUDTO) => row.SNo !== 1;
  const lookup = (rows: () => Data[]) => () => ({ rows: rows(), id: 'ComboID', name: 'UnitName' });
  const parents = () => {
    const { PUCombo, ProductDTO } = screen().DTO;
    const offered = PUCombo.filter((row) => row.ParentUnitID || row.UnitID === ProductDTO.UnitID);
    return units().filter((unit) => offered.some((row) => row.UnitID === unit.ComboID));
  };
  const column = (field: string, caption?: string, more: Partial<Column> = {}): Column => ({
    field,
    caption,
    kind: 'number',
    width: 90,
    editable: isFurther,
    ...more,
  });
  const made = (field: string): Partial<Column> => ({
    put: (row, value) => changeUnit(screen().DTO.PUCombo, () => (row[field] = value)),
  });
  return {
    label: 'Units',
    rows: ({ PUCombo }) => PUCombo,
    columns: [
      {
        field: 'Delete',
        caption: 'Delete Row',
        kind: 'button',
        icon: 'remove',
        width: 50,
        runs: (row) => isFurther(row) && !screen().locked,
        run: (row) => {
          const { DTO } = screen();
          DTO.PUCombo = withoutUnit(DTO.PUCombo, row);
          DTO.PUCombo.forEach((other, index) => (other.SNo = index + 1));
        },
      },
      { field: 'SNo', caption: 'SNo', kind: 'number', width: 40 },
      column('ParentUnitID', 'Parent Unit', { kind: 'text', lookup: lookup(parents), ...made('ParentUnitID') }),
      column('Unit', 'Unit', made('Unit')),
      column('UnitID', 'UOM', {
        kind: 'text',
        lookup: lookup(units),
        put: (row, value) => renameUnit(screen().DTO.PUCombo, row, value),
      }),
      column('Conversion'),
      column('PurchaseRate', 'Purchase Rate', { kind: 'amount' }),
      column('CostRate', 'Cost Rate', { kind: 'amount' }),
      column('SalesRate', 'Sales Rate', { kind: 'amount' }),
      column('MRP', 'MRP', { kind: 'amount' }),
    ],
    more: addUnit,
    add: 'Add Unit',
  };
}
