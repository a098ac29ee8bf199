import type { Data } from '../../kit/data.ts';
import type { Day } from '../records/presets.ts';
import type { ReplyKind } from './reply.ts';

/** One operation of the server. */
export interface Operation<Keys extends string = string> {
  readonly reply: ReplyKind;
  /** The body keys, in the order of the arguments. `Type=AMDTO.Type` takes its value from another key's record. */
  readonly keys: Keys;
  /** The path below "api/", where it is not the operation's own name. */
  readonly path?: string;
  /** Sending it twice does no harm, so one that gets lost is sent again by itself. */
  readonly repeats?: boolean;
}

const replying =
  (reply: ReplyKind) =>
  <const Keys extends string = ''>(keys: Keys = '' as Keys, path?: string): Operation<Keys> => ({ reply, keys, path });

export const text = replying('text');
export const record = replying('record');
export const confirmed = replying('confirmed');
export const silent = replying('silent');
export const plain = replying('plain');

/** Operations that store nothing, or whose second try the server knows by its key. */
export const repeatable = <Table extends Record<string, Operation>>(table: Table): Table =>
  Object.fromEntries(
    Object.entries(table).map(([name, operation]) => [name, { ...operation, repeats: true }]),
  ) as Table;

/** Whether an operation only reads, which its name or path says. Like those above, it is sent again when its reply gets lost. */
export const reads = (name: string, { path = name }: Operation): boolean =>
  [name, path].some((word) => /^(load|fill|get|list|show|calculate|drill)/i.test(word));

type Flag =
  | 'IsPOS'
  | 'ArePricesOld'
  | 'IncludeInactive'
  | 'PDCMode'
  | 'SaveAll'
  | 'SaveAddress'
  | 'SaveContact'
  | 'SaveBank'
  | 'CopyMode'
  | 'FromMasters'
  | 'IsFromSalesperson'
  | 'ReadOnlyMode';
type Count = 'IDFieldValue' | 'Behaviour' | 'VouNo' | 'StartsFromSpecificColum' | 'BankCharges' | 'DealerCharges';

/** A record and no list. */
type Item = Data & { length?: undefined };

/** The type of a body key follows from its name. A row or list for a key that ends in JSON travels as JSON text. */
type KeyValue<Key extends string> = Key extends Flag
  ? boolean | undefined
  : Key extends 'VoucherTypeID'
    ? number | string | undefined
    : Key extends Count | `${string}ID`
      ? number | undefined
      : Key extends `${string}JSON`
        ? string | Data
        : Key extends 'VouDate' | 'FromDate' | 'ToDate' | 'DateBefore'
          ? Day | undefined
          : Key extends `${string}List` | `ListOf${string}` | 'PLDetailsDT' | 'SchemeDetailsDT'
            ? readonly unknown[]
            : Key extends `${string}${'DTO' | 'Dto'}` | 'RData'
              ? Item | null
              : string | undefined;

/** The arguments of an operation, one for each key that has no source of its own. */
export type Arguments<Keys extends string> = Keys extends ''
  ? []
  : Keys extends `${infer Key} ${infer Others}`
    ? [...Argument<Key>, ...Arguments<Others>]
    : Argument<Keys>;

type Argument<Key extends string> = Key extends `${string}=${string}` ? [] : [KeyValue<Key>];
