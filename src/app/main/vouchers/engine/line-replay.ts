import { type Ask, lostConnection } from '../../../core/ask.ts';
import type { Call } from '../../../core/calls/call.ts';
import type { Data } from '../../../kit/data.ts';
import { bare } from '../../../kit/live.ts';
import { same } from './put-back.ts';

/** What the server says about a row: the fields that it calculated, or why not. A lost answer may be asked for again. */
export type LineAnswer = { row: Data } | { refused: string; lost?: boolean };

/** How the rows of a document are calculated. */
export interface LineRules<Row> {
  /** Calculates a copy of a row from the column with this code on. */
  calculate(row: Row, code: number): Promise<LineAnswer>;
  /** Brings the details of the product that a copy of a row names. */
  fill?(row: Row): Promise<LineAnswer>;
  /** The code with which a row that has just been filled is calculated; undefined when it need not be. */
  afterFill?(row: Row): number | undefined;
  /** Rows without a product are never sent. */
  counts?(row: Row): unknown;
  /** An independent copy of a row. */
  copy(row: Row): Row;
  /** The record in which a row's state is kept: a live one lets the screen follow it. */
  state?(): LineState;
  /** Runs whenever an answer has reached its row. */
  answered?(row: Row): void;
  /** Runs whenever the server would not calculate a row, which then waits for the person. */
  refused?(row: Row): void;
  /** How long an answer may take, and the pause before it is asked for again; in milliseconds. */
  patience?: number;
  pause?: number;
}

/** What the screen shows beside a row. */
export interface LineState {
  /** An answer is under way. */
  busy: boolean;
  /** Why the server would not calculate the row; what was typed is still in it. */
  refused?: string;
}

interface Step<Row> {
  /** Writes what the person did into the row, or once more into a copy of it. */
  change?: (row: Row) => void;
  ask?: (row: Row) => Promise<LineAnswer>;
  /** Answers the step that this one calls for once it is done. */
  next?: (row: Row) => Step<Row> | undefined;
  ended?: (accepted: boolean) => void;
}

interface Line<Row> {
  row: Row;
  /** The server's last word: the row without the steps that are still unanswered. */
  base: Row;
  steps: Step<Row>[];
  worker?: Promise<void>;
  refused?: Step<Row>;
}

const tries = 4;

/**
 * Lets people type on while the server calculates. Every row's edits reach the server one after the other, each on top
 * of the answer to the one before, so it sees exactly what somebody who waits for every answer would send. Answers
 * change only what they changed; what was typed meanwhile stays. Rows wait for nobody but themselves.
 */
export class LineReplay<Row extends Data = Data> {
  private readonly rules: LineRules<Row>;
  private readonly lines = new Map<Row, Line<Row>>();
  private readonly states = new WeakMap<Row, LineState>();

  constructor(rules: LineRules<Row>) {
    this.rules = rules;
  }

  /**
   * Changes a row, and has it calculated where the changed column has a code. The change may run several times, on the
   * row and on copies of it, so it sets fields and touches nothing else. Answers whether the server accepted it.
   */
  edit(row: Row, change: (row: Row) => void, code?: number): Promise<boolean> {
    return this.add(row, { change, ask: code === undefined ? undefined : (sent) => this.rules.calculate(sent, code) });
  }

  /** Puts a product into a row and has its details filled. */
  fill(row: Row, change: (row: Row) => void): Promise<boolean> {
    const { rules } = this;
    return this.add(row, {
      change,
      ask: (sent) => rules.fill!(sent),
      next: (filled) => {
        const code = rules.afterFill?.(filled);
        return code === undefined ? undefined : { ask: (sent) => rules.calculate(sent, code) };
      },
    });
  }

  /** Whether a row waits for an answer, and whether it was refused. */
  stateOf(row: Row): LineState {
    let state = this.states.get(row);
    if (!state) this.states.set(row, (state = this.rules.state?.() ?? { busy: false }));
    return state;
  }

  /**
   * Waits until every row is calculated; refused rows are tried once more. Answers the rows that the server still
   * refuses: await it before anything that sends or replaces all rows.
   */
  async settled(): Promise<Row[]> {
    for (const line of this.lines.values()) this.start(line);
    const underWay = () => [...this.lines.values()].flatMap((line) => line.worker ?? []);
    while (underWay().length) await Promise.all(underWay());
    return [...this.lines.keys()];
  }

