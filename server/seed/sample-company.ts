import type { Store } from '../store.ts';
import { ScreenIDs } from '../../src/app/core/constants/screen-ids.ts';
import { today, yearOf } from '../time.ts';
import type { Ask } from './owner.ts';

/** What the invoices say about paying. */
const paper = {
  Phone1: '0452 555 0142',
  Remarks1: 'Bank account 002140118732 of Marudham Traders, Town Hall Road, IFSC MARU0000214',
  Remarks2: 'Payment within the days agreed. Goods are taken back within 7 days, with this invoice.',
};

/** The company with its locations, roles and people. The book has begun like any other, with one company at one place. */
export function seedCompany(store: Store, ask: Ask): void {
  const places = [
    { LocationID: 1, LocationName: 'Madurai Main', Street: '22 Town Hall Road', City: 'Madurai', PostalCode: '625001' },
    { LocationName: 'Dindigul Branch', Street: '5 Salai Road', City: 'Dindigul', PostalCode: '624001' },
  ];
  for (const place of places) ask('SaveLocation', { LMDTO: { ...place, State: 'Tamil Nadu', Country: 'India' } });
  const BeginDate = `${yearOf(today()) - 1}-04-01`;
  for (const LocationID of [2, 1]) {
    const CMDTO = { CompanyID: 1, CompanyName: 'Marudham Traders' };
    // The branch files under the number of its company.
    const GSTNo = LocationID === 1 ? '33AAKFM4821P1ZX' : '';
    const told = { GSTNo, EMail: 'accounts@marudham.example', ...paper };
    ask('SaveCompany', { CMDTO, LCMDTO: { LocationID, BeginDate, ...told } });
  }
  const settings = { EnableMultipleWarehouse: 'Yes', BusinessVertical: 'ELECTRICAL & ELECTRONICS' };
  ask('SaveCompanySettingComboValues', {
    SetupMode: 'GlobalCompanySettings',
    CompanySettingComboList: Object.entries(settings).map(([Field, SettingValue]) => ({
      Field,
      SettingValue,
      IsChanged: true,
    })),
  });

  const rights = { CanView: true, CanAdd: true, CanPrint: true, CanExport: true, CanDrill: true };
  const grant = (extra: object, ...names: (keyof typeof ScreenIDs)[]) =>
    names.map((name) => ({ ScreenID: ScreenIDs[name], ...rights, ...extra }));
  const clerk = store.put('Role', {
    RoleName: 'Billing Clerk',
    Special: { AllowRateChangeWhileBilling: true, TradingVoucherEditingDays: 3 },
    Screens: [
      ...grant({ CanEdit: true }, 'ID_ButtonSales', 'ID_ButtonSalesOrder', 'ID_ButtonSalesQuotation'),
      ...grant({ CanEdit: true }, 'ID_ButtonTaskMaster', 'ID_ButtonTaskReport'),
      ...grant({}, 'ID_ButtonCustomer', 'ID_ButtonLedger', 'ID_ButtonStockSummary'),
    ],
  });
  store.put('Role', { RoleName: 'Accountant', Screens: grant({ CanEdit: true, CanDelete: true }, 'ID_ButtonLedger') });

  // People get their passwords at the first start, which no form can leave open.
  store.put('User', {
    UserID: 1,
    UserName: 'Meenakshi',
    Login: 'meenakshi',
    RoleID: store.find('Role', 'Administrator')!.RoleID,
    IsAdmin: true,
    DefaultCompanyID: 1,
    DefaultLocationID: 1,
  });
  store.put('User', {
    UserID: 2,
    UserName: 'Arun Selvam',
    Login: 'arun',
    RoleID: clerk.RoleID,
    IsSalesPerson: true,
    UserLocations: '1',
  });
  for (const [UserID, UserName, Login, role] of [
    [3, 'Farida Begum', 'farida', 'Cashier'],
    [4, 'Imran Basha', 'imran', 'Waiter'],
  ] as const)
    store.put('User', {
      UserID,
      UserName,
      Login,
      RoleID: store.find('Role', role)!.RoleID,
      IsSalesPerson: role === 'Cashier',
      UserLocations: '1',
    });
}
