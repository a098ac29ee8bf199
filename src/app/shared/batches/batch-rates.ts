import { BatchDTO } from '../../core/records/masters.ts';
import type { Data } from '../../kit/data.ts';
import { bare } from '../../kit/live.ts';
import type { RecordScreen } from '../record-screen/record-screen.ts';

/** A rate as somebody typed it, and the code by which the server knows what follows from it. */
interface Typed {
  field: string;
  value: unknown;
  code: string;
}

/** What is asked about a batch: the rates that are unanswered, and the batch as the last answer left it. */
interface Questions {
  typed: Typed[];
  answered: Data;
  asking?: Promise<boolean>;
}

/**
 * The server says what follows from a typed rate. People type on meanwhile, so the rates take turns: each question holds what
 * the last answer said and the one rate that it is about, and no answer changes a rate that was typed after it.
 */
export class BatchRates {
  private readonly questions = new WeakMap<BatchDTO, Questions>();

  /** A rate was typed, or follows from another field of the screen. */
  type(batch: BatchDTO, field: string, code: string, screen: RecordScreen<BatchDTO>): void {
    const own = bare(batch);
    let questions = this.questions.get(own);
    if (!questions?.typed.length) this.questions.set(own, (questions = { typed: [], answered: { ...own } }));
    questions.typed.push({ field, value: own[field], code });
    void this.ready(batch, screen);
  }

  /** Waits until all rates have followed. Answers false when the server did not say how; then the next try asks again. */
  async ready(batch: BatchDTO, screen: RecordScreen<BatchDTO>): Promise<boolean> {
    const questions = this.questions.get(bare(batch));
    if (!questions) return true;
    questions.asking ??= this.answer(batch, questions, screen).finally(() => delete questions.asking);
    return questions.asking;
  }

  private async answer(batch: BatchDTO, questions: Questions, { ask, masters }: RecordScreen<BatchDTO>) {
    const { typed } = questions;
    for (; typed.length; typed.shift()) {
      const [{ field, value, code }] = typed;
      const sent = { ...questions.answered, [field]: value };
      const reply = await ask(masters.CalculateBatchDetails(sent as BatchDTO, code), { cover: false });
      if (!reply) return false;
      const later = new Set(typed.slice(1).map((other) => other.field));
      for (const [name, said] of Object.entries(reply.BatchDTO as Data))
        if (said !== sent[name] && !later.has(name)) batch[name] = said;
      questions.answered = { ...sent, ...reply.BatchDTO };
    }
    return true;
  }
}
