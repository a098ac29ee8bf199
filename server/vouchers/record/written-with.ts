import type { DatabaseSync } from 'node:sqlite';
import { isNoteToBuyer, tradeOf } from '../../../src/app/core/gst-taxes.ts';
import { sumOfCharges } from '../../../src/app/core/session/values.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { isReturn } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { Context, Place } from '../../basics/context.ts';
import { prepared } from '../../basics/database.ts';
import type { Store } from '../../basics/store.ts';
import { today } from '../../basics/time.ts';
import { number, only } from '../../basics/values.ts';
import { isBoundElsewhere } from '../../masters/business/rights.ts';
import { type DefaultLedgers, defaultLedgers, setup, voucherSettings } from '../../masters/business/settings.ts';
import { isCustomer, numberOfPlace, numbersInUse, partyOf, stateOfPlace } from '../../masters/parties/gst-party.ts';
import { dateOf } from './requests.ts';
import { kindIn } from './series.ts';
import type { ScreenState, Settings, Sides, Voucher } from './voucher.ts';

/*
 * A voucher keeps what it was written with. Whoever corrects it may sit elsewhere, and the business may have changed its rules
 * since: only what he changes himself becomes something else.
 */

/**
 * The place of the voucher that a request is about: that of a stored one, and for a new one that of the person. What begins with
 * a stored voucher is a new one. Whoever may not know a voucher learns nothing of its place.
 */
export function placeOf(context: Context, { TDTO, ImportMode }: ScreenState): Place {
  const { database, place, caller } = context;
  const id = isOn(ImportMode) ? 0 : number(TDTO?.VouID);
  const saved = id
    ? prepared(database, 'SELECT CompanyID, LocationID, AccountID FROM vouchers WHERE VouID = ?').get(id)
    : undefined;
  const isKnown =
    saved?.CompanyID === place.CompanyID &&
    !isBoundElsewhere(context, saved.LocationID) &&
    (caller.kind === 'User' || saved.AccountID === caller.id);
  return isKnown ? { ...place, LocationID: Number(saved.LocationID) } : place;
}

const ownFields = 'HomeState OwnGSTNo';
const fields = `GSTNo PartyKind StateCode ${ownFields}`;

type OwnSide = Pick<Sides, 'HomeState' | 'OwnGSTNo'>;
const ownSideOn = (store: Store, place: Omit<Place, 'year'>, day: string): OwnSide => ({
  HomeState: stateOfPlace(store, place, day),
  OwnGSTNo: numberOfPlace(store, place, day),
});

/** What both sides of a new voucher are to GST: the party as it is today, and the business as it was on the day of the voucher. */
export function sidesOn(store: Store, party: unknown, place: Omit<Place, 'year'>, day: string): Sides {
  const own = ownSideOn(store, place, day);
  return { ...partyOf(store, party, own.HomeState), ...own };
}

/**
 * The business in a voucher. A stored one stays under the number that stands on it, in whose returns it was filed, unless somebody gives
 * it a day on which its place had another one. A number that was only mistyped files none, and gives way to the right one.
 */
function ownSideOf({ store, place }: Context, day: string, saved?: Data): OwnSide {
  const isFiled =
    saved?.LocationID === place.LocationID &&
    numbersInUse(store, place.CompanyID).includes(saved.OwnGSTNo) &&
    !isMoved(store, day, saved);
  return isFiled ? (only(ownFields, saved) as OwnSide) : ownSideOn(store, place, day);
}

/** Whether the place of a stored voucher had another number on its day than on the one that it gets now. */
const isMoved = (store: Store, day: string, saved: Data): boolean =>
  saved.VouDate !== day && numberOfPlace(store, saved, saved.VouDate) !== numberOfPlace(store, saved, day);

/**
 * Both sides of a voucher, which decide about its taxes. A stored one keeps the party as it was until its account is chosen anew
 * (`IsPartyAnew`): since then it may have moved or registered. What comes or goes back is taxed as the bill that its rows name, or
 * the state of its screen (`ReturnOf`), and so is a note that names its invoice. All others have those of their day.
 */
