/*
 * Describes what can be set for the book, for the product and account masters, for a voucher type
 * and for a role, without holding a single chosen value. Short tuples are turned into full entries
 * by one helper, which stamps the same type on a whole list, and the results are spread into five
 * tables when the module loads. Each table then serves twice: at run time as the list that a
 * settings grid or a role works through, and at compile time as the source of the union of its
 * field names. For that reason the tables carry no annotation: declared as plain Setting arrays,
 * they would widen these names to string. Four of them are reached by mode through one lookup,
 * while the one for roles is exported by itself, as roles.ts loops over it.
 */
import {
  BusinessVerticals,
  ExceedActions,
  POSWorkflows,
  ProductTypes,
  SalesPrices,
} from '../../../src/app/core/constants/vocabulary.ts';
import { names } from '../../../src/app/core/records/presets.ts';
import { batchDateFormats } from '../../../src/app/shared/batches/batch-dates.ts';

/** Records of the book, one of which can be chosen by its name. The field keeps its id. */
interface Chosen {
  /**
   * The kind under which the store keeps the records to choose from, the same word that roles.ts
   * and rights.ts pass to store.get. A setting of this type holds an id of that kind, so an id of
   * 7 means another record for an account than for a user.
   */
  kind: 'Account' | 'User';
  /**
   * Narrows the choice within the kind, since not every account or user is meant. In this module
   * "ledgers" goes with Account and "sellers" with User. The type does not tie the two words
   * together, so whoever adds another pair has to keep them matching. The tables only carry the
   * word and filter nothing by it.
   */
  among: 'ledgers' | 'sellers';
}

/** Something that a business decides by itself. Only what a screen or a check reads stands here. */
export interface Setting<Field extends string = string> {
  /**
   * The key of the setting, kept as a literal type so that each table yields an exact union of its
   * names. Where the value is the id of a record, the spelling matters beyond this module:
   * references.ts recognises ids in the records it searches by the name of the field alone.
   * "ExchangeAccountID" is found there by its ending, and "SalespersonID" because it is listed for
   * users. With the default of string, entries of all tables fit into one plain list of settings.
   */
  field: Field;
  /** Yes or no, a number, a text, one of several values, or a record. */
  type: 'flag' | 'number' | 'text' | readonly string[] | Chosen;
  /** What it does, for the person who decides. */
  says: string;
  /** What it is called, where that is not its field in words. */
  name?: string;
}

/**
 * One entry in short form. The explanation comes second and the caption third, and as both are
 * plain strings the compiler does not notice when they are swapped. Callbacks that compute their
 * field name this type as their result, as the one for cost captions does: place 1 gives
 * "Cost1Caption" with the caption "Cost 1 Caption". Without it, such a callback would return a
 * loose array of strings, which is no tuple, and the exact names would be lost.
 */
type Line<Field extends string = string> = readonly [field: Field, says: string, name?: string];
/**
 * Gives each line the type of its list and keeps the order of the lines. Field is inferred from
 * the literals in the tuples, so the result still knows its exact names. The key for the caption
 * is added only where the line has one: spreading undefined adds nothing. With the type "flag",
 * the line for EnableMRP becomes an entry with the name "Enable MRP", while the one for
 * EnableMatrix has no such key at all, which tells the reader to make the caption from the field.
 */
const rows = <Field extends string>(type: Setting['type'], lines: readonly Line<Field>[]): Setting<Field>[] =>
  lines.map(([field, says, name]) => ({ field, type, says, ...(name && { name }) }));

/**
 * The type of the settings that name an account: those for exchange, gold and silver. All three
 * entries point to this one object, so changing it in place would change each of them. The
 * annotation is needed: without it "Account" would widen to string, and the helper that builds the
 * entries would not accept the object.
 */
const ledger: Chosen = { kind: 'Account', among: 'ledgers' };
/**
 * The counterpart for people, used by the default sales person. The id that is chosen belongs to a
 * user, though the field does not end in "UserID". That is why references.ts lists "SalespersonID"
 * by hand among the names for users; the search by endings would not find it in a record.
 */
const seller: Chosen = { kind: 'User', among: 'sellers' };

/**
 * Takes the values of a vocabulary list, not its keys, and in the order in which the list gives
 * them: { A: 'x', B: 'y' } becomes ['x', 'y']. The array itself then is the type of the setting,
 * so a value added to such a list becomes a further choice without a change here. The formats of
 * batch dates need no such step and are passed on as they are.
 */
