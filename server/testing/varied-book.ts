/*
 * Turns the sample book into one with enough variety that options of reports have something to
 * keep and something to leave out. Rare kinds of vouchers are first filled up with copies of
 * common ones. Then master records are changed through the store, vouchers and their entries by
 * SQL, and at last some lines are tied to earlier documents. Values are dealt out by position in a
 * list or by the remainder of an ID, not by chance. The order counts, as later steps look up
 * names, series and accounts that earlier ones have written.
 */
import { type VoucherKind, voucherKinds } from '../../src/app/core/constants/voucher-kinds.ts';
import type { Data } from '../../src/app/kit/data.ts';
import type { Book } from '../basics/store.ts';
import { later, today } from '../basics/time.ts';
import { accountGroups } from '../masters/business/groups.ts';
import { learn } from '../masters/business/lookups.ts';
import { isMoney, ledgers } from '../masters/business/program-ledgers.ts';
import { defaultLedgers } from '../masters/business/settings.ts';

/** The entry of a list for the nth record: the first for the first, and so on around. */
const turn = <T>(list: readonly T[], n: number): T => list[n % list.length];

/**
 * The keys of the row become the columns, and its values are bound in the same order. Table and
 * column names go into the text as they are, so they must come from code or from rows of the
 * database. Values must be of a kind that SQLite can bind: a boolean or an object makes the insert
 * throw.
 */
function insertInto(database: Book['database'], table: string, row: Data): void {
  const columns = Object.keys(row);
  database
    .prepare(`INSERT INTO ${table} (${columns.join()}) VALUES (${columns.map(() => '?').join()})`)
    .run(...Object.values(row));
}

/** The kind among the sample's vouchers whose copies can stand for vouchers of another one. */
function modelOf({ rows, trade, behaviour }: VoucherKind): VoucherKind {
  // Kinds with rows of items or taxes are modelled on a purchase if they buy, and otherwise on a
  // sale. The rest follow the sign of their behaviour: above zero a payment, zero or below a
  // receipt.
  if (rows === 'items' || rows === 'taxes') return voucherKinds[trade === 'buys' ? 'Purchase' : 'Sale'];
  return voucherKinds[behaviour > 0 ? 'Payment' : 'Receipt'];
}

/**
 * Writes a dozen vouchers of each kind that the sample company rarely uses: copies of others, with their goods and entries.
 * Every second one belongs to a series of its own.
 */
