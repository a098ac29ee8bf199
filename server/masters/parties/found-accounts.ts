import type { Data } from '../../../src/app/kit/data.ts';
import { remembered } from '../../basics/remembered.ts';
import { compareNames } from '../../basics/values.ts';
import { mainAddress } from './addresses.ts';

/** What a search has to know of an account. */
interface FoundAccount extends Data {
  AccountID: number;
  AccountName: string;
  AliasName: string;
  GroupID: number;
  UseAsDrCr: unknown;
  IsInActive: unknown;
  Area: string;
  City: string;
  MobileNo: string;
}

/** All accounts by name. */
export const foundAccounts = remembered('Account', (database): readonly FoundAccount[] =>
  database
    .prepare("SELECT data FROM records WHERE kind = 'Account'")
    .all()
    .map(({ data }) => {
      const account = JSON.parse(String(data));
      const { AccountID, AccountName = '', AliasName = '', GroupID, UseAsDrCr, IsInActive } = account;
      const { Area = '', City = '', MobileNo = '' } = mainAddress(account);
      return { AccountID, AccountName, AliasName, GroupID, UseAsDrCr, IsInActive, Area, City, MobileNo };
    })
    .sort((one, other) => compareNames(one.AccountName, other.AccountName)),
);
