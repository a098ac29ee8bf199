import { Service } from '@angular/core';
import { masterOperations } from './master-operations.ts';
import { serviceOf } from './service.ts';

/** Masters, settings, roles, users, companies, the financial year and the pick lists. */
@Service()
export class MasterService extends serviceOf(masterOperations) {}
