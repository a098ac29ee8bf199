import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { dayText as shortDay } from '../../../src/app/kit/dates.ts';
import { amountText } from '../../../src/app/kit/numbers.ts';
import { type Context, Refusal } from '../../basics/context.ts';
import { dayOf, dayText, today } from '../../basics/time.ts';
import { number, only } from '../../basics/values.ts';

const typed = `
  ChargeType ReminderStartDate Remarks AmountDue AmountReceived CashBankAccountID ReceiptRemarks Cleared ClearedByUserID
  ClearedDate HideReminder Key
`;

/** A voucher, or the invoice that goes on with its first row: that is the charge, and spare parts may be billed apart. */
const billed = `
  SELECT VouID, VoucherTypeID, FullNo, Amount, AccountID, CompanyID FROM vouchers
  WHERE NOT IsCancelled AND VouID = coalesce((
    SELECT max(VouID) FROM items JOIN vouchers AS invoice USING (VouID)
    WHERE RefBillingID = (SELECT min(BillingID) FROM items WHERE VouID = ?1) AND VoucherType = 'Sale' AND NOT IsCancelled), ?1)`;

/**
 * The voucher that bills a charge, as long as it counts: a cancelled or deleted one leaves the charge to be billed. What is due
 * is then what that voucher says.
 */
export function billOfCharge({ database, store }: Pick<Context, 'database' | 'store'>, charge: Data): Data {
  const bill = database.prepare(billed).get(number(charge.VouID));
  const kind = store.get('VoucherType', bill?.VoucherTypeID)?.VoucherType;
  if (!bill) return { VouID: 0, VoucherType: '', DocNo: '' };
  const { VouID, FullNo, Amount, AccountID, CompanyID } = bill;
  return { VouID, VoucherType: kind, DocNo: `${kind} ${FullNo}`, AmountDue: Amount, AccountID, CompanyID };
}

/**
 * All charges, or those of one contract, with their bills, the earliest first. Whoever was billed owes a charge (`AccountID`), to the
 * company that has billed him, also if the contract is another one's by now.
 */
export const chargesOf = (context: Context, contractID?: number): Data[] =>
  context.store
    .list('ContractRecurrence')
    .filter((charge) => contractID === undefined || charge.ContractID === contractID)
    .map((charge): Data => {
      const { AccountID } = context.store.get('Contract', charge.ContractID) ?? {};
      return { ...charge, AccountID, ...billOfCharge(context, charge) };
    })
    .sort(
      (one, other) =>
        dayOf(one.ReminderStartDate).localeCompare(dayOf(other.ReminderStartDate)) ||
        one.ContractRecurrenceID - other.ContractRecurrenceID,
    );

/** Whether the customer can be reminded of a charge: its day has come, and nobody wants it hidden. */
export const isDue = (charge: Data, contract: Data | undefined): boolean => {
  const day = dayOf(charge.ReminderStartDate);
  const isSilent = isOn(charge.HideReminder) || !contract || isOn(contract.IsInActive);
  return !isOn(charge.Cleared) && !isSilent && !!day && day <= today();
};

/** A charge as letters and questions name it. */
export const textOfCharge = ({ ReminderStartDate, Remarks, AmountDue }: Data): string =>
  `${shortDay(ReminderStartDate)}  ${Remarks ?? ''}  ${amountText(AmountDue)}`;

/** Takes over the charges that somebody changed, added or removed. Those that he was not shown stay. */
export function saveCharges(
  context: Context,
  contract: Data,
  rows: readonly Data[],
  removed: readonly unknown[],
): void {
  const { store } = context;
  const ownCharge = (id: unknown): Data | undefined => {
    const charge = store.get('ContractRecurrence', id);
    return charge?.ContractID === contract.ContractID ? charge : undefined;
  };
  for (const id of removed) {
    const charge = ownCharge(id);
    if (!charge) continue;
    const { DocNo } = billOfCharge(context, charge);
    if (DocNo) throw new Refusal(`"${charge.Remarks ?? ''}" is billed with ${DocNo} and cannot be deleted.`);
    store.remove('ContractRecurrence', charge.ContractRecurrenceID);
  }
  for (const row of rows.filter((row) => isOn(row.Changed))) {
    const isNew = !(number(row.ContractRecurrenceID) > 0);
    // The reply to an earlier save may have been lost: the charge is there already.
    const before = isNew
      ? row.Key && store.list('ContractRecurrence').find((charge) => charge.Key === row.Key)
      : ownCharge(row.ContractRecurrenceID);
    if (!isNew && !before) throw new Refusal(`The charge "${row.Remarks ?? ''}" does not exist any more.`);
    const told = only(typed, row);
    // A row was added and left as it was.
    if (isNew && !Object.entries(told).some(([field, value]) => field !== 'Key' && value)) continue;
    if (isNew && number(contract.ParentContractID))
      throw new Refusal('New recurrence can be added only in parent contract.');
    const { DocNo, AmountDue } = billOfCharge(context, before ?? {});
    if (DocNo && number(told.AmountDue) !== AmountDue)
      throw new Refusal(
        `"${before!.Remarks ?? ''}" is billed with ${DocNo}, so its amount stays ${amountText(AmountDue)}.`,
      );
    // Its bill may bear spare parts besides. Once that is cancelled, the charge costs what was agreed.
    if (DocNo) told.AmountDue = before!.AmountDue;
    // Without a day it would never be due, and so be forgotten.
    if (!dayOf(told.ReminderStartDate)) told.ReminderStartDate = dayText(today());
    const { ContractRecurrenceID } = before ?? {};
    store.put('ContractRecurrence', { ...before, ...told, ContractRecurrenceID, ContractID: contract.ContractID });
  }
}
