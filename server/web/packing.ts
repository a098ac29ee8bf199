import { promisify } from 'node:util';
import { gzip, gzipSync, zstdCompress, zstdCompressSync } from 'node:zlib';

/** How replies can be packed, the best way first. Browsers name the same ways in their requests. */
const ways = {
  zstd: { now: zstdCompressSync, aside: promisify(zstdCompress) },
  gzip: { now: gzipSync, aside: promisify(gzip) },
};

export type Packing = keyof typeof ways;

/** From so many characters on, a packed reply saves more time on the line than packing takes. */
export const worthPacking = 2_000;

/** The best way that the sender of a request can unpack. He names those that he knows, and may exclude one by "q=0". */
export function packingFor(accepted = ''): Packing | undefined {
  const known = accepted.split(',').flatMap((one) => {
    const [name, ...limits] = one.toLowerCase().split(';');
    return limits.some((limit) => /^\s*q\s*=\s*0(\.0*)?\s*$/.test(limit)) ? [] : [name.trim()];
  });
  return (Object.keys(ways) as Packing[]).find((way) => known.includes(way));
}

/** Packs while the whole process waits: for one that has nothing else to do. */
export const packNow = (packing: Packing, bytes: Buffer): Buffer => ways[packing].now(bytes);

/** Packs while others are served. */
export const packAside = (packing: Packing, text: string): Promise<Buffer> => ways[packing].aside(text);
