import { SalesPrices } from '../../src/app/core/constants/vocabulary.ts';
import { ScreenIDs } from '../../src/app/core/constants/screen-ids.ts';
import { UserDTO } from '../../src/app/core/records/organisation.ts';
import type { Data } from '../../src/app/kit/data.ts';
import type { Book } from '../basics/store.ts';
import { today, yearOf } from '../basics/time.ts';
import { type Ask, begin } from './owner.ts';

/** What the invoices say about paying. */
const paper = {
  Phone1: '0452 555 0142',
  Remarks1: 'Bank account 002140118732 of Marudham Traders, Town Hall Road, IFSC MARU0000214',
  Remarks2: 'Payment within the days agreed. Goods are taken back within 7 days, with this invoice.',
};

/** The company with its locations, roles and people. The book has begun like any other, with one company at one place. */
export function seedCompany(book: Book, ask: Ask): void {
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
  const settings = {
    EnableMultipleWarehouse: 'Yes',
    BusinessVertical: 'ELECTRICAL & ELECTRONICS',
    // The trader has one price for the counter and for invoices, to which the tax is added.
    SalesPrices: SalesPrices.PlusTax,
  };
  ask('SaveCompanySettingComboValues', {
    SetupMode: 'GlobalCompanySettings',
    CompanySettingComboList: Object.entries(settings).map(([Field, SettingValue]) => ({
      Field,
      SettingValue,
      IsChanged: true,
    })),
  });

  const rights = { CanView: true, CanAdd: true, CanPrint: true, CanExport: true, CanEmail: true, CanDrill: true };
  const grant = (extra: Data, ...names: (keyof typeof ScreenIDs)[]) =>
    names.map((name) => ({ ScreenID: ScreenIDs[name], ...rights, ...extra }));
  addRole(book, ask, 'Billing Clerk', [
    ...grant({ CanEdit: true }, 'ID_ButtonSales', 'ID_ButtonSalesOrder', 'ID_ButtonSalesQuotation'),
    ...grant({ CanEdit: true }, 'ID_ButtonTaskMaster', 'ID_ButtonTaskReport'),
    ...grant({}, 'ID_ButtonCustomer', 'ID_ButtonLedger', 'ID_ButtonStockSummary'),
  ]);
  ask('SaveRoleSpecialPermissions', {
    IDFieldValue: roleID(book, 'Billing Clerk'),
    CompanySettingComboList: [
      { Field: 'AllowRateChangeWhileBilling', SettingValue: 'Yes' },
      { Field: 'TradingVoucherEditingDays', SettingValue: '3' },
    ],
  });
  addRole(book, ask, 'Accountant', grant({ CanEdit: true, CanDelete: true }, 'ID_ButtonLedger'));

  const everywhere = { DefaultCompanyID: 1, DefaultLocationID: 1 };
  const atMain = { DefaultCompanyID: 1, UserLocations: '1' };
  employ(book, ask, 1, 'Meenakshi', 'Administrator', { AliasName: 'meenakshi', ...everywhere });
  employ(book, ask, 2, 'Arun Selvam', 'Billing Clerk', { AliasName: 'arun', IsSalesPerson: true, ...atMain });
  employ(book, ask, 4, 'Farida Begum', 'Cashier', { AliasName: 'farida', IsSalesPerson: true, ...atMain });
  employ(book, ask, 5, 'Imran Basha', 'Waiter', { AliasName: 'imran', ...atMain });
}

const roleID = ({ store }: Book, name: string): number => store.find('Role', name)!.RoleID;

/** Adds a role with what it may do on each screen. */
function addRole(book: Book, ask: Ask, RoleName: string, screens: Data[]): void {
  ask('SaveRoleMaster', { RMDTO: { RoleName } });
  const RoleID = roleID(book, RoleName);
  ask('SaveRoleScreenSettings', { RoleScreenSettingComboList: screens.map((screen) => ({ ...screen, RoleID })) });
}

/** Enters a person who works here. He gets his password at the first start, which prints it. */
function employ(book: Book, ask: Ask, UserID: number, UserName: string, role: string, more: Data): void {
  begin(book.store, 'User', UserID, UserName);
  const person = { ...UserDTO(), UserID, UserName, PrintName: UserName, RoleID: roleID(book, role), ...more };
  ask('SaveUserMaster', { UserDTO: person });
}
