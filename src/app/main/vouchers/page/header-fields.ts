import { figuresIn } from '../../../core/money-text.ts';
import { whenChequesHold } from '../../../core/this-day.ts';
import { BillTypes } from '../../../core/constants/vocabulary.ts';
import { isReturn } from '../../../core/constants/voucher-kinds.ts';
import type { ShownFlag } from '../../../core/records/voucher-flags.ts';
import { type Data, isOn } from '../../../kit/data.ts';
import type { Choices } from '../../../kit/form/field.ts';
import { PickBox } from '../../../shared/pick-box.ts';
import { aboveHighestPrice } from '../engine/highest-price.ts';
import type { VoucherFormEngine } from '../engine/voucher-form-engine.ts';
import { currencyOf, inCurrency, isForeign } from './in-currency.ts';
import { mayGiveAway } from './item-columns.ts';
import type { Fields, Table, VoucherField } from './layout.ts';

const from = (list: keyof VoucherFormEngine, id: string, name: string): Choices => ({ from: list, id, name });
/** Goods always lie in one of them: nobody can mean all, or none. */
const warehouses: Choices = { ...from('WarehouseList', 'WarehouseID', 'WarehouseName'), always: true };
const viewing = (form: VoucherFormEngine) => form.isOnlyShown();
/** Customers see no amounts. */
const staff = (form: VoucherFormEngine) => !form.app.IsAccountLogin;
/** Some series, such as those for delivery notes, are written without amounts. */
const priced = ({ VVDTO }: VoucherFormEngine) => !isOn(VVDTO.VSets?.HideRateAndAmountOptions);
const shows =
  (...flags: ShownFlag[]) =>
  ({ VVDTO }: VoucherFormEngine) =>
    flags.every((flag) => isOn(VVDTO[flag]));

/**
 * Roles say how many days back vouchers with goods may be dated, and one that says nothing means today. Free are administrators,
 * customers, goods with which the books begin, and vouchers about money.
 */
const dateLocked = (form: VoucherFormEngine) => {
  const { kind, app } = form;
  const isFree = kind.rows !== 'items' || kind.opening || app.isAdmin() || app.IsAccountLogin;
  return viewing(form) || (!isFree && !app.User.TradingVoucherEditingDays);
};

/** Whether what is bought costs all that is paid: a business that is not under GST claims nothing of it back. */
export const paysAllTax = ({ kind, company }: VoucherFormEngine): boolean =>
  kind.trade === 'buys' && !isOn(company.EnableGST);

/**
 * Every field of a voucher's header, by name; the screens choose from it. Flags without an owner are the server's. The
 * records are read through the engine, because replies replace them.
 */
