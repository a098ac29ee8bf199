import { mayGoUntaxed } from '../../../src/app/core/gst-taxes.ts';
import { isOn } from '../../../src/app/kit/data.ts';
import type { Context } from '../../basics/context.ts';
import { number } from '../../basics/values.ts';
import { seriesAt } from '../../masters/business/settings.ts';
import { locationCompanyOf } from '../../masters/parties/company.ts';
import { taxesIn } from '../prices/tax-of-a-voucher.ts';
import { chargesIn } from '../record/charges.ts';
import { withSameWorth } from '../record/currency.ts';
import type { StoredType } from '../record/requests.ts';
import { holdsTax, kindOfSeries } from '../record/series.ts';
import type { ScreenState, Sides } from '../record/voucher.ts';
import { settingsOf, sidesOf } from '../record/written-with.ts';
import { columnCodes, columnsShown, customColumns, fieldsShown, hasSpecialDiscount } from './columns-and-fields.ts';

const sidesTold = ({ PartyKind, StateCode, HomeState }: Sides) => ({ PartyKind, StateCode, HomeState });

/** What a voucher screen shows, by the voucher's type and party. Everything else in the state stays as it came. */
export function configured(context: Context, asked: ScreenState, type: StoredType): ScreenState {
  const state = withSameWorth(context, { ...asked, VT: type });
  const kind = kindOfSeries(context.store, type.VoucherTypeID);
  const sides = sidesOf(context, state);
  const { interstate } = taxesIn(context, kind, sides, state);
  const { series: settings } = settingsOf(context, state);
  const isPriced = !isOn(settings.HideRateAndAmountOptions);
  const trades = isPriced && !kind.internal;
  const sells = trades && kind.trade === 'sells';
  const MayGoUntaxed = sells && mayGoUntaxed(sides);
  const layout = { kind, series: type.VoucherTypeID, settings, trades, interstate, mayGoUntaxed: MayGoUntaxed };
  return {
    ...state,
    ...columnCodes,
    ...customColumns(settings),
    ...columnsShown(context, state, layout),
    ...fieldsShown(context, state, layout),
    TxtAccountNameEnabled: true,
    TxtCDAmountEnabled: trades,
    TxtSPDAmountEnabled: trades && hasSpecialDiscount(state),
    // Journals of GST work out their taxes on the screen. Others who ask read here which tax a row bears.
    Sides: sidesTold(sides),
    IsIGSTApplicable: interstate,
    // Bills that are saved keep the discount that they had.
    CDApplicable: trades && !number(state.TDTO?.VouID),
    MayGoUntaxed,
    IsExport: sells && sides.PartyKind === 'Overseas',
    IsBranchInOutVoucher: kind.name === 'Location Outward' || kind.name === 'Location Inward',
    AffectLedger: !!kind.ledger,
    DCMode: kind.name === 'Sale Challan' && isOn(state.IsPOSMode),
    LblVouNo: type.VoucherType === 'Sale' ? 'Invoice No' : 'Vou.No',
    ExpensesCombo: chargesIn(context, state),
    VT: type,
    VTLoc: seriesAt(context.store, type.VoucherTypeID, locationCompanyOf(context.store, context.place)),
    VSets: {
      ...settings,
      TaxIncludedInProductRates: holdsTax(context, state),
      ApplyProductWiseDiscount: isPriced && isOn(settings.ApplyProductWiseDiscount),
    },
  };
}
