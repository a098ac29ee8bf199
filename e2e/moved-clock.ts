// Each process that the journeys start loads this first; see playwright.config.ts.
import { moveClock } from './clock.ts';

moveClock(Number(process.env.CLOCK_MOVED_BY));