export const headerFields = {
  company: {
    path: 'VVDTO.TDTO.LocationCompanyID',
    caption: 'Company',
    editor: 'select',
    list: from('LocationCompanyList', 'LocationCompanyID', 'CompanyName'),
    shown: shows('LblLocationCompanyVisible'),
    locked: (form) => viewing(form) || Number(form.VVDTO.TDTO.VouID) > 0,
    commit: (form) => form.header.OnLocationCompanyChanged(),
  },
  series: {
    path: 'VVDTO.TDTO.VoucherTypeID',
    caption: 'Voucher',
    editor: 'select',
    list: from('VoucherTypeList', 'VoucherTypeID', 'VoucherName'),
    shown: (form) => form.ShowVoucherType,
    locked: viewing,
    commit: (form) => form.header.OnVoucherTypeChanged(),
  },
  number: {
    path: 'VVDTO.TDTO.VouNo',
    caption: (form) => form.VVDTO.LblVouNo || 'Vou.No',
    editor: 'number',
    locked: (form) => form.DisableVouNo,
    commit: (form) => form.loading.TxtVouNo_leave(),
  },
  invoiceNo: {
    path: 'VVDTO.TDTO.DocNo',
    caption: 'Invoice No',
    shown: (form) => form.ShowInvoiceNo,
    locked: viewing,
  },
  date: {
    path: 'VVDTO.TDTO.VouDate',
    caption: 'Date',
    editor: 'date',
    since: ({ PDCMode }) => PDCMode && whenChequesHold(),
    shown: shows('LblVouDateVisible'),
    locked: dateLocked,
    commit: (form, _day, before) => form.header.VouDateChanged(before),
  },
  invoiceDate: {
    path: 'VVDTO.BMDTO.InvoiceDate',
    caption: 'Invoice Date',
    editor: 'date',
    shown: (form) => form.ShowInvoiceDate,
    locked: viewing,
  },
  billType: {
    path: 'VVDTO.BMDTO.BillType',
    caption: 'Bill Type',
    editor: 'select',
    list: (form) => form.BillTypeList,
    shown: shows('LblBillTypeVisible'),
    locked: (form) => viewing(form) || isOn(form.VVDTO.VTLoc?.FixedBillType),
    commit: (form) => form.header.BillTypeChanged(),
  },
  invoiceAmount: {
    path: 'InvoiceAmount',
    caption: 'Invoice Amt',
    editor: 'amount',
    shown: (form) => form.ShowInvoiceAmount,
    locked: viewing,
    commit: (form) => form.header.InvoiceAmountChanged(),
  },

  party: {
    path: 'VVDTO.AMDto.AccountName',
    caption: 'Account Name',
    editor: PickBox,
    kind: 'account',
    filter: ({ VoucherType, VVDTO }): Data => ({ ...VVDTO.AMDto, VoucherType }),
    shown: shows('TabAccountInfoVisible'),
    locked: (form) => viewing(form) || !isOn(form.VVDTO.TxtAccountNameEnabled),
    commit: (form, choice?: Data) => form.loading.chooseParty(choice),
  },
  balance: {
    path: 'VVDTO.TxtAccountBalanceText',
    caption: 'A/c Balance',
    editor: 'shown',
    shown: shows('TabAccountInfoVisible'),
  },
  accountDetails: {
    path: 'VVDTO.AccountDetails',
    editor: 'shown',
    span: 2,
    shown: shows('TabAccountInfoVisible'),
  },
  billingAddress: {
    path: 'VVDTO.BMDTO.BillingAddressID',
    caption: 'Billing Address',
    editor: 'select',
    list: from('BillingAddressList', 'AccountAddressID', 'LocationName'),
    shown: (form) => form.ShowBillingAddress,
    locked: viewing,
  },
  shippingAddress: {
    path: 'VVDTO.BMDTO.ShippingAddressID',
    caption: 'Shipping Address',
    editor: 'select',
    list: from('ShippingAddressList', 'AccountAddressID', 'LocationName'),
    shown: (form) => form.ShowShippingAddress,
    locked: viewing,
    commit: (form) => form.header.ShippingAddressChanged(),
  },
  location: {
    path: 'VVDTO.BMDTO.LocationTransferID',
    caption: 'Location',
    editor: 'select',
    list: from('LocationTransferCombo', 'LocationCompanyID', 'LocationName'),
    shown: shows('LblBranchNameVisible'),
    locked: viewing,
    commit: (form) => form.header.OnLocationTransferComboChanged(),
  },
  locationWarehouse: {
    path: 'VVDTO.BMDDTO.ToWarehouseID',
    // Who reads "Warehouse" alone means his own.
    caption: 'To Warehouse',
    editor: 'select',
    list: from('LocationWarehouseCombo', 'WarehouseID', 'WarehouseName'),
    shown: shows('LblLocationWarehouseVisible'),
    locked: viewing,
  },
  taxCode: {
    path: 'VVDTO.BMDTO.TaxCodeID',
    caption: 'Tax Code',
    editor: 'select',
    list: from('TaxCodeList', 'AccountID', 'TaxAccount'),
    shown: shows('CmbTaxCodeVisible', 'TabAccountInfoVisible'),
    locked: viewing,
    commit: (form) => form.header.OnTaxCodeChanged(),
  },
  currency: {
    path: 'VVDTO.TDTO.CurrencyID',
    caption: 'Currency',
    editor: 'select',
    list: {
      // A voucher from before a currency was given up keeps it.
      from: ({ CurrencyList, VVDTO }: VoucherFormEngine) =>
        CurrencyList.filter((entry) => !isOn(entry.IsInactive) || entry.CurrencyID === VVDTO.TDTO.CurrencyID),
      id: 'CurrencyID',
      name: 'CurrencySymbol',
    },
    shown: shows('CurrencyVisible'),
    locked: viewing,
    commit: (form) => form.header.OnCurrencyChanged(),
  },
  forexRate: {
    path: 'VVDTO.TDTO.ForexRate',
    caption: 'Forex Rate',
    editor: 'number',
    shown: shows('CurrencyVisible'),
    // The company's own money is worth itself. Whoever types a rate beside it means another currency.
    locked: (form) => viewing(form) || !isForeign(form),
    commit: (form) => form.header.ForexRateChanged(),
  },
  salesPerson: {
    path: 'VVDTO.TDTO.SalesPersonUserID',
    caption: 'Sales Person',
    editor: 'select',
    list: from('SalesPersonList', 'UserID', 'UserName'),
    shown: shows('LblSalespersonVisible', 'TabAccountInfoVisible'),
    locked: viewing,
  },
  priceList: {
    path: 'VVDTO.BMDDTO.PricelistID',
    caption: 'Price List',
    editor: 'select',
    list: {
      // Some are for one customer alone.
      from: ({ PricelistDetails, VVDTO }: VoucherFormEngine) =>
        PricelistDetails.filter(({ AccountID }) => !AccountID || AccountID === VVDTO.AMDto.AccountID),
      id: 'PricelistID',
      name: 'PriceListName',
    },
    passed: true,
    shown: (form) => form.ShowPricelist,
    locked: (form) => viewing(form) || !form.app.mayChangeRates(),
    commit: (form) => form.rows.RecalculateAllDetails(),
  },
  taxation: {
    path: 'VVDTO.BMDDTO.Taxation',
    caption: 'Taxation',
    editor: 'select',
    list: {
      // Only what goes abroad or to an SEZ can leave without tax.
      from: ({ TaxationList, VVDTO }: VoucherFormEngine) =>
        TaxationList.filter(({ IsUntaxed }) => !IsUntaxed || isOn(VVDTO.MayGoUntaxed)),
      id: 'ComboID',
      name: 'ComboName',
    },
    shown: shows('CmbTaxationVisible'),
    locked: viewing,
    commit: (form) => form.header.TaxationChanged(),
  },
  fromWarehouse: {
    path: 'VVDTO.BMDDTO.FromWarehouseID',
    caption: ({ kind }) => (kind.behaviour === 1 ? 'From Warehouse' : 'Warehouse'),
    editor: 'select',
    list: warehouses,
    shown: shows('LblFromWarehouseVisible'),
    locked: viewing,
    commit: (form) => form.stock.countAnew(),
  },
  toWarehouse: {
    path: 'VVDTO.BMDDTO.ToWarehouseID',
    caption: 'To Warehouse',
    editor: 'select',
    list: warehouses,
    shown: shows('LblToWarehouseVisible'),
    locked: viewing,
  },
  brand: {
    path: 'VVDTO.TDTO.ProductBrandID',
    caption: 'Brand',
    editor: 'select',
    list: from('BrandList', 'ComboID', 'ProductBrand'),
    shown: (form) => form.ShowBrand,
    locked: viewing,
  },
  remarks: {
    path: 'VVDTO.TDTO.Remarks',
    caption: 'Remarks',
    editor: 'suggest',
    list: ({ RemarkList }) => RemarkList,
    locked: viewing,
  },
  printCount: {
    path: 'VVDTO.TxtPrintCountText',
    caption: 'Print Count',
    editor: 'number',
    shown: staff,
    locked: () => true,
  },
  /** What the voucher is worth: its rows say it. Only receipts and payments have it typed. */
  amount: {
    path: 'VVDTO.TDTO.Amount',
    caption: 'Voucher Amount',
    editor: 'final',
    // People type over it there, so it holds figures alone.
    text: (form, amount) => figuresIn(currencyOf(form), amount),
    shown: (form) => staff(form) && priced(form),
    locked: () => true,
  },
  advance: {
    path: 'VVDTO.BMDDTO.Advance',
    caption: 'Advance',
    editor: 'amount',
    shown: shows('LblAdvanceVisible'),
    locked: viewing,
  },
} satisfies Record<string, VoucherField>;

