import { InjectionToken, type Type } from '@angular/core';

/** A dialog as its openers know it: what it takes (`In`), and what it answers after Proceed (`Out`). */
export interface DialogKind<In = void, Out = void> {
  title: string | ((data: In) => string);
  /** Width and height on desktops and tablets; phones show every dialog full screen. Without height it fits its text. */
  size: readonly [width: string, height?: string];
  load: () => Promise<Type<unknown>>;
  /** A message box: no title bar, and it stands above the busy cover. */
  message?: boolean;
  /**
   * It comes every time: whoever knows that may have typed for it before it was there. False for one that comes by itself, as when
   * a save lacks something: no key answers it that was pressed before it could be read.
   */
  expected?: boolean;
  /** Lies over the lower part of a phone's screen. What stands above it stays in sight and in use. */
  sheet?: boolean;
  /** Whether an answer lets a command go on that has led to the question. Unless it says otherwise, each does. */
  agrees?: (answer: Out, data: In) => boolean;
  /** Never set; ties the answer's type to the kind. */
  answer?: Out;
}

/** What a dialog's component injects to know its data and to end itself. */
export interface DialogHandle<In = any, Out = any> {
  readonly data: In;
  /** Ends the dialog with its answer. */
  proceed(answer: Out): void;
  /** Ends the dialog as the close icon does: nothing was decided. */
  cancel(): void;
  /** Replaces the title. */
  title(text: string): void;
  /** Set by a dialog that may hold work: asked before Escape or the close icon ends it. */
  mayClose?: () => Promise<boolean>;
  /** Set by a dialog that starts elsewhere than in its first editor: puts the cursor there. */
  start?: () => void;
}

export const DIALOG = new InjectionToken<DialogHandle>('dialog');

/** Declares a dialog; the component is loaded when the dialog is first opened. */
export const dialogKind = <In = void, Out = void>(kind: DialogKind<In, Out>): DialogKind<In, Out> => kind;
