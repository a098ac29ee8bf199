import { kindOf } from '../../../src/app/core/constants/voucher-kinds.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { type Context, Refusal } from '../../basics/context.ts';
import { prepared } from '../../basics/database.ts';
import type { Store } from '../../basics/store.ts';
import { dayOf, yearOf } from '../../basics/time.ts';
import { number } from '../../basics/values.ts';
import { seriesAt, seriesAtID } from '../../masters/business/settings.ts';
import { locationCompanyOf } from '../../masters/parties/company.ts';
import { listedAs } from '../../masters/parties/gst-party.ts';
import type { VoucherRow } from '../record/voucher.ts';

/*
 * Every voucher has a whole number such as "EXP/26-27/00101". Its counted part is 101; what stands around that is its
 * frame, "EXP/26-27/#". Series and places with the same frame share one count, so no whole number exists twice in a year:
 * neither within a type, nor among the documents that a return lists together. The "Start No" of the oldest one
 * says how far the business had counted before it came here, so all go on with it that have none of their own. Where one of these begins
 * further on, such as with 1001, the others count below that.
 */

/** The number of a voucher, as it is stored. */
interface VoucherNumber {
  VouNo: number;
  FullNo: string;
  Frame: string;
}

/** What decides how a voucher is numbered. */
interface Numbered {
  VoucherTypeID: number;
  VouDate: string;
  /** That of the person unless told otherwise. */
  LocationID?: number;
}

/** What was there until now, and keeps its number. */
export type NumberedBefore = VoucherNumber & Pick<VoucherRow, 'VouID' | 'VoucherTypeID' | 'FinYear'>;

/** "<finyear_yy-yy>" stands for "26-27". */
const withYear = (text: unknown, year: number): string =>
  String(text ?? '').replace(/<finyear_(yyyy|yy)(?:-(yyyy|yy))?>/gi, (_, from: string, to?: string) =>
    [
      [from, year],
      [to, year + 1],
    ]
      .filter(([digits]) => digits)
      .map(([digits, own]) => String(own).slice(-String(digits).length))
      .join('-'),
  );

/** How a series numbers the vouchers of a day at a place, which is known by its `LocationCompanyID`. */
function numberingOf(store: Store, VoucherTypeID: number, pair: number, VouDate: string) {
  const { StartingNo, EndingNo, Length, VTPrefixSuffixList } = seriesAt(store, VoucherTypeID, pair);
  const { Prefix, Suffix } =
    (VTPrefixSuffixList as Data[])
      .filter((row) => dayOf(row.ApplicableFrom) <= VouDate)
      .sort((one, other) => dayOf(one.ApplicableFrom).localeCompare(dayOf(other.ApplicableFrom)))
      .at(-1) ?? {};
  const year = yearOf(VouDate);
  const [before, after] = [withYear(Prefix, year), withYear(Suffix, year)];
  const Frame = `${before}#${after}`;
  return {
    Frame,
    first: number(StartingNo) || 1,
    last: number(EndingNo) || Number.MAX_SAFE_INTEGER,
    whole: (VouNo: number): VoucherNumber => ({
      VouNo,
      FullNo: before + String(VouNo).padStart(number(Length), '0') + after,
      Frame,
    }),
  };
}

/** How a whole number can be read as a frame and what is counted there: "INV21" is 21 behind "INV", and 1 behind "INV2". */
function* readings(FullNo: string): Iterable<[Frame: string, VouNo: number]> {
  for (const { index, 0: digits } of FullNo.matchAll(/\d+/g))
    for (let from = 0; from < digits.length; from++)
      for (let to = from + 1; to <= digits.length; to++)
        yield [`${FullNo.slice(0, index + from)}#${FullNo.slice(index + to)}`, Number(digits.slice(from, to))];
}