const total = <Path extends string>(path: Path, caption: string, shown?: VoucherField['shown']) => ({
  path,
  caption,
  shown,
  editor: 'total' as const,
  text: inCurrency,
});

const discount = (kind: 'CD' | 'SPD', what: string, flag: ShownFlag): VoucherField<'items'>[] => [
  {
    path: `VVDTO.BMDTO.${kind}Rate`,
    caption: `${what} %`,
    editor: 'amount',
    shown: shows(flag),
    locked: viewing,
    commit: (form) => form.discounts.rateChanged(kind),
  },
  {
    path: `VVDTO.Txt${kind}Amount`,
    caption: `${what} Amt`,
    editor: 'amount',
    shown: shows(flag),
    locked: (form) => viewing(form) || !isOn(form.VVDTO[`Txt${kind}AmountEnabled`]),
    commit: (form) => form.discounts.amountChanged(kind),
  },
];

/** The figures beside the rows, above the expenses. */
export const totals: Fields<'items'> = {
  columns: 1,
  fields: [
    total('SubTotal', 'Sub Total', priced),
    total(
      'DiscountAmount',
      'Disc. Amount',
      ({ VVDTO: { VSets } }) => isOn(VSets?.ApplyProductWiseDiscount) || isOn(VSets?.ShowProductWiseDiscountAmount),
    ),
    total('SchemeAmount', 'Sch. Disc', ({ VVDTO }) => isOn(VVDTO.SchemeRateVisible) || isOn(VVDTO.SchemeAmountVisible)),
    ...discount('CD', 'Cash Disc', 'LblCashDiscountVisible'),
    ...discount('SPD', 'Special Disc', 'LblSpecialDiscountVisible'),
    total('TotalDiscount', 'Total Disc', shows('LblTotalDiscountVisible')),
    total('TaxableAmount', 'Taxable Amt', shows('LblTaxableAmountVisible')),
    total('TotalTax', 'Total Taxes', shows('LblTotalTaxVisible')),
  ],
};

