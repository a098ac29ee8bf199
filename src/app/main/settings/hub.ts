import { Component, inject } from '@angular/core';
import { Router } from '@angular/router';
import { Dialogs } from '../../kit/dialog/dialogs.ts';
import { Icon } from '../../kit/icon.ts';
import { HeadTitleComponent } from '../../shared/head-title.ts';
import './icons.ts';
import { sections, type Tile } from './tiles.ts';

/** All that an administrator can set up, as tiles that open their screens. */
@Component({
  selector: 'app-settings',
  imports: [HeadTitleComponent, Icon],
  template: `
    <app-head-title screentitle="Settings" />
    @for (section of sections; track section) {
      <section [attr.aria-label]="section.heading" [class.later]="section.later">
        <h2>{{ section.heading }}</h2>
        <div>
          @for (tile of section.tiles; track tile) {
            <button type="button" [disabled]="!tile.open && !tile.address" (click)="open(tile)">
              <kit-icon [name]="tile.icon" /> {{ tile.caption }}
            </button>
          }
        </div>
      </section>
    }
  `,
  styleUrl: './hub.css',
})
export class SettingsComponent {
  private readonly dialogs = inject(Dialogs);
  private readonly router = inject(Router);
  protected readonly sections = sections;

  protected open(tile: Tile): void {
    if (tile.address) void this.router.navigateByUrl(tile.address);
    else void tile.open?.(this.dialogs);
  }
}
