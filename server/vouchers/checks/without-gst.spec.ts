import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import type { Data } from '../../../src/app/kit/data.ts';
import { later, today } from '../../basics/time.ts';
import { startClerk } from '../../testing/clerk.ts';
import { textOf } from '../../testing/pages.ts';
import { sum } from '../record/sums-of-rows.ts';

// A shop without a GST number, which gets one later, and a bakery under the composition scheme.

const { ask, data, open, save, stop, store, type } = await startClerk();
afterAll(stop);

const customer = 103;
const sold = { goods: [[1, 2]] as [number, number][] };
const setting = store.get('Setting', 1)!;
const charges = (EnableGST: boolean, GSTStartDate = '') =>
  void store.put('Setting', { ...setting, Company: { ...setting.Company, EnableGST, GSTStartDate } });
const registered = (GSTNo: string, CompanyID = 1) => {
  const company = store.list('Company').find((one) => one.CompanyID === CompanyID) ?? { CompanyName: 'Sister' };
  const { CompanyID: id } = store.put('Company', { ...company, GSTNo });
  for (const pair of store.list('LocationCompany'))
    if (pair.CompanyID === id) store.put('LocationCompany', { ...pair, GSTNo });
};
const paper = async (VouID: number) => {
  const name = await ask('PrintReport', { VouID, VTPID: 1, ListOfCopies: ['Original'] });
  return (await textOf(join(data, 'files', name)))[0];
};
const remark = 'Composition taxable person, not eligible to collect tax on supplies';

test('whoever has no number is asked before his first tax, also where a correction brings it', async () => {
  registered('');
  charges(false);
  const untaxed = await save('GST Invoice', customer, sold);
  // So it is called still when the business has come under GST since.
  for (const isUnderGST of [false, true]) {
    charges(isUnderGST, later(today(), 1));
    expect(await paper(untaxed)).toMatch(/ INVOICE /);
    expect(await paper(untaxed)).not.toMatch(/TAX INVOICE|BILL OF SUPPLY|Composition/);
  }
  charges(true);

  const bill = await type('GST Invoice', customer, sold);
  const question = /has no GST number .* set "Enable GST" to No under Book Settings\.$/;
  expect((await ask('SaveVoucher', bill)).Message).toMatch(question);
  const { VVDTO, BDList } = await open(untaxed);
  expect((await ask('SaveVoucher', { VVDTO, BDList })).Message).toBe('');
  const opened = await open(untaxed);
  const rows = [...opened.BDList, { ...bill.BDList[0], SNo: 2 }];
  const TDTO = { ...opened.VVDTO.TDTO, Amount: Math.round(sum(rows, 'NetAmount')) };
  const taxed: Data = { VVDTO: { ...opened.VVDTO, TDTO }, BDList: rows };
  const { Message } = await ask('SaveVoucher', taxed);
  expect(Message).toMatch(question);
  expect((await ask('SaveVoucher', { ...taxed, Agreed: [Message] })).Message).toBe('');
  // He has said so once.
  const again = await open(untaxed);
  expect((await ask('SaveVoucher', { VVDTO: again.VVDTO, BDList: again.BDList })).Message).toBe('');

  registered('33AABFS4821K1ZA', 2);
  expect((await ask('SaveVoucher', bill)).Message).toMatch(/needs a book of its own/);
});

test('whoever has a number and charges no tax writes bills of supply, which say why', async () => {
  registered('33AABFS4821K1ZA');
  charges(false);
  const bread = await save('Counter Sale', 0, { ...sold, bill: { BillType: 'CASH' } });
  expect(await paper(bread)).toMatch(new RegExp(`GSTIN 33AABFS4821K1ZA ${remark} BILL OF SUPPLY`));
  // He leaves the scheme, and copies of old bills say what these said. So do bills from before that are typed late.
  charges(true, today());
  const header = { VouDate: `${later(today(), -1)}T06:00:00.000Z` };
  const late = await save('Counter Sale', 0, { ...sold, header, bill: { BillType: 'CASH' } });
  for (const old of [bread, late]) expect(await paper(old)).toContain(`${remark} BILL OF SUPPLY`);
  const taxed = await paper(await save('Counter Sale', 0, { ...sold, bill: { BillType: 'CASH' } }));
  expect(taxed).toContain('TAX INVOICE');
  expect(taxed).not.toContain(remark);
});

test('whoever gets his first number after some bills is asked since when he has it', async () => {
  const tell = async (GSTNoFrom = '', Agreed: string[] = []) => {
    const place = { LCMDTO: { CompanyID: 1, LocationID: 1 } };
    const { CompanyMasterTable: CMDTO, LCMDTO } = await ask('FillCompanyMaster', place);
    return ask('SaveCompany', { CMDTO, LCMDTO: { ...LCMDTO, GSTNo: '33AAKFM4821P1ZX', GSTNoFrom }, Agreed });
  };
  registered('');
  charges(true);
  // Under GST from the beginning, he had it all the time.
  expect(await tell()).toBe('');
  registered('');
  charges(true, today());
  const { Message } = await tell();
  expect(Message).toMatch(/has worked without a GST number until now\. "GST No From" tells/);
  expect(await tell('', [Message])).toBe('');
  // His return tells of bills from before, and he types the day after all.
  expect(await tell(today())).toBe('');
  const header = { VouDate: `${later(today(), -1)}T06:00:00.000Z` };
  const late = await save('Counter Sale', 0, { ...sold, header, bill: { BillType: 'CASH' } });
  expect(await paper(late)).not.toMatch(/GSTIN|Composition|BILL OF SUPPLY/);
});

test('the tax class that goods had before is their GST class from then on', async () => {
  const choose = (SettingValue: string) => {
    const CompanySettingComboList = [{ Field: 'EnableGST', SettingValue, IsChanged: true }];
    return ask('SaveCompanySettingComboValues', { SetupMode: 'GlobalCompanySettings', CompanySettingComboList });
  };
  const taxed = async () => (await type('Counter Sale', 0, sold)).BDList[0].GSTRate;
  const classAt = (rate: number) => store.list('GSTRate').find(({ IGSTRate }) => IGSTRate === rate)!.GSTClassID;
  await choose('No');
  const product = store.get('Product', 1)!;
  store.put('Product', { ...product, Details: [{ LocationID: 1, TaxClassID: classAt(5) }] });
  expect(await taxed()).toBe(0);
  await choose('Yes');
  expect(await taxed()).toBe(5);
  // What they are given then is not undone by a setting that is switched off and on.
  store.put('Product', { ...store.get('Product', 1)!, GSTClassID: classAt(18) });
  for (const value of ['No', 'Yes']) await choose(value);
  expect(await taxed()).toBe(18);
});

test('the first class with cess is charged, though the setup was saved before', async () => {
  expect(store.list('GSTRate').some(({ Tax3Rate }) => Tax3Rate > 0)).toBe(false);
  const CSDTO = await ask('FillCompanySetup', {});
  expect(await ask('SaveGSTSetup', { CSDTO })).toBe('');
  const { GSTCDTO, GstMasterCombo } = await ask('FillGSTMaster', { SearchString: 'D' });
  expect(await ask('SaveGSTMaster', { GSTCDTO, GSTDTO: { ...GstMasterCombo.at(-1), Tax3Rate: 12 } })).toBe('');
  const { ProductID } = store.list('Product').find(({ GSTClassID }) => GSTClassID === GSTCDTO.GSTClassID)!;
  expect((await type('Counter Sale', 0, { goods: [[ProductID, 1]] })).BDList[0].Tax3Rate).toBe(12);
});
