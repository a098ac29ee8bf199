import { inject, InjectionToken } from '@angular/core';
import { Router } from '@angular/router';
import type { Data } from '../kit/data.ts';
import { Busy } from '../kit/busy.ts';
import { Messages } from '../kit/dialog/messages.ts';
import { bare, live } from '../kit/live.ts';
import type { Call } from './calls/call.ts';
import { refusal, type ReplyKind, sessionEnded } from './calls/reply.ts';
import { AppService } from './session/app-service.ts';

export interface AskOptions {
  /** False for searches and line calculations: the page is not covered and typing goes on. */
  cover?: boolean;
  /** How to read the reply where a screen reads it otherwise than the operation table says. */
  reply?: ReplyKind;
  /** The screen can't open without this reply: a lost one can be asked for again, and an ended session leads to sign-in. */
  opening?: boolean;
  /** Like `opening`, for dialogs and lists: a lost reply can be asked for again, but nothing leads away from other work. */
  needed?: boolean;
  /** The screen asks again as soon as somebody needs the reply: whoever types on without a look loses nothing. */
  later?: boolean;
  /** Takes the reason of a refusal or failure in place of the message box, and what the server sent along with it. */
  refused?: (reason: string, icon: 'warning' | 'error', reply?: Data) => unknown;
  /** Requests with the same name here overtake each other: only the newest one's reply counts. */
  latest?: string;
  /** Something is entered: without a reply for half a minute it counts as lost, and can be sent again. */
  stores?: boolean;
  /** The server does only once what comes with this key, so it is sent again when its reply gets lost. */
  key?: string;
  /** Whoever asks has a way of his own to ask again when the reply gets lost. */
  asksAgain?: boolean;
  /** Requests whose reply replaces the same record take turns; name that record or its owner. */
  turn?: object;
}

/** Nobody waits for the reply, and nobody is told when it gets lost. */
export const quietly: AskOptions = { cover: false, refused: () => undefined };

/** What the server asks before it does something that the person may not mean; undefined in any other reply. */
const questionIn = (reply: unknown): unknown => {
  const { AsksFirst, Message } = (reply ?? {}) as Data;
  return AsksFirst && Message;
};

/** The same call with a yes to a question. The server may have another one then. */
const agreeing = <Reply>(call: Call<Reply>, question: unknown): Call<Reply> => ({
  ...call,
  send: (more) => call.send({ ...more, Agreed: [question, ...((more?.Agreed as unknown[]) ?? [])] }),
});

/** Answers the server's reply, or undefined when it refused, could not be reached, or a newer request overtook this one. */
export type Ask = <Reply>(call: Call<Reply>, options?: AskOptions) => Promise<Reply | undefined>;

/** Nobody waits longer than this for something to be stored. */
const patience = 30_000;

const patiently = <Reply>(sent: Promise<Reply>): Promise<Reply> => {
  let alarm: ReturnType<typeof setTimeout>;
  const late = new Promise<never>((_, reject) => (alarm = setTimeout(() => reject(new Error('No reply')), patience)));
  return Promise.race([sent, late]).finally(() => clearTimeout(alarm));
};

/**
 * A lost connection is often back at once. Whoever types on without looking would type into the box that tells of it, so
 * what may be sent twice is tried again for some seconds first.
 */
const persistently = async <Reply>(send: () => Promise<Reply>): Promise<Reply> => {
  const end = performance.now() + 3000;
  for (let pause = 200; ; pause *= 2) {
    try {
      return await send();
    } catch (lost) {
      if (performance.now() + pause > end) throw lost;
    }
    await new Promise((resolve) => setTimeout(resolve, pause));
  }
};

const elsewhere = 'Do so in another window, for the same location, then go on here: what you typed stays.';
export const lostConnection = 'Unable to connect to server.';
/** What is sent again under its key is stored once. */
const mayBeStored = 'It may be saved already. Save again: nothing is stored twice.';

/**
 * The one way to call the server from a screen: `private readonly ask = inject(Ask)`. It covers the page while it waits,
 * says why something was refused, and leaves the screen as it was after any failure. Records arrive live.
 */
export const Ask = new InjectionToken<Ask>('ask', {
  factory: () => {
    const busy = inject(Busy);
    const messages = inject(Messages);
    const router = inject(Router);
    const session = inject(AppService);
    const newest = new Map<string, object>();
    const turns = new WeakMap<object, Promise<unknown>>();

    /** Sends the call, once more if its session ended and the person has begun another one elsewhere. */
    const send = async <Reply>(call: Call<Reply>, kind: ReplyKind, { key, asksAgain }: AskOptions): Promise<Reply> => {
      const once = () => call.send(key === undefined ? undefined : { TryKey: key });
      const reply = await ((call.repeats || key) && !asksAgain ? persistently(once) : once());
      return refusal(kind, reply) === sessionEnded && session.renew() ? once() : reply;
    };

    const isRecord = (reply: unknown): reply is object => reply !== null && typeof reply === 'object';

    /** Sends the call after those that were asked before it for the same record, whatever became of them. */
    const inTurn = <Reply>(sending: () => Promise<Reply>, owner: object | undefined): Promise<Reply> => {
      if (!owner) return sending();
      const key = bare(owner);
      const sent = (turns.get(key) ?? Promise.resolve()).then(sending);
      turns.set(
        key,
        sent.catch(() => undefined),
      );
      return sent;
    };

    /** Nobody can work on a screen that is half there. */
    const wantsAgain = (reason: string, later?: boolean) =>
      messages[later ? 'offer' : 'confirm'](reason, 'This screen needs it to open.', ['Try again', 'Cancel']);

    const ask: Ask = async (call, how = {}) => {
      const { cover = true, reply: kind = call.reply, ...options } = how;
      if (options.latest) newest.set(options.latest, call);
      const overtaken = () => options.latest !== undefined && newest.get(options.latest) !== call;

      const asked = inTurn(() => send(call, kind, options), options.turn);
      const sent = options.stores ? patiently(asked) : asked;
      const outcome = await (cover ? busy.during(sent) : sent).then(
        (reply) => ({ reply, reason: refusal(kind, reply), icon: 'warning' as const }),
        () => ({ reply: undefined, reason: lostConnection, icon: 'error' as const }),
      );
      if (overtaken()) return undefined;
      const question = questionIn(outcome.reply);
      if (question)
        return (await messages.warn('Are you sure?', String(question)))
          ? ask(agreeing(call, question), how)
          : undefined;
      if (outcome.reason === undefined) return isRecord(outcome.reply) ? live(outcome.reply) : outcome.reply;
      if ((options.opening || options.needed) && !options.refused && outcome.icon === 'error')
        return (await wantsAgain(outcome.reason, options.later)) ? ask(call, how) : undefined;
      const isOnce = options.stores && (call.repeats || options.key);
      if (isOnce && outcome.icon === 'error') outcome.reason += ` ${mayBeStored}`;
      const ended = outcome.reason === sessionEnded;
      if (ended && options.opening) void router.navigateByUrl('/auth/login');
      else if (ended) outcome.reason += ` ${elsewhere}`;
      if (options.refused) options.refused(outcome.reason, outcome.icon, outcome.reply as Data | undefined);
      else void messages[options.later ? 'mention' : 'alert'](outcome.reason, outcome.icon);
      return undefined;
    };
    return ask;
  },
});
