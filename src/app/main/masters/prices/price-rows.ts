import type { Call } from '../../../core/calls/call.ts';
import { type PLDetailsDTO, PLDetailsDTO as newDetail, type PLMasterDTO } from '../../../core/records/masters.ts';
import { TDTO } from '../../../core/records/voucher.ts';
import { ZeroIfNull } from '../../../core/session/values.ts';
import { thisDay } from '../../../core/this-day.ts';
import { type Data, isOn } from '../../../kit/data.ts';
import { type Column, texts, unspaced } from '../../../kit/grid/column.ts';
import { bare } from '../../../kit/live.ts';
import { roundTo } from '../../../kit/numbers.ts';
import { productSearch } from '../../../shared/dialogs/searches.ts';
import type { Table } from '../../../shared/record-screen/record-kind.ts';
import type { RecordScreen } from '../../../shared/record-screen/record-screen.ts';

/** A price list: its head, and a row for each product or for all goods of a group, category and brand. */
export interface PriceList extends Data {
  PListTable: PLMasterDTO;
  PLDetailsCombo: PLDetailsDTO[];
}

type Screen = RecordScreen<PriceList>;
type GetProduct = (ProductID: number, header: TDTO) => Call;

const goods = ['ProductID', 'GroupID', 'CategoryID', 'BrandID'];
const isBlank = (row: PLDetailsDTO): boolean => !goods.some((field) => ZeroIfNull(row[field]));

/** What percentages are usually of: what is paid for goods, or what they are sold for. */
const usualBase = ({ PricelistVoucherType }: PLMasterDTO): string =>
  PricelistVoucherType === 'Purchase' ? 'PURCHASE RATE' : 'SALES RATE';

/** What goods cost without the list, in its currency; 0 where nobody knows what that is worth. */
export function usualRate({ PurchaseRate, SalesRate }: Data, { DTO: { PListTable }, lists, app }: Screen): number {
  const { CurrencyID } = PListTable;
  const rate = ZeroIfNull(usualBase(PListTable) === 'PURCHASE RATE' ? PurchaseRate : SalesRate);
  if (!ZeroIfNull(CurrencyID) || CurrencyID === app.Company.CurrencyID) return rate;
  const worth = ZeroIfNull(lists?.CurrencyCombo.find((one: Data) => one.CurrencyID === CurrencyID)?.DefaultRate);
  return worth && roundTo(rate / worth, 2);
}

const termsOf = ({ ApplicableOn, Method, Rate }: PLMasterDTO) => ({ ApplicableOn, Method, Rate1: ZeroIfNull(Rate) });

/** Rows that are for no goods yet have the terms of the list. What was typed into the others stays. */
export function followTerms({ PListTable, PLDetailsCombo }: PriceList): void {
  for (const row of PLDetailsCombo.filter(isBlank)) Object.assign(row, termsOf(PListTable));
}

/** The terms of a list that is for goods sold or bought now. */
export function followType(list: PriceList): void {
  list.PListTable.ApplicableOn = usualBase(list.PListTable);
  followTerms(list);
}

/** A row to type into, on the terms of the list. */
function addRow({ PListTable, PLDetailsCombo: rows }: PriceList): void {
  const last = bare(rows).reduce((most, row) => Math.max(most, ZeroIfNull(bare(row).SNo)), 0);
  rows.push({ ...newDetail(), SNo: last + 1, ...termsOf(PListTable) });
}

/** Puts a product into an empty row. */
async function choose(row: PLDetailsDTO, typed: string | undefined, screen: Screen, get: GetProduct): Promise<void> {
  const choice = await screen.dialogs.open(productSearch, { ProductName: row.ProductName ?? '' }, typed);
  if (choice?.ProductID) await fill(row, choice.ProductID, screen, get);
}

