/** One thing that a person can do on a screen: a button, its key, and when it may be used. */
export interface Command {
  caption: string | (() => string);
  /** The key as `useKeys` names it. It acts only while the button could be pressed, unless `anytime` is set. */
  key?: string;
  anytime?: boolean;
  /** A further key, which the button does not show. */
  otherKey?: string;
  /** Stands for the caption on phones. */
  icon?: string;
  /** "bad" marks what destroys, "soft" the buttons of reports; unless given, the first button of a bar is the next step. */
  look?: 'next' | 'bad' | 'soft' | 'plain';
  shown?: () => unknown;
  disabled?: () => unknown;
  /** Stands at the right end of the bar. */
  last?: boolean;
  /** Opens a menu of further commands in place of running. */
  menu?: readonly Command[];
  /** Hears whether the key started it, not the button. */
  run?: (byKey: boolean) => unknown;
}

export const captionOf = ({ caption }: Command): string => (typeof caption === 'function' ? caption() : caption);

export const canRun = (command: Command): boolean =>
  (!command.shown || !!command.shown()) && !command.disabled?.() && !!command.run;

const keyNames: Record<string, string> = { PageDown: 'Pg Dn', PageUp: 'Pg Up', Escape: 'Esc', Delete: 'Del' };

/** The key as a button shows it: "[Pg Dn]". */
export const keyText = (key: string): string => `[${keyNames[key] ?? key}]`;
