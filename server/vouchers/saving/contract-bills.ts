import { voucherKinds } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { TDTO } from '../../../src/app/core/records/voucher.ts';
import { inWholeRupees } from '../../../src/app/core/whole-rupees.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { type Context, Refusal } from '../../basics/context.ts';
import { transaction } from '../../basics/database.ts';
import type { Store } from '../../basics/store.ts';
import { today } from '../../basics/time.ts';
import { number } from '../../basics/values.ts';
import { learn } from '../../masters/business/lookups.ts';
import { billOfCharge } from '../../masters/parties/contract-charges.ts';
import { askAboutEnded, captionOf } from '../../masters/parties/contracts.ts';
import { productRow } from '../form/product-rows.ts';
import { usualDays, usualTaxation } from '../form/terms.ts';
import { price } from '../prices/price-of-a-row.ts';
import { termsOf } from '../prices/price-of-all-rows.ts';
import { currencyOf, isInWholeUnits } from '../record/currency.ts';
import { usualSeries } from '../record/series.ts';
import { settingsOf } from '../record/written-with.ts';
import { write } from './save.ts';

const service = { ProductName: 'Contract Charges', GroupName: 'Services', HSNCode: '998313' };

/**
 * What is sold when a charge is billed: a service, taxed like most things that the business sells. The settings name it, so its owner
 * may call it as he likes.
 */
function serviceOf({ store }: Context): Data {
  const settings = store.get('Setting', 1)!;
  const named = store.get('Product', settings.ContractProductID);
  if (named) return named;
  const product = store.find('Product', service.ProductName) ?? newService(store);
  store.put('Setting', { ...settings, ContractProductID: product.ProductID });
  return product;
}

/** A charge costs what was agreed, whatever others get off their goods, and whatever list its customer buys by. */
const asAgreed = { SNo: 1, Qty: 1, DiscountRate: 0, SchemeRate: 0, IsRateTyped: true };

function newService(store: Store): Data {
  const classes = store.list('GSTClass');
  const { GSTClassID } = classes.find((entry) => entry.IsDefault) ?? classes[0];
  const unit = store.find('UnitName', 'PCS') ?? store.list('UnitName')[0];
  learn(store, { HSNCode: service.HSNCode, ProductGroup: service.GroupName });
  return store.put('Product', {
    ...service,
    PrintName: service.ProductName,
    ProductType: 'GENERAL',
    NoInventory: true,
    UnitID: unit.ComboID,
    UnitName: unit.ComboName,
    Unit: 1,
    GSTClassID,
  });
}

/**
 * What the owner should know before his first charge is billed: nobody but him can tell which code his service has. Empty once he has
 * sold it.
 */
export function aboutFirstBill(context: Context): string {
  const { ProductID, ProductName, HSNCode } = serviceOf(context);
  const sold = context.database.prepare('SELECT 1 FROM items WHERE ProductID = ? LIMIT 1').get(number(ProductID));
  if (sold) return '';
  const code = HSNCode ? `with the HSN code ${HSNCode}` : 'without an HSN code';
  return `Charges are billed as the product "${ProductName}", ${code}. If your service has another one, change it under Products first.`;
}

/**
 * Makes the proforma or the invoice for a charge. Its amount includes the tax, if the customer pays any, whether the rates of the bill do
 * or not: parts that are added to it cost what they cost everywhere. Answers the voucher's id.
 */
export function billCharge(context: Context, chargeID: unknown, name: 'Proforma' | 'Sale'): number {
  const { store, database } = context;
  return transaction(database, () => {
    const charge = store.get('ContractRecurrence', chargeID);
    const contract = store.get('Contract', charge?.ContractID);
    if (!charge || !contract) throw new Refusal('This charge does not exist any more.');
    const { DocNo } = billOfCharge(context, charge);
    if (DocNo) throw new Refusal(`This charge is billed already with ${DocNo}.`);
    const due = roundTo(number(charge.AmountDue), 2);
    if (!(due > 0)) throw new Refusal('Enter the amount due first: there is nothing to bill.');
    askAboutEnded(context, contract);

    const { AccountID, SalesPersonUserID = 0 } = contract;
    const { ProductID, ProductName, PrintName } = serviceOf(context);
    const VT = usualSeries(context, voucherKinds[name]);
    const begun = { VT, TDTO: { VouDate: today() }, AMDto: { AccountID } };
    const BMDDTO = { Taxation: usualTaxation(context, begun), DueDays: usualDays(context, begun) };
    const state = { ...begun, BMDDTO };
    const prices = termsOf(context, state);
    const sold: Data = { ...productRow(context, state, ProductID), ...asAgreed, Rate: due };
    if (!prices.inclusive) sold.Rate = price(sold, { ...prices, inclusive: true }).TaxableAmount;
    const text = charge.Remarks || PrintName || ProductName;
    const row: Data = { ...sold, ...price(sold, prices), ProductName: text, PrintName: text };
    const isWhole = isInWholeUnits(voucherKinds[name], settingsOf(context, state), currencyOf(store));
    const Amount = isWhole ? inWholeRupees([row])[0].NetAmount! : due;
    const VVDTO = { ...state, BMDTO: { BillType: 'CREDIT', Round: roundTo(Amount - row.NetAmount, 2) } };
    const header: TDTO = {
      AccountID,
      Amount,
      SalesPersonUserID,
      CurrencyID: 1,
      ForexRate: 1,
      Remarks: captionOf(store, contract),
    };
    const VouID = write(context, name, today(), header, { VVDTO, BDList: [row] });
    store.put('ContractRecurrence', { ...charge, VouID });
    return VouID;
  });
}
