import type { VoucherKind } from '../../../core/constants/voucher-kinds.ts';
import { type BDDTO, LedgerEntryDTO } from '../../../core/records/voucher.ts';
import { sum, ZeroIfNull } from '../../../core/session/values.ts';
import type { Data } from '../../../kit/data.ts';
import type { LineState } from './line-replay.ts';
import type { VoucherFormEngine } from './voucher-form-engine.ts';

/** What the typed rows of a voucher are. The page knows the rows by this alone, on every device. */
export interface RowKind<Row extends Data = any> {
  list: () => Row[];
  /** A new row, which does not belong to the voucher yet. Where rows fall into several lists, it is one of this list. */
  make: (part?: string) => Row;
  /** Whether nothing was entered into the row yet. */
  isBlank: (row: Row) => boolean;
  /** Whether something was typed into a row that still counts as blank, because what matters is missing. */
  isBegun?: (row: Row) => boolean;
  /** The lists into which the rows fall by their `ListName`. Each has a blank row. */
  parts?: readonly string[];
  /** Sees to it that there is a blank row to type into. */
  more: () => void;
  remove: (row: Row) => unknown;
  /** Numbers the rows by their order, where more than the number itself hangs on it. */
  number?: () => void;
  /** How many rows there can be, where it is not as many as somebody wants. */
  most?: number;
  /** A row was entered in a form of its own, and belongs to the voucher now. */
  entered?: (row: Row) => unknown;
  /** The person went on to another row. */
  left?: (row: Row) => unknown;
  /** Brings totals and amount up to date after rows have changed. */
  sum: () => void;
  /** What the row still lacks before it can belong to the voucher. */
  complaint?: (row: Row) => string | undefined;
  /** Whether an answer for the row is under way, or why it was refused. */
  state?: (row: Row) => LineState;
  /** Rows that are saved one by one say themselves whether they can be typed into, and whether any is unsaved. */
  locked?: () => unknown;
  unsaved?: () => unknown;
}

type Form = VoucherFormEngine;

/** Products, which the server prices. */
const items = (form: Form): RowKind<BDDTO> => {
  const { parts } = form.kind;
  const kind: RowKind<BDDTO> = {
    parts,
    list: () => form.BDList,
    make: (ListName = parts?.[0]) => ({ ...form.rows.make(), ...(ListName && { ListName }) }),
    isBlank: (row) => form.rows.isEmpty(row),
    more: () => {
      for (const part of parts ?? [undefined])
        if (!form.BDList.some((row) => kind.isBlank(row) && (!part || row.ListName === part)))
          joinRow(kind, kind.make(part));
    },
    remove: (row) => form.rows.removeItem(row),
    entered: (row) => form.stock.joinOthers(row),
    sum: () => (form.isGstJournal() ? form.totals.UpdateGSTVoucherSummary() : form.rows.changed()),
    complaint: (row) =>
      form.rows.isEmpty(row)
        ? form.isGstJournal()
          ? 'Enter the taxable amount, or a tax.'
          : 'Choose a product.'
        : form.rows.lacksQty(row)
          ? 'Qty is required.'
          : undefined,
    state: (row) => form.rows.stateOf(row),
  };
  return kind;
};

/** Amounts under a tax, which are worked out here. */
const taxes = (form: Form): RowKind<BDDTO> => {
  const entered = items(form);
  return {
    ...entered,
    isBegun: ({ ReferenceDetails, HSNCode, GSTClassID }) => !!(ReferenceDetails || HSNCode || GSTClassID),
    remove: (row) => {
      form.BDList.splice(form.BDList.indexOf(row), 1);
      form.BDList.forEach((other, index) => (other.SNo = index + 1));
      entered.more();
      entered.sum();
    },
    state: undefined,
  };
};

const hasNoAccount = (row: Data) => !row.AccountID;

/** Entries of the ledger. Journals have as many as are needed, and each is a debit or a credit. */
const ledger = (form: Form): RowKind<LedgerEntryDTO> => {
  const list = () => form.LedgerList;
  /** A new entry takes the side that is short. */
  const make = () => {
    const DrCr = sum(list(), 'Debit') > sum(list(), 'Credit') ? 'Cr' : 'Dr';
    return { ...LedgerEntryDTO(), SNo: list().length + 1, DrCr } as const;
  };
  const more = () => void (list().some(hasNoAccount) || list().push(make()));
  /** The bills that an entry settles know it by its number, and go along with it. */
  const number = () => {
    const moved = new Map(list().map((row, index) => [String(row.SNo), String(index + 1)]));
    for (const bill of form.OutstandingList) bill.LedgerSNo = moved.get(String(bill.LedgerSNo)) ?? bill.LedgerSNo;
    list().forEach((row, index) => (row.SNo = index + 1));
  };
  return {
    list,
    make,
    isBlank: hasNoAccount,
    more,
    remove: (row) => {
      form.payments.forgetBills(String(row.SNo));
      list().splice(list().indexOf(row), 1);
      number();
      more();
    },
    number,
    sum: () => void (form.VVDTO.TDTO.Amount = sum(list(), 'Credit')),
    complaint: (row) => (hasNoAccount(row) ? 'Account is required.' : undefined),
  };
};

/** One amount between two accounts. Notes name the second account in their only row. */
const amount = (form: Form): RowKind<LedgerEntryDTO> => {
  const entries = ledger(form);
  return {
    ...entries,
    most: 1,
    more: () => void (form.LedgerList.length || form.LedgerList.push(entries.make())),
    sum: () => void (form.VVDTO.TDTO.Amount = ZeroIfNull(form.LedgerList[0]?.Amount)),
  };
};

/** The balances with which the books begin: each account's is a voucher of its own, saved and deleted by itself. */
const balances = (form: Form): RowKind => ({
  list: () => form.OBList,
  make: () => form.balances.make(),
  isBlank: hasNoAccount,
  more: () => form.balances.more(),
  remove: (row) => form.balances.remove(row),
  sum: () => undefined,
  complaint: (row) => form.balances.problemOf(row) || undefined,
  entered: (row) => row.IsTyped && form.balances.save(row),
  left: (row) => form.balances.finish(row),
  state: (row) => row.State ?? settledState,
  locked: () => false,
  unsaved: () => form.OBList.some(({ IsTyped }) => IsTyped),
});
const settledState: LineState = { busy: false };

const none = (): RowKind => ({
  list: () => [],
  make: () => ({}),
  isBlank: () => true,
  more: () => undefined,
  remove: () => undefined,
  sum: () => undefined,
});

export const rowKinds: Record<VoucherKind['rows'], (form: Form) => RowKind> = {
  items,
  taxes,
  ledger,
  amount,
  balances,
  none,
};

/** Whether nothing at all was typed into a row, not even what does not count by itself. */
export const isUntouched = ({ isBlank, isBegun }: RowKind, row: Data): boolean => isBlank(row) && !isBegun?.(row);

/** Puts a row behind those of its list, before a blank one. */
export function joinRow({ list, isBlank, number, parts = [] }: RowKind, row: Data): void {
  const rows = list();
  const part = parts.indexOf(row.ListName);
  const isBefore = (other: Data) => {
    const own = parts.indexOf(other.ListName);
    return own < part || (own === part && !isBlank(other));
  };
  rows.splice(rows.findLastIndex(isBefore) + 1, 0, row);
  if (number) number();
  else rows.forEach((other, index) => (other.SNo = index + 1));
}
