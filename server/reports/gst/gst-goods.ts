import { gramsOf } from '../../../src/app/core/constants/weights.ts';
import { hsnCodeOf } from '../../../src/app/core/gst-number.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import type { Store } from '../../basics/store.ts';
import { number } from '../../basics/values.ts';
import { piecesOf, taxableValue, taxOf } from '../../vouchers/record/sums-of-rows.ts';
import { among, eachWhere } from '../shared/clauses.ts';
import type { Request } from '../shared/request.ts';
import { type GstLine, isZeroRated, signOf } from './gst-lines.ts';

/** The codes by which returns know units. */
const units = new Set(
  `BAG BAL BDL BKL BOU BOX BTL BUN CAN CBM CCM CMS CTN DOZ DRM GGK GMS GRS GYD KGS KLR KME LTR MLT MTR MTS NOS OTH PAC PCS
  PRS QTL ROL SET SQF SQM SQY TBS TGM THD TON TUB UGS UNT YDS`.split(/\s+/),
);

const weights: Record<number, string> = { 1: 'GMS', 1000: 'KGS' };

/** The code of a unit: its alias or its name, if that is one, or the weight that its name says; "OTH" for others. */
function unitCode(store: Store, id: unknown): string {
  const { AliasName, ComboName } = store.get('UnitName', id) ?? {};
  const known = [AliasName, ComboName].map((name) => String(name ?? '').toUpperCase()).find((name) => units.has(name));
  return known ?? weights[gramsOf(ComboName)] ?? 'OTH';
}

/** Whether a code stands for a service, which has no quantity. */
const isService = (HSNCode: unknown): boolean => String(HSNCode ?? '').startsWith('99');

/** Goods under one code, counted in their product's first unit, at one rate; returns count against them. */
export interface CodedGoods extends Data {
  HSNCode: string;
  UnitName: string;
  GSTRate: number;
  Qty: number;
  registered: boolean;
  /** Consumers have bought some of them at a rate of 0. */
  isNilForConsumers?: boolean;
}

/** By this somebody asks for the vouchers behind a row of the list of codes: one code can stand there at several rates. */
export const nameOfCode = ({ HSNCode, UnitName, GSTRate }: Data): string => `${HSNCode} ${UnitName} ${GSTRate}%`;

const nothing = { Qty: 0, TaxableAmount: 0, IGST: 0, CGST: 0, SGST: 0, Cess: 0 };

/** What was sold and came back in the same period is no entry. */
const isLeft = (goods: CodedGoods): boolean => Object.keys(nothing).some((field) => goods[field]);

/** The goods behind some lines, added up by code, unit and rate, and by whatever else is to stay apart. */
export const goodsOf = (request: Request, lines: readonly GstLine[], apart: Apart = () => ''): CodedGoods[] =>
  addedUp(request, lines, apart).filter(isLeft);

/**
 * The goods of registered buyers, and those of all others. The portal refuses a list without entries where all has come back that such
 * buyers had bought, and the one of registered buyers also where consumers alone bought, and some of it at a rate of 0. There a row with
 * zeros names the goods.
 */
export function goodsByBuyers(request: Request, lines: readonly GstLine[]): CodedGoods[][] {
  const goods = addedUp(request, lines, (_, registered) => registered);
  return [true, false].map((registered) => {
    const own = goods.filter((one) => one.registered === registered);
    const left = own.filter(isLeft);
    if (left.length) return left;
    const named = own[0] ?? (registered && goods.find(({ isNilForConsumers }) => isNilForConsumers));
    return named ? [{ ...named, ...nothing }] : [];
  });
}

/** Tells of a row, and of whether a registered buyer bought it, what keeps it from others with its code, unit and rate. */
type Apart = (row: Data, registered: boolean) => unknown;

function addedUp(request: Request, lines: readonly GstLine[], apart: Apart): CodedGoods[] {
  const { store } = request.context;
  // Of a voucher in several lines the last one has its highest rate. Goods that count for another state say so themselves.
  const vouchers = new Map(
    lines.toSorted((one, other) => other.isOfOtherState - one.isOfOtherState).map((line) => [line.VouID, line]),
  );
  const products = new Map(store.list('Product').map((product) => [product.ProductID, product]));
  const codes = new Map<unknown, string>();
  const goods = new Map<string, CodedGoods>();
  const items = eachWhere(request.context, ['SELECT VouID, data FROM items'], [among('VouID', vouchers.keys())]);
  for (const { VouID, data } of items) {
    const row = JSON.parse(data);
    const voucher = vouchers.get(VouID)!;
    const product = products.get(row.ProductID) ?? {};
    if (!codes.has(product.UnitID)) codes.set(product.UnitID, unitCode(store, product.UnitID));
    const HSNCode = hsnCodeOf(row, product);
    const UnitName = isService(HSNCode) ? 'NA' : codes.get(product.UnitID)!;
    // Without a rate in any line, nothing was charged on any goods.
    const GSTRate = isZeroRated(voucher) && !voucher.GSTRate ? 0 : number(row.GSTRate);
    const kind = row.SoldKind ?? voucher.PartyKind;
    const registered = kind !== 'Unregistered' && kind !== 'Overseas';
    const key = [HSNCode, UnitName, GSTRate, apart(row, registered)].join();
    let own = goods.get(key);
    if (!own) {
      own = { HSNCode, UnitName, GSTRate, registered, Description: product.ProductName ?? '', Qty: 0 };
      goods.set(key, own);
    }
    if (kind === 'Unregistered' && !GSTRate) own.isNilForConsumers = true;
    // What comes back at the counter stands below zero in its row already.
    const sign = voucher.isBackHere ? 1 : signOf(voucher);
    const count = (field: string, value: unknown) =>
      (own[field] = roundTo(number(own[field]) + number(value) * sign, field === 'Qty' ? 4 : 2));
    if (!isService(HSNCode)) count('Qty', piecesOf(row));
    count('TaxableAmount', taxableValue(row));
    count('IGST', row.IGSTAmount);
    count('CGST', row.Tax1Amount);
    count('SGST', row.Tax2Amount);
    count('Cess', row.Tax3Amount);
    // Rows of journals have no amount of their own beside their tax.
    count('NetAmount', taxableValue(row) + taxOf(row));
  }
  return [...goods.values()].sort(
    (one, other) => one.HSNCode.localeCompare(other.HSNCode) || one.GSTRate - other.GSTRate,
  );
}