/** Goes to the price of a product that was scanned, which gets a row if it has none. */
export async function toPriceOf(ProductID: number, screen: Screen, get: GetProduct): Promise<void> {
  const { DTO, cursor } = screen;
  const rows = DTO.PLDetailsCombo;
  const listed = rows.find((row) => row.ProductID === ProductID);
  if (listed) return cursor.goToCell(listed, 'Rate1');
  if (!isOn(DTO.PListTable.IsProductwise)) return;
  if (!rows.some(isBlank)) addRow(DTO);
  await fill(rows.find(isBlank)!, ProductID, screen, get);
}

async function fill(row: PLDetailsDTO, id: number, screen: Screen, get: GetProduct): Promise<void> {
  const product = await screen.ask(get(id, { ...TDTO(), VouDate: thisDay() }));
  if (!ZeroIfNull(product?.ProductID)) return;
  const { ProductID, ProductName, UnitID, CostRate, PurchaseRate, SalesRate, MRP, HSNCode } = product;
  Object.assign(row, { ProductID, ProductName, UnitID, CostRate, PurchaseRate, SalesRate, MRP, HSNCode, IsTemp: true });
  row.ProductCode = product.AliasName;
  row.GroupID = product.ProductGroupID;
  row.CategoryID = product.ProductCategoryID;
  row.BrandID = product.ProductBrandID;
  row.TaxRate = isOn(screen.app.Company.EnableGST) ? product.IGSTRate : product.TaxRate;
  if (row.Method === 'RATE') row.Rate1 = usualRate(product, screen);
  screen.cursor.goToCell(row, 'Rate1');
}

/** The rows of a price list. `get` asks the server for a product. */
export const priceTable = (get: GetProduct): Table<PriceList, PLDetailsDTO> => ({
  label: 'Prices',
  rows: 'PLDetailsCombo',
  remove: 'PricelistDetailID',
  more: addRow,
  blank: isBlank,
  enter: 'down',
  grows: true,
  filtered: true,
  completes: true,
  columns: (screen) => {
    const list = () => screen.DTO.PListTable;
    const byProduct = () => isOn(list().IsProductwise);
    /** Terms that differ from those of the list stand out. */
    const weight = (row: PLDetailsDTO) => (row.Method === list().Method || isBlank(row) ? undefined : 'bold');
    const changed = (row: PLDetailsDTO) => (row.IsTemp = true);
    const grouping = (field: string, kind: string, width: number): Column => ({
      field: `${field}ID`,
      caption: `${field} Name`,
      lookup: () => ({ rows: screen.lists?.[`${kind}Combo`] ?? [], id: 'ComboID', name: kind }),
      editable: (row) => !byProduct() && !row.ProductID,
      changed,
      width,
    });
    const shown = (field: string, caption?: string, width = 84): Column => ({
      field,
      caption,
      ...unspaced,
      shown: byProduct,
      width,
    });
    const names = (field: string, from: string, caption: string): Column => ({
      field,
      caption,
      lookup: () => texts(screen.lists?.[from] ?? []),
      editable: true,
      changed,
      weight,
      width: 104,
    });
    return [
      { field: 'ProductCode', shown: byProduct, width: 96 },
      {
        field: 'ProductName',
        shown: byProduct,
        grows: true,
        width: 230,
        runs: (row) => !screen.locked && isBlank(row),
        run: (row, typed) => choose(row, typed, screen, get),
      },
      grouping('Group', 'ProductGroup', 94),
      grouping('Category', 'ProductCategory', 108),
      grouping('Brand', 'ProductBrand', 90),
      {
        field: 'UnitID',
        caption: 'Unit',
        shown: byProduct,
        lookup: () => ({ rows: screen.lists?.UnitNameCombo ?? [], id: 'ComboID', name: 'UnitName' }),
        width: 54,
      },
      { ...names('ApplicableOn', 'PriceListApplyOnList', 'Apply On'), weight: undefined },
      names('Method', 'PriceListMethodsList', 'Method'),
      { field: 'Rate1', caption: 'Rate', ...unspaced, editable: true, changed, weight, width: 84 },
      shown('TaxRate', 'Tax %', 56),
      shown('SalesRate'),
      shown('MRP'),
      { field: 'HSNCode', caption: 'HSN Code', shown: byProduct, width: 82 },
    ];
  },
});
