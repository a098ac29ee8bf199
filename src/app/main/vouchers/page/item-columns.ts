import { isReturn, voucherKinds } from '../../../core/constants/voucher-kinds.ts';
import type { ShownFlag } from '../../../core/records/voucher-flags.ts';
import type { VoucherState } from '../../../core/records/voucher-state.ts';
import type { BDDTO, ItemField } from '../../../core/records/voucher.ts';
import { RoundValue, ZeroIfNull } from '../../../core/session/values.ts';
import { takesMinus } from '../../../core/voucher-rules.ts';
import { placesOf } from '../../../core/money-text.ts';
import { isOn } from '../../../kit/data.ts';
import type { Column, ColumnKind } from '../../../kit/grid/column.ts';
import { bookAnew, booksHour } from '../engine/booking.ts';
import { isDivided } from '../engine/splits.ts';
import { quantityMoved } from '../engine/taken.ts';
import type { VoucherFormEngine } from '../engine/voucher-form-engine.ts';
import { changeCode, chooseProduct } from './choose-product.ts';
import { deleteColumn } from './delete-column.ts';
import { currencyOf } from './in-currency.ts';

/** A column of the item rows. What a plain one needs fits into a few words. */
type ItemColumn = ItemColumnParts &
  // Unless it is given, the flag is the field + "Visible"; "" shows a column always.
  ({ field: Flagged; flag?: ShownFlag | '' } | { field: ItemField; flag: ShownFlag | '' });
type Flagged = ItemField &
  (ShownFlag extends infer Flag ? (Flag extends `${infer Field}Visible` ? Field : never) : never);

interface ItemColumnParts {
  caption?: string | ((form: VoucherFormEngine) => string | undefined);
  kind?: ColumnKind;
  width?: number;
  grows?: boolean;
  /** Stays at the left while the others scroll. */
  pinned?: 'left';
  /** Comes with the first row that has a value, so that all others stay in sight on usual screens. */
  waits?: true;
  /** Shows the column without its flag. */
  also?: (form: VoucherFormEngine) => boolean;
  /** Account holders see no prices, discounts and taxes. */
  staffOnly?: boolean;
  /** Typed into while the voucher can be saved; the server then calculates from the column `Col` + field on. */
  typed?: boolean | ((form: VoucherFormEngine, row: BDDTO) => boolean);
  sum?: Column['sum'];
  /** What the cell holds, where that is not its field alone. */
  value?: (row: BDDTO, form: VoucherFormEngine) => unknown;
  /** What else a typed value changes in its row. */
  rule?: (row: BDDTO, form: VoucherFormEngine) => void;
}

/** Whether a row names somebody else than the head of the voucher does, or somebody is to come for it. */
const nameSellers = ({ BDList, VVDTO: { TDTO } }: VoucherFormEngine): boolean =>
  BDList.some(
    ({ DeliveryDateTime, SalesPersonUserID: id }) => DeliveryDateTime || (id && id !== TDTO.SalesPersonUserID),
  );

/** Whether a row takes back what a bill had sold. */
const isTakenBack = ({ IsReturn, RefBillingID }: BDDTO): boolean => isOn(IsReturn) && ZeroIfNull(RefBillingID) > 0;

const orders = ['Sale Order', 'Purchase Order'];

/** On inward vouchers a new rate or discount lets the server derive the cost rate again. */
function resetCost(row: BDDTO, { behaviour, VVDTO }: VoucherFormEngine): void {
  if (behaviour === -1 && !isOn(VVDTO.VSets?.KeepRatesConstant)) row.CostRate = 0;
}

const money = { kind: 'amount', staffOnly: true } as const;
const calculated = { ...money, typed: true, rule: resetCost } as const;
/** Free pieces and minus lines make goods cheaper, as another rate does. What suppliers give away is theirs. */
export const mayGiveAway = ({ app, kind }: VoucherFormEngine): boolean =>
  kind.trade !== 'sells' || isReturn(kind) || app.mayChangeRates();