const one = (list: Record<string, string>): readonly string[] => Object.values(list);

/** The book: what the business works with at all, and habits that hold in every voucher. */
const book = [
  ...rows('flag', [
    [
      'ApplyRatesFromProductMaster',
      'Yes: each batch is sold at its own rate. No: all batches are sold at the rate of their product.',
    ],
    ['BlockCreditCustomersCreationAtLocations', 'Customers and vendors with credit are made at the head office only.'],
    ['CommonAccountMaster', 'Customers, vendors and ledgers are kept on one screen.'],
    ['DisableBillwise', 'Receipts and payments are not set against single bills.'],
    ['DisableDynamicMasterCreation', 'Names typed into masters do not join their lists by themselves.'],
    ['DisableInventory', 'The business keeps no stock. Once goods have moved, it does.'],
    ['DisableMultipleBatchSelectionInOutward', 'A row of a sale takes its goods from a single batch.'],
    ['DisableSalesReturnInPOS', 'Goods are not taken back at the counter.', 'Disable Sales Return In POS'],
    ['DisableSupplierBillAmountCheck', "A purchase is saved without the amount on the supplier's bill."],
    ['EnableCostCenter', 'Ledgers say whether they are split over cost centers.'],
    ['EnableBrandInVouchers', 'A voucher can be kept to the products of one brand.'],
    ['EnableDivisions', 'Products belong to divisions.'],
    [
      'EnableGST',
      'Vouchers bear GST. Without a number, or under the composition scheme, say No: what you buy then costs all that you pay. Before you say Yes, type the first day with tax as "Apply From" under GST Setup. Goods then have the Tax Class that you gave them meanwhile, else 18 %, and need their HSN code.',
    ],
    ['EnableGeneralInventory', 'Rows show the unit only where a product has a choice of units.'],
    ['EnableGeneralTaxation', 'Products have a class of taxes.'],
    [
      'EnableLogistics',
      'The business carries goods for others: no location is a franchise, and consumers may need a GST number, too.',
    ],
    ['EnableMOPOptionsForAllBillTypes', 'Cash and credit bills can be paid in several ways, too.'],
    ['EnableMultipleTrading', 'Products name the ledger in which they are bought or sold as "Stock Account".'],
    ['EnableMultipleUnit', 'A product can be bought and sold in several units.'],
    ['EnableMultipleWarehouse', 'A location keeps its stock in several warehouses.'],
    ['EnablePOS', 'Products have what the counter needs.'],
    ['EnablePriceList', 'Customers can have price lists.'],
    ['EnableProduction', 'Products can be made of others.'],
    ['EnableRoundOffInReceiptPayment', 'A rest below one rupee is rounded off when a bill is settled.'],
    [
      'EnableSessionsAndDayClosing',
      'Registers show where a voucher was written, and for locations that keep sessions who had signed in there, and when.',
    ],
    ['EnableSubLocations', 'Locations say whether they have others below them.'],
    [
      'EnableTDS',
      'Accounts name what tax is deducted at the source. What a customer holds back is a Journal: debit a ledger of Duties And Taxes, such as "TDS Receivable", and credit him against his bill.',
    ],
    ['EnableWholesaleManagement', 'Lists show wholesale rates.'],
    ['EnterCostBatchWise', 'The cost of goods is typed for each batch.'],
    ['FixInwardWarehouseAsPerProductMaster', 'What comes in goes to the warehouse that its product names.'],
    ['FixOutwardWarehouseAsPerProductMaster', 'What goes out leaves the warehouse that its product names.'],
    ['FixSalesPersonInSaleAsPerMasters', 'Who sells himself stands on his sales, and nobody else can be chosen there.'],
    ['GST_QRMP_Applicable', 'Returns are filed by the quarter.', 'GST QRMP Applicable'],
    ['GrossWeightRequired', 'Products and reports show weights.'],
    ['HideCostRateInProductSearch', 'The product search shows no costs.'],
    ['HideInvoiceNoAndDateInPurchase', "A purchase does not ask for number and date of the supplier's bill."],
    ['IsTextTileStore', 'The shop sells textiles: stock reports show what goods were sold for.', 'Is Textile Store'],
    ['LinkStockInwardWithPurchase', 'Goods that came in are billed by a purchase later.'],
    ['MaintainBatchwiseForAllProducts', 'All products are kept in batches.'],
    ['MaintainCustomerWisePriceList', 'A price list names the customer for whom it holds.'],
    [
      'MaintainInventoryByWeightForJewel',
      'Stock Summary and Register tell what is left by weight alone. Gold by the gram is in grams anyway.',
    ],
    [
      'MaintainSalesReturnWithExchangeAccount',
      'A sale return is exchanged, not paid out: it stands to the credit of its customer. The counter still refunds. Needs an exchange account.',
    ],
    ['OutwardAsPOS', 'Delivery notes and goods for other locations are entered at the counter.'],
    ['PODetailsRequired', "A sale needs the number and date of the customer's order."],
    [
      'PostAdvanceAmountInSalesPersonAccount',
      'An advance on an order stands on the account of the sales person who took it, unless its payment is told.',
    ],
    [
      'PostPurchaseExpensesToTradingAccount',
      'The charges of a purchase go to the ledgers of its goods, not to those of their own.',
    ],
    ['ProductsApplicableInAllLocations', 'A new product is offered at every location.'],
    ['ShowPrimaryUnitInInventory', 'Stock reports count in the first unit of a product.'],
    [
      'ShowProductGroupTaxSummaryInDayGlance',
      'An invoice is saved only when its payments add up to its total, also one on credit.',
    ],
    [
      'ShowStockAndSalesInBillwisePaymentVoucher',
      'Paying a bill shows what of its goods is in stock, and what was sold, at cost.',
    ],
    ['ShowStockBalanceInProductSearchList', 'The product search shows what is in stock.'],
    ['SyncEnabled', 'The head office says which locations are synchronised.'],
    [
      'TareWeightRequired',
      'The trading history shows what the packing weighs, where that is known. Vouchers do not ask for it yet.',
    ],
  ]),
  ...rows(ledger, [
    [
      'ExchangeAccountID',
      'Goods that come back to this ledger are exchanged: nothing is paid out.',
      'Exchange Account',
    ],
    [
      'GoldStockAccountID',
      'Kept for balances in gold, which reports of a jeweller show once there are any. Vouchers post none yet.',
      'Gold Stock Account',
    ],
    [
      'SilverStockAccountID',
      'Kept for balances in silver, which reports of a jeweller show once there are any. Vouchers post none yet.',
      'Silver Stock Account',
    ],
  ]),
  ...rows(seller, [['SalespersonID', 'Who stands in new vouchers as sales person.', 'Sales Person']]),
  ...rows('number', [
    ['CurrencyDecimal', 'To how many places after the point totals are rounded.'],
    ['DefaultMargin', 'What is added to the cost of a new batch for its sales rate, in per cent.'],
    ['FixedCashDiscountForPOS', 'The cash discount with which a sale begins, in per cent.'],
    ['RoundGrandTotalTo', 'Totals are rounded to multiples of this amount.'],
  ]),
  ...rows('text', [
    ['GrossWeightCaption', 'What the column of weights is called.'],
    ['UnitCaption', 'What the column of units is called.', 'Unit Column Caption'],
    ...([1, 2, 3, 4, 5] as const).map((place): Line<`Cost${typeof place}Caption`> => [
      `Cost${place}Caption`,
      'A further cost of batches, such as freight, once it has a name.',
      `Cost ${place} Caption`,
    ]),
  ]),
  ...rows(batchDateFormats, [
    [
      'MfgExpiryDatePrintFormat',
      'How the dates of batches are written. A month alone expires on its last day.',
      'Mfg. And Expiry Date Format',
    ],
  ]),
  ...rows(one(SalesPrices), [
    [
      'SalesPrices',
      'Whether the prices at which you sell contain the tax. A voucher type can say otherwise: "Tax Included In Product Rates".',
    ],
  ]),
  ...rows(one(BusinessVerticals), [
    [
      'BusinessVertical',
      'The line of business. Pharmacies keep new goods in batches with makers and expiry dates, jewellers weigh their goods. Prices are for the unit of a product: a piece or a gram.',
    ],
  ]),
  ...rows(one(POSWorkflows), [
    [
      'POSWorkFlowSetup',
      'Whether delivery notes at the counter begin with the fixed cash discount, too: all but "Direct Save" do.',
    ],
  ]),
];

