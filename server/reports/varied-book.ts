import type { Data } from '../../src/app/kit/data.ts';
import type { Book } from '../books.ts';
import { accountGroups } from '../masters/groups.ts';
import { learn } from '../masters/lookups.ts';
import { ledgers } from '../vouchers/ledgers.ts';

/** The entry of a list for the nth record: the first for the first, and so on around. */
const turn = <T>(list: readonly T[], n: number): T => list[n % list.length];

/**
 * Gives the sample company two of everything that a report can ask for: a second company, goods with categories, parties in
 * other countries, vouchers with a lorry. Whatever an option leaves out, something else remains.
 */
export function vary({ database, store }: Book): void {
  const lists = {
    Country: ['India', 'Sri Lanka'],
    Zone: ['North', 'South'],
    Grade: ['A', 'B'],
    Industry: ['Retail', 'Building'],
    Subgroup: ['Retail', 'Contractors'],
    ProductCategory: ['Light', 'Power'],
    ProductBrand: ['Vaigai', 'Pothigai'],
    Mfr: ['Vel Works', 'Nandi Works'],
    Drug: ['None', 'Some'],
    Packing: ['Loose', 'Boxed'],
    BatchCategory: ['Fresh', 'Old'],
    Matrix1: ['Red', 'Blue'],
    ProductSection: ['Left', 'Right'],
    ProductSubSection: ['Upper', 'Lower'],
  };
  for (const [kind, names] of Object.entries(lists)) for (const name of names) learn(store, { [kind]: name });
  store.put('Company', { CompanyID: 2, CompanyName: 'Kurinji Traders', FirstYear: store.get('Company', 1)!.FirstYear });
  store.put('LocationCompany', { LocationCompanyName: 'Kurinji Traders', CompanyID: 2, LocationID: 1 });
  store.put('User', { UserID: 1, ...store.get('User', 1), IsSalesPerson: true });
  for (const TransportName of ['Vaigai Parcel Service', 'Kaveri Lorries'])
    if (!store.find('Transport', TransportName)) store.put('Transport', { TransportName });

  store.list('Account').forEach((account, n) => {
    if (!account.Addresses?.length) return;
    const { Country, Zone, Grade, Industry, Subgroup } = lists;
    account.Addresses[0] = {
      ...account.Addresses[0],
      Country: turn(Country, n),
      Zone: turn(Zone, n),
      TransportName: turn(['Vaigai Parcel Service', 'Kaveri Lorries'], n),
    };
    const SubgroupID = store.find('Subgroup', turn(Subgroup, n))!.ComboID;
    store.put('Account', {
      ...account,
      AccountType: turn(['GENERAL', 'CASH', 'LEAD'], n),
      SalesPersonUserID: turn([1, 2], n),
      Detail: { ...account.Detail, Grade: turn(Grade, n), Industry: turn(Industry, n) },
      Subgroups: [{ SubgroupID }],
    });
  });

  const divisions = ['Wiring', 'Lighting'].map((DivisionName) => store.put('Division', { DivisionName }).DivisionID);
  const settings = store.get('Setting', 1)!;
  store.put('Setting', { ...settings, Company: { ...settings.Company, EnableMultipleUnit: true } });
  store.put('Warehouse', { ...store.get('Warehouse', 2), IsDamageWarehouse: true });
  store.put('VoucherSettings', { VoucherTypeID: 1, DetailCustom1: 'Colour' });

  store.list('Product').forEach((product, n) => {
    const detail = {
      LocationID: 1,
      ProductSection: turn(lists.ProductSection, n),
      ProductSubSection: turn(lists.ProductSubSection, n),
      SupplierAccountID: turn([201, 202], n),
      RackNo: `R${n}`,
      MinQty: 500,
      MaxQty: 900,
    };
    store.put('Product', {
      ...product,
      CategoryName: turn(lists.ProductCategory, n),
      BrandName: turn(lists.ProductBrand, n),
      Mfr: turn(lists.Mfr, n),
      Drug: turn(lists.Drug, n),
      Packing: turn(lists.Packing, n),
      ProductRegionalName: `${product.ProductName} (Tamil)`,
      ProductType: n % 2 ? product.ProductType : 'AUTO TRACKING',
      TradingAccountID: turn([2, 3], n),
      MaintainBatchwise: !(n % 2),
      HasMfgDate: !(n % 3),
      HasExpiryDate: !(n % 4),
      Units: n % 5 ? product.Units : [{ ProductUnitID: 1 }, { ProductUnitID: 2, UnitID: 5, Conversion: 12 }],
      DivisionID: turn(divisions, n),
      Details: [detail],
    });
  });

  const dollar = store.put('Currency', { CurrencyName: 'US Dollar', CurrencySymbol: '$', DefaultRate: 83 });
  const vouchers = database.prepare('SELECT VouID, data FROM vouchers ORDER BY VouID').all() as Data[];
  const update = database.prepare(
    'UPDATE vouchers SET data = ?, LocationID = ?, SalesPersonUserID = ? WHERE VouID = ?',
  );
  vouchers.forEach(({ VouID, data }, n) => {
    const { TDTO, BMDTO, BMDDTO, ...records } = JSON.parse(data);
    const changed = {
      ...records,
      TDTO: {
        ...TDTO,
        Remarks: turn(['Urgent', 'By lorry'], n),
        ...turn([{ CurrencyID: 1 }, { CurrencyID: dollar.CurrencyID, ForexRate: 83 }], n),
        ProductBrandID: turn(store.list('ProductBrand'), n).ComboID,
      },
      BMDTO: { ...BMDTO, BillType: turn(['CASH', 'CREDIT', 'OTHERS'], n), LocationTransferID: turn([1, 2], n) },
      BMDDTO: {
        ...BMDDTO,
        TransportID: turn(store.list('Transport'), n).TransportID,
        ToWarehouseID: turn([1, 2], n),
        FromWarehouseID: turn([1, 2], n),
        DeliveryMode: turn(['Take Away', 'Home Delivery', 'Dine In'], n),
        VehicleNo: turn(['TN 58 A 1', 'TN 58 A 2'], n),
        LRNo: turn(['LR 1', ''], n),
        PONo: `PO ${n}`,
        Reference: `Call ${n}`,
      },
      BMPList: [{ ModeOfPaymentID: turn(store.list('ModeOfPayment'), n).ModeOfPaymentID, Amount: 1 }],
    };
    update.run(JSON.stringify(changed), turn([1, 1, 2], n), turn([1, 2], n), VouID);
  });
  const retailers = store.put('AccountGroup', { GroupName: 'Retailers', ParentGroupID: accountGroups.customers });
  const scrap = store.put('Account', { AccountName: 'Scrap Sales', GroupID: accountGroups.sales });
  store.list('Account').forEach((account, n) => {
    if (account.GroupID === accountGroups.customers && n % 2)
      store.put('Account', { ...account, GroupID: retailers.GroupID });
  });
  store.list('Product').forEach(({ ProductID }, n) => {
    if (n % 4) return;
    const entry = (kind: 'BatchCategory' | 'Matrix1') => store.find(kind, turn(lists[kind], n / 4))!.ComboID;
    const batch = {
      BatchName: `B ${n}`,
      ProductID,
      ExpiryDate: '2030-01-31',
      BatchCategoryID: entry('BatchCategory'),
      Matrix1: entry('Matrix1'),
      Locked: !(n % 8),
      OfferDiscount: n % 8,
    };
    database
      .prepare('UPDATE movements SET BatchID = ? WHERE ProductID = ? AND VouID % 4')
      .run(store.put('Batch', batch).BatchID, ProductID);
    if (!n) store.put('Document', { Owner: 'Batch 1', Picture: 'data:image/png;base64,iVBORw0KGgo=' });
    if (n === 4)
      database.prepare('UPDATE movements SET QtyIn = 5, QtyOut = 5, Owned = 0 WHERE ProductID = ?').run(ProductID);
  });

  const { VoucherTypeID: _, ...order } = store.find('VoucherType', 'Sales Order')!;
  store.put('VoucherType', { ...order, VoucherName: 'Telephone Order' });

  const series = (name: string) => store.find('VoucherType', name)!.VoucherTypeID;
  const first = (type: string, place = 0) =>
    `(SELECT VouID FROM vouchers WHERE VoucherType = '${type}' AND CompanyID = 1 AND IsCancelled = 0 ORDER BY VouDate DESC LIMIT 1 OFFSET ${place})`;
  database.exec(`
    UPDATE items SET data = json_set(data, '$.Custom1', iif(VouID % 2, 'Red', 'Blue'));
    UPDATE vouchers SET CompanyID = 2 WHERE VouID % 11 = 0 OR VouID = (SELECT min(VouID) FROM vouchers WHERE VoucherType = 'Purchase');
    UPDATE postings SET CompanyID = 2 WHERE VouID IN (SELECT VouID FROM vouchers WHERE CompanyID = 2);
    UPDATE movements SET CompanyID = 2 WHERE VouID IN (SELECT VouID FROM vouchers WHERE CompanyID = 2);
    UPDATE movements SET LocationID = (SELECT LocationID FROM vouchers WHERE vouchers.VouID = movements.VouID),
      WarehouseID = 1 + VouID % 2;
    UPDATE actions SET UserID = 1 + VouID % 2;

    -- One more order in seven, for either company.
    UPDATE vouchers SET VoucherType = 'Sale Order', VoucherTypeID = ${series('Telephone Order')}
      WHERE VoucherType = 'Sale' AND VouID % 7 = 0;
    DELETE FROM movements WHERE VouID IN (SELECT VouID FROM vouchers WHERE VoucherType = 'Sale Order');
    DELETE FROM postings WHERE VouID IN (SELECT VouID FROM vouchers WHERE VoucherType = 'Sale Order');
    DELETE FROM bills WHERE VouID IN (SELECT VouID FROM vouchers WHERE VoucherType = 'Sale Order');

    -- Some were cancelled.
    UPDATE vouchers SET IsCancelled = 1 WHERE VouID % 13 = 0 AND VoucherType IN ('Sale', 'Sale Order');

    -- Another series, another ledger, a bill of goods that had left, one without goods, and one order that is done.
    UPDATE vouchers SET VoucherTypeID = ${series('Counter Sale')} WHERE VoucherType = 'Sale' AND VouID % 5 = 0;
    UPDATE postings SET AccountID = ${scrap.AccountID} WHERE AccountID = ${ledgers.sales} AND VouID % 5 = 1;
    UPDATE items SET RefBillingID = (SELECT BillingID FROM items WHERE VouID = ${first('Sale Challan')})
      WHERE VouID = ${first('Sale')} AND SNo = 1;
    DELETE FROM movements WHERE VouID = ${first('Sale', 1)};
    UPDATE items SET Qty = 0 WHERE VouID = ${first('Sale Order')};
    UPDATE vouchers SET VoucherType = 'Stock Transfer', VoucherTypeID = ${series('Stock Transfer')}
      WHERE VouID = ${first('Sale', 2)};
    UPDATE vouchers SET VoucherType = 'Journal', VoucherTypeID = ${series('Journal')} WHERE VouID = ${first('Contra')};

    -- Bills that are due later, that were paid in part, and money that was paid for none.
    UPDATE bills SET DueDate = date(VouDate, '+' || (VouID % 60) || ' days');
    UPDATE bills SET DueDate = '9999-01-01' WHERE AccountID = 101;
    UPDATE postings SET Debit = 10, Credit = 10 WHERE AccountID = 102;
    UPDATE bills SET Credit = Credit / 2 WHERE RefVouID <> VouID AND VouID % 3 = 0;
    UPDATE bills SET RefVouID = VouID, RefType = 'OA' WHERE RefVouID <> VouID AND VouID % 3 = 1;

    -- A cheque of a later date is at hand for a bill.
    UPDATE vouchers SET VoucherTypeID = ${series('PDC Receipt')}, AccountID = bill.AccountID,
      data = json_set(data, '$.OutstandingList', json_array(json_object('RefVouID', bill.VouID, 'Amount', -7)))
      FROM (SELECT bills.AccountID, bills.VouID FROM bills JOIN vouchers sold USING (VouID)
            WHERE sold.VoucherType = 'Sale' AND sold.CompanyID = 1 AND sold.LocationID = 1 ORDER BY sold.VouDate DESC LIMIT 1) AS bill
      WHERE vouchers.VouID = ${first('Receipt')}`);
}