/** Suppliers say what they charge, so whoever enters their bills types it. */
const mayTypeRate = ({ app, kind }: VoucherFormEngine): boolean => kind.trade !== 'sells' || app.mayChangeRates();
const tax = (n: 1 | 2 | 3): ItemColumn[] => [
  { field: `Tax${n}Rate`, caption: (form) => `${form[`Tax${n}Caption`]}%`, ...money, width: 52 },
  { field: `Tax${n}Amount`, caption: (form) => `${form[`Tax${n}Caption`]} Amount`, ...money, width: 92, sum: true },
];

/** Says how goods come back, where somebody types them as a quantity below zero. */
function minusProblem({ kind, VVDTO, device }: VoucherFormEngine, row: BDDTO, value: number): string | undefined {
  if (!(value < 0) || takesMinus({ kind, settings: VVDTO.VSets }, row)) return undefined;
  if (isOn(VVDTO.LblTypeVisible) && !device.isPhone()) return 'Choose the type "RETURN" for goods that come back.';
  const back = Object.values(voucherKinds).find((other) => isReturn(other) && other.takesFrom?.includes(kind.type));
  return back ? `Goods come back by a "${back.series}".` : 'Qty cannot be negative.';
}

const columns: readonly ItemColumn[] = [
  { field: 'SNo', caption: 'SNo', flag: '', width: 36, pinned: 'left', kind: 'number', sum: 'count' },
  { field: 'ProductCode', width: 86, pinned: 'left', typed: (form, row) => !form.rows.isEmpty(row) },
  { field: 'ProductName', flag: '', width: 200, grows: true, pinned: 'left' },
  {
    field: 'SalesPersonUserID',
    caption: 'Sales Person',
    flag: 'SalesPersonVisible',
    also: nameSellers,
    // Where a row names nobody, it counts for whoever stands above. What comes back is of whoever sold it, or of nobody.
    value: (row, { rows, VVDTO }) =>
      row.SalesPersonUserID || (rows.isEmpty(row) || isTakenBack(row) ? 0 : VVDTO.TDTO.SalesPersonUserID),
    // Somebody else may not be free at that time.
    typed: (_, row) => !isTakenBack(row) && !booksHour(row),
  },
  { field: 'DeliveryDateTime', caption: 'Booked For', flag: '', kind: 'due', width: 126, waits: true },
  ...Array.from({ length: 10 }, (_, n): ItemColumn => ({
    field: `Custom${n + 1}`,
    caption: (form) => form.CustomTexts[n],
    width: 100,
    typed: true,
  })),
  { field: 'BatchName', caption: 'Batch No', width: 120, staffOnly: true, waits: true },
  {
    field: 'Qty',
    kind: 'quantity',
    width: 58,
    typed: true,
    sum: true,
    rule: (row, { VoucherType, VVDTO }) => {
      if (orders.includes(VoucherType) || isOn(VVDTO.ApprovedQtyVisible)) row.ApprovedQty = row.Qty;
    },
  },
  {
    field: 'Free',
    kind: 'quantity',
    width: 58,
    staffOnly: true,
    typed: mayGiveAway,
    // What came free with an order is seen, also where this series has no free pieces.
    also: ({ BDList }) => BDList.some(({ Free }) => ZeroIfNull(Free) !== 0),
  },
  { field: 'UnitID', caption: 'Unit/per', width: 60, staffOnly: true, typed: (form) => form.UnitIDEditable },
  {
    field: 'Unit',
    caption: (form) => form.company.UnitCaption,
    kind: 'quantity',
    typed: true,
    rule: (row) => {
      row.Unit ||= 1;
      row.GrossWeight = quantityMoved(row) * row.Unit;
    },
  },
  {
    field: 'GrossWeight',
    caption: (form) => form.company.GrossWeightCaption,
    kind: 'quantity',
    // At jewellers a row weighs as much as its pieces do.
    typed: ({ company }, row) => !(isOn(company.IsJewel) && isOn(row.EnableBatchPopup)),
    rule: (row, { VVDTO }) => {
      // Without a quantity there is nothing to derive the unit from.
      const quantity = quantityMoved(row);
      if (isOn(VVDTO.UnitVisible) && quantity) row.Unit = RoundValue(ZeroIfNull(row.GrossWeight) / quantity, 2);
    },
  },
  { field: 'Rate', caption: 'Rate/Unit', width: 72, ...calculated, typed: mayTypeRate },
  { field: 'Amount', flag: 'BasicAmountVisible', width: 78, ...money, sum: true },
  { field: 'DiscountRate', caption: 'Disc %', width: 54, ...calculated },
  { field: 'DiscountAmount', caption: 'Disc.Amt', width: 66, ...calculated },
  { field: 'DiscountPerQty', caption: 'Disc/Qty', width: 68, ...calculated },
  { field: 'SchemeRate', caption: 'Scheme %', width: 68, ...calculated },
  { field: 'SchemeAmount', caption: 'SchemeAmt', width: 78, ...calculated, staffOnly: false },
  {
    field: 'ExpenseAmount',
    caption: 'Expenses',
    flag: 'ExpAmountVisible',
    ...money,
    waits: true,
  },
  { field: 'TaxRate', caption: 'Tax %', kind: 'amount' },
  { field: 'AdditionalTaxRate', caption: 'A-Tax%', kind: 'amount', typed: true },
  { field: 'SurchargeRate', caption: 'S.C%', kind: 'amount', typed: true },
  ...tax(1),
  ...tax(2),
  ...tax(3),
  { field: 'IGSTRate', caption: 'IGST%', width: 56, ...money },
  { field: 'IGSTAmount', caption: 'IGST Amount', width: 92, ...money, sum: true },
  { field: 'CostRate', kind: 'amount', staffOnly: true, typed: true },
  { field: 'MarkUp', flag: 'MarkUpAndSalesRateVisible', kind: 'amount', staffOnly: true, typed: true },
  {
    field: 'SalesRate',
    caption: 'SalesRate',
    flag: 'MarkUpAndSalesRateVisible',
    kind: 'amount',
    staffOnly: true,
    typed: true,
  },
  { field: 'MRP', ...money, typed: true },
  { field: 'HSNCode', caption: 'HSNCode', width: 72, staffOnly: true },
];

