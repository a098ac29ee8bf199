import { Service } from '@angular/core';
import type { ComboDTO } from '../records/masters.ts';
import { ContractDTO } from '../records/organisation.ts';
import type { Call } from './call.ts';
import { masterOperations } from './master-operations.ts';
import { callOf, serviceOf } from './service.ts';

const { GetRecurrenceDetails, DeleteCostCenter, ...others } = masterOperations;

/** Masters, settings, roles, users, companies, the financial year and the pick lists. */
@Service()
export class MasterService extends serviceOf(others) {
  /** The billing rows of a contract: "Pending", "Cleared" or "All". They are asked for with a contract that is new. */
  GetRecurrenceDetails(ContractID: number, ReportType: string): Call {
    const contract = { ...ContractDTO(), ContractID, ReportType };
    return callOf(this.app, 'GetRecurrenceDetails', GetRecurrenceDetails, [contract]);
  }

  /** A cost centre travels whole where others are named by their ids. */
  DeleteCostCenter(entry: ComboDTO): Call {
    return callOf(this.app, 'DeleteCostCenter', DeleteCostCenter, [entry]);
  }
}
