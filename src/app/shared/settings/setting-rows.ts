import save from '@material-design-icons/svg/filled/save.svg';
import { Component, inject, input, linkedSignal, output, signal } from '@angular/core';
import { Device } from '../../core/session/device.ts';
import type { Data } from '../../kit/data.ts';
import { type Column, texts } from '../../kit/grid/column.ts';
import { EntryGrid } from '../../kit/grid/entry-grid.ts';
import { addIcons, Icon } from '../../kit/icon.ts';

// Phones show the picture alone.
addIcons({ save });

/** One thing that a business, a role or a voucher type can decide. The server says what can be chosen. */
export interface SettingRow extends Data {
  SerialNo: number;
  SettingName: string;
  SettingValue: string | number;
  DataType: string;
  /** The values to choose from; without any, the value is typed. */
  ComboList?: readonly string[];
  Description?: string;
  IsChanged?: boolean;
}

const says = ({ Description }: SettingRow) => !!Description;

/** A long list of settings, one value to each, with a box that finds some of them. */
@Component({
  selector: 'app-setting-rows',
  imports: [EntryGrid, Icon],
  template: `
    <div class="editor">
      <input
        #find
        aria-label="Search Here"
        placeholder="Search Here"
        autocomplete="off"
        [value]="part()"
        (input)="part.set(find.value)"
      />
      <button type="button" tabindex="-1" aria-hidden="true"><kit-icon name="search" /></button>
    </div>
    <kit-entry-grid
      label="Settings"
      [empty]="empty()"
      enter="down"
      [columns]="columns"
      [rows]="rows()"
      [search]="part()"
      [completes]="true"
      [(changed)]="changed"
      (entered)="entered.emit($event)"
    />
  `,
  styles: `
    :host {
      display: flex;
      flex: 1;
      flex-direction: column;
      gap: 10px;
      min-height: 0;
    }
    kit-entry-grid {
      flex: 1 1 0;
      min-height: 200px;
    }
  `,
})
export class SettingRows {
  readonly rows = input.required<readonly SettingRow[]>();
  /** What is said as long as there are none. */
  readonly empty = input('No Records Found');
  readonly entered = output<SettingRow>();

  protected readonly part = signal('');
  /** Other rows begin without marks. */
  protected readonly changed = linkedSignal<readonly SettingRow[], ReadonlySet<Data>>({
    source: this.rows,
    computation: () => new Set(),
  });
  /** On a phone name and value share the width, or the value would stand out of sight. */
  private readonly isPhone = inject(Device).isPhone();
  protected readonly columns: Column<SettingRow>[] = [
    { field: 'SerialNo', kind: 'number', width: 74, shown: !this.isPhone },
    { field: 'SettingName', width: this.isPhone ? 190 : 300, grows: this.isPhone },
    {
      field: 'SettingValue',
      width: this.isPhone ? 120 : 196,
      editable: true,
      own: ({ DataType, ComboList }) =>
        DataType === 'Number' ? { kind: 'number' } : ComboList?.length ? { lookup: texts(ComboList) } : {},
      changed: (row) => (row.IsChanged = true),
    },
    // Names alone do not tell a newcomer which of them he is looking for.
    { field: 'Description', width: 220, grows: true, shown: () => !this.isPhone && this.rows().some(says) },
  ];
}
