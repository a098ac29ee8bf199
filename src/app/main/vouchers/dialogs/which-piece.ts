import { ProductTypes } from '../../../core/constants/vocabulary.ts';
import type { BatchDTO } from '../../../core/records/masters.ts';
import type { BVDTO } from '../../../core/records/voucher-dialogs.ts';
import { RoundValue, sum, ZeroIfNull } from '../../../core/session/values.ts';
import { type Data, isOn } from '../../../kit/data.ts';
import type { BatchesQuestion } from '../engine/questions.ts';

/** What the dialog of batches shows, and whether its quantity was typed or ordered. */
interface Shown {
  state: { BVDTO: BVDTO; BatchList: BatchDTO[] };
  expected: { Qty: boolean };
}

/** Which piece is meant among the batches of a row: by its label, by its weight, or by what was ordered. */
export class WhichPiece {
  private readonly asked: BatchesQuestion;
  private readonly shown: Shown;

  constructor(asked: BatchesQuestion, shown: Shown) {
    this.asked = asked;
    this.shown = shown;
  }

  /**
   * Whether somebody has to see what can leave before he can mean one of it: sizes, rings and devices differ. Of other goods the first
   * batch is as good as the next.
   */
  isChoice(): boolean {
    const { ProductType, MatrixID } = this.asked.state.PDto as Data;
    const { BVDTO, BatchList } = this.shown.state;
    const differs = ZeroIfNull(MatrixID) > 0 || ProductType === ProductTypes.METAL || isOn(BVDTO.IsIMEIProduct);
    return BVDTO.IsOutward && BatchList.length > 1 && differs;
  }

  /** How much one scan takes of a batch: a device, a chain that is sold by the gram, or one of ten coins. All else is counted. */
  pieceOf({ Qty, Stock, Whole }: BatchDTO): number {
    if (isOn(this.shown.state.BVDTO.IsIMEIProduct)) return 1;
    return Math.max(0, Math.min(ZeroIfNull(Whole), RoundValue(ZeroIfNull(Stock) - ZeroIfNull(Qty), 4)));
  }

  /** Whether the row has all that it asks for, as far as that is known; what is weighed never meets it exactly. */
  isEnough(piece: number): boolean {
    const { state, expected } = this.shown;
    const { RefBillingID, Qty } = this.asked.row;
    const ordered = ZeroIfNull(RefBillingID) ? ZeroIfNull(Qty) : 0;
    return sum(state.BatchList, 'Qty') + piece / 2 > (expected.Qty ? state.BVDTO.TxtQtyText : ordered);
  }

  /** Whether the goods are sold by their weight: each piece leaves whole, unless somebody types a part of it. */
  isByWeight(): boolean {
    return this.shown.state.BatchList.some(({ Whole }) => ZeroIfNull(Whole) > 0);
  }

  /** The piece that weighs most nearly what was ordered: it is probably the one that was made for it. */
  nearest(): BatchDTO | undefined {
    const { Qty, RefBillingID } = this.asked.row;
    if (!ZeroIfNull(RefBillingID) || !this.isByWeight()) return undefined;
    const missed = (batch: BatchDTO) => Math.abs(this.wholeOf(batch) - ZeroIfNull(Qty));
    return this.shown.state.BatchList.toSorted((one, other) => missed(one) - missed(other))[0];
  }

  /** How much leaves with one such piece, if it is still there. */
  wholeOf({ Whole, Stock }: BatchDTO): number {
    const { Qty, RefBillingID } = this.asked.row;
    const [whole, stock] = [ZeroIfNull(Whole), ZeroIfNull(Stock)];
    // An order of 16 g asks for two coins of 8 g.
    const ordered = ZeroIfNull(RefBillingID) && whole ? Math.round(ZeroIfNull(Qty) / whole) : 1;
    return whole < stock ? Math.min(RoundValue(whole * Math.max(1, ordered), 4), stock) : Math.min(whole, stock);
  }

  /** The batch that can leave and has this label or name. */
  named(code: string): BatchDTO | undefined {
    const { BVDTO, BatchList } = this.shown.state;
    const isMeant = ({ Label, BatchName }: BatchDTO) => [Label, BatchName].includes(code);
    return BVDTO.IsOutward ? BatchList.find(isMeant) : undefined;
  }
}