export function sidesOf(context: Context, state: ScreenState, rows: readonly Data[] = []): Sides {
  const { database, store, place } = context;
  const party = number(state.AMDto?.AccountID);
  const isHis = (saved?: Data): saved is Data =>
    !!saved?.PartyKind && saved.AccountID === (party || (saved.AccountID && defaultLedgers(store).Cash));
  const find = prepared(
    database,
    `SELECT AccountID, CompanyID, LocationID, VouDate, ${fields.replaceAll(' ', ', ')} FROM vouchers WHERE VouID = ?`,
  );

  const id = isOn(state.ImportMode) ? 0 : number(state.TDTO?.VouID);
  const saved = id ? find.get(id) : undefined;
  // A voucher that is only looked at brings no date.
  const day = dateOf(state) || String(saved?.VouDate ?? today());
  if (isHis(saved) && !isOn(state.IsPartyAnew)) {
    const own = isMoved(store, day, saved) && ownSideOn(store, place, day);
    return { ...(only(fields, saved) as Sides), ...own, areKept: true };
  }

  const own = ownSideOf(context, day, saved);
  const kind = kindIn(context, state);
  const isNote = isNoteToBuyer(tradeOf(kind, state.TDTO?.GSTStatType, isCustomer(store, party)));
  const source =
    kind.rows === 'taxes'
      ? isNote && invoiceNamed(context, party, day, state)
      : isReturn(kind) && billBehind(context, state, rows);
  const bill = source ? find.get(source) : undefined;
  if (isHis(bill)) return { ...(only(fields, bill) as Sides), OwnGSTNo: own.OwnGSTNo };
  return { ...partyOf(store, party, own.HomeState, siteIn(context, state)), ...own };
}

/** The address to which a voucher sends what it sells; undefined where nobody has chosen one. */
export const siteIn = (context: Context, state: ScreenState): number | undefined =>
  kindIn(context, state).trade === 'sells' ? state.BMDTO?.ShippingAddressID : undefined;

/** What the party of a stored bill was to GST when it was written. */
export const sidesOfBill = ({ database }: Context, bill: number): Sides =>
  only(
    fields,
    prepared(database, `SELECT ${fields.replaceAll(' ', ', ')} FROM vouchers WHERE VouID = ?`).get(bill)!,
  ) as Sides;

/**
 * The invoice that a journal of GST changes, by the number that somebody has typed. `back` is that journal, with its `DocNo` and the day
 * of the invoice, which tells two years apart.
 */
export const namedInvoice = `invoice.AccountID = back.AccountID AND invoice.CompanyID = back.CompanyID
  AND invoice.FullNo = trim(back.DocNo) COLLATE NOCASE AND invoice.VouDate <= back.VouDate
  AND invoice.GSTTrade = 'Sale' AND NOT invoice.IsCancelled`;
export const likeliestFirst = 'invoice.VouDate = substr(back.DCDate, 1, 10) DESC, invoice.VouDate DESC';

/** The invoice behind a note to a customer that moves no goods; 0 where it names none. */
function invoiceNamed({ database, place }: Context, party: number, day: string, { TDTO, BMDDTO }: ScreenState): number {
  const found = prepared(
    database,
    `SELECT invoice.VouID FROM (SELECT ? AS AccountID, ? AS CompanyID, ? AS VouDate, ? AS DocNo, ? AS DCDate) AS back
     JOIN vouchers AS invoice ON ${namedInvoice} ORDER BY ${likeliestFirst} LIMIT 1`,
  ).get(party, place.CompanyID, day, String(TDTO?.DocNo ?? ''), String(BMDDTO?.DCDate ?? ''));
  return number(found?.VouID);
}

/** The bill whose goods a return takes back; 0 while nobody has named one. */
function billBehind({ database }: Context, { ReturnOf }: ScreenState, rows: readonly Data[]): number {
  const named = rows.find(({ RefBillingID }) => number(RefBillingID));
  const source =
    named && database.prepare('SELECT VouID FROM items WHERE BillingID = ?').get(number(named.RefBillingID));
  return number(source?.VouID) || number(ReturnOf);
}

/**
 * The settings of a voucher: those of today, and whatever it uses already. They say what can be typed from now on, and take nothing
 * out of an old paper.
 */
