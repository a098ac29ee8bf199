import { expect, test } from 'vitest';
import { VVDTO } from '../../src/app/core/records/voucher-state.ts';
import type { Data } from '../../src/app/kit/data.ts';
import type { Context } from '../basics/context.ts';
import { today } from '../basics/time.ts';
import { Books } from '../books.ts';
import { companyAt } from '../masters/parties/company.ts';
import { handlers } from '../operations/handlers.ts';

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
  const choose = () =>
    ask('LoadVoucherAccountComboValues', { VVDTO: { ...VVDTO(), VT, TDTO, AMDto: { AccountID } }, BDJSON: '[]' });
  await expect(choose()).rejects.toThrow('first, in Settings under Companies');

  // What the counter asks for goods is their MRP, and no tax comes on top of it.
  const settingsOf = async (Kind: string) => {
    const { VoucherTypeID } = store.list('VoucherType').find((type) => type.Kind === Kind)!;
    const state = { ...VVDTO(), VT: { VoucherTypeID }, TDTO: { ...TDTO, VoucherTypeID } };
    return (await ask('GetMaximumVouNo', { VVDTO: state })).VSets;
  };
  expect(await settingsOf('Counter Sale')).toMatchObject({ TaxIncludedInProductRates: true });
  expect(await settingsOf('Sale')).toMatchObject({ TaxIncludedInProductRates: false });

  // This branch is older than the state of the first place, and lies there, too, once somebody has told it.
  await ask('SaveLocation', { LMDTO: { LocationName: 'Adyar' } });
  const { LocationID } = store.find('Location', 'Adyar')!;
  const states = (CompanyID: number) =>
    [1, LocationID].map((id): unknown => companyAt(store, { CompanyID, LocationID: id }).State);

  const save = async (State: string) => {
    const { CompanyMasterTable: CMDTO, LCMDTO } = await ask('FillCompanyMaster', { LCMDTO: { CompanyID: 1 } });
    return ask('SaveCompany', { CMDTO, LCMDTO: { ...LCMDTO, State } });
  };
  await expect(save('Tamilistan')).rejects.toThrow('no state of India');
  await save('tamil nadu');
  expect((await choose()).VVDTO).toMatchObject({ IsIGSTApplicable: false });
  await save('Kerala');
  expect((await choose()).VVDTO).toMatchObject({ IsIGSTApplicable: true });
  expect(states(1)).toEqual(['Kerala', 'Tamil Nadu']);

  await ask('SaveCompany', { CMDTO: { CompanyName: 'Bright Shop' }, LCMDTO: { LocationID, State: 'Goa' } });
  expect(states(store.find('Company', 'Bright Shop')!.CompanyID)).toEqual(['Goa', 'Goa']);
  books.close();
});
