import { expect, test } from 'vitest';
import { type ProductMasterFormDTO, proposeDecimals } from './product-record.ts';

const UnitNameCombo = ['PCS', 'KG', 'Litre', 'GM', 'SQFT'].map((UnitName, ComboID) => ({ ComboID, UnitName }));
const [piece, kilo, litre, gram, squareFoot] = [0, 1, 2, 3, 4];

test.each([
  ['what is weighed is sold by the gram', {}, undefined, kilo, 3],
  ['a chain weighs 8.425 g', {}, undefined, gram, 3],
  ['a tile is cut', {}, undefined, squareFoot, 3],
  ['a unit that was chosen by mistake leaves nothing behind', { Decimals: 3 }, kilo, piece, 0],
  ['what somebody has chosen stays', { Decimals: 2 }, piece, litre, 2],
  ['so does what is stored', { ProductID: 7, Decimals: 0 }, piece, kilo, 0],
])('%s', (_, typed, before, UnitID, expected) => {
  const record = { ProductDTO: { ...typed, UnitID } } as ProductMasterFormDTO;
  proposeDecimals(record, { PMSetup: {} } as never, { UnitNameCombo }, before);
  expect(record.ProductDTO.Decimals).toBe(expected);
});
