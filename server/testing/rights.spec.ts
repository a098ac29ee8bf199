import { expect, test } from 'vitest';
import { reads } from '../../src/app/core/calls/operation.ts';
import { idOf } from '../../src/app/core/constants/screens.ts';
import { VVDTO as newVoucher } from '../../src/app/core/records/voucher-state.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { today } from '../basics/time.ts';
import { moneyAccounts } from '../masters/parties/accounts.ts';
import { known } from '../operations/handlers.ts';
import { allScreens, at, startIntruder } from './intruder.ts';

const { call, clerk, learnedBy, repliesTo, role, sessions, state, store } = await startIntruder();

test.each([
  ['somebody without a session', 'nobody', {}, []],
  ['a customer', 'customer', {}, []],
  ['a clerk without rights', 'clerk', {}, []],
])('%s learns and changes nothing', async (_, who, user, Screens) => {
  store.put('Role', { ...role, Screens });
  store.put('User', { ...clerk, ...user });
  const before = state();
  expect(await learnedBy(who)).toEqual([]);
  expect(state()).toEqual(before);
});

test('a customer reads no names of banks, staff and transporters above his reports, and no stock in his orders', async () => {
  const { AccountID } = store.accountsNamed('kanchana')[0];
  const VT = store.find('VoucherType', 'Sales Order')!;
  const asked = { ...sessions.customer, Company: at(1) };
  const TDTO = { VoucherTypeID: VT.VoucherTypeID, VouDate: today(), VouID: 0, AccountID, Amount: 0 };
  const VVDTO = { ...newVoucher(), VT, TDTO, AMDto: { AccountID } };
  const { Message } = await call('SaveVoucher', { ...asked, VVDTO, BDList: [{ SNo: 1, ProductID: 9, Qty: 3 }] });
  expect(Message).toBe('');
  const names = ['Transport', 'User', 'BankName'].flatMap((kind) => [...store.names(kind).values()]);
  const banks = moneyAccounts(store).map(({ AccountName }) => AccountName);
  for (const screen of ['Ledger', 'PendingSalesOrder', 'VendorStockAndSales', 'SalesOrder'] as const) {
    const told = await call('LoadReportComboValues', { ...asked, ScreenID: idOf(screen), RptDTO: {} });
    expect(told.Message).toBe('');
    const text = JSON.stringify(told);
    expect([...names, ...banks].filter((name) => text.includes(`"${name}"`))).toEqual([]);
  }
  for (const RegisterType of ['Voucher Wise Details', 'Product Wise Details', 'Product Summary']) {
    const RptDTO = { FromDate: '2000-04-01', ToDate: '2099-03-31', RegisterType };
    const { ReportData } = await call('report', { ...asked, ScreenID: idOf('PendingSalesOrder'), RptDTO });
    expect(ReportData).toMatchObject([{ AccountID }]);
    expect([ReportData[0].Stock, ReportData[0].Shortage]).toEqual([undefined, undefined]);
  }
});

/** What everybody on the staff may ask. A name that joins them is a decision: whoever signs in learns what it answers. */
const open = {
  'who he is, and how the business works': `
    GetUserVariable GetRoleScreenDetails GetRoleScreenSettings GetCompanyList GetLocationList GetCompanyVariable
    GetOtherCompanyVariable GetProductSetupVariable GetAccountSetupVariable GoPreviousYear GoNextYear
  `,
  'what forms choose from': `
    GetAccountMasterSearchList LoadVoucherComboValues LoadVoucherTypeList OnLocationTransferComboChange
    GetSalesPersonList GetExpenseList LoadProductGroupGallery LoadProductGallery LoadBatchMasterComboValues
    LoadComboMasterComboValues LoadAccountGroupComboValues LoadBillOfMaterialsComboValues
    LoadProjectMasterComboValues LoadWarehouseComboValues LoadCostCenterComboValues
    LoadClosingStockComboValues LoadMatrixDetailsComboValues LoadMatrixMasterComboValues LoadPriceListComboValues
    LoadProductMasterComboValues LoadLocationsByCompany
    LoadProjectTaskComboValues GetMultiSelectDataForOptions GetComboDTForOptions GetVoucherTypeListForSearch
    GetSalesPersonDTForOptions GetAccountMasterDTForOptions GetAccountGroupDTForOptions
    GetTransportMasterDTForOptions GetModeOfPaymentDTForOptions GetLocationMasterDTForOptions
    GetWarehouseDTForOptions GetRoleMasterList GetCompanyMasterList GetUserMasterList GetBarcodeMasterList
    GetBarcodeGeneratorMasterList GetVoucherTypePrintList
  `,
  'what helps to fill a form, and tells no figures of the business': `
    GetAccountDetailByAccountID GetProductByCode products GetFirstAccountIDByMobileNo GetPDTO
    MarkBillingDetailsAsDeleted GetPreviousNextEqualVouIDDetail CancelEditVoucher MakeInvoice
    GetVoucherTypeDetails OnLocationCompanyChange OnVouDateChange GetBillingID
    GetBatchDetailsByBatchName CalculateBatchDetails FillTransportDetails GetMaxGSTClassName
    FindSave OnProjectChange OnTaskCategoryChange OnTaskPriorityChange GenerateProjectTaskDashboard
  `,
};

