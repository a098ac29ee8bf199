/*
 * Folds one master record into another of its kind, so that everything that named the first names
 * the second. `merge` first refuses what must not be joined, then does all its writing in one
 * transaction, so a question or refusal on the way leaves nothing half done. Kinds differ through
 * two tables: `unlike` gives a reason against the merge, and `parts` lists the records below both
 * that have to be folded first. `fold` calls itself for those parts, joins what both had, and only
 * then renames and forgets. Products and accounts need further steps afterwards.
 */
import type { Screen } from '../../src/app/core/constants/screens.ts';
import { isIndia, stateCode, stateName } from '../../src/app/core/constants/states.ts';
import { type Data, isOn } from '../../src/app/kit/data.ts';
import { type Context, Refusal } from '../basics/context.ts';
import { transaction } from '../basics/database.ts';
import { kindOf } from '../basics/store.ts';
import { tellNewName } from '../masters/business/action-log.ts';
import { accountScreens, isInBalance } from '../masters/business/groups.ts';
import { forget, refuseLockout } from '../masters/business/keeping.ts';
import { rename } from '../masters/business/references.ts';
import { demand } from '../masters/business/rights.ts';
import { withPricesOf } from '../masters/goods/batch-prices.ts';
import { batchesOf, expiryOf, weighAnew } from '../masters/goods/batches.ts';
import { bomOf, isMadeOf } from '../masters/goods/bill-of-materials.ts';
import { keepsBatches, unitsOf } from '../masters/goods/products.ts';
import { contractOf } from '../masters/parties/contracts.ts';
import { askAboutClosedYears } from '../vouchers/checks/closed-years.ts';
import { billsJoined, giveBack } from '../vouchers/money/bills-after-changes.ts';
import { followBills } from '../vouchers/money/bills.ts';
import { followLedger } from '../vouchers/record/written-with.ts';
import { followProduct } from '../vouchers/stock/cost-of-made-goods.ts';
import { joinCounts } from './counts.ts';
import { handOverAccess, handOverEntries, joinCommissions } from './entries.ts';
import { joinOpenings } from './openings.ts';

/** The place whose taxes follow from the name of a state or country; "" for names from which nothing follows. */
function taxPlace(kind: string, name: unknown): string {
  if (kind === 'State') return stateName(stateCode(name));
  return kind === 'Country' && name && isIndia(name) ? 'India' : '';
}

/** States of India, and the country, keep the names by which taxes know them. */
export function refuseOtherPlace(kind: string, from: unknown, to: unknown): void {
  // A name from which a place follows may stay as it is or change to the exact name of that place.
  // Another spelling that `isIndia` accepts can become "India", for example, while "India" itself
  // can't change at all.
  const place = taxPlace(kind, from);
  if (place && from !== to && to !== place)
    throw new Refusal(`Taxes depend on the name "${from}", so it ${from === place ? 'stays' : `becomes "${place}"`}.`);
}

/**
 * A text refuses the merge and is shown to the user; anything falsy lets it pass.
 */
type Reason = string | false | undefined;

/** The batches of two products that are called alike, and so become one. */
function namesakesOf({ store }: Context, from: Data, to: Data): [own: Data, other: Data][] {
  // Names are compared without regard to case, so "Rose" and "ROSE" count as one batch.
  const name = (batch: Data) => String(batch.BatchName).toLowerCase();
  const others = new Map(batchesOf(store, to.ProductID).map((batch) => [name(batch), batch]));
  return batchesOf(store, from.ProductID).flatMap((batch): [Data, Data][] => {
    const same = others.get(name(batch));
    return same ? [[batch, same]] : [];
  });
}

/**
 * The first reason found is the one told, so the checks run from the kind of goods down to single
 * batches and recipes.
 */
