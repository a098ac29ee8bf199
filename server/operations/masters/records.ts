/*
 * Builds the request handlers that read, save and delete master records. Most come from the
 * `masters` table: `operationsOf` turns an entry into three handlers, and the entry's `told` and
 * `prepare` hooks shape what goes out and what is stored. A handler picks the record or its id out
 * of the request body by the first key that `masterOperations` lists for the operation. The
 * generated handlers are then merged with some written by hand, which load choices for forms or do
 * not fit the table.
 */
import { masterOperations } from '../../../src/app/core/calls/master-operations.ts';
import type { Operation } from '../../../src/app/core/calls/operation.ts';
import type { Screen } from '../../../src/app/core/constants/screens.ts';
import { needsAccount, PaymentTypes } from '../../../src/app/core/constants/vocabulary.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { type Context, type Handler, Refusal } from '../../basics/context.ts';
import { kindOf, type kinds } from '../../basics/store.ts';
import { ids, number } from '../../basics/values.ts';
import { demandKeeping, drop, keep } from '../../masters/business/keeping.ts';
import { choicesOf, entriesOf, listNumber } from '../../masters/business/lookups.ts';
import { onlyDefault, refuseLoop } from '../../masters/business/record-rules.ts';
import { isUsed } from '../../masters/business/references.ts';
import { demand, demandStaff } from '../../masters/business/rights.ts';
import { roleAsTold, toldRole } from '../../masters/business/roles.ts';
import { staffOf } from '../../masters/business/users.ts';
import { preparedBill, toldBill } from '../../masters/goods/bill-of-materials.ts';
import { askAboutGoods, onlyDefaultWarehouse, refuseStrangeGoods } from '../../masters/goods/warehouses.ts';
import { ownCurrency } from '../../vouchers/record/currency.ts';

/**
 * Ties the names in the table to the keys of `masterOperations`, so a misspelt operation fails to
 * compile instead of failing on lookup.
 */
type OperationName = keyof typeof masterOperations;

/** A master that is stored just as its form sends it. */
interface Master {
  /** The screens whose rights count; without one it is left to administrators. */
  screens: readonly Screen[];
  /** The three operations. Each names the record by its first argument, the record itself or its id. */
  fill: OperationName;
  save: OperationName;
  remove: OperationName;
  /** What `fill` answers, where that is not the record alone. */
  told?: (record: Data, context: Context) => Data;
  /** What is stored of the record that was sent. Refuses what is wrong with it. */
  prepare?: (record: Data, context: Context) => Data;
}

/**
 * The keys must be kinds of the store, and a kind may be left out. An entry needs hooks only where
 * its record is not stored or answered as it stands.
 */
