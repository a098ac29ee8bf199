/*
 * Lists keyboard keys and their effects in a fixed table, which the toolbar's support dialog loads
 * on demand; nothing here listens for a key.
 */
import { Component } from '@angular/core';

/**
 * Each row pairs a key with its effect. The text is written by hand, so a changed key binding must
 * be changed here too.
 */
const keys = [
  ['F10', 'Save'],
  ['F9', 'Edit'],
  ['F2', 'New, or cancel the edit'],
  ['F8', 'Search; in a voucher, its other details'],
  ['F11', 'Print'],
  ['Page Up, Page Down', 'Previous and next voucher'],
  ['Enter, Tab', 'Next field'],
  ['F5', 'Proceed with what a dialog shows'],
  ['Esc', 'Close a dialog without a change'],
];

/** Help at hand: the keys that work on every screen. */
@Component({
  selector: 'app-support-dialog',
  template: `
    <table class="table">
      <thead>
        <tr>
          <th scope="col">Key</th>
          <th scope="col">What it does</th>
        </tr>
      </thead>
      <tbody>
        @for (key of keys; track key) {
          <tr>
            <td>{{ key[0] }}</td>
            <td>{{ key[1] }}</td>
          </tr>
        }
      </tbody>
    </table>
  `,
})
export class SupportDialogComponent {
  protected readonly keys = keys;
}
