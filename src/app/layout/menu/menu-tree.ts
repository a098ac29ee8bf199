import { NgTemplateOutlet } from '@angular/common';
import { afterNextRender, ChangeDetectorRef, Component, ElementRef, inject, Injector, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationEnd, Router, RouterLink } from '@angular/router';
import { Icon } from '../../kit/icon.ts';
import type { NavigationItem } from './build.ts';
import './icons.ts';
import { MenuService } from './menu-service.ts';
import { moveInTree } from './tree-keys.ts';

/** The titles on the way to an address, joined group by group: ["Sales", "Sales/Reports"]. */
function groupsAround(address: string, items: readonly NavigationItem[], above = ''): string[] | undefined {
  for (const { title, url, children } of items) {
    if (url === address) return [];
    const inside = children && groupsAround(address, children, `${above}${title}/`);
    if (inside) return [above + title, ...inside];
  }
  return undefined;
}

/** The menu as a tree of groups that open and close. The groups around the current screen open by themselves. */
@Component({
  selector: 'app-menu-tree',
  imports: [Icon, NgTemplateOutlet, RouterLink],
  templateUrl: './menu-tree.html',
  styleUrl: './menu-tree.css',
  host: { '(keydown)': 'move($event)' },
})
export class MenuTree {
  protected readonly menu = inject(MenuService);
  private readonly router = inject(Router);
  private readonly injector = inject(Injector);
  private readonly changes = inject(ChangeDetectorRef);
  private readonly element: HTMLElement = inject(ElementRef).nativeElement;

  /** The address of the current screen. */
  protected readonly current = signal('');
  protected readonly opened = signal<readonly string[]>([]);
  protected readonly move = moveInTree;
  private shown = false;

  constructor() {
    this.follow();
    this.router.events.pipe(takeUntilDestroyed()).subscribe((event) => {
      if (event instanceof NavigationEnd) this.follow();
    });
  }

  protected toggle(group: string): void {
    this.opened.update((open) => (open.includes(group) ? open.filter((other) => other !== group) : [...open, group]));
    // Drawn at once, because the next key may come before the next frame.
    this.changes.detectChanges();
  }

  private follow(): void {
    this.current.set(this.router.url.split(/[?#]/)[0]);
    const groups = groupsAround(this.current(), this.menu.navigation());
    if (!groups) return;
    this.opened.update((open) => [...new Set([...open, ...groups])]);
    if (this.shown) return;
    // Only once: later the tree stays where the person left it.
    this.shown = true;
    afterNextRender(() => this.show(), { injector: this.injector });
  }

  /** Brings the current entry into view, and takes over the focus of a drawer that was opened before its menu came. */
  private show(): void {
    const entry = this.element.querySelector<HTMLElement>('[aria-current]');
    entry?.scrollIntoView({ block: 'center' });
    const focused = document.activeElement;
    if (focused !== document.body && focused?.contains(entry)) entry?.focus();
  }
}
