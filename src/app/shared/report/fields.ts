import { numbered } from '../../core/records/presets.ts';
import type { ColumnKind } from '../../kit/grid/column.ts';

/**
 * What not everybody may know: what goods have cost, what is earned with them, what those that lie there are worth, and how many
 * there are; and what vendors charged for an article, which they themselves know.
 */
export type Secret = 'cost' | 'profit' | 'worth' | 'stock' | 'charged';

/** What a field of the report rows is, and how it is shown. */
interface Definition {
  /** The row's field, where it is not the name of the column. */
  field?: string;
  /** The name in words unless given; {Age1} stands for the value of that report parameter. */
  caption?: string;
  kind?: ColumnKind;
  decimals?: number;
  /** For texts that are about as long in every row; others share the room that is left. */
  width?: number;
  /** Shown without its sign, with Dr or Cr behind it. */
  drCr?: true;
  /** The server leaves it out for whoever may not know this. */
  tells?: readonly Secret[];
  /** The row holds an id; the layout record's list has the text. */
  lookup?: { list: string; value: string; text: string };
}

const amount = { kind: 'amount' } as const;
const cost = { tells: ['cost'] } as const;
const profit = { tells: ['profit'] } as const;
const worth = { tells: ['worth'] } as const;
const stock = { tells: ['stock'] } as const;
const charged = { tells: ['charged'] } as const;
const quantity = { kind: 'number', decimals: 3 } as const;
/** What is weighed is sold by the gram. */
const pieces = { kind: 'amount', decimals: 3 } as const;
/** "3 BOX 20 PCS" */
const inUnits = { align: 'right', width: 120 } as const;
const number = { kind: 'number' } as const;
const date = { kind: 'date' } as const;
const datetime = { kind: 'datetime' } as const;
const flag = { kind: 'flag' } as const;
const code = { width: 100 } as const;
const gstNumber = { width: 132 } as const;
const drCr = { ...amount, drCr: true } as const;
const lookup = (list: string, value: string, text: string) => ({ lookup: { list, value, text } });
const combo = (list: string, text: string) => lookup(list, 'ComboID', text);

