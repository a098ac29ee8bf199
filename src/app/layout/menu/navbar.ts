import { Component, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationEnd, NavigationSkipped, Router } from '@angular/router';
import { Ask } from '../../core/ask.ts';
import type { Call } from '../../core/calls/call.ts';
import { MasterService } from '../../core/calls/master-service.ts';
import { AppService } from '../../core/session/app-service.ts';
import { dayText } from '../../kit/dates.ts';
import { Messages } from '../../kit/dialog/messages.ts';
import { Icon } from '../../kit/icon.ts';
import { Mark } from '../../kit/page/mark.ts';
import { SidePanels } from '../frame/side-panels.ts';
import { MenuTree } from './menu-tree.ts';

const day = (value: unknown) => dayText(value).replaceAll('/', '-');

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
  private readonly masters = inject(MasterService);
  private readonly ask = inject(Ask);
  private readonly messages = inject(Messages);

  protected readonly panels = inject(SidePanels);

  constructor() {
    inject(Router)
      .events.pipe(takeUntilDestroyed())
      .subscribe((event) => {
        if (event instanceof NavigationEnd || event instanceof NavigationSkipped) this.panels.close('navbar');
      });
  }

  protected toggleSidebarFolded(): void {
    this.panels.folded.update((folded) => !folded);
  }

  protected GoPreviousYear(): Promise<void> {
    return this.changeYear(this.masters.GoPreviousYear());
  }

  protected GoNextYear(): Promise<void> {
    return this.changeYear(this.masters.GoNextYear());
  }

  /** The server answers with the company's record of the other year. */
  private async changeYear(call: Call): Promise<void> {
    // The home page may still be loading the record of the year that is left behind.
    const company = await this.ask(call, { turn: this.session });
    if (!company) return;
    this.session.SetCompanyVariables(company);
    const { ReportFromDate, ReportToDate } = company;
    await this.messages.alert(`Current Financial Year is : ${day(ReportFromDate)} to ${day(ReportToDate)}`, 'info');
  }
}
