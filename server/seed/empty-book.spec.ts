/*
 * Opens a new book and calls the operation handlers directly, with a hand-made context of an
 * administrator in place of a session. The first test follows one answer, whether prices hold the
 * tax, through several kinds of voucher; the second follows the state of a company through its
 * locations to the choice between IGST and the taxes within a state. In both, each step changes
 * settings that the next one starts from, so their order matters.
 */
import { expect, test } from 'vitest';
import { VVDTO } from '../../src/app/core/records/voucher-state.ts';
import type { Data } from '../../src/app/kit/data.ts';
import type { Context } from '../basics/context.ts';
import { today } from '../basics/time.ts';
import { Books } from '../books.ts';
import { companyAt } from '../masters/parties/company.ts';
import { handlers } from '../operations/handlers.ts';

test('a new business says once whether its prices hold the tax, and sells alike everywhere', async () => {
  const books = new Books(undefined, true);
  const { database, store } = books.open('My Company')!;
  const place = { CompanyID: 1, LocationID: 1, year: Number(today().slice(0, 4)) };
  const context = { database, store, place, caller: { kind: 'User', id: 1 }, isAdmin: true } as unknown as Context;
  const ask = async (operation: string, body: Data): Promise<any> => handlers[operation](body, context);
  const idOf = (kind: string): number => store.list('VoucherType').find(({ Kind }) => Kind === kind)!.VoucherTypeID;
  // Asks for a fresh voucher of this kind and reads the setting that it would start with, so the
  // test sees what a form would see.
  const holds = async (kind: string, IsPOSMode = false): Promise<boolean> => {
    const VT = { VoucherTypeID: idOf(kind) };
    const state = { ...VVDTO(), IsPOSMode, VT, TDTO: { ...VT, VouDate: today() } };
    return (await ask('GetMaximumVouNo', { VVDTO: state })).VSets.TaxIncludedInProductRates;
  };
  // The answers keep this order, with the appointment last; the lists expected below are read by
  // position.
  const told = async () => [
    ...(await Promise.all(['Counter Sale', 'Sale', 'Sale Order', 'Job Card', 'Purchase'].map((kind) => holds(kind)))),
    // An appointment is an order of the counter.
    await holds('Sale Order', true),
  ];
  const set = (SetupMode: string, Field: string, SettingValue: string, VoucherTypeID?: number) =>
    ask('SaveCompanySettingComboValues', {
      SetupMode,
      VoucherTypeID,
      CompanySettingComboList: [{ Field, SettingValue, IsChanged: true }],
    });

  // Nobody sells above the MRP before he has answered.
  expect(await told()).toEqual([true, true, true, true, false, true]);
  // One answer for the company turns every kind to prices without tax.
  await set('GlobalCompanySettings', 'SalesPrices', 'Plus Tax');
  expect(await told()).toEqual([false, false, false, false, false, false]);
  // A series may still differ from the company. The appointment follows the counter, so the first
  // and the last answer change together, while the ordinary order keeps its own.
  await set('VoucherSettings', 'TaxIncludedInProductRates', 'Yes', idOf('Counter Sale'));
  expect(await told()).toEqual([true, false, false, false, false, true]);

  // Books from before that question go by their series.
  const setting = store.get('Setting', 1)!;
  // Only this answer is taken out; the other company settings are copied as they were.
  store.put('Setting', { ...setting, Company: { ...setting.Company, SalesPrices: undefined } });
  expect(await told()).toEqual([true, false, false, false, false, true]);
  books.close();
});

test('a business that begins tells its state first, and then bears the right taxes', async () => {
  const books = new Books(undefined, true);
  const { database, store } = books.open('My Company')!;
  const place = { CompanyID: 1, LocationID: 1, year: Number(today().slice(0, 4)) };
  const context = { database, store, place, caller: { kind: 'User', id: 1 }, isAdmin: true } as unknown as Context;
  const ask = async (operation: string, body: Data): Promise<any> => handlers[operation](body, context);

  const { GroupID } = store.find('AccountGroup', 'Sundry Debtors')!;
  const Addresses = [{ State: 'Tamil Nadu' }];
  const { AccountID } = store.put('Account', { AccountName: 'Vaigai Motors', GroupID, Addresses });
  const VT = store.find('VoucherType', 'GST Invoice')!;
  const TDTO = { VoucherTypeID: VT.VoucherTypeID, VouDate: today() };
  // Chooses a customer from Tamil Nadu on an invoice, which is where the server has to compare his
  // state with that of the seller.
  const choose = () =>
    ask('LoadVoucherAccountComboValues', { VVDTO: { ...VVDTO(), VT, TDTO, AMDto: { AccountID } }, BDJSON: '[]' });
  // Without a state of its own the business cannot know which taxes apply, so the choice is
  // refused.
  await expect(choose()).rejects.toThrow('first, in Settings under Companies');

  // This branch is older than the state of the first place, and lies there, too, once somebody has told it.
  await ask('SaveLocation', { LMDTO: { LocationName: 'Adyar' } });
  const { LocationID } = store.find('Location', 'Adyar')!;
  // Gives the state of a company at the first location and at Adyar, in that order.
  const states = (CompanyID: number) =>
    [1, LocationID].map((id): unknown => companyAt(store, { CompanyID, LocationID: id }).State);

  const save = async (State: string) => {
    // The form is read afresh and sent back with only the state changed, so the other fields keep
    // their values.
    const { CompanyMasterTable: CMDTO, LCMDTO } = await ask('FillCompanyMaster', { LCMDTO: { CompanyID: 1 } });
    return ask('SaveCompany', { CMDTO, LCMDTO: { ...LCMDTO, State } });
  };
  await expect(save('Tamilistan')).rejects.toThrow('no state of India');
  // Small letters are accepted, and the state is kept as Tamil Nadu, as the last check of the
  // states shows.
  await save('tamil nadu');
  expect((await choose()).VVDTO).toMatchObject({ IGSTAmountVisible: false });
  // Seller and customer are now in different states, so IGST appears.
  await save('Kerala');
  expect((await choose()).VVDTO).toMatchObject({ IGSTAmountVisible: true });
  // The first answer reached Adyar as well, since it had none; the second changes the first
  // location alone.
  expect(states(1)).toEqual(['Kerala', 'Tamil Nadu']);

  // A new company told its state at Adyar has it at the first location, too.
  await ask('SaveCompany', { CMDTO: { CompanyName: 'Bright Shop' }, LCMDTO: { LocationID, State: 'Goa' } });
  expect(states(store.find('Company', 'Bright Shop')!.CompanyID)).toEqual(['Goa', 'Goa']);
  books.close();
});
