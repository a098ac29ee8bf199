import { afterNextRender, afterRenderEffect, computed, type ElementRef, type Signal, signal } from '@angular/core';
import { lineRoom } from './line-room.ts';
import type { Column } from './column.ts';
import type { Plan } from './plan.ts';
import type { Paint } from './report-grid.ts';
import type { Line } from './report-rows.ts';
import { lineAt, measure, topsOf } from './wrap.ts';

/** Lines that are drawn beyond each edge, so that scrolling finds them there. */
const beyond = 6;
/**
 * New lines are drawn so many at a time. Each drawing costs as much as ten lines, whatever it brings: most steps of a wheel
 * and most frames of a swipe need none.
 */
const block = 10;
/** Between two lines of a text that wraps, as in the stylesheet; and what a cell keeps beside its text. */
const textLine = 19;
const padding = 15;

interface Report {
  view: Signal<ElementRef<HTMLElement>>;
  lines: Signal<readonly Line[]>;
  plan: Signal<Plan>;
  /** Lines differ in height. */
  uneven: Signal<boolean>;
  /** Whether a column of check boxes stands before all others. */
  ticks: Signal<boolean>;
  paint: Signal<((column: Column, row: any) => Paint | undefined) | undefined>;
}

/** The window onto a report: only the lines in it are drawn, however many there are. */
export function reportWindow({ view, lines, plan, uneven, ticks, paint }: Report) {
  const room = lineRoom(view);
  const { height, count, size } = room;
  const first = signal(0);
  const start = computed(() => Math.max(0, Math.min(first() - beyond, lines().length - 1)));
  /** The nodes of lines that left the window are filled with those that came: new ones would take three times as long. */
  const drawn = computed(() => {
    const most = block + count() + 2 * beyond;
    return lines()
      .slice(start(), first() + block + count() + beyond)
      .map((line, place) => ({ line, index: start() + place, nodes: (start() + place) % most }));
  });

  // The height of a wrapped text follows from the tracks as the browser laid them out.
  const tracks = signal('');
  const widthOf = computed(() => {
    // Letters are larger where fingers touch them, which may change with the window.
    size();
    return measure(view().nativeElement);
  });
  const tops = computed(() => {
    if (!uneven() || !tracks()) return undefined;
    const rooms = tracks()
      .split(' ')
      .map((track) => parseFloat(track) - padding);
    return topsOf(lines(), plan().places, {
      height: height(),
      step: textLine,
      widthOf: widthOf(),
      paint: paint(),
      rooms: ticks() ? rooms.slice(1) : rooms,
    });
  });
  const topOf = (line: number): number => tops()?.[line] ?? line * height();

  afterRenderEffect({
    read: () => {
      if (!uneven() || !plan() || !size()) return;
      tracks.set(getComputedStyle(view().nativeElement.querySelector('.top [role=row]')!).gridTemplateColumns);
    },
  });

  const follow = () => {
    const { scrollTop } = view().nativeElement;
    const known = tops();
    const top = known ? lineAt(known, scrollTop) : Math.floor(scrollTop / height());
    first.set(top - (top % block));
  };
  // A listener in the template would check the whole table at each event, also while the same lines stay in view.
  afterNextRender(() => view().nativeElement.addEventListener('scroll', follow, { passive: true }));

  return {
    start,
    drawn,
    count,
    narrow: room.narrow,
    size,
    topOf,
    /** Scrolls as far as needed for a line to be seen. */
    reveal: (line: number) => room.reveal(topOf(line), topOf(line + 1) - topOf(line)),
  };
}
