import { ZeroIfNull } from '../../../core/session/values.ts';
import { discountForAll } from '../../../core/voucher-rules.ts';
import { dayOfWork } from '../../../core/this-day.ts';
import { isOffered, isOn } from '../../../kit/data.ts';
import { toDate } from '../../../kit/dates.ts';
import type { VoucherFormEngine } from './voucher-form-engine.ts';

/** The date of a new voucher. Opening documents are there from the first day of the year. */
export function newDate({ company, kind }: VoucherFormEngine): Date {
  return (kind.opening && toDate(company.YearFrom)) || dayOfWork(company);
}

const isOneOf = (text: string, ...others: string[]) => others.includes(text);

/**
 * What a voucher screen shows and presets, settled each time the server has sent a new state. Each rule sets what its
 * name says; they run in this order.
 */
const rules: Record<string, (form: VoucherFormEngine) => void> = {
  expenses(form) {
    form.ShowExpenseList = !form.IsTouchPOS && !!form.VVDTO.ExpensesCombo?.length;
    if (form.app.IsAccountLogin) form.VVDTO.LblBtnPaymentModeVisible = false;
  },

  customCaptions({ VVDTO: { VSets }, CustomTexts }) {
    for (let n = 1; n <= 10; n++) if (VSets?.[`DetailCustom${n}`]) CustomTexts[n - 1] = VSets[`DetailCustom${n}`];
  },

  /** A shop may grant everybody the same cash discount. Bills begin with it, and have what was agreed from then on, also if that is none. */
  fixedCashDiscount({ VVDTO, company, VoucherType, IsClearingVoucher }) {
    const rate = discountForAll(VoucherType, isOn(VVDTO.DCMode), company);
    if (IsClearingVoucher && isOn(VVDTO.CDApplicable) && rate) VVDTO.BMDTO.CDRate ||= rate;
  },

  salesPerson(form) {
    const { VVDTO, company, SalesPersonList, app } = form;
    const beside = isOn(VVDTO.IsBranchInOutVoucher);
    VVDTO.LblSalespersonSideVisible = false;
    const sellers = SalesPersonList.filter(isOffered).length;
    if (!sellers || (beside && isOn(VVDTO.IsPOSMode))) VVDTO.LblSalespersonVisible = false;
    if (sellers <= 1 || form.ScreenTitle === 'Appointment') return;
    if (isOn(company.FixSalesPersonInSaleAsPerMasters) && isOn(app.User.IsSalesPerson)) {
      VVDTO.TDTO.SalesPersonUserID = app.User.UserID;
      VVDTO.LblSalespersonVisible = false;
    } else {
      VVDTO[beside ? 'LblSalespersonSideVisible' : 'LblSalespersonVisible'] = true;
    }
  },

  company({ VVDTO, VoucherType, LocationCompanyList }) {
    const trades = ['Sale', 'Sale Return', 'Proforma', 'Sale Challan'];
    const types = [...trades, 'Receipt', 'Payment', 'Journal', 'Debit Note', 'Credit Note'];
    if (LocationCompanyList.length > 1 && types.includes(VoucherType)) VVDTO.LblLocationCompanyVisible = true;
  },

  party({ VVDTO, VoucherType, company }) {
    if (isOn(VVDTO.IsBranchInOutVoucher) || VoucherType === 'Stock Transfer') VVDTO.TabAccountInfoVisible = false;
    if (isOn(VVDTO.IsBranchInOutVoucher) || (VoucherType === 'Purchase Order' && ZeroIfNull(company.LocationCount) > 1))
      VVDTO.LblBranchNameVisible = true;
  },

  warehouses(form) {
    const { VVDTO, company, kind, WarehouseList } = form;
    if (form.app.IsAccountLogin) return;
    const chosenOnce = isOn(VVDTO.VSets?.EnableVoucherWiseWarehouseSelection);
    const isChoice = WarehouseList.filter(isOffered).length > 1;
    VVDTO.LocationHasMultipleWarehouse = isChoice;
    VVDTO.LblFromWarehouseVisible ||= chosenOnce;
    if (kind.name === 'Stock Transfer') return;
    if (isOn(VVDTO.LblFromWarehouseVisible) && isChoice && ZeroIfNull(company.DefaultWarehouseID) > 0)
      VVDTO.BMDDTO.FromWarehouseID ||= company.DefaultWarehouseID;
    if (chosenOnce) VVDTO.IsFixedWarehouseMode = true;
    else if (kind.stock && !kind.internal) {
      const comes = kind.trade === 'buys' && kind.behaviour === -1;
      const goes = kind.trade === 'sells' && kind.behaviour === 1;
      if (
        (comes && isOn(company.FixInwardWarehouseAsPerProductMaster)) ||
        (goes && isOn(company.FixOutwardWarehouseAsPerProductMaster))
      )
        VVDTO.IsFixedWarehouseMode = true;
    }
  },

  supplierInvoice(form) {
    const { company, VoucherType } = form;
    if (form.app.IsAccountLogin) return;
    const shown = !isOn(company.HideInvoiceNoAndDateInPurchase);
    form.ShowInvoiceAmount = VoucherType === 'Purchase' && !isOn(company.DisableSupplierBillAmountCheck);
    form.ShowInvoiceDate = VoucherType === 'Purchase' && shown;
    form.ShowInvoiceNo =
      shown &&
      (isOneOf(VoucherType, 'Purchase', 'Sale Challan Return', 'Purchase Challan Return') ||
        (VoucherType === 'Stock Inward' && !isOn(company.LinkStockInwardWithPurchase)));
  },

  columns(form) {
    const { VVDTO, company } = form;
    if (form.app.IsAccountLogin) return;
    VVDTO.DiscountRateVisible = isOn(VVDTO.VSets?.ApplyProductWiseDiscount);
    VVDTO.LblBtnPaymentModeVisible = isOn(VVDTO.VT?.AffectLedger) && isOn(VVDTO.IsPOSMode);
    VVDTO.CmbTaxationVisible ||= isOn(VVDTO.VSets?.ShowTaxInclusiveOption);
    const singleUnits =
      !isOn(company.EnableMultipleUnit) && isOn(company.EnableGeneralInventory) && !isOn(company.DisableInventory);
    if (!isOn(VVDTO.CustomerProductCodeVisible) && !singleUnits) form.UnitIDEditable = true;
  },

  currency({ VVDTO, VoucherType, CurrencyList, app }) {
    if (app.IsAccountLogin) return;
    const shown =
      isOn(VVDTO.VSets?.EnableMultipleCurrency) &&
      (CurrencyList.filter((entry) => !isOn(entry.IsInactive)).length > 1 || isOn(VVDTO.LblForexTotalVisible)) &&
      !isOn(VVDTO.IsBranchInOutVoucher) &&
      !isOneOf(VoucherType, 'Stock Transfer', 'Stock Inward', 'Stock Outward');
    Object.assign(VVDTO, { ForexRateVisible: shown, CurrencyVisible: shown });
  },

  optionsMenu(form) {
    const { VVDTO, company, VoucherType } = form;
    const items = !form.IsAccountingVoucher();
    const journal = VoucherType === 'Stock Journal';
    const priced = items && !isOn(VVDTO.VSets?.HideRateAndAmountOptions);
    const batches = isOn(company.HavingBatchProducts) && isOn(VVDTO.VT?.AffectStock) && form.behaviour === -1;
    const entries: [string, unknown][] = [
      ['User Action Log', true],
      ['Copy Voucher', true],
      ['Voucher Status', isOn(VVDTO.VT?.AffectLedger)],
      ['Ledger Entries', isOn(VVDTO.VT?.AffectLedger)],
      ['Tax Summary', priced],
      ['References', items],
      ['Pending Bills', items && !journal],
      ['Batch Movement', items && batches],
      ['Batch List Report', items && batches],
      ['Batch Used Report', items && batches],
      ['Product Summary', priced],
      ['Group Summary', priced],
      // Goods that leave need their way bill, whatever the screen hides.
      ['e-Way Summary', (priced || (items && form.behaviour === 1)) && !journal && isOn(company.EnableGST)],
      ['Configuration', form.app.isAdmin()],
    ];
    form.OptionsMenuList = entries.filter(([, shown]) => shown).map(([entry]) => entry);
  },
};

export function shownByRules(form: VoucherFormEngine): void {
  for (const rule of Object.values(rules)) rule(form);
}
