interface Used {
  left: number;
  /** Counted from the start of the program: a clock that is set back would lock people out. */
  at: number;
}

/** How often somebody may do something: so many times at once, and once more after each pause. */
export class Allowance {
  private readonly most: number;
  private readonly pause: number;
  private readonly used = new Map<string, Used>();

  constructor(most: number, minutes: number) {
    this.most = most;
    this.pause = minutes * 60_000;
  }

  isUsedUp(who: string): boolean {
    return this.left(who) < 1;
  }

  /** Counts one more time. Answers false when there was none left. */
  take(who: string): boolean {
    const left = this.left(who);
    if (left < 1) return false;
    this.used.set(who, { left: left - 1, at: performance.now() });
    return true;
  }

  private left(who: string): number {
    const now = performance.now();
    const since = ({ left, at }: Used) => Math.min(this.most, left + (now - at) / this.pause);
    // Whoever has all of it again need not be remembered.
    if (this.used.size > 1000)
      for (const [key, used] of this.used) if (since(used) === this.most) this.used.delete(key);
    const used = this.used.get(who);
    return used ? since(used) : this.most;
  }
}
