// Packs a file in a thread of its own; see `archiveBeside`. Parts are answered in their order, and the end with the file.
import { archive } from './archive.ts';

const own = archive();

addEventListener('message', ({ data: [name, part] }: MessageEvent<[name?: string, part?: Uint8Array<ArrayBuffer>]>) => {
  const done = name ? own.write(name, part!) : own.end();
  // The page hears of errors here, but not of promises that fail.
  done.then((reply) => postMessage(reply), reportError);
});
