import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { DatabaseSync } from 'node:sqlite';
import type { Data } from '../../../src/app/kit/data.ts';
import { keepFile } from '../../basics/files.ts';
import { photographOwner } from '../../masters/goods/batches.ts';
import type { Request } from './request.ts';

/** The files in which photographs of a book lie already, by the id of the photograph. */
const kept = new WeakMap<DatabaseSync, Map<unknown, string>>();

/** Finds the address of a batch's newest photograph. Photographs are large: each is read and written once, not with every report. */
export function photographsOf({ context }: Request): (batchID: unknown) => string {
  const { database, files, store } = context;
  const own = kept.get(database) ?? new Map<unknown, string>();
  kept.set(database, own);
  const newest = database
    .prepare("SELECT name, max(id) AS id FROM records WHERE kind = 'Document' GROUP BY name")
    .all();
  const photographs = new Map(newest.map(({ name, id }) => [name, id]));

  const write = (id: unknown): string => {
    const { Picture }: Data = store.get('Document', id)!;
    const [, type, content] = /^data:image\/(\w+);base64,(.*)$/.exec(Picture)!;
    const name = keepFile(context, `photograph.${type}`, Buffer.from(content, 'base64'));
    own.set(id, name);
    return name;
  };
  return (batchID) => {
    const id = photographs.get(photographOwner(batchID));
    if (!id) return '';
    const name = own.get(id);
    // Files are removed after a day.
    return `Files/${name && existsSync(join(files, name)) ? name : write(id)}`;
  };
}
