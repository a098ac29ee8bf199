/** Milliseconds between two keys. Scanners need about 5, practised people 80. */
const pause = 30;
const shortest = 4;
/** So many milliseconds behind its time, the page was at work. */
const late = 10;

/**
 * Tells scanners from people by their speed. While somebody takes codes, each key that writes waits for the next one:
 * keys that follow each other at once, with Enter at their end, are a code. All others are given back in order.
 */
export class Scans {
  /** Who wants codes; the last one gets them. */
  readonly takers: ((code: string) => unknown)[] = [];
  private readonly giveBack: (events: readonly KeyboardEvent[]) => void;
  private readonly found: (code: string) => void;
  private typed: KeyboardEvent[] = [];
  private timer?: ReturnType<typeof setTimeout>;

  constructor(giveBack: (events: readonly KeyboardEvent[]) => void, found: (code: string) => void) {
    this.giveBack = giveBack;
    this.found = found;
  }

  /** Whether the key may belong to a code. Nobody else hears it then. */
  takes(event: KeyboardEvent): boolean {
    const writes = event.key.length === 1 && !event.ctrlKey && !event.altKey && !event.metaKey && !event.repeat;
    const ends = event.key === 'Enter' && this.typed.length >= shortest;
    // What is given back comes here again.
    if (!this.takers.length || !event.isTrusted || !(writes || ends)) {
      if (event.isTrusted) this.end();
      return false;
    }
    event.preventDefault();
    event.stopImmediatePropagation();
    clearTimeout(this.timer);
    if (ends) {
      const keys = this.typed.splice(0).map(({ key }) => key);
      this.found(keys.join(''));
    } else {
      this.typed.push(event);
      this.wait();
    }
    return true;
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
