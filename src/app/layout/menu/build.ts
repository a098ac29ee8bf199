import { ScreenPermission } from '../../core/records/screens.ts';
import type { Entry, Viewer } from './entry.ts';

/** One entry of the navigation: a link, or a group of entries. */
export interface NavigationItem {
  title: string;
  icon: string;
  url?: string;
  children?: NavigationItem[];
}

export interface Menu {
  navigation: NavigationItem[];
  /** The screens behind the entries, each with its first group as category. */
  screens: ScreenPermission[];
}

/**
 * Makes the menu of one person on one device. A group whose check holds stands there even when it is empty, but none of the first
 * level does: what it is about may be for other devices alone.
 */
export function buildMenu(entries: readonly Entry[], viewer: Viewer): Menu {
  const screens: ScreenPermission[] = [];

  const visible = (entries: readonly Entry[], Category?: string): NavigationItem[] =>
    entries
      .filter((entry) => entry.when?.(viewer) ?? true)
      .flatMap(({ title, icon = '', children, screen, ...item }) => {
        if (!title) return visible(children ?? [], Category);
        if (children) return { title, icon, children: visible(children, Category ?? title) };
        if (screen && Category) screens.push({ ...ScreenPermission(), ...screen, Category });
        return { title, icon, url: (viewer.device === 'phone' && item.phone) || item.url };
      });

  return { navigation: visible(entries).filter(({ children }) => children?.length !== 0), screens };
}
