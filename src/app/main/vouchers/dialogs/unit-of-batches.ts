import type { Data } from '../../../kit/data.ts';
import type { BatchesQuestion } from '../engine/questions.ts';

/** Quantities and prices of batches are those of the row's unit. At the counter articles are billed in their first one. */
export const unitOf = ({ row, state }: BatchesQuestion): string =>
  row.Units?.find(({ ComboID }: Data) => ComboID === row.UnitID)?.ComboName ?? (state.PDto as Data).UnitName ?? '';
