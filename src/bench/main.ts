// The pages on which grids and forms are tried and measured alone. Not part of the program.
const page = new URLSearchParams(location.search).get('page');
if (page === 'report') void import('./report-grid.ts');
else if (page === 'form') void import('./form.ts');
else void import('./entry-grid.ts');
