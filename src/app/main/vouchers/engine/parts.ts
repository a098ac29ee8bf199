import { consumed, produced } from '../../../core/constants/voucher-kinds.ts';
import type { BDDTO } from '../../../core/records/voucher.ts';
import { RoundValue, ZeroIfNull } from '../../../core/session/values.ts';
import { isOn } from '../../../kit/data.ts';
import { bare, live } from '../../../kit/live.ts';
import { joinRow } from './row-kind.ts';
import type { VoucherFormEngine } from './voucher-form-engine.ts';

/** The code of a step that belongs to no column. */
const othersChanged = 10;

const isFor = (row: BDDTO, part: BDDTO) => row.ListName === part.ListName && row.ProductID === part.ProductID;

/**
 * The material and the by-products of a production, as the bills of materials say. They follow whatever is made, while
 * typing goes on. The save waits for them.
 */
export class VoucherParts {
  private readonly form: VoucherFormEngine;
  /** What was made when the parts were brought last, and these parts. */
  private known = '';
  private brought: BDDTO[] = [];
  private worker?: Promise<boolean>;
  /** Why the server did not give them. */
  private reason = '';
  /** Changes whenever another voucher takes the screen. */
  private document = {};

  constructor(form: VoucherFormEngine) {
    this.form = form;
  }

  /** Another voucher takes the screen. */
  forget(): void {
    this.document = {};
    this.known = '';
    this.brought = [];
  }

  /** The rows of a saved voucher hold their parts already. */
  beginEdit(): void {
    this.known = textOf(this.made());
    this.brought = this.form.rows
      .filled()
      .filter((row) => row.IsFromBill)
      .map((row) => ({ ...bare(row), Qty: total(this.rowsFor(row)) }));
  }

  /** Has the parts follow what is made by now. Answers whether all are there. */
  follow(): Promise<boolean> {
    if (!this.form.kind.parts) return Promise.resolve(true);
    if (!this.worker && !this.form.isOnlyShown()) this.noticeTyped();
    return (this.worker ??= this.bring().finally(() => (this.worker = undefined)));
  }

  /** The same material may stand in several rows: each uses what those above it have left. Rows that know this are left alone. */
  useInTurn(): void {
    const { form } = this;
    if (!form.kind.parts || form.isOnlyShown()) return;
    const used = new Map<number | undefined, number>();
    for (const row of form.rows.filled()) {
      if (row.ListName !== consumed || isOn(row.EnableBatchPopup)) continue;
      const UsedAbove = used.get(row.ProductID) ?? 0;
      used.set(row.ProductID, RoundValue(UsedAbove + piecesOf(row), 4));
      if (ZeroIfNull(row.UsedAbove) !== UsedAbove)
        form.rows.CalculateAllValues(row, (target) => (target.UsedAbove = UsedAbove), othersChanged);
    }
  }

  /** Waits, the page covered, until all parts are there. Otherwise says why they are not. */
  async settled(): Promise<boolean> {
    const { busy, messages } = this.form;
    // What failed while nobody waited for it gets another try.
    if (await busy.during(async () => (await this.follow()) || this.follow())) return true;
    await messages.alert(`The material of this production is missing. ${this.reason}`);
    return false;
  }

  private made(): BDDTO[] {
    return this.form.rows.filled().filter((row) => row.ListName === produced && ZeroIfNull(row.Qty));
  }

  private async bring(): Promise<boolean> {
    const { form } = this;
    // Somebody may type another quantity while the answer for the last one is on its way.
    for (;;) {
      const { document } = this;
      const made = this.made();
      const text = textOf(made);
      if (form.isOnlyShown() || text === this.known) return true;
      const refused = (reason: string) => (this.reason = reason);
      const reply = await form.ask(form.service.GetProductionParts(made), { cover: false, asksAgain: true, refused });
      if (document !== this.document || text !== textOf(this.made())) continue;
      if (!reply) return false;
      this.known = text;
      await this.put(bare(reply.BDCombo));
    }
  }

