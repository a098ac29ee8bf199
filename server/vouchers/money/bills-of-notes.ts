import type { VoucherKind } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import type { Context } from '../../basics/context.ts';
import { prepared } from '../../basics/database.ts';
import { openOf, openSums } from './open-bills.ts';
import { openPapers } from './unfollowed-bills.ts';

/** A note that is new to its party. */
interface Note {
  kind: VoucherKind;
  AccountID: number;
  Amount: number;
  VouDate: string;
  /** Whether money of the party is set against single bills. */
  isNamed: boolean;
}

/**
 * The bill for which a note is given that names none: the only one that was open on its day. Of several nobody knows which was meant, so
 * it is for no goods then, and stands on account.
 */
export function billOfNote(context: Context, note: Note): Data[] {
  const { database } = context;
  const { kind, AccountID, Amount } = note;
  const [RefVouID, ...others] = openOnDay(context, note);
  if (!RefVouID || others.length) return [];
  const { FullNo } = prepared(database, 'SELECT FullNo FROM vouchers WHERE VouID = ?').get(RefVouID)!;
  // It may have been paid since, or be worth less than the note: the rest stands on account.
  const open = Math.max(0, -kind.behaviour * (openOf(database, [RefVouID]).get(RefVouID) ?? 0));
  const names = { RefID: RefVouID, RefVouID, RefNo: FullNo, RefName: FullNo };
  return [{ RefType: 'AR', LedgerSNo: '1', AccountID, ...names, Amount: kind.behaviour * Math.min(Amount, open) }];
}

/** What the party of a note owed on its day, by bill. */
function openOnDay({ database, place }: Context, { kind, AccountID, VouDate, isNamed }: Note): number[] {
  const { CompanyID } = place;
  if (!isNamed)
    return openPapers(database, { AccountID, CompanyID }, { until: VouDate }).flatMap(({ VouID, open }) =>
      open * kind.behaviour < 0 ? VouID : [],
    );
  return prepared(
    database,
    `SELECT RefVouID FROM (${openSums('AccountID = ?1 AND VouDate <= ?2')}) CROSS JOIN vouchers ON VouID = RefVouID
     WHERE open * ?3 < 0 AND CompanyID = ?4`,
  )
    .all(AccountID, VouDate, kind.behaviour, CompanyID)
    .map(({ RefVouID }) => Number(RefVouID));
}
