import { GSTStatTypes } from '../../../src/app/core/constants/vocabulary.ts';
import type { VoucherKind } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import type { Context } from '../../basics/context.ts';
import type { Store } from '../../basics/store.ts';
import { number, only } from '../../basics/values.ts';
import { accountGroups, groupsBelow } from '../../masters/business/groups.ts';
import { gstClasses, ratesOf } from '../../masters/business/gst.ts';
import { fitsStatType } from '../../masters/parties/gst-party.ts';
import { openBills } from '../money/open-bills.ts';
import { sum } from '../record/sums-of-rows.ts';
import type { ScreenState } from '../record/voucher.ts';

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

/** The banks on which cheques were drawn, to be typed once only. Without the name of its index all vouchers would be read. */
const bankNames = ({ database }: Context): string[] =>
  database
    .prepare(
      `SELECT DISTINCT trim(data ->> '$.TDTO.BankName') AS name FROM vouchers INDEXED BY bank_names
       WHERE trim(data ->> '$.TDTO.BankName') <> '' ORDER BY name`,
    )
    .all()
    .map(({ name }) => String(name));

/** The GST classes with all their rates, the oldest first: a voucher bears those of its day. */
const taxClasses = (store: Store): Data[] =>
  gstClasses(store).map((entry) => ({
    ...entry,
    Rates: ratesOf(store, entry.GSTClassID).map((rate) => only('ApplicableFrom Tax1Rate Tax2Rate IGSTRate', rate)),
  }));

/**
 * What stands to the credit of a customer, or what a vendor owes, is what a reference adjustment can spread over bills: money on
 * account, and notes for goods that came back. `except` is the adjustment in hand.
 */
export function withAmountOnAccount(context: Context, state: ScreenState, except = 0): ScreenState {
  const { store } = context;
  const AccountID = number(state.AMDto?.AccountID);
  const isVendor = groupsBelow(store, accountGroups.vendors).has(store.get('Account', AccountID)?.GroupID);
  const Behaviour = isVendor ? 1 : -1;
  const paid = openBills(context, AccountID, except).filter(({ Pending }) => Pending * Behaviour > 0);
  return {
    ...state,
    TDTO: { ...state.TDTO, Amount: Math.abs(sum(paid, 'Pending')) },
    VT: { ...state.VT, Behaviour },
  };
}

/** What vouchers without goods can choose from, beside the lists of all vouchers. */
export const accountingLists = (context: Context, kind: VoucherKind): Data => ({
  BankNameList: bankNames(context),
  GSTStatTypeCombo: Object.entries(statTypes)
    .map(([ComboID, ComboName]) => ({ ComboID: Number(ComboID), ComboName }))
    .filter(({ ComboID }) => fitsStatType(kind, ComboID)),
  HSNCodeCombo: context.store.list('HSNCode'),
  GstMasterCombo: taxClasses(context.store),
});
