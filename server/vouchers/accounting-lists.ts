import { GSTStatTypes } from '../../src/app/core/constants/vocabulary.ts';
import type { Data } from '../../src/app/kit/data.ts';
import type { Context } from '../context.ts';
import { gstClasses, ratesOn } from '../masters/gst.ts';
import { accountGroups, groupsBelow } from '../masters/groups.ts';
import type { Store } from '../store.ts';
import { onAccount } from './pending.ts';
import { sum } from './pricing.ts';

/** What a GST voucher without goods is about. Returns count each at its own place. */
export const statTypes: Record<number, string> = {
  [GSTStatTypes.IGSTPaymentForImport]: 'IGST Payment For Import',
  [GSTStatTypes.MonthlyGSTPayment]: 'Monthly GST Payment',
  [GSTStatTypes.IncreaseOfITC]: 'Increase Of ITC',
  [GSTStatTypes.GSTAccountAdjustment]: 'GST Account Adjustment',
  [GSTStatTypes.GSTInward_Purchase]: 'GST Inward / Purchase',
  [GSTStatTypes.ReverseCharge]: 'Reverse Charge',
  [GSTStatTypes.CreditNote]: 'Credit Note',
  [GSTStatTypes.GSTOutward_Service]: 'GST Outward / Service',
  [GSTStatTypes.DebitNote]: 'Debit Note',
};

/** The banks on which cheques were drawn, to be typed once only. */
const bankNames = ({ database }: Context): string[] =>
  database
    .prepare(
      `SELECT DISTINCT trim(data ->> '$.TDTO.BankName') AS name FROM vouchers
       WHERE VoucherType IN ('Receipt', 'Payment') AND trim(data ->> '$.TDTO.BankName') <> '' ORDER BY name`,
    )
    .all()
    .map(({ name }) => String(name));

/** The GST classes with the rates that hold today. */
function taxClasses(store: Store): Data[] {
  const rates = ratesOn(store);
  return gstClasses(store).map((entry) => {
    const { Tax1Rate, Tax2Rate, IGSTRate } = rates.get(entry.GSTClassID) ?? {};
    return { ...entry, Tax1Rate, Tax2Rate, IGSTRate };
  });
}

/** What a customer has paid on account, or a vendor was paid, is what a reference adjustment can spread over bills. */
export function withAmountOnAccount(context: Context, state: Data): Data {
  const { store } = context;
  const { AccountID } = state.AMDto;
  const isVendor = groupsBelow(store, accountGroups.vendors).has(store.get('Account', AccountID)?.GroupID);
  const Behaviour = isVendor ? 1 : -1;
  const paid = onAccount(context, AccountID).filter(({ Pending }) => Pending * Behaviour > 0);
  return {
    ...state,
    TDTO: { ...state.TDTO, Amount: Math.abs(sum(paid, 'Pending')) },
    VT: { ...state.VT, Behaviour },
  };
}

/** What vouchers without goods can choose from, beside the lists of all vouchers. */
export const accountingLists = (context: Context): Data => ({
  BankNameList: bankNames(context),
  GSTStatTypeCombo: Object.entries(statTypes).map(([ComboID, ComboName]) => ({ ComboID: Number(ComboID), ComboName })),
  HSNCodeCombo: context.store.list('HSNCode'),
  GstMasterCombo: taxClasses(context.store),
});
