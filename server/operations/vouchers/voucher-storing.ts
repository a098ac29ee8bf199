import type { Data } from '../../../src/app/kit/data.ts';
import { amountText } from '../../../src/app/kit/numbers.ts';
import { askFirst, type Context, type Handler, Refusal } from '../../basics/context.ts';
import { transaction } from '../../basics/database.ts';
import { localTime } from '../../basics/time.ts';
import { number } from '../../basics/values.ts';
import { note } from '../../masters/business/action-log.ts';
import { demand } from '../../masters/business/rights.ts';
import { earlierTry, rememberTry } from '../../people/tries.ts';
import { takeBackSaid } from '../../vouchers/batches/facts-from-purchases.ts';
import { refuseOldPrices } from '../../vouchers/checks/changed-prices.ts';
import { askAboutClosedYears } from '../../vouchers/checks/closed-years.ts';
import { askAboutCounts } from '../../vouchers/checks/counted-twice.ts';
import { refuseUnfinished } from '../../vouchers/checks/shared-rules.ts';
import { askAboutShelves, watchSources } from '../../vouchers/checks/shelf-checks.ts';
import { changeable, refuseMoreSpent, refuseOther, spentBy } from '../../vouchers/checks/who-may-change.ts';
import { documentsLeftOpen } from '../../vouchers/earlier/documents-left-open.ts';
import { refuseIfUsed } from '../../vouchers/earlier/open-lines.ts';
import { saidIn } from '../../vouchers/entry/allowed-fields.ts';
import { readVoucher } from '../../vouchers/entry/read-voucher.ts';
import { advanceOf } from '../../vouchers/money/advances.ts';
import { dropLetOff } from '../../vouchers/money/let-off-after-changes.ts';
import { keepNewRates } from '../../vouchers/prices/margins.ts';
import { described, lastWritten } from '../../vouchers/record/log.ts';
import { withItems } from '../../vouchers/record/stored-rows.ts';
import { stored } from '../../vouchers/record/stored-vouchers.ts';
import type { StoredVoucher, VoucherBefore } from '../../vouchers/record/voucher.ts';
import { dropReceipts, freeAdvance, receiveAdvance, refuseLessAdvance } from '../../vouchers/saving/order-advances.ts';
import { changesSince } from '../../vouchers/saving/following.ts';
import { cancel, remove } from '../../vouchers/saving/posting.ts';
import { save } from '../../vouchers/saving/save.ts';
import { countsSince } from '../../vouchers/stock/between-own-numbers.ts';

/** How vouchers enter the books, change there, and leave them. */
export const storingOperations: Record<string, Handler> = {
  SaveVoucher: (body, context) =>
    transaction(context.database, () => {
      const { VouID, LastEntry, SaveKey } = body.VVDTO.TDTO;
      const sent = saveKeys.map((key) => body[key]);
      const earlier = SaveKey && triedBefore(context, SaveKey, sent, !VouID);
      if (earlier?.isSame) return savedAs(context, earlier.id, body.VVDTO);

      if (earlier && !VouID) refuseLate(context, earlier.id);
      // What changed since an earlier try is taken over by whoever may finish what he began.
      const right = earlier && !VouID ? 'CanAdd' : 'CanEdit';
      const id = earlier?.id ?? (Number(VouID) || 0);
      const before = id ? withItems(context, changeable(context, id, right, 'Edit')) : undefined;
      const { entry, person } = lastWritten(context, id);
      if (before && entry !== (earlier?.entry ?? LastEntry ?? entry))
        throw new Refusal(`${person} has changed this voucher in the meantime. Please open it again.`);
      const voucher = readVoucher(saidIn(context, body, before), context, before);
      demand(context, before ? right : 'CanAdd', ...voucher.kind.screens);
      if (before) refuseOther(context, before, voucher);
      if (!before) refuseOldPrices(context, body.VVDTO, voucher);
      refuseUnfinished(voucher, context, before);
      const isHis = before?.AccountID === voucher.AccountID;
      if (before) refuseLessAdvance(context, before, isHis ? advanceOf(voucher.records) : 0);
      const store = () => {
        const advance = before?.kind.advance ? freeAdvance(context, id) : [];
        const spent = before && right === 'CanEdit' ? spentBy(context, id) : 0;
        const checkSources = watchSources(context, voucher);
        const saved = askAboutCounts(context, { ...voucher, VouID: id }, () =>
          askAboutShelves(context, id, () => save(context, voucher, before)),
        );
        if (before) refuseMoreSpent(context, before, spent, spentBy(context, saved));
        checkSources(saved);
        keepNewRates(context, voucher, saved);
        receiveAdvance(context, saved, voucher, before, advance);
        return saved;
      };
      const [first] = [
        countsSince(context.database, voucher),
        ...(before ? [firstChange(context, before)] : []),
      ].sort();
      const saved = askAboutClosedYears(context, store, first);
      if (SaveKey) rememberTry(context.database, SaveKey, sent, saved, { entry: lastWritten(context, saved).entry });
      return savedAs(context, saved, body.VVDTO, before);
    }),

  /** Says whether a save was stored whose reply was lost. Whoever sent it may work at another place by now. */
  FindSave: ({ SaveKey }, context) => {
    const id = earlierTry(context.database, SaveKey, null)?.id;
    const CompanyID = id && companyOf(context, id);
    if (!CompanyID) return { Message: '', Saved: '' };
    const place = { ...context.place, CompanyID };
    const { VoucherType, FullNo, AccountID, Amount } = stored({ ...context, place }, id);
    const party = context.store.get('Account', AccountID)?.AccountName;
    const about = [party, amountText(Amount)].filter(Boolean).join(', ');
    return { Message: '', Saved: `${VoucherType} ${FullNo} was saved: ${about}.` };
  },

  CancelVoucher: ({ VouID, CancelledReasonID = 0, CancelledRemarks = '' }, context) => {
    const voucher = changeable(context, VouID, 'CanCancel', 'Cancel');
    if (voucher.IsCancelled) throw new Refusal('This voucher is cancelled.');
    refuseIfUsed(context, VouID);
    takeOut(context, voucher, false);
    context.database
      .prepare(
        `UPDATE vouchers SET data = json_set(data, '$.TDTO.CancelledReasonID', ?, '$.TDTO.CancelledRemarks', ?)
         WHERE VouID = ?`,
      )
      .run(number(CancelledReasonID), String(CancelledRemarks), VouID);
    const reason = context.store.get('Reason', CancelledReasonID)?.ComboName;
    note(context, VouID, 'Cancelled', [described(voucher), reason, CancelledRemarks].filter(Boolean).join(', '));
    return '';
  },

  DeleteVoucher: ({ VouID }, context) => {
    const voucher = changeable(context, VouID, 'CanDelete', 'Delete');
    // The next invoice would get the number that stands on its paper.
    if (voucher.kind.type === 'Sale' && voucher.PrintCount)
      throw new Refusal('This invoice has been printed. It can be cancelled, not deleted.');
    refuseIfUsed(context, VouID);
    refuseLessAdvance(context, voucher, 0);
    takeOut(context, voucher, true);
    // The account may be gone as well when somebody asks.
    const party = context.store.get('Account', voucher.AccountID)?.AccountName;
    note(context, VouID, 'Deleted', [described(voucher), party].filter(Boolean).join(', '));
    return 'Voucher Deleted Successfully.';
  },
};

