import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';

/** How much more than was needed after the last collection may be held, in bytes, and how often somebody looks, in milliseconds. */
const [most, pause] = [64 * 1024 * 1024, 5_000];

setFlagsFromString('--expose-gc');
const collect = runInNewContext('gc') as (how: object) => void;

/**
 * Gives back to the machine what many or large requests took, from now on. By itself the process would keep that memory until it
 * needs more, which in a quiet shop is never. Others wait for less than a tenth of a second, once after each such flood.
 */
export function giveBackMemory(): NodeJS.Timeout {
  let needed = process.memoryUsage.rss();
  const look = () => {
    if (process.memoryUsage.rss() < needed + most) return;
    collect({ type: 'major', flavor: 'last-resort' });
    needed = process.memoryUsage.rss();
  };
  return setInterval(look, pause).unref();
}
