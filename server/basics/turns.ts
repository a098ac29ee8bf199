/** Lets work wait that would hold others up, or cost too much, if somebody had it done many times at once. */
export class Turns {
  private readonly last = new Map<string, Promise<unknown>>();

  /** Does work once all that the same person or place asked for before is done. Others need not wait for it. */
  take<Reply>(who: string, work: () => Promise<Reply>): Promise<Reply> {
    const reply = (this.last.get(who) ?? Promise.resolve()).then(work);
    const done = reply
      .catch(() => undefined)
      // What others have asked meanwhile comes before the next one.
      .then(() => new Promise(setImmediate))
      .then(() => {
        if (this.last.get(who) === done) this.last.delete(who);
      });
    this.last.set(who, done);
    return reply;
  }
}
