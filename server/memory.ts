import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';

/** How long nothing large must have passed before its memory is given back, in milliseconds. */
const calm = 5_000;

setFlagsFromString('--expose-gc');
const collect = runInNewContext('gc') as (how: object) => void;
let waiting: NodeJS.Timeout | undefined;

/**
 * To be called when something large has passed. By itself the process would keep that memory until it needs more, which in a
 * quiet shop is never. Others wait for less than a tenth of a second, once, when there is calm.
 */
export function giveBackMemory(): void {
  waiting ??= setTimeout(() => {
    waiting = undefined;
    collect({ type: 'major', flavor: 'last-resort' });
  }, calm).unref();
  waiting.refresh();
}