/** The fields of all reports, with what the server puts into them. `$2` marks a second way to show a field. */
const fields = {
  AccountName: {}, // Account of the row; of purchases and batches the vendor
  ActionType: {}, // What was done: Save, Edit, Delete …
  AddToDashboard: flag,
  AddressDetails: {}, // Area, city, state and zone of the party
  AdjReference: {}, // Numbers of the documents it is adjusted against
  AdjustedAmount: amount, // Part already settled by other vouchers
  Advance: amount, // Advance taken with the voucher
  Age1Amount: { ...amount, caption: '<={Age1}' }, // Balance by its age in days, youngest first
  Age1Amount$2: { ...amount, field: 'Age1Amount', caption: 'Amount<={Age1}' }, // Value of the stock by its age in days
  Age1Qty: { ...quantity, caption: 'Qty<={Age1}' }, // Stock by its age in days, youngest first
  Age2Amount: { ...amount, caption: '>{Age1}<={Age2}' },
  Age2Amount$2: { ...amount, field: 'Age2Amount', caption: 'Amount>{Age1}<={Age2}' },
  Age2Qty: { ...quantity, caption: 'Qty>{Age1}<={Age2}' },
  Age3Amount: { ...amount, caption: '>{Age2}<={Age3}' },
  Age3Amount$2: { ...amount, field: 'Age3Amount', caption: 'Amount>{Age2}<={Age3}' },
  Age3Qty: { ...quantity, caption: 'Qty>{Age2}<={Age3}' },
  Age4Amount: { ...amount, caption: '>{Age3}<={Age4}' },
  Age4Amount$2: { ...amount, field: 'Age4Amount', caption: 'Amount>{Age3}<={Age4}' },
  Age4Qty: { ...quantity, caption: 'Qty>{Age3}<={Age4}' },
  Age5Amount: { ...amount, caption: '>={Age4}' },
  Age5Amount$2: { ...amount, field: 'Age5Amount', caption: 'Amount>={Age4}' },
  Age5Qty: { ...quantity, caption: 'Qty>={Age4}' },
  Alias: {}, // Alias name of the account
  Amount: amount, // Total of the row; debit positive where sides matter
  Amount$2: { ...drCr, field: 'Amount' },
  Amount$3: { ...amount, ...cost, field: 'Amount' }, // What goods would cost
  AmountCr: amount, // Credits of the period
  AmountDr: amount, // Debits of the period
  AmountReceived: amount,
  AnniversaryDate: date,
  ApplicableFrom: date,
  ApplicableOn: { caption: 'Apply On' }, // Rate the price list starts from
  ApplicableUpTo: date,
  April: amount,
  AreaID: { caption: 'Area', ...combo('AreaCombo', 'Area') },
  AssignedTo: {}, // Name of the user who has the task
  Attempts: number, // How often sending was tried
  August: amount,
  Balance: amount, // What is still open, debit positive; in ledgers the running balance
  Balance$2: { ...drCr, field: 'Balance' },
  BankName: {}, // Bank on which the cheque is drawn
  BasicAmount: amount, // Quantity × rate, before discounts
  BatchCategory: {}, // Category of the batch
  BillingAddress: {}, // Billing address in one line
  Bills_AcBalance: { ...amount, caption: 'Oldest Bill / Balance' }, // Age of the oldest open bill, or the account's balance, to compare with CrDays_Limit
  BirthDate: date,
  Brand$2: { field: 'Brand', ...combo('ProductBrandCombo', 'ProductBrand') }, // The brand's id
  BusinessValue: amount, // Worth of the task to the customer
  Cancel: number, // Quantity cancelled
  CancelledDate: { ...date, caption: 'Cancelled On' },
  Cases: number, // Number of packages
  CashBankAccountID: { caption: 'Receipt Mode', ...lookup('CashBankAccountCombo', 'AccountID', 'AliasName') },
  CashDisc: amount, // Cash discount on the bill
  CashPayment: amount, // Paid in cash
  CashReceipt: amount, // Received in cash
  Category$2: { field: 'Category', ...combo('ProductCategoryCombo', 'ProductCategory') }, // The category's id
  CDRate: number, // Cash discount in percent
  Cess: amount, // The third tax
  CessRate: { ...amount, caption: 'Cess%' },
  CGST: amount,
  CGSTDifference: { ...amount, caption: 'CGST Difference' }, // CGST less CGSTDue
  CGSTDue: { ...amount, caption: 'CGST Due' }, // CGST recalculated from amount and rate
  CGSTRate: { ...amount, caption: 'CGST%' },
  ChallanRate: amount, // Rate on the challan
  CityID: { caption: 'City', ...combo('CitiesCombo', 'City') },
  ClAmount: { ...amount, ...worth }, // Value of the remaining stock
  ClearedByUserID: { caption: 'Cleared By', ...lookup('SalesPersonCombo', 'UserID', 'UserName') },
  ClearedDate: { ...date, caption: 'Cleared On' }, // When it was paid
  ClFine: quantity,
  ClGWgt: { ...quantity, caption: 'Cl Gross Wt' },
  ClNWgt: { ...quantity, caption: 'Cl Net Wt' },
  ClosingCr: amount, // Credit balance at the end
  ClosingDr: amount, // Debit balance at the end
  ClosingValue: amount, // Book value after depreciation
  ClQty: quantity, // Quantity that remains
  ClRate: { ...amount, ...cost },
  ClSpl: { ...inUnits, caption: 'Cl Qty' },
  ConsumedQty: quantity, // Used up by production and stock journals
  ConsumedValue: amount,
  ContraAccountName: { caption: 'Contra Account' }, // The cash or bank account; of a GST journal the expense or asset account
  CostRate: { ...amount, ...cost }, // Purchase rate per unit after discount
  CostValue: { ...amount, ...cost }, // Cost of the goods sold
  CountryID: { caption: 'Country', ...combo('CountriesData', 'Country') },
  CrDays_Limit: { ...amount, caption: 'Credit Days / Limit' }, // Credit days or credit limit of the account, as Description says
  CreatedDate: { ...date, caption: 'Date' },
  Credit: amount,
  Credit$2: { ...amount, field: 'Credit', caption: 'Amount' },
  CreditAccountName: { caption: 'Liabilities' }, // Account or heading on the liabilities side
  CreditDays: number,
  CreditDaysExceed: {}, // Allow, Alert or Block
  CreditDescription: {}, // Entry, account or heading on the credit side
  CreditLimit: number,
  CreditLimitExceed: {}, // Allow, Alert or Block
  Currency: { width: 72 }, // Sign of the voucher's own currency, where that is not the company's
  Customer: {}, // Account that bought
  DamagedQty: quantity,
  DamagedValue: amount,
  DateOfIncorporation: date,
  Day: date, // Day on which the entry counts
  Days: number, // Days since the last sale, until payment, or of interest; of a batch its age
  DCDate: { ...date, caption: 'DC Date' }, // Date of the delivery challan
  DCNo: { caption: 'DC No' }, // Number of the delivery challan
  Debit: amount,
  Debit$2: { ...amount, field: 'Debit', caption: 'Amount' },
  DebitAccountName: { caption: 'Assets' }, // Account or heading on the assets side
  DebitDescription: {}, // Entry, account or heading on the debit side
  December: amount,
  Decimals: number,
  DeliveredTime: { ...datetime, caption: 'Delivered' },
  DeliveryDueDate: { kind: 'due' }, // Day of delivery, or day and hour of an appointment
  Depreciation: amount, // OpeningValue × RatePercent for the period
  DepreciationRate: number,
  Description: {}, // What the row stands for: other account of the entry, heading, party, month …
  Dis_1: { ...amount, caption: 'Dis-1%' },
  Dis_2: { ...amount, caption: 'Dis-2%' },
  Discount: amount, // All discounts of the line, the voucher or the payment together, already taken off
  DiscountDifference: amount, // DiscountPercent less MasterDiscountPercent
  DiscountPercent: { ...amount, caption: 'Disc %' },
  DLExpiry: date,
  DocNo: code, // The voucher's own number as printed
  DueDate: date,
  DueDays: number, // Days of credit given
  EcommerceGSTNo: { caption: 'E-Commerce GSTNo' }, // GST number of the online marketplace
  EcommerceType: { caption: 'Type' }, // E when sold through an online marketplace, else OE
  eWayBillNo: { caption: 'e-Way Bill No' },
  ExpectedProfit: { ...amount, tells: ['profit', 'worth'] }, // Profit that the remaining stock would bring at its sales rate
  Expenses: amount, // Freight and other expenses on the bill; in the business summary all expense accounts
  Expiry: date,
  ExportType: {}, // With or without payment of tax
  F1: { caption: '{TAField1Name}' }, // First field of the analysis, such as the city's name
  F2: { caption: '{TAField2Name}' }, // Second field of the analysis
  F3: { caption: '{TAField3Name}' }, // Third field of the analysis
  February: amount,
  FineWeight: quantity, // Net weight × purity
  ForexAmount: amount, // Amount in the voucher's own currency, where that is not the company's
  ForexBalance: amount, // Balance in the bill's own currency
  ForexRate: amount, // What one of that currency was worth
  Free: pieces, // Quantity given free
  GoldAge1Amount: { ...amount, caption: '<={Age1}' }, // Gold balance by its age in days, youngest first
  GoldAge2Amount: { ...amount, caption: '>{Age1}<={Age2}' },
  GoldAge3Amount: { ...amount, caption: '>{Age2}<={Age3}' },
  GoldAge4Amount: { ...amount, caption: '>{Age3}<={Age4}' },
  GoldAge5Amount: { ...amount, caption: '>={Age4}' },
  GoldAmount: amount, // Fine gold that the voucher posts to the party
  GoldBalance: amount,
  GoldBalance$2: { ...drCr, field: 'GoldBalance' },
  GoldClosingCr: amount,
  GoldClosingDr: amount,
  GoldCredit: amount,
  GoldDebit: amount,
  GoldNetClosing: amount,
  GoldNetOpening: amount,
  GoldOpeningCr: amount,
  GoldOpeningDr: amount,
  GoodsReturn: amount, // Sales taken back
  GP: { ...amount, ...profit }, // Profit in percent of the sale
  GradeID: { caption: 'Grade', ...combo('GradeCombo', 'Grade') },
  GrossAmount: amount, // Goods before discounts and taxes
  GrossWeight: quantity,
  Group: {}, // Product group; in account reports the account group
  GroupName: {}, // Product group; in account reports the account group
  GroupName$2: { field: 'GroupName', ...combo('ProductGroupCombo', 'ProductGroup') }, // The group's id
  GST: gstNumber, // GST number of the party
  GSTNo: gstNumber,
  GSTClass: { ...lookup('GSTClassesCombo', 'GSTClassID', 'GSTClass') }, // The class's id
  GSTRate: { ...amount, caption: 'GST %' }, // The full rate, such as 18
  HSNCode: code,
  HSNCode$2: { field: 'HSNCode', ...combo('HSNCodeCombo', 'HSNCode') }, // The code's id
  IGST: amount,
  IGSTDifference: { ...amount, caption: 'IGST Difference' }, // IGST less IGSTDue
  IGSTDue: { ...amount, caption: 'IGST Due' }, // IGST recalculated from amount and rate
  IGSTRate: { ...amount, caption: 'IGST%' },
  Incomes: amount, // All income accounts
  IndustryID: { caption: 'Industry', ...combo('IndustryCombo', 'Industry') },
  InFine: { ...quantity, caption: 'Inw Fine' },
  InGWgt: { ...quantity, caption: 'Inw Gross Wt' },
  InNWgt: { ...quantity, caption: 'Inw Net Wt' },
  InputTax: amount, // GST on purchases
  Interest: amount, // Amount × RatePercent for Days
  InterestRate: number,
  InvoiceDate: date, // Date of InvoiceNo
  InvoiceNo: code, // On purchases the vendor's invoice number, else the voucher's own
  InvoiceType: {}, // Regular, special economic zone or deemed export
  InvoiceValue: amount, // Invoice totals, taxes included
  InwAmount: amount, // Value of all that came in
  InwardWarehouse: { ...lookup('WarehouseCombo', 'WarehouseID', 'WarehouseName') }, // The warehouse's id
  InwQty: quantity, // All that came in
  InwRate: { ...amount, ...cost },
  InwSpl: { ...inUnits, caption: 'Inw Qty' },
  IsBillwiseOn: flag,
  IsCancelled: flag,
  IsCostCenterOn: flag,
  IsFavorite: flag,
  IsInActive: flag,
  IsTDSApplicable: flag,
  January: amount,
  July: amount,
  June: amount,
  LandingCost: { ...amount, ...cost }, // CostRate with freight and other additions
  LastEntryDate: date, // When depreciation was last entered
  LastPrintTime: { ...datetime, caption: 'Last Printed' },
  LastResponse: {}, // Newest response written on the task
  LastSalesDate: date,
  LimitOnSinglePaymentAmount: { ...number, caption: 'Single Payment Limit' },
  ListInCrDrNotes: flag,
  LocationInwardQty: quantity, // Received from other locations
  LocationInwardValue: amount,
  LocationOutwardQty: quantity, // Sent to other locations
  LocationOutwardValue: amount,
  LogDate: date, // Day on which the voucher was entered, or changed
  LoginTime: datetime,
  LogTime: datetime, // When it was last worked on
  Loss: { ...amount, tells: ['cost', 'profit'] }, // RateDifference × Qty
  LRDate: { ...date, caption: 'LR Date' },
  LRNo: { caption: 'LR No' }, // Number of the lorry receipt
  MailSubject: { caption: 'Subject' },
  MakingCharges: amount,
  March: amount,
  MarkupPercent: { ...amount, ...profit, caption: 'Markup %' }, // Profit in percent of CostValue
  MasterDiscountPercent: { ...amount, caption: 'Master Disc %' }, // Discount set for the product
  MasterRate: amount, // Sales rate set for the product
  MaxDiscount: { ...number, caption: 'Max-Disc%' },
  MaxQty: number,
  May: amount,
  Method: {}, // How Rate applies: as a rate, more or less in percent …
  MfgDate: date,
  MfrName: {}, // Manufacturer
  MinQty: number,
  MinWarehouseQty: number,
  MobileNo: code,
  Month: {}, // As text, such as Apr 2026
  MRP: amount,
  Name: {}, // Name of the account
  NetAmount: amount, // What the party pays for it: goods, taxes, and its share of the bill's expenses
  NetClosing: amount, // Balance at the end, debit positive
  NetOpening: amount, // Balance at the start, debit positive
  NetRate: amount, // Rate per unit after discounts, with taxes
  NetWeight: quantity, // Gross weight less stones and tare
  NoteType: {}, // C for credit, D for debit
  November: amount,
  October: amount,
  OD: number, // Days past the due date; of a batch, since purchase or until expiry
  OpAmount: { ...amount, ...worth }, // Value of the opening stock
  OpeningCr: amount, // Credit balance at the start
  OpeningDr: amount, // Debit balance at the start
  OpeningValue: amount, // Book value before depreciation
  OpFine: quantity,
  OpGWgt: { ...quantity, caption: 'Op Gross Wt' },
  OpNWgt: { ...quantity, caption: 'Op Net Wt' },
  OpQty: quantity, // Stock at the start
  OpRate: { ...amount, ...cost },
  OpSpl: { ...inUnits, caption: 'Op Qty' },
  OrderRef: {}, // The other side's order number
  OutAmount: amount, // Value of all that went out
  OutDate: date, // Date of OutInvNo
  OutFine: quantity,
  OutGWgt: { ...quantity, caption: 'Out Gross Wt' },
  OutInvNo: { ...code, caption: 'Out Invoice No' }, // Invoice that sold the goods
  OutNWgt: { ...quantity, caption: 'Out Net Wt' },
  OutputTax: amount, // GST on sales
  OutQty: quantity, // All that went out
  OutRate: { ...amount, ...cost },
  OutSpl: { ...inUnits, caption: 'Out Qty' },
  OutwardWarehouse: { ...lookup('WarehouseCombo', 'WarehouseID', 'WarehouseName') }, // The warehouse's id
  PassedDate: date, // Date of PassedDocNo
  PassedDocNo: code, // Receipt or payment made from the cheque; empty while pending
  PDCAmount: { ...amount, caption: 'PDC' }, // Post-dated cheques at hand for it
  PDCDate: { ...date, caption: 'Cheque Date' },
  Pending: amount, // Amount of a return that is still open
  Pending$2: { ...pieces, field: 'Pending' }, // Quantity of a delivery that is still open
  PendingDespatchQty: { ...quantity, caption: 'Pending Despatch' }, // What customers ordered and have not got yet
  PendingQty: pieces, // Ordered and not yet delivered
  PhoneNos: {}, // All phone numbers, separated by commas
  PODate: { ...date, caption: 'PO Date' },
  Points: number,
  PONo: { caption: 'PO No' }, // Number of the customer's purchase order
  PortCode: {}, // Port of export
  PostalCodeID: { caption: 'Postal Code', ...combo('PincodesCombo', 'PostalCode') },
  PreGST: { caption: 'Pre GST' }, // Y when the invoice is older than GST, else N
  PriceListID: { caption: 'Price List', ...lookup('PricelistCombo', 'PriceListID', 'PriceListName') },
  PriceListName: { caption: 'Price List' },
  PrintCount: number, // How often it was printed
  ProdDisc: amount, // Discounts on the lines
  ProdSchm: amount, // Scheme discounts on the lines
  ProducedQty: quantity, // Gained by production and stock journals
  ProducedValue: amount,
  ProductImage: { kind: 'picture' }, // Address of the batch's photograph
  ProductRegionalName: { caption: 'Product Name' }, // Name in the regional language
  Profit: { ...amount, ...profit }, // SalesValue less CostValue
  ProfitPercent: { ...amount, ...profit, caption: 'Profit %' }, // Profit in percent of SalesValue
  Profits: { ...amount, ...profit }, // Sale without taxes, less CostValue
  ProfitSharingRatio: number,
  PurchaseOrderQty: pieces, // Already on order
  PurchaseQty: quantity, // Quantity bought; less returns, unless the report shows these by themselves
  PurchaseRate: { ...amount, ...cost },
  PurchaseReturnQty: quantity,
  PurchaseReturnValue: amount,
  PurchaseReturnValue$2: { ...amount, ...charged, field: 'PurchaseReturnValue' },
  PurchaseValue: amount, // PurchaseQty after discounts, without taxes
  PurchaseValue$2: { ...amount, ...charged, field: 'PurchaseValue' }, // The same beside the pieces of an article or a vendor
  Qt: pieces, // Quantity
  Qty: pieces,
  Qty$2: { ...number, field: 'Qty' },
  RackDetails: { caption: 'Rack / Shelf / Box' },
  Rate: amount,
  Rate$2: { ...amount, ...cost, field: 'Rate' }, // What a piece has cost or would cost
  RateDifference: amount, // By how much Rate misses the rate it is compared with
  RateDifference$2: { ...amount, ...cost, field: 'RateDifference' }, // By how much Rate misses what a piece has cost
  RatePercent: { ...amount, caption: 'Rate %' },
  Reason: {}, // Why the note was made
  ReceiptDate: date, // When it was collected
  ReceiptNo: code, // Voucher that collected it
  ProductDetails: { caption: 'Products' }, // The goods of the bill, with their quantities
  Reference: {}, // The voucher's own reference text
  ReferenceNo: code, // Number of the bill that the amount belongs to
  ReferralID: { caption: 'Referral', ...combo('ReferralCombo', 'Referral') },
  RefNo: code, // The same as DocNo
  RefType: {}, // How the two vouchers belong together: order, challan, return …
  ReminderStartDate: { ...date, caption: 'Start Date' }, // From when the charge is due
  ReorderLevel: pieces, // Quantity the stock is measured by: minimum, maximum or turnover
  ReorderQty: number,
  ReorderQtyLeadTime: number,
  ReverseCharge: {}, // Y or N
  Round: amount, // Rounding of the bill
  Route_Zone: { caption: 'Route / Zone' }, // Delivery route or zone
  SaleRef: {}, // Invoice made from the challan
  SalesCommission: number,
  RunTotal: { ...drCr, caption: 'Running Total' }, // Open of the account until this bill
  SalesOrderQty: pieces, // Ordered by customers and still to go
  SalesPerson: {}, // Name of the sales person
  SalesPerson$2: { field: 'SalesPerson', ...lookup('SalesPersonCombo', 'UserID', 'UserName') }, // The name; a user's id is shown as the name
  SalesPersonUserID: { caption: 'SalesPerson', ...lookup('SalesPersonCombo', 'UserID', 'UserName') },
  SalesQty: quantity, // Quantity sold; less returns, unless the report shows these by themselves
  SalesRate: amount,
  SalesReturnQty: quantity,
  SalesReturnValue: amount,
  SalesReturnValue$2: { ...amount, ...worth, field: 'SalesReturnValue' }, // What the goods that came back are worth
  SalesValue: amount, // SalesQty after discounts, without taxes
  ScreenName: {}, // Screen on which it happened
  Section: {}, // Heading under which the rows stand
  SenderID: { caption: 'Sender ID' },
  SentTime: { ...datetime, caption: 'Sent' },
  September: amount,
  Series: { caption: 'Type' }, // Numbered series of the voucher
  SessionDetails: {}, // Counter session of the voucher
  SGST: amount,
  SGSTDifference: { ...amount, caption: 'SGST Difference' }, // SGST less SGSTDue
  SGSTDue: { ...amount, caption: 'SGST Due' }, // SGST recalculated from amount and rate
  SGSTRate: { ...amount, caption: 'SGST%' },
  ShippingAddress: {}, // Where the goods of the bill go
  ShippingBillDate: date,
  Shortage: { ...pieces, ...stock }, // Quantity missing
  SilverAge1Amount: { ...amount, caption: '<={Age1}' }, // Silver balance by its age in days, youngest first
  SilverAge2Amount: { ...amount, caption: '>{Age1}<={Age2}' },
  SilverAge3Amount: { ...amount, caption: '>{Age2}<={Age3}' },
  SilverAge4Amount: { ...amount, caption: '>{Age3}<={Age4}' },
  SilverAge5Amount: { ...amount, caption: '>={Age4}' },
  SilverAmount: amount, // Fine silver that the voucher posts to the party
  SilverBalance: amount,
  SilverBalance$2: { ...drCr, field: 'SilverBalance' },
  SilverClosingCr: amount,
  SilverClosingDr: amount,
  SilverCredit: amount,
  SilverDebit: amount,
  SilverNetClosing: amount,
  SilverNetOpening: amount,
  SilverOpeningCr: amount,
  SilverOpeningDr: amount,
  SMSCount: { ...number, caption: 'SMS Count' }, // Messages the text was split into
  SMSRoute: { caption: 'SMS Route' },
  SNo: number, // Running number
  SPDRate: number, // Special discount in percent
  SplDisc: amount, // Special discount on the bill
  StateID: { caption: 'State', ...combo('StateCombo', 'State') },
  StatType: { caption: 'GST Stat-Type' }, // Text of the voucher's GST stat-type
  Status: {}, // State of the order, task or message
  Stock: { ...pieces, ...stock }, // Quantity at hand
  Stock$2: { ...quantity, ...stock, field: 'Stock' },
  Stock$3: { ...quantity, ...stock, field: 'Stock', caption: 'Cl Qty' },
  StockInwardQty: quantity, // By stock inward vouchers
  StockInwardValue: amount,
  StockOutwardQty: quantity, // By stock outward vouchers
  StockOutwardValue: amount,
  StoneAmount: amount,
  StoneWeight: quantity,
  StopTransaction: flag,
  StopTransactions: flag,
  StreetID: { caption: 'Street', ...combo('StreetCombo', 'Street') },
  SubGroup: {}, // Subgroup of the account
  SupplyType: {}, // Within the state or from another
  TareWeight: quantity,
  TaskID: { ...number, caption: 'Ref No.' },
  TaskName: { caption: 'Task' },
  TaxableAmount: amount, // Amount on which GST is due
  TaxableValue: amount, // TaxableAmount with the charges that are taxed, such as freight
  TaxAmount: amount, // SGST, CGST, IGST and Cess together
  TaxCodeID: { caption: 'DefaultTaxCode', ...lookup('DefaultTaxCode', 'AccountID', 'TaxAccount') },
  TaxRate: { ...lookup('TaxClassesCombo', 'TaxClassID', 'TaxClass') }, // The tax class's id
  Times: number, // How often it was printed or edited
  ToLocation: {}, // Location to which the goods are on their way
  ToWarehouse: {}, // Warehouse into which goods were moved
  Warehouse$2: { field: 'Warehouse', caption: 'From Warehouse' },
  Total: amount, // Sum of the row
  TotalDisc: amount, // All discounts of the bill
  TotalFree: pieces, // Free quantity of the whole voucher
  TotalPayment: amount,
  TotalPurchase: amount, // Purchases less returns, with taxes
  TotalQty: pieces, // Quantity of the whole voucher
  TotalReceipt: amount,
  TotalSale: amount, // Sales less returns, with taxes
  TotalTax: amount, // The same as TaxAmount
  TransportID: { caption: 'Transport', ...lookup('TransportCombo', 'TransportID', 'TransportName') },
  Turnover: amount, // Sales before returns
  Type: {}, // Kind of the bill or document; of a logged action what was done
  UnitName: { width: 80 },
  UnitName$2: { field: 'UnitName', ...combo('UnitNameCombo', 'UnitName') }, // The unit's id
  UserName: {}, // User who did it
  Vendor: {}, // Account that supplied
  VNo: { ...code, caption: 'Doc No' }, // The same as DocNo
  VoucherCount: { ...number, caption: 'Vouchers' }, // Number of vouchers counted
  VouDate: { ...date, caption: 'Date' },
  VouTime: datetime, // When it was entered
  VouTime$2: { ...datetime, field: 'VouTime', caption: 'Date' },
  WorkStation: {}, // Counter or computer
  WsRate: amount, // Wholesale rate
  ZoneID: { caption: 'Zone', ...combo('ZonesCombo', 'Zone') },
} satisfies Record<string, Definition>;

