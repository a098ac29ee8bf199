// Each process that the tests start loads this first; see same-day.ts.
import { moveClock } from './clock.ts';

moveClock(Number(process.env.CLOCK_MOVED_BY));
