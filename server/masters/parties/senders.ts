import type { Context, Place } from '../../basics/context.ts';
import type { Sender } from '../../basics/letters.ts';
import type { Store } from '../../basics/store.ts';
import { personOf } from '../business/roles.ts';
import { companyAt } from './company.ts';

/** The company at one of its places. */
export function companyAsSender(store: Store, place: Omit<Place, 'year'>): Sender {
  const { PrintName = '', EMail = '' } = companyAt(store, place);
  return { name: PrintName, address: EMail };
}

/** Whoever is signed in writes under his own name and address if he has any, otherwise under those of the company. */
export function senderFor(context: Context, place: Omit<Place, 'year'> = context.place): Sender {
  const { name, address } = companyAsSender(context.store, place);
  const { FromName, EmailAccount, ReplyTo } = personOf(context);
  return { name: FromName || name, address: EmailAccount || address, replyTo: ReplyTo };
}
