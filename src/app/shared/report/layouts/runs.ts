import { on } from '../conditions.ts';
import { where } from '../layout.ts';

/** Where something happened. The columns show only where a report tells of several companies or locations. */
export const place = ['Company@ShowCompany', 'Location@ShowLocation'] as const;

/** What people ask for one by one beside an open bill. */
export const besideBills = [
  where(on('ShowAliasName'), 'AliasName'),
  where(on('ShowPhoneDetails'), 'PhoneNos'),
  where(on('ShowBillingAddress'), 'BillingAddress'),
  where(on('ShowAddressDetails'), 'AddressDetails'),
  where(on('ShowTotalQty'), 'TotalQty+'),
  where(on('ShowProductDetails'), 'ProductDetails'),
  where(on('ShowDCNo'), 'DCNo'),
  where(on('ShowPONo'), 'PONo'),
];

/** Company and location above the rows that call them by their longer names. */
export const namedPlace = ['CompanyName@ShowCompany', 'LocationName@ShowLocation'] as const;
