import type { Data } from '../../src/app/kit/data.ts';
import type { Context, Handler } from '../context.ts';
import { demandStaff } from '../masters/keeping.ts';
import { kindOf } from '../store.ts';

const salesPerson = (user: Data) => !!user['IsSalesPerson'];
const inGroups =
  (...groups: number[]) =>
  ({ GroupID }: Data) =>
    groups.includes(GroupID);

/** Pick lists that are not called like the masters they show, or show only some of them. */
const lists: Record<string, [kind: string, fits?: (record: Data, asked: Data) => boolean]> = {
  AccountName: ['Account'],
  PreferredVendor: ['Account', inGroups(25)],
  TradingAccount: ['Account', inGroups(14, 15)],
  ProductName: ['Product'],
  SalesPerson: ['User', salesPerson],
  RoleMaster: ['Role'],
  Pricelist: ['PriceList'],
  Section: ['ProductSection'],
  Subsection: ['ProductSubSection'],
  TaxClass: ['GSTClass'],
  ToLocation: ['Location'],
  FromWarehouse: ['Warehouse'],
  ToWarehouse: ['Warehouse'],
  VoucherType: [
    'VoucherType',
    ({ VoucherType }, asked) => !asked['VoucherType'] || VoucherType === asked['VoucherType'],
  ],
  Contract: ['Contract', ({ AccountName = '' }, { SearchValue = '' }) => holds(AccountName, SearchValue)],
};

const holds = (text: string, part: string) => text.toLowerCase().includes(String(part).trim().toLowerCase());

const listOf = (name: string) => (Object.hasOwn(lists, name) ? lists[name] : ([name] as const));

function rows(context: Context, list: string, asked: Data = {}): Data[] {
  demandStaff(context);
  const [kind, fits] = listOf(list);
  return context.store.list(kind).filter((record) => !fits || fits(record, asked));
}

/** The whole list of a kind of master, each row with its id and name. */
const all =
  (kind: string): Handler =>
  (_, context) => {
    const { id, name } = kindOf(kind);
    return rows(context, kind).map((record) => ({ [id]: record[id], [name]: record[name] }));
  };

/** What the search and pick dialogs offer. */
export const pickListOperations: Record<string, Handler> = {
  GetMultiSelectDataForOptions: ({ SearchString, RptDTO }, context) => {
    const { id, name } = kindOf(listOf(SearchString)[0]);
    const found = rows(context, SearchString, RptDTO);
    return { OptionData: found.map((record) => ({ ID: record[id], Description: record[name] })) };
  },
  GetComboDTForOptions: ({ ComboType }, context) =>
    rows(context, ComboType).map(({ ComboID, ComboName }) => ({ ComboID, [ComboType]: ComboName })),
  GetVoucherTypeListForSearch: ({ VoucherType }, context) =>
    rows(context, 'VoucherType', { VoucherType }).map(({ VoucherTypeID, VoucherName }) => ({
      VoucherTypeID,
      VoucherName,
    })),
  GetSalesPersonDTForOptions: (_, context) =>
    rows(context, 'SalesPerson').map(({ UserID, UserName }) => ({ UserID, UserName })),
  GetAccountMasterDTForOptions: all('Account'),
  GetAccountGroupDTForOptions: all('AccountGroup'),
  GetTransportMasterDTForOptions: all('Transport'),
  GetModeOfPaymentDTForOptions: all('ModeOfPayment'),
  GetLocationMasterDTForOptions: all('Location'),
  GetWarehouseDTForOptions: all('Warehouse'),
  GetRoleMasterList: all('Role'),
  GetCompanyMasterList: all('Company'),
  GetUserMasterList: all('User'),
};
