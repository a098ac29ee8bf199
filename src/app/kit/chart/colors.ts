/** Colours that can be told apart, in the order in which charts use them. */
export const chartColors = [
  'var(--accent)',
  '#c2761b',
  '#2f8f6b',
  '#a33f6e',
  '#5f7f1f',
  '#7a5bc0',
  '#2d8ba8',
  '#b54a36',
  '#8a7a2c',
  '#5c687b',
];
