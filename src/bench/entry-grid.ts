import { Component, signal, viewChild } from '@angular/core';
import { bootstrapApplication } from '@angular/platform-browser';
import type { Data } from '../app/kit/data.ts';
import { type Column, texts } from '../app/kit/grid/column.ts';
import { type EnterKey, EntryGrid } from '../app/kit/grid/entry-grid.ts';
import { copy, live } from '../app/kit/live.ts';
import { type LineAnswer, LineReplay } from '../app/main/vouchers/engine/line-replay.ts';

/** How many rows there are, what Enter does, and how many milliseconds the slowest answer takes. */
const query = new URLSearchParams(location.search);
const rows = Number(query.get('rows') ?? 8);
const slowest = Number(query.get('slowest') ?? 0);
/** "list" makes a list to complete of it: with a filter row, in groups, each row with an editor of its own. */
const kind = query.get('kind');

const units = ['PCS', 'PKT', 'BOX', 'BAG', 'COIL', 'KG'].map((name, index) => ({
  ComboID: index + 1,
  ComboName: name,
}));
const products = ['LED Bulb 9 W B22 Cool White', 'Copper Wire 1.5 sq mm 90 m Red', 'Modular Switch 6 A 1-Way White'];
const codes: Record<string, number> = { Qty: 1, Rate: 1, DiscountRate: 1, DiscountAmount: 2 };

const newRow = (index: number): Data => ({
  SNo: index + 1,
  ProductCode: `EL-${1000 + index}`,
  ProductName: products[index % products.length],
  Qty: 1,
  UnitID: 1,
  Rate: 100,
  Amount: 100,
  Date: '2026-04-01T00:00:00',
  DrCr: 'Dr',
});

function calculated(row: Data, code: number): Data {
  const Amount = row.Qty * row.Rate;
  const DiscountRate = code === 2 ? (row.DiscountAmount / Amount) * 100 : (row.DiscountRate ?? 0);
  const DiscountAmount = (Amount * DiscountRate) / 100;
  return { Amount, DiscountRate, DiscountAmount, Tax: (Amount - DiscountAmount) * 0.18 };
}

/** Answers after a while. Now and then an answer gets lost, and discounts above 100 % are refused. */
async function calculate(row: Data, code: number): Promise<LineAnswer> {
  await new Promise((resolve) => setTimeout(resolve, Math.random() * slowest));
  if (slowest && Math.random() < 0.05) return { refused: 'Lost', lost: true };
  return row.DiscountRate > 100 ? { refused: 'No discount above 100 %.' } : { row: calculated(row, code) };
}

const listColumns: Column<Data>[] = [
  {
    field: 'Shelf',
    group: 0,
    shown: false,
    text: ({ SNo }) => `Shelf ${Math.ceil(SNo / 10)}`,
    figure: (rows) => `${rows.filter(({ IsFree }) => IsFree).length} of ${rows.length} free`,
  },
  {
    field: 'Value',
    width: 90,
    editable: true,
    own: ({ SNo }) => (SNo % 2 ? { kind: 'number' } : { lookup: texts(['Yes', 'No']) }),
  },
];

@Component({
  selector: 'bench-grid',
  imports: [EntryGrid],
  template: `
    <h1>Entry grid</h1>
    <kit-entry-grid
      label="Items"
      [columns]="columns"
      [rows]="record.rows"
      [locked]="locked()"
      [enter]="enter"
      [more]="add"
      [state]="stateOf"
      [filtered]="kind === 'list'"
      [completes]="kind === 'list'"
    />
    <input aria-label="After" />
  `,
  styles: `
    :host {
      display: grid;
      grid-template-rows: auto 1fr auto;
      width: min(1133px, 100vw);
      height: 460px;
    }
  `,
  host: { role: 'main' },
})
class BenchEntryGrid {
  readonly grid = viewChild.required(EntryGrid);
  readonly kind = kind;
  readonly locked = signal(false);
  readonly enter = (query.get('enter') ?? 'along') as EnterKey;
  readonly record = live({ rows: Array.from({ length: rows }, (_, index) => newRow(index)) });
  readonly lines = new LineReplay<Data>({ calculate, copy, state: () => live({ busy: false }), pause: 50 });
  readonly stateOf = (row: Data) => this.lines.stateOf(row);
  readonly fill = (count: number) => (this.record.rows = Array.from({ length: count }, (_, index) => newRow(index)));
  readonly add = () => this.record.rows.push(newRow(this.record.rows.length));
  /** Every value that the grid reported. */
  readonly reported: string[] = [];

  private readonly amount = (field: string, caption: string, width: number): Column<Data> => ({
    field,
    caption,
    width,
    kind: 'amount',
    editable: true,
    put: (row, value) => void this.lines.edit(row, (copy) => (copy[field] = value), codes[field]),
    changed: (row, value) => this.reported.push(`${row.SNo} ${field} ${value}`),
  });

  readonly columns: Column<Data>[] = [
    {
      field: 'Delete',
      caption: 'Delete Row',
      kind: 'button',
      run: (row) => this.record.rows.splice(this.record.rows.indexOf(row), 1),
    },
    { field: 'SNo', caption: 'SNo', kind: 'number', width: 36, sum: 'count' },
    { field: 'ProductCode', width: 88, editable: true },
    { field: 'ProductName', run: (row, typed = 'nothing') => (row.ProductName = `Search for ${typed}`) },
    { ...this.amount('Qty', 'Qty', 58), kind: 'quantity', sum: true },
    {
      field: 'UnitID',
      caption: 'Unit/per',
      width: 64,
      editable: true,
      lookup: { rows: units, id: 'ComboID', name: 'ComboName' },
    },
    this.amount('Rate', 'Rate/Unit', 80),
    { field: 'Amount', kind: 'amount', sum: true },
    this.amount('DiscountRate', 'Disc %', 56),
    this.amount('DiscountAmount', 'Disc.Amt', 68),
    { field: 'Tax', kind: 'amount', sum: true },
    { field: 'Date', kind: 'date', editable: (row) => row.DrCr === 'Dr' },
    { field: 'DrCr', caption: 'Dr / Cr', lookup: texts(['Dr', 'Cr']), width: 50, editable: true },
    { field: 'IsFree', caption: 'Free', kind: 'flag', width: 44, editable: true },
    ...(kind === 'list' ? listColumns : []),
  ];

  constructor() {
    Object.assign(window, { bench: this });
  }
}

void bootstrapApplication(BenchEntryGrid);
