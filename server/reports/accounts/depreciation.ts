import type { Data } from '../../../src/app/kit/data.ts';
import { amountText, divide } from '../../../src/app/kit/numbers.ts';
import type { Told } from '../../../src/app/shared/report/fields.ts';
import { askFirst, at, type Context, Refusal } from '../../basics/context.ts';
import { dayOf, dayText, today } from '../../basics/time.ts';
import { defaultLedgers } from '../../masters/business/settings.ts';
import { askAboutClosedYears } from '../../vouchers/checks/closed-years.ts';
import { write } from '../../vouchers/saving/save.ts';
import type { Clause } from '../shared/clauses.ts';
import { companies, type Entry, locations, since, until } from '../shared/entry.ts';
import { add, type Report, type Request, withNumbers } from '../shared/request.ts';
import { placeAsked } from '../shared/voucher-registers.ts';
import { assetsOf, depreciationRemark, isDepreciation, lossIn, restOf, valueOn } from './losses-in-value.ts';

/** The days on which depreciation was entered last, by account. */
const lastEntries = ({ database, place, store }: Context): Map<number, string> =>
  new Map(
    database
      .prepare(
        `SELECT postings.AccountID, max(postings.VouDate) AS day FROM postings JOIN vouchers USING (VouID)
         WHERE postings.CompanyID = ? AND ${isDepreciation(store)} GROUP BY postings.AccountID`,
      )
      .all(place.CompanyID)
      .map(({ AccountID, day }) => [Number(AccountID), String(day)]),
  );

/**
 * The day on which the depreciation of a period is entered: the typed one, if it lies there, else the last. What the chart proposed
 * for another period nobody has typed.
 */
function entryDay({ VouDate, ProposedDate, FromDate, ToDate }: Data): string {
  const [day, proposed, from, to] = [VouDate, ProposedDate, FromDate, ToDate].map(dayOf);
  const isTyped = day && day !== proposed;
  return isTyped && day >= from && (!to || day <= to) ? day : to || today();
}

/** What accounts with a rate of depreciation lose in the period. It reads the same before and after that was entered. */
const chart: Report = (request) => {
  const place = placeAsked(request);
  const last = lastEntries(request.context);
  // The next entry is one of this period, whatever was shown before.
  const { DTO } = request;
  const day = dayText(entryDay(DTO));
  if (day !== DTO.VouDate) DTO.ProposedDate = day;
  DTO.VouDate = day;
  return withNumbers(
    assetsOf(request)
      .map((asset): Told & { AccountID: number; OpeningValue: number } => {
        const { AccountID, rate } = asset;
        const { AccountName, GroupName } = request.chosenAccounts.get(AccountID)!;
        const OpeningValue = valueOn(asset, request);
        const Depreciation = lossIn(asset, request);
        return {
          ...place,
          AccountID,
          AccountName,
          GroupName,
          RatePercent: rate,
          OpeningValue,
          Depreciation,
          ClosingValue: add([{ OpeningValue }, { OpeningValue: -Depreciation }], 'OpeningValue'),
          LastEntryDate: last.get(AccountID) && dayText(last.get(AccountID)!),
        };
      })
      .filter(({ OpeningValue }) => OpeningValue > 0),
  );
};

export const depreciationChart: Entry = {
  rows: chart,
  // An asset loses value whoever has entered it.
  options: [since, until, companies, locations],
  parts: { VouDate: 'Entry Date' },
  more: { LayoutUpdateVisible: true, CmdUpdateText: 'Pass Entries' },
};

/** What is left to enter of the loss of an asset, as far as the chart tells of that. */
interface Loss {
  AccountID: number;
  AccountName: string;
  entered: number;
  left: number;
}

/** The chosen assets that the chart shows. What was entered for an asset as a whole is entered for each of its places. */
function lossesOf(request: Request, AccountIDs: readonly number[]): Loss[] {
  const whole = new Map(assetsOf({ ...request, vouchers: [] }).map((asset) => [asset.AccountID, asset]));
  return assetsOf(request)
    .filter((asset) => AccountIDs.includes(asset.AccountID) && valueOn(asset, request) > 0)
    .map((asset) => {
      const { AccountID } = asset;
      const [own, all] = [asset, whole.get(AccountID)!].map((part) => restOf(part, request));
      const { AccountName } = request.accounts.get(AccountID)!;
      return { AccountID, AccountName, ...(all.left < own.left ? all : own) };
    });
}

/** Divides losses among the places where the assets stand. A ledger such as "Furniture" may have some at each. */
function lossesByPlace(request: Request, losses: readonly Loss[]): [LocationID: number, Loss[]][] {
  const places = request.context.store.list('Location').map(({ LocationID }): number => LocationID);
  const rests = places.map((LocationID) => {
    const vouchers: Clause[] = [...request.vouchers, ['LocationID = ?', LocationID]];
    const assets = assetsOf({ ...request, vouchers });
    return new Map(assets.map((asset) => [asset.AccountID, Math.max(0, restOf(asset, request).left)]));
  });
  const parts = losses.map(({ AccountID, left }) =>
    divide(
      left,
      rests.map((rest) => rest.get(AccountID)!),
    ),
  );
  return places.map((LocationID, place) => [
    LocationID,
    losses.map((loss, index) => ({ ...loss, left: parts[index][place] })).filter(({ left }) => left > 0),
  ]);
}

/**
 * Enters what some accounts have lost in the period of the chart, less what was entered of that before: a journal at each place where
 * they stand. Those of which all is entered don't keep the others waiting.
 */
export function enterDepreciation(request: Request, AccountIDs: readonly number[]): void {
  const { DTO, from, to, context, companies } = request;
  if (companies.length > 1) throw new Refusal('Each company enters its own depreciation. Choose one of them first.');
  const chosen = lossesOf(request, AccountIDs);
  const losses = chosen.filter(({ left }) => left > 0);
  const done = chosen.find(({ entered }) => entered);
  if (!losses.length && done) throw new Refusal(`Depreciation of "${done.AccountName}" is entered already.`);
  const begun = losses.filter(({ entered }) => entered);
  const told = begun.map(
    ({ AccountName, entered, left }) =>
      `Of the depreciation of "${AccountName}", ${amountText(entered)} is entered already. The other ${amountText(left)} is entered now.`,
  );
  if (told.length) askFirst(context, told.join('\n'));
  const period = { DepreciationFrom: from, DepreciationTo: to < '9999' ? to : today() };
  const day = entryDay(DTO);
  const byPlace = lossesByPlace(request, losses).filter(([, own]) => own.length);
  const enter = () => {
    for (const [LocationID, own] of byPlace) {
      const Amount = add(own, 'left');
      const header = { Amount, Remarks: depreciationRemark, ...period };
      write(at(context, { LocationID }), 'Journal', day, header, { LedgerList: entriesFor(context, own, Amount) });
    }
  };
  askAboutClosedYears(context, enter, day);
}

function entriesFor({ store }: Context, losses: readonly Loss[], Amount: number): Data[] {
  const AccountID = defaultLedgers(store).Depreciation;
  const { AccountName } = store.get('Account', AccountID) ?? {};
  return [
    { SNo: 1, AccountID, AccountName, Debit: Amount, Credit: 0 },
    ...losses.map((own, index) => ({
      SNo: index + 2,
      AccountID: own.AccountID,
      AccountName: own.AccountName,
      Debit: 0,
      Credit: own.left,
    })),
  ];
}
