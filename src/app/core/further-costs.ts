import type { Company } from './records/session.ts';

/** Goods can bear so many costs beside their rate, such as customs. */
export const furtherCosts = [1, 2, 3, 4, 5] as const;

/** What a business calls one of them; "" while it has no name but its first one, and is not in use. */
export function nameOfCost(company: Company, place: (typeof furtherCosts)[number]): string {
  const name = company[`Cost${place}Caption`] ?? '';
  return name === `Cost${place}` ? '' : name;
}
