import { Component, inject } from '@angular/core';
import { idOf, startScreens } from '../../../core/constants/screens.ts';
import { UADTO, UserDTO } from '../../../core/records/organisation.ts';
import type { Data } from '../../../kit/data.ts';
import { Ticks } from '../../../kit/form/ticks.ts';
import { MenuService } from '../../../layout/menu/menu-service.ts';
import { chosen, flag } from '../../../shared/record-screen/fields.ts';
import { inGrid } from '../../../shared/record-screen/finders.ts';
import type { RecordField } from '../../../shared/record-screen/record-kind.ts';
import { RecordPage } from '../../../shared/record-screen/record-page.ts';
import { RecordScreen } from '../../../shared/record-screen/record-screen.ts';
import { outboxHint } from '../messages/outbox-hint.ts';

/** A member of staff, with the places of work that are ticked for him. */
interface Person {
  UserDTO: UserDTO;
  Companies: number[];
  Locations: number[];
  Divisions: number[];
}

/** Where somebody may work: the ticked places, the list they come from, and the fields of the user that keep them. */
const places = [
  { ticked: 'Companies', caption: 'User Companies:', one: 'Company', all: 'UserCompanies' },
  { ticked: 'Locations', caption: 'Locations:', one: 'Location', all: 'UserLocations' },
  { ticked: 'Divisions', caption: 'User Divisions:', one: 'Division', all: 'UserDivisions' },
] as const;

const numbers = (ids: string | undefined): number[] => (ids ? ids.split(',').map(Number) : []);

const placeFields = ({ ticked, caption, one }: (typeof places)[number]): RecordField<Person>[] => {
  const list = { from: `${one}Combo`, id: `${one}ID`, name: `${one}Name` };
  const shown: RecordField['shown'] = (_, { lists }) => (lists?.[list.from] ?? []).length > 1;
  const warning = () => (one === 'Division' ? 'Divisions are only kept: people work in all of them.' : undefined);
  return [
    { path: ticked, caption, editor: Ticks, placeholder: `Select ${one}...`, list, shown, warning },
    chosen(`UserDTO.Default${list.id}`, list.from, list.id, list.name, { caption: `Default ${one}`, shown }),
  ];
};

/** Keeps the people who sign in: role, password, places of work, and how their mails are sent. */
@Component({
  selector: 'app-user-master',
  imports: [RecordPage],
  template: `<app-record-page [screen]="screen" />`,
})
export class UserMasterComponent {
  private readonly menu = inject(MenuService);

  protected readonly screen = new RecordScreen<Person>({
    make: () => ({ UserDTO: UserDTO(), Companies: [], Locations: [], Divisions: [] }),
    id: 'UserDTO.UserID',
    tabs: [
      {
        title: 'Basic Info',
        groups: [
          {
            columns: 2,
            fields: [
              {
                path: 'UserDTO.UserName',
                required: true,
                // Either name signs in. Most people have no second one.
                commit: ({ UserDTO }) => void (UserDTO.AliasName ||= UserDTO.UserName),
              },
              { path: 'UserDTO.PrintName' },
              { path: 'UserDTO.AliasName', caption: 'Alias', required: true },
              chosen('UserDTO.RoleID', 'UserRoleCombo', 'RoleID', 'RoleName', {
                caption: 'Role',
                warning: ({ UserDTO }) =>
                  UserDTO.UserName && !UserDTO.RoleID ? 'Without a role, this person can open nothing.' : undefined,
              }),
              { path: 'UserDTO.Password', editor: 'password', autocomplete: 'new-password' },
              {
                path: 'UserDTO.RePassword',
                caption: 'Repeat Password',
                editor: 'password',
                autocomplete: 'new-password',
                warning: ({ UserDTO: { Password = '', RePassword = '' } }) =>
                  RePassword && RePassword !== Password ? 'This is not the password beside it.' : undefined,
              },
              { path: 'UserDTO.MobileNo', editor: 'phone' },
              { path: 'UserDTO.EMail', caption: 'E-Mail', editor: 'email' },
              ...places.flatMap(placeFields),
              chosen('UserDTO.DefaultScreenID', () => this.screens(), 'ScreenID', 'ScreenName', {
                caption: 'Start Screen',
                warning: ({ UserDTO: { DefaultScreenID } }) =>
                  DefaultScreenID && !startScreens.some((screen) => idOf(screen) === DefaultScreenID)
                    ? 'Only the stock summary and the stock register open by themselves, all others begin with the home page.'
                    : undefined,
              }),
              flag('UserDTO.IsSalesPerson'),
              flag('UserDTO.IsInactive', 'Inactive'),
            ],
          },
        ],
      },
      {
        title: 'E-Mail Details',
        groups: [
          {
            columns: 2,
            fields: [
              { path: 'UserDTO.FromName' },
              { path: 'UserDTO.EmailAccount', caption: 'E-Mail Account' },
              { path: 'UserDTO.SMTPServer', warning: () => outboxHint },
              { path: 'UserDTO.PortNo', editor: 'number' },
              flag('UserDTO.AuthenticationRequired'),
              flag('UserDTO.SSLRequired', 'SSL Required'),
              { path: 'UserDTO.ReplyTo' },
              { path: 'UserDTO.DefaultEmailSubject', caption: 'Default Subject' },
              { path: 'UserDTO.CCEmailIDs', caption: 'CC' },
              { path: 'UserDTO.BCCEmailIDs', caption: 'BCC' },
              { path: 'UserDTO.DefaultEmailBody', caption: 'Default Text', editor: 'area', span: 2 },
              { path: 'UserDTO.EmailSignature', caption: 'Signature', editor: 'area', span: 2 },
            ],
          },
        ],
      },
    ],
    load: ({ masters }) => masters.LoadUserMasterComboValues(),
    rules: [
      ['Name is required.', 'UserDTO.UserName'],
      ['Alias is required', 'UserDTO.AliasName'],
      [
        'Invalid Password.',
        'UserDTO.Password',
        ({ UserDTO: { UserID, Password = '', RePassword = '' } }) => (!UserID && !Password) || Password !== RePassword,
      ],
    ],
    fill: (id, { masters }) => masters.FillUserMasterDetails(id),
    taken: ({ UMTable }) => ({
      UserDTO: UMTable,
      Companies: numbers(UMTable.UserCompanies),
      Locations: numbers(UMTable.UserLocations),
      Divisions: numbers(UMTable.UserDivisions),
    }),
    prepare: (person, { lists }) => {
      const { UserDTO } = person;
      UserDTO.PrintName ||= UserDTO.UserName;
      for (const { ticked, one, all } of places) {
        const [only, another]: Data[] = lists?.[`${one}Combo`] ?? [];
        UserDTO[all] = person[ticked].join();
        // Where there is only one place, nobody has to choose it.
        if (only && !another) Object.assign(UserDTO, { [all]: '', [`Default${one}ID`]: only[`${one}ID`] });
      }
    },
    save: ({ UserDTO }, { masters }) => masters.SaveUserMaster(UserDTO, UADTO(), false),
    remove: ({ UserDTO }, { masters }) => masters.DeleteUserMaster(UserDTO.UserID),
    search: inGrid('User'),
    texts: { saved: 'User details saved successfully' },
  });

  private screens(): readonly Data[] {
    return this.menu.ScreenList();
  }
}