/** What is added to the rows or taken off, such as freight. */
export const expenses: Table = {
  label: 'Expenses',
  shown: (form) => form.ShowExpenseList,
  rows: (form) => form.VVDTO.ExpensesCombo,
  columns: (form) => [
    { field: 'AddLess', caption: '+/-', width: 35, align: 'center' },
    { field: 'OtherCharges', caption: 'Expenses', width: 60, grows: true },
    {
      field: 'Amount',
      kind: 'amount',
      width: 74,
      editable: ({ AddLess }) => AddLess !== '-' || mayGiveAway(form),
      problem: ({ OtherCharges }, value) => (value < 0 ? `"${OtherCharges}" cannot be below zero.` : undefined),
      changed: () => form.rows.changed(),
    },
  ],
};

/** What to call the rest of a bill of which not all has to be paid now, or given back; nothing where it is paid whole. */
export function wordForLeft(form: VoucherFormEngine): 'To Pay' | 'Money Back' | '' {
  if (form.PaidAlready <= 0 || viewing(form)) return '';
  if (!isReturn(form.kind)) return 'To Pay';
  return form.VVDTO.BMDTO.BillType === BillTypes.CREDIT ? '' : 'Money Back';
}
const toPay = (form: VoucherFormEngine) => wordForLeft(form) === 'To Pay';
const givesBack = (form: VoucherFormEngine) => wordForLeft(form) === 'Money Back';

/** What the voucher comes to, below the expenses. */
export const finalTotals: Fields<'items'> = {
  columns: 1,
  fields: [
    { ...total('TotalValue', 'Total Value', shows('LblTotalValueVisible')), bold: true, warning: aboveHighestPrice },
    {
      path: 'VVDTO.BMDTO.Round',
      caption: 'Round Off',
      editor: 'amount',
      shown: shows('LblRoundOffVisible'),
      locked: viewing,
      commit: (form) => form.totals.roundOffTyped(),
    },
    headerFields.advance,
    total('PaidAlready', 'Paid Already', (form) => form.PaidAlready > 0 && !isReturn(form.kind)),
    // A saved bill may be paid since.
    { ...total('LeftToPay', 'Left To Pay', toPay), bold: true },
    // Nobody gets money for goods that he has not paid.
    total('PaidAlready', 'Never Paid', givesBack),
    { ...total('LeftToPay', 'Money Back', givesBack), bold: true },
    // The books count in the company's currency.
    { ...total('VVDTO.ForexTotal', 'Forex Total', shows('LblForexTotalVisible')), text: undefined },
  ],
};

/** Fields by name, in their order. */
export const pick = <Name extends keyof typeof headerFields>(...names: Name[]): (typeof headerFields)[Name][] =>
  names.map((name) => headerFields[name]);
