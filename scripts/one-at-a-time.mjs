// Lets one process at a time install packages or build in this folder. Runs on the machine's own Node, before anything is there.
import { linkSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';

/** Holds the number of the process that is at work. It lies where neither an installation nor a build clears away. */
const mark = '.angular/at-work';

/** The process that is at work. Nothing where it has ended, though its mark may still lie there. */
function whoIsAtWork() {
  try {
    const id = Number(readFileSync(mark, 'utf8'));
    process.kill(id, 0);
    return id;
  } catch (failure) {
    // Of another user's process nobody can ask more than whether it is there.
    return failure.code === 'EPERM' ? 'of another user' : undefined;
  }
}

/** Puts the mark there, unless somebody else's is. It is written beside its place first, so that nobody reads half of it. */
function begins() {
  const own = `${mark}-${process.pid}`;
  writeFileSync(own, String(process.pid));
  try {
    linkSync(own, mark);
    return true;
  } catch (failure) {
    if (failure.code !== 'EEXIST') throw failure;
    return false;
  } finally {
    rmSync(own);
  }
}

/** Does something while no other process does such work here. Whoever comes second reads for whom he waits. */
export async function oneAtATime(work) {
  mkdirSync('.angular', { recursive: true });
  let told = false;
  while (!begins()) {
    const other = whoIsAtWork();
    if (!other) {
      rmSync(mark, { force: true });
      continue;
    }
    if (!told) console.log(`Process ${other} installs or builds in this folder. Waiting until it has ended …`);
    told = true;
    await new Promise((resolve) => setTimeout(resolve, 200));
  }
  try {
    return await work();
  } finally {
    rmSync(mark, { force: true });
  }
}
