/** Why keys wait. */
export interface Hold {
  /** This key acts at once, and takes back what was typed before it. */
  leaves?: string;
  /** They are meant for a dialog that is about to open. Whoever clicks first has gone elsewhere. */
  untilDialog?: boolean;
  /** Somebody has clicked elsewhere: the dialog would take what is typed there by now. */
  isLeft?: boolean;
}

/** What somebody types: a key, or a code that was read between them. */
export type Typed = KeyboardEvent | string;

export const isCode = (typed: Typed): typed is string => typeof typed === 'string';

/** A line that ends in a text is an Enter. */
const keysOf = (text: string): KeyboardEvent[] =>
  [...text].map((key) => new KeyboardEvent('keydown', { key: key === '\n' ? 'Enter' : key }));

/** Nobody who types fast looks whether the screen is ready. What is typed while it is not waits here, and follows in order. */
export class WaitingKeys {
  private readonly kept: Typed[] = [];
  private readonly holds = new Set<Hold>();
  private later?: ReturnType<typeof setTimeout>;
  private readonly isCovered: () => boolean;
  private readonly giveBack: (typed: Typed) => void;

  constructor(isCovered: () => boolean, giveBack: (typed: Typed) => void) {
    this.isCovered = isCovered;
    this.giveBack = giveBack;
  }

  /** Whether somebody has to wait for the screen, or for what was typed before. */
  get areThere(): boolean {
    return this.isCovered() || this.holds.size > 0 || this.kept.length > 0;
  }

  /** What waits longest. */
  get first(): Typed | undefined {
    return this.kept[0];
  }

  /**
   * Keeps the keys until the answer is called, as while a dialog loads. They follow once whoever waited for the same has gone
   * on, who may have more to do.
   */
  hold(hold: Hold = {}): () => void {
    this.holds.add(hold);
    return () => {
      this.holds.delete(hold);
      clearTimeout(this.later);
      this.later = setTimeout(() => this.handOn());
    };
  }

  /** Nothing waits for a dialog any more. */
  endForDialog(): void {
    this.end(({ untilDialog }) => !!untilDialog);
  }

  /** Whether somebody waited for what this key leaves. */
  leave(key: string): boolean {
    return this.end(({ leaves }) => leaves === key);
  }

  private end(isOver: (hold: Hold) => boolean): boolean {
    const ended = [...this.holds].filter(isOver);
    for (const hold of ended) this.holds.delete(hold);
    return ended.length > 0;
  }

  /** What was typed before a click reaches its editor before the click does anything. */
  clicked(isElsewhere: boolean): void {
    for (const hold of this.holds) hold.isLeft ||= isElsewhere;
    this.endForDialog();
    this.handOn();
  }

  /** Puts something behind all that waits. */
  add(...typed: readonly Typed[]): void {
    this.kept.push(...typed);
    this.handOn();
  }

  /** Puts a text that came without keys behind those that wait. */
  addText(text: string): void {
    this.add(...keysOf(text));
  }

  /** Puts a text before the keys that wait: they were typed after it. */
  putBefore(text: string): void {
    this.kept.unshift(...keysOf(text));
  }

  /** Types a code where the cursor stands, as if nobody had looked for goods. */
  typeCode(code: string): void {
    this.putBefore(`${code}\n`);
    this.hold()();
  }

  /** Puts something back to where it was taken from. */
  putBack(typed: Typed): void {
    this.kept.unshift(typed);
  }

  /** The command that has yet to have its turn. */
  get command(): KeyboardEvent | undefined {
    return this.kept.find((typed): typed is KeyboardEvent => !isCode(typed) && /^F\d/.test(typed.key));
  }

  /** Whether a code has yet to have its turn. */
  get hasCode(): boolean {
    return this.kept.some(isCode);
  }

  /** Answers the keys that wait, and forgets them. A code still stands for its goods, and `keepsNext` what was typed after it. */
  forget(keepsNext = false): KeyboardEvent[] {
    const code = keepsNext ? this.kept.findIndex(isCode) : -1;
    const next = code < 0 ? [] : this.kept.splice(code);
    const keys = this.kept.filter((typed) => !isCode(typed)) as KeyboardEvent[];
    this.kept.splice(0, this.kept.length, ...this.kept.filter(isCode), ...next);
    return keys;
  }

  /** The page has gone. */
  close(): void {
    clearTimeout(this.later);
    this.kept.length = 0;
  }

  /** Gives back what waits, as far as the screen is ready for it. Each key may lead to something that the next one waits for. */
  handOn(): void {
    clearTimeout(this.later);
    if (this.holds.size || !this.kept.length) return;
    if (this.isCovered()) {
      this.later = setTimeout(() => this.handOn(), 10);
      return;
    }
    const following = this.kept.splice(0);
    while (following.length && !this.areThere) this.giveBack(following.shift()!);
    this.kept.push(...following);
    this.handOn();
  }
}