/** Columns whose change the server has to know about, with the field in which it has told their code. */
const codes: Partial<Record<ItemField, keyof VoucherState & `Col${string}`>> = {
  Unit: 'ColUnit',
  UnitID: 'ColUnitID',
  GrossWeight: 'ColGrossWeight',
  Rate: 'ColRate',
  DiscountRate: 'ColDiscountRate',
  DiscountPerQty: 'ColDiscountPerQty',
  DiscountAmount: 'ColDiscountAmount',
  SchemeRate: 'ColSchemeRate',
  SchemeAmount: 'ColSchemeAmount',
  CostRate: 'ColCostRate',
  MarkUp: 'ColMarkup',
  SalesRate: 'ColSalesRate',
  MRP: 'ColMRP',
};

/**
 * Shows a column as soon as one of the rows has a value there. On a phone, a new row is open before it stands among the others.
 */
export const waiting = (
  form: VoucherFormEngine,
  field: ItemField,
  isOffered = () => true,
): Pick<Column<BDDTO>, 'shown' | 'own'> => ({
  shown: () => isOffered() && form.BDList.some((row) => row[field]),
  own: (row) => (row[field] ? { shown: isOffered } : {}),
});

/** What phones show of an item: also who comes when, and which size or ring it is, where there are such. */
export const itemsInBrief = [
  ...['ProductName', 'Qty', 'ProductCode', 'Amount'],
  ...['SalesPersonUserID', 'DeliveryDateTime', 'BatchName'],
];