/** The numbering of a series at a place on a day, with the numbers that are given already. */
function countOf({ database, store, place }: Context, { VoucherTypeID, VouDate, LocationID }: Numbered) {
  const { CompanyID } = place;
  const pair = locationCompanyOf(store, { CompanyID, LocationID: LocationID ?? place.LocationID });
  const numbering = numberingOf(store, VoucherTypeID, pair, VouDate);
  const own = kindOf(store.get('VoucherType', VoucherTypeID));
  const listed = own ? listedAs(own) : [];
  const sharing = store.list('VoucherType').filter((series) => {
    const kind = kindOf(series);
    return kind && own && (kind.type === own.type || listedAs(kind).some((trade) => listed.includes(trade)));
  });
  const inYear = 'FROM vouchers WHERE VoucherTypeID = ? AND CompanyID = ? AND FinYear = ? AND Frame = ?';
  const given = prepared(database, `SELECT max(VouNo) AS top ${inYear} AND VouNo BETWEEN ? AND ?`);
  const topOf = ({ VoucherTypeID: series }: Data, from: number, to: number) =>
    Number(given.get(series, CompanyID, yearOf(VouDate), numbering.Frame, from, to)!.top);
  const highest = (from: number, to: number) => Math.max(0, ...sharing.map((series) => topOf(series, from, to)));
  const bearing = prepared(database, `SELECT 1 ${inYear} AND VouNo = ? AND FullNo = ?`);

  // Where each series begins at each place, the oldest first.
  const begins = store
    .list('LocationCompany')
    .filter((other) => other.CompanyID === CompanyID)
    .flatMap(({ LocationCompanyID }) =>
      sharing.map((series) => ({
        id: seriesAtID(series.VoucherTypeID, LocationCompanyID),
        ...numberingOf(store, series.VoucherTypeID, LocationCompanyID, VouDate),
      })),
    )
    .filter(({ Frame }) => Frame === numbering.Frame)
    .sort((one, other) => one.id - other.id)
    .map(({ first }) => first);
  const [counted = 1] = begins;
  const begin = numbering.first > 1 || counted > numbering.last ? numbering.first : counted;
  const end = Math.min(numbering.last, ...begins.filter((next) => next > begin).map((next) => next - 1));
  return {
    ...numbering,
    /** Where it begins when nobody types a number. */
    begin,
    // Whoever has used up the numbers below those of the others goes on behind them.
    last: highest(begin, end) < end ? end : numbering.last,
    /** The highest given number between two, both included; 0 when there is none. */
    highest,
    /** Whether a voucher bears this whole number already, whatever is counted in it there. */
    isGiven: ({ FullNo }: VoucherNumber): boolean =>
      [...readings(FullNo)].some(([Frame, VouNo]) =>
        sharing.some((series) => bearing.get(series.VoucherTypeID, CompanyID, yearOf(VouDate), Frame, VouNo, FullNo)),
      ),
  };
}

/** What stands around the numbers that a series gives here on a day. */
export const frameOf = (context: Context, voucher: Numbered): string => countOf(context, voucher).Frame;

/** The number that comes next in a series. */
export function nextNumber(context: Context, voucher: Numbered): VoucherNumber {
  const { begin, last, highest, isGiven, whole } = countOf(context, voucher);
  let next = Math.max(begin, highest(begin, last) + 1);
  while (next <= last && isGiven(whole(next))) next += 1;
  if (next > last) throw new Refusal('The numbers of this series are used up. An administrator can give it more.');
  return whole(next);
}

/** People may leave out so many numbers. A slip of the finger would cost the business all that lie between. */
const farthest = 1000;

/**
 * The number under which a voucher is stored. One that nobody typed is the next free one at this moment; only a typed one
 * can be refused. An edit keeps it, whatever prefixes have become since.
 */
export function numberFor(context: Context, voucher: Numbered, typed: number, before?: NumberedBefore): VoucherNumber {
  const isSame = before?.VoucherTypeID === voucher.VoucherTypeID && before.FinYear === yearOf(voucher.VouDate);
  if (isSame) return before;
  const next = nextNumber(context, voucher);
  // Customers choose no numbers.
  if (!typed || context.caller.kind === 'Account') return next;
  const refuse = (reason: string) => {
    throw new Refusal(`${reason} The next free one is ${next.VouNo}.`, { Transaction: { VouNo: next.VouNo } });
  };
  const { first, last, highest, isGiven, whole } = countOf(context, voucher);
  const isAllowed = isOn(context.store.get('VoucherType', voucher.VoucherTypeID)?.AllowManualNos);
  if (!isAllowed && typed !== next.VouNo) refuse('The numbers of this series cannot be chosen.');
  if (highest(typed, typed) || isGiven(whole(typed))) refuse(`Number ${typed} is taken.`);
  const isNear = Number.isSafeInteger(typed) && typed >= first && typed <= Math.min(last, next.VouNo + farthest);
  if (!isNear) refuse(`Number ${typed} is too far from the others.`);
  return whole(typed);
}

/** Tax law allows a document's number 16 letters, digits and these two signs. */
const isProper = (text: string): boolean => /^[a-z\d/-]{1,16}$/i.test(text);

/** Refuses what would make numbers that no document may bear. Five digits have to fit at least. */
export function checkFrame(Prefix: unknown, Suffix: unknown, digits: number): void {
  const longest = withYear(Prefix, 2026) + '0'.repeat(Math.min(Math.max(5, digits), 20)) + withYear(Suffix, 2026);
  if (!isProper(longest))
    throw new Refusal(`"${longest}" cannot be a number: 16 letters, digits, "-" and "/" are allowed at most.`);
}
