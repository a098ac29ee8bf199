import type { Data } from '../data.ts';
import { clockText, dayText, monthText, readClock, toDate } from '../dates.ts';
import { amountText, fixedText } from '../numbers.ts';
import { dateReader, monthReader, numberReader } from '../readers.ts';
import type { Field } from './field.ts';

/** What a kind of text box knows: how a value reads, how a typed text is understood, and what stands in an empty one. */
interface TextEditor {
  text: (value: any, field: Field) => string;
  /** Undefined when the text can't be understood. */
  value: (text: string, field: Field, record: Data) => unknown;
  complaint?: string;
  type?: 'text' | 'password' | 'email' | 'tel';
  keyboard?: 'decimal' | 'numeric';
  right?: boolean;
  /** Only shows; nobody types into it, in no state of the screen. */
  fixed?: boolean;
}

const plain: TextEditor = { text: (value) => (value ?? '') + '', value: (text) => text };

const number: TextEditor = {
  text: (value, field) => (field.decimals === undefined ? (value ?? '') + '' : fixedText(value, field.decimals)),
  ...numberReader,
  keyboard: 'decimal',
  right: true,
};

const amount: TextEditor = { ...number, text: amountText };

export const textEditors: Record<string, TextEditor> = {
  text: plain,
  area: { ...plain, value: (text) => text.trimEnd() },
  suggest: plain,
  /** However long it is, all of it can be read: it breaks over lines where it finds too little room. */
  shown: {
    text: (value) => (toDate(value) && /^\d{4}-/.test(value) ? dayText(value) : plain.text(value, { path: '' })),
    value: plain.value,
    fixed: true,
  },
  figure: { ...plain, right: true, fixed: true },
  password: { ...plain, type: 'password' },
  email: { ...plain, type: 'email' },
  phone: { ...plain, type: 'tel' },
  number,
  amount,
  total: { ...amount, fixed: true },
  final: amount,
  date: {
    text: dayText,
    ...dateReader,
    value: (text, { since }, record) => dateReader.value(text, since?.(record)),
    keyboard: 'numeric',
  },
  month: { text: monthText, ...monthReader(), keyboard: 'numeric' },
  monthEnd: { text: monthText, ...monthReader(true), keyboard: 'numeric' },
  time: {
    text: clockText,
    value: (text) => (text.trim() === '' ? '' : readClock(text)),
    complaint: 'Enter a time as hour:minute',
    keyboard: 'numeric',
  },
};
