import { describe, expect, it } from 'vitest';
import { proposeTaxes } from './taxes.ts';

const lists = {
  ProductGroupCombo: [
    { ProductGroup: 'Switches', HSNCodeID: 1 },
    { ProductGroup: 'Fans', HSNCodeID: 2, TaxClassID: 5 },
    { ProductGroup: 'Tools' },
  ],
  HSNCodeCombo: [
    { ComboID: 1, HSNCode: '8536', TaxClassID: 12 },
    { ComboID: 2, HSNCode: '8414', TaxClassID: 12 },
    { ComboID: 3, HSNCode: '8203' },
  ],
  GSTClassesCombo: [
    { GSTClassID: 28, IsDefault: true, IsInactive: true },
    { GSTClassID: 18, IsDefault: true },
  ],
};

describe('proposeTaxes', () => {
  const product = (changes: object) => ({ ProductDTO: { ProductID: 0, ...changes } }) as any;
  const cases: [what: string, product: object, before: object, HSNCode: string, GSTClassID: number][] = [
    ['nothing typed: the usual class', {}, {}, '', 18],
    ['the code of the group, and the class of the code', { GroupName: 'Switches' }, { GroupName: '' }, '8536', 12],
    ['the class of the group before that of its code', { GroupName: 'Fans' }, { GroupName: '' }, '8414', 5],
    ['a typed code stays, with its class', { GroupName: 'Fans', HSNCode: '8536' }, { GroupName: '' }, '8536', 12],
    ['another group', { GroupName: 'Tools', HSNCode: '8536', GSTClassID: 12 }, { GroupName: 'Switches' }, '', 18],
    ['a chosen class stays', { GroupName: 'Switches', GSTClassID: 28 }, { GroupName: '' }, '8536', 28],
    ['the code is emptied on purpose', { GroupName: 'Fans', HSNCode: '' }, { HSNCode: '8414' }, '', 5],
    ['a stored product', { ProductID: 7, GroupName: 'Fans' }, { GroupName: '' }, undefined!, undefined!],
  ];
  it.each(cases)('%s', (_, changes, before, HSNCode, GSTClassID) => {
    const record = product(changes);
    proposeTaxes(record, lists, before);
    expect([record.ProductDTO.HSNCode, record.ProductDTO.GSTClassID]).toEqual([HSNCode, GSTClassID]);
  });
});
