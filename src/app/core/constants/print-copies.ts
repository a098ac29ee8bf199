/** The copies that a voucher can be printed as, by the flag of the print format that chooses them. */
export const printCopies = {
  Original: 'Original',
  Duplicate: 'Duplicate',
  Triplicate: 'Triplicate',
  Quadruplicate: 'Quadruplicate',
  LorryCopy: 'Lorry Copy 1',
  LorryCopy2: 'Lorry Copy 2',
  LorryCopy3: 'Lorry Copy 3',
  ExtraCopy: 'Extra Copy',
  OfficeCopy: 'Office Copy',
};
