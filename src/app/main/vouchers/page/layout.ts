import type { Type } from '@angular/core';
import type { VoucherKind } from '../../../core/constants/voucher-kinds.ts';
import type { VoucherState } from '../../../core/records/voucher-state.ts';
import type { SaidPath } from '../../../core/voucher-fields.ts';
import type { Data } from '../../../kit/data.ts';
import type { Field, Group } from '../../../kit/form/field.ts';
import type { Column } from '../../../kit/grid/column.ts';
import type { Command } from '../../../kit/page/command.ts';
import type { VoucherFormEngine } from '../engine/voucher-form-engine.ts';
import type { CommandName } from './commands.ts';

/*
 * How to write a voucher screen
 *
 * A screen is a layout: it says which fields, rows and buttons there are. The page draws it, on phones in one column,
 * and the engine knows what can be done with a voucher. This is a whole screen. It takes money from a party:
 *
 *   export const received: VoucherLayout<'amount'> = {
 *     top: [{ groups: [{ columns: 2, fields: pick('date', 'party', 'remarks', 'amount') }] }],
 *     home: [headerFields.party.path],
 *     commands: ['save', 'edit', 'cancelEdit', 'new', 'delete', 'next', 'previous'],
 *   };
 *
 * 1. Put the file into the folder of its subject, and name the layout in `layouts` of routes.ts and in screens.ts.
 * 2. What kind of document it is, and with it what its rows are, stands in core/constants/voucher-kinds.ts. One that is
 *    entered like receipts or payments takes their `type`. A new kind needs a series that numbers it: a step adds it to all
 *    books, as server/steps/voucher-kinds.ts did.
 * 3. Fields that several screens share are in header-fields.ts, commands of all vouchers in commands.ts.
 * 4. Rows that are typed need only columns. journal.ts is an example with columns of its own, invoice.ts the largest.
 * 5. What has to be asked meanwhile is a question of engine/questions.ts, which a dialog answers.
 */

export type Form = VoucherFormEngine;

type Sort = VoucherKind['rows'];

/**
 * Where the value of a field stands. Of the records that are stored, a screen has only the fields that people may fill there, by
 * what its rows are, and shows the company in which they work. All others are named by the state of the voucher, its party, or
 * the engine. Buttons have a name alone.
 */
type VoucherPath<Of extends Sort> =
  | `VVDTO.${SaidPath<Of>}`
  | 'VVDTO.TDTO.LocationCompanyID'
  | keyof Form
  | `VVDTO.AMDto.${'AccountName' | 'QueryAccountCity' | 'QueryMobileNo'}`
  | `VVDTO.${keyof VoucherState}`
  | 'Select'
  | 'Search';
export type VoucherField<Of extends Sort = Sort> = Field<Form> & { path: VoucherPath<Of> };
export interface Fields<Of extends Sort = Sort> extends Group<Form> {
  fields: readonly VoucherField<Of>[];
}

/** `Of` is what the rows of its vouchers are, as their kinds have it. */
export interface VoucherLayout<Of extends Sort = Sort> {
  /** Above the rows. Their order is the way of Enter, and the order on phones. */
  top: readonly Pane<Of>[];
  /** The rows that are typed one by one. */
  rows?: Rows;
  /** Other vouchers, to read only; a row opens. */
  list?: Table;
  /** At the right, as high as top and rows together. */
  side?: readonly Pane<Of>[];
  /** Below everything. */
  foot?: readonly Pane<Of>[];
  /** The bar, in its order. */
  commands: readonly CommandOf[];
  /** Paths of fields: the cursor begins in the first of them that can be typed into, else in the rows. */
  home?: readonly string[];
  /** For the counter: editors and buttons that are hit at once, and an amount that the customer can read. */
  large?: true | 'touch';
  /** What a person should know of what he types, beside the title. */
  says?: (form: Form) => string;
  /** What stands on a phone in place of the amount, where a voucher has none: a figure, and what it is. */
  closing?: (form: Form) => { caption: string; figure: string };
  /** Sets what the first request depends on. */
  begin?: (form: Form) => void;
  /** Takes a scanned code, wherever the cursor was. `part` is the list in hand, where the rows fall into several. */
  scanned?: (form: Form, code: string, part?: string) => unknown;
}

/** What stands together: fields, then a table, then buttons of its own. */
export interface Pane<Of extends Sort = Sort> {
  groups?: readonly Fields<Of>[];
  table?: Table;
  commands?: readonly CommandOf[];
  /** A component of the screen's own, which gets the engine as its input `form`. */
  own?: () => Promise<Type<unknown>>;
  /** Its place on a desktop; otherwise the middle, where several stand below each other. */
  at?: 'left' | 'right';
  /** Captions stand beside the editors unless this says otherwise. */
  labels?: 'above';
  shown?: (form: Form) => unknown;
}

/** How the rows of a voucher are typed. What they are, the engine knows by the kind of voucher. */
export interface Rows {
  label: string;
  columns: (form: Form) => readonly Column[];
  /** The fields that a phone's list shows of each row: name and figure, and below them two more. */
  brief: readonly string[];
  /** The field in which a blank row begins, if that is not its first editor. */
  first?: string;
  /** Enter goes down the column in place of along the row, or back to where the voucher begins. */
  enter?: 'down' | 'home';
  /** Boxes under the headers leave out the rows that don't fit: for lists that come filled. */
  filtered?: true;
  /** Adds many rows at once, on phones. */
  many?: (form: Form) => unknown;
}

/** Rows that the screen shows beside those of the voucher. */
export interface Table {
  label: string;
  rows: (form: Form) => readonly Data[];
  columns: (form: Form) => readonly Column[];
  brief?: readonly string[];
  shown?: (form: Form) => unknown;
}

/** A command of all vouchers, by its name, or one of the screen's own. */
type CommandOf = CommandName | ((form: Form) => Command);
