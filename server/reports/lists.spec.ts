import { afterAll, expect, test } from 'vitest';
import { idOf, type Screen } from '../../src/app/core/constants/screens.ts';
import { RegDTO } from '../../src/app/core/records/report-layout.ts';
import { RptDTO } from '../../src/app/core/records/report.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { noPlaces, registerOf } from '../../src/app/shared/report/kinds.ts';
import { tablesOf } from '../../src/app/shared/report/tables.ts';
import type { Context } from '../basics/context.ts';
import { startTestServer } from '../testing/server.ts';
import { rowsFor } from './all-reports.ts';
import { requestOf } from './shared/request.ts';

const { book, stop } = await startTestServer();
afterAll(stop);
const place = { CompanyID: 1, LocationID: 1, year: 2026 };
const context = { ...book, caller: { kind: 'User', id: 1 }, isAdmin: true, place, files: '' } as unknown as Context;

/** Gives fields values that are no blanks, whatever they hold. */
const filled = (names: string): Data => Object.fromEntries(names.split(/\s+/).map((name) => [name, name]));

const account = {
  ...filled('AccountName PrintName AliasName AccountType Remarks SalesPersonUserID EmployeeCommission PricelistID'),
  ...filled('IsBillwiseOn ListInDrCrNotes IsFavorite IsInActive LimitOnSinglePaymentAmount Login'),
  ...filled('CreditDaysExceed CreditLimitExceed'),
  GroupID: 22,
  Detail: {
    ...filled('GSTNo DoctorRegNo AadhaarNo TaxcodeID DLNo DLExpiry PANNo DateOfIncorporation InterestRate'),
    ...filled('DepreciationRate ProfitSharingRatio CDRate SPDRate Referral Grade Industry StopTransactions'),
    CreditDays: 30,
    CreditLimit: 5000,
  },
  Addresses: [
    {
      ...filled(
        'AddressType LocationName DoorNo Street Address1 Address2 Address3 Address4 Area City PostalCode State',
      ),
      ...filled('Country Zone ContactPerson PhoneNo MobileNo FaxNo EMail Website TransportName TransportMark'),
    },
  ],
  Contacts: [filled('ContactPerson BirthDate PhoneNo MobileNo EMail SpouseName AnniversaryDate Remarks')],
  Subgroups: [{ SubgroupID: book.store.find('Subgroup', 'Retail')!.ComboID }],
};
const product = {
  ...filled('ProductName AliasName PrintName GroupName CategoryName BrandName UnitName Decimals IsFavorite GSTClassID'),
  ...filled('HSNCode Remarks IsInActive StopTransactions Packing'),
  PurchaseRate: 1,
  CostRate: 1,
  SalesRate: 1,
  MRP: 1,
  Details: [
    {
      ...filled('MinQty MaxQty ReOrderQty ReOrderQtyLeadTime MinWarehouseQty InwardWarehouseID OutwardWarehouseID'),
      ...filled('DiscountRate SchemeRate MaxDiscountRate'),
      LocationID: 1,
      SupplierAccountID: 201,
    },
  ],
};

test.each<[Screen, string, string, Data]>([
  ['AccountList', 'Complete List', 'Account', account],
  ['AccountList', 'Address Book', 'Account', account],
  ['ProductList', 'Complete List', 'Product', product],
  ['ProductList', 'Rate List', 'Product', product],
])('%s, %s: every column tells what the master holds', (name, RegisterType, kind, master) => {
  const { store } = book;
  const stored = store.find(kind, master[`${kind}Name`]) ?? store.put(kind, master);
  const rates = { ShowPurchaseRate: true, ShowCostRate: true, ShowSalesRate: true, ShowMRP: true };
  const DTO = { ...RptDTO(), ...rates, RegisterType };
  const row = rowsFor(requestOf(name, DTO, context)).find((row) => row[`${kind}ID`] === stored[`${kind}ID`])!;
  const [screen, company] = [idOf(name), { EnablePriceList: true, EnableGST: true, EnableMultipleWarehouse: true }];
  const register = registerOf(screen, DTO, RegDTO(), company, noPlaces());
  const user = { CanViewCostRate: 1 };
  const [{ columns }] = tablesOf({ screen, title: '', DTO, RDTO: RegDTO(), register, company, user }, [row]);
  const blank = columns.filter(({ shown, field }) => shown && (row[field] === undefined || row[field] === ''));
  expect(blank.map(({ field }) => field)).toEqual([]);
});