const masters: { [Kind in keyof typeof kinds]?: Master } = {
  Currency: {
    screens: ['Currencies'],
    fill: 'FillCurrency',
    save: 'SaveCurrency',
    remove: 'DeleteCurrency',
    // Only a currency marked inactive is compared with the books' own. The symbol is counted after
    // trimming: "." passes, "Paise" has five signs and is refused, and a missing one counts as
    // empty and passes.
    prepare: (currency, { store }) => {
      if (isOn(currency.IsInactive) && number(currency.CurrencyID) === ownCurrency(store))
        throw new Refusal('The books are kept in this currency, so it stays active.');
      // Some take it for the name of the smaller coin.
      if (String(currency.DecimalSymbol ?? '').trim().length > 1)
        throw new Refusal('The decimal symbol is one sign, such as the point in 1.50.');
      return currency;
    },
  },
  Scrip: { screens: ['ShareScripMaster'], fill: 'FillScrip', save: 'SaveScrip', remove: 'DeleteScrip' },
  ModeOfPayment: {
    screens: ['ModesOfPayment'],
    fill: 'FillModeOfPaymentDetails',
    save: 'SaveModeOfPayment',
    remove: 'DeleteModeOfPayment',
    // The parameter's name becomes the key in the answer, so renaming it changes what the client
    // receives.
    told: (MOPTable) => ({ MOPTable }),
    prepare: (mode) => {
      // Comes first, so that `needsAccount` below is asked only about a known payment type. A
      // missing type is refused here as well.
      if (!Object.values(PaymentTypes).includes(mode.ModeOfPaymentType)) throw new Refusal('Payment Type is required.');
      if (needsAccount(mode.ModeOfPaymentType) && !number(mode.AccountID)) throw new Refusal('Account is required.');
      return mode;
    },
  },
  News: { screens: ['NewsMaster'], fill: 'FillNews', save: 'SaveNews', remove: 'DeleteNews' },
  FAQ: { screens: ['FAQMaster'], fill: 'FillFAQ', save: 'SaveFAQ', remove: 'DeleteFAQ' },
  Matrix: {
    screens: ['ProductMatrixMaster'],
    fill: 'FillMatrixMaster',
    save: 'SaveMatrixMaster',
    remove: 'DeleteMatrixMaster',
    // A matrix without an id, or with id 0 as a blank one has, is reported as unused without
    // asking the database.
    told: (MatrixMaster, { database }) => ({
      MatrixID: MatrixMaster.MatrixID,
      MatrixMaster,
      IsUsed: !!MatrixMaster.MatrixID && isUsed(database, 'Matrix', MatrixMaster),
    }),
  },
  BOM: {
    screens: ['BOM'],
    fill: 'FillBillOfMaterials',
    save: 'SaveBillOfMaterials',
    remove: 'DeleteBillOfMaterials',
    told: toldBill,
    prepare: preparedBill,
  },
  Project: {
    screens: ['ProjectMaster'],
    fill: 'FillProjectMaster',
    save: 'SaveProjectMaster',
    remove: 'DeleteProjectMaster',
    told: (PTTable) => ({ PTTable, SelectedSubgroupIDs: ids(PTTable.ProjectCategories) }),
  },
  Warehouse: {
    screens: [],
    fill: 'FillWarehouseDetails',
    save: 'SaveWarehouse',
    remove: 'DeleteWarehouse',
    // Runs while the arguments of `keep` are worked out, so if any of these calls throws, the
    // warehouse is not stored.
    prepare: (warehouse, context) => {
      refuseLoop(context, 'Warehouse', 'ParentWarehouseID', warehouse);
      refuseStrangeGoods(context, warehouse);
      askAboutGoods(context, 'Warehouse', warehouse);
      onlyDefaultWarehouse(context.store, warehouse);
      return warehouse;
    },
  },
  Division: { screens: [], fill: 'FillDivision', save: 'SaveDivision', remove: 'DeleteDivision' },
  Role: {
    screens: [],
    fill: 'FillRoleMaster',
    save: 'SaveRoleMaster',
    remove: 'DeleteRoleMaster',
    told: toldRole,
    prepare: roleAsTold,
  },
  BarcodeMaster: {
    screens: [],
    fill: 'FillBarcodeMasterDetails',
    save: 'SaveBarcodeMaster',
    remove: 'DeleteBarcodeMaster',
    prepare: onlyDefault('BarcodeMaster', 'SetAsDefault'),
  },
  BarcodeGenerator: {
    screens: [],
    fill: 'FillBarcodeGeneratorDetails',
    save: 'SaveBarcodeGenerator',
    remove: 'DeleteBarcodeGenerator',
  },
  SMSGateway: {
    screens: [],
    fill: 'FillSMSGateway',
    save: 'SaveSMSGateway',
    remove: 'DeleteSMSGateway',
    told: (SMSGatewayDTO) => ({ Message: '', SMSGatewayDTO }),
    // Nothing is sent from here, so no password is needed.
    prepare: ({ SMSAccountPassword: _, ...gateway }, context) =>
      onlyDefault('SMSGateway', 'IsDefault')(gateway, context),
  },
  SMSCommunication: {
    screens: [],
    fill: 'FillCommunicationScreen',
    save: 'SaveCommunicationScreen',
    remove: 'DeleteCommunicationScreen',
  },
};

/**
 * `names` collects what is left of the entry: fill, save and remove. Each result is a pair of path
 * and handler, ready for `Object.fromEntries`.
 */
