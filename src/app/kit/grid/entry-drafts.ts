import { type Signal, signal, type WritableSignal } from '@angular/core';
import type { Data } from '../data.ts';
import { bare } from '../live.ts';

/** A text that was typed and not taken over yet, with what is wrong with it once its cell was left. */
export interface Draft {
  text: string;
  complaint?: string;
}
type Drafts = Readonly<Record<string, Draft>>;

/** What is typed into an entry grid until it is taken over, by row and field: rows come and go from the page. */
export class EntryDrafts {
  private readonly rows = new WeakMap<Data, WritableSignal<Drafts>>();
  /** The rows with a text that could not be understood. */
  readonly wrong = signal<ReadonlyMap<Data, { field: string; complaint: string }>>(new Map());

  of(row: Data): Signal<Drafts> {
    return this.known(row).asReadonly();
  }

  /** Keeps a text, or forgets it. */
  set(row: Data, field: string, draft?: Draft): void {
    const { [field]: before, ...others } = this.known(row)();
    this.known(row).set(draft ? { ...others, [field]: draft } : others);
    if (before?.complaint || draft?.complaint) this.complain(row);
  }

  private complain(row: Data): void {
    const [field, draft] = Object.entries(this.known(row)()).find(([, { complaint }]) => complaint) ?? [];
    const wrong = new Map(this.wrong());
    if (draft) wrong.set(bare(row), { field: field!, complaint: draft.complaint! });
    else wrong.delete(bare(row));
    this.wrong.set(wrong);
  }

  private known(row: Data): WritableSignal<Drafts> {
    let drafts = this.rows.get(bare(row));
    if (!drafts) this.rows.set(bare(row), (drafts = signal<Drafts>({})));
    return drafts;
  }
}