/** The columns of the items, for one voucher screen. */
export function itemColumns(form: VoucherFormEngine): Column<BDDTO>[] {
  const lookups: Record<string, Column['lookup']> = {
    UnitID: () => ({ rows: form.UnitList, id: 'ComboID', name: 'ComboName', always: true }),
    SalesPersonUserID: () => ({ rows: form.SalesPersonList, id: 'UserID', name: 'UserName' }),
  };
  const column = ({
    field,
    caption,
    kind,
    width,
    grows,
    pinned,
    flag = `${field}Visible` as ShownFlag,
    sum,
    ...item
  }: ItemColumn): Column<BDDTO> => {
    const typed = (row: BDDTO) =>
      (typeof item.typed === 'function' ? item.typed(form, row) : !!item.typed) &&
      !(field === 'Free' && isDivided(row));
    const isOffered = () =>
      (!flag || isOn(form.VVDTO[flag]) || !!item.also?.(form)) && !(item.staffOnly && form.app.IsAccountLogin);
    return {
      field,
      kind,
      width,
      grows,
      pinned,
      sum,
      lookup: lookups[field],
      ...(item.value && { value: (row: BDDTO) => item.value!(row, form) }),
      // A row offers the units of its product.
      ...(field === 'UnitID' && {
        own: ({ Units }: BDDTO) =>
          Units ? { lookup: { rows: Units, id: 'ComboID', name: 'ComboName', always: true } } : {},
      }),
      // Some captions come with the voucher's settings, after the columns were made.
      get caption() {
        return typeof caption === 'function' ? caption(form) : caption;
      },
      // Amounts are written as their currency is: a yen has no cents.
      get decimals() {
        return field.endsWith('Amount') ? placesOf(currencyOf(form)) : undefined;
      },
      shown: isOffered,
      ...(item.waits && waiting(form, field, isOffered)),
      editable: item.typed ? typed : undefined,
      put: (row, value) =>
        field === 'ProductCode' ? changeCode(form, row, value) : change(form, field, item.rule, row, value),
      ...(field === 'ProductName' && {
        begins: true,
        run: (row: BDDTO, typed?: string) => chooseProduct(form, row, typed),
      }),
      ...(field === 'DeliveryDateTime' && {
        run: (row: BDDTO) => bookAnew(form, row),
        runs: (row: BDDTO) => !!row.DeliveryDateTime && !form.isOnlyShown(),
      }),
      // The quantities of a split row are set in its dialog.
      ...(field === 'Qty' && {
        problem: (row: BDDTO, value: number) => minusProblem(form, row, value),
        run: (row: BDDTO, typed?: string) => form.stock.OpenPopup(row, typed),
        runs: isDivided,
        beside: (row: BDDTO) => form.stock.openPlaces(row),
      }),
    };
  };
  return [
    // A mouse needs less, and all columns of an invoice fit on a usual screen.
    { ...deleteColumn(form, form.device.isDesktop() ? 32 : 40), pinned: 'left' },
    ...columns.flatMap((item) => (item.field === 'Qty' ? [stock(form), column(item), places(form)] : column(item))),
  ];
}

/** On a phone nobody sees the search any more that told how much there is. */
const stock = (form: VoucherFormEngine): Column<BDDTO> => ({
  field: 'Stock',
  kind: 'quantity',
  shown: () => form.device.isPhone() && isOn(form.company.ShowStockBalanceInProductSearchList),
});

/** Opens the warehouses of a row: a small button beside its quantity, or on phones a box that names them. */
export const places = (form: VoucherFormEngine): Column<BDDTO> => ({
  field: 'Warehouse',
  get kind() {
    return form.device.isPhone() ? undefined : 'button';
  },
  icon: 'arrow_drop_down',
  width: 18,
  text: (row) => form.stock.placesOf(row),
  shown: () => isOn(form.VVDTO.WarehouseVisible),
  run: (row) => form.stock.openPlaces(row),
  runs: (row) => !form.rows.isEmpty(row) && !isOn(row.EnableBatchPopup),
});

function change(form: VoucherFormEngine, field: ItemField, rule: ItemColumn['rule'], row: BDDTO, value: unknown): void {
  // The server is told which row is meant; here a cell always belongs to the row in which it stands.
  form.VVDTO.CurrentIndex = form.BDList.indexOf(row);
  // People count what comes back to the counter without a sign. Typing it makes no sale of it.
  const comesBack = field === 'Qty' && isOn(form.VVDTO.IsPOSMode) && (isOn(row.IsReturn) || ZeroIfNull(row.Qty) < 0);
  const taken = comesBack ? -Math.abs(ZeroIfNull(value)) || 0 : value;
  const typed = (target: BDDTO) => {
    Object.assign(target, { [field]: taken });
    rule?.(target, form);
  };
  const code = codes[field];
  if (field === 'Qty' || field === 'Free') {
    form.rows.ColQtyChanged(row, typed);
    form.stock.askSource(row);
  } else form.rows.CalculateAllValues(row, typed, code && form.VVDTO[code]);
}
