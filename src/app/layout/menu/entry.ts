import { addressOf } from '../../core/constants/addresses.ts';
import { captionOf, idOf, type Screen } from '../../core/constants/screens.ts';
import type { Company } from '../../core/records/session.ts';
import { type Check, checks } from './checks.ts';

/** For whom, and on what device, a menu is built. */
export interface Viewer {
  admin: boolean;
  /** The screens that the role grants. */
  screens: ReadonlySet<number>;
  /** The type of the account with which a customer (0) or vendor (1) signed in; staff has none. */
  account?: number;
  company: Company;
  device: 'phone' | 'tablet' | 'desktop';
  debug: boolean;
}

export type Condition = (viewer: Viewer) => boolean;

/** A link, a group of entries, or, without a title, entries that share a condition. */
export interface Entry {
  title?: string;
  icon?: string;
  url?: string;
  /** The address on phones, where it is another. */
  phone?: string;
  when?: Condition;
  /** The screen as the role permissions know it. */
  screen?: { ScreenID: number; ScreenName: string };
  children?: readonly Entry[];
}

/** Whether the role holds one of these screens. */
export const grants =
  (...screens: readonly Screen[]): Condition =>
  (viewer) =>
    viewer.admin || screens.some((screen) => viewer.screens.has(idOf(screen)));

interface ItemOptions {
  /** The screen's name, where it is not the usual one. */
  caption?: string;
  /** What the menu says instead of the screen's name. */
  title?: string;
  /** Where it leads, if not to the screen's own address. */
  url?: string;
  /** Where it leads on phones, if not to the screen's own address there. */
  phone?: string;
  /** What shows the entry in place of the role's grant for its screen. */
  when?: Condition;
}

/** A link to a screen, for those whose role grants it. */
export function item(screen: Screen, icon: string, options: ItemOptions = {}): Entry {
  const { caption = captionOf(screen), title = caption, url = addressOf(screen), when = grants(screen) } = options;
  return {
    title,
    icon,
    url,
    phone: options.phone ?? options.url ?? addressOf(screen, true),
    when,
    screen: { ScreenID: idOf(screen), ScreenName: caption },
  };
}

/** Whether the role holds a screen among these entries that the person would find there. */
const holdsOne = (entries: readonly Entry[], viewer: Viewer): boolean =>
  entries.some(({ when, screen, children = [] }) => {
    if (when && !when(viewer)) return false;
    return (!!screen && viewer.screens.has(screen.ScreenID)) || holdsOne(children, viewer);
  });

/** Whoever may open a screen finds it, also where the check of its group does not name it. */
const opens =
  (check: Check, children: readonly Entry[]): Condition =>
  (viewer) =>
    grants(...checks[check])(viewer) || holdsOne(children, viewer);

export const group = (title: string, icon: string, check: Check, children: readonly Entry[]): Entry => ({
  title,
  icon,
  when: opens(check, children),
  children,
});

/** Entries of a group that a check or another condition shows or hides together. */
export const only = (when: Condition | Check, children: readonly Entry[]): Entry => ({
  when: typeof when === 'function' ? when : opens(when, children),
  children,
});