/** Fields that are numbered, with captions of the report's own. */
const families = {
  ...numbered('MasterCustom', 30, (n): Definition => ({ caption: `{MasterCustomName${n}}` })), // The company's own fields of the voucher
  ...numbered('Pivot', 20, (n): Definition => ({ ...amount, caption: `{Pivot${n}Caption}` })), // Part of the bill that belongs to the heading: a tax rate, product group, way of payment …
};

/** Texts that show as they come. */
type Plain =
  | 'AadhaarNo'
  | 'AccountType'
  | 'AccountUserName'
  | 'Address1'
  | 'Address2'
  | 'Address3'
  | 'Address4'
  | 'AddressContactPerson'
  | 'AddressEmail'
  | 'AddressMobileNo'
  | 'AddressPhoneNo'
  | 'AddressType'
  | 'AliasName'
  | 'Area'
  | 'Batch'
  | 'BatchName'
  | 'Brand'
  | 'CancelledReason'
  | 'Category'
  | 'ChequeNo'
  | 'City'
  | 'Company'
  | 'CompanyName'
  | 'ContactPerson'
  | 'ContactRemarks'
  | 'ContractName'
  | 'DLNo'
  | 'DoctorRegNo'
  | 'DoorNo'
  | 'Email'
  | 'FailureReason'
  | 'FaxNo'
  | 'Location'
  | 'LocationName'
  | 'Message'
  | 'NatureOfPayment'
  | 'Packing'
  | 'PANNo'
  | 'PhoneNo'
  | 'PlaceOfSupply'
  | 'PreferedVendor'
  | 'PrintName'
  | 'ProductCode'
  | 'ProductName'
  | 'ReceiptRemarks'
  | 'RegistrationType'
  | 'Remarks'
  | 'ShippingBillNo'
  | 'SpouseName'
  | 'State'
  | 'TransportMark'
  | 'VehicleNo'
  | 'VoucherType'
  | 'Warehouse'
  | 'Website';

export type FieldName = keyof typeof fields | `MasterCustom${number}` | `Pivot${number}` | Plain;
/** What a row tells in its columns. A column whose field is misspelled would stay empty. */
export type Told = Partial<Record<FieldName, unknown>>;

const definitions: Record<string, Definition> = { ...fields, ...families };

export const definitionOf = (name: FieldName): Definition & { field: string } => ({
  field: name,
  ...definitions[name],
});
