import { performance } from 'node:perf_hooks';
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';

/** How much more than was needed after the last collection may be held, in bytes, and how often somebody looks, in milliseconds. */
const [most, pause] = [64 * 1024 * 1024, 3_000];

setFlagsFromString('--expose-gc');
const collect = runInNewContext('gc') as (how: object) => void;

/** Gives back to the machine all that is no longer needed. The process does nothing else meanwhile. */
export const giveBackNow = (): void => collect({ type: 'major', flavor: 'last-resort' });

/**
 * Gives back to the machine what many or large requests took, from now on. By itself the process would keep that memory until it
 * needs more, which in a quiet shop is never. Others wait for less than a tenth of a second, once after each such flood.
 */
export function giveBackMemory(): NodeJS.Timeout {
  let needed = process.memoryUsage.rss();
  let before = performance.eventLoopUtilization();
  const look = () => {
    const { utilization } = performance.eventLoopUtilization(before);
    before = performance.eventLoopUtilization();
    // What is being worked with now would be taken for what is always needed.
    if (utilization > 0.3 || process.memoryUsage.rss() < needed + most) return;
    giveBackNow();
    needed = process.memoryUsage.rss();
  };
  return setInterval(look, pause).unref();
}
