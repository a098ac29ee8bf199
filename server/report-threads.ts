import { availableParallelism, totalmem } from 'node:os';
import { Worker } from 'node:worker_threads';
import type { Data } from '../src/app/kit/data.ts';
import { type Context, Refusal } from './context.ts';

/** One report or print, with all that its thread has to know. */
export interface Job {
  /** The book. */
  file: string;
  operation: string;
  body: Data;
  caller: Context['caller'];
  /** The folder for printed files. */
  files: string;
}

/** What comes back: the reply as the client gets it, or why there is none. */
export type Outcome = { reply: Uint8Array } | { refused: string } | { failed: string };

export const tooLarge = 'There is too much to show at once. Choose a shorter period.';

/** A thread keeps the memory that it once took. One that made so many bytes ends, and another begins. */
const mostKept = 10_000_000;

/** Threads that make reports. Each makes one at a time; who comes when all are busy waits for the next one to be free. */
export class ReportThreads {
  private readonly most = Math.max(2, Math.min(4, availableParallelism() - 1));
  private readonly idle: Worker[] = [];
  private readonly waiting: ((thread: Worker) => void)[] = [];
  /** All threads, with whoever waits for the outcome of what a thread makes. */
  private readonly all = new Map<Worker, (outcome: Outcome) => void>();

  async run(job: Job): Promise<Uint8Array> {
    const thread = await this.free();
    const outcome = await new Promise<Outcome>((resolve) => {
      this.all.set(thread, resolve);
      thread.postMessage(job);
    });
    if ('reply' in outcome && outcome.reply.byteLength > mostKept) {
      this.all.delete(thread);
      void thread.terminate();
    }
    this.release(thread);
    if ('refused' in outcome) throw new Refusal(outcome.refused);
    if ('failed' in outcome) throw new Error(outcome.failed);
    return outcome.reply;
  }

  /** Gets one thread ready, so that the first report need not wait for it. */
  warm(): void {
    if (!this.all.size) this.idle.push(this.start());
  }

  async close(): Promise<void> {
    await Promise.all([...this.all.keys()].map((thread) => thread.terminate()));
  }

  private free(): Promise<Worker> {
    const known = this.idle.pop() ?? (this.all.size < this.most ? this.start() : undefined);
    return known ? Promise.resolve(known) : new Promise((resolve) => this.waiting.push(resolve));
  }

  private start(): Worker {
    const thread = new Worker(new URL('report-thread.ts', import.meta.url), {
      execArgv: [],
      // All of them together leave half of the machine to the server and to others.
      resourceLimits: { maxOldGenerationSizeMb: Math.min(2048, Math.round(totalmem() / 2 ** 21 / this.most)) },
    });
    this.all.set(thread, () => undefined);
    // A thread that ends, whatever the reason, leaves no report without an answer.
    const end = (outcome: Outcome) => {
      this.all.get(thread)?.(outcome);
      this.all.delete(thread);
      const at = this.idle.indexOf(thread);
      if (at >= 0) this.idle.splice(at, 1);
    };
    thread.on('message', (outcome: Outcome) => this.all.get(thread)?.(outcome));
    thread.on('error', (failure: Error & { code?: string }) =>
      end(failure.code === 'ERR_WORKER_OUT_OF_MEMORY' ? { refused: tooLarge } : { failed: String(failure.stack) }),
    );
    thread.on('exit', () => end({ failed: 'The thread ended.' }));
    return thread;
  }

  private release(thread: Worker): void {
    const able = this.all.has(thread) ? thread : undefined;
    const next = this.waiting.shift();
    if (next) next(able ?? this.start());
    else if (able) this.idle.push(able);
    else this.warm();
  }
}
