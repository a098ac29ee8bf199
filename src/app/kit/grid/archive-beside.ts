import type { Archive } from './archive.ts';

/** Packs in a thread of its own, so that the page can write on meanwhile. It lasts until it is stopped. */
export function archiveBeside(): Archive & { stop(): void } {
  const worker = new Worker(new URL('./archive.worker.ts', import.meta.url), { type: 'module' });
  const waiting: { resolve: (reply: any) => void; reject: (failure: unknown) => void }[] = [];
  worker.onmessage = ({ data }) => waiting.shift()!.resolve(data);
  worker.onerror = ({ message }) => {
    // There is no message where the thread did not even start. This one reads as those of browsers do for a missing part.
    const failure = new Error(
      message ? `The file could not be packed. ${message}` : 'The module that packs files could not be imported.',
    );
    for (const { reject } of waiting.splice(0)) reject(failure);
  };
  const ask = <T>(message: unknown[], given: Transferable[] = []) =>
    new Promise<T>((resolve, reject) => {
      waiting.push({ resolve, reject });
      worker.postMessage(message, given);
    });
  return {
    write: (name, part) => ask([name, part], [part.buffer]),
    end: () => ask([]),
    stop: () => worker.terminate(),
  };
}
