import type { Data } from '../../src/app/kit/data.ts';
import type { Records } from './records.ts';

const [customers, kitchenTickets, counter, touchCounter] = [1085, 1135, 1142, 1343];

const grant = (ScreenID: number, ...rights: string[]): Data => ({
  ScreenID,
  CanView: true,
  CanAdd: true,
  ...Object.fromEntries(rights.map((right) => [right, true])),
});

/** Most shops have cashiers and most restaurants waiters: their roles are there from the start. */
export function counterRoles(records: Records): void {
  records.add('Role', {
    RoleName: 'Cashier',
    Special: { CanAllowRefundInPOS: true },
    Screens: [grant(counter, 'CanEdit', 'CanPrint'), grant(touchCounter, 'CanEdit', 'CanPrint'), grant(customers)],
  });
  records.add('Role', { RoleName: 'Waiter', Screens: [grant(kitchenTickets)] });
}
