// Installs the packages when they differ from the lock file. Runs on the machine's own Node, before anything is there.
import { execSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { oneAtATime } from './one-at-a-time.mjs';

const bringsNode = process.platform === 'linux' && process.arch === 'x64';
const [major, minor] = process.versions.node.split('.').map(Number);
if (!bringsNode && (major < 24 || (major === 24 && minor < 15))) {
  console.error(`On this kind of machine Node 24.15 or newer is needed. This is Node ${process.versions.node}.`);
  process.exit(1);
}

const packages = (file) => (existsSync(file) ? JSON.parse(readFileSync(file, 'utf8')).packages : {});

await oneAtATime(() => {
  const installed = packages('node_modules/.package-lock.json');
  const differs = ([path, { version, optional }]) =>
    path !== '' && (installed[path] ? installed[path].version !== version : !optional);
  if (!Object.entries(packages('package-lock.json')).some(differs)) return;
  console.log('Installing packages …');
  execSync('npm ci --include=dev --include=optional', { stdio: 'inherit' });
});
