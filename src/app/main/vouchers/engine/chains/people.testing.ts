/*
 * Lets a test act as different users, by swapping the session and user held in the one
 * `AppService` that the client shares. `signedIn` leaves the new person in it, while `as` and
 * `engageSeller` put the former one back. As that state is shared, work of two people must not
 * overlap.
 */
import { TestBed } from '@angular/core/testing';
import { Ask } from '../../../../core/ask.ts';
import { AuthService } from '../../../../core/calls/auth-service.ts';
import { AppService } from '../../../../core/session/app-service.ts';
import type { Data } from '../../../../kit/data.ts';
import type { Chain } from './mechanisms.testing.ts';

/** Who has signed in, as the client knows it. */
export type Person = Pick<AppService, 'UserSessionID' | 'User'>;

/** Signs somebody in as the login page does. */
export async function signedIn(name: string, password: string): Promise<Person> {
  const [ask, app, auth] = [TestBed.inject(Ask), TestBed.inject(AppService), TestBed.inject(AuthService)];
  // The session is stored before the next call, which is given no name and so cannot say itself
  // whom it is about.
  app.UserSessionID = (await ask(auth.ValidateLogin(name, password)))!.UserSessionID;
  app.setUserVariables((await ask(auth.setUserVariables()))!);
  const { UserSessionID, User } = app;
  return { UserSessionID, User };
}

/** Does some work as another person. */
export async function as(person: Person, work: () => Promise<void>): Promise<void> {
  const app = TestBed.inject(AppService);
  // Both fields are read before they are overwritten, and put back even if the work fails, so that
  // a failed expectation does not leave the next steps to the wrong person.
  const { UserSessionID, User } = app;
  Object.assign(app, person);
  try {
    await work();
  } finally {
    Object.assign(app, { UserSessionID, User });
  }
}

/** Engages somebody who may do all on every screen, but sells at the rates and on the terms that the business gives. */
export async function engageSeller(ask: (operation: string, body: Data) => Promise<any>): Promise<Person> {
  // An empty answer means success; any other fails the test under the name of the operation.
  const done = async (operation: string, body: Data) => expect(await ask(operation, body), operation).toBe('');
  await done('SaveRoleMaster', { RMDTO: { RoleName: 'Seller' } });
  const { RoleMasterCombo } = await ask('LoadRoleMasterComboValues', {});
  const { RoleID } = RoleMasterCombo.find(({ RoleName }: Data) => RoleName === 'Seller');
  const role = { IDFieldValue: RoleID, RoleScreenSettingComboList: [] };
  const { RoleScreenSettingCombo: screens } = await ask('FillRoleScreenSettings', role);
  // Each field whose name starts with "Can" becomes true, and the others keep their value: `CanX:
  // false` turns into `CanX: true`, while an id stays as it is.
  const granted = (screen: Data) =>
    Object.fromEntries(Object.entries(screen).map(([field, value]) => [field, field.startsWith('Can') || value]));
  await done('SaveRoleScreenSettings', { RoleScreenSettingComboList: screens.map(granted) });
  const { CompanySettingsCombo: special } = await ask('FillRoleSpecialPermissions', role);
  // Of the special permissions only this one is sent with a yes, as the seller must be able to
  // take goods back at a counter.
  const refunds = special.filter(({ Field }: Data) => Field === 'CanAllowRefundInPOS');
  const CompanySettingComboList = refunds.map((row: Data) => ({ ...row, SettingValue: 'Yes' }));
  await done('SaveRoleSpecialPermissions', { IDFieldValue: RoleID, CompanySettingComboList });
  const Password = 'sells at given rates';
  const UserDTO = { UserName: 'Seller', AliasName: 'seller', Password, RePassword: Password, RoleID };
  await done('SaveUserMaster', { UserDTO, UADTO: {}, IsFromSalesperson: false });

  const app = TestBed.inject(AppService);
  // Signing the seller in replaces whoever is signed in now, so that person is kept here and put
  // back before the seller is handed out for use with `as`.
  const { UserSessionID, User } = app;
  const seller = await signedIn('Seller', Password);
  Object.assign(app, { UserSessionID, User });
  return seller;
}

/** Whether a bill gives nothing but what everybody may give who sells. */
export const isPlain = ({ trade, price, free, charges, terms, tax, discount }: Chain): boolean =>
  trade === 'sells' &&
  price !== 'typed' &&
  free === 'nothing' &&
  charges !== 'a rebate' &&
  (terms === 'of the party' || (price === 'usual' && tax === 'on top' && discount !== 'a special one'));
