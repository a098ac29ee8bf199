import { expect, test } from 'vitest';
import { LoadFirstUnit, type ProductMasterFormDTO, proposeDecimals } from './product-record.ts';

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

test('packs stay packs of boxes when somebody passes the box on his way through the units', () => {
  const [own, box, pack, meter] = [9, 10, 11, 12];
  const PUCombo = [{ UnitID: own }, { UnitID: box, ParentUnitID: own }, { UnitID: pack, ParentUnitID: box }];
  const record = { ProductDTO: { Unit: 1 }, PUCombo, PULDTO: {} } as unknown as ProductMasterFormDTO;
  const madeOf = (...units: number[]) => {
    for (const UnitID of units) {
      record.ProductDTO.UnitID = UnitID;
      LoadFirstUnit(record);
    }
    return PUCombo.map(({ ParentUnitID }) => ParentUnitID);
  };
  expect(madeOf(box, own)).toEqual([undefined, own, box]);
  expect(madeOf(box, pack, meter)).toEqual([undefined, meter, box]);
});
