import { plain, record, text } from './operation.ts';

/** Sign-in, session and permissions. */
export const authOperations = {
  Logout: plain('', 'LogoutUser'),
  ValidateLogin: record('UserName Password'),
  GetAPIURL: record(),
  GetRemoteURL: record(),
  setUserVariables: record('', 'GetUserVariable'),
  GetRoleScreenDetails: plain('IDFieldValue'),
  GetCompanyList: plain(),
  GetLocationList: plain(),
  setCompanyVariables: record('', 'GetCompanyVariable'),
  setOtherCompanyVariables: record('', 'GetOtherCompanyVariable'),
  setProductSetupVariables: record('', 'GetProductSetupVariable'),
  setAccountSetupVariables: record('', 'GetAccountSetupVariable'),
  GetRoleScreenSettings: plain('ScreenID'),
  GenerateAndSendOTP: plain('ContractDTO PTDTO'),
  ValidateSubDomain: text('SearchString'),
  ValidateReferralCode: plain('SearchString'),
};