const firstChange = ({ database }: Context, voucher: StoredVoucher): string =>
  changesSince(database, voucher.VouID, countsSince(database, voucher));

/** Cancels or deletes a voucher, once the person has said yes to all that he may not mean. */
function takeOut(context: Context, voucher: StoredVoucher, isDeleted: boolean): void {
  const { VouID, kind } = voucher;
  const leave = () => {
    const receipts = kind.advance ? freeAdvance(context, VouID) : [];
    // The money for a cancelled order stays with its customer until somebody gives it back.
    if (isDeleted) dropReceipts(context, receipts);
    takeBackSaid(context, voucher);
    dropLetOff(context, voucher);
    const work = () => (isDeleted ? remove : cancel)(context.database, VouID);
    askAboutCounts(context, voucher, () => askAboutShelves(context, VouID, work));
  };
  askAboutClosedYears(context, leave, firstChange(context, voucher));
}

/** What a save says of a voucher. The same again is a try whose reply was lost. */
const saveKeys = [
  'VVDTO',
  'BDList',
  'ListOfOutstandingsDTO',
  'WarehouseInwardJSON',
  'BatchInwardJSON',
  'ListOfBMPDTO',
  'LedgerList',
];

/** The company in whose books a voucher stands; undefined once it was deleted. */
const companyOf = ({ database }: Context, id: number) =>
  database.prepare('SELECT CompanyID FROM vouchers WHERE VouID = ?').get(id)?.CompanyID as number | undefined;

/** What an earlier try has stored. If somebody has deleted that since, only the person can say whether he wants another one. */
function triedBefore(context: Context, key: unknown, sent: unknown, isNew: boolean) {
  const earlier = earlierTry(context.database, key, sent);
  if (!earlier || !isNew || companyOf(context, earlier.id)) return earlier;
  askFirst(context, 'This was stored at the first try, and has been deleted since. It is stored anew.');
  return undefined;
}

/** How long somebody may finish a voucher whose reply was lost, in minutes. Afterwards it is changed like any other. */
const patience = 10;

function refuseLate(context: Context, id: number): void {
  const voucher = stored(context, id);
  if (voucher.LogTime >= localTime(new Date(Date.now() - patience * 60_000))) return;
  throw new Refusal(`This was stored at the first try: ${described(voucher)}. Please open that one to change it.`);
}

function savedAs(context: Context, id: number, { TakenOut = [] }: Data, before?: VoucherBefore): Data {
  const { VouID, VouNo, FullNo: QueryVouNo } = stored(context, id);
  const had = (before?.items ?? []).map(({ RefBillingID }) => RefBillingID);
  const StillOpen = documentsLeftOpen(context, id, [...had, ...TakenOut]);
  return { Message: '', Transaction: { VouID, VouNo, QueryVouNo }, ...(StillOpen && { StillOpen }) };
}
