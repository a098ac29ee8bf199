/**
 * How stored books keep up with the program. Each entry of the list below is one step: a function that changes what books
 * hold, be it a table, a column, or a record that every book needs (a voucher series, a ledger, a setting).
 *
 * To add a step:
 *   1. Write the function in a new file of this folder. It gets the book's records (records.ts) and its database.
 *   2. Add its import below the others, and its name at the end of the list.
 *
 * That is all. At the next start every stored book runs the steps that it has not seen yet, in one transaction, after a
 * copy of it was laid beside it. New books run all of them, and then get their first company and people, so nothing that
 * a step does is written a second time anywhere.
 *
 * A step that was merged never changes, moves or goes away again: a book remembers how many steps it has seen, not which.
 * To mend one, add another. After a merge conflict here the other side's steps come first, yours last. For the same reason
 * a step writes out what it adds, and calls nothing of the program that may be different next month. What needs the program
 * follows when all steps are done: see `finish` in open-database.ts.
 */
import { accountYears } from './account-years.ts';
import { accountMark } from './account-mark.ts';
import { accountGroups } from './account-groups.ts';
import { accountsOfGroups } from './accounts-of-groups.ts';
import { actionUsers } from './action-users.ts';
import { agreedRates } from './agreed-rates.ts';
import { arrivals } from './arrivals.ts';
import { arrivalsAlone } from './arrivals-alone.ts';
import { bankDates } from './bank-dates.ts';
import { batchCosts } from './batch-costs.ts';
import { batchRates } from './batch-rates.ts';
import { batchesOfProducts } from './batches-of-products.ts';
import { bankNames } from './bank-names.ts';
import { bookings } from './bookings.ts';
import { contractAddresses } from './contract-addresses.ts';
import { counterRoles } from './counter-roles.ts';
import { causesOfPayments } from './causes-of-payments.ts';
import { cessInUse } from './cess-in-use.ts';
import { companyYears } from './company-years.ts';
import { creditMode } from './credit-mode.ts';
import { defaultLedgers } from './default-ledgers.ts';
import { deletedVouchers } from './deleted-vouchers.ts';
import { devicesOfActions } from './devices-of-actions.ts';
import { discountsLeftOut } from './discounts-left-out.ts';
import { emptiedShelves } from './emptied-shelves.ts';
import { everySeller } from './every-seller.ts';
import { exchangeReturns } from './exchange-returns.ts';
import { exchangedGoods } from './exchanged-goods.ts';
import { expectedRates } from './expected-rates.ts';
import { filledWarehouses } from './filled-warehouses.ts';
import { firstRecords } from './first-records.ts';
import { flowIndex } from './flow-index.ts';
import { followedBills } from './followed-bills.ts';
import { freedAdjustments } from './freed-adjustments.ts';
import { goodsBetweenOwnNumbers } from './goods-between-own-numbers.ts';
import { goodsThatBecameOthers } from './goods-that-became-others.ts';
import { goldByTheGram } from './gold-by-the-gram.ts';
import { gstFacts } from './gst-facts.ts';
import { gstOrder } from './gst-order.ts';
import { gstParty } from './gst-party.ts';
import { gstPlaces } from './gst-places.ts';
import { gstTrade } from './gst-trade.ts';
import { importsWithGoods } from './imports-with-goods.ts';
import { journalRates } from './journal-rates.ts';
import { labels } from './labels.ts';
import { lateGold } from './late-gold.ts';
import { listNumbers } from './list-numbers.ts';
import { loginIndex } from './login-index.ts';
import { logs } from './logs.ts';
import { looseGold } from './loose-gold.ts';
import { lots } from './lots.ts';
import { madeFrom } from './made-from.ts';
import { lyingGoods } from './lying-goods.ts';
import { mailedPapers } from './mailed-papers.ts';
import { marksAfterMerges } from './marks-after-merges.ts';
import { marksOfGoods } from './marks-of-goods.ts';
import { movingDays } from './moving-days.ts';
import { names } from './names.ts';
import { noCauses } from './no-causes.ts';
import { openingsOfProfit } from './openings-of-profit.ts';
import { ownSides } from './own-sides.ts';
import { packPrices } from './pack-prices.ts';
import { paperHeads } from './paper-heads.ts';
import { paymentModes } from './payment-modes.ts';
import { offeredPriceLists } from './offered-price-lists.ts';
import { placesOfWork } from './places-of-work.ts';
import { plainTexts } from './plain-texts.ts';
import { priceRows } from './price-rows.ts';
import { productCodes } from './product-codes.ts';
import { productMark } from './product-mark.ts';
import { purchaseLists } from './purchase-lists.ts';
import { quantityPlaces } from './quantity-places.ts';
import type { Records } from './records.ts';
import { refundsInLog } from './refunds-in-log.ts';
import { restaurantTables } from './restaurant-tables.ts';
import { returnsOfBills } from './returns-of-bills.ts';
import { seriesPrefixes } from './series-prefixes.ts';
import { sharedDiscounts } from './shared-discounts.ts';
import { singleUnits } from './single-units.ts';
import { soldSides } from './sold-sides.ts';
import { specialPermissions } from './special-permissions.ts';
import { stockOfYearEnds } from './stock-of-year-ends.ts';
import { stockWorth } from './stock-worth.ts';
import { supplierBills } from './supplier-bills.ts';
import { tables } from './tables.ts';
import { taskLists } from './task-lists.ts';
import { taxedCharges } from './taxed-charges.ts';
import { transferSenders } from './transfer-senders.ts';
import { tryKinds } from './try-kinds.ts';
import { tryReplies } from './try-replies.ts';
import { unitCodes } from './unit-codes.ts';
import { voucherKinds } from './voucher-kinds.ts';
import { weighedBatches } from './weighed-batches.ts';
import { wholeNumbers } from './whole-numbers.ts';
import { writtenRules } from './written-rules.ts';
import { yearEnds } from './year-ends.ts';
import { years } from './years.ts';

