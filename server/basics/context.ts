import type { DatabaseSync } from 'node:sqlite';
import type { Data } from '../../src/app/kit/data.ts';
import type { Store } from './store.ts';

/** Where the business is: a company at a location, in a financial year that begins on 1 April. */
export interface Place {
  CompanyID: number;
  LocationID: number;
  /** The calendar year in which the financial year begins. */
  year: number;
}

/** Everything an operation may use. The caller is known by the session alone, never by what the request says of itself. */
export interface Context {
  readonly database: DatabaseSync;
  readonly store: Store;
  readonly caller: { kind: PersonKind; id: number };
  readonly isAdmin: boolean;
  /** The address of the device at which he sits, where somebody asks from one. */
  readonly from?: string;
  readonly place: Place;
  /** Where letters, messages and codes are left in place of being sent. */
  readonly outbox: (name: string, text: string) => void;
  /** Where the files lie that the client opens under "Files/". */
  readonly files: string;
  /** The questions to which the person has said yes. */
  readonly agreed?: readonly unknown[];
  /** Hears of a new master, so that another try at it knows whether it is still there. */
  readonly entered?: (kind: string, id: number) => void;
}

/** The same caller at another place, such as the one of a voucher that he changes. */
export const at = (context: Context, { CompanyID, LocationID }: Partial<Place>): Context => {
  const { place } = context;
  return {
    ...context,
    place: { ...place, CompanyID: CompanyID ?? place.CompanyID, LocationID: LocationID ?? place.LocationID },
  };
};

/** Answers one operation from the request's body. What it throws as a `Refusal` is said to the person. */
export type Handler = (body: Data, context: Context) => unknown;

/** A reason to say no, in words for the person. */
export class Refusal extends Error {
  /** What the reply brings besides the reason. */
  readonly more?: Data;

  constructor(reason: string, more?: Data) {
    super(reason);
    this.more = more;
  }
}

/**
 * Asks before something is done that the person may not mean: nothing is changed until he has said yes. His client then sends the
 * same request again, with that question.
 */
export function askFirst({ agreed }: Context, question: string): void {
  if (!agreed?.includes(question)) throw new Refusal(question, { AsksFirst: true });
}

/** Who signs in: a member of staff, or the holder of a customer's or vendor's account. */
export type PersonKind = 'User' | 'Account';