  /** Forgets a row that was removed, or all rows when another document takes their place. Late answers are dropped. */
  forget(row?: Row): void {
    for (const line of row ? [this.lines.get(row)] : [...this.lines.values()]) {
      if (!line) continue;
      this.lines.delete(line.row);
      Object.assign(this.stateOf(line.row), { busy: false, refused: undefined });
      for (const step of line.steps.splice(0)) step.ended?.(false);
    }
  }

  private add(row: Row, step: Step<Row>): Promise<boolean> {
    const known = this.lines.get(row);
    const line = known ?? { row, base: this.rules.copy(row), steps: [] };
    step.change?.(row);
    // A row that is not under way needs no record of what the server is not asked about.
    if (!known && (!step.ask || this.rules.counts?.(row) === false)) return Promise.resolve(true);
    this.lines.set(row, line);
    return new Promise((ended) => {
      line.steps.push({ ...step, ended });
      this.start(line);
    });
  }

  private start(line: Line<Row>): void {
    line.worker ??= this.work(line).finally(() => {
      line.worker = undefined;
    });
  }

  private async work(line: Line<Row>): Promise<void> {
    const state = this.stateOf(line.row);
    // A quantity may be too much until the next key has changed its unit. So a step that was refused twice is sent once more,
    // together with all that was typed after it.
    let together = false;
    while (line.steps.length) {
      const [step] = line.steps;
      if (step === line.refused && this.isTypedOver(line)) {
        this.end(line, step, false);
        continue;
      }
      const sent = this.replay(line.base, together ? line.steps : [step]);
      state.busy = !!step.ask;
      const answer = step.ask ? await this.answer(step.ask, sent) : { row: {} };
      if (line.steps[0] !== step) return;
      state.busy = false;

      if ('row' in answer) {
        this.accept(line, step, Object.assign(sent, answer.row));
        state.refused = undefined;
        together = false;
      } else if (this.isTypedOver(line)) {
        this.end(line, step, false);
      } else if (line.refused === step && !together && !answer.lost && line.steps.length > 1) {
        together = true;
      } else {
        line.refused = step;
        state.refused = answer.refused;
        this.rules.refused?.(line.row);
        return;
      }
    }
    this.lines.delete(line.row);
  }

  /** Takes over the server's word on the first step, and shows in the row what it changed. */
  private accept(line: Line<Row>, step: Step<Row>, base: Row): void {
    const before = this.replay(line.base, line.steps);
    line.base = base;
    this.end(line, step, true);
    const next = step.next?.(base);
    if (next) line.steps.unshift(next);
    const after = this.replay(base, line.steps);
    for (const field in after) if (!same(before[field], after[field])) line.row[field] = after[field];
    this.rules.answered?.(line.row);
  }

  private end(line: Line<Row>, step: Step<Row>, accepted: boolean): void {
    line.steps.shift();
    step.ended?.(accepted);
  }

  private replay(base: Row, steps: readonly Step<Row>[]): Row {
    const row = this.rules.copy(base);
    for (const step of steps) step.change?.(row);
    return row;
  }

  /** Whether the second step overwrites all that the first one changed: nobody misses the first one then. */
  private isTypedOver({ base, steps: [first, second] }: Line<Row>): boolean {
    return !!first?.change && !!second && same(this.replay(base, [first, second]), this.replay(base, [second]));
  }

  /** A calculation stores nothing, so a lost answer is asked for again. */
  private async answer(ask: (row: Row) => Promise<LineAnswer>, sent: Row): Promise<LineAnswer> {
    const { patience = 20_000, pause = 500 } = this.rules;
    for (let attempt = 1; ; attempt++) {
      let clock;
      const late = new Promise<LineAnswer>((resolve) => {
        clock = setTimeout(() => resolve({ refused: lostConnection, lost: true }), patience);
      });
      const answer = await Promise.race([ask(sent), late]);
      clearTimeout(clock);
      if ('row' in answer || !answer.lost || attempt === tries) return answer;
      await new Promise((resolve) => setTimeout(resolve, pause * attempt));
    }
  }
}

/** Asks for a row without covering the page: typing goes on. `row` finds it in the reply. */
export async function askForLine(ask: Ask, call: Call, row: (reply: Data) => Data): Promise<LineAnswer> {
  let refusal: LineAnswer = { refused: '' };
  const refused = (reason: string, icon: string) => (refusal = { refused: reason, lost: icon === 'error' });
  const reply = await ask(call, { cover: false, asksAgain: true, refused });
  return reply ? { row: bare(row(reply)) ?? {} } : refusal;
}
