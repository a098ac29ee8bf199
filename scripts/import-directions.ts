import type { Rule } from 'eslint';
import { readFileSync } from 'node:fs';
import { dirname, join, relative } from 'node:path';

/** Folders of the client, from the lowest up: a file imports from its own folder and from those before it. */
const layers = ['kit', 'core', 'shared', 'layout', 'main'];
const root = join(import.meta.dirname, '..');

interface Place {
  layer: number;
  /** The area under main, such as "masters". */
  area: string | undefined;
}

function place(file: string): Place | undefined {
  const [, folder, area] = /^src[\\/]app[\\/](\w+)[\\/]([\w-]+)/.exec(relative(root, file)) ?? [];
  const layer = layers.indexOf(folder ?? '');
  return layer < 0 ? undefined : { layer, area: folder === 'main' ? area : undefined };
}

const within = (folder: string, file: string): boolean => file.startsWith(join(root, folder, '/'));

/**
 * Folders of the server, from the ground up. A file imports from its own folder and from lower floors. Neighbours on one floor
 * never import each other.
 */
const floors = [
  ['basics'],
  ['people', 'steps'],
  ['masters/business'],
  ['masters/goods'],
  ['masters/parties'],
  ['vouchers/record'],
  ['vouchers/stock'],
  ['vouchers/batches', 'vouchers/money'],
  ['vouchers/earlier'],
  ['vouchers/prices'],
  ['vouchers/form'],
  ['vouchers/checks', 'vouchers/entry'],
  ['vouchers/saving'],
  ['merging', 'reports/shared'],
  ['reports/stock'],
  ['reports/accounts'],
  ['reports/gst', 'reports/trade'],
  ['reports'],
  ['print'],
  ['operations/masters', 'operations/vouchers'],
  ['operations/reports'],
  ['operations'],
  ['seed'],
  ['books.ts'],
  ['web'],
  ['testing', 'main.ts'],
];
const floorOf = (file: string): number => {
  const way = relative(join(root, 'server'), file);
  return floors.findIndex((folders) => folders.includes(way) || folders.includes(dirname(way)));
};
/** Whether a file of the server imports from its own floor or from above. Tests may use all of the house. */
const climbs = (file: string, target: string): boolean =>
  !/\.spec\.ts$/.test(file) &&
  floorOf(file) >= 0 &&
  dirname(file) !== dirname(target) &&
  floorOf(target) >= floorOf(file);

const importsOf = (file: string): string[] =>
  [...readFileSync(file, 'utf8').matchAll(/^(?:import|export) [^;]*?from '(\.[^']+)'/gm)].map(([, source = '']) =>
    join(dirname(file), source),
  );

/** Whether a file leads to another one through files of its folder. Circles can't be larger: folders stand on each other. */
function leadsTo(file: string, end: string, seen = new Set<string>()): boolean {
  if (file === end) return true;
  if (seen.has(file) || dirname(file) !== dirname(end)) return false;
  seen.add(file);
  return importsOf(file).some((next) => leadsTo(next, end, seen));
}

/** Answers the framework package that a file brings along, itself or through the files it imports. */
function framework(file: string, seen = new Set<string>()): string | undefined {
  if (seen.has(file)) return undefined;
  seen.add(file);
  const imports = readFileSync(file, 'utf8').matchAll(/^(?:import|export) (?!type )[^;]*?from '([^']+)'/gm);
  for (const [, source = ''] of imports) {
    if (source.startsWith('@angular/')) return source;
    const found = source.startsWith('.') ? framework(join(dirname(file), source), seen) : undefined;
    if (found) return found;
  }
  return undefined;
}

function problem(file: string, source: string, kind: 'value' | 'type' | 'lazy'): string | undefined {
  if (!source.startsWith('.')) return undefined;
  if (!/\.\w+$/.test(source)) return 'Write the ending: Node runs this file as it stands.';
  const target = join(dirname(file), source);
  if (
    within('server/steps', file) &&
    !/(update|spec)\.ts$/.test(file) &&
    kind !== 'type' &&
    !within('server/steps', target)
  )
    return 'A step keeps its own rules: what it calls here may do something else next month.';
  if (within('server', file) && within('server', target) && climbs(file, target))
    return 'Folders of the server stand on each other: see `floors` in scripts/import-directions.ts.';
  if (within('server', file) && leadsTo(target, file))
    return 'These files need each other. Move what both use to a file below them, types too.';
  if (within('server', file))
    return within('src', target) && kind !== 'type' && framework(target)
      ? 'The server may use only files that bring no framework along.'
      : undefined;
  if (within('src', file) && !within('src', target)) return 'The client imports nothing from outside src.';

  const [from, to] = [place(file), place(target)];
  if (!from || !to || (kind === 'lazy' && file.endsWith('routes.ts'))) return undefined;
  if (to.layer > from.layer) return `Imports point one way: ${layers.toReversed().join(' → ')}.`;
  if (from.area !== to.area && from.layer === to.layer)
    return 'Areas never import each other: move what both need to shared.';
  return undefined;
}

/** Lint rule: who may import whom. Only route tables point back, by lazy import. */
export const importDirections: Rule.RuleModule = {
  create(context) {
    const check = (node: any, kind: 'value' | 'type' | 'lazy') => {
      const source = node.source?.value;
      const message = typeof source === 'string' && problem(context.filename, source, kind);
      if (message) context.report({ node: node.source, message });
    };
    const declaration = (node: any) => check(node, (node.importKind ?? node.exportKind) === 'type' ? 'type' : 'value');
    return {
      ImportDeclaration: declaration,
      ExportNamedDeclaration: declaration,
      ExportAllDeclaration: declaration,
      ImportExpression: (node) => check(node, 'lazy'),
      TSImportType: (node: Rule.Node) => check(node, 'type'),
    };
  },
};
