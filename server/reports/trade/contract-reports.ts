import type { Data } from '../../../src/app/kit/data.ts';
import { dayOf } from '../../basics/time.ts';
import { ids } from '../../basics/values.ts';
import { chargesOf } from '../../masters/parties/contract-charges.ts';
import { addressOf, contractWith } from '../../masters/parties/contracts.ts';
import { taskRows } from '../../masters/parties/tasks.ts';
import { dueCharges } from '../../vouchers/money/owed-charges.ts';
import { type Entries, parties, since, until } from '../shared/entry.ts';
import { type Report, type Request, withNumbers } from '../shared/request.ts';

/** Those charges that are of the chosen customers, each with its contract. */
function ofCustomers({ DTO, context, accounts, chosenAccounts }: Request, charges: readonly Data[]): Data[] {
  const { store } = context;
  const sellers = ids(DTO.SalesPersonUserIDs);
  const contracts = new Map(store.list('Contract').map((contract) => [contract.ContractID, contract]));
  return charges.flatMap((charge) => {
    const contract = contracts.get(charge.ContractID);
    const { AccountID } = charge;
    if (!contract || !chosenAccounts.has(AccountID)) return [];
    const { ContractName = '', SalesPersonUserID, SolutionType } = contract;
    if (sellers.length && !sellers.includes(SalesPersonUserID)) return [];
    const { MobileNo = '', EMail = '' } = addressOf(store, contractWith(contract, AccountID));
    return [
      {
        ...charge,
        AccountName: accounts.get(AccountID)?.AccountName,
        ContractName,
        SalesPersonUserID,
        SolutionType,
        MobileNo,
        Email: EMail,
      },
    ];
  });
}

const within =
  ({ from, to }: Request, field: string) =>
  (row: Data): boolean => {
    const day = dayOf(row[field]);
    return !day || (day >= from && day <= to);
  };

/** All charges of a period, or those of which customers can be reminded, however old they are. */
const contractAnalysis: Report = (request) => {
  const { context, DTO } = request;
  const rows =
    DTO.RegisterType === 'Pending Analysis'
      ? ofCustomers(request, dueCharges(context))
      : ofCustomers(request, chargesOf(context)).filter(within(request, 'ReminderStartDate'));
  return withNumbers(rows.map((row) => ({ ...row, Amount: row.AmountDue })));
};

const smartContractAnalysis: Report = (request) =>
  ofCustomers(request, chargesOf(request.context))
    .filter(within(request, 'ReminderStartDate'))
    .map(({ SolutionType, Remarks }) => ({ Qty: 1, SolutionType, ProductName: Remarks }));

const tasks: Report = (request) =>
  taskRows(request.context.store)
    .filter((task) => request.chosenAccounts.has(task.AccountID))
    .filter(within(request, 'CreatedDate'));

export const contractReports = {
  ContractAnalysis: {
    rows: contractAnalysis,
    options: [since, until, parties],
    types: ['All Charges', 'Pending Analysis'],
    parts: { SelectAll: '', SendSMS: '', EMail: '' },
    ahead: true,
  },
  SmartContractAnalysis: { rows: smartContractAnalysis, options: [since, until], ahead: true },
  TaskReport: { rows: tasks, options: [since, until] },
} satisfies Entries;
