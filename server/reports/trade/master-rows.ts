import type { Data } from '../../../src/app/kit/data.ts';
import type { Context } from '../../basics/context.ts';
import { detailsShown } from '../../masters/goods/products.ts';
import { mainAddress } from '../../masters/parties/addresses.ts';

/*
 * Masters as their lists show them. Some columns look an id up in a list; a name in the place of an id is shown as it stands.
 */

/** What the account list shows of an account beside what every report knows of it. */
export function accountRow(account: Data): Data {
  const { Detail = {}, Contacts = [], Login, Addresses: _, Banks: __, Subgroups: ___, ...own } = account;
  const { AccountPassword: ____, Grade, Industry, Referral, TaxcodeID, ...details } = Detail;
  const { ContactPerson, BirthDate, AnniversaryDate, SpouseName, Remarks, PhoneNo, MobileNo, EMail } =
    Contacts[0] ?? {};
  const address = mainAddress(account);
  return {
    ...own,
    ...details,
    AddressType: address.AddressType,
    LocationName: address.LocationName,
    DoorNo: address.DoorNo,
    StreetID: address.Street,
    Address1: address.Address1,
    Address2: address.Address2,
    Address3: address.Address3,
    Address4: address.Address4,
    AreaID: address.Area,
    CityID: address.City,
    PostalCodeID: address.PostalCode,
    StateID: address.State,
    CountryID: address.Country,
    ZoneID: address.Zone,
    AddressContactPerson: address.ContactPerson,
    AddressPhoneNo: address.PhoneNo,
    AddressMobileNo: address.MobileNo,
    AddressEmail: address.EMail,
    FaxNo: address.FaxNo,
    Website: address.Website,
    TransportID: address.TransportName,
    TransportMark: address.TransportMark,
    GradeID: Grade,
    IndustryID: Industry,
    ReferralID: Referral,
    TaxCodeID: TaxcodeID,
    PriceListID: own.PricelistID,
    SalesCommission: own.EmployeeCommission,
    ListInCrDrNotes: own.ListInDrCrNotes,
    AccountUserName: Login,
    ContactPerson,
    BirthDate,
    AnniversaryDate,
    SpouseName,
    ContactRemarks: Remarks,
    PhoneNo: PhoneNo || address.PhoneNo,
    MobileNo: MobileNo || address.MobileNo,
    Email: EMail || address.EMail,
  };
}

/** What the product lists show of a product at a location beside what every report knows of it. */
export function productRow({ store, place }: Context, product: Data): Data {
  const { Units: _, Rates: __, Details: ___, ...own } = product;
  const here = detailsShown(product, place.LocationID);
  return {
    ...own,
    GSTClass: own.GSTClassID,
    AddToDashboard: own.IsFavorite,
    StopTransaction: own.StopTransactions,
    IsInActive: own.IsInActive || !!here.IsInactive,
    MinQty: here.MinQty,
    MaxQty: here.MaxQty,
    ReorderQty: here.ReOrderQty,
    ReorderQtyLeadTime: here.ReOrderQtyLeadTime,
    MinWarehouseQty: here.MinWarehouseQty,
    InwardWarehouse: here.InwardWarehouseID,
    OutwardWarehouse: here.OutwardWarehouseID,
    PreferedVendorID: here.SupplierAccountID,
    PreferedVendor: store.get('Account', here.SupplierAccountID)?.AccountName,
    Dis_1: here.DiscountRate,
    Dis_2: here.SchemeRate,
    MaxDiscount: here.MaxDiscountRate,
  };
}