/** The product master: which fields it has, and which must be filled. */
const products = [
  ...rows('flag', [
    ['DisableReorderLevel', 'Products have no quantities below which they are ordered again.'],
    ['EnableAdvanceRateDefinitions', 'Products have further rates.'],
    ['EnableAutotrackingSet', 'Products can be tracked as sets.'],
    ['EnableAutotrackingUnique', 'Products can be tracked piece by piece.'],
    ['EnableBatchWiseForSelectedProducts', 'Products can be kept in batches.'],
    ['EnableExpiryDate', 'Products can expire.'],
    ['EnableIMEItracking', 'Products can be tracked by the number of the device.', 'Enable IMEI Tracking'],
    ['EnableManualAutotracking', 'Products can be tracked by numbers that people type.'],
    ['EnableMarginBasedSalesRate', 'The sales rate follows from cost and margin.'],
    ['EnableMatrix', 'Products can come in sizes, colours and the like, which are named under Matrix Definition.'],
    ['EnableMetal', 'Batches say the weight of a piece, as rings and other metal need it.'],
    ['EnableMetalSheets', 'Batches say the weight of a piece, as metal sheets need it.'],
    ['EnableMfgDate', 'Products have a date of manufacture.'],
    ['EnableMRP', 'Products have a highest price.', 'Enable MRP'],
    ['EnableNoInventoryProducts', 'Products can be without stock, such as services.'],
    ['EnablePacking', 'Products name their packing.'],
    ['EnableProductRegionalLanguage', 'Products have a name in the language of the region.'],
    ['EnableRackShelfAndBoxDetails', 'Products name the rack, shelf and box in which they lie.'],
    ['EnableRateOn', 'Products say what their rate is for.'],
    ['EnableSectionAndSubSection', 'Products belong to sections.'],
    ['EnableShelfLife', 'Products say how long they keep.'],
    [
      'EnableTaxInclusiveOption',
      'All rates contain the tax, on sales and purchases alike. For one voucher type: its "Tax Included In Product Rates".',
    ],
    ['HideCostRate', 'Product screens show no cost rates.'],
    ['HidePurchaseRate', 'Product screens show no purchase rates.'],
    ['ProductBrandMandatory', 'A product needs a brand.'],
    ['ProductCategoryMandatory', 'A product needs a category.'],
    ['ProductCodeMandatory', 'A product needs a code.'],
    ['ProductMRPMandatory', 'A product needs a highest price.', 'Product MRP Mandatory'],
  ]),
  ...rows('number', [['DefaultDecimals', 'How many places the quantities of new products have after the point.']]),
  ...rows('text', [
    ['SectionCaption', 'What sections are called.', 'Section Caption'],
    ['SubSectionCaption', 'What their parts are called.', 'SubSection Caption'],
  ]),
  ...rows(one(ProductTypes), [['DefaultProductType', 'What new products are.']]),
];

