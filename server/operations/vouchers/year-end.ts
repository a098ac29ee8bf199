import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { dashedDay } from '../../../src/app/kit/dates.ts';
import { amountText, roundTo } from '../../../src/app/kit/numbers.ts';
import { askFirst, type Context, type Handler, Refusal } from '../../basics/context.ts';
import { dayOf, dayText, firstDayOf, lastDayOf, later, today, yearOf } from '../../basics/time.ts';
import { number } from '../../basics/values.ts';
import { note } from '../../masters/business/action-log.ts';
import { ledgers } from '../../masters/business/program-ledgers.ts';
import { demand } from '../../masters/business/rights.ts';
import { booksBegin } from '../../masters/parties/company.ts';
import { askAboutClosedYears } from '../../vouchers/checks/closed-years.ts';
import { earnedIn, yearEndOf } from '../../vouchers/record/closed-years.ts';
import { rowsOf } from '../../vouchers/record/requests.ts';
import { remove } from '../../vouchers/saving/posting.ts';
import { write } from '../../vouchers/saving/save.ts';
import { onTheirWay } from '../../vouchers/stock/between-own-numbers.ts';
import { stockValues } from '../../vouchers/stock/stock-values.ts';
import { bearable, revalue } from '../../vouchers/stock/year-end-of-goods.ts';

const capital = 'Capital Account';

const lastDay = ({ place }: Context): string => lastDayOf(place.year);

/** What the year end has entered for the year in hand. */
const entriesOf = ({ database, place }: Context): number[] => yearEndOf(database, place.CompanyID, place.year);

/** Whether a year can be closed and is not: goods lay there at its end, or it has earned or lost something. */
function isOpenStill(context: Context): boolean {
  const { store, place } = context;
  if (place.year < yearOf(booksBegin(store, place.CompanyID)) || entriesOf(context).length) return false;
  const stock = stockOn(context, lastDay(context));
  return !!stock || !!profitOf(context, stock);
}

/** A year is closed when its last day has come. In April people mean the one before, which may be open still. */
function refuseUnfinished(context: Context): void {
  const last = lastDay(context);
  if (last <= today()) return;
  const earlier = { ...context, place: { ...context.place, year: yearOf(today()) - 1 } };
  const advice = `The one until ${dashedDay(lastDay(earlier))} is still open: choose "P.Year" in the menu, and open this screen again.`;
  throw new Refusal(`This year can be closed from ${dashedDay(last)} on.${isOpenStill(earlier) ? ` ${advice}` : ''}`);
}

/** What the goods are worth in the books at the end of a day, corrections included. */
const stockOn = (context: Context, day: string): number =>
  stockValues(context.database, context.place.CompanyID, [day])[0];

/** What the year has earned with its goods worth so much at the end. */
const profitOf = (context: Context, closing: number): number =>
  roundTo(earnedIn(context, context.place) + closing - stockOn(context, later(firstDayOf(context.place.year), -1)), 2);

/** Partners, who share the profit by their ratios. */
const partnersOf = ({ store }: Context): Data[] =>
  store.list('Account').filter((account) => number(account.Detail?.ProfitSharingRatio) > 0 && !account.IsInActive);

/** The shares of some partners in an amount; the last one takes what rounding leaves. */
function shared(amount: number, partners: readonly Data[]): [AccountID: number, amount: number][] {
  const ratio = (partner: Data) => number(partner.Detail.ProfitSharingRatio);
  const all = partners.reduce((total, partner) => total + ratio(partner), 0);
  let left = amount;
  return partners.map((partner, index) => {
    const part = index === partners.length - 1 ? left : roundTo((amount * ratio(partner)) / all, 2);
    left = roundTo(left - part, 2);
    return [partner.AccountID, part];
  });
}

/** Takes an amount out of the profit, or adds it to that when it is below zero. Answers the id of the entry. */
function enter(
  context: Context,
  day: string,
  Remarks: string,
  sides: readonly (readonly [number, number])[],
  BorneByGoods?: number,
): number {
  const names = context.store.names('Account');
  const total = roundTo(
    sides.reduce((sum, [, amount]) => sum + amount, 0),
    2,
  );
  const LedgerList = ([[ledgers.broughtForward, -total], ...sides] as const).map(([AccountID, amount], index) => ({
    SNo: index + 1,
    DrCr: amount < 0 ? 'Dr' : 'Cr',
    AccountID,
    AccountName: names.get(AccountID),
    Debit: Math.max(0, -amount),
    Credit: Math.max(0, amount),
  }));
  return write(context, 'Journal', day, { IsTransferEntry: true, Remarks, BorneByGoods }, { LedgerList });
}

