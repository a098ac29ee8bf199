/*
 * Keeps the lists by which goods differ and the values in them. Each list has a slot from 1 to 10,
 * and `valuesOf` turns the slot into the kind under which its values are stored. The slot thus
 * ties a list to its values and to the numbered fields of a matrix, so a stored list keeps it on
 * later saves. A list can be deleted only when it has no values and no matrix asks for it.
 */
import type { Data } from '../../../src/app/kit/data.ts';
import { type Context, type Handler, Refusal } from '../../basics/context.ts';
import { demandKeeping, drop, keep } from '../../masters/business/keeping.ts';
import { isUsed } from '../../masters/business/references.ts';
import { demand, demandStaff } from '../../masters/business/rights.ts';
import { dimensions, valuesOf } from '../../masters/goods/matrices.ts';

/** The stored value that a request names, with the list that holds it. */
function valueOf({ store }: Context, ComboID: unknown): { kind: string; entry: Data } | undefined {
  const found = store.lookup(ComboID);
  // The lookup also finds entries of other lists, such as a city. Only kinds like `Matrix1` or
  // `Matrix10` pass, not `Matrix` or `MatrixList`.
  return found && /^Matrix\d+$/.test(found.kind) ? found : undefined;
}

/** Whether a matrix list has values, or a matrix asks for it. */
const isNeeded = ({ store }: Context, { Slot }: Data): boolean =>
  store.list(valuesOf(Slot)).length > 0 || store.list('Matrix').some((matrix) => matrix[`Matrix${Slot}Required`]);

/** Product matrices: the lists by which goods differ, the values in them, and which of them a product needs. */
export const matrixOperations: Record<string, Handler> = {
  FillMatrixList: ({ ComboTypeID }, context) => {
    demand(context, 'CanView', 'ProductMatrixLists');
    const MatrixList = context.store.get('MatrixList', ComboTypeID);
    return { MatrixList: MatrixList ?? { ComboTypeID: 0 }, IsUsed: !!MatrixList && isNeeded(context, MatrixList) };
  },
  SaveMatrixList: ({ CTypeDTO }, context) => {
    demandKeeping(context, 'MatrixList', CTypeDTO, ['ProductMatrixLists']);
    const taken = dimensions(context.store).map(({ Slot }) => Slot);
    // The lowest free slot: with 1, 2 and 4 taken it is 3, with all ten taken it is undefined.
    const free = Array.from({ length: 10 }, (_, index) => index + 1).find((slot) => !taken.includes(slot));
    // A stored list goes on with its own slot even when all ten are taken, because its values lie
    // under that number.
    const Slot = context.store.get('MatrixList', CTypeDTO.ComboTypeID)?.Slot ?? free;
    if (!Slot) throw new Refusal('There can be no more than ten matrix lists.');
    // Both fields follow the spread, so they override whatever the request sends for them.
    keep(context, 'MatrixList', { ...CTypeDTO, Slot, IsMatrix: true }, ['ProductMatrixLists']);
    return '';
  },
  DeleteMatrixList: ({ CTypeDTO }, context) => {
    demand(context, 'CanDelete', 'ProductMatrixLists');
    const list = context.store.get('MatrixList', CTypeDTO?.ComboTypeID);
    if (list && isNeeded(context, list)) throw new Refusal(`"${list.ComboType}" is in use and cannot be deleted.`);
    drop(context, 'MatrixList', CTypeDTO?.ComboTypeID, ['ProductMatrixLists']);
    return '';
  },

  LoadMatrixDetailsComboValues: (_, context) => {
    demandStaff(context);
    const lists = dimensions(context.store);
    return { MatrixDefinitionCombo: lists.map(({ ComboTypeID, ComboType }) => ({ ComboTypeID, ComboType })) };
  },
  FillMatrixDetails: ({ ComboID }, context) => {
    demand(context, 'CanView', 'ProductMatrixDetails');
    const value = valueOf(context, ComboID);
    if (!value) return { ComboDTO: { ComboID: 0 } };
    return { ComboDTO: value.entry, IsUsed: isUsed(context.database, value.kind, value.entry) };
  },
  SaveMatrixDetails: ({ ComboDTO }, context) => {
    // The right is asked before the list is known, so `Matrix1` stands here for the values of
    // whichever list it will be.
    demandKeeping(context, 'Matrix1', ComboDTO, ['ProductMatrixDetails']);
    const list = context.store.get('MatrixList', ComboDTO.ComboTypeID);
    if (!list) throw new Refusal('Select Matrix Name.');
    const before = valueOf(context, ComboDTO.ComboID);
    // A value stored under slot 1 cannot be saved with the `ComboTypeID` of the list in slot 2.
    // New values have no `before` and pass.
    if (before && before.kind !== valuesOf(list.Slot))
      throw new Refusal(`"${before.entry.ComboName}" belongs to another matrix list.`);
    keep(context, valuesOf(list.Slot), ComboDTO, ['ProductMatrixDetails']);
    return '';
  },
  DeleteMatrixDetails: ({ ComboDTO }, context) => {
    // An id that names no matrix value falls back to `Matrix1`, which leaves the answer to `drop`.
    const { kind = 'Matrix1' } = valueOf(context, ComboDTO?.ComboID) ?? {};
    drop(context, kind, ComboDTO?.ComboID, ['ProductMatrixDetails']);
    return '';
  },

  LoadMatrixMasterComboValues: (_, context) => {
    demandStaff(context);
    // A list "Colour" in slot 2 becomes `Matrix2Text: 'Colour'`.
    const texts = dimensions(context.store).map(({ Slot, ComboType }) => [`Matrix${Slot}Text`, ComboType]);
    return Object.fromEntries(texts);
  },
};
