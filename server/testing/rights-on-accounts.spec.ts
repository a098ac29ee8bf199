import { expect, test } from 'vitest';
import { allScreens, rates, secrets, startIntruder } from './intruder.ts';

const { clerk, learnedBy, other, role, store } = await startIntruder();

test('a clerk with every right, whose role names one customer, learns nothing of the others', async () => {
  store.put('Role', { ...role, Screens: allScreens, AccountIDs: '103' });
  store.put('User', { ...clerk, IsSalesPerson: false });
  const [address] = store.get('Account', 105)!.Addresses;
  store.put('Account', { ...other, Addresses: [{ ...address, Street: 'Palani Chetty Lane', MobileNo: '9000012345' }] });
  const wanted = [
    secrets.worth,
    secrets.balance,
    secrets.account,
    'Kurangani Stores',
    'Palani Chetty Lane',
    '9000012345',
  ];
  // What he may know, he still learns.
  const isHis = (told: string) => told.endsWith(String(rates.Sale));
  const told = await learnedBy('clerk', [...wanted, rates.Sale]);
  expect(told.filter((one) => !isHis(one))).toEqual([]);
  expect(told).toContain(`ID_ButtonTradingHistory: ${rates.Sale}`);
});
