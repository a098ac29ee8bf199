/**
 * Moves the clock by so many milliseconds, in a process or in a page. A page gets this function as a text, so it needs nothing from
 * around it.
 */
export function moveClock(time: number): void {
  const { now } = Date;
  globalThis.Date = new Proxy(Date, {
    construct: (date, given) => Reflect.construct(date, given.length ? given : [now() + time]),
  });
  Date.now = () => now() + time;
}
