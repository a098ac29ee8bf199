import type { Store } from '../store.ts';
import { ScreenIDs } from '../../src/app/core/constants/screen-ids.ts';
import { today, yearOf } from '../time.ts';

/** The company with its locations, roles and people. */
export function seedCompany(store: Store): void {
  const year = yearOf(today());
  store.put('Company', {
    CompanyID: 1,
    CompanyName: 'Marudham Traders',
    FirstYear: year - 1,
    GSTNo: '33AAKFM4821P1ZX',
    Email: 'accounts@marudham.example',
  });
  const locations = [
    { LocationName: 'Madurai Main', Street: '22 Town Hall Road', City: 'Madurai', PostalCode: '625001' },
    { LocationName: 'Dindigul Branch', Street: '5 Salai Road', City: 'Dindigul', PostalCode: '624001' },
  ];
  // What the invoices say about paying.
  const paper = {
    Phone1: '0452 555 0142',
    Remarks1: 'Bank account 002140118732 of Marudham Traders, Town Hall Road, IFSC MARU0000214',
    Remarks2: 'Payment within the days agreed. Goods are taken back within 7 days, with this invoice.',
  };
  for (const location of locations) {
    const { LocationID } = store.put('Location', { ...location, State: 'Tamil Nadu', Country: 'India' });
    store.put('LocationCompany', { LocationCompanyName: location.LocationName, CompanyID: 1, LocationID, ...paper });
  }
  const settings = store.get('Setting', 1)!;
  Object.assign(settings.Company, { EnableMultipleWarehouse: true, BusinessVertical: 'ELECTRICAL & ELECTRONICS' });
  store.put('Setting', settings);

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
