// The pages on which the grids are tried and measured alone. Not part of the program.
const grid = new URLSearchParams(location.search).get('grid');
void (grid === 'report' ? import('./report-grid.ts') : import('./entry-grid.ts'));
