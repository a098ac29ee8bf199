import { Component } from '@angular/core';

/** A table of screens that holds none. */
@Component({
  selector: 'app-favorites',
  template: `
    <div>
      <table class="table">
        <thead>
          <tr>
            <th scope="col">Screen Name</th>
            <th scope="col">Add</th>
          </tr>
        </thead>
      </table>
    </div>
    <button type="button" class="button next">Save[F10]</button>
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      gap: 10px;
      height: 100%;
    }
    div {
      flex: 1;
      overflow: auto;
    }
    .button {
      align-self: start;
    }
  `,
})
export class FavoritesDialogComponent {}