function unlikeProducts(context: Context, from: Data, to: Data): Reason {
  const { store, database } = context;
  const [one, other] = [from, to].map((product) => keepsBatches(store, product));
  if (one !== other) return 'Only one of them is kept in batches.';
  if (isOn(from.NoInventory) !== isOn(to.NoInventory)) return 'Only one of them lies in stock.';
  // No list at all and the number 0 are the same here.
  if (Number(from.MatrixID || 0) !== Number(to.MatrixID || 0)) return 'Their goods differ by other lists.';
  // Only the first unit of each counts, and it is compared by its name, not its id.
  const [unit, otherUnit] = [from, to].map(
    (product) => store.get('UnitName', unitsOf(product)[0].UnitID)?.ComboName ?? '',
  );
  if (unit !== otherUnit)
    return `"${from.ProductName}" is counted in "${unit}", "${to.ProductName}" in "${otherUnit}".`;
  // Goods would else be sold after their last day.
  const dated = namesakesOf(context, from, to).find((both) => new Set(both.map(expiryOf)).size > 1);
  if (dated)
    return `Both have a batch "${dated[0].BatchName}", but with other expiry dates. Give one of them another name first.`;
  // A product that became one with its own material would be made of itself.
  return isMadeOf(database, from.ProductID, to.ProductID) && 'One of them is made of the other.';
}

function unlikeAccounts({ store }: Context, from: Data, to: Data): Reason {
  const [one, other] = [from, to].map(({ GroupID }) => accountScreens(store, GroupID)[0] === 'OtherAccounts');
  if (one !== other) return 'Only one of them is a customer or vendor.';
  if (isInBalance(store, from.GroupID) !== isInBalance(store, to.GroupID))
    return 'One of them stands in the balance sheet, the other one in profit and loss.';
  const [contract, otherContract] = [from, to].map(({ AccountID }) => contractOf(store, AccountID));
  // A contract can name one above it in either of two fields. The result is undefined, and so no
  // obstacle, when one of the accounts has no contract.
  const stands = (below?: Data, above?: Data) =>
    below && above && [below.ParentContractID, below.CloudParentContractID].includes(above.ContractID);
  // Either may be the upper one, so both directions are tried. Folded together, such a contract
  // would name itself as its parent.
  const isRelated = stands(contract, otherContract) || stands(otherContract, contract);
  return isRelated && 'The contract of one stands below that of the other.';
}

/** A product that has both units would have one of them twice, with two sizes. */
function sharedUnits({ store }: Context, from: Data, to: Data): Reason {
  const shared = store.list('Product').find((product) => {
    const units = unitsOf(product).map(({ UnitID }) => UnitID);
    return units.includes(from.ComboID) && units.includes(to.ComboID);
  });
  return shared && `"${shared.ProductName}" has both units.`;
}

/** Why the first can't become the second. A merge can't be undone, so what does not belong together is refused to everybody. */
const unlike: Record<string, (context: Context, from: Data, to: Data) => Reason> = {
  Product: unlikeProducts,
  Account: unlikeAccounts,
  UnitName: sharedUnits,
  // One that names no place serves them all.
  Warehouse: (_, from, to) =>
    !!to.LocationID && from.LocationID !== to.LocationID && 'Its goods would lie at another location.',
  // Only the one that stays is looked at, since `merge` refuses a fixed first one for every kind.
  ProjectTaskStatus: (_, __, to) =>
    isOn(to.IsFixed) && 'Tasks are closed one by one, each with the code of its customer.',
};

/** What each of two may have one of: it goes over to the one that stays, or into its own. */
const parts: Record<string, (context: Context, from: Data, to: Data) => [kind: string, from: Data, to: Data][]> = {
  // Two contracts are folded into one. Where only one account has a contract, there is nothing to
  // fold.
  Account: ({ store }, from, to) => {
    const [own, other] = [from, to].map(({ AccountID }) => contractOf(store, AccountID));
    return own && other ? [['Contract', own, other]] : [];
  },
  Product: (context, from, to) => {
    // The recipes are folded only if both products have one; batches are paired by name, and those
    // without a namesake are left out here.
    const [bill, other] = [from, to].map(({ ProductID }) => bomOf(context.database, ProductID));
    const batches = namesakesOf(context, from, to).map((both): [string, Data, Data] => ['Batch', ...both]);
    return bill && other ? [...batches, ['BOM', bill, other]] : batches;
  },
};

