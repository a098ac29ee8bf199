import { Component, inject } from '@angular/core';
import { addressOf } from '../../../core/constants/addresses.ts';
import { ADDTO, AMDTO } from '../../../core/records/masters.ts';
import { AppService } from '../../../core/session/app-service.ts';
import { HandOver, SESSION_REPORT_DATA } from '../../../core/session/hand-over.ts';
import { ZeroIfNull } from '../../../core/session/values.ts';
import { thisDay } from '../../../core/this-day.ts';
import type { Data } from '../../../kit/data.ts';
import { copy } from '../../../kit/live.ts';
import { accountSearch } from '../../../shared/dialogs/searches.ts';
import { RecordPage } from '../../../shared/record-screen/record-page.ts';
import { RecordScreen } from '../../../shared/record-screen/record-screen.ts';
import { addresses, banks, contacts } from './account-entries.ts';
import { accountHead, accountTabs } from './account-form.ts';
import { AccountMasterData, saveAccount } from './account-record.ts';
import { accountRules, holdsTraders, partyGroups } from './account-rules.ts';

/** The id of an entry follows its typed name; a new name has none yet. */
function followName(record: Data, field: string, lists: Data = {}): void {
  const entry = lists[`${field}Combo`]?.find((entry: Data) => entry[field] === record[field]);
  // An entry that is no longer offered may have come without its name.
  if (entry || record[field] !== undefined) record[`${field}ID`] = entry?.ComboID ?? 0;
}

/** Keeps customers, vendors and all other accounts; the route tells which of them. */
@Component({
  selector: 'accountmaster',
  imports: [RecordPage],
  template: `<app-record-page [screen]="screen" />`,
})
export class AccountMasterComponent {
  private readonly handOver = inject(HandOver);

  protected readonly screen: RecordScreen<AccountMasterData> = new RecordScreen<AccountMasterData>({
    make: () => {
      const record = AccountMasterData();
      record.AccountDTO.AccountType = 'GENERAL';
      Object.assign(record.DetailDTO, { TaxcodeID: 0, Taxation: 0, DateOfIncorporation: thisDay() });
      return record;
    },
    id: 'AccountDTO.AccountID',
    groups: accountHead,
    tabs: accountTabs(() => this.screen, inject(AppService).Company),
    rules: accountRules,
    load: ({ masters, ScreenID }) => masters.LoadAccountComboValues(ScreenID),
    loaded: (record, screen) => {
      const { lists = {}, ScreenID } = screen;
      const GroupID = partyGroups[ScreenID] ?? lists.AccountGroupCombo?.[0]?.GroupID;
      Object.assign(record.AccountDTO, { GroupID, IsBillwiseOn: holdsTraders(GroupID, screen) });
      record.SelectedLocationCompanies = (lists.LocationCompanyCombo ?? []).map(
        (entry: Data) => entry.LocationCompanyID,
      );
    },
    fill: (id, { masters }) => masters.FillAccountDetails(id),
    taken: (reply, { lists }) => {
      const { AMTable, DetailsDTO, SelectedSubgroupIDs, SelectedLocationCompanyIDs } = reply;
      const { ExistingAddresses, ExistingContacts, ExistingBanks } = reply;
      const record: AccountMasterData = {
        ...AccountMasterData(),
        AccountDTO: AMTable,
        DetailDTO: DetailsDTO ?? ADDTO(),
        SelectedSubGroups: SelectedSubgroupIDs,
        SelectedLocationCompanies: SelectedLocationCompanyIDs,
        ExistingAddresses,
        ExistingContacts,
        ExistingBanks,
      };
      for (const field of ['Referral', 'Grade', 'Industry']) {
        const id = ZeroIfNull(record.DetailDTO[`${field}ID`]);
        const entry = lists?.[`${field}Combo`]?.find((entry: Data) => entry.ComboID === id);
        if (entry) record.DetailDTO[field] = entry[field];
      }
      for (const entries of [addresses, contacts, banks]) entries.begin(record);
      return record;
    },
    prepare: ({ DetailDTO, AddressDTO }, { lists }) => {
      followName(AddressDTO, 'State', lists);
      for (const field of ['Referral', 'Grade', 'Industry']) followName(DetailDTO, field, lists);
    },
    save: (_, screen) => saveAccount(screen),
    remove: ({ AccountDTO }, { masters }) => masters.DeleteAccount(AccountDTO),
    search: async ({ dialogs, ScreenID }, AccountName) => {
      const search = { ...AMDTO(), AccountName, ScreenID, IncludeInactive: true };
      return (await dialogs.open(accountSearch, search))?.AccountID;
    },
    merge: 'AccountName',
    mayEdit: (screen) => screen.rights.may('CanEdit') || void screen.messages.alert('Permission Denied.'),
    begin: (screen) => screen.FillDetails(parseInt(this.handOver.takeRecord(SESSION_REPORT_DATA)?.AccountIDs, 10)),
    texts: { deleted: 'Account Deleted Successfully', sure: 'You want to delete account!' },
    more: (screen) => [
      {
        caption: 'Account Options',
        icon: 'drag_indicator',
        menu: [{ caption: 'Show Ledger', run: () => this.ShowLedger(screen) }],
      },
    ],
  });

  private ShowLedger({ DTO, messages, router, device }: RecordScreen<AccountMasterData>): unknown {
    if (!DTO.AccountDTO.AccountName) return messages.alert('Account Name required');
    const address = addressOf('Ledger', device.isPhone());
    return router.navigateByUrl(address, { state: { data: copy(DTO.AccountDTO) } });
  }
}