function complete({ database, store }: Book): void {
  // The next free ID, read anew for each record because the insert before it has moved the
  // maximum. After 40 comes 41; an empty table gives null, which counts as 0, so its first ID is
  // 1.
  const next = (table: string, id: string) =>
    Number(database.prepare(`SELECT max(${id}) AS last FROM ${table}`).get()!.last) + 1;
  const seriesOf = ({ series }: VoucherKind) => store.find('VoucherType', series)!.VoucherTypeID;
  const insert = (table: string, row: Data) => insertInto(database, table, row);

  for (const kind of Object.values(voucherKinds)) {
    const VoucherTypeID = seriesOf(kind);
    // Skipping 30 rows finds one only where there are at least 31, so a series that is used that
    // much gets neither copies nor a second series.
    if (database.prepare('SELECT 1 FROM vouchers WHERE VoucherTypeID = ? LIMIT 1 OFFSET 30').get(VoucherTypeID))
      continue;
    // The ID is left out, so that the copy is put as a new series and does not replace the one it
    // is made from.
    const { VoucherTypeID: _, ...own } = store.get('VoucherType', VoucherTypeID)!;
    const second = store.put('VoucherType', { ...own, Kind: kind.name, VoucherName: `Second ${kind.series}` });
    // The newest twelve of the model's series, or fewer if it has fewer. They are read in full
    // before the first copy is written.
    const models = database
      .prepare('SELECT * FROM vouchers WHERE VoucherTypeID = ? ORDER BY VouDate DESC LIMIT 12')
      .all(seriesOf(modelOf(kind))) as Data[];
    // The old ID is kept as `model`, since the items, postings and bills to be copied are still
    // found by it.
    models.forEach(({ VouID: model, ...voucher }, n) => {
      const VouID = next('vouchers', 'VouID');
      // The offsets run from -4 for the first copy over -13 for the second to -103 for the
      // twelfth, which spreads them over several months.
      const VouDate = later(today(), -9 * n - 4);
      // What stands after the spread replaces the model's values. The new VouID serves as the
      // number too, so two copies never share one. Odd places go to the kind's own series and even
      // ones, the first included, to the second series.
      insert('vouchers', {
        ...voucher,
        VouID,
        VouDate,
        VouNo: VouID,
        VoucherTypeID: n % 2 ? VoucherTypeID : second.VoucherTypeID,
        VoucherType: kind.type,
      });
      // These actions are also what the messages and sign-ins are made from at the end of `vary`.
      insert('actions', { VouID, At: `${VouDate}T12:00:00`, Action: 'Saved', Person: 'Somebody', Remarks: '' });
      for (const item of database.prepare('SELECT * FROM items WHERE VouID = ?').all(model) as Data[]) {
        const BillingID = next('items', 'BillingID');
        // An item carries its BillingID in a column and again within its data. Both must change
        // together, or the copy would still name the model's line.
        insert('items', { ...item, VouID, BillingID, data: JSON.stringify({ ...JSON.parse(item.data), BillingID }) });
        // Two of them move nothing.
        if (!kind.stock || n % 5 === 3) continue;
        // `item.BillingID` is the line of the model, by which its movements are found; the plain
        // BillingID written into them is that of the copy.
        for (const moved of database.prepare('SELECT * FROM movements WHERE BillingID = ?').all(item.BillingID))
          insert('movements', { ...moved, VouID, BillingID, VouDate, MovementID: next('movements', 'MovementID') });
      }
      // This leaves only the current voucher, not the loop over kinds. Kinds that stay out of the
      // ledger, or are post-dated, get neither postings nor bills.
      if (!kind.ledger || kind.postDated) return;
      for (const posting of database.prepare('SELECT * FROM postings WHERE VouID = ?').all(model))
        insert('postings', { ...posting, VouID, VouDate, PostingID: next('postings', 'PostingID') });
      for (const bill of database.prepare('SELECT * FROM bills WHERE VouID = ?').all(model)) {
        // A bill that points to its own voucher must point to the copy, while one that settles
        // another voucher goes on settling it. With model 50 copied to 90, a reference to 50
        // becomes 90, and one to 30 stays 30.
        const RefVouID = bill.RefVouID === model ? VouID : bill.RefVouID;
        insert('bills', { ...bill, VouID, RefVouID, VouDate, DueDate: VouDate, BillID: next('bills', 'BillID') });
      }
    });
  }
}

/**
 * Gives the sample company two of everything that a report can ask for: a second company, goods with categories, parties in
 * other countries, vouchers with a lorry. Whatever an option leaves out, something else remains.
 */
