/*
 * Fills a book with the records it starts with, from groups and ledgers to series and settings. A
 * book without any account group gets everything; another gets the few groups and ledgers picked
 * out in the loops, and whichever lists are empty. The tables refer to one another by fixed ids,
 * so an id changed in one must change in the others. Defaults for rates and settings come last,
 * since they also complete the records added just before.
 */
import type { Data } from '../../src/app/kit/data.ts';
import type { Records } from './records.ts';

/** Id, name, the group above, and whether the bills of its accounts are followed one by one. */
const groups: [id: number, name: string, parent: number, billwise?: boolean][] = [
  [1, 'Assets', 0],
  [2, 'Liabilities', 0],
  [3, 'Income', 0],
  [4, 'Expenses', 0],
  [8, 'Fixed Assets', 1],
  [12, 'Duties And Taxes', 2],
  [13, 'Capital Account', 2],
  [14, 'Purchase Accounts', 4],
  [15, 'Sales Accounts', 3],
  [16, 'Indirect Expenses', 4],
  [17, 'Bank Accounts', 1],
  [18, 'Cash In Hand', 1],
  [19, 'Indirect Income', 3],
  [22, 'Sundry Debtors', 1, true],
  [25, 'Sundry Creditors', 2, true],
  [26, 'Partners Capital', 2],
];

/**
 * The last number is the id of a group above. Other tables here count on these ids: expenses on 8,
 * 15 and 16, ledgersOfTrade on 2 and 3, the modes of payment on 1 and 9.
 */
const ledgers: [id: number, name: string, group: number][] = [
  [1, 'Cash', 18],
  [2, 'GST Sales', 15],
  [3, 'GST Purchase', 14],
  [4, 'CGST', 12],
  [5, 'SGST', 12],
  [6, 'IGST', 12],
  [7, 'Round Off', 16],
  [8, 'Freight', 19],
  [9, 'Bank Account', 17],
  [11, 'Capital', 13],
  [12, 'Salaries', 16],
  [13, 'Rent', 16],
  [14, 'Electricity', 16],
  [15, 'Packing', 19],
  [16, 'Scheme Claim', 16],
  [17, 'Cess', 12],
];

const expenses = [
  { AccountID: 8, AccountName: 'Freight', Less: false },
  { AccountID: 15, AccountName: 'Packing', Less: false },
  { AccountID: 16, AccountName: 'Scheme Claim', Less: true },
];

/** The numbered series: name, type, whether goods leave (1) or come in (-1), and whether ledger and stock change. */
const series: [name: string, type: string, behaviour: 1 | -1, ledger: boolean, stock: boolean][] = [
  ['GST Invoice', 'Sale', 1, true, true],
  ['Counter Sale', 'Sale', 1, true, true],
  ['Sales Return', 'Sale Return', -1, true, true],
  ['Delivery Note', 'Sale Challan', 1, false, true],
  ['Delivery Return', 'Sale Challan Return', -1, false, true],
  ['Sales Order', 'Sale Order', 1, false, false],
  ['Quotation', 'Sale Quotation', 1, false, false],
  ['Proforma Invoice', 'Proforma', 1, false, false],
  ['Purchase', 'Purchase', -1, true, true],
  ['Purchase Return', 'Purchase Return', 1, true, true],
  ['Receipt Note', 'Purchase Challan', -1, false, true],
  ['Receipt Note Return', 'Purchase Challan Return', 1, false, true],
  ['Purchase Order', 'Purchase Order', -1, false, false],
  ['Purchase Quotation', 'Purchase Quotation', -1, false, false],
  ['Stock Inward', 'Stock Inward', -1, false, true],
  ['Stock Outward', 'Stock Outward', 1, false, true],
  ['Opening Stock', 'Opening Stock', -1, false, true],
  ['Stock Transfer', 'Stock Transfer', 1, false, true],
  ['Location Outward', 'Location Outward', 1, false, true],
  ['Location Inward', 'Location Inward', -1, false, true],
  ['Receipt', 'Receipt', -1, true, false],
  ['Payment', 'Payment', 1, true, false],
  ['Journal', 'Journal', 1, true, false],
  ['Contra', 'Contra', 1, true, false],
  ['Debit Note', 'Debit Note', 1, true, false],
  ['Credit Note', 'Credit Note', -1, true, false],
];

/**
 * Each key is a kind of record, and each name between the bars becomes one record of it. The
 * backslashes join the lines of State without a break, so a line must start with its bar at the
 * margin: spaces before it would become part of the name above.
 */
const lists: Record<string, string> = {
  UnitName: 'PCS|COIL|MTR|PACK|BOX|KG|GM',
  State: `Andaman and Nicobar Islands|Andhra Pradesh|Arunachal Pradesh|Assam|Bihar|Chandigarh|Chhattisgarh\
|Dadra and Nagar Haveli and Daman and Diu|Delhi|Goa|Gujarat|Haryana|Himachal Pradesh|Jammu and Kashmir|Jharkhand\
|Karnataka|Kerala|Ladakh|Lakshadweep|Madhya Pradesh|Maharashtra|Manipur|Meghalaya|Mizoram|Nagaland|Odisha|Puducherry\
|Punjab|Rajasthan|Sikkim|Tamil Nadu|Telangana|Tripura|Uttar Pradesh|Uttarakhand|West Bengal`,
  Country: 'India',
  Reason: 'Damaged|Wrong item|Rate difference',
  Industry: 'Construction|Manufacturing|Retail Trade',
  Gender: 'Female|Male|Other',
  TDSNatureOfPayments: 'Commission|Contracts|Interest|Professional Fees|Rent',
  TDSDeducteeTypes: 'Company|Firm|Individual',
};

