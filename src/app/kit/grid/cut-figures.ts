import { afterNextRender, afterRenderEffect, computed, type ElementRef, type Signal, signal } from '@angular/core';
import type { Place, Plan } from './plan.ts';

/** What an edge may take of a cell before its figure is cut: the room beside it. */
const spare = 7;

/** Words that are cut are known for such. */
const isFigure = ({ column: { kind = 'text' } }: Place) => !['text', 'flag', 'picture', 'button'].includes(kind);

/** Which of these places lie beyond an edge, or beneath a column that stays there, be it in part; and which cover others. */
function looksOf(places: readonly DOMRect[], staying: readonly DOMRect[], left: number, right: number): string[] {
  const covers = (one: DOMRect, other: DOMRect) =>
    one !== other && one.left < other.right - spare && one.right > other.left + spare;
  return places.map((place) => {
    if (staying.includes(place) && places.some((other) => covers(place, other))) return 'covers';
    const isBeyond = place.left < left - spare || place.right > right + spare;
    return isBeyond || staying.some((other) => covers(other, place)) ? 'cut' : '';
  });
}

/**
 * The places of a scrolling table, with marks on those that an edge or another column cuts. "48.00" that is cut reads as 48, or as
 * 8.00, so figures are not shown until there is room for them.
 */
export function cutFigures(view: Signal<ElementRef<HTMLElement>>, plan: Signal<Plan>, size: Signal<string>) {
  const looks = signal<readonly string[]>([], { equal: (one, other) => String(one) === String(other) });
  let measuredAt = 0;

  const measure = () => {
    const element = view().nativeElement;
    measuredAt = element.scrollLeft;
    const { left } = element.getBoundingClientRect();
    const heads = [...element.querySelectorAll<HTMLElement>('.top [role=columnheader][data-column]')];
    const places = heads.map((head) => head.getBoundingClientRect());
    const staying = places.filter((_, index) => heads[index].matches('.pinned'));
    looks.set(looksOf(places, staying, left, left + element.clientWidth));
  };

  // What the table learns of its own size may change its columns once more before they are on the screen.
  afterRenderEffect({ read: () => void (plan() && size() && requestAnimationFrame(measure)) });
  // Most scrolling leads up and down, and changes nothing here.
  afterNextRender(() => {
    const element = view().nativeElement;
    element.addEventListener('scroll', () => element.scrollLeft !== measuredAt && measure(), { passive: true });
  });

  return computed((): readonly Place[] => {
    const { places } = plan();
    return places.map((place, index) => {
      const look = looks()[index];
      return look && (look === 'covers' || isFigure(place)) ? { ...place, look: `${place.look} ${look}` } : place;
    });
  });
}
