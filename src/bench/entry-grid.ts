// A page with nothing but an entry grid over a make-believe server, to try and measure typing. Not part of the program.
import { Component, signal, viewChild } from '@angular/core';
import { bootstrapApplication } from '@angular/platform-browser';
import type { Data } from '../app/kit/data.ts';
import { Overlays } from '../app/kit/dialog/overlays.ts';
import { type Column, texts } from '../app/kit/grid/column.ts';
import { type EnterKey, EntryGrid } from '../app/kit/grid/entry-grid.ts';
import { copy, live } from '../app/kit/live.ts';
import { type LineAnswer, LineReplay } from '../app/main/vouchers/engine/line-replay.ts';

const query = new URLSearchParams(location.search);
const [slow, rows] = [Number(query.get('slow') ?? 0), Number(query.get('rows') ?? 8)];

const units = ['PCS', 'PKT', 'BOX', 'BAG', 'COIL', 'KG'].map((name, index) => ({
  ComboID: index + 1,
  ComboName: name,
}));
const names = ['LED Bulb 9 W B22 Cool White', 'Copper Wire 1.5 sq mm 90 m Red', 'Modular Switch 6 A 1-Way White'];

const newRow = (index: number): Data => ({ SNo: index + 1, DrCr: 'Dr' });
const filledRow = (index: number): Data => ({
  ...newRow(index),
  ProductID: index + 1,
  ProductCode: `EL-${1000 + index}`,
  ProductName: names[index % names.length],
  Qty: 1,
  UnitID: 1,
  Rate: 100,
  Amount: 100,
  Date: '2026-04-01T00:00:00',
});

function calculated(row: Data, code: number): Data {
  const Amount = (row['Qty'] ?? 0) * (row['Rate'] ?? 0);
  const rate = code === 3 ? Amount && (row['DiscountAmount'] / Amount) * 100 : (row['DiscountRate'] ?? 0);
  const DiscountAmount = (Amount * rate) / 100;
  return { Amount, DiscountRate: rate, DiscountAmount, Tax1Rate: 9, Tax1Amount: (Amount - DiscountAmount) * 0.09 };
}

@Component({
  selector: 'bench-entry-grid',
  imports: [EntryGrid, Overlays],
  template: `
    <input aria-label="Before" />
    <kit-entry-grid
      label="Items"
      [columns]="columns"
      [rows]="record.rows"
      [locked]="locked()"
      [enter]="enter"
      [more]="add"
      [state]="lines.stateOf.bind(lines)"
    />
    <input aria-label="After" />
    <kit-overlays />
  `,
  styles: `
    :host {
      display: grid;
      grid-template-rows: auto 1fr auto;
      width: min(1133px, 100vw);
      height: 460px;
    }
  `,
})
class BenchEntryGrid {
  readonly grid = viewChild.required(EntryGrid);
  readonly locked = signal(query.has('locked'));
  readonly enter = (query.get('enter') ?? 'along') as EnterKey;
  readonly record = live({ rows: Array.from({ length: rows }, (_, index) => filledRow(index)) });
  readonly lines = new LineReplay<Data>({
    calculate: async (row, code): Promise<LineAnswer> => {
      await new Promise((resolve) => setTimeout(resolve, slow && 20 + Math.random() * slow));
      return row['DiscountRate'] > 100 ? { refused: 'Discount is above 100 %.' } : { row: calculated(row, code) };
    },
    copy,
    state: () => live({ busy: false }),
  });
  readonly add = () => this.record.rows.push(newRow(this.record.rows.length));
  private readonly calculate = (field: string, code: number) => (row: Data, value: unknown) =>
    this.lines.edit(row, (copy) => (copy[field] = value), code);

  readonly columns: Column<Data>[] = [
    {
      field: 'remove',
      kind: 'button',
      caption: 'Delete Row',
      run: (row) => this.record.rows.splice(this.record.rows.indexOf(row), 1),
    },
    { field: 'SNo', caption: 'SNo', kind: 'number', width: 36, sum: 'count' },
    { field: 'ProductCode', width: 88, editable: true },
    { field: 'ProductName', run: (row) => (row['ProductName'] = 'Searched') },
    { field: 'Qty', kind: 'quantity', editable: true, sum: true, put: this.calculate('Qty', 1) },
    {
      field: 'UnitID',
      caption: 'Unit/per',
      width: 64,
      editable: true,
      lookup: { rows: units, id: 'ComboID', name: 'ComboName' },
    },
    { field: 'Rate', caption: 'Rate/Unit', kind: 'amount', editable: true, put: this.calculate('Rate', 1) },
    { field: 'Amount', kind: 'amount', sum: true },
    {
      field: 'DiscountRate',
      caption: 'Disc %',
      kind: 'amount',
      width: 54,
      editable: true,
      put: this.calculate('DiscountRate', 2),
    },
    {
      field: 'DiscountAmount',
      caption: 'Disc.Amt',
      kind: 'amount',
      width: 66,
      editable: true,
      put: this.calculate('DiscountAmount', 3),
    },
    { field: 'Tax1Rate', caption: 'CGST%', kind: 'amount', width: 52 },
    { field: 'Tax1Amount', caption: 'CGST Amount', kind: 'amount', sum: true },
    { field: 'Date', kind: 'date', editable: true },
    { field: 'DrCr', caption: 'Dr / Cr', lookup: texts(['Dr', 'Cr']), width: 50, editable: true },
    { field: 'IsFree', caption: 'Free', kind: 'flag', width: 44, editable: true },
  ];

  constructor() {
    Object.assign(window, { bench: this });
  }
}

void bootstrapApplication(BenchEntryGrid);
