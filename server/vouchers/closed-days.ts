import { type Context, Refusal } from '../context.ts';
import { personOf } from '../masters/roles.ts';
import { later, today } from '../time.ts';
import { number } from '../values.ts';

/**
 * Refuses to change what lies too far back for the caller: his role says for how many days vouchers with goods stay open to
 * him. What has been billed and declared long ago stays as it is.
 */
export function refuseClosedDay(context: Context, day: string): void {
  if (context.isAdmin || context.caller.kind === 'Account') return;
  const days = number(personOf(context).TradingVoucherEditingDays);
  if (day >= later(today(), -days)) return;
  const open = days > 1 ? `the last ${days} days` : days ? 'today and yesterday' : 'today';
  throw new Refusal(`You can change vouchers of ${open} only.`);
}
