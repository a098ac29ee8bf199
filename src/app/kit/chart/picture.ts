/** Values that belong together: one for each caption. */
export interface Series {
  name: string;
  values: readonly number[];
}

/** What is drawn. Whatever changes in it is drawn anew. */
export interface Picture {
  type: 'bar' | 'pie';
  labels: readonly string[];
  series: readonly Series[];
  color?: string;
  axes?: readonly [across: string, up: string];
  /** How an amount reads. */
  text: (amount: unknown) => string;
}
