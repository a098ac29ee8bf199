/*
 * Puts the session, the side panels and the financial year within reach of the drawer's template,
 * beside the menu tree. It keeps no state itself: whether the drawer is folded lives in
 * SidePanels.
 */
import { Component, inject } from '@angular/core';
import { AppService } from '../../core/session/app-service.ts';
import { Icon } from '../../kit/icon.ts';
import { Mark } from '../../kit/page/mark.ts';
import { SidePanels } from '../frame/side-panels.ts';
import { FinancialYear } from './financial-year.ts';
import { MenuTree } from './menu-tree.ts';

/** The navigation drawer: who works where, the financial year, and the menu. */
@Component({
  selector: 'navbar-vertical-style-1',
  imports: [Icon, Mark, MenuTree],
  templateUrl: './navbar.html',
  styleUrl: './navbar.css',
  host: { role: 'navigation', 'aria-label': 'Main' },
})
export class NavbarComponent {
  protected readonly session = inject(AppService);
  protected readonly panels = inject(SidePanels);
  protected readonly year = inject(FinancialYear);

  /**
   * Works from the current value of the shared signal, so each call turns it round.
   */
  protected toggleSidebarFolded(): void {
    this.panels.folded.update((folded) => !folded);
  }
}
