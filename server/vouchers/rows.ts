import type { Data } from '../../src/app/kit/data.ts';
import { type Context, Refusal } from '../context.ts';
import { productsAt } from '../masters/products.ts';
import { dateOf } from './state.ts';
import { kindOfVoucher } from './types.ts';

/** What a product brings into a row of this voucher, with the rate at which it is bought or sold there. */
export function productRow(context: Context, state: Data, productID: unknown): Data {
  const master = context.store.get('Product', productID);
  if (!master) throw new Refusal('This product does not exist.');
  const product = productsAt(context, dateOf(state))(master);
  const { ProductID, ProductName, AliasName, UnitID, Unit = 1, HSNCode, GSTRate, CostRate, SalesRate, MRP } = product;
  const { Behaviour, VoucherType = '' } = state['VT'] ?? {};
  const inward = Behaviour === -1 && !String(VoucherType).startsWith('Sale');
  return {
    ...{ ProductID, ProductName, ProductCode: AliasName, UnitID, Unit, HSNCode, GSTRate, CostRate, SalesRate, MRP },
    ...{ DiscountRate: 0, SchemeRate: 0, Rate: inward ? product['PurchaseRate'] : SalesRate },
    ...popupsOf(product, VoucherType),
  };
}

/** What asks for a dialog before the row is complete. */
export function popupsOf(product: Data, voucherType: string): Data {
  const { internal, stock } = kindOfVoucher(voucherType);
  const batches = !internal && !!stock && tracked.includes(product['ProductType']);
  return {
    EnableBatchPopup: batches,
    EnableWarehousePopup: !batches && !internal && !!stock && !!product['EnableWarehousePopup'],
  };
}

/** Product types whose goods are known by their batches. */
const tracked = ['MANUAL TRACKING', 'AUTO TRACKING (SET)', 'AUTO TRACKING (UNIQUE)', 'IMEI TRACKING', 'CONSIGNMENT'];
