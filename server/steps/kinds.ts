/**
 * The kinds of masters as the steps know them, with the fields of id and name. Every kind that is not among them is a
 * lookup list. The program's own list changes with the program; this one stays, so that an old step does tomorrow what it
 * did when it was written. A step that brings a new kind adds it here, unless that was a lookup list before.
 */
export const kinds: Readonly<Record<string, readonly [id: string, name: string]>> = {
  Account: ['AccountID', 'AccountName'],
  AccountGroup: ['GroupID', 'GroupName'],
  Product: ['ProductID', 'ProductName'],
  Company: ['CompanyID', 'CompanyName'],
  Location: ['LocationID', 'LocationName'],
  LocationCompany: ['LocationCompanyID', 'LocationCompanyName'],
  Warehouse: ['WarehouseID', 'WarehouseName'],
  Division: ['DivisionID', 'DivisionName'],
  User: ['UserID', 'UserName'],
  Role: ['RoleID', 'RoleName'],
  VoucherType: ['VoucherTypeID', 'VoucherName'],
  VoucherSettings: ['VoucherTypeID', 'VoucherTypeID'],
  VoucherTypeLocation: ['VoucherTypeLocationID', 'VoucherTypeLocationID'],
  VoucherTypePrint: ['VoucherTypePrintID', 'PrintFormatName'],
  GSTClass: ['GSTClassID', 'GSTClassName'],
  GSTRate: ['GSTMasterID', 'GSTClassName'],
  Transport: ['TransportID', 'TransportName'],
  ModeOfPayment: ['ModeOfPaymentID', 'ModeOfPaymentName'],
  Currency: ['CurrencyID', 'CurrencyName'],
  Batch: ['BatchID', 'BatchName'],
  BOM: ['BOMID', 'ProductName'],
  PriceList: ['PricelistID', 'PricelistName'],
  Contract: ['ContractID', 'AccountName'],
  ContractRecurrence: ['ContractRecurrenceID', 'Remarks'],
  BarcodeMaster: ['BarcodeID', 'BarcodeName'],
  BarcodeGenerator: ['BarcodeGeneratorID', 'BarcodeGeneratorName'],
  SMSGateway: ['SMSAccountID', 'SMSAccountUserName'],
  SMSCommunication: ['CommunicationScreenID', 'TemplateName'],
  Project: ['ProjectID', 'ProjectName'],
  Task: ['TaskID', 'TaskName'],
  Scrip: ['ScripID', 'ScripName'],
  News: ['NewsID', 'NewsTitle'],
  FAQ: ['FAQID', 'Subject'],
  Matrix: ['MatrixID', 'MatrixName'],
  MatrixList: ['ComboTypeID', 'ComboType'],
  ClosingStock: ['ClosingStockID', 'LocationCompanyName'],
  RestaurantTable: ['TableID', 'TableNo'],
  PendingCheque: ['PendingChequeID', 'AccountName'],
  Document: ['DocumentID', 'Owner'],
  Setting: ['ComboID', 'ComboName'],
};

export const fieldsOf = (kind: string): readonly [id: string, name: string] => kinds[kind] ?? ['ComboID', 'ComboName'];