export function vary(book: Book): void {
  const { database, store } = book;
  // Comes first, so that the changes below reach the copies as well, and because the series
  // "Second Sales Order", asked for further down, is made here.
  complete(book);
  // The same lists serve to enter the names and to deal them out below, so a name that is dealt
  // out can also be found in the store.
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
  // Must precede the dealing out: the ComboIDs of subgroups, batch categories and the like are
  // looked up later without a check for a missing one.
  for (const [kind, names] of Object.entries(lists)) for (const name of names) learn(store, { [kind]: name });
  // The second company takes its first year from the first one and shares location 1 with it.
  store.put('Company', { CompanyID: 2, CompanyName: 'Kurinji Traders', FirstYear: store.get('Company', 1)!.FirstYear });
  store.put('LocationCompany', { LocationCompanyName: 'Kurinji Traders', CompanyID: 2, LocationID: 1 });
  store.put('User', { UserID: 1, ...store.get('User', 1), IsSalesPerson: true });
  for (const TransportName of ['Vaigai Parcel Service', 'Kaveri Lorries'])
    if (!store.find('Transport', TransportName)) store.put('Transport', { TransportName });

  const prices = ['Dealers', 'Hotels'].map((PricelistName) => store.put('PriceList', { PricelistName }).PricelistID);
  const price = {
    SNo: 1,
    ProductID: 1,
    GroupID: 0,
    CategoryID: 0,
    BrandID: 0,
    ApplicableOn: 'MRP',
    Method: 'RATE',
    Rate: 9,
  };
  // Only the first of the two price lists gets a row here; the other is added without one.
  insertInto(database, 'price_rows', { PricelistID: prices[0], ...price });

  store.list('Account').forEach((account, n) => {
    // Accounts without an address stay as they are, but n counts them too, so the values need not
    // alternate strictly among those that are changed.
    if (!account.Addresses?.length) return;
    const { Country, Zone, Grade, Industry, Subgroup } = lists;
    account.Addresses[0] = {
      ...account.Addresses[0],
      Country: turn(Country, n),
      State: turn(['Tamil Nadu', 'Kerala'], n),
      Zone: turn(Zone, n),
      TransportName: turn(['Vaigai Parcel Service', 'Kaveri Lorries'], n),
    };
    const SubgroupID = store.find('Subgroup', turn(Subgroup, n))!.ComboID;
    // Lists of two and of three entries run side by side, so types and salespersons meet in six
    // combinations before they repeat. Where n is divisible by 5, the spread of 0 adds nothing and
    // no date is set. Otherwise the offset lies between -5 and -54: n = 1 gives -22, and n = 3
    // gives -6, as 51 leaves 1.
    store.put('Account', {
      ...account,
      AccountType: turn(['GENERAL', 'CASH', 'LEAD'], n),
      SalesPersonUserID: turn([1, 2], n),
      PricelistID: turn(prices, n),
      Detail: {
        ...account.Detail,
        Grade: turn(Grade, n),
        Industry: turn(Industry, n),
        ...(n % 5 && { DateOfIncorporation: later(today(), -5 - ((n * 17) % 50)) }),
      },
      Subgroups: [{ SubgroupID }],
    });
  });

  const divisions = ['Wiring', 'Lighting'].map((DivisionName) => store.put('Division', { DivisionName }).DivisionID);
  const settings = store.get('Setting', 1)!;
  // Both levels are spread first, so that the other settings stay as they were and only these two
  // are switched on.
  store.put('Setting', {
    ...settings,
    Company: { ...settings.Company, EnableMultipleUnit: true, GrossWeightRequired: true },
  });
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
    // Different divisors mix the traits. Product 4 is tracked, batchwise and has an expiry date;
    // product 10 is batchwise too, with a manufacturing date and a second unit of 12, but no
    // expiry date. Expiry falls only on batchwise goods, as what is divisible by 4 is also even.
    // Products at odd places keep their own type.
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
      HasMfgDate: !(n % 5),
      HasExpiryDate: !(n % 4),
      Units: n % 5 ? product.Units : [{ ProductUnitID: 1 }, { ProductUnitID: 2, UnitID: 5, Conversion: 12 }],
      DivisionID: turn(divisions, n),
      GSTClassID: turn(store.list('GSTClass'), n).GSTClassID,
      Details: [detail],
    });
  });

  const dollar = store.put('Currency', { CurrencyName: 'US Dollar', CurrencySymbol: '$', DefaultRate: 83 });
  // Read in the order of their IDs, so that a voucher's place, and with it the values it gets,
  // does not depend on how the table happens to be walked through.
  const vouchers = database.prepare('SELECT VouID, data FROM vouchers ORDER BY VouID').all() as Data[];
  const update = database.prepare(
    'UPDATE vouchers SET data = ?, LocationID = ?, SalesPersonUserID = ? WHERE VouID = ?',
  );
  vouchers.forEach(({ VouID, data }, n) => {
    // The three nested records are taken out to be extended one by one; whatever else the data
    // holds passes on unchanged.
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
        VehicleNo: turn(['TN 58 A 1', 'TN 58 A 2'], n),
        LRNo: turn(['LR 1', ''], n),
        PONo: `PO ${n}`,
        Reference: `Call ${n}`,
      },
    };
    // Two of three vouchers stay at location 1 and the third goes to 2. Movements take over this
    // column further down, so the location must be set before that.
    update.run(JSON.stringify(changed), turn([1, 1, 2], n), turn([1, 2], n), VouID);
  });
  // Some bills were paid at once, and something was paid in advance with an order.
  database.exec(`
    UPDATE postings SET AccountID = 1 FROM vouchers
      WHERE vouchers.VouID = postings.VouID AND postings.AccountID = vouchers.AccountID
        AND (VoucherType = 'Sale' AND vouchers.VouID % 3 = 0 OR vouchers.VouID IN (
          SELECT VouID FROM (SELECT VouID, max(VouDate) FROM vouchers
            WHERE VoucherType IN ('Purchase', 'Sale Return', 'Purchase Return') AND CompanyID = 1 GROUP BY VoucherType)));
    UPDATE vouchers SET SourceVouID = (
        SELECT VouID FROM vouchers WHERE VoucherType = 'Sale Order' AND CompanyID = 1 ORDER BY VouDate DESC LIMIT 1)
      WHERE VouID = (SELECT min(VouID) FROM vouchers WHERE VoucherType = 'Receipt');
    UPDATE postings SET AccountID = 1
      WHERE AccountID <> 1 AND Debit > 0 AND VouID = (SELECT min(VouID) FROM vouchers WHERE VoucherType = 'Receipt')`);
  for (const account of store.list('Account').filter(isMoney))
    store.put('Account', { ...account, Detail: { ...account.Detail, DepreciationRate: 10 } });
  const contracts = [101, 102, 104].map((AccountID, n) =>
    store.put('Contract', { ContractName: `Service ${n}`, AccountID, SalesPersonUserID: turn([1, 2], n) }),
  );
  // The charges go round the three contracts: the first to that of account 101, the next to 102,
  // then 104, and the fourth to 101 again.
  store.list('ContractRecurrence').forEach((charge, n) => {
    store.put('ContractRecurrence', { ...charge, ContractID: turn(contracts, n).ContractID });
  });
  const retailers = store.put('AccountGroup', { GroupName: 'Retailers', ParentGroupID: accountGroups.customers });
  const makers = store.put('AccountGroup', { GroupName: 'Makers', ParentGroupID: accountGroups.vendors });
  // The first two names are income and the last two expenses, each in a group of its own. Their
  // accounts receive postings of journals in the SQL below.
  const [commission, interest, tea, fuel] = ['Commission', 'Interest', 'Tea', 'Fuel'].map((AccountName, n) => {
    const ParentGroupID = n < 2 ? accountGroups.income : accountGroups.expenses;
    const { GroupID } = store.put('AccountGroup', { GroupName: `${AccountName} And More`, ParentGroupID });
    return store.put('Account', { AccountName, GroupID }).AccountID;
  });
  const imports = store.put('Account', { AccountName: 'Imports', GroupID: accountGroups.purchase });
  const scrap = store.put('Account', { AccountName: 'Scrap Sales', GroupID: accountGroups.sales });
  // Listed anew, so that what was put into the accounts above is carried along. Only those at odd
  // places move into the new groups, which leaves others directly under customers and vendors. An
  // even place gives 0 and a foreign group undefined, and both mean no move.
  store.list('Account').forEach((account, n) => {
    const group = n % 2 && { [accountGroups.customers]: retailers, [accountGroups.vendors]: makers }[account.GroupID];
    if (group) store.put('Account', { ...account, GroupID: group.GroupID });
  });
  store.list('Product').forEach(({ ProductID }, n) => {
    // Must return before n is divided by 3: only a whole number picks an entry from a list.
    // Product 0 gets Fresh and Red, product 3 Old and Blue, product 6 Fresh and Red again.
    if (n % 3) return;
    const entry = (kind: 'BatchCategory' | 'Matrix1') => store.find(kind, turn(lists[kind], n / 3))!.ComboID;
    const batch = {
      BatchName: `B ${n}`,
      ProductID,
      Expiry: '2030-01-31',
      BatchCategoryID: entry('BatchCategory'),
      Matrix1: entry('Matrix1'),
      Locked: !(n % 2),
      OfferDiscount: n % 8,
    };
    // A remainder counts as true unless it is 0, so movements of vouchers whose ID is divisible by
    // 4 keep the batch they had.
    database
      .prepare('UPDATE movements SET BatchID = ? WHERE ProductID = ? AND VouID % 4')
      .run(store.put('Batch', batch).BatchID, ProductID);
    if (!n) store.put('Document', { Owner: 'Batch 1', Picture: 'data:image/png;base64,iVBORw0KGgo=' });
    // With 5 in and 5 out in each movement, this product has moved but its balance is nil.
    if (n === 3)
      database.prepare('UPDATE movements SET QtyIn = 5, QtyOut = 5, Owned = 0 WHERE ProductID = ?').run(ProductID);
  });

  const series = (name: string) => store.find('VoucherType', name)!.VoucherTypeID;
  // Gives the text of a subquery, not an ID, so it is worked out when its statement runs. What it
  // finds therefore depends on the statements before: a sale that has become an order, was
  // cancelled or went to company 2 is passed over. Despite the name it counts from the newest:
  // place 0 is the latest voucher, 1 the one before it.
  const first = (type: string, place = 0) =>
    `(SELECT VouID FROM vouchers WHERE VoucherType = '${type}' AND CompanyID = 1 AND IsCancelled = 0 ORDER BY VouDate DESC LIMIT 1 OFFSET ${place})`;
  // Moves the newest voucher of the `money` type into the series `name`, for the account of the
  // newest `trade` bill that is still uneven, and lists that bill as outstanding with -7. If there
  // is no such bill, the join is empty and nothing changes.
  const cheque = (name: string, money: string, trade: string) => `
    UPDATE vouchers SET VoucherTypeID = ${series(name)}, AccountID = bill.AccountID,
      data = json_set(data, '$.OutstandingList', json_array(json_object('RefVouID', bill.VouID, 'Amount', -7)))
      FROM (SELECT bills.AccountID, bills.VouID FROM bills JOIN vouchers billed USING (VouID)
            WHERE billed.VoucherType = '${trade}' AND billed.CompanyID = 1 AND billed.LocationID = 1 AND bills.Debit <> bills.Credit
            ORDER BY billed.VouDate DESC LIMIT 1) AS bill
      WHERE vouchers.VouID = ${first(money)};`;
  // The statements build on one another. Companies are dealt out before movements and postings
  // copy them, and bills are evened before the cheques look for an open one. Vouchers and postings
  // choose a vendor by VouID, bills by RefVouID, so a payment's bill stays with the vendor of the
  // purchase: for purchase 30, paid by voucher 31, both its own bill and the payment's go to 201.
  database.exec(`
    UPDATE items SET data = json_set(data, '$.Custom1', iif(VouID % 2, 'Red', 'Blue'), '$.Free', BillingID % 3, '$.BatchName', iif(BillingID % 2, 'B 1', ''));
    -- Three vendors share what was bought.
    ${['vouchers', 'postings'].map((table) => `UPDATE ${table} SET AccountID = 201 + VouID % 3 WHERE AccountID BETWEEN 201 AND 299;`).join('\n')}
    UPDATE bills SET AccountID = 201 + RefVouID % 3 WHERE AccountID BETWEEN 201 AND 299;

    -- Each company has vouchers.
    UPDATE vouchers SET CompanyID = 2 WHERE VouID % 11 = 0 OR VouID IN (${first('Purchase', 2)}, ${first('Payment', 2)});
    UPDATE postings SET CompanyID = 2 WHERE VouID IN (SELECT VouID FROM vouchers WHERE CompanyID = 2);
    UPDATE movements SET CompanyID = 2 WHERE VouID IN (SELECT VouID FROM vouchers WHERE CompanyID = 2);
    UPDATE movements SET LocationID = (SELECT LocationID FROM vouchers WHERE vouchers.VouID = movements.VouID),
      WarehouseID = 1 + VouID % 2;
    UPDATE actions SET UserID = 1 + VouID % 2;

    -- One more order in seven, for either company.
    UPDATE vouchers SET VoucherType = 'Sale Order', VoucherTypeID = ${series('Second Sales Order')}
      WHERE VoucherType = 'Sale' AND VouID % 7 = 0;
    DELETE FROM movements WHERE VouID IN (SELECT VouID FROM vouchers WHERE VoucherType = 'Sale Order');
    DELETE FROM postings WHERE VouID IN (SELECT VouID FROM vouchers WHERE VoucherType = 'Sale Order');
    DELETE FROM bills WHERE VouID IN (SELECT VouID FROM vouchers WHERE VoucherType = 'Sale Order');

    -- Some were cancelled.
    UPDATE vouchers SET IsCancelled = 1 WHERE VouID % 13 = 0 AND VoucherType IN ('Sale', 'Sale Order');

    -- Another series, another ledger, a bill of goods that had left, one without goods, and one order that is done.
    UPDATE vouchers SET VoucherTypeID = ${series('Counter Sale')} WHERE VoucherType = 'Sale' AND VouID % 5 = 0;
    UPDATE postings SET AccountID = ${scrap.AccountID} WHERE AccountID = ${ledgers.sales} AND VouID % 5 = 1;
    UPDATE postings SET AccountID = ${imports.AccountID} WHERE AccountID = ${ledgers.purchase} AND VouID % 5 = 1;
    UPDATE items SET data = json_set(items.data, '$.TradingAccountID', iif(VoucherType LIKE 'Purchase%', ${imports.AccountID}, ${scrap.AccountID}))
      FROM vouchers WHERE vouchers.VouID = items.VouID AND items.VouID % 5 = 1;
    UPDATE items SET RefBillingID = (SELECT BillingID FROM items WHERE VouID = ${first('Sale Challan')})
      WHERE VouID = ${first('Sale')} AND SNo = 1;
    DELETE FROM movements WHERE VouID = ${first('Sale', 1)};
    DELETE FROM movements WHERE VouID = ${first('Purchase', 1)};
    UPDATE items SET Qty = 0, data = json_set(data, '$.Free', 0) WHERE VouID IN (${first('Sale Order')}, ${first('Purchase Order')});
    UPDATE vouchers SET VoucherType = 'Stock Transfer', VoucherTypeID = ${series('Stock Transfer')}
      WHERE VouID = ${first('Sale', 2)};
    UPDATE vouchers SET VoucherType = 'Journal', VoucherTypeID = ${series('Journal')} WHERE VouID = ${first('Contra')};

    -- Bills that are due later, that were paid in part, and money that was paid for none.
    UPDATE bills SET DueDate = date(VouDate, '+' || (VouID % 60) || ' days');
    UPDATE bills SET DueDate = '9999-01-01' WHERE AccountID IN (101, 201);
    UPDATE postings SET Debit = 10, Credit = 10 WHERE AccountID = 102;
    UPDATE bills SET Credit = Credit / 2 WHERE RefVouID <> VouID AND VouID % 3 = 0;
    UPDATE bills SET RefVouID = VouID, RefType = 'OA' WHERE RefVouID <> VouID AND VouID % 3 = 1;

    -- Some goods are new.
    UPDATE movements SET VouDate = iif(ProductID % 20 = 9, '${later(today(), -30)}', '${later(today(), -10)}') WHERE ProductID % 10 = 9;

    -- Journals are about cheques that came back, and about what was earned and spent.
    UPDATE vouchers SET data = json_set(data, '$.TDTO.IsChequeReturn', json('true')) WHERE VoucherType = 'Journal';
    UPDATE postings SET AccountID = CASE PostingID % 8 WHEN 0 THEN ${commission} WHEN 1 THEN ${interest} WHEN 2 THEN ${tea}
      WHEN 3 THEN ${fuel} ELSE AccountID END WHERE VouID IN (SELECT VouID FROM vouchers WHERE VoucherType = 'Journal');

    -- Tax was held back from payments, and customers got letters.
    UPDATE postings SET AccountID = ${defaultLedgers(store).TDS}
      WHERE AccountID IN (11, 12) AND VouID IN (SELECT VouID FROM vouchers WHERE VoucherType IN ('Payment', 'Debit Note')) AND PostingID % 3 = 0;
    INSERT INTO messages (At, Way, CompanyID, UserID, Person, VouID, Receiver, Address, Subject, Message)
      SELECT At, iif(ActionID % 2, 'Email', 'SMS'), 1 + (ActionID % 7 = 0), 1 + (ActionID % 4 > 1), Person, VouID, 'Somebody',
        'office@example.in', 'Invoice', 'Dear customer' FROM actions WHERE ActionID % 5 = 0;
    INSERT INTO sign_ins (At, UserID, Person, Workstation) SELECT At, 1 + ActionID % 2, Person, 'Counter' FROM actions
      WHERE ActionID % 9 = 0;

    -- Some parties are even.
    UPDATE bills SET Debit = 10, Credit = 10 WHERE AccountID IN (104, 203);

    -- Cheques of a later date are at hand for a bill of a customer and one of ours.
    ${cheque('PDC Receipt', 'Receipt', 'Sale')}
    ${cheque('PDC Payment', 'Payment', 'Purchase')}`);
  // Runs after the SQL above, which settles company, type and cancellation. Orders take the even
  // places among purchase lines and challans the odd ones, so the last call does not overwrite the
  // links of the one before it.
  for (const company of [1, 2]) {
    bill(database, company, 'Sale Order', 'Sale', 0);
    bill(database, company, 'Purchase Order', 'Purchase', 0);
    bill(database, company, 'Purchase Challan', 'Purchase', 1);
  }
}