/** Goods on their way to another place of the company would be missing in its stock for ever. */
function askAboutGoodsOnTheirWay(context: Context): void {
  const { database, store, place } = context;
  const papers = onTheirWay(database, place.CompanyID, place.year).map(
    ({ VoucherTypeID, FullNo, VouDate, AccountID }) => {
      const series = store.get('VoucherType', VoucherTypeID)?.VoucherName;
      return `${series} ${FullNo} of ${dashedDay(VouDate)} to ${store.get('Account', AccountID)?.AccountName}`;
    },
  );
  if (papers.length)
    askFirst(
      context,
      `These goods have not been entered where they went, and would be missing in the stock:\n${papers.join('\n')}\nEnter them there first, with the number of that paper.`,
    );
}

/** Closes the year: the stock is worth what was counted, and the profit goes to whom it belongs. */
function close(context: Context, { AccountName, ApprovedDate, IsBillwiseOn }: Data, rows: readonly Data[]): void {
  const { database, store, place } = context;
  refuseUnfinished(context);
  const last = lastDay(context);
  const day = dayOf(ApprovedDate) || last;
  // In April people close the year before.
  if (day < firstDayOf(place.year) || day > last)
    throw new Refusal(
      `This closes the year until ${dashedDay(last)}. For another one, choose "P.Year" or "N.Year" in the menu first.`,
    );
  askAboutGoodsOnTheirWay(context);
  const counted = roundTo(
    rows.reduce((total, row) => total + number(row.Amount), 0),
    2,
  );
  if (rows.some((row) => number(row.Amount) < 0)) throw new Refusal('The stock cannot be worth less than nothing.');
  const missing = roundTo(stockOn(context, last) - counted, 2);
  const profit = profitOf(context, counted);
  const partners = partnersOf(context);
  let shares = shared(profit, partners);
  if (!partners.length && isOn(IsBillwiseOn)) {
    const account = store.find('Account', String(AccountName ?? '').trim());
    if (!account) throw new Refusal(`${capital} is required.`);
    shares = [[account.AccountID, profit]];
  }
  if (!missing && !(profit && shares.length))
    throw new Refusal('There is nothing to enter: the stock agrees with the books, and the profit stays where it is.');
  if (missing) {
    const { CompanyID } = place;
    const borne = bearable(database, CompanyID, last, -missing);
    const entry = enter(context, last, 'Year end: closing stock', [[ledgers.stock, missing]], borne);
    if (borne) revalue(database, CompanyID, last, entry, borne);
  }
  if (profit && shares.length) enter(context, day, 'Year end: profit', shares);
}

/** Takes back what the year end has entered. */
function reopen(context: Context, entries: readonly number[]): void {
  const { database } = context;
  for (const id of entries) {
    const { Amount } = database.prepare('SELECT Amount FROM vouchers WHERE VouID = ?').get(id)!;
    remove(database, id);
    note(context, id, 'Deleted', `Year end, ${amountText(Number(Amount))}`);
  }
}

export const yearEndOperations: Record<string, Handler> = {
  LoadYearEndComboValues: (_, context) => {
    demand(context, 'CanView', 'YearEndProcess');
    const done = entriesOf(context).length > 0;
    if (!done) refuseUnfinished(context);
    const stock = stockOn(context, lastDay(context));
    return {
      Message: '',
      // What these two fields say here has nothing to do with their names.
      IsProductUsedInVouchers: partnersOf(context).length > 0,
      IsProductUnitExist: done,
      TradingAccountCombo: [{ AccountID: ledgers.stock, AccountName: 'Closing Stock', Amount: stock }],
      AMDTO: {
        ApprovedDate: dayText(lastDay(context)),
        AccountName: context.store.find('Account', 'Capital')?.AccountName ?? '',
        IsBillwiseOn: false,
        IsYearEndDone: done,
      },
    };
  },

  /** Closes the year, or takes that back where it was done before. */
  ProceedYearEnd: ({ AMDTO = {}, BDJSON }, context) => {
    demand(context, 'CanAdd', 'YearEndProcess');
    const entries = entriesOf(context);
    const done = entries.length > 0;
    // Two people may have the screen open: neither takes back what the other has just done.
    if (AMDTO.IsYearEndDone !== undefined && isOn(AMDTO.IsYearEndDone) !== done)
      throw new Refusal(`The year end has been ${done ? 'done' : 'deleted'} by somebody else in the meantime.`);
    // Later years that are closed begin with what this one leaves.
    if (done) askAboutClosedYears(context, () => reopen(context, entries), later(lastDay(context), 1));
    else askAboutClosedYears(context, () => close(context, AMDTO, rowsOf(BDJSON)), lastDay(context));
    return { Message: '' };
  },
};
