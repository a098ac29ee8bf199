/*
 * Answers the screens on the contracts of customers and sends reminders of due charges. Staff and
 * account holders use the same operations: `asked` settles whose contract is meant, and what goes
 * into an answer depends on the kind of caller and on `isAdmin`. Charges are shown and billed for
 * administrators only, while reminders depend on the rights to send from the analysis of
 * contracts. `remind` finishes all its letters before the first one goes to the outbox.
 */
import { idOf } from '../../../src/app/core/constants/screens.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { type Context, type Handler, Refusal } from '../../basics/context.ts';
import { emlOf } from '../../basics/letters.ts';
import { number } from '../../basics/values.ts';
import { entriesOf } from '../../masters/business/lookups.ts';
import { demand, demandAccount, demandScreen, may } from '../../masters/business/rights.ts';
import { staffOf } from '../../masters/business/users.ts';
import { moneyAccounts } from '../../masters/parties/accounts.ts';
import { companyAt } from '../../masters/parties/company.ts';
import { textOfCharge } from '../../masters/parties/contract-charges.ts';
import {
  addressOf,
  begunFor,
  captionOf,
  contractFor,
  contractOf,
  contractWith,
  deleteContract,
  relatedTo,
  saveContract,
} from '../../masters/parties/contracts.ts';
import { senderFor } from '../../masters/parties/senders.ts';
import { chargesIn, dueCharges } from '../../vouchers/money/owed-charges.ts';
import { noteMessage } from '../../vouchers/record/log.ts';
import { aboutFirstBill, billCharge } from '../../vouchers/saving/contract-bills.ts';

const addressLists = ['Street', 'Area', 'City', 'PostalCode', 'Country', 'State'];

/** The contract that is asked for, by its id or by its customer. Account holders may ask for their own. */
function asked(context: Context, { ContractID, AccountID }: Data): Data | undefined {
  const { store, caller } = context;
  // An id of 0 counts as none, and the contract is then looked up by its customer.
  const contract = number(ContractID) ? store.get('Contract', ContractID) : undefined;
  if (number(ContractID) && !contract) throw new Refusal('This contract does not exist any more.');
  if (caller.kind === 'User') {
    // The account named in the contract goes before the one that was sent, so the right is checked
    // for the customer whose contract is really shown.
    demandAccount(context, contract?.AccountID ?? AccountID);
    return contract ?? contractOf(store, AccountID);
  }
  if (contract && contract.AccountID !== caller.id) throw new Refusal('Permission denied.');
  // Account holders get the contract found by their own id. An `AccountID` that they send has no
  // effect.
  return contractOf(store, caller.id);
}

/** Charges are for administrators, whatever a role grants. */
function demandAdmin({ isAdmin }: Context): void {
  if (!isAdmin) throw new Refusal('Permission denied.');
}

/** The contracts of customers, and what they are charged. */
export const contractOperations: Record<string, Handler> = {
  /** Customers get no lists that are made of the addresses of others. */
  LoadContractMasterComboValues: (_, context) => {
    demandScreen(context, 'ContractMaster');
    const { store, caller, isAdmin } = context;
    const staff = caller.kind === 'User';
    const lists = addressLists.map((kind) => {
      // Countries and states tell nothing about other customers. The remaining lists are still
      // sent to account holders, but empty, so the answer has the same fields for everybody.
      const open = staff || kind === 'Country' || kind === 'State';
      return [`${kind}Combo`, open ? entriesOf(store, kind) : []];
    });
    return {
      ...Object.fromEntries(lists),
      SalesPersonCombo: staff ? staffOf(store) : [],
      CashBankAccountCombo: isAdmin ? moneyAccounts(store) : [],
    };
  },

  FillContractDetails: ({ ContractDTO }, context) => {
    const { store, caller, isAdmin } = context;
    const { ReportType = 'Pending' } = ContractDTO;
    const contract = asked(context, ContractDTO);
    if (!contract) {
      // Whoever may add contracts gets a form that is filled in for a start instead of a refusal.
      if (!may(context, 'CanAdd', 'ContractMaster')) throw new Refusal('This customer has no contract yet.');
      // An account holder can begin a contract only for himself, whatever account the request
      // names.
      const AccountID = caller.kind === 'Account' ? caller.id : number(ContractDTO.AccountID);
      return { ContractDTO: begunFor(store, ContractDTO, AccountID) };
    }
    demand(context, 'CanView', 'ContractMaster');
    // Each part that the caller may not see is an empty list: charges and books are for
    // administrators, related contracts for staff.
    return {
      ContractDTO: { ...contractFor(context, contract), ReportType },
      ContractRecurrenceList: isAdmin ? chargesIn(context, contract.ContractID, ReportType) : [],
      RelatedContractList: caller.kind === 'User' ? relatedTo(store, contract) : [],
      ContractBookList: (isAdmin && contract.Books) || [],
      ReportData: contract.Backups ?? [],
    };
  },

  SaveContract: (body, context) => {
    saveContract(context, body);
    return '';
  },
  DeleteContract: ({ ContractDTO }, context) => {
    deleteContract(context, ContractDTO?.ContractID);
    return '';
  },

  SwitchContractToParent: ({ IDFieldValue }, context) => {
    demand(context, 'CanEdit', 'ContractMaster');
    const contract = context.store.get('Contract', IDFieldValue);
    // A missing contract and one without a parent are refused alike, as there is nothing to
    // switch.
    if (!contract?.ParentContractID) throw new Refusal('Invalid Data.');
    demandAccount(context, contract.AccountID);
    // This writes to the store directly, so the revision is raised by hand: 4 becomes 5, and a
    // form that was opened before can be told from the current state.
    context.store.put('Contract', { ...contract, ParentContractID: 0, Revision: number(contract.Revision) + 1 });
    return { Message: '' };
  },

  GetRecurrenceDetails: ({ ContractDTO }, context) => {
    demandAdmin(context);
    const { ContractID, ReportType } = ContractDTO;
    return { Message: '', ContractRecurrenceList: chargesIn(context, number(ContractID), ReportType) };
  },

  GenerateVoucherForContractRecurrence: ({ IDFieldValue, VoucherType }, context) => {
    demandAdmin(context);
    // The type goes into the billing as it is, so only these two names get through.
    const name = VoucherType === 'Sale' || VoucherType === 'Proforma' ? VoucherType : undefined;
    if (!name) throw new Refusal('A charge becomes a proforma or an invoice.');
    // The product is there also after a no: its owner gives it his own code then.
    const question = aboutFirstBill(context);
    // The question is returned and not thrown. Nothing is billed until the request comes again
    // with exactly this text among those agreed to.
    if (question && !context.agreed?.includes(question)) return { Message: question, AsksFirst: true };
    return { Message: '', VouID: billCharge(context, IDFieldValue, name) };
  },

  SendReportSMS: (body, context) => remind(context, body, 'SMS'),
  SendReportEmail: (body, context) => remind(context, body, 'Email'),
};

