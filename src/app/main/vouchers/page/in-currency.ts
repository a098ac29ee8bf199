import { figuresIn, moneyText } from '../../../core/money-text.ts';
import { type Data, isOn } from '../../../kit/data.ts';
import type { Form } from './layout.ts';

/** Whether a voucher is written in another currency than the company's. */
export const isForeign = ({ VVDTO }: Form) => isOn(VVDTO.LblForexTotalVisible);

/** The record of the currency in which a voucher is written. */
export const currencyOf = (form: Form): Data | undefined => {
  const id = isForeign(form) ? form.VVDTO.TDTO.CurrencyID : form.company.CurrencyID;
  return form.CurrencyList.find(({ CurrencyID }) => CurrencyID === id);
};

/** An amount as the currency of the voucher is written. Only another one than the company's shows its symbol. */
export const inCurrency = (form: Form, amount: unknown): string =>
  (isForeign(form) ? moneyText : figuresIn)(currencyOf(form), amount);