function operationsOf(kind: string, { screens, told, prepare, ...names }: Master): [string, Handler][] {
  const { id } = kindOf(kind);
  /** The handler of an operation, by its path. It gets the record as the request names it. */
  const handle = (name: OperationName, work: (named: any, context: Context) => unknown): [string, Handler] => {
    // An operation without a path of its own is reached by its name.
    const { keys, path = name }: Operation = masterOperations[name];
    // `keys` is one string with blanks between the names: "A B" gives "A", and the rest is not
    // used here.
    const [key] = keys.split(' ');
    return [path, (body, context) => work(body[key], context)];
  };
  // Accepts 7 as well as a record whose id field holds 7. Null is tested for because its `typeof`
  // is also 'object', and reading a field of it would throw.
  const idIn = (named: any) => (named !== null && typeof named === 'object' ? named[id] : named);
  return [
    handle(names.fill, (named, context) => {
      demand(context, 'CanView', ...screens);
      // An unknown id is answered with a blank record of id 0 rather than refused, so `told` must
      // cope with a record that has no other field.
      const record = context.store.get(kind, idIn(named)) ?? { [id]: 0 };
      return told ? told(record, context) : record;
    }),
    handle(names.save, (record, context) => {
      // Has to come before `prepare`, which runs ahead of anything that `keep` checks itself.
      // Otherwise its refusals would answer people who may not save.
      demandKeeping(context, kind, record, screens);
      keep(context, kind, prepare ? prepare(record, context) : record, screens);
      return '';
    }),
    handle(names.remove, (named, context) => {
      drop(context, kind, idIn(named), screens);
      return '';
    }),
  ];
}

/**
 * Flattens one level only, so the pairs stay whole. If two operations shared a path, the later one
 * would win.
 */
const plain = Object.fromEntries(Object.entries(masters).flatMap(([kind, master]) => operationsOf(kind, master)));

/**
 * The generated handlers are spread first, so an entry written out below replaces one at the same
 * path.
 */
export const recordOperations: Record<string, Handler> = {
  ...plain,

  /** Label layouts and number series are deleted by one operation; the name of the id tells them apart. */
  DeleteBarcodeMaster: (body, context) => {
    // A body of { BarcodeGeneratorID: 4 } drops number series 4, and { BarcodeMasterID: 4 } drops
    // label layout 4. The empty list of screens matches both entries in `masters`.
    const isSeries = body.BarcodeGeneratorID !== undefined;
    drop(context, isSeries ? 'BarcodeGenerator' : 'BarcodeMaster', body.BarcodeGeneratorID ?? body.BarcodeMasterID, []);
    return '';
  },

  LoadBillOfMaterialsComboValues: (_, context) => {
    demandStaff(context);
    return { UnitNameCombo: entriesOf(context.store, 'UnitName') };
  },

  LoadProjectMasterComboValues: (_, context) => {
    demandStaff(context);
    return {
      TaskCategoryCombo: entriesOf(context.store, 'ProjectTaskCategory'),
      SalesPersonCombo: staffOf(context.store),
    };
  },

  LoadWarehouseComboValues: (_, context) => {
    demandStaff(context);
    const { store } = context;
    // Warehouses go out just as the store lists them, so a field added to their records reaches
    // the client too.
    return {
      WarehouseCombo: store.list('Warehouse'),
      UnitNameCombo: entriesOf(store, 'UnitName'),
      LocationCombo: choicesOf(store, 'Location'),
    };
  },

  /** Cost centres are a lookup list with a category above each entry; `FillComboMaster` fills them too. */
  LoadCostCenterComboValues: (_, context) => {
    demandStaff(context);
    return { CostCategoryCombo: entriesOf(context.store, 'CostCategory'), ComboTypeID: listNumber('CostCenter') };
  },
  SaveCostCenter: ({ ComboDTO }, context) => {
    // Stored as sent, with no `prepare` step in between; the screen whose rights count is named
    // here because cost centres have no entry in `masters`.
    keep(context, 'CostCenter', ComboDTO, ['CostCenters']);
    return '';
  },
  DeleteCostCenter: ({ IDFieldValue }, context) => {
    // Takes a record or a bare id: { ComboID: 5 } and 5 both give 5, since a number has no
    // `ComboID` and falls through to itself.
    drop(context, 'CostCenter', IDFieldValue?.ComboID ?? IDFieldValue, ['CostCenters']);
    return '';
  },
};