export type Step = (records: Records) => void;

export const steps = {
  tables,
  accountGroups,
  listNumbers,
  firstRecords,
  voucherKinds,
  stockWorth,
  years,
  taskLists,
  paymentModes,
  priceRows,
  flowIndex,
  gstParty,
  gstFacts,
  actionUsers,
  gstTrade,
  unitCodes,
  specialPermissions,
  defaultLedgers,
  offeredPriceLists,
  bankDates,
  singleUnits,
  wholeNumbers,
  taxedCharges,
  restaurantTables,
  counterRoles,
  cessInUse,
  bookings,
  seriesPrefixes,
  gstOrder,
  productCodes,
  tryReplies,
  gstPlaces,
  companyYears,
  names,
  productMark,
  lots,
  paperHeads,
  madeFrom,
  batchRates,
  bankNames,
  logs,
  transferSenders,
  lyingGoods,
  movingDays,
  followedBills,
  quantityPlaces,
  loginIndex,
  emptiedShelves,
  creditMode,
  batchCosts,
  journalRates,
  exchangedGoods,
  labels,
  placesOfWork,
  freedAdjustments,
  weighedBatches,
  filledWarehouses,
  batchesOfProducts,
  accountsOfGroups,
  packPrices,
  ownSides,
  deletedVouchers,
  plainTexts,
  accountMark,
  writtenRules,
  agreedRates,
  exchangeReturns,
  everySeller,
  accountYears,
  marksOfGoods,
  marksAfterMerges,
  refundsInLog,
  returnsOfBills,
  goldByTheGram,
  arrivals,
  importsWithGoods,
  tryKinds,
  yearEnds,
  sharedDiscounts,
  expectedRates,
  supplierBills,
  goodsBetweenOwnNumbers,
  looseGold,
  discountsLeftOut,
  soldSides,
  stockOfYearEnds,
  arrivalsAlone,
  goodsThatBecameOthers,
  causesOfPayments,
  openingsOfProfit,
  lateGold,
  noCauses,
  purchaseLists,
  contractAddresses,
  devicesOfActions,
  mailedPapers,
} satisfies Record<string, Step>;
