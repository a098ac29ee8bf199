import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { later } from '../../basics/time.ts';
import { accountGroups } from '../../masters/business/groups.ts';
import { add, type Report, type Request, round } from '../shared/request.ts';
import { placeAsked } from '../shared/voucher-registers.ts';
import { balancesOn } from './balances.ts';
import { billTexts } from './bill-details.ts';
import { postingsOf } from './ledger-entries.ts';
import { sideBySide, sideOf } from './side-by-side.ts';
import { credit, debit } from './trial-balance.ts';

const balanceOf = (postings: readonly Data[]): number => round(add(postings, 'Debit') - add(postings, 'Credit'));

/** Which vouchers the options want besides those that moved cash. */
const wanted = (DTO: Data, own: readonly Data[], isBank: boolean): boolean =>
  isOn(
    DTO[
      isBank
        ? 'ShowBankEntries'
        : /^(Sale|Purchase)/.test(own[0].VoucherType)
          ? 'ShowCreditEntries'
          : 'ShowJournalEntries'
    ],
  );

/**
 * The lines of a day as they are shown: each as it was posted, or one for the sales of the day, or one for each account.
 */
function shortened({ DTO }: Request, lines: readonly Data[]): readonly Data[] {
  const isSale = ({ VoucherType }: Data) => isOn(DTO.ShowDayBookSalesSummary) && VoucherType === 'Sale';
  const key = (line: Data, index: number) =>
    isSale(line) ? 'sales' : isOn(DTO.ShowGrouped) ? line.AccountID : `line ${index}`;
  return [...Map.groupBy(lines, key).values()].map((own) => {
    if (own.length === 1) return own[0];
    const Description = isSale(own[0]) ? 'Sales' : own[0].AccountName;
    const [Debit, Credit] = [round(add(own, 'Debit')), round(add(own, 'Credit'))];
    return { ...own[0], VouID: 0, DocNo: '', Description, Debit, Credit };
  });
}

/**
 * Every day from the cash it began with to the cash that was left; sales on credit and journals may stand between. What came
 * in stands under Debit, as in the cash ledger.
 */
export const dayBook: Report = (request) => {
  const { DTO, accounts, from } = request;
  const place = placeAsked(request);
  const isCash = ({ AccountID }: Data) => accounts.get(AccountID)?.GroupID === accountGroups.cash;
  const isBank = ({ AccountID }: Data) => accounts.get(AccountID)?.GroupID === accountGroups.bank;
  const openings = balancesOn(request, later(from, -1));
  let cash = round(
    [...openings].filter(([AccountID]) => isCash({ AccountID })).reduce((sum, [, balance]) => sum + balance, 0),
  );

  const postings = postingsOf(request);
  const settled = isOn(DTO.ShowBillwise) ? billTexts(request.context, postings) : undefined;
  const textOf = ({ AccountName, AccountID, VouID, Remarks }: Data) =>
    [AccountName, settled?.get(`${AccountID} ${VouID}`), isOn(DTO.ShowRemarks) && Remarks && `(${Remarks})`]
      .filter(Boolean)
      .join(' ');

  const days = [...Map.groupBy(postings, ({ day }) => day).values()];
  const rows = days.flatMap((own) => {
    const { VouDate } = own[0];
    const opening = cash;
    cash = round(cash + balanceOf(own.filter(isCash)));
    const balance = (Description: string, amount: number): Data => {
      const sides = { Debit: debit(amount), Credit: credit(amount) };
      return { ...place, VouDate, Description, VoucherType: '', DocNo: '', ...sides };
    };
    const lines = [...Map.groupBy(own, ({ VouID }) => VouID).values()].flatMap((voucher) => {
      const others = voucher.filter((posting) => !isCash(posting));
      const inCash = others.length < voucher.length;
      if (!inCash && !wanted(DTO, voucher, voucher.some(isBank))) return [];
      return others.map(({ ContraID: _, ContraName: __, day: ___, Debit, Credit, ...row }) => ({
        ...place,
        ...row,
        Description: textOf(row),
        ...(inCash ? { Debit: Credit, Credit: Debit } : { Debit, Credit }),
      }));
    });
    return [balance('Opening Balance', opening), ...shortened(request, lines), balance('Closing Balance', -cash)];
  });
  return isOn(DTO.ShowIndianStyle) ? twoSided(rows, place) : rows;
};

const twoSided = (rows: readonly Data[], place: Data): Data[] =>
  [...Map.groupBy(rows, ({ VouDate }) => VouDate)].flatMap(([VouDate, own]) => {
    const side = (name: 'Debit' | 'Credit') =>
      own
        .filter((row) => row[name])
        .map((row) => ({ ...sideOf(row, row[name]), text: row.Description, VouID: row.VouID }));
    const [debits, credits] = [side('Debit'), side('Credit')];
    return sideBySide(debits, credits, { ...place, VouDate }).map((row, index) => ({
      ...row,
      DrVouID: debits[index]?.VouID ?? 0,
      CrVouID: credits[index]?.VouID ?? 0,
    }));
  });