function fold(context: Context, kind: string, from: Data, to: Data): void {
  // Parts are looked up and folded while each still belongs to its own master. After `rename` both
  // sets would hang on the one that stays and could not be told apart.
  for (const [part, own, other] of parts[kind]?.(context, from, to) ?? []) fold(context, part, own, other);
  if (kind === 'Account') handOverEntries(context, from, to);
  if (kind === 'User') {
    handOverAccess(context, from, to);
    joinCommissions(context.database, from, to);
  }
  // This has to precede `rename`, as it finds the rows of each by their own ids. If one count had
  // 6 of the first and 4 of the second in stock, the rows of both then say 10.
  if (kind === 'Product' || kind === 'Batch') joinCounts(context.database, kind, from, to);
  if (kind === 'Batch') context.store.put(kind, withPricesOf(from, to));
  rename(context.database, kind, from, to);
  if (kind === 'Account') followLedger(context.database, from.AccountID, to.AccountID);
  // The first record goes last, when its parts, entries and names have been handed over.
  forget(context, kind, from[kindOf(kind).id]);
}

function foldProduct(context: Context, from: Data, to: Data): void {
  const { store, database } = context;
  fold(context, 'Product', from, to);
  // After the fold this list also holds the batches that came from the other product, so every
  // batch of the joined product is gone through before `followProduct` runs.
  for (const batch of batchesOf(store, to.ProductID)) weighAnew(database, batch);
  followProduct(database, to.ProductID);
}

/** Folds one master into another: whatever named the first names the second, and the first is gone. */
export function merge(
  context: Context,
  kind: string,
  fromID: unknown,
  toID: unknown,
  screens: readonly Screen[],
): Data {
  const { store, database } = context;
  const { id, name } = kindOf(kind);
  // The first record disappears, so merging asks for the right to delete on the screens given.
  demand(context, 'CanDelete', ...screens);
  const [from, to] = [store.get(kind, fromID), store.get(kind, toID)];
  if (!from || !to) throw new Refusal('Please select From / To details.');
  // The ids of the stored records are compared, not those handed in, whose type is unknown.
  if (from[id] === to[id]) throw new Refusal('From and To values cannot be same.');
  refuseLockout(context, kind, from);
  // Only the first is checked: a fixed record may still be the one that stays, unless `unlike`
  // objects.
  if (from.IsFixed) throw new Refusal(`"${from[name]}" is part of the system and cannot be merged.`);
  refuseOtherPlace(kind, from[name], to[name]);
  const reason = unlike[kind]?.(context, from, to);
  if (reason) throw new Refusal(`"${from[name]}" cannot become "${to[name]}". ${reason}`);
  transaction(database, () => {
    tellNewName(context, kind, from, to, 'Merged');
    // The whole fold runs as the work between two valuations, so the question can name the
    // difference it made.
    if (kind === 'Product') askAboutClosedYears(context, () => foldProduct(context, from, to));
    else fold(context, kind, from, to);
    if (kind === 'Account') {
      // `joinOpenings` is given only the account that stays, so it comes after the fold has
      // brought everything there.
      askAboutClosedYears(context, () => joinOpenings(context, to.AccountID));
      giveBack(database, billsJoined(database, to.AccountID));
    }
    // The other one may not have had any bills.
    if (kind === 'Account' && isOn(to.IsBillwiseOn)) followBills(database, to.AccountID);
  });
  // An empty `Message` stands for success here too; what was done is told in `ColumnName`.
  return { Message: '', ColumnName: `"${from[name]}" is merged into "${to[name]}"` };
}
