import { afterAll, expect, test } from 'vitest';
import { GSTStatTypes } from '../../src/app/core/constants/vocabulary.ts';
import { startLedgerHouse } from '../testing/ledger-house.ts';
import { accountGroups } from '../masters/business/groups.ts';
import { importsWithGoods } from './imports-with-goods.ts';
import { Records } from './records.ts';

const { account, balance, database, defaults, expense, registered, save, stop, store } = await startLedgerHouse();
afterAll(stop);
store.put('LocationCompany', { ...store.get('LocationCompany', 9), State: 'Tamil Nadu' });

test('a journal that paid for imported goods still does when it is corrected, and new ones pay the tax alone', async () => {
  const [then, now] = [1, 2].map(() => account(accountGroups.vendors, { IsBillwiseOn: false, ...registered }));
  const header = { AccountID: then, ContraID: expense, DocNo: 'BE-1' };
  const lists = { BDList: [{ SNo: 1, TaxableAmount: 1000, Tax1Amount: 90, Tax2Amount: 90 }] };
  const old = await save('GST Inward', { ...header, GSTStatType: GSTStatTypes.GSTInward_Purchase }, lists);
  const GSTStatType = GSTStatTypes.IGSTPaymentForImport;
  database
    .prepare("UPDATE vouchers SET GSTTrade = 'Import', data = json_set(data, '$.TDTO.GSTStatType', ?) WHERE VouID = ?")
    .run(GSTStatType, old);
  const recent = await save('GST Inward', { ...header, AccountID: now, GSTStatType }, lists);

  importsWithGoods(new Records(database));
  const balances = () => [then, now, expense, defaults.CGST, defaults.IGST].map(balance);
  expect(balances()).toEqual([-1180, -180, 1000, 90, 180]);
  await save('GST Inward', { ...header, GSTStatType, Remarks: 'Corrected' }, lists, old);
  await save('GST Inward', { ...header, AccountID: now, GSTStatType, Remarks: 'Corrected' }, lists, recent);
  expect(balances()).toEqual([-1180, -180, 1000, 90, 180]);
});
