import type { Data } from '../../../src/app/kit/data.ts';
import type { Told } from '../../../src/app/shared/report/fields.ts';
import { type Context, Refusal } from '../../basics/context.ts';
import { dayOf, daysBetween, dayText, today, yearOf } from '../../basics/time.ts';
import { number } from '../../basics/values.ts';
import { defaultLedgers } from '../../masters/business/settings.ts';
import { write } from '../../vouchers/saving/save.ts';
import { type Entry, inPeriod } from '../shared/entry.ts';
import { add, type Report, round, withNumbers } from '../shared/request.ts';
import { placeAsked } from '../shared/voucher-registers.ts';
import { balancesOn } from './balances.ts';
import { postingsOf } from './ledger-entries.ts';

const remark = 'Depreciation';

/** The days on which depreciation was entered last, by account. */
const lastEntries = ({ database, place }: Context): Map<number, string> =>
  new Map(
    database
      .prepare(
        `SELECT postings.AccountID, max(postings.VouDate) AS day FROM postings JOIN vouchers USING (VouID)
         WHERE postings.CompanyID = ? AND VoucherType = 'Journal' AND data->>'$.TDTO.Remarks' = ? GROUP BY postings.AccountID`,
      )
      .all(place.CompanyID, remark)
      .map(({ AccountID, day }) => [Number(AccountID), String(day)]),
  );

/** The day on which the depreciation of a period is entered: the typed one, if it lies there, else the last. */
function entryDay({ VouDate, FromDate, ToDate }: Data): string {
  const [day, from, to] = [VouDate, FromDate, ToDate].map(dayOf);
  return day && day >= from && (!to || day <= to) ? day : to || today();
}

/** What accounts with a rate of depreciation lose in the period. What was bought meanwhile loses value from that day on. */
const chart: Report = (request) => {
  const { context, chosenAccounts, from, to } = request;
  const place = placeAsked(request);
  const values = balancesOn(request, to);
  const changes = Map.groupBy(postingsOf(request, chosenAccounts), ({ AccountID }) => AccountID as number);
  const isEntry = ({ VoucherType, Remarks }: Data) => VoucherType === 'Journal' && Remarks === remark;
  const worthOf = (rows: readonly Data[]) => add(rows, 'Debit') - add(rows, 'Credit');
  /** The value at the end, as if no depreciation had been entered yet: the chart reads the same before and after that. */
  const valueOf = (AccountID: number): number =>
    round((values.get(AccountID) ?? 0) - worthOf((changes.get(AccountID) ?? []).filter(isEntry)));
  /** The value of an account on each day of the period, added up. */
  const valueDays = (AccountID: number): number => {
    const own = (changes.get(AccountID) ?? []).filter((row) => !isEntry(row));
    const before = valueOf(AccountID) - worthOf(own);
    const since = own.map(({ Debit, Credit, day }) => (Debit - Credit) * (daysBetween(day, to) + 1));
    return since.reduce((sum, part) => sum + part, before * (daysBetween(from, to) + 1));
  };
  const last = lastEntries(context);
  // The next entry is one of this period, whatever was shown before.
  request.DTO.VouDate = dayText(entryDay(request.DTO));
  const year = yearOf(from);
  const days = daysBetween(`${year}-04-01`, `${year + 1}-03-31`) + 1;
  return withNumbers(
    context.store
      .list('Account')
      .filter(({ AccountID, Detail }) => number(Detail?.DepreciationRate) && chosenAccounts.has(AccountID))
      .map(({ AccountID, Detail }): Told & { AccountID: number; OpeningValue: number } => {
        const OpeningValue = valueOf(AccountID);
        const RatePercent = number(Detail.DepreciationRate);
        const Depreciation = round((valueDays(AccountID) * RatePercent) / (100 * days));
        const { AccountName, GroupName } = chosenAccounts.get(AccountID)!;
        return {
          ...place,
          AccountID,
          AccountName,
          GroupName,
          RatePercent,
          OpeningValue,
          Depreciation,
          ClosingValue: round(OpeningValue - Depreciation),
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

/** Enters what the chart shows for some accounts as one journal. */
export function enterDepreciation(context: Context, rows: readonly Data[], DTO: Data): void {
  const { store } = context;
  const day = entryDay(DTO);
  const again = rows.find(
    ({ AccountID }) => (lastEntries(context).get(AccountID) ?? '') >= (dayOf(DTO.FromDate) || day),
  );
  if (again) throw new Refusal(`Depreciation of "${again.AccountName}" is entered already.`);
  const AccountID = defaultLedgers(store).Depreciation;
  const Amount = round(add(rows, 'Depreciation'));
  const LedgerList = [
    { SNo: 1, AccountID, AccountName: store.get('Account', AccountID)?.AccountName, Debit: Amount, Credit: 0 },
    ...rows.map(({ AccountID, AccountName, Depreciation }, index) => ({
      SNo: index + 2,
      AccountID,
      AccountName,
      Debit: 0,
      Credit: Depreciation,
    })),
  ];
  write(context, 'Journal', day, { Amount, Remarks: remark }, { LedgerList });
}
