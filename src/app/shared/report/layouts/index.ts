import type { Layout } from '../layout.ts';
import { accounting } from './accounting.ts';
import { analyses } from './analyses.ts';
import { books } from './books.ts';
import { gst } from './gst.ts';
import { lists } from './lists.ts';
import { orders } from './orders.ts';
import { others } from './others.ts';
import { stock } from './stock.ts';
import { trading } from './trading.ts';

/** All layouts of the register screen. Those whose condition holds are shown, one below the other. */
export const layouts: readonly Layout[] = [
  ...lists,
  ...orders,
  ...trading,
  ...accounting,
  ...gst,
  ...stock,
  ...books,
  ...analyses,
  ...others,
];
