/*
 * What shows the columns, fields and commands of a voucher. Each is a field of `VVDTO`. Screens read no other flag than
 * these, and whoever adds one is told by the compiler who has to answer it.
 */

/** The server answers these three from the type and the party of the voucher, and from the settings. */
export type ColumnFlag =
  | 'ProductCodeVisible'
  | 'SalesPersonVisible'
  | 'BatchNameVisible'
  | 'QtyVisible'
  | 'FreeVisible'
  | 'WarehouseVisible'
  | 'UnitIDVisible'
  | 'UnitVisible'
  | 'GrossWeightVisible'
  | 'RateVisible'
  | 'BasicAmountVisible'
  | 'DiscountAmountVisible'
  | 'DiscountPerQtyVisible'
  | 'SchemeRateVisible'
  | 'SchemeAmountVisible'
  | 'ExpAmountVisible'
  | 'TaxRateVisible'
  | 'AdditionalTaxRateVisible'
  | 'SurchargeRateVisible'
  | 'Tax1RateVisible'
  | 'Tax1AmountVisible'
  | 'Tax2RateVisible'
  | 'Tax2AmountVisible'
  | 'Tax3RateVisible'
  | 'Tax3AmountVisible'
  | 'IGSTRateVisible'
  | 'IGSTAmountVisible'
  | 'CostRateVisible'
  | 'MarkUpAndSalesRateVisible'
  | 'MRPVisible'
  | 'HSNCodeVisible';

export type FieldFlag =
  | 'LblBillTypeVisible'
  | 'TabAccountInfoVisible'
  | 'CmbTaxCodeVisible'
  | 'CmbTaxationVisible'
  | 'LblFromWarehouseVisible'
  | 'LblToWarehouseVisible'
  | 'LblAdvanceVisible'
  | 'LblCashDiscountVisible'
  | 'LblSpecialDiscountVisible'
  | 'LblTotalDiscountVisible'
  | 'LblTaxableAmountVisible'
  | 'LblTotalTaxVisible'
  | 'LblTotalValueVisible'
  | 'LblRoundOffVisible'
  | 'LblForexTotalVisible'
  | 'LblTypeVisible'
  | 'LayoutRateVisible';

export type CommandFlag =
  | 'CmdSaveVisible'
  | 'CmdNewVisible'
  | 'CmdEditVisible'
  | 'CmdCancelEditVisible'
  | 'CmdPrintVisible'
  | 'CmdDeleteVisible'
  | 'CmdCancelVisible'
  | 'CmdMakeInvoiceVisible'
  | 'CmdPrintBarcodeVisible'
  | 'CmdPreviousVisible'
  | 'CmdNextVisible';

/** The screen works these out itself, mostly from the lists that it has to choose from. */
type ScreenFlag =
  | 'DiscountRateVisible'
  | 'LblVouDateVisible'
  | 'LblLocationCompanyVisible'
  | 'LblBranchNameVisible'
  | 'LblLocationWarehouseVisible'
  | 'LblSalespersonVisible'
  | 'LblSalespersonSideVisible'
  | 'LblBtnPaymentModeVisible'
  | 'CurrencyVisible';

/** Columns for texts of the business's own are there once they have a name. */
export type ShownFlag = ColumnFlag | FieldFlag | CommandFlag | ScreenFlag | `Custom${number}Visible`;
