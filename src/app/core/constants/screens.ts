import { words } from '../../kit/data.ts';
import { ScreenIDs } from './screen-ids.ts';
import { ScreenNames } from './screen-names.ts';

type NameOf<ID> = ID extends `ID_Button${infer Name}` ? Name : never;

/** A screen as tables name it: "Ledger" stands for ID_ButtonLedger. */
export type Screen = NameOf<keyof typeof ScreenIDs>;

export const idOf = (screen: Screen): number => ScreenIDs[`ID_Button${screen}`];

/** What a screen is called where a table gives it no other caption. */
export const captionOf = (screen: Screen): string =>
  (ScreenNames as Record<string, string>)[screen] ?? words(screen.replace(/^Smart/, ''));

/** The screens that can open by themselves after the sign-in. */
export const startScreens = ['StockSummary', 'StockRegister'] as const;
