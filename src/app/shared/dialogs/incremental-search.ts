import { signal } from '@angular/core';
import type { Data } from '../../kit/data.ts';

/** Asks for the hits of a text. Without an answer it says why, and answers undefined. */
export type Find = (text: string, refused: (reason: string) => void) => Promise<readonly Data[] | undefined>;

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
  private wanted = '';
  private searched = '';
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

  private async run(): Promise<void> {
    // What was typed while the dialog came arrives all at once, and is one text to look for.
    await Promise.resolve();
    let lost = 0;
    while (this.wanted && this.wanted !== this.searched) {
      const text = this.wanted;
      let reason = '';
      const hits = await this.find(text, (said) => (reason = said));
      this.hits.set(hits ?? []);
      this.complaint.set(reason);
      this.searched = hits ? text : '';
      if (hits) lost = 0;
      else if (++lost === tries) return;
      else await new Promise((resolve) => setTimeout(resolve, this.pause));
    }
  }
}
