import { idOf, type Screen } from '../../src/app/core/constants/screens.ts';
import { RptDTO } from '../../src/app/core/records/report.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { number } from '../values.ts';
import { dimensionsOf, isAnalysis } from './analyses.ts';
import { miscalculated } from './gst-checks.ts';

/** The list of taxes beside those that are due, as its layout knows it. */
const calculations = 'GST Calculations Mismatch Report';

interface Target {
  ScreenID: number;
  RDTO: Data;
}

/** The parameters that keep an analysis to one entry of a dimension, by the field of the dimension. */
const filters: Record<string, string> = {
  Area: 'SelectedAreaNames',
  City: 'SelectedCityNames',
  State: 'SelectedStateNames',
  Zone: 'SelectedZoneNames',
  Country: 'SelectedCountryNames',
  SubGroup: 'SelectedSubGroupNames',
  Group: 'SelectedProductGroupNames',
  Category: 'SelectedProductCategoryNames',
  Brand: 'SelectedProductBrandNames',
  MfrName: 'SelectedMfrNames',
  Drug: 'SelectedDrugNames',
};

/** The report behind a row: the ledger of its account, the register of its product, or the next smaller part. */
export function drillDown(name: Screen, DTO: Data, row: Data): Target {
  const open = (screen: Screen, parameters: Data): Target => {
    const { FromDate, ToDate, VoucherType, LocationIDs } = DTO;
    const ScreenID = idOf(screen);
    return { ScreenID, RDTO: { ...RptDTO(), FromDate, ToDate, VoucherType, LocationIDs, ScreenID, ...parameters } };
  };
  const ledger = (id: number, SelectedAccountNames: string, group: unknown) =>
    open('Ledger', { AccountIDs: String(id), SelectedAccountNames, AccountGroupIDs: group ? String(group) : '' });

  if (name === 'GSTForm3B') return open('GSTForm3B', { ReportType: row.Description, ScreenTitle: 'GST 3B Details' });
  if (name === 'GSTReports') {
    const { RegisterType, Status_Sort } = DTO;
    // What the tax should be stands beside what it is.
    if (RegisterType === 'Mismatch / Exceptions' && row.Description === miscalculated)
      return open('GSTForm3B', { RegisterType: calculations, ScreenTitle: calculations });
    const hsn = Status_Sort === 'HSN Code Summary';
    const ReportType = hsn ? row.HSNCode : row.GSTNo || row.Description;
    const ScreenTitle = hsn ? 'HSN Details' : 'GST Voucher Details';
    return open('GSTDetails', { RegisterType, ReportType, ScreenTitle });
  }

  // Where both sides stand in one row, the chosen column tells which is meant.
  const side = /^(Credit|Debit)/.exec(DTO.ColumnName ?? '')?.[1];
  if (side) {
    const [id, text] = side === 'Credit' ? ['CrAccountID', 'CreditDescription'] : ['DrAccountID', 'DebitDescription'];
    if (number(row[id])) return ledger(row[id], row[text], undefined);
  }
  if (isAnalysis(name)) {
    const [[field] = []] = dimensionsOf(name);
    const parameter = field && filters[field];
    const SalesPersonUserIDs = field === 'SalesPerson' ? String(row.SalesPersonUserID) : '';
    const AccountGroupIDs = field === 'GroupName' ? String(row.GroupID) : '';
    const next = Object.hasOwn(row, 'F1') && /^(Group|Category|Brand|MfrName|Drug)$/.test(field ?? '');
    if (parameter || SalesPersonUserIDs || AccountGroupIDs)
      return open(next ? 'ProductGroupWiseNormal' : 'AccountWiseNormal', {
        SalesPersonUserIDs,
        AccountGroupIDs,
        Status_Sort: 'Detailed',
        ...(parameter && { [parameter]: row.F1 }),
      });
    if (field === 'AccountName') return ledger(row.AccountID, row.AccountName, row.GroupID);
  }
  const { AccountID, ProductID, GroupID, GroupName } = row;
  if (name === 'AccountList') return open('AccountMaster', { AccountIDs: String(AccountID) });
  if (name === 'ProductList') return open('ProductMaster', { ProductIDs: String(ProductID) });
  if (number(ProductID))
    return open('StockRegister', { ProductIDs: String(ProductID), SelectedProductNames: row.ProductName });
  if (number(AccountID) && (name === 'BillsReceivable' || name === 'BillsPayable')) {
    const chosen = { AccountIDs: String(AccountID), SelectedAccountNames: row.AccountName };
    return open('PendingBills', { ...chosen, SummaryOn: 'Detailed' });
  }
  if (number(AccountID)) return ledger(AccountID, row.AccountName ?? row.Name, GroupID);
  if (number(GroupID))
    return open('TrialBalance', {
      AccountGroupIDs: String(GroupID),
      SelectedAccountGroupNames: GroupName,
      Status_Sort: 'Detailed',
    });
  return { ScreenID: 0, RDTO: {} };
}
