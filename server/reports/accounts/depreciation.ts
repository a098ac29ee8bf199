import type { Data } from '../../../src/app/kit/data.ts';
import { amountText } from '../../../src/app/kit/numbers.ts';
import type { Told } from '../../../src/app/shared/report/fields.ts';
import { askFirst, type Context, Refusal } from '../../basics/context.ts';
import { dayOf, dayText, today } from '../../basics/time.ts';
import { defaultLedgers } from '../../masters/business/settings.ts';
import { askAboutClosedYears } from '../../vouchers/checks/closed-years.ts';
import { write } from '../../vouchers/saving/save.ts';
import { type Entry, inPeriod } from '../shared/entry.ts';
import { add, inCompany, type Report, type Request, withNumbers } from '../shared/request.ts';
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
  options: inPeriod,
  parts: { VouDate: 'Entry Date' },
  more: { LayoutUpdateVisible: true, CmdUpdateText: 'Pass Entries' },
};

/**
 * Enters what some accounts have lost in the period of the chart as one journal, less what was entered of that before. Those of
 * which all is entered don't keep the others waiting.
 */
export function enterDepreciation(context: Context, asked: Request, AccountIDs: readonly number[]): void {
  const { store, place } = context;
  const request = inCompany(asked, place.CompanyID);
  const { DTO, from, to } = request;
  const chosen = assetsOf(request)
    .filter((asset) => AccountIDs.includes(asset.AccountID) && valueOn(asset, request) > 0)
    .map((asset) => {
      const { AccountID } = asset;
      return { AccountID, AccountName: request.accounts.get(AccountID)?.AccountName, ...restOf(asset, request) };
    });
  const losses = chosen.filter(({ left }) => left > 0);
  const done = chosen.find(({ entered }) => entered);
  if (!losses.length && done) throw new Refusal(`Depreciation of "${done.AccountName}" is entered already.`);
  if (!losses.length) return;
  const begun = losses.filter(({ entered }) => entered);
  const told = begun.map(
    ({ AccountName, entered, left }) =>
      `Of the depreciation of "${AccountName}", ${amountText(entered)} is entered already. The other ${amountText(left)} is entered now.`,
  );
  if (told.length) askFirst(context, told.join('\n'));
  const AccountID = defaultLedgers(store).Depreciation;
  const Amount = add(losses, 'left');
  const LedgerList = [
    { SNo: 1, AccountID, AccountName: store.get('Account', AccountID)?.AccountName, Debit: Amount, Credit: 0 },
    ...losses.map(({ AccountID, AccountName, left }, index) => ({
      SNo: index + 2,
      AccountID,
      AccountName,
      Debit: 0,
      Credit: left,
    })),
  ];
  const period = { DepreciationFrom: from, DepreciationTo: to < '9999' ? to : today() };
  const day = entryDay(DTO);
  const enter = () =>
    write(context, 'Journal', day, { Amount, Remarks: depreciationRemark, ...period }, { LedgerList });
  askAboutClosedYears(context, enter, day);
}