const settings: Record<string, Data> = {
  Company: {
    CurrencyID: 1,
    CreditNoteMOPID: 5,
    CurrencyDecimal: 2,
    EnableGST: true,
    EnableGeneralTaxation: true,
    Tax1Caption: 'CGST',
    Tax2Caption: 'SGST',
    Tax3Caption: 'Cess',
    UnitCaption: 'Unit',
    GrossWeightCaption: 'Weight',
    POSWorkFlowSetup: 'Direct Save',
  },
  PMSetup: {
    DefaultProductType: 'GENERAL',
    EnableMRP: true,
    DefaultDecimals: 0,
    SectionCaption: 'Section',
    SubSectionCaption: 'Sub Section',
  },
  AMSetup: { CreditDaysExceed: 'Alert', CreditLimitExceed: 'Alert', DLExpiryExceed: 'Allow' },
};

const ledgersOfTrade = { SalesAccountID: 2, IGSTSalesAccountID: 2, PurchaseAccountID: 3, IGSTPurchaseAccountID: 3 };

/** The records that every book needs. A book from before steps were counted has most of them, and gets the others. */
export function firstRecords(records: Records): void {
  // Asked before the first loop, which adds groups. Asked later, no book would count as new, and
  // its ledgers and series would be left out.
  const isNew = !records.list('AccountGroup').length;
  for (const [GroupID, GroupName, ParentGroupID, IsBillwiseOn = false] of groups)
    if (isNew || GroupID === 8 || GroupID === 26)
      records.add('AccountGroup', { GroupID, GroupName, ParentGroupID, IsBillwiseOn, IsFixed: true });
  for (const [AccountID, AccountName, GroupID] of ledgers)
    if (isNew || AccountID === 17) {
      const names = { AccountName, PrintName: AccountName };
      records.add('Account', { AccountID, ...names, GroupID, AccountType: 'GENERAL', IsFixed: true });
    }
  // Each list is looked at by itself, in older books too. One that holds even a single name stays
  // as it is.
  for (const [kind, names] of Object.entries(lists))
    if (!records.list(kind).length)
      for (const ComboName of names.split('|')) records.add(kind, { ComboName, PrintName: ComboName });
  if (isNew) addOthers(records);

  // What a rate already says wins, even a 0, because it is spread last. The rate of 18 from
  // addOthers keeps its 9 and 9 and gains a Tax3Rate of 0 and the ledgers 2 and 3.
  records.change('GSTRate', (rate) => Object.assign(rate, { Tax3Rate: 0, ...ledgersOfTrade, ...rate }));
  // Each part is completed value by value: a stored UnitCaption stays, while a missing Tax3Caption
  // is filled in. A new book has its Setting from addOthers, which must therefore run first.
  records.change('Setting', (setting) => {
    for (const [part, values] of Object.entries(settings)) setting[part] = { ...values, ...setting[part] };
  });
}

function addOthers(records: Records): void {
  // The place in the list picks the letter: 18 is the fourth, so its class is D, the default, with
  // 9 for each half. A sixth rate would need a sixth letter.
  [0, 5, 12, 18, 28].forEach((IGSTRate, index) => {
    const GSTClassName = 'ABCDE'[index];
    const { GSTClassID } = records.add('GSTClass', { GSTClassName, IsDefault: IGSTRate === 18 });
    const rates = { IGSTRate, Tax1Rate: IGSTRate / 2, Tax2Rate: IGSTRate / 2 };
    records.add('GSTRate', { GSTClassName, GSTClassID, ApplicableFrom: '2017-07-01', ...rates });
  });
  for (const [VoucherName, VoucherType, Behaviour, AffectLedger, AffectStock] of series) {
    // The pattern finds its words anywhere in the type, so Debit Note and Credit Note get no
    // expenses either. Of the series that change the ledger, sales, purchases and their returns
    // keep them.
    const Expenses = AffectLedger && !/Receipt|Payment|Journal|Contra|Note/.test(VoucherType) ? expenses : [];
    records.add('VoucherType', { VoucherName, VoucherType, Behaviour, AffectLedger, AffectStock, Expenses });
  }
  records.add('Setting', { ComboID: 1, ComboName: 'Settings' });
  records.add('Warehouse', { WarehouseName: 'Main Store' });
  records.add('Currency', { CurrencyName: 'Indian Rupee', CurrencySymbol: '₹', DefaultRate: 1 });
  // Credit Note stands fifth, the number that CreditNoteMOPID has in the settings, so a new mode
  // belongs at the end.
  for (const ModeOfPaymentName of ['Cash', 'Card', 'UPI', 'Cheque', 'Credit Note'])
    records.add('ModeOfPayment', { ModeOfPaymentName, AccountID: ModeOfPaymentName === 'Cash' ? 1 : 9 });
  // Whoever signs in with the account of a customer or vendor acts as this person.
  records.add('User', { UserID: 3, UserName: 'Account Holder', IsFixed: true });
}
