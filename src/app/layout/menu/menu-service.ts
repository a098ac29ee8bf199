import { Service, signal } from '@angular/core';

/** One entry of the navigation: a link, or a group of entries. */
export interface NavigationItem {
  id: string;
  title: string;
  type: 'item' | 'collapsable';
  icon?: string;
  url?: string;
  exactMatch?: boolean;
  children?: NavigationItem[];
}

const start: NavigationItem = {
  id: 'home',
  title: 'Home',
  type: 'item',
  icon: 'dashboard',
  url: '/dashboards/project',
};

/** Builds the navigation of the signed-in person. */
@Service()
export class MenuService {
  readonly navigation = signal<readonly NavigationItem[]>([start]);
}
