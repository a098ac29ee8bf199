import type { Records } from './records.ts';

const codes: Record<string, string> = { PACK: 'PAC', COIL: 'ROL', KG: 'KGS', GM: 'GMS' };

/** GST knows units by codes of its own. Where the name is none, the alias holds it. */
export function unitCodes(records: Records): void {
  records.change('UnitName', (unit) => {
    if (!unit.AliasName && codes[unit.ComboName]) unit.AliasName = codes[unit.ComboName];
  });
}
