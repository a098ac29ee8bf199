import { accountGroups } from '../../../core/constants/account-groups.ts';
import type { Form } from '../page/layout.ts';
import { openingBalance } from './opening-balance.ts';

it.each([
  [900, accountGroups.purchase, 'Has your stock grown by 70.00 since April? Then enter that much less for purchases.'],
  [760, accountGroups.purchase, 'Has your stock shrunk by 70.00 since April? Then enter that much more for purchases.'],
  [830, accountGroups.purchase, ''],
  // Whoever begins in April has bought nothing yet.
  [900, accountGroups.bank, ''],
])('asks for what the stock has grown by, where purchases were entered: %s in %s', (Dr, GroupID, says) => {
  const form = { balances: { sides: () => ({ Dr, Cr: 830 }) }, OBList: [{ GroupID }, {}], OpeningStock: 310 };
  expect(openingBalance.says!(form as unknown as Form)).toBe(says);
});
