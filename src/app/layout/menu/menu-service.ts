import { computed, inject, Service } from '@angular/core';
import type { ScreenPermission } from '../../core/records/screens.ts';
import { AppService } from '../../core/session/app-service.ts';
import { Device } from '../../core/session/device.ts';
import { buildMenu, type NavigationItem } from './build.ts';
import { menu } from './tree.ts';

/** The server knows the other groups' screens itself. */
const listed = ['Masters', 'Marketing', 'Sales', 'Purchase', 'Shares', 'Inventory', 'Project Task'];

/** The menu of the signed-in person. It follows the session: signing in, or another company, makes it anew. */
@Service()
export class MenuService {
  private readonly session = inject(AppService);
  private readonly device = inject(Device);

  private readonly menu = computed(() =>
    buildMenu(menu, {
      admin: this.session.isAdmin(),
      screens: new Set(this.session.RoleScreens),
      account: this.session.IsAccountLogin ? this.session.AccountType : undefined,
      company: this.session.Company,
      device: this.device.isPhone() ? 'phone' : this.device.isTablet() ? 'tablet' : 'desktop',
      debug: this.session.DebugMode,
    }),
  );

  readonly navigation = computed((): readonly NavigationItem[] => this.menu().navigation);
  /** The screens that can be granted to a role or chosen as a person's first. */
  readonly ScreenList = computed((): readonly ScreenPermission[] =>
    this.menu().screens.filter(({ Category = '' }) => listed.includes(Category)),
  );
}
