import { afterAll, expect, test } from 'vitest';
import { idOf, type Screen } from '../../src/app/core/constants/screens.ts';
import { isRemaking, voucherKinds } from '../../src/app/core/constants/voucher-kinds.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { isUsed } from '../masters/business/references.ts';
import { locationCompanyOf } from '../masters/parties/company.ts';
import { startClerk } from '../testing/clerk.ts';
import { reportNames } from './all-reports.ts';
import { neverKept } from './trade/voucher-log.ts';

// Whatever was written, and then deleted, cancelled or merged, leaves nothing behind at which a report stumbles.
const { ask, database, one, store, type, stop } = await startClerk();
afterAll(stop);

let count = 0;

/** Masters that somebody enters and takes away again, by their kind. */
interface Masters {
  Product: number;
  /** Goods that are kept in batches. */
  Tracked: number;
  Customer: number;
  Vendor: number;
  Warehouse: number;
  Location: number;
  SalesPerson: number;
  Transport: number;
}

async function enterMasters(): Promise<Masters> {
  const name = `Passing ${++count}`;
  const saved = async (operation: string, kind: string, own: string, body: Data): Promise<number> => {
    const reply = await ask(operation, body);
    expect([own, reply.Message ?? reply]).toEqual([own, '']);
    return Number(database.prepare('SELECT id FROM records WHERE kind = ? AND name = ?').get(kind, own)!.id);
  };
  const product = (ProductName: string, ProductType: string) => {
    const rates = { PurchaseRate: 60, CostRate: 60, SalesRate: 100, MRP: 150 };
    const PMDTO = { ProductName, PrintName: ProductName, ProductType, GroupName: name, UnitID: 1, GSTClassID: 4 };
    return saved('SaveProduct', 'Product', ProductName, {
      PMDTO: { ...PMDTO, HSNCode: '85365090', BrandName: name, CategoryName: name },
      PUJSON: JSON.stringify([{ ProductUnitID: 1, UnitID: 1, Unit: 1, Conversion: 1, ...rates }]),
      PULJSON: JSON.stringify([{ LocationID: 1, ProductUnitID: 1, ...rates }]),
      PDJSON: '[]',
    });
  };
  const party = (AccountName: string, GroupID: number) =>
    saved('SaveAccountMaster', 'Account', AccountName, {
      AMDTO: { AccountName, PrintName: AccountName, GroupID, AccountType: 'GENERAL', IsBillwiseOn: true },
      ADDTO: {},
      AADTO: { City: name, State: 'Tamil Nadu', Country: 'India' },
      SaveAll: true,
    });
  return {
    Product: await product(name, 'GENERAL'),
    Tracked: await product(`${name} In Batches`, 'MANUAL TRACKING'),
    Customer: await party(`${name} Stores`, 22),
    Vendor: await party(`${name} Works`, 25),
    Warehouse: await saved('SaveWarehouse', 'Warehouse', name, { WarehouseDTO: { WarehouseName: name } }),
    Location: await saved('SaveLocation', 'Location', name, {
      LMDTO: { LocationName: name, State: 'Tamil Nadu', Country: 'India' },
    }),
    SalesPerson: await saved('SaveUserMaster', 'User', name, {
      UserDTO: { UserName: name, IsSalesPerson: true },
      IsFromSalesperson: true,
    }),
    Transport: await saved('SaveTransport', 'Transport', name, { TransportDTO: { TransportName: name } }),
  };
}

/** Writes a voucher of every kind about these masters, purchases first, and pays the bills among them. Answers their ids. */
async function writeVouchers(masters: Masters): Promise<number[]> {
  const written: number[] = [];
  const save = async (name: string, body: Data): Promise<void> => {
    const { Message, Transaction } = await ask('SaveVoucher', body);
    expect([name, Message]).toEqual([name, '']);
    written.push(Transaction.VouID);
  };
  const kinds = Object.values(voucherKinds).filter(
    ({ name, rows, opening }) => rows === 'items' && !opening && name !== 'Location Inward',
  );
  for (const kind of [...kinds].sort((one, other) => one.behaviour - other.behaviour)) {
    const party = kind.internal ? 0 : kind.trade === 'buys' ? masters.Vendor : masters.Customer;
    const own = isRemaking(kind) && { InwardOutward: 'Inward' as const, CountedQty: 50 };
    const goods = kind.name === 'Physical Stock' ? [masters.Product] : [masters.Product, masters.Tracked];
    // What comes in is enough for all that leaves.
    const Qty = kind.behaviour < 0 ? 20 : 2;
    const body = await type(kind.series, party, {
      // What is made is made of the other goods.
      goods: goods.map((ProductID, index) => [ProductID, Qty, { ...own, ListName: kind.parts?.[index] }]),
      header: { SalesPersonUserID: masters.SalesPerson, DocNo: `D ${count}` },
      bill: { LocationTransferID: locationCompanyOf(store, { CompanyID: 1, LocationID: masters.Location }) },
      details: { FromWarehouseID: masters.Warehouse, ToWarehouseID: 1, TransportID: masters.Transport },
    });
    const BillingID = body.BDList[1]?.BillingID;
    const batch = store.list('Batch').find(({ ProductID }) => ProductID === masters.Tracked);
    const split = { BillingID, ProductID: masters.Tracked, BatchName: 'A', PurchaseRate: 60, ...batch, Qty };
    await save(kind.name, { ...body, BatchInwardJSON: BillingID ? [split] : [] });
  }
  const RefVouID = one(`SELECT max(RefVouID) FROM bills WHERE Debit > 100 AND AccountID = ${masters.Customer}`);
  const bill = { RefType: 'AR', LedgerSNo: '1', RefVouID, Amount: -100 };
  for (const name of ['Receipt', 'PDC Receipt', 'Payment'] as const) {
    const party = name === 'Payment' ? masters.Vendor : masters.Customer;
    const header = { ContraID: 9, Amount: 100, SalesPersonUserID: masters.SalesPerson };
    const body = await type(voucherKinds[name].series, party, { header });
    await save(name, { ...body, ListOfOutstandingsDTO: name === 'Receipt' ? [bill] : [] });
  }
  return written;
}