/** Writes to those who owe some charges that they are due: one letter for each contract, to all of them or to none. */
function remind(context: Context, { ScreenID, ListOfDeletedIDs }: Data, way: 'SMS' | 'Email'): Data {
  demand(context, way === 'SMS' ? 'CanSMS' : 'CanEmail', 'ContractAnalysis');
  if (ScreenID !== idOf('ContractAnalysis')) throw new Refusal('Nothing can be sent from here.');
  const { store, outbox, place } = context;
  const chosen = new Set(ListOfDeletedIDs);
  // Goes through the charges that are due and not through the chosen ids. A chosen charge that is
  // not due drops out silently, and only if none remains is the request refused.
  const owed = dueCharges(context).filter((charge) => chosen.has(charge.ContractRecurrenceID));
  if (!owed.length) throw new Refusal('None of these charges is due.');
  const sender = senderFor(context);
  // Both ids form the key, because charges of one contract can be owed by different accounts.
  // Charges of contract 7 owed by 101 and 102 make two letters; two charges owed by 101 share one.
  const byDebtor = Map.groupBy(owed, ({ ContractID, AccountID }) => `${ContractID} ${AccountID}`);
  // Only composes. A refusal for any debtor, for lack of a right or an address, ends the request
  // here, before anything has been sent or noted.
  const letters = [...byDebtor.values()].map((own) => {
    // The key makes these two ids equal within the group, so the first charge speaks for all.
    const [{ ContractID, AccountID }] = own;
    const contract = contractWith(store.get('Contract', ContractID), AccountID);
    demandAccount(context, AccountID);
    const { EMail, MobileNo, ContactPerson } = addressOf(store, contract);
    const to = way === 'SMS' ? MobileNo : EMail;
    const missing = way === 'SMS' ? 'mobile number' : 'e-mail address';
    if (!to) throw new Refusal(`${captionOf(store, contract)} has no ${missing}. Nothing was sent.`);
    const { PrintName = '' } = companyAt(store, place);
    const text = `Dear ${ContactPerson || 'customer'},\n\nthis is due:\n${own.map(textOfCharge).join('\n')}\n\n${PrintName}\n`;
    const subject = `Payment due to ${PrintName}`;
    // A text message is a plain file with the receiver in its first line, while an e-mail gets
    // sender and subject as well.
    const letter = way === 'SMS' ? `To: ${to}\n\n${text}` : emlOf({ sender, to, subject, text });
    const Receiver = store.get('Account', AccountID)?.AccountName;
    return { letter, Way: way, Receiver, Address: to, Subject: way === 'SMS' ? '' : subject, Message: text };
  });
  // The finished letter goes to the outbox only. The log gets the other fields, among them the
  // bare text and the address that was used.
  for (const { letter, ...message } of letters) {
    outbox(`reminder by ${way}.${way === 'SMS' ? 'txt' : 'eml'}`, letter);
    noteMessage(context, message);
  }
  return { Message: '' };
}
