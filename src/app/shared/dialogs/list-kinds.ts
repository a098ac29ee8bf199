import type { MasterService } from '../../core/calls/master-service.ts';
import { RptDTO } from '../../core/records/report.ts';
import type { Call } from '../../core/calls/call.ts';
import { fieldsOf } from './search-kinds.ts';

/** How the whole list of a kind is fetched, shown, and handed back. */
interface ListKind {
  load: (masters: MasterService, record: RptDTO) => Call;
  id: string;
  name: string;
  caption: string;
  ids: string;
  names: string;
  /** Takes a single choice as a whole record. */
  record?: string;
  /** The field of the names that are written, where another one is shown. */
  written?: string;
  /** An earlier choice shows in a multiple choice only. */
  fresh?: boolean;
}

type Load = ListKind['load'];
const kind = (load: Load, id: string, name: string, more: Partial<ListKind> = {}): ListKind => ({
  load,
  id,
  name,
  caption: name,
  ids: `${id}s`,
  names: `Selected${name}s`,
  ...more,
});

const payments = kind((masters) => masters.GetModeOfPaymentDTForOptions(), 'ModeOfPaymentID', 'ModeOfPaymentName');

const own: Record<string, ListKind> = {
  Account: kind((masters) => masters.GetAccountMasterDTForOptions(), 'AccountID', 'AccountName', {
    caption: 'Account Name',
    fresh: true,
  }),
  VoucherType: kind(
    (masters, { VoucherType }) => masters.GetVoucherTypeListForSearch(VoucherType),
    'VoucherTypeID',
    'VoucherName',
    { fresh: true },
  ),
  VoucherTypePrint: kind(
    (masters, { VoucherTypeLocationID }) => masters.GetVoucherTypePrintList(VoucherTypeLocationID),
    'VoucherTypePrintID',
    'PrintFormatName',
    { names: 'SelectedVoucherNames', written: 'VoucherName', fresh: true },
  ),
  Product: kind((masters) => masters.getProductList(RptDTO()), 'ProductID', 'ProductName', { fresh: true }),
  'Account Groups': kind((masters) => masters.GetAccountGroupDTForOptions(), 'GroupID', 'GroupName', {
    ids: 'AccountGroupMasterIDs',
    names: 'SelectedAccountGroupNames',
    record: 'AccountDTO',
  }),
  Warehouse: kind((masters) => masters.GetWarehouseDTForOptions(), 'WarehouseID', 'WarehouseName', {
    record: 'WarehouseDTO',
  }),
  Transport: kind((masters) => masters.GetTransportMasterDTForOptions(), 'TransportID', 'TransportName', {
    record: 'TransportDTO',
  }),
  ModeOfPayment: payments,
  ModeOfPayments: { ...payments, record: 'ModeOfPaymentDTO' },
  RoleMaster: kind((masters) => masters.GetRoleMasterDTForOptions(), 'RoleID', 'RoleName'),
  BarcodeGeneratorMaster: kind(
    (masters) => masters.GetBarcodeGeneratorMasterDTForOptions(),
    'BarcodeGeneratorID',
    'BarcodeGeneratorName',
  ),
  CompanyMaster: kind((masters) => masters.GetCompanyMasterDTForOptions(), 'CompanyID', 'CompanyName'),
  BarcodeMaster: kind((masters) => masters.GetBarcodeMasterDTForOptions(), 'BarcodeID', 'BarcodeName'),
  UserMaster: kind((masters) => masters.GetUserMasterDTForOptions(), 'UserID', 'UserName'),
  Location: kind((masters) => masters.GetLocationMasterDTForOptions(), 'LocationID', 'LocationName', {
    record: 'LocationDTO',
  }),
};

/** Lookup lists whose choice is kept under other names than those of the grid search. */
const lookups: Record<string, Partial<ListKind>> = {
  'Mode Of Payment': { name: 'ModeOfPayment', ids: 'ModeOfPaymentIDs', names: 'SelectedModeOfPaymentNames' },
  Term: { ids: 'TermIDs', names: 'SelectedTerminalNames' },
  GoodsDescription: { ids: 'Description', names: 'SelectedGoodDescriptionNames' },
  UserGroup: { ids: 'UserIDs' },
  UserSubGroup: { ids: 'UserIDs' },
};

/** Every other kind is a lookup list, whose entries carry their name under the name of the list. */
export function listKind(type: string): ListKind {
  if (Object.hasOwn(own, type)) return own[type];
  const { ids = `${type}IDs`, names = `Selected${type}Names` } = fieldsOf(type);
  return {
    load: (masters, { SingleSelectionMode, ComboTypeID }) =>
      masters.GetComboList(type, SingleSelectionMode, ComboTypeID),
    id: 'ComboID',
    name: type,
    caption: type,
    ids,
    names,
    record: 'ComboDTO',
    ...lookups[type],
  };
}
