import { Component, signal, viewChild } from '@angular/core';
import { bootstrapApplication } from '@angular/platform-browser';
import type { Data } from '../app/kit/data.ts';
import type { Column } from '../app/kit/grid/column.ts';
import { ReportGrid } from '../app/kit/grid/report-grid.ts';

const query = new URLSearchParams(location.search);
const parties = Array.from({ length: 400 }, (_, n) => `Customer ${n + 1}`);
const towns = ['Madurai', 'Dindigul', 'Theni', 'Coimbatore', 'Chennai'];

const remarks = [
  '',
  'Deliver before 6 PM',
  '',
  'Deliver before 6 PM at the back gate; the store-keeper wants to be called half an hour ahead on 98400 12345',
];

const makeRows = (count: number): Data[] =>
  Array.from({ length: count }, (_, n) => ({
    VouNo: n + 1,
    AccountName: parties[(n * 7) % parties.length],
    City: towns[n % towns.length],
    VouDate: `2026-${String(1 + (n % 12)).padStart(2, '0')}-${String(1 + (n % 28)).padStart(2, '0')}T00:00:00`,
    Qty: n % 90,
    TaxableAmount: (n % 9000) + 0.5,
    TaxAmount: (n % 900) / 2,
    Amount: (n % 9900) + 0.25,
    SalesPerson: `Person ${n % 12}`,
    State: ['Tamil Nadu', 'Kerala'][n % 2],
    GSTNo: `33AABFS${4000 + (n % 400)}K1ZA`,
    VoucherType: ['GST Invoice', 'Counter Sale'][n % 2],
    DueDate: `2026-12-${String(1 + (n % 28)).padStart(2, '0')}T00:00:00`,
    Discount: (n % 70) / 4,
    CGST: (n % 900) / 4,
    SGST: (n % 900) / 4,
    IGST: 0,
    Round: (n % 90) / 100,
    Profit: (n % 990) / 3,
    Remarks: remarks[n % remarks.length],
  }));

@Component({
  selector: 'bench-grid',
  imports: [ReportGrid],
  template: `
    <h1>Report grid</h1>
    <kit-report-grid
      label="Sales"
      [groupable]="true"
      [columns]="columns"
      [rows]="rows()"
      [ticks]="ticks"
      [wraps]="wraps"
    />
  `,
  styles: `
    :host {
      display: grid;
      grid-template-rows: auto 1fr;
      height: 100vh;
    }
  `,
  host: { role: 'main' },
})
class BenchReportGrid {
  readonly grid = viewChild.required(ReportGrid);
  readonly rows = signal<Data[]>([]);
  readonly ticks = query.has('ticks');
  readonly wraps = query.has('wraps');
  readonly makeRows = makeRows;
  readonly columns: Column[] = [
    { field: 'VouNo', caption: 'No.', kind: 'number', sum: 'count' },
    { field: 'VouDate', caption: 'Date', kind: 'date' },
    { field: 'AccountName' },
    { field: 'City' },
    { field: 'SalesPerson' },
    { field: 'Qty', kind: 'quantity', sum: true },
    { field: 'TaxableAmount', kind: 'amount', sum: true },
    { field: 'TaxAmount', kind: 'amount', sum: true },
    { field: 'Amount', kind: 'amount', sum: true },
    { field: 'Remarks' },
    { field: 'State' },
    { field: 'GSTNo' },
    { field: 'VoucherType' },
    { field: 'DueDate', kind: 'date' },
    { field: 'Discount', kind: 'amount', sum: true },
    { field: 'CGST', kind: 'amount', sum: true },
    { field: 'SGST', kind: 'amount', sum: true },
    { field: 'IGST', kind: 'amount', sum: true },
    { field: 'Round', kind: 'amount', sum: true },
    { field: 'Profit', kind: 'amount', sum: true },
    { field: 'Picture', kind: 'picture', shown: query.has('pictures') },
  ];

  constructor() {
    Object.assign(window, { bench: this });
  }
}

void bootstrapApplication(BenchReportGrid);