export function settingsOf(context: Context, state: ScreenState): Settings {
  const { database, store } = context;
  const id = number(state.VT?.VoucherTypeID);
  const today: Settings = {
    series: voucherSettings(store, id),
    Expenses: store.get('VoucherType', id)?.Expenses ?? [],
    Ledgers: defaultLedgers(store),
    ChargesToGoods:
      kindIn(context, state).trade === 'buys' && isOn(setup(store).Company.PostPurchaseExpensesToTradingAccount),
  };
  const saved = isOn(state.ImportMode)
    ? undefined
    : prepared(
        database,
        `SELECT VoucherTypeID, written_rules.data AS rules, vouchers.data ->> '$.TDTO.ForexRate' AS rate,
           vouchers.data ->> '$.ExpensesCombo' AS charges,
           EXISTS (SELECT 1 FROM items WHERE items.VouID = vouchers.VouID AND items.data ->> '$.ExpenseAmount' <> 0) AS isTaxed
         FROM vouchers LEFT JOIN written_rules USING (RulesID) WHERE VouID = ?`,
      ).get(number(state.TDTO?.VouID));
  if (!saved) return today;

  const { Ledgers, ChargesToGoods, ...rules }: Data = JSON.parse(String(saved.rules ?? '{}'));
  const charges: Data[] = JSON.parse(String(saved.charges ?? '[]')).filter(({ Amount }: Data) => number(Amount));
  const isSame = saved.VoucherTypeID === id;
  const used = new Map(
    charges.map(({ AccountID, OtherCharges, AddLess }) => [
      AccountID,
      { AccountID, AccountName: OtherCharges, Less: AddLess === '-' },
    ]),
  );
  const offered = new Set(today.Expenses.map(({ AccountID }) => AccountID));
  const ledgers = Object.entries<number>(Ledgers ?? {}).filter(
    ([purpose, account]) => account !== today.Ledgers[purpose as keyof DefaultLedgers] && store.get('Account', account),
  );
  return {
    series: {
      ...today.series,
      ...(isSame && only('RoundedTaxableAmountAndTax', rules)),
      // Where the foot only took something off, no charge has told yet whether it bears tax.
      ...(isSame && sumOfCharges(charges) > 0 && { EnableTaxOnExpenses: !!saved.isTaxed }),
      ...((number(saved.rate) || 1) !== 1 && { EnableMultipleCurrency: true }),
    },
    // What was added to an old bill is not taken off it, because the charge is a discount by now.
    Expenses: [
      ...today.Expenses.map((charge) => ({ ...charge, ...only('Less', used.get(charge.AccountID)) })),
      ...[...used.values()].filter(({ AccountID }) => !offered.has(AccountID)),
    ],
    Ledgers: { ...today.Ledgers, ...Object.fromEntries(ledgers) },
    ChargesToGoods: ChargesToGoods ?? today.ChargesToGoods,
  };
}

/** Whether the bills of an account are followed one by one. Those of a stored voucher still are, whatever holds for new ones. */
export const isBillwise = ({ database, store }: Context, account: unknown, voucher: unknown): boolean =>
  isOn(store.get('Account', account)?.IsBillwiseOn) ||
  !!prepared(database, 'SELECT 1 FROM bills WHERE VouID = ? AND AccountID = ?').get(number(voucher), number(account));

/** Stores by which settings a voucher is written, unless another one has the same. Answers their id. */
export function keepSettings(database: DatabaseSync, { defaults, chargesToGoods = false, settings }: Voucher): number {
  const RoundedTaxableAmountAndTax = isOn(settings?.series.RoundedTaxableAmountAndTax);
  return keptAs(database, { Ledgers: defaults, ChargesToGoods: chargesToGoods, RoundedTaxableAmountAndTax });
}

function keptAs(database: DatabaseSync, rules: Data): number {
  const text = JSON.stringify(rules);
  prepared(database, 'INSERT OR IGNORE INTO written_rules (data) VALUES (?)').run(text);
  return Number(prepared(database, 'SELECT RulesID FROM written_rules WHERE data = ?').get(text)!.RulesID);
}

/** Vouchers that post to a ledger by themselves go on with the one into which it was merged. */
export function followLedger(database: DatabaseSync, from: number, to: number): void {
  for (const { RulesID, data } of database.prepare('SELECT RulesID, data FROM written_rules').all()) {
    const rules: Data = JSON.parse(String(data));
    const ledgers = Object.entries<number>(rules.Ledgers ?? {});
    if (!ledgers.some(([, account]) => account === from)) continue;
    const Ledgers = Object.fromEntries(ledgers.map(([purpose, account]) => [purpose, account === from ? to : account]));
    // Others may have been written by just these rules.
    const same = keptAs(database, { ...rules, Ledgers });
    database.prepare('UPDATE vouchers SET RulesID = ? WHERE RulesID = ?').run(same, RulesID);
  }
}
