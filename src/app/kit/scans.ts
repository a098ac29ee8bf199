/** Milliseconds between two keys. Scanners need about 5, practised people 80. */
const pause = 30;
/** Nobody pulls a trigger so soon after a key. What follows upon one belongs to the same word, however quick some fingers are. */
const rest = 200;
/** Two keys can be pressed at once, and an Enter with them. Labels make up for shorter codes with blanks. */
export const shortestCode = 3;
/** Balances type as fast as scanners do. What they say belongs to the cell in which somebody waits for it. */
const weight = /^\d*\.\d*$/;
/** So many milliseconds behind its time, the page was at work. */
const late = 10;

/**
 * Tells scanners from people by their speed. While somebody takes codes, each key that writes waits for the next one:
 * keys that follow each other at once, with Enter or Tab at their end, are a code. All others are given back in order. What
 * counts is when a key was pressed: a page that was at work hears all keys of a person at once.
 */
export class Scans {
  /** Who wants codes; the last one gets them. */
  readonly takers: ((code: string) => unknown)[] = [];
  private readonly giveBack: (events: readonly KeyboardEvent[]) => void;
  private readonly found: (code: string) => void;
  private typed: KeyboardEvent[] = [];
  /** When the last key was pressed that may belong to a code. */
  private last = -Infinity;
  private timer?: ReturnType<typeof setTimeout>;

  constructor(giveBack: (events: readonly KeyboardEvent[]) => void, found: (code: string) => void) {
    this.giveBack = giveBack;
    this.found = found;
  }

  /**
   * Whether the key may belong to a code. Nobody else hears it then. What has to wait for the screen may be a code also
   * where nobody takes codes yet.
   */
  takes(event: KeyboardEvent, isWaiting = false): boolean {
    // What is given back comes here again, at another time.
    if (!event.isTrusted) return false;
    const isPlain = !event.ctrlKey && !event.altKey && !event.metaKey;
    // No code begins with a blank, which presses buttons and ticks boxes.
    const isLetter = event.key.length === 1 && (event.key !== ' ' || this.typed.length > 0);
    const writes = isLetter && isPlain && !event.repeat;
    const passed = event.timeStamp - this.last;
    if (passed > pause) this.end();
    const code = this.typed.map(({ key }) => key).join('');
    const ends =
      /^(Enter|Tab)$/.test(event.key) && isPlain && code.length >= shortestCode && !weight.test(code.trimEnd());
    this.last = writes ? event.timeStamp : -Infinity;
    // What follows upon a beginning that was given back goes the same way.
    const goesOn = passed <= rest && !this.typed.length;
    if (!(this.takers.length || isWaiting) || !(writes || ends) || goesOn) {
      this.end();
      return false;
    }
    event.preventDefault();
    event.stopImmediatePropagation();
    clearTimeout(this.timer);
    if (ends) {
      this.typed = [];
      this.found(code.trimEnd());
    } else {
      this.typed.push(event);
      this.wait();
    }
    return true;
  }

  /** The first key of what may become a code. */
  begun(): string | undefined {
    return this.typed[0]?.key;
  }

  /** Nothing follows within the pause. A page that was at work meanwhile has not heard its keys yet: they come first. */
  private wait(): void {
    const due = Date.now() + pause;
    this.timer = setTimeout(() => (Date.now() > due + late ? this.wait() : this.end()), pause);
  }

  /** No code comes of the keys so far: they are given back. */
  end(): void {
    clearTimeout(this.timer);
    if (this.typed.length) this.giveBack(this.typed.splice(0));
  }
}