const reasonOf = (reply: any): string => (typeof reply === 'string' ? reply : (reply.Message ?? ''));

/**
 * Ends vouchers, the newest first, because others may go on with the older ones. Masters that were merged have been counted twice: the
 * person is asked about it, and says yes.
 */
async function endVouchers(operation: 'DeleteVoucher' | 'CancelVoucher', vouchers: readonly number[]): Promise<void> {
  for (const VouID of vouchers.toReversed()) {
    const first = await ask(operation, { VouID });
    const done = reasonOf(first.AsksFirst ? await ask(operation, { VouID, Agreed: [first.Message] }) : first);
    expect([VouID, done]).toEqual([VouID, operation === 'DeleteVoucher' ? 'Voucher Deleted Successfully.' : '']);
  }
}

async function deleteMasters(masters: Masters): Promise<void> {
  const deletions: [operation: string, body: Data][] = [
    ['DeleteProduct', { PMDTO: { ProductID: masters.Product } }],
    ['DeleteProduct', { PMDTO: { ProductID: masters.Tracked } }],
    ['DeleteAccount', { AMDTO: { AccountID: masters.Customer } }],
    ['DeleteAccount', { AMDTO: { AccountID: masters.Vendor } }],
    ['DeleteWarehouse', { WarehouseID: masters.Warehouse }],
    ['DeleteLocation', { IDFieldValue: masters.Location }],
    ['DeleteUserMaster', { IDFieldValue: masters.SalesPerson }],
    ['DeleteTransport', { TransportID: masters.Transport }],
  ];
  for (const [operation, body] of deletions)
    expect([operation, reasonOf(await ask(operation, body))]).toEqual([operation, '']);
}

/** Folds these masters into others that stay, and are named from then on wherever the first were. */
async function mergeMasters(masters: Masters): Promise<void> {
  const battery = store.find('Product', 'Tubular Battery 150 Ah')!.ProductID;
  const merges: [ComboType: string, kind: string, from: number, to: number][] = [
    ['Product', 'Product', masters.Product, 1],
    ['Product', 'Product', masters.Tracked, battery],
    ['AccountName', 'Account', masters.Customer, 101],
    ['AccountName', 'Account', masters.Vendor, 201],
    ['Warehouse', 'Warehouse', masters.Warehouse, 1],
    ['SalesPerson', 'User', masters.SalesPerson, 2],
    ['Transport', 'Transport', masters.Transport, 1],
  ];
  for (const [ComboType, kind, MergeFromID, MergeToID] of merges) {
    const gone = store.get(kind, MergeFromID)!;
    const done = reasonOf(await ask('MergeEntries', { ComboType, MergeFromID, MergeToID }));
    expect([ComboType, done, isUsed(database, kind, gone)]).toEqual([ComboType, '', false]);
  }
}

const or = <T>(entries: T[]): (T | undefined)[] => (entries.length ? entries : [undefined]);

/** Opens every report in each of its forms, and answers what did not open. */
async function stumbled(): Promise<string[]> {
  const wrong: string[] = [];
  const analyses: Screen[] = ['AccountWiseNormal', 'ProductGroupWiseWithAccount'];
  for (const name of [...reportNames, ...analyses]) {
    if (Object.hasOwn(neverKept, name)) continue;
    const ScreenID = idOf(name);
    const { RDTO, RegDTO } = await ask('LoadReportComboValues', { ScreenID, RptDTO: {} });
    const AccountIDs = name === 'Ledger' ? '101,201' : '';
    for (const RegisterType of or(RegDTO.RegisterTypeCombo))
      for (const Status_Sort of or(RegDTO.StatusCombo))
        for (const SummaryOn of or(RegDTO.SummaryCombo)) {
          const RptDTO = { ...RDTO, RegisterType, Status_Sort, SummaryOn, AccountIDs };
          const { Message } = await ask('report', { ScreenID, RptDTO });
          if (Message) wrong.push([name, RegisterType, Status_Sort, SummaryOn, Message].filter(Boolean).join(', '));
        }
  }
  return wrong;
}

test.each<[what: string, end: (masters: Masters, vouchers: number[]) => Promise<void>]>([
  [
    'vouchers that were deleted, and then their masters',
    async (masters, vouchers) => {
      await endVouchers('DeleteVoucher', vouchers);
      await deleteMasters(masters);
    },
  ],
  [
    'vouchers that were cancelled, and merged masters',
    async (masters, vouchers) => {
      await endVouchers('CancelVoucher', vouchers);
      await mergeMasters(masters);
    },
  ],
  ['merged masters', mergeMasters],
  [
    'merged masters, and then their vouchers',
    async (masters, vouchers) => {
      await mergeMasters(masters);
      await endVouchers('DeleteVoucher', vouchers);
    },
  ],
])('every report opens after %s', async (_, end) => {
  const masters = await enterMasters();
  await end(masters, await writeVouchers(masters));
  expect(await stumbled()).toEqual([]);
  const shelf = 'CompanyID, ProductID, BatchID, LocationID, WarehouseID';
  expect(one(`SELECT count(*) FROM (SELECT ${shelf} FROM lying EXCEPT SELECT ${shelf} FROM movements)`)).toBe(0);
});
