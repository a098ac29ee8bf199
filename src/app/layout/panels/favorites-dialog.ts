import { Component, computed, inject, signal } from '@angular/core';
import { DIALOG, type DialogHandle } from '../../kit/dialog/dialog.ts';
import type { Command } from '../../kit/page/command.ts';
import { Commands } from '../../kit/page/commands.ts';
import { Favorites } from './favorites.ts';

/** Chooses the screens to be kept at hand. */
@Component({
  selector: 'app-favorites',
  imports: [Commands],
  template: `
    <div class="editor">
      <input
        #find
        autofocus
        aria-label="Find"
        placeholder="Type to search"
        [value]="part()"
        (input)="part.set(find.value)"
      />
    </div>
    <div class="screens">
      <table class="table">
        <thead>
          <tr>
            <th scope="col">Screen Name</th>
            <th scope="col">Add</th>
          </tr>
        </thead>
        <tbody>
          @for (screen of found(); track screen.url) {
            <tr>
              <td>
                <label [for]="screen.url"
                  >{{ screen.title }} <small>{{ screen.group }}</small></label
                >
              </td>
              <td>
                <input
                  #add
                  type="checkbox"
                  [id]="screen.url"
                  [checked]="chosen().has(screen.url)"
                  (change)="choose(screen.url, add.checked)"
                />
              </td>
            </tr>
          } @empty {
            <tr>
              <td colspan="2">No Records Found</td>
            </tr>
          }
        </tbody>
      </table>
    </div>
    <kit-commands [commands]="commands" />
  `,
  styleUrl: '../../kit/dialog/column.css',
  styles: `
    .screens {
      flex: 1;
      min-height: 0;
      overflow: auto;
    }
    th {
      position: sticky;
      top: 0;
    }
    th:last-child {
      width: 60px;
    }
    td {
      padding-block: 0;
    }
    label {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      gap: 0 6px;
      min-height: var(--editor);
    }
    [type='checkbox'] {
      display: block;
    }
    small {
      color: var(--ink-2);
    }
  `,
})
export class FavoritesDialogComponent {
  private readonly dialog = inject<DialogHandle<void, void>>(DIALOG);
  private readonly favorites = inject(Favorites);
  protected readonly part = signal('');
  protected readonly chosen = signal<ReadonlySet<string>>(new Set());
  protected readonly found = computed(() => {
    const part = this.part().trim().toLowerCase();
    return this.favorites.screens().filter(({ title, group }) => `${title} ${group}`.toLowerCase().includes(part));
  });
  protected readonly commands: Command[] = [{ caption: 'Save', key: 'F10', run: () => this.save() }];

  constructor() {
    this.favorites.load();
    this.chosen.set(new Set(this.favorites.urls()));
  }

  protected choose(url: string, add: boolean): void {
    const chosen = new Set(this.chosen());
    if (add) chosen.add(url);
    else chosen.delete(url);
    this.chosen.set(chosen);
  }

  private save(): void {
    this.favorites.save([...this.chosen()]);
    this.dialog.proceed();
  }
}
