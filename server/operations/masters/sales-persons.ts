import type { Handler } from '../../basics/context.ts';
import { only } from '../../basics/values.ts';
import { drop, keep } from '../../masters/business/keeping.ts';
import { choicesOf, entriesOf } from '../../masters/business/lookups.ts';
import { demandScreen } from '../../masters/business/rights.ts';
import { saveUser } from '../../masters/business/users.ts';

/** What the sales person screen may change of a user. Rights, logins and places of work are kept elsewhere. */
const own = `
  UserID UserName PrintName AliasName MobileNo EMail SalesPersonType UserGroupID UserSubGroupID AccountID AccountName
  SpouseName BirthDate AnniversaryDate CommissionRate ApplyCommissionPerPC Remarks IsInactive
  Revision
`;

/** Members of staff, and sales persons and agents, who are users with an address. */
export const salesPersonOperations: Record<string, Handler> = {
  LoadUserMasterComboValues: (_, context) => {
    demandScreen(context, 'Employee');
    const { store } = context;
    const lists = ['Street', 'Area', 'City', 'PostalCode', 'UserGroup', 'UserSubGroup'];
    return {
      ...Object.fromEntries(lists.map((kind) => [`${kind}Combo`, entriesOf(store, kind)])),
      UserRoleCombo: choicesOf(store, 'Role'),
      CompanyCombo: choicesOf(store, 'Company'),
      LocationCombo: choicesOf(store, 'Location'),
      DivisionCombo: choicesOf(store, 'Division'),
    };
  },

  FillUserMasterDetails: ({ IDFieldValue }, context) => {
    demandScreen(context, 'Employee');
    const { Address, ...user } = context.store.get('User', IDFieldValue) ?? { UserID: 0 };
    // Whoever has no alias yet signs in with the name that he was given at first.
    const UMTable = context.isAdmin ? { ...user, AliasName: user.AliasName || user.Login } : only(own, user);
    return { UMTable, UATable: Address ?? {} };
  },

  SaveUserMaster: ({ UserDTO, UADTO, IsFromSalesperson, UserSessionID }, context) => {
    if (!IsFromSalesperson) saveUser(context, UserDTO, UserSessionID);
    else keep(context, 'User', { ...only(own, UserDTO), IsSalesPerson: true, Address: UADTO ?? {} }, ['Employee']);
    return '';
  },

  DeleteUserMaster: ({ IDFieldValue }, context) => {
    drop(context, 'User', IDFieldValue, ['Employee']);
    return '';
  },
};
