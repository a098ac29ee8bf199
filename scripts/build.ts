// Builds the client into dist when a source changed since the last build.
import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, globSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { readFile, writeFile } from 'node:fs/promises';
import { promisify } from 'node:util';
import { brotliCompress, gzip } from 'node:zlib';
import { oneAtATime } from './one-at-a-time.mjs';

const stamp = 'dist/.sources';
/** A server may be giving out `dist`: browsers keep its files for ever, so none may be there half written. */
const fresh = '.angular/client';
const inputs = [
  'scripts/build.ts',
  'src/**/*',
  'public/**/*',
  'angular.json',
  'package-lock.json',
  'tsconfig.json',
  'tsconfig.app.json',
];

const hash = createHash('sha1');
for (const entry of globSync(inputs, { withFileTypes: true }).filter((entry) => entry.isFile())) {
  const file = `${entry.parentPath}/${entry.name}`;
  if (!file.endsWith('.spec.ts')) hash.update(file).update(readFileSync(file));
}
const sources = hash.digest('hex');

/** Builds, unless somebody else has done so while this process waited for its turn. */
async function build(): Promise<void> {
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === sources) return;
  console.log('Building the client …');
  const built = spawnSync(process.execPath, ['node_modules/@angular/cli/bin/ng.js', 'build'], { encoding: 'utf8' });
  if (built.status !== 0) {
    console.error(built.stdout + built.stderr);
    process.exit(1);
  }
  // The server sends these to every browser that can unpack them.
  const pack = async (file: string) => {
    const content = await readFile(file);
    await writeFile(`${file}.br`, await promisify(brotliCompress)(content));
    await writeFile(`${file}.gz`, await promisify(gzip)(content));
  };
  await Promise.all(globSync(`${fresh}/**/*.{js,mjs,css,html,svg,wasm}`).map(pack));
  writeFileSync(`${fresh}/.sources`, sources);
  await swapIn();
}

/** On Windows a virus scanner reads new files as soon as they are there, and meanwhile nobody can move their folder. */
async function swapIn(): Promise<void> {
  for (let second = 0; ; second++)
    try {
      rmSync('dist', { recursive: true, force: true });
      return renameSync(fresh, 'dist');
    } catch (failure) {
      if (second === 20) throw failure;
      await new Promise((resolve) => setTimeout(resolve, 1000));
    }
}

await oneAtATime(build);
