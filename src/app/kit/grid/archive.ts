import { Zip, type ZipInputFile } from 'fflate';

/** Makes a ZIP file. Its files are written one after the other, each part by part. */
export interface Archive {
  /** Goes on with a file, or begins it. Ends when the part is packed. */
  write(name: string, part: Uint8Array<ArrayBuffer>): Promise<void>;
  end(): Promise<Blob>;
}

/** The browser packs in the same way, with ten bytes in front and eight behind: a check sum and how long the file was. */
const [front, behind] = [10, 8];

/** Packs where it is called. */
export function archive(): Archive {
  const parts: BlobPart[] = [];
  const zip = new Zip((failure, part) => {
    if (failure) throw failure;
    parts.push(part as Uint8Array<ArrayBuffer>);
  });
  let open: { name: string; writer: WritableStreamDefaultWriter; packed: Promise<ArrayBuffer> } | undefined;

  const begin = (name: string) => {
    const { readable, writable } = new CompressionStream('gzip');
    return { name, writer: writable.getWriter(), packed: new Response(readable).arrayBuffer() };
  };
  const close = async () => {
    if (!open) return;
    const [packed] = await Promise.all([open.packed, open.writer.close()]);
    const tail = new DataView(packed, packed.byteLength - behind);
    const file = {
      filename: open.name,
      compression: 8,
      crc: tail.getUint32(0, true),
      size: tail.getUint32(4, true),
    } as ZipInputFile;
    zip.add(file);
    file.ondata!(null, new Uint8Array(packed, front, packed.byteLength - front - behind), true);
  };

  // Whoever writes need not wait for the part before.
  let before: Promise<unknown> = Promise.resolve();
  const inTurn = <T>(task: () => Promise<T>): Promise<T> => {
    const done = before.then(task);
    before = done;
    return done;
  };

  return {
    write: (name, part) =>
      inTurn(async () => {
        if (open?.name !== name) {
          await close();
          open = begin(name);
        }
        await open.writer.write(part);
      }),
    end: () =>
      inTurn(async () => {
        await close();
        zip.end();
        return new Blob(parts);
      }),
  };
}
