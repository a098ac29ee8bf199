import { namesInList } from '../../core/names-in-list.ts';
import type { RptDTO } from '../../core/records/report.ts';
import type { Data } from '../../kit/data.ts';

/** Where a report record keeps what was chosen of a kind. */
interface Fields {
  /** The ids, with commas between them. */
  ids?: string;
  names?: string;
  /** Where an earlier choice stands, if not among the ids; "" for nowhere. */
  from?: string;
  /** Takes the first id as a number. */
  first?: string;
}

const fields = (ids: string, names: string, more: Fields = {}): Fields => ({ ids, names, ...more });
const remarks: Fields = { names: 'SelectedRemarks', from: 'Remarks' };
const voucherTypes = fields('VoucherTypeIDs', 'SelectedVoucherTypeNames');
const prints = fields('VoucherTypePrintIDs', 'SelectedVoucherTypeNames');
const taxCodes = fields('TaxCodeIDs', 'SelectedTaxCodeNames');

/** Kinds whose fields are not named after them. */
const special: Record<string, Fields> = {
  Article: fields('BatchIDs', 'SelectedBatchNames'),
  SMSGateway: { names: 'SelectedContractNames', from: 'SMSAccountID', first: 'SMSAccountID' },
  SMSCommunication: { from: '', first: 'SMSAccountID' },
  News: { from: 'ComboID', first: 'ComboID' },
  FAQ: { ids: 'FAQIDs' },
  RoleMaster: fields('RoleIDs', 'SelectedRoleNames'),
  AccountName: fields('AccountIDs', 'SelectedAccountNames'),
  Pricelist: fields('PriceListIDs', 'SelectedPriceListNames'),
  MatrixMaster: fields('MatrixIDs', 'SelectedMatrix1Names'),
  MatrixList: fields('ComboTypeIDs', 'ComboType'),
  MatrixDetails: fields('MatrixDetailIDs', 'SelectedMatrix1Names'),
  Subgroup: fields('SubGroupIDs', 'SelectedSubGroupNames'),
  SalesPerson: fields('SalesPersonUserIDs', 'SelectedSalesPersonNames'),
  ProjectMaster: fields('SalesPersonUserIDs', 'SelectedSalesPersonNames', { from: '' }),
  ProductName: fields('ProductIDs', 'SelectedProductNames'),
  ProjectTaskCategory: fields('TaskCategoryIDs', 'SelectedTaskCategoryNames'),
  ProjectTaskPriority: fields('TaskPriorityIDs', 'SelectedTaskPriorityNames'),
  ProjectTaskStatus: fields('TaskStatusIDs', 'SelectedTaskStatusNames'),
  Section: fields('ProductSectionIDs', 'SelectedSectionNames'),
  Subsection: fields('ProductSubsectionIDs', 'SelectedSubsectionNames'),
  UnitName: fields('UnitNameIDs', 'SelectedUnitNames'),
  RegisterRemarks: remarks,
  OutstandingRemarks: remarks,
  RegisterVoucherType: voucherTypes,
  OutstandingVoucherType: voucherTypes,
  VoucherTypePrint: prints,
  VoucherTypeExpenses: prints,
  RegisterTaxCode: taxCodes,
  RegisterTaxCodes: taxCodes,
  RegisterProductBrand: fields('RegisterBrandIDs', 'SelectedRegisterBrandNames'),
  RegisterTradingAccount: fields('TradingAccountIDs', 'SelectedRegisterTradingAccounts'),
  Reason: fields('RegisterReasonIDs', 'SelectedReasonNames'),
  CostCategory: fields('CostCenterIDs', 'SelectedCostCenterNames'),
  BarcodeMaster: fields('BarcodeIDs', 'SelectedBarcodeNames'),
  BatchSupplier: fields('SupplierIDs', 'SelectedBatchSupplierNames'),
  BatchSubgroup: fields('SubGroupIDs', 'SelectedBatchSubgroupNames'),
  BatchCity: fields('SupplierCityIDs', 'SelectedBatchCityNames'),
};

/** The fields of a kind: X keeps its choice in `XIDs` and `SelectedXNames`, custom fields and matrices keep names only. */
export function fieldsOf(kind: string): Fields {
  if (Object.hasOwn(special, kind)) return special[kind];
  if (/^Matrix[1-5]$/.test(kind)) return fields(kind, `Selected${kind}Names`);
  if (/^(Account|Product)Custom\d+$/.test(kind)) return { names: `Selected${kind}`, from: '' };
  if (/^(Matrix|BMCustom|BDCustom)\d+$/.test(kind)) return { names: `Selected${kind}Names`, from: '' };
  return fields(`${kind}IDs`, `Selected${kind}Names`);
}

/** The name of the server's list, which is also the title. */
export const listOf = (kind: string): string => kind.replace('Register', '');

/** The name that a business gave to a list, such as "Size". The layout of a report tells it. */
export const ownName = ({ SearchListType: kind, RDTO }: RptDTO): string | undefined => RDTO?.[kind];

/** The entries that were chosen before, as far as they are still on the list. Some kinds keep nothing but names. */
export function earlierChoice(kind: string, record: RptDTO, rows: readonly Data[]): Data[] {
  const { ids, names, from = ids, first } = fieldsOf(kind);
  const chosen = from ? numbersIn(record[from]) : [];
  if (chosen.length || ids || first || !names) return chosen.flatMap((id) => rows.filter((row) => row.ID === id));
  const isOffered = (name: string) => rows.some((row) => row.Description === name);
  const texts = namesInList(String(record[names] ?? ''), isOffered);
  return rows.filter((row) => texts.includes(row.Description));
}

export const numbersIn = (text: unknown): number[] =>
  String(text ?? '')
    .split(',')
    .map((part) => parseInt(part, 10))
    .filter((id) => id);

/** What a choice changes in the caller's record. */
export function changesOf(kind: string, record: RptDTO, rows: readonly Data[]): Partial<RptDTO> {
  const { ids, names, first } = fieldsOf(kind);
  const chosen = rows.map((row) => row.ID).join(',');
  const changes: Data = {};
  const one = rows.length === 1 ? Number(rows[0].ID) : 0;
  if (record.SingleSelectionMode || kind === 'Section' || kind === 'Subsection') changes.ComboID = one;
  // Some names have no place in the record before the first choice.
  const known = [ids, names].some((field) => field && field in record);
  if (ids && known) changes[ids] = chosen;
  if (names && known) changes[names] = rows.map((row) => row.Description).join(', ');
  if (first) changes[first] = Number(rows[0]?.ID) || 0;
  return changes;
}
