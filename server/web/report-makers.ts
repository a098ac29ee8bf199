import { type ChildProcess, fork } from 'node:child_process';
import { availableParallelism, totalmem } from 'node:os';
import { Readable } from 'node:stream';
import type { Data } from '../../src/app/kit/data.ts';
import { type Context, Refusal } from '../basics/context.ts';
import type { Packing } from './packing.ts';

/** One report or print, with all that its maker has to know. */
export interface Job {
  /** The book. */
  file: string;
  operation: string;
  body: Data;
  caller: Context['caller'];
  /** The folder for printed files. */
  files: string;
  /** How the reply is to be packed, whatever its size. */
  packing?: Packing;
}

/** What comes back: how many bytes the reply has, which come by a pipe of their own, or why there is none. */
export type Outcome = { bytes: number } | { refused: string } | { failed: string };

/** The pipe by which replies come. */
export const pipe = 4;

export const tooLarge = 'There is too much to show at once. Choose a shorter period.';

/** A process that makes nothing at the moment. */
const nobody = (): void => undefined;

/**
 * Processes that make reports. Each makes one at a time; who comes when all are busy waits for the next one to be free. One
 * that runs out of memory takes nobody along.
 */
export class ReportMakers {
  private readonly most: number;
  private readonly memory: number;
  private readonly idle: ChildProcess[] = [];
  private readonly waiting: ((maker: ChildProcess) => void)[] = [];
  /** All processes, with whoever waits for the outcome of what one makes. */
  private readonly all = new Map<ChildProcess, (outcome: Outcome) => void>();

  /** All of them together leave half of the machine to the server and to others. `memory` is what each may take, in MB. */
  constructor(memory?: number) {
    this.most = Math.max(2, Math.min(4, availableParallelism() - 1));
    this.memory = memory ?? Math.min(2048, Math.round(totalmem() / 2 ** 21 / this.most));
  }

  /**
   * Answers the reply as the client gets it, packed if the job says so. It stays in its parts: putting many together would hold
   * everybody up. Whoever has left his page meanwhile needs none, and others wait for its maker.
   */
  async run(job: Job, left?: AbortSignal): Promise<Readable> {
    const maker = await this.free();
    if (left?.aborted) {
      this.release(maker);
      throw new Refusal('Nobody waits for this any more.');
    }
    const end = () => maker.kill();
    left?.addEventListener('abort', end);
    const parts: Buffer[] = [];
    const outcome = await new Promise<Outcome>((resolve) => {
      let [due, come] = [Infinity, 0];
      const reply = maker.stdio[pipe] as Readable;
      // Nothing stays that holds the job, however it ends.
      const settle = (outcome: Outcome) => {
        reply.off('data', take);
        if (this.all.has(maker)) this.all.set(maker, nobody);
        resolve(outcome);
      };
      const isWhole = () => come >= due && settle({ bytes: due });
      const take = (part: Buffer) => {
        parts.push(part);
        come += part.length;
        isWhole();
      };
      reply.on('data', take);
      this.all.set(maker, (outcome) => {
        if (!('bytes' in outcome)) return settle(outcome);
        due = outcome.bytes;
        isWhole();
      });
      maker.send(job, (failure) => failure && settle({ failed: String(failure.stack) }));
    });
    left?.removeEventListener('abort', end);
    this.release(maker);
    if ('refused' in outcome) throw new Refusal(outcome.refused);
    if ('failed' in outcome) throw new Error(outcome.failed);
    return Readable.from(parts);
  }

  /** Gets one process ready, so that the first report need not wait for it. */
  warm(): void {
    if (!this.all.size) this.idle.push(this.start());
  }

  async close(): Promise<void> {
    const ended = [...this.all.keys()].map((maker) => new Promise((resolve) => maker.once('exit', resolve)));
    for (const maker of this.all.keys()) maker.kill();
    await Promise.all(ended);
  }

  private free(): Promise<ChildProcess> {
    const known = this.idle.pop() ?? (this.all.size < this.most ? this.start() : undefined);
    return known ? Promise.resolve(known) : new Promise((resolve) => this.waiting.push(resolve));
  }

  private start(): ChildProcess {
    const maker = fork(new URL('report-maker.ts', import.meta.url), {
      execArgv: [`--max-old-space-size=${this.memory}`],
      // Whatever a shop has to know comes back as an outcome.
      stdio: ['ignore', 'ignore', 'ignore', 'ipc', 'pipe'],
    });
    this.all.set(maker, nobody);
    maker.on('message', (outcome: Outcome) => this.all.get(maker)?.(outcome));
    // One that ends, whatever the reason, leaves no report without an answer.
    const end = (outcome: Outcome) => {
      this.all.get(maker)?.(outcome);
      this.all.delete(maker);
      const at = this.idle.indexOf(maker);
      if (at >= 0) this.idle.splice(at, 1);
    };
    maker.on('error', (failure) => end({ failed: String(failure.stack) }));
    // A fault in the program ends it with 1. Otherwise it had no memory left, or the machine had none.
    maker.on('exit', (code) => end(code === 1 ? { failed: 'The process ended.' } : { refused: tooLarge }));
    return maker;
  }

  private release(maker: ChildProcess): void {
    const able = this.all.has(maker) ? maker : undefined;
    const next = this.waiting.shift();
    if (next) next(able ?? this.start());
    else if (able) this.idle.push(able);
    else this.warm();
  }
}
