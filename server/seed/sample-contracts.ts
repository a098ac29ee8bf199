import type { Data } from '../../src/app/kit/data.ts';
import type { Store } from '../basics/store.ts';
import { dayText, later, today } from '../basics/time.ts';
import { addressOf, contractOf } from '../masters/parties/contracts.ts';
import type { Ask } from './owner.ts';

const arun = 2;

/** Customer, name of the contract, who is asked there, solution, billing cycle, vertical and sub-domain. */
const contracts: [account: number, ...texts: string[]][] = [
  [101, 'Shop and godown', 'K. Saravanan', 'CLOUD', 'MONTHLY', 'Others', 'kanchana'],
  [102, 'Counter', 'A. Devi', 'DESKTOP', 'YEARLY', 'Hardware & Spareparts', 'abirami'],
  [104, 'Theni godown', 'M. Lakshmi', 'CLOUD', 'YEARLY', 'Hardware & Spareparts', 'lakshmi'],
  [109, 'Showroom', 'R. Thendral', 'CLOUD', 'MONTHLY', 'Furniture & Furnishings', ''],
  [110, 'Main office', 'P. Vaigai', 'CLOUD', 'MONTHLY', 'Mobile & Electronic Appliances', 'ponvaigai'],
  [112, 'Sites', 'S. Mullai', 'DESKTOP', 'YEARLY', 'Others', ''],
  [113, 'Works', 'J. Amar', 'CLOUD', 'YEARLY', 'Others', 'amaravathi'],
];

type Charge = [type: 'OneTime' | 'Recurring', days: number, text: string, due: number, received?: number];

/** Charges of the first contract: type, days from today, description, amount, and what was received of it. */
const charges: Charge[] = [
  ['OneTime', -50, 'Shifting of display boards to the new shop', 6500, 6500],
  ['Recurring', -22, 'Maintenance of lighting, last month', 5000],
  ['Recurring', -22, 'Inverter and battery check', 1800],
  ['OneTime', -8, 'Emergency call, main switch', 950],
  ['Recurring', 9, 'Maintenance of lighting, next month', 5000],
  ['Recurring', 9, 'Inverter and battery check, next month', 1800],
];

/** The name, the priority and the points of the task categories. */
const categories: [name: string, priority: string, points: number][] = [
  ['Repair', 'High', 8],
  ['Delivery', 'Normal', 3],
  ['Office', 'Normal', 5],
];

/** Task, customer, category, status, days since it was created, and the last response. */
const tasks: [name: string, account: number, category: string, status: string, ago: number, response?: string][] = [
  ['Send revised price list for wires', 101, 'Office', 'Open', 5, 'Sent by mail'],
  ['Collect cheque for November bills', 109, 'Office', 'Open', 4],
  ['Replace 4 faulty MCBs', 110, 'Repair', 'On Hold', 9, 'Spare parts come on Friday'],
  ['Confirm delivery to Theni godown', 104, 'Delivery', 'Open', 3],
  ['Prepare quotation for site wiring', 112, 'Office', 'Open', 2],
  ['Return empty cable drums', 113, 'Delivery', 'Closed', 20, 'Fetched with the parcel service'],
  ['Fix display board at counter', 102, 'Repair', 'Closed', 30, 'New driver fitted'],
];

