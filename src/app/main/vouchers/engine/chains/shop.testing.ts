import { TestBed } from '@angular/core/testing';
import type { DatabaseSync } from 'node:sqlite';
import { Ask } from '../../../../core/ask.ts';
import { AuthService } from '../../../../core/calls/auth-service.ts';
import { post } from '../../../../core/calls/post.ts';
import { idOf } from '../../../../core/constants/screens.ts';
import { SalesPrices } from '../../../../core/constants/vocabulary.ts';
import { AppService } from '../../../../core/session/app-service.ts';
import { Business } from '../../../../core/session/business.ts';
import { Device } from '../../../../core/session/device.ts';
import type { Data } from '../../../../kit/data.ts';
import { Messages } from '../../../../kit/dialog/messages.ts';
import { type Chain, taxations } from './mechanisms.testing.ts';
import { engageSeller, type Person, signedIn } from './people.testing.ts';

// The client is built for browsers, so the modules of Node are asked for at run time.
const { spawn } = process.getBuiltinModule('node:child_process');
const { mkdtempSync, readdirSync, rmSync } = process.getBuiltinModule('node:fs');
const { tmpdir } = process.getBuiltinModule('node:os');
const { join } = process.getBuiltinModule('node:path');
const sqlite = process.getBuiltinModule('node:sqlite');

/** A shop with a server of its own, in which a test works through the client's own engine. */
export interface Shop {
  /** What its books say, read past the server. */
  books: DatabaseSync;
  /** What the program has said since somebody looked last. */
  said: string[];
  dollar: number;
  /** A price list on which all goods cost a fifth less. */
  list: number;
  vendor: number;
  /** Somebody who is chosen by mistake, and has terms of his own. */
  stranger: number;
  /** Of which five pieces make one. */
  box: number;
  /** Who buys in a chain. */
  partyOf(chain: Chain): Promise<number>;
  goods: Record<Chain['goods'], number>;
  /** Somebody who may not change rates. */
  seller: Person;
  /** Asks the server past the engine, also when a test has ended. */
  ask(operation: string, body: Data): Promise<any>;
  close(): void;
}

/** Starts a server with the sample's books or empty ones, signs the administrator in, and enters what the bills need. */
export async function openShop(isEmpty: boolean): Promise<Shop> {
  const folder = mkdtempSync(join(tmpdir(), 'zorvik-chains-'));
  const how = isEmpty ? ['--empty'] : [];
  const server = spawn(process.execPath, ['server/main.ts', '--port', '0', '--data', folder, ...how]);
  const output = await new Promise<string>((resolve, reject) => {
    let text = '';
    const read = (part: Buffer) => {
      text += part;
      if (/http:\/\/[\w.]+:\d+/.test(text)) resolve(text);
    };
    server.stdout.on('data', read);
    server.stderr.on('data', read);
    server.once('exit', () => reject(new Error(text)));
  });
  const said: string[] = [];
  await signIn(output, said);
  if (isEmpty) await introduce(1, '33AAKFM4821P1ZX');
  await addPlaces();
  const book = readdirSync(folder).find((file) => file.endsWith('.book'))!;
  const books = new sqlite.DatabaseSync(join(folder, book), { readOnly: true });
  const close = () => {
    books.close();
    server.kill();
    rmSync(folder, { recursive: true });
  };
  const masters = await enterMasters(books);
  const app = TestBed.inject(AppService);
  return {
    books,
    said,
    ...masters,
    seller: await engageSeller(ask),
    ask: (operation, body) => post(app, operation, body),
    close,
  };
}

/** Signs in as the login page does. Boxes are answered with yes, and what they say is kept. */
async function signIn(output: string, said: string[]): Promise<void> {
  const messages = {
    alert: async (text: string) => void said.push(text),
    first: async (text: string) => void said.push(text),
    notice: () => undefined,
    remind: () => undefined,
    mention: async (text: string) => void said.push(text),
    confirm: async () => true,
    warn: async () => true,
    offer: async () => false,
  };
  TestBed.configureTestingModule({
    providers: [
      { provide: Device, useValue: { isPhone: () => false, isDesktop: () => true } },
      { provide: Messages, useValue: messages },
    ],
  });
  const [ask, app, auth] = [TestBed.inject(Ask), TestBed.inject(AppService), TestBed.inject(AuthService)];
  const [, name = '', password = ''] = /administrator\s+(\S+)\s+(\S+)/i.exec(output) ?? [];
  app.API_ENDPOINT = `${/http:\/\/[\w.]+:\d+/.exec(output)![0]}/`;
  app.BookName = (await ask(auth.GetAPIURL()))!.ReportTypeCombo[0];
  await signedIn(name, password);
  app.SetCompanyIDAndName(1, '');
  app.setLocationIDAndName(1, '');
  app.SetCompanyVariables((await ask(auth.setCompanyVariables()))!);
  await TestBed.inject(Business).renew();
}