  private rowsFor(part: BDDTO): BDDTO[] {
    return this.form.rows.filled().filter((row) => isFor(row, part));
  }

  /** Whoever types another quantity than the bill says knows what was used. Also a saved production remembers that by its rows. */
  private noticeTyped(): void {
    for (const part of this.brought) {
      const rows = this.rowsFor(part);
      const IsFromBill = isSame(rows, part);
      for (const row of rows) if (isOn(row.IsFromBill) !== IsFromBill) Object.assign(row, { IsFromBill });
    }
  }

  /**
   * Rows whose part is needed as before stay as they are: somebody may have removed them. So do those that somebody has typed, and he
   * hears what would be needed.
   */
  private async put(parts: BDDTO[]): Promise<void> {
    const { form, brought, document } = this;
    this.brought = parts;
    const gone = form.rows.filled().filter((row) => row.IsFromBill && !parts.some((part) => isFor(row, part)));
    for (const row of gone) if (document === this.document) await form.rowKind.remove(row);
    if (document !== this.document) return;
    const typed: string[] = [];
    const needless = brought.filter((before) => !parts.some((part) => isFor(before, part)));
    for (const part of [...parts, ...needless.map((before) => ({ ...before, Qty: 0 }))]) {
      if (brought.some((before) => isFor(before, part) && before.Qty === part.Qty)) continue;
      const rows = this.rowsFor(part);
      const [row] = rows;
      if (!row && part.Qty) {
        // It gets a row of its own, because somebody may be choosing a product for the blank one.
        const added = live<BDDTO>({ ...form.rowKind.make(part.ListName), ...part, IsFromBill: true });
        joinRow(form.rowKind, added);
        // Goods in batches ask for them one after the other.
        void form.rows.choose(added, part);
      } else if (row && rows.every(({ IsFromBill }) => IsFromBill)) {
        await this.divide(rows, part);
      } else if (!isSame(rows, part))
        typed.push(`"${part.ProductName}" stays at ${total(rows)}, as typed. Needed for this: ${part.Qty}.`);
    }
    if (typed.length) form.messages.notice(typed.join('\n'));
  }

  /** A material may be divided over several rows: the first bears the difference, and the next ones what it cannot bear. */
  private async divide(rows: readonly BDDTO[], { Qty: needed, Expenses }: BDDTO): Promise<void> {
    const { form, document } = this;
    let left = ZeroIfNull(needed);
    for (const row of rows.toReversed()) {
      const before = piecesOf(row);
      const pieces = row === rows[0] ? left : Math.min(left, before);
      left = RoundValue(left - pieces, 4);
      row.Expenses = pieces && !left ? Expenses : 0;
      if (pieces === before) continue;
      const Qty = RoundValue(pieces / (ZeroIfNull(row.Conversion) || 1), 4);
      if (Qty) form.rows.ColQtyChanged(row, (target) => void Object.assign(target, { Qty }));
      else await form.rowKind.remove(row);
      if (document !== this.document) return;
    }
  }
}

const piecesOf = ({ Qty, Conversion }: BDDTO): number => ZeroIfNull(Qty) * (ZeroIfNull(Conversion) || 1);

const total = (rows: readonly BDDTO[]): number =>
  RoundValue(
    rows.reduce((pieces, row) => pieces + piecesOf(row), 0),
    4,
  );

/** Whether rows hold as much as a part says. Their quantities are rounded in their own units. */
const isSame = (rows: readonly BDDTO[], part: BDDTO): boolean => {
  const rounded = rows.reduce((pieces, { Conversion }) => pieces + 0.0001 * (ZeroIfNull(Conversion) || 1), 0);
  return Math.abs(total(rows) - ZeroIfNull(part.Qty)) <= rounded;
};

/** The products that are made and their quantities, to be compared. */
const textOf = (made: readonly BDDTO[]): string => made.map((row) => `${row.ProductID}: ${piecesOf(row)}`).join();
