import { computed, inject, Service, signal } from '@angular/core';
import { AppService } from '../../core/session/app-service.ts';
import type { NavigationItem } from '../menu/build.ts';
import { MenuService } from '../menu/menu-service.ts';

/** A screen that can be kept at hand. */
export interface Favorite {
  title: string;
  url: string;
  /** The groups of the menu in which it stands. */
  group: string;
}

const linksOf = (items: readonly NavigationItem[], group = ''): Favorite[] =>
  items.flatMap(({ title, url, children }) =>
    children ? linksOf(children, group ? `${group}, ${title}` : title) : url ? [{ title, url, group }] : [],
  );

/** The screens that a person keeps at hand, remembered by this browser. */
@Service()
export class Favorites {
  private readonly session = inject(AppService);
  private readonly menu = inject(MenuService);

  /** All screens of the menu, each once. */
  readonly screens = computed((): readonly Favorite[] => [
    ...new Map(linksOf(this.menu.navigation()).map((link) => [link.url, link])).values(),
  ]);

  /** The addresses that were chosen. Some may not be open to the person any more, or not on this device. */
  readonly urls = signal<readonly string[]>([]);
  readonly chosen = computed(() => this.screens().filter(({ url }) => this.urls().includes(url)));

  /** Several people may use this browser. */
  private get key(): string {
    const { SubDomain, IsAccountLogin, AccountDTO, User } = this.session;
    return ['Favorites', SubDomain, IsAccountLogin ? `account ${AccountDTO.AccountID}` : User.UserID].join(' ');
  }

  /** Reads what was chosen, in whichever window that was. */
  load(): void {
    try {
      this.urls.set([JSON.parse(localStorage.getItem(this.key) ?? '[]')].flat());
    } catch {
      this.urls.set([]);
    }
  }

  save(urls: readonly string[]): void {
    localStorage.setItem(this.key, JSON.stringify(urls));
    this.urls.set(urls);
  }
}