/** Customers under contract, what they are charged, and what is done for them. */
export function seedContracts(store: Store, owner: Ask, clerk: Ask): void {
  const now = today();
  const dayFrom = (days: number) => dayText(later(now, days));
  const entry = (kind: string, name: string): number => store.find(kind, name)!.ComboID;

  for (const [AccountID, ContractName, ContactPerson, SolutionType, BillingCycle, vertical, SubDomain] of contracts) {
    // The form begins with the address of the customer.
    const { ContractDTO: begun } = owner('FillContractDetails', { ContractDTO: { AccountID } });
    const ContractDTO = {
      ...begun,
      ContractName,
      SolutionType,
      BillingCycle,
      BusinessDomain: 'RETAIL',
      BusinessVertical: vertical,
      SubDomain,
      SalesPersonUserID: arun,
      CreatedDateTime: dayFrom(-200),
      ParentContractID: AccountID === 112 ? contractOf(store, 110)!.ContractID : 0,
      AddressDTO: { ...begun.AddressDTO, ContactPerson },
    };
    const ContractRecurrenceList = AccountID === 101 ? charges.map((charge) => chargeRow(charge, dayFrom)) : [];
    owner('SaveContract', { ContractDTO, ContractRecurrenceList });
    // Where books are hosted is no matter of any screen.
    if (SolutionType === 'CLOUD' && SubDomain)
      store.put('Contract', { ...contractOf(store, AccountID), ...hosted(begun.AccountName, dayFrom) });
  }

  for (const [ComboName, priority, CommissionPercentage] of categories) {
    const SMSTemplateID = entry('ProjectTaskPriority', priority);
    const ComboDTO = { ComboName, PrintName: ComboName, SMSTemplateID, CommissionPercentage };
    owner('SaveCombo', { ComboType: 'ProjectTaskCategory', ComboDTO });
  }
  owner('SaveProjectMaster', {
    ProjectDTO: { ProjectName: 'Customer Service', StartDate: dayFrom(-200), OwnerUserID: 1 },
  });
  const { ProjectID } = store.find('Project', 'Customer Service')!;
  for (const [index, [TaskName, AccountID, category, status, ago, Response]] of tasks.entries()) {
    const contract = contractOf(store, AccountID)!;
    const { ContractID } = contract;
    const { ContactPerson, MobileNo } = addressOf(store, contract);
    const TaskCategoryID = entry('ProjectTaskCategory', category);
    const PTDTO = {
      TaskName,
      ContractID,
      TaskContact: ContactPerson,
      TaskMobileNo: MobileNo,
      ProjectID,
      TaskCategoryID,
      ...clerk('OnTaskCategoryChange', { PTDTO: { TaskCategoryID } }).PTDTO,
      StatusID: entry('ProjectTaskStatus', 'Open'),
      AssignedToUserID: index % 2 ? arun : 1,
    };
    clerk('SaveProjectTask', { PTDTO, BDJSON: JSON.stringify([{ ResponseID: 0, Response }]) });
    const task = store.find('Task', TaskName)!;
    // The server dates a task today, and closes none without the customer. These were written earlier, and he has confirmed.
    const CreatedDateTime = dayFrom(-ago);
    const { DueDateTime } = clerk('OnTaskPriorityChange', { PTDTO: { ...task, CreatedDateTime } }).PTDTO;
    const Responses = task.Responses.map((response: Data) => ({ ...response, ResponseDateTime: CreatedDateTime }));
    const StatusID = entry('ProjectTaskStatus', status);
    store.put('Task', { ...task, CreatedDateTime, DueDateTime, Responses, StatusID });
  }
}

/** A charge as the list in the form of contracts holds it. */
function chargeRow([ChargeType, days, Remarks, AmountDue, received]: Charge, dayFrom: (days: number) => string): Data {
  const cleared = { CashBankAccountID: 9, ClearedByUserID: 1, ClearedDate: dayFrom(days + 10) };
  return {
    ChargeType,
    ReminderStartDate: dayFrom(days),
    Remarks,
    AmountDue,
    Cleared: !!received,
    HideReminder: false,
    ...(received && { AmountReceived: received, ...cleared }),
    Changed: true,
  };
}

/** What the hosting service tells of a customer's books and their backups. */
const hosted = (CompanyName: string, dayFrom: (days: number) => string): Data => ({
  Books: [
    {
      ContractBookID: 1,
      DBName: 'main',
      CompanyName,
      LastTransactionDate: dayFrom(-1),
      BookCreationDate: dayFrom(-200),
      LogDateTime: dayFrom(-1),
    },
  ],
  Backups: [1, 2].map((FileNo) => ({
    FileNo,
    FileName: `main-${FileNo}.zip`,
    FileSizeInMB: 12.4,
    Uploaded: true,
    UploadDateTime: dayFrom(FileNo - 3),
    NumberOfTimeRestored: 0,
  })),
  CloudLastBackupCompletionDateTime: dayFrom(-1),
});
