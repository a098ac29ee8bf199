import { words } from './data.ts';
import { bare, copy, live } from './live.ts';
import { computed } from '@angular/core';

it.each([
  ['AccountGroupName', 'Account Group Name'],
  ['HSNCode', 'HSN Code'],
  ['Age1', 'Age 1'],
  ['BMDDTO.eWayBillNo', 'e Way Bill No'],
  ['MRP', 'MRP'],
  ['GSTMaster', 'GST Master'],
])('%s reads "%s"', (field, caption) => expect(words(field)).toBe(caption));

describe('live records', () => {
  it('are followed however deep they change', () => {
    const record = live<any>({ Rows: [{ Qty: 1 }], Date: new Date(0) });
    const sum = computed(() => record.Rows.reduce((total: number, row: any) => total + (row.Qty ?? 0), 0));
    expect(sum()).toBe(1);
    record.Rows[0].Qty = 5;
    expect(sum()).toBe(5);
    record.Rows.push({ Qty: 2 });
    expect(sum()).toBe(7);
    record.Rows.splice(0, 1);
    expect(sum()).toBe(2);
    record.Rows = [];
    expect(sum()).toBe(0);
    expect(record.Date.getTime()).toBe(0);
  });

  it('know themselves again, and are stored bare', () => {
    const row = live({ Qty: 1 });
    const record = live({ Rows: [row] });
    expect(record.Rows.indexOf(row)).toBe(0);
    record.Rows[0] = row;
    expect(bare(bare(record).Rows)[0]).toBe(bare(row));
    expect(JSON.stringify(record)).toBe('{"Rows":[{"Qty":1}]}');
    expect(copy(record)).toEqual({ Rows: [{ Qty: 1 }] });
  });

  it('keep a class whose constructor makes it live followed too', () => {
    class Engine {
      total = 0;
      constructor() {
        return live(this);
      }
      add() {
        this.total += 1;
      }
    }
    const engine = new Engine();
    const doubled = computed(() => engine.total * 2);
    expect(doubled()).toBe(0);
    engine.add();
    expect(doubled()).toBe(2);
  });
});
