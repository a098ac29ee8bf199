import type { Screen } from '../../src/app/core/constants/screens.ts';
import { type Data, read } from '../../src/app/kit/data.ts';
import type { Handler } from '../context.ts';
import { drop, keep } from '../masters/keeping.ts';
import { entriesOf, listNumber } from '../masters/lookups.ts';
import { staffOf } from '../masters/users.ts';
import { demand, demandStaff } from '../rights.ts';
import { kindOf } from '../store.ts';
import { ids } from '../values.ts';

/**
 * Masters that are stored just as their forms send them: the kind, the screens whose rights count (without one it is
 * left to administrators), and three operations, each with the place of the id or record in its request. Where the reply
 * holds the record in a field, the field stands last.
 */
const masters: [kind: string, screens: Screen[], fill: string, save: string, remove: string][] = [
  [
    'Currency',
    ['Currencies'],
    'FillCurrency CurrencyDTO.CurrencyID',
    'SaveCurrency CurrencyDTO',
    'DeleteCurrency CurrencyDTO.CurrencyID',
  ],
  [
    'Scrip',
    ['ShareScripMaster'],
    'FillScrip ScripMasterDTO.ScripID',
    'SaveScrip ScripMasterDTO',
    'DeleteScrip ScripMasterDTO.ScripID',
  ],
  [
    'ModeOfPayment',
    ['ModesOfPayment'],
    'FillModeOfPaymentDetails IDFieldValue MOPTable',
    'SaveModeOfPayment MOPDto',
    'DeleteModeOfPayment IDFieldValue',
  ],
  ['News', ['NewsMaster'], 'FillNews IDFieldValue', 'SaveNews NewsDTO', 'DeleteNews IDFieldValue'],
  ['FAQ', ['FAQMaster'], 'FillFAQ IDFieldValue', 'SaveFAQ FAQDTO', 'DeleteFAQ IDFieldValue'],
  [
    'Project',
    ['ProjectMaster'],
    'FillProjectMaster IDFieldValue PTTable',
    'SaveProjectMaster ProjectDTO',
    'DeleteProjectMaster IDFieldValue',
  ],
  ['Warehouse', [], 'FillWarehouseDetails WarehouseID', 'SaveWarehouse WarehouseDTO', 'DeleteWarehouse WarehouseID'],
  ['Division', [], 'FillDivision IDFieldValue', 'SaveDivision DivDTO', 'DeleteDivision IDFieldValue'],
  ['Role', [], 'FillRoleMaster IDFieldValue', 'SaveRoleMaster RMDTO', 'DeleteRoleMaster IDFieldValue'],
];

function operationsOf([kind, screens, fill, save, remove]: (typeof masters)[number]): Record<string, Handler> {
  const [filling, idPath, part] = fill.split(' ');
  const [saving, recordPath] = save.split(' ');
  const [removing, removedPath] = remove.split(' ');
  return {
    [filling]: (body, context) => {
      demand(context, 'CanView', ...screens);
      const record = context.store.get(kind, read(body, idPath)) ?? { [kindOf(kind).id]: 0 };
      return part ? { [part]: record } : record;
    },
    [saving]: (body, context) => {
      keep(context, kind, read(body, recordPath), screens);
      return '';
    },
    [removing]: (body, context) => {
      drop(context, kind, read(body, removedPath), screens);
      return '';
    },
  };
}

const plainOperations: Record<string, Handler> = Object.assign({}, ...masters.map(operationsOf));

export const recordOperations: Record<string, Handler> = {
  ...plainOperations,

  LoadProjectMasterComboValues: (_, context) => {
    demandStaff(context);
    return {
      TaskCategoryCombo: entriesOf(context.store, 'ProjectTaskCategory'),
      SalesPersonCombo: staffOf(context.store),
    };
  },
  /** The task categories of a project come as a list as well. */
  FillProjectMaster: (body, context) => {
    const { PTTable } = plainOperations.FillProjectMaster(body, context) as Data;
    return { PTTable, SelectedSubgroupIDs: ids(PTTable.ProjectCategories) };
  },

  LoadWarehouseComboValues: (_, context) => {
    demandStaff(context);
    const { store } = context;
    return {
      WarehouseCombo: store.list('Warehouse'),
      UnitNameCombo: entriesOf(store, 'UnitName'),
      LocationCombo: store.list('Location').map(({ LocationID, LocationName }) => ({ LocationID, LocationName })),
    };
  },

  /** Cost centres are a lookup list with a category above each entry; `FillComboMaster` fills them too. */
  LoadCostCenterComboValues: (_, context) => {
    demandStaff(context);
    return { CostCategoryCombo: entriesOf(context.store, 'CostCategory'), ComboTypeID: listNumber('CostCenter') };
  },
  SaveCostCenter: ({ ComboDTO }, context) => {
    keep(context, 'CostCenter', ComboDTO, ['CostCenters']);
    return '';
  },
  DeleteCostCenter: ({ IDFieldValue }, context) => {
    drop(context, 'CostCenter', IDFieldValue?.ComboID ?? IDFieldValue, ['CostCenters']);
    return '';
  },
};
