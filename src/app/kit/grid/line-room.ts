import { afterNextRender, DestroyRef, type ElementRef, inject, type Signal, signal } from '@angular/core';

/** How high the lines of a scrolling table are, and how many of them it can show. */
export function lineRoom(view: Signal<ElementRef<HTMLElement>>) {
  const height = signal(27);
  const count = signal(40);
  /** Changes whenever the table gets another width, or its lines another height. */
  const size = signal('');
  /** The screen is a phone's, as in the stylesheets. */
  const isNarrow = () => matchMedia('(max-width: 599px)').matches;
  const narrow = signal(isNarrow());

  const destroyed = inject(DestroyRef);
  afterNextRender(() => {
    const element = view().nativeElement;
    // Rows are higher where fingers touch them, which may change with the window.
    const measure = () => {
      const before = height();
      height.set(parseFloat(getComputedStyle(element).getPropertyValue('--row')) || 27);
      count.set(Math.ceil(element.clientHeight / height()));
      size.set(`${element.clientWidth} ${height()}`);
      narrow.set(isNarrow());
      // The same lines stay in sight.
      if (height() !== before) element.scrollTop *= height() / before;
    };
    measure();
    const resized = new ResizeObserver(measure);
    resized.observe(element);
    destroyed.onDestroy(() => resized.disconnect());
  });

  return {
    height,
    count,
    size,
    narrow,
    /** Scrolls as far as needed for a line to be seen between the table's head and its sums. */
    reveal(top: number, high = height()): void {
      const element = view().nativeElement;
      const fixed = [...element.querySelectorAll<HTMLElement>('.fixed')];
      const covered = fixed.reduce((sum, part) => sum + part.offsetHeight, 0);
      const room = element.clientHeight - covered - high;
      if (top < element.scrollTop) element.scrollTop = top;
      else if (top > element.scrollTop + room) element.scrollTop = top - room;
    },
  };
}
