/*
 * Draws the top bar and passes its clicks on to shared services. The session supplies the name
 * shown, the side panels open and close by name, the router leads to logout, and the dialogs show
 * the help. What is open and how the frame is arranged live in those services, so the bar and the
 * frame work from the same state.
 */
import { Component, computed, inject } from '@angular/core';
import { Router, RouterLink } from '@angular/router';
import account from '@material-design-icons/svg/filled/account_circle.svg';
import exit from '@material-design-icons/svg/filled/exit_to_app.svg';
import menu from '@material-design-icons/svg/filled/menu.svg';
import star from '@material-design-icons/svg/filled/star.svg';
import support from '@material-design-icons/svg/outlined/support_agent.svg';
import { home } from '../../core/constants/home.ts';
import { AppService } from '../../core/session/app-service.ts';
import { dialogKind } from '../../kit/dialog/dialog.ts';
import { Dialogs } from '../../kit/dialog/dialogs.ts';
import { addIcons, Icon } from '../../kit/icon.ts';
import type { Command } from '../../kit/page/command.ts';
import { Mark } from '../../kit/page/mark.ts';
import { Menu } from '../../kit/page/menu.ts';
import { LayoutConfig } from './layout-config.ts';
import { SidePanels } from './side-panels.ts';

addIcons({ account, exit, menu, star, support });

export const supportDialog = dialogKind({
  title: 'Support',
  size: ['1300px', '77vh'],
  // The import runs only when load is called, so the table of keys is not fetched with the
  // toolbar.
  load: () => import('./support-dialog.ts').then((m) => m.SupportDialogComponent),
});

/** The bar at the top: navigation, company and year, the person, and help. */
@Component({
  selector: 'toolbar',
  imports: [Icon, Mark, Menu, RouterLink],
  templateUrl: './toolbar.html',
  styleUrl: './toolbar.css',
  host: { role: 'banner' },
})
export class ToolbarComponent {
  protected readonly home = home;
  protected readonly session = inject(AppService);
  protected readonly panels = inject(SidePanels);
  private readonly dialogs = inject(Dialogs);
  private readonly router = inject(Router);
  private readonly config = inject(LayoutConfig);
  protected readonly navbar = computed(() => this.config.current().layout.navbar);

  /**
   * Read once, when the toolbar is created: a later change of the session's user does not reach
   * it. It must stay below the session field, which it uses.
   */
  protected readonly userName = this.session.IsAccountLogin
    ? this.session.AccountDTO.AccountName
    : this.session.User.UserName;
  /**
   * Logout only navigates. The info 'logout' is what the sessionEnded guard looks for before it
   * calls the server; without it that guard lets the navigation pass and the session goes on.
   */
  protected readonly userMenu: Command[] = [
    { caption: 'Favorites', icon: 'star', run: () => this.panels.toggleOpen('quickPanel') },
    { caption: 'Logout', icon: 'exit', run: () => this.router.navigateByUrl('/auth/login', { info: 'logout' }) },
  ];

  protected SupportMethod(): void {
    void this.dialogs.open(supportDialog, undefined);
  }
}
