import { placesOf } from '../../../src/app/core/money-text.ts';
import type { VoucherKind } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { BDDTO } from '../../../src/app/core/records/voucher.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { type Context, Refusal } from '../../basics/context.ts';
import type { Store } from '../../basics/store.ts';
import { number } from '../../basics/values.ts';
import { setup } from '../../masters/business/settings.ts';
import { kindIn } from './series.ts';
import type { ScreenState, Settings, Voucher } from './voucher.ts';
import { settingsOf } from './written-with.ts';

/*
 * A voucher can be written in another currency than the company's. People type and read it in that one; ledgers, bills,
 * stock, returns and reports count in the company's. So a voucher is stored in the company's currency, and each of its
 * records keeps the amounts that were typed under `Typed`. Costs, sales rates and MRP of goods, and the bills that a voucher
 * settles, are in the company's currency everywhere.
 */

/** The fields of rows, headers, charges and payments that hold money of the voucher. */
const amounts =
  `Rate MetalRate Amount BasicAmount DiscountAmount DiscountPerQty SchemeAmount CDAmount SPDAmount TaxableAmount
  TaxAmount Tax1Amount Tax2Amount Tax3Amount IGSTAmount ExpenseAmount TaxedBeside NetAmount Round Expenses Advance SCAmount
  AmountReceived AmountRefund`.split(/\s+/);

/** The currency of a header, and what one of it is worth in that of the company. */
export interface Currency {
  CurrencyID: number;
  ForexRate: number;
}

export const ownCurrency = (store: Store): number => number(setup(store).Company.CurrencyID);

/** The currency of a header or row. Those that name none are in the company's. */
export function currencyOf(store: Store, { CurrencyID, ForexRate }: Data = {}): Currency {
  const own = ownCurrency(store);
  const isForeign = number(CurrencyID) && number(CurrencyID) !== own;
  return isForeign
    ? { CurrencyID: number(CurrencyID), ForexRate: number(ForexRate) }
    : { CurrencyID: own, ForexRate: 1 };
}

/** To how many places amounts in the currency of a header count. The books know two, whatever is shown of them. */
export function placesIn(store: Store, header?: Data): number {
  const { CurrencyID } = currencyOf(store, header);
  return CurrencyID === ownCurrency(store) ? 2 : Math.min(2, placesOf(store.get('Currency', CurrencyID)));
}

/** The currency that the header of a voucher names, where this can be written in others than the company's. */
export function currencyIn(context: Context, state: ScreenState): Currency {
  const isOffered = kindIn(context, state).rows === 'items';
  const mayBe = isOffered && isOn(settingsOf(context, state).series.EnableMultipleCurrency);
  return currencyOf(context.store, mayBe ? state.TDTO : {});
}

/** Whether the taxable value and the tax of a bill come to whole rupees. Nobody gives away cents of another currency. */
export const isInWholeUnits = (
  { type, internal }: VoucherKind,
  { series }: Settings,
  { ForexRate }: Currency,
): boolean =>
  // What is bought follows the supplier.
  ForexRate === 1 && type !== 'Purchase' && !internal && isOn(series.RoundedTaxableAmountAndTax);

/** The currency that a request names for a voucher. */
export function currencyAsked(context: Context, state: ScreenState): Currency {
  const { store } = context;
  const asked = currencyIn(context, state);
  const currency = store.get('Currency', asked.CurrencyID);
  if (asked.CurrencyID !== ownCurrency(store) && !currency) throw new Refusal('This currency does not exist any more.');
  if (!(asked.ForexRate > 0)) throw new Refusal(`Enter the forex rate: what is one ${currency!.CurrencyName} worth?`);
  return asked;
}

/** The currency in which a party trades, at its usual rate. */
export function usualCurrency(context: Context, state: ScreenState): Currency {
  const { store } = context;
  const { CurrencyID } = store.get('Account', state.AMDto?.AccountID)?.Detail ?? {};
  const currency = store.get('Currency', CurrencyID);
  const isUsual = currency && !isOn(currency.IsInactive) && number(currency.DefaultRate) > 0;
  const TDTO = { ...state.TDTO, CurrencyID: 0, ...(isUsual && { CurrencyID, ForexRate: currency.DefaultRate }) };
  return currencyIn(context, { ...state, TDTO });
}

