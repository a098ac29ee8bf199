import { Component, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { MenuService } from './menu-service.ts';

/** The navigation drawer's content. */
@Component({
  selector: 'navbar-vertical-style-1',
  imports: [RouterLink],
  template: `
    <nav aria-label="Main">
      @for (item of menu.navigation(); track item.id) {
        <a [routerLink]="item.url">{{ item.title }}</a>
      }
    </nav>
  `,
})
export class NavbarComponent {
  protected readonly menu = inject(MenuService);
}
