import { signal } from '@angular/core';
import type { Data } from '../../kit/data.ts';

/**
 * Asks for the hits of a text: for so many of the first ones, which is what a person sees while he types, or for all. Without an
 * answer it says why, and answers undefined.
 */
export type Find = (
  text: string,
  refused: (reason: string) => void,
  first?: number,
) => Promise<readonly Data[] | undefined>;

/** Hits that are drawn at first, and each time when the person comes near the last of them. */
export const some = 60;

/** How often a text is asked for before the search gives up, and the pause before it is asked for again. */
const tries = 4;

/**
 * Searches while somebody types, with one request under way at the most: when its answer comes and the text has changed
 * since, the newest text is searched next. An empty text keeps the last hits. A lost search is tried again; until it has
 * its answer there are no hits, because those of an earlier text are not what the person means.
 */
export class IncrementalSearch {
  private readonly find: Find;
  private readonly pause: number;
  readonly hits = signal<readonly Data[]>([]);
  /** Why there are no hits. A box would swallow what is being typed. */
  readonly complaint = signal('');
  /** There may be more hits than these. */
  readonly isPart = signal(false);
  /** The text that the hits belong to. */
  readonly searched = signal('');
  private wanted = '';
  private wantsRest = false;
  private running?: Promise<void>;

  constructor(find: Find, pause = 300) {
    this.find = find;
    this.pause = pause;
  }

  /** Asks for the hits of a text; the promise ends when the hits on the screen fit the newest text. */
  search(text: string): Promise<void> {
    this.wanted = text;
    return (this.running ??= this.run().finally(() => (this.running = undefined)));
  }

  /** Asks for the hits that are still missing. Those that are there keep their places, and stay when the others do not come. */
  rest(): Promise<void> {
    if (this.isPart()) this.wantsRest = true;
    return this.search(this.wanted);
  }

  private async run(): Promise<void> {
    // What was typed while the dialog came arrives all at once, and is one text to look for.
    await Promise.resolve();
    let lost = 0;
    while (this.wanted && (this.wanted !== this.searched() || this.wantsRest)) {
      const text = this.wanted;
      if (text === this.searched()) {
        await this.complete(text);
        continue;
      }
      this.wantsRest = false;
      let reason = '';
      const hits = await this.find(text, (said) => (reason = said), some);
      this.hits.set(hits ?? []);
      this.isPart.set(hits?.length === some);
      this.complaint.set(reason);
      this.searched.set(hits ? text : '');
      if (hits) lost = 0;
      else if (++lost === tries) return;
      else await new Promise((resolve) => setTimeout(resolve, this.pause));
    }
  }

  private async complete(text: string): Promise<void> {
    this.wantsRest = false;
    const all = await this.find(text, () => undefined);
    if (!all) return;
    this.hits.update((first) => [...first, ...all.slice(first.length)]);
    this.isPart.set(false);
  }
}