test('a clerk without rights is refused by every operation but those that are open to all', async () => {
  store.put('Role', { ...role, Screens: [] });
  store.put('User', clerk);
  const answered = [...(await repliesTo('clerk'))]
    .filter(([, replies]) => !replies.some((reply) => reply.includes('Permission denied.')))
    .map(([operation]) => operation);
  const expected = Object.values(open).flatMap((names) => names.trim().split(/\s+/));
  expect(answered.sort()).toEqual(expected.sort());
});

test('what a client asks again by itself, because it only reads, changes nothing', async () => {
  const asked = Object.entries(known).filter(([path, operation]) => reads(path, operation));
  const before = state();
  const replies = await repliesTo(
    'administrator',
    asked.map(([path]) => path),
  );
  expect(replies.size).toBeGreaterThan(100);
  expect(state()).toEqual(before);
});

test.each([
  ['CanEmail', ['LoadEmailValues', 'SendEmail']],
  ['CanDrill', ['DrillDown']],
])('whoever has every right but %s is refused %s', async (right, operations) => {
  store.put('User', clerk);
  const refused = async (Screens: Data[]) => {
    store.put('Role', { ...role, Screens });
    const replies = [...(await repliesTo('clerk', operations)).values()].flat();
    return replies.map((reply) => reply.includes('Permission denied.'));
  };
  expect(await refused(allScreens)).not.toContain(true);
  expect(await refused(allScreens.map((screen) => ({ ...screen, [right]: false })))).not.toContain(false);
});

test.each([
  ['whose role leaves a bank out', { AccountIDs: '102' }, {}, 'Your role does not work with this account.'],
  [
    'who is bound to a place',
    {},
    { UserLocations: '1' },
    'A bank is reconciled by somebody who works at all locations.',
  ],
])('somebody %s neither reads nor changes what waits for that bank', async (_, bound, user, Message) => {
  store.put('Role', { ...role, Screens: allScreens, ...bound });
  store.put('User', { ...clerk, UserLocations: '', ...user });
  const asked = { ...sessions.clerk, Company: at(1), AccountID: moneyAccounts(store).at(-1)!.AccountID, EntryList: [] };
  for (const operation of ['LoadBankReconciliation', 'LoadPendingBankEntries', 'SavePendingBankEntries'])
    expect([operation, await call(operation, asked)]).toEqual([operation, { Message }]);
});

test('who keeps sales persons cannot remove an administrator', async () => {
  store.put('Role', { ...role, Screens: allScreens });
  store.put('User', clerk);
  const { UserID, UserName } = store.find('User', 'Meenakshi')!;
  const refused = 'Only an administrator can change an administrator.';
  const UserDTO = { UserID, UserName, IsInactive: true };
  const asked = { ...sessions.clerk, Company: at(1) };
  expect(await call('SaveUserMaster', { ...asked, UserDTO, IsFromSalesperson: true })).toBe(refused);
  expect(await call('DeleteUserMaster', { ...asked, IDFieldValue: UserID })).toBe(refused);
  const merge = { MergeFromID: UserID, MergeToID: clerk.UserID, ComboType: 'SalesPerson' };
  expect(await call('MergeEntries', { ...asked, ...merge })).toMatchObject({ Message: refused });
});

test('a new password ends the sessions of a customer', async () => {
  const [{ AccountID }] = store.accountsNamed('kanchana');
  const person = () => call('GetUserVariable', sessions.customer!);
  const type = async (AccountPassword: string) => {
    const { AMTable: AMDTO, DetailsDTO } = await call('FillAccountDetails', { ...sessions.administrator, AccountID });
    const ADDTO = { ...DetailsDTO, AccountPassword };
    const saved = await call('SaveAccountMaster', { ...sessions.administrator, AMDTO, ADDTO, SaveAll: true });
    expect(saved.Message).toBe('');
  };
  await type('');
  expect(await person()).toMatchObject({ AccountID });
  await type('something new');
  expect(await person()).toMatchObject({ Message: 'Invalid user session. Please sign in again.' });
});