/** Fields of accounts that can be made mandatory, as their settings call them. */
const accountFields = names(`
  Alias Subgroup Remarks DoorNo Street Address1 Address2 Address3 Address4 Area City State Country Zone ContactPerson
  Phone Fax Mobile Email Website TransportMark TIN CST GST DLNo DLExpiry ECCNo Division CommissioneRate Range TaxCode
  CreditLimit CreditDays PriceList Grade Industry SalesPerson BankName BankLocation IFSCCode SwiftCode Holder Number
`);

/**
 * The account master: what happens when a customer exceeds a limit, and which fields must be
 * filled. The three limits share one list of actions. The flags are made from the field names
 * above: "Mobile" gives "AccountMobileMandatory", and all of them have the same explanation and no
 * caption of their own. A name added above therefore makes a new flag, and one spelled differently
 * makes a different key, under which a value stored before is not found.
 */
const accounts = [
  ...rows(one(ExceedActions), [
    ['CreditDaysExceed', 'What happens when a customer buys who pays too late.'],
    ['CreditLimitExceed', 'What happens when a customer buys more than his credit limit allows.'],
    ['DLExpiryExceed', 'What happens when a customer buys whose drug licence has expired.'],
  ]),
  ...rows(
    'flag',
    accountFields.map((field): Line<`Account${typeof field}Mandatory`> => [
      `Account${field}Mandatory`,
      'An account is not saved without this field.',
    ]),
  ),
];

