import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { at, type Context } from '../../basics/context.ts';
import { prepared } from '../../basics/database.ts';
import { today } from '../../basics/time.ts';
import { number } from '../../basics/values.ts';
import { chargesOf, isDue } from '../../masters/parties/contract-charges.ts';
import { sum } from '../record/sums-of-rows.ts';
import { balanceOf } from './balances.ts';
import { dueDay } from './bills.ts';
import { openBills, withoutCredit } from './open-bills.ts';
import { openOfUnfollowed } from './unfollowed-bills.ts';

/** A proforma asks for money, but nobody owes it yet. */
const isBilled = ({ VoucherType }: Data): boolean => VoucherType === 'Sale';

/**
 * The charges of which a customer still owes something, with that as `AmountDue`. Of one that has an invoice it is what is asked for
 * that. Before, it is what nobody has marked as received, nor paid in advance. `all` are also those that nobody asks for any more.
 */
function stillOwed(context: Context, charges: readonly Data[], all = charges): Data[] {
  const [billed, others] = [true, false].map((is) => charges.filter((charge) => isBilled(charge) === is));
  const asked = askedFor(
    context,
    billed.map(({ VouID }) => VouID),
  );
  const left = leftAfterCredit(context, others, all);
  return charges.flatMap((charge) => {
    const AmountDue = (isBilled(charge) ? asked.get(charge.VouID) : left.get(charge.ContractRecurrenceID)) ?? 0;
    // What a visit costs may be agreed later.
    const isToBeAgreed = !isBilled(charge) && !number(charge.AmountDue);
    return AmountDue > 0 || isToBeAgreed ? { ...charge, AmountDue } : [];
  });
}

/**
 * What is left of charges without an invoice, by their ids: what stands to the credit of their customer pays the first ones. What was
 * received for one of them is not there for another.
 */
function leftAfterCredit(context: Context, charges: readonly Data[], all: readonly Data[]): Map<number, number> {
  const received = Map.groupBy(
    all.filter((charge) => !isBilled(charge)),
    ({ AccountID }) => AccountID,
  );
  const asked = [...Map.groupBy(charges, ({ AccountID }) => AccountID)].flatMap(([AccountID, own]) => {
    const credit = {
      due: Math.min(0, balanceOf(context, AccountID) + sum(received.get(AccountID)!, 'AmountReceived')),
    };
    const dues = own.map(({ ContractRecurrenceID: id, AmountDue, AmountReceived }) => ({
      id,
      due: roundTo(number(AmountDue) - number(AmountReceived), 2),
    }));
    return withoutCredit([credit, ...dues], 'due');
  });
  return new Map(asked.map(({ id, due }) => [id, due]));
}

/**
 * The charges of which this company can remind customers. Who has credit for an invoice owes it, but not yet. What another company has
 * billed is owed to that.
 */
export function dueCharges(context: Context): Data[] {
  const { store, place } = context;
  const all = chargesOf(context);
  const charges = all
    .filter(({ CompanyID = place.CompanyID }) => CompanyID === place.CompanyID)
    .filter((charge) => isDue(charge, store.get('Contract', charge.ContractID)));
  const bill = prepared(context.database, "SELECT VouDate, data -> '$.BMDDTO' AS terms FROM vouchers WHERE VouID = ?");
  return stillOwed(context, charges, all).filter((charge) => {
    if (!isBilled(charge)) return true;
    const { VouDate, terms } = bill.get(charge.VouID)!;
    return dueDay(String(VouDate), JSON.parse(String(terms))) <= today();
  });
}

/** What customers are asked to pay of some invoices: whatever stands to their credit has paid their oldest bills. */
function askedFor(context: Context, invoices: readonly number[]): Map<number, number> {
  const { database, store } = context;
  const rows = database
    .prepare('SELECT VouID, AccountID, CompanyID FROM vouchers WHERE VouID IN (SELECT value FROM json_each(?))')
    .all(JSON.stringify(invoices)) as Data[];
  const customers = [...Map.groupBy(rows, ({ AccountID, CompanyID }) => `${AccountID} ${CompanyID}`).values()];
  return new Map(
    customers.flatMap((own): [number, number][] => {
      const [{ AccountID, CompanyID }] = own;
      const ids = own.map(({ VouID }): number => VouID);
      if (!isOn(store.get('Account', AccountID)?.IsBillwiseOn)) return [...openOfUnfollowed(database, ids)];
      const bills = openBills(at(context, { CompanyID }), AccountID);
      return withoutCredit(bills, 'Pending').map(({ RefVouID, Pending }) => [RefVouID, Pending]);
    }),
  );
}

/** The charges of a contract in one of its lists: "Pending", "Cleared" or "All". Whoever has paid his invoice has cleared the charge. */
export function chargesIn(context: Context, contractID: number, list: unknown): Data[] {
  const charges = chargesOf(context, contractID);
  if (list === 'All') return charges;
  const owed = new Set(stillOwed(context, charges).map(({ VouID }) => VouID));
  const isCleared = (charge: Data) => isOn(charge.Cleared) || (isBilled(charge) && !owed.has(charge.VouID));
  return charges.filter((charge) => isCleared(charge) === (list === 'Cleared'));
}
