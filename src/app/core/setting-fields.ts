import { type Shape, record, together } from './master-fields.ts';

/*
 * What a request can say of settings, as `master-fields.ts` has it for masters. A screen that shows a part of a record knows by a text
 * whether somebody else has changed that since.
 */

const accountsOf = (...purposes: string[]): string => purposes.map((purpose) => `${purpose}AccountID`).join(' ');

export const settingFields: Readonly<Record<string, Readonly<Record<string, Shape>>>> = {
  SaveCompanySetup: {
    CSDTO: record(
      {
        number: accountsOf(
          ...['Cash', 'RoundOff', 'Discount', 'Commission', 'BankCharges', 'Interest', 'Depreciation', 'TDS'],
          ...['SGST', 'CGST', 'Cess', 'IGST', 'ServiceCharges'],
        ),
      },
      together,
    ),
  },
  SaveGSTSetup: {
    CSDTO: record(
      {
        text: 'Tax1Caption Tax2Caption Tax3Caption',
        flag: 'EnableIGST EnableTax3 EnableGST0 EnableGST3 EnableGST5 EnableGST12 EnableGST18 EnableGST28',
        day: 'GSTStartDate',
      },
      together,
    ),
  },
  SaveBusinessHours: { STList: record({ text: 'DayName StartTime EndTime', number: 'LocationID' }, together) },
  SaveRoleScreenSettings: {
    RoleScreenSettingComboList: record(
      {
        number: 'RoleID ScreenID',
        flag: `CanAdd CanEdit CanDelete CanView CanPrint CanExport CanEmail CanSMS CanDrill CanViewTotals CanApprove CanCancel
          OTPForEDC`,
      },
      together,
    ),
  },
  SaveVoucherTypeLocations: {
    VTLocDTO: record(
      {
        text: 'DefaultBillType DefaultEmailSubject DefaultEmailBody OfferMessage FooterMessage',
        number: `VoucherTypeLocationID VoucherTypeID LocationCompanyID DefaultTaxCodeID PriceListID MaxProductsInBill CreditDays
          StartingNo EndingNo Length`,
        flag: `DoNotClearAfterSave EnablePrintFileSelection FixedBillType FixedTaxcode IsInactive PrintAfterSave
          PrintConfirmation SetasDefault`,
      },
      together,
    ),
    VTPrefixSuffixList: record({ text: 'Prefix Suffix', number: 'VTPrefixSuffixID', day: 'ApplicableFrom' }),
  },
  SaveVoucherTypePrints: {
    VTPDTO: record({
      text: `PrintFormatName PrintTitle ReferenceNoTitle DefaultBillType Declaration PrintFileName PrintFileURL PrintFileAsBase64
        ExportFileName ExportFileURL ExportFileAsBase64`,
      number: 'VoucherTypePrintID VoucherTypeID LocationCompanyID BillCopies',
      flag: `SetasDefault IsInactive PrintPreview AskCopies Original Duplicate Duplicate2 Duplicate3 Triplicate Quadruplicate
        LorryCopy LorryCopy2 LorryCopy3 ExtraCopy OfficeCopy`,
    }),
  },
  // These cheques are from before the books began, and no vouchers.
  SavePendingBankEntries: {
    EntryList: record({
      text: 'VouType AccountName ChequeNo',
      number: 'PendingChequeID AccountID Amount',
      day: 'VouDate',
    }),
  },
};