const ask = (operation: string, body: Data): Promise<any> => post(TestBed.inject(AppService), operation, body);

/** Says of a company where it is, and what its GST number is. */
async function introduce(CompanyID: number, GSTNo: string): Promise<void> {
  const { CompanyMasterTable: CMDTO, LCMDTO } = await ask('FillCompanyMaster', { LCMDTO: { CompanyID } });
  expect(await ask('SaveCompany', { CMDTO, LCMDTO: { ...LCMDTO, State: 'Tamil Nadu', GSTNo } })).toBe('');
}

/** A branch, and a second company: they are new in the sample's books as well. */
async function addPlaces(): Promise<void> {
  const LMDTO = { LocationName: 'Branch', State: 'Tamil Nadu', Country: 'India' };
  expect(await ask('SaveLocation', { LMDTO })).toBe('');
  expect(await ask('SaveCompany', { CMDTO: { CompanyName: 'Sister Company' }, LCMDTO: {} })).toBe('');
  await introduce(2, '33AAFFM1234A1Z5');
}

/** Goes on working at another place. */
export async function goTo({ books }: Shop, place: Chain['place']): Promise<void> {
  const app = TestBed.inject(AppService);
  const branch = books.prepare("SELECT id FROM records WHERE kind = 'Location' AND name = 'Branch'").get()!.id;
  app.SetCompanyIDAndName(place === 'for another company' ? 2 : 1, '');
  app.setLocationIDAndName(place === 'at the branch' ? Number(branch) : 1, '');
  await TestBed.inject(Business).renew();
}

/** Saves a record as its master does, and answers its id. */
async function keep(books: DatabaseSync, operation: string, kind: string, name: string, body: Data): Promise<number> {
  const reply = await post(TestBed.inject(AppService), operation, body);
  expect(reply.Message ?? reply, name).toBe('');
  return Number(books.prepare('SELECT id FROM records WHERE kind = ? AND name = ?').get(kind, name)!.id);
}

