import {
  afterNextRender,
  ApplicationRef,
  computed,
  DestroyRef,
  DOCUMENT,
  type ElementRef,
  inject,
  type Signal,
  signal,
} from '@angular/core';
import type { Data } from '../data.ts';
import type { EntryLine } from './entry-lines.ts';
import { lineRoom } from './line-room.ts';

/** Lines that are drawn beyond each edge, so that scrolling and Tab find them there. */
const beyond = 6;
/** Up to so many lines the browser's own search finds everything; drawing more would take too long. */
const mostToFind = 1000;

interface Table {
  view: Signal<ElementRef<HTMLElement>>;
  lines: Signal<readonly EntryLine[]>;
  /** Rows that never leave the page: the one in hand keeps its text and cursor, and commands look for wrong ones. */
  kept: Signal<ReadonlySet<Data | undefined>>;
  /** Leads to the filter row, if there is one. */
  find: () => boolean;
}

/** The window onto the rows of an entry grid: only those in view are drawn, however many there are. */
export function entryWindow({ view, lines, kept, find }: Table) {
  const room = lineRoom(view);
  const { height, count } = room;
  const first = signal(0);
  const everything = signal(false);
  /** How far the table has to be scrolled once its new lines are drawn; before, the browser would not go so far. */
  let owed = 0;

  const near = computed((): readonly EntryLine[] => {
    const all = lines();
    if (everything()) return all;
    const start = Math.max(0, Math.min(first(), all.length - count()) - beyond);
    return all.slice(start, first() + count() + beyond);
  });
  const drawn = computed((): ReadonlySet<EntryLine> => {
    const inView = near();
    const start = inView[0]?.at ?? 0;
    const end = start + inView.length;
    const apart = lines().filter(({ at, row }) => (at < start || at >= end) && kept().has(row));
    // A set, because Angular moves the nodes of a list that is an array in another order, and a moved one loses the focus.
    return new Set([...apart.filter(({ at }) => at < start), ...inView, ...apart.filter(({ at }) => at >= end)]);
  });

  const follow = () => first.set(Math.floor(view().nativeElement.scrollTop / height()));

  const application = inject(ApplicationRef);
  const window = inject(DOCUMENT).defaultView!;
  const destroyed = inject(DestroyRef);
  afterNextRender(() => {
    view().nativeElement.addEventListener('scroll', follow, { passive: true });
    const ended = new AbortController();
    destroyed.onDestroy(() => ended.abort());
    const on = <Name extends keyof WindowEventMap>(name: Name, hear: (event: WindowEventMap[Name]) => void) =>
      window.addEventListener(name, hear, { signal: ended.signal });
    const drawAll = () => {
      everything.set(true);
      application.tick();
    };
    on('beforeprint', drawAll);
    on('afterprint', () => everything.set(false));
    on('pointerdown', () => everything.set(false));
    on('keydown', (event) => {
      const finds = (event.ctrlKey || event.metaKey) && event.key === 'f';
      // The search goes on until the person comes back to the page.
      if (!finds) return event.ctrlKey || event.metaKey || everything.set(false);
      if (!view().nativeElement.checkVisibility() || view().nativeElement.closest('[inert]')) return;
      if (lines().length > mostToFind && find()) event.preventDefault();
      else drawAll();
    });
  });

  return {
    near,
    drawn,
    count,
    /** Scrolls to a line, no farther than needed; it is drawn with the next redraw. */
    reveal(at: number): void {
      room.reveal(at * height());
      follow();
    },
    shows: (at: number) => at >= first() && at < first() + count(),
    /** So many lines came above the ones in view, or went: those stay where they are. */
    shift(by: number): void {
      first.update((line) => Math.max(0, line + by));
      owed += by * height();
    },
    /** Does what had to wait for the new lines. */
    settle(): void {
      if (owed) view().nativeElement.scrollTop += owed;
      owed = 0;
    },
  };
}