/** Has every second line of some bills come from an earlier document, at another rate. */
function bill(database: Book['database'], company: number, source: string, type: string, odd: 0 | 1): void {
  // The direction is put into the text because SQL cannot bind a keyword; the type and the company
  // are bound as values.
  const lines = (type: string, order: string) =>
    database
      .prepare(
        `SELECT BillingID FROM items JOIN vouchers USING (VouID)
         WHERE VoucherType = ? AND CompanyID = ? AND NOT IsCancelled ORDER BY VouDate ${order}`,
      )
      .all(type, company);
  // Up to four of the oldest lines serve as sources, and they are used again and again.
  const before = lines(source, 'ASC').slice(0, 4);
  // The parameter ?1 is used twice, since the reference stands both in a column and within the
  // data, and the two have to agree.
  const take = database.prepare(
    "UPDATE items SET RefBillingID = ?1, data = json_set(data, '$.RefBillingID', ?1, '$.Rate', 3) WHERE BillingID = ?2",
  );
  // Passes over the six newest lines and takes up to sixty after them. With six lines or fewer
  // nothing is tied.
  const billed = lines(type, 'DESC').slice(6, 66);
  billed.forEach(({ BillingID }, n) => {
    // Without a source the remainder by 0 would pick no entry, and reading its BillingID would
    // throw. With four sources and `odd` 0, the places 0, 2 and 4 take the sources 0, 2 and 0;
    // with `odd` 1, places 1 and 3 take 1 and 3.
    if (before.length && n % 2 === odd) take.run(turn(before, n).BillingID, BillingID);
  });
}
