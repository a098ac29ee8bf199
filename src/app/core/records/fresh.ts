import { live } from '../../kit/live.ts';

/** A new live record of a class: `fresh(TDTO)`. */
export const fresh = <T extends object>(make: () => T): T => live(make());