/** One voucher type: its columns, fields and checks. */
const vouchers = [
  ...rows('flag', [
    ['AllowNegativeQty', 'A row may have no quantity.'],
    ['AllowZeroValueInVoucher', 'The total may be zero or below.'],
    ['ApplyProductWiseDiscount', 'Each row has a discount.'],
    ['ApplyProductWiseDiscount2', 'Each row has a scheme beside its discount.'],
    ['ApplyDiscountPerQty', 'A discount can be so much for each piece.'],
    ['BlockCardModeOfPayments', 'Cards are not taken.'],
    ['BlockCashModeOfPayments', 'Cash is not taken.'],
    ['DisableCurrentDateForNewVoucher', 'The next voucher begins with the date of the last.'],
    ['DisableVoucherNumberSequenceVerification', 'Numbers may be typed in any order.'],
    ['EnableMultipleCurrency', 'The voucher can be written in another currency.'],
    ['EnableAdvanceAmountOption', 'Customers can pay something in advance.'],
    ['EnableTaxOnExpenses', 'Charges such as freight bear the tax of the goods.'],
    ['EnableVoucherWiseWarehouseSelection', 'The whole voucher names one warehouse.'],
    ['FreeQtyRequired', 'Rows have a quantity that is free.'],
    [
      'HideRateAndAmountOptions',
      'Rates and amounts are neither shown nor printed. Invoices and delivery notes still print them.',
    ],
    ['KeepRatesConstant', 'Cost rates stay when other rates change.'],
    ['RoundedTaxableAmountAndTax', 'Taxable value and taxes are rounded to whole rupees before the total is made.'],
    ['SalesPersonRequired', 'A voucher needs a sales person.'],
    ['ShowProductWiseDiscountAmount', 'The discounts of the rows are added up.'],
    ['ShowTaxInclusiveOption', 'The person can say whether the rates contain the tax.'],
    [
      'TaxIncludedInProductRates',
      'Rates contain the tax, unless the person says otherwise. Until somebody changes it here, "Sales Prices" of the business decides. Appointments have that of the counter.',
    ],
  ]),
  ...rows(
    'text',
    Array.from({ length: 10 }, (_, n): Line<`DetailCustom${number}`> => [
      `DetailCustom${n + 1}`,
      'A column for texts of your own, once it has a name.',
    ]),
  ),
];

/** What a role may do beside opening screens. */
export const special = [
  ...rows('flag', [
    [
      'AllowRateChangeWhileBilling',
      'Rates can be changed in a voucher. Everybody can give discounts: "Max Disc%" of each product limits them.',
    ],
    ['CanAllowRefundInPOS', 'Money can be given back over the counter.', 'Can Allow Refund In POS'],
    ['CanViewCostRate', 'Costs are shown.'],
    ['CanViewProfits', 'Profits are shown.'],
    ['CannotViewStockValues', 'The value of the stock is hidden.'],
  ]),
  ...rows('number', [
    ['TradingVoucherEditingDays', 'So many days back vouchers with goods can be dated and changed. 0: today only.'],
  ]),
];

/** The names of what can be set for the book, for products and accounts, for a role, and for a voucher type. */
export type BookSetting = (typeof book)[number]['field'];
/**
 * Follows the product table by itself: a new row there adds its field here, and a field that is
 * removed or renamed stops compiling wherever this type demands it. Flags, numbers, texts and
 * choices stand side by side, so the name alone does not say what kind of value belongs to it.
 */
export type ProductSetting = (typeof products)[number]['field'];
/**
 * Holds the three names for exceeded limits, written out, and the computed ones of the form
 * "Account…Mandatory". The latter are as exact as the element type of the field list from which
 * they are made, because the template type is applied to each member of it.
 */
export type AccountSetting = (typeof accounts)[number]['field'];
/**
 * The keys by which roles.ts reads what a role allows, so that mayChangeRates can't ask for a
 * right that the table does not have. The rights are not all flags: TradingVoucherEditingDays is a
 * number, and 0 means today only. A check for presence must not treat that 0 as missing;
 * specialRightsTold keeps it by using ?? and turns only an absent right into null.
 */
export type SpecialRight = (typeof special)[number]['field'];
/**
 * Wider than its table in one place: the columns for own texts are typed with any number, so the
 * compiler accepts "DetailCustom11" as well. The table itself counts n from 0 to 9 and adds 1,
 * which makes "DetailCustom1" to "DetailCustom10". Code that loops over these columns should take
 * them from the table or stop at 10.
 */
export type VoucherSetting = (typeof vouchers)[number]['field'];

/** The groups of settings, by the mode in which the settings grid asks for them. The others hold nothing here. */
export const settingGroups: Readonly<Record<string, readonly Setting[]>> = {
  GlobalCompanySettings: book,
  ProductMasterSetup: products,
  AccountMasterSetup: accounts,
  VoucherSettings: vouchers,
};