/** Goods, parties and a currency whose figures can be reckoned in one's head: all goods are sold at 100 and bear 18 %. */
async function enterMasters(books: DatabaseSync): Promise<Omit<Shop, 'books' | 'said' | 'seller' | 'ask' | 'close'>> {
  const CurrencyDTO = { CurrencyName: 'US Dollar', CurrencySymbol: '$', DefaultRate: 50 };
  const dollar = await keep(books, 'SaveCurrency', 'Currency', 'US Dollar', { CurrencyDTO });
  const party = (
    AccountName: string,
    State: string,
    Country = 'India',
    GroupID = 22,
    { PricelistID = 0, ...terms }: Data = {},
  ) =>
    keep(books, 'SaveAccountMaster', 'Account', AccountName, {
      ScreenID: idOf('Customer'),
      AMDTO: { AccountName, PrintName: AccountName, GroupID, AccountType: 'GENERAL', IsBillwiseOn: true, PricelistID },
      ADDTO: terms,
      AADTO: { LocationName: 'Office', Street: 'Market Road', City: 'Town', PostalCode: '600001', State, Country },
      SaveAll: true,
    });
  const rates = { PurchaseRate: 60, CostRate: 60, SalesRate: 100, MRP: 300 };
  const units = [{ ProductUnitID: 1, UnitID: 1, Unit: 1, Conversion: 1, ...rates }];
  const product = (ProductName: string, more: Data = {}, boxes: Data[] = []) =>
    keep(books, 'SaveProduct', 'Product', ProductName, {
      PMDTO: {
        ProductName,
        PrintName: ProductName,
        AliasName: ProductName.toUpperCase(),
        ProductType: 'GENERAL',
        HSNCode: '85365090',
        GroupName: 'Chains',
        UnitID: 1,
        GSTClassID: 4,
        ...more,
      },
      PDJSON: '[]',
      PUJSON: JSON.stringify([...units, ...boxes]),
      PULJSON: JSON.stringify([{ LocationID: 1, ProductUnitID: 1, ...rates }]),
    });
  await set('GlobalCompanySettings', 'EnableMultipleUnit', true);
  await set('GlobalCompanySettings', 'EnableMultipleWarehouse', true);
  await keep(books, 'SaveWarehouse', 'Warehouse', 'Depot', { WarehouseDTO: { WarehouseName: 'Depot' } });
  // A chain says by itself which rates hold the tax.
  await set('GlobalCompanySettings', 'SalesPrices', SalesPrices.PlusTax);
  for (const series of [1, 2, 3, 4, 6, 9, 10, 11, 13]) await set('VoucherSettings', 'FreeQtyRequired', true, series);
  const box = Number(books.prepare("SELECT id FROM records WHERE kind = 'UnitName' AND name = 'BOX'").get()!.id);
  const boxes = [{ UnitID: box, ParentUnitID: 1, Unit: 5, SalesRate: 100, PurchaseRate: 60 }];
  const tracked = await product('Tracked', { ProductType: 'MANUAL TRACKING' });
  const goods = {
    plain: await product('Plain'),
    'in two warehouses': await product('Spread'),
    'in batches': tracked,
    'in two batches': tracked,
    'in boxes': await product('Packed', {}, boxes),
    'in boxes and batches': await product('Packed Tracked', { ProductType: 'MANUAL TRACKING' }, boxes),
    'a service': await product('Fitting', { NoInventory: true }),
  };
  await set('GlobalCompanySettings', 'EnablePriceList', true);
  const list = await keep(books, 'SavePriceList', 'PriceList', 'Trade', {
    PLMasterDTO: { PricelistName: 'Trade', AliasName: 'T', PricelistVoucherType: 'Sale' },
    ListOfPLDetailsDTO: [...new Set(Object.values(goods))].map((ProductID, index) => ({
      SNo: index + 1,
      ProductID,
      ApplicableOn: 'SALES RATE',
      Method: 'DISCOUNT %',
      Rate1: 20,
    })),
  });
  const places = {
    'at home': { State: 'Tamil Nadu', Country: 'India', GSTNo: '33AAUFA5530B1ZS' },
    'elsewhere in India': { State: 'Karnataka', Country: 'India', GSTNo: '29AAWFN9913D1ZN' },
    abroad: { State: '', Country: 'Sri Lanka', GSTNo: '' },
  };
  const known = new Map<string, Promise<number>>();
  const partyOf = (chain: Chain): Promise<number> => {
    const isOwn = chain.terms === 'of the party';
    const terms = {
      PricelistID: isOwn && chain.price === 'of a list' ? list : 0,
      Taxation: isOwn ? taxations.indexOf(chain.tax) : 0,
      CDRate: isOwn && chain.discount === 'on the bill' ? 5 : 0,
      SPDRate: isOwn && chain.discount === 'a special one' ? 5 : 0,
    };
    const name = [chain.trade, chain.party, ...Object.values(terms)].join(' ');
    const { GSTNo, State, Country } = places[chain.party];
    // Nobody bears tax on the bill of an unregistered supplier.
    const own = chain.trade === 'buys' ? { GSTNo, ...terms } : terms;
    const group = chain.trade === 'buys' ? 25 : 22;
    if (!known.has(name)) known.set(name, party(name, State, Country, group, own));
    return known.get(name)!;
  };
  return {
    dollar,
    list,
    box,
    stranger: await party('Stranger', '', 'Sri Lanka', 22, { CreditDays: 45, CDRate: 7 }),
    vendor: await party('Works', 'Tamil Nadu', 'India', 25),
    partyOf,
    goods,
  };
}

/** Changes a switch in the settings; those of voucher types name theirs. */
export async function set(
  SetupMode: string,
  Field: string,
  value: boolean | string,
  VoucherTypeID?: number,
): Promise<void> {
  const SettingValue = typeof value === 'string' ? value : value ? 'Yes' : 'No';
  const CompanySettingComboList = [{ Field, SettingValue, IsChanged: true }];
  const body = { SetupMode, VoucherTypeID, CompanySettingComboList };
  await post(TestBed.inject(AppService), 'SaveCompanySettingComboValues', body);
}
