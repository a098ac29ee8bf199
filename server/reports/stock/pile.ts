import type { Data } from '../../../src/app/kit/data.ts';
import { roundAlike, roundTo } from '../../../src/app/kit/numbers.ts';
import { compareLists } from '../../basics/values.ts';
import { paisa, worthOfLot } from '../../vouchers/stock/worth.ts';

/** The pieces of a purchase row, less what went back of them; and how many came up to them, and for how much. */
interface Lot {
  row: number;
  /** From which of the purchases and returns on it was made, and up to which. */
  from: number;
  to: number;
  quantity: number;
  cost: number;
  /** What a year end has made each of its pieces worth more, or less. */
  each: number;
  pieces: number;
  paid: number;
}

/**
 * What was bought of some goods until now. It answers what `worthOfLastBought` does, but in the same time however much lies there:
 * it looks up in which lot the pieces begin that lie there still.
 */
export class Pile {
  /** Purchases and returns in their order, the oldest first. */
  private readonly bought: Data[] = [];
  private readonly lots: Lot[] = [];

  buy(row: Data): void {
    const { bought, lots } = this;
    let place = bought.length;
    while (place && standsBefore(row, bought[place - 1])) place--;
    bought.splice(place, 0, row);
    // What went back changes the lot from which it came, and the sums of all later ones.
    let first = place;
    while (lots.length && lots.at(-1)!.to > place) first = lots.pop()!.from;
    for (let at = first; at < bought.length; at++) this.add(at);
  }

  /**
   * The pieces of a row may lie in several warehouses, and some may have gone back. If more went back than came with it, the rest
   * is taken off the purchase before.
   */
  private add(at: number): void {
    const { lots, bought } = this;
    const { LotRow: row, Owned, Cost } = bought[at];
    let lot = { row, from: at, to: at + 1, quantity: Owned, cost: Owned ? Cost : 0, each: Owned ? 0 : Cost };
    while (lots.length && (lots.at(-1)!.row === row || lot.quantity < 0)) {
      const before = lots.pop()!;
      lot = {
        ...lot,
        from: before.from,
        quantity: roundTo(lot.quantity + before.quantity, 4),
        cost: lot.cost + before.cost,
        each: before.each + (before.row === row ? lot.each : 0),
      };
    }
    const { pieces, paid } = lots.at(-1) ?? { pieces: 0, paid: 0 };
    const [came, spent] = lot.quantity > 0 ? [lot.quantity, worthOfLot(lot.quantity, lot.cost, lot.each)] : [0, 0];
    lots.push({ ...lot, pieces: roundTo(pieces + came, 4), paid: paid + spent });
  }

  /** What all goods are worth more since so many came, or less (below zero) since they went. */
  change(left: number, came: number): number {
    return roundTo(this.worth(left) - this.worth(left - came), 2);
  }

  /** What goods take along that go to another place or come from there: to the paisa the same on both sides. */
  part(left: number, came: number): number {
    const all = came > 0 ? left : left - came;
    return all > 0 ? roundAlike((this.worth(all) * came) / all, 2) : 0;
  }

  worth(left: number): number {
    const { lots } = this;
    if (left <= 0 || !lots.length) return 0;
    const { pieces, paid } = lots.at(-1)!;
    // The oldest piece that lies there is the next one after so many.
    const gone = pieces - left;
    // More lie there than were ever bought: all of them are worth what was paid.
    if (gone < 0) return paisa(paid);
    let [low, high] = [0, lots.length - 1];
    while (low < high) {
      const middle = (low + high) >> 1;
      if (lots[middle].pieces <= gone) low = middle + 1;
      else high = middle;
    }
    const oldest = lots[low];
    const whole = worthOfLot(oldest.quantity, oldest.cost, oldest.each);
    return paisa(paid - oldest.paid + (whole * (oldest.pieces - gone)) / oldest.quantity);
  }
}

/** The order of what was bought: by day, voucher and row, each purchase before what went back of it. */
function standsBefore(row: Data, other: Data): boolean {
  const order = ({ LotDate, LotVouID, LotRow, Owned }: Data) => [LotDate, LotVouID, LotRow, -Owned];
  return compareLists(order(row), order(other)) < 0;
}
