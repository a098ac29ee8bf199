import type { Screen } from '../../src/app/core/constants/screens.ts';
import { type Data, isOn } from '../../src/app/kit/data.ts';
import type { Context } from '../basics/context.ts';
import { dayOf, dayText, firstDayOf, later, yearOf } from '../basics/time.ts';
import { number } from '../basics/values.ts';
import { accountScreens } from '../masters/business/groups.ts';
import { may } from '../masters/business/rights.ts';
import { entryOf } from './all-reports.ts';
import { behindMonth, behindSeller, behindSum, behindTotal, behindVendor } from './behind-sums.ts';
import { type Chosen, chosenIn, groupOf, type Target } from './chosen-row.ts';
import { miscalculated } from './gst/gst-checks.ts';
import { nameOfCode } from './gst/gst-goods.ts';
import { none } from './shared/filters.ts';

/** The list of taxes beside those that are due, as its layout knows it. */
const calculations = 'GST Calculations Mismatch Report';

/** Behind the lines of a return stand its vouchers or goods. */
function behindReturn({ name, DTO, row, open }: Chosen): Target | undefined {
  const { SummaryOn } = DTO;
  if (name === 'GSTForm3B')
    return open('GSTForm3B', { ReportType: row.Description, ScreenTitle: 'GST 3B Details', SummaryOn });
  if (name !== 'GSTReports') return undefined;
  const { RegisterType, Status_Sort } = DTO;
  // What the tax should be stands beside what it is.
  if (RegisterType === 'Mismatch / Exceptions' && row.Description === miscalculated)
    return open('GSTForm3B', { RegisterType: calculations, ScreenTitle: calculations, SummaryOn });
  const hsn = Status_Sort === 'HSN Code Summary';
  const ReportType = hsn ? nameOfCode(row) : row.GSTNo || row.Description;
  const ScreenTitle = hsn ? 'HSN Details' : 'GST Voucher Details';
  return open('GSTDetails', { RegisterType, ReportType, ScreenTitle, SummaryOn });
}

/** Where both sides stand in one row, the chosen column tells which is meant. */
function behindSide({ name, DTO, row, open, ledger }: Chosen): Target | undefined {
  const side = /^(Credit|Debit)/.exec(DTO.ColumnName ?? '')?.[1];
  if (!side) return undefined;
  const account = row[side === 'Credit' ? 'CrAccountID' : 'DrAccountID'];
  // The balance sheet calls its texts by another name than the other statements.
  const text = row[`${side}Description`] ?? row[`${side}AccountName`];
  if (number(account)) return ledger(account, text);
  // What lies on the shelves, and what was earned, stands on no account.
  if (text === 'Closing Stock') return open('StockSummary', {});
  if (text === 'Opening Stock') {
    const before = dayText(later(dayOf(DTO.FromDate), -1));
    return open('StockSummary', { FromDate: before, ToDate: before });
  }
  if (name !== 'BalanceSheet' || !/^Net (Profit|Loss)$/.test(text)) return undefined;
  return open('ProfitLoss', { FromDate: dayText(firstDayOf(yearOf(dayOf(DTO.FromDate)))) });
}

/** Behind a product or an account stands what became of it, and behind a line of a list its master. */
function behindRecord({ name, row, days, open, ledger }: Chosen, context: Context): Target | undefined {
  const { AccountID, AccountName, ProductID, ProductName } = row;
  if (name === 'AccountList') {
    // Some may keep customers alone, on a screen of their own.
    const screens = accountScreens(context.store, context.store.get('Account', AccountID)?.GroupID);
    const screen = screens.findLast((one) => may(context, 'CanView', one)) ?? 'AccountMaster';
    return open(screen, { AccountIDs: String(AccountID) });
  }
  if (name === 'ProductList') return open('ProductMaster', { ProductIDs: String(ProductID) });
  if (number(ProductID))
    return open('StockRegister', { ProductIDs: String(ProductID), SelectedProductNames: ProductName, ...days });
  if (!number(AccountID)) return undefined;
  if (name !== 'BillsReceivable' && name !== 'BillsPayable') return ledger(AccountID, AccountName ?? row.Name);
  const chosen = { AccountIDs: String(AccountID), SelectedAccountNames: AccountName ?? row.Name };
  // Who buys and sells has bills on both sides.
  const isBoth = isOn(context.store.get('Account', AccountID)?.UseAsDrCr);
  return open(isBoth ? name : 'PendingBills', { ...chosen, SummaryOn: 'Detailed' });
}

/** Behind a line that adds up others stand these. */
function behindOthers({ name, DTO, row, days, open }: Chosen): Target | undefined {
  if (name === 'Daily') return open('DayBook', { FromDate: row.VouDate, ToDate: row.VouDate });
  // A day or a month leads to its vouchers.
  if (days) return open(name, { RegisterType: entryOf(name).types?.find((type) => !/ly /.test(type)), ...days });
  if (!number(row.GroupID)) return undefined;
  const mark = { 'City Wise': 'SelectedCityNames', 'SubGroup Wise': 'SelectedSubGroupNames' }[DTO.Grouping as string];
  const group = groupOf(row.GroupID, row.GroupName);
  if (!mark) return open('TrialBalance', { ...group, Status_Sort: 'Detailed' });
  // What has no city stands by its group.
  const asked = { [mark]: row.Heading, OwnSubgroupsOf: row.Heading, Status_Sort: 'Detailed' };
  return open(name, { ...(row.Heading === none && group), ...asked });
}

/** The report behind a row: the ledger of its account, the register of its product, or the next smaller part. */
export function drillDown(name: Screen, DTO: Data, row: Data, context: Context): Target {
  const chosen = chosenIn(name, DTO, row, context);
  const ways = [behindReturn, behindSide, behindMonth, behindVendor, behindSeller, behindSum, behindTotal];
  for (const behind of [...ways, behindRecord, behindOthers]) {
    const target = behind(chosen, context);
    if (target) return target;
  }
  return { ScreenID: 0, RDTO: {} };
}
