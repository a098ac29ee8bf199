import { plain, record, text } from './operation.ts';

/** Sign-in, session and permissions. */
export const authOperations = {
  Logout: plain('', 'LogoutUser'),
  ValidateLogin: record('UserName Password'),
  GetAPIURL: record(),
  GetRemoteURL: record(),
  setUserVariables: record('', 'GetUserVariable'),
  GetRoleScreenDetails: record('IDFieldValue'),
  GetCompanyList: record(),
  GetLocationList: record(),
  setCompanyVariables: record('', 'GetCompanyVariable'),
  setOtherCompanyVariables: record('', 'GetOtherCompanyVariable'),
  setProductSetupVariables: record('', 'GetProductSetupVariable'),
  setAccountSetupVariables: record('', 'GetAccountSetupVariable'),
  GetRoleScreenSettings: record('ScreenID'),
  GenerateAndSendOTP: record('ContractDTO PTDTO'),
  ValidateOTP: text('ContractDTO'),
  ValidateSubDomain: text('SearchString'),
  ValidateReferralCode: record('SearchString'),
};
