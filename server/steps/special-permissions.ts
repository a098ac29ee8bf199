import type { Records } from './records.ts';

const flags = ['AllowRateChangeWhileBilling', 'CanAllowRefundInPOS', 'CanViewCostRate', 'CanViewProfits'];

/**
 * What people may do beside opening screens belonged to each of them, and belongs to their role now. A role may do what all
 * of its people could. Administrators have a role of their own, which nobody can change.
 */
export function specialPermissions(records: Records): void {
  const administrator = records.add('Role', { RoleName: 'Administrator', IsFixed: true, IsAdmin: true });
  const people = records.list('User').filter((user) => !user.IsFixed);
  records.change('Role', (role) => {
    const own = people.filter((user) => user.RoleID === role.RoleID && !user.IsAdmin);
    if (role.IsAdmin || !own.length) return;
    const days = own.map((user) => user.TradingVoucherEditingDays).filter((value) => value !== undefined);
    role.Special = {
      ...Object.fromEntries(flags.map((flag) => [flag, own.every((user) => user[flag])])),
      CannotViewStockValues: own.some((user) => user.CannotViewStockValues),
      ...(days.length && { TradingVoucherEditingDays: Math.min(...days) }),
    };
  });
  records.change('User', (user) => {
    for (const field of [...flags, 'CannotViewStockValues', 'TradingVoucherEditingDays']) delete user[field];
    if (user.IsAdmin) user.RoleID = administrator.RoleID;
  });
}