/** A record with its amounts at another rate. */
const times = (record: Data, rate: number): Data => ({
  ...record,
  ...Object.fromEntries(
    amounts.filter((field) => number(record[field])).map((field) => [field, roundTo(record[field] * rate, 2)]),
  ),
});

/** A price in one currency as another one tells it. */
export const exchanged = (price: number, from: Currency, to: Currency): number =>
  from.CurrencyID === to.CurrencyID ? price : roundTo((price * from.ForexRate) / to.ForexRate, 2);

/** An amount of the books in another currency. */
export const fromBooks = (store: Store, amount: number, to: Currency): number =>
  exchanged(amount, currencyOf(store), to);

/**
 * The head of a voucher whose currency may have changed: freight, an advance and the like are worth what they were when they
 * were typed. `TypedIn` remembers in which currency that was.
 */
export function withSameWorth(context: Context, state: ScreenState): ScreenState {
  const currency = currencyIn(context, state);
  // As long as nobody knows what the currency is worth, amounts stay as they are.
  if (!(currency.ForexRate > 0)) return state;
  const { TypedIn = currency, BMDDTO, ExpensesCombo = [] } = state;
  if (TypedIn.CurrencyID === currency.CurrencyID) return { ...state, TypedIn: currency };
  const exchange = (record: Data) => times(record, TypedIn.ForexRate / currency.ForexRate);
  return {
    ...state,
    BMDDTO: BMDDTO && exchange(BMDDTO),
    ExpensesCombo: ExpensesCombo.map(exchange),
    TypedIn: currency,
  };
}

/** A row that came from another voucher, in the currency of this one. */
export function rowIn(store: Store, row: BDDTO, to: Currency): Data {
  const from = currencyOf(store, row);
  return { ...(from.CurrencyID === to.CurrencyID ? row : times(row, from.ForexRate / to.ForexRate)), ...to };
}

/**
 * What was typed for goods that come in, in the currency that their voucher has now. Older vouchers do not say in which one it
 * was typed: it was theirs.
 */
export function batchIn(store: Store, batch: Data, to: Currency): Data {
  // As long as nobody knows what the currency is worth, amounts stay as they are.
  if (!(to.ForexRate > 0)) return batch;
  const from = batch.CurrencyID ? currencyOf(store, batch) : to;
  const money = ['PurchaseRate', 'Amount'].filter((field) => number(batch[field]));
  const amounts = money.map((field) => [field, exchanged(number(batch[field]), from, to)]);
  return { ...batch, ...Object.fromEntries(amounts), ...to };
}

/** The voucher as the books count it. */
export function inBooks(voucher: Voucher): Voucher {
  const { records } = voucher;
  const rate = number(records.TDTO?.ForexRate) || 1;
  if (rate === 1) return voucher;
  const booked = <T extends Data | undefined>(record: T): T => {
    if (!record) return record;
    const typed = amounts.filter((field) => number(record[field])).map((field) => [field, record[field]]);
    return { ...times(record, rate), Typed: Object.fromEntries(typed) } as unknown as T;
  };
  const { TDTO, BMDTO, BMDDTO, ExpensesCombo = [], BMPList = [] } = records;
  return {
    ...voucher,
    Amount: roundTo(voucher.Amount * rate, 2),
    items: voucher.items.map(booked),
    expenses: voucher.expenses.map(booked),
    payments: voucher.payments.map(booked),
    records: {
      ...records,
      TDTO: booked(TDTO),
      BMDTO: booked(BMDTO),
      BMDDTO: booked(BMDDTO),
      ExpensesCombo: ExpensesCombo.map(booked),
      BMPList: BMPList.map(booked),
    },
  };
}

/** Reads stored records of a voucher with the amounts that were typed. */
export const readTyped = (text: unknown): Data =>
  JSON.parse(String(text), (_, value) => {
    if (!value?.Typed) return value;
    const { Typed, ...record } = value;
    return { ...record, ...Typed };
  });
