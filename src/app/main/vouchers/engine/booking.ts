import type { BDDTO } from '../../../core/records/voucher.ts';
import { ZeroIfNull } from '../../../core/session/values.ts';
import { type Data, isOffered } from '../../../kit/data.ts';
import type { Booking } from './questions.ts';
import type { VoucherFormEngine } from './voucher-form-engine.ts';

/** Who can be booked. "Direct" stands for sales without anybody. */
export const bookable = ({ SalesPersonList }: VoucherFormEngine): Data[] =>
  SalesPersonList.filter((person) => isOffered(person) && person.UserName !== 'Direct');

/** Whether a row books an hour of somebody. Who has served in the end is said by the bill of what was booked. */
export const booksHour = ({ DeliveryDateTime, RefBillingID }: Data): boolean =>
  !!DeliveryDateTime && !ZeroIfNull(RefBillingID);

/** Asks who does the work of a product, and when. */
export function book(
  form: VoucherFormEngine,
  { ProductID, ProductName, SalesPersonUserID: UserID }: Data,
): Promise<Booking | undefined> {
  const rows = form.rows.filled();
  const { VouID } = form.VVDTO.TDTO;
  const sellsGoods = form.kind.type === 'Sale';
  return form.questions.booking({ ProductID, ProductName, people: bookable(form), sellsGoods, UserID, rows, VouID });
}

/** Another hour, or somebody else, for a row that is booked. Answers whether one was chosen. */
export async function bookAnew(form: VoucherFormEngine, row: BDDTO): Promise<boolean> {
  const booked = await book(form, row);
  if (!booked) return false;
  const { UserID: SalesPersonUserID, time: DeliveryDateTime } = booked;
  form.rows.CalculateAllValues(row, (target) => void Object.assign(target, { SalesPersonUserID, DeliveryDateTime }));
  return true;
}
