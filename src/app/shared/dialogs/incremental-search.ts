import { signal } from '@angular/core';
import type { Data } from '../../kit/data.ts';

/**
 * Searches while somebody types, with one request under way at the most: when its answer comes and the text has changed
 * since, the newest text is searched next. An empty text keeps the last hits.
 */
export class IncrementalSearch {
  private readonly find: (text: string) => Promise<readonly Data[] | undefined>;
  readonly hits = signal<readonly Data[]>([]);
  private wanted = '';
  private searched = '';
  private running?: Promise<void>;

  constructor(find: (text: string) => Promise<readonly Data[] | undefined>) {
    this.find = find;
  }

  /** Asks for the hits of a text; the promise ends when the hits on the screen fit the newest text. */
  search(text: string): Promise<void> {
    this.wanted = text;
    return (this.running ??= this.run().finally(() => (this.running = undefined)));
  }

  private async run(): Promise<void> {
    while (this.wanted && this.wanted !== this.searched) {
      const text = (this.searched = this.wanted);
      const hits = await this.find(text);
      if (hits) this.hits.set(hits);
      // The next key tries a lost search again.
      else if (text === this.wanted) {
        this.searched = '';
        return;
      }
    }
  }
}
