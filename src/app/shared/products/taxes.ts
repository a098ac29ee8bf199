import { type Data, isOffered, isOn } from '../../kit/data.ts';
import type { ProductMasterFormDTO } from './product-record.ts';

/** How the lists would have a product taxed: by its group or a HSN code of its own, else as most goods are. */
function proposed({ GroupName, HSNCode }: Data, lists: Data): { HSNCode: string; GSTClassID: number } {
  const { ProductGroupCombo = [], HSNCodeCombo = [], GSTClassesCombo = [] } = lists;
  const group = ProductGroupCombo.find((entry: Data) => entry.ProductGroup === GroupName);
  const codeOfGroup = HSNCodeCombo.find((entry: Data) => entry.ComboID === group?.HSNCodeID);
  const code = HSNCodeCombo.find((entry: Data) => entry.HSNCode === (HSNCode || codeOfGroup?.HSNCode));
  const usual = GSTClassesCombo.find((entry: Data) => isOn(entry.IsDefault) && isOffered(entry));
  const classes = [group?.TaxClassID, code?.TaxClassID];
  if (code !== codeOfGroup) classes.reverse();
  return { HSNCode: codeOfGroup?.HSNCode ?? '', GSTClassID: classes.find(Boolean) ?? usual?.GSTClassID ?? 0 };
}

/**
 * Gives a new product the HSN code and GST class that go with its group. What somebody typed stays; what was proposed for the
 * values `before` a change gives way to what is proposed now.
 */
export function proposeTaxes({ ProductDTO }: ProductMasterFormDTO, lists: Data = {}, before: Data = {}): void {
  if (ProductDTO.ProductID) return;
  const earlier = proposed({ ...ProductDTO, ...before }, lists);
  const isFree = (value: unknown, proposal: unknown) => !value || value === proposal;
  if (!('HSNCode' in before) && isFree(ProductDTO.HSNCode, earlier.HSNCode))
    ProductDTO.HSNCode = proposed(ProductDTO, lists).HSNCode;
  if (isFree(ProductDTO.GSTClassID, earlier.GSTClassID)) ProductDTO.GSTClassID = proposed(ProductDTO, lists).GSTClassID;
}
