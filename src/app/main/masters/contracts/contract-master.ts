import { Component, inject } from '@angular/core';
import { ReportService } from '../../../core/calls/report-service.ts';
import { contractRules } from '../../../core/constants/contracts.ts';
import { ContractDTO } from '../../../core/records/organisation.ts';
import { HandOver, SESSION_CONTRACTID } from '../../../core/session/hand-over.ts';
import { ZeroIfNull } from '../../../core/session/values.ts';
import type { Data } from '../../../kit/data.ts';
import type { Command } from '../../../kit/page/command.ts';
import { inGrid } from '../../../shared/record-screen/finders.ts';
import type { Rule } from '../../../shared/record-screen/record-kind.ts';
import { RecordPage } from '../../../shared/record-screen/record-page.ts';
import { RecordScreen } from '../../../shared/record-screen/record-screen.ts';
import { Charges } from './charges.ts';
import { contractHead, contractTabs } from './contract-form.ts';
import { type Contract, type ContractScreen, isInner, newContract } from './contract-record.ts';

const parts = ['Street', 'Area', 'City', 'PostalCode', 'Country', 'State'];

/** The cursor goes to the box that shows the customer's name, not to his id. */
const rules = contractRules.map(([message, field]): Rule<Contract> => [
  message,
  `ContractDTO.${field === 'AccountID' ? 'AccountName' : field}`,
  ({ ContractDTO }) => !ContractDTO[field],
]);

/** Keeps the contract of each customer, with what he is charged for it. Customers see their own here. */
@Component({
  selector: 'app-contract-master',
  imports: [RecordPage],
  template: `<app-record-page [screen]="screen" />`,
})
export class ContractMasterComponent {
  private readonly reports = inject(ReportService);
  private readonly handOver = inject(HandOver);
  private readonly charges = new Charges(() => this.screen);

  protected readonly screen: ContractScreen = new RecordScreen<Contract>({
    title: 'Contract',
    make: ({ app }) => newContract({ ...ContractDTO(), ...(app.IsAccountLogin && { AccountID: app.AccountID }) }),
    id: 'ContractDTO.ContractID',
    groups: contractHead,
    tabs: contractTabs(this.charges.tab, (row) => this.show(row)),
    rules,
    load: ({ masters }) => masters.LoadContractMasterComboValues(),
    // A contract is known by its id, or by its customer.
    key: ({ ContractDTO }) => (ContractDTO.ContractID || ContractDTO.AccountID ? ContractDTO : undefined),
    fill: (contract, { masters }) => masters.FillContractDetails(contract),
    taken: (reply) => ({ ...newContract(reply.ContractDTO), ...reply }),
    prepare: ({ ContractDTO: { AddressDTO } }, { lists = {} }) => {
      AddressDTO.LocationName ||= 'General';
      for (const part of parts) {
        const entry = lists[`${part}Combo`]?.find((entry: Data) => entry[part] === AddressDTO[part]);
        AddressDTO[`${part}ID`] = entry?.ComboID ?? 0;
      }
    },
    save: ({ ContractDTO, ContractRecurrenceList, ContractBookList }, { masters, removed }) =>
      masters.SaveContract(ContractDTO, ContractRecurrenceList, ContractBookList, removed, false),
    next: 'fill',
    remove: ({ ContractDTO }, { masters }) => masters.DeleteContract(ContractDTO),
    search: async (screen, typed) => {
      // A customer has only his own.
      if (screen.app.IsAccountLogin) return screen.DTO.ContractDTO;
      const ContractID = await inGrid('Contract')(screen, typed);
      return ContractID && { ...screen.DTO.ContractDTO, ContractID };
    },
    mayEdit: (screen) => screen.rights.may('CanEdit') || void screen.messages.alert('Permission Denied.'),
    begin: (screen) => this.begin(screen),
    more: (screen) => [...this.charges.commands(screen), ...this.commands(screen)],
    texts: { missing: '' },
  });

  private begin(screen: ContractScreen): unknown {
    if (screen.app.IsAccountLogin) return screen.FillDetails();
    const ContractID = ZeroIfNull(this.handOver.take(SESSION_CONTRACTID));
    return ContractID && screen.FillDetails({ ...screen.DTO.ContractDTO, ContractID });
  }

  private show(row: Data): void {
    if (ZeroIfNull(row.ContractID) > 0) void this.reports.ShowContract(row);
  }

  private commands(screen: ContractScreen): Command[] {
    const isStored = () => isInner(screen) && !screen.device.isPhone() && screen.id > 0;
    return [
      { caption: 'Copy Contract', shown: isStored, run: () => this.copy(screen) },
      {
        caption: 'Switch To Parent',
        shown: () => isStored() && screen.DTO.ContractDTO.ParentContractID > 0,
        run: () => this.switchToParent(screen),
      },
    ];
  }

  /** Begins a contract on the same terms. */
  private async copy(screen: ContractScreen): Promise<void> {
    if (!(await screen.mayLeave())) return;
    const { SolutionType, BillingCycle, BusinessDomain, BusinessVertical } = screen.DTO.ContractDTO;
    const ready = screen.CmdNew_Click();
    Object.assign(screen.DTO.ContractDTO, { SolutionType, BillingCycle, BusinessDomain, BusinessVertical });
    await ready;
  }

  private async switchToParent(screen: ContractScreen): Promise<void> {
    if (!(await screen.mayLeave())) return;
    if (!(await screen.ask(screen.masters.SwitchContractToParent(screen.id)))) return;
    screen.messages.notice('Contract switched to parent successfully.');
    await screen.FillDetails();
  }
}
