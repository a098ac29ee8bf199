import { DestroyRef, DOCUMENT, inject, Service, type Type } from '@angular/core';
import { type CanDeactivateFn, type Route, Router } from '@angular/router';
import { DIALOG } from '../kit/dialog/dialog.ts';
import { Messages } from '../kit/dialog/messages.ts';
import { commitFocused, Keys } from '../kit/keys.ts';

/** A screen that may hold what somebody typed and did not save yet. */
export interface HoldsWork {
  /** Asks the person, where there is something to lose. False keeps the screen. */
  mayLeave(): Promise<boolean>;
}

/** The part of a route that shows such a screen: nothing takes its place without asking it. */
export const holdingWork = (load: () => Promise<Type<HoldsWork>>): Route => ({
  loadComponent: load,
  canDeactivate: [
    (screen?: HoldsWork) => {
      if (closesDialog()) return false;
      hearTyped();
      return screen?.mayLeave() ?? true;
    },
  ],
});

/** Back closes what is open on a screen before it leaves the screen. */
const closesDialog = (): boolean =>
  inject(Router).currentNavigation()?.trigger === 'popstate' && inject(Keys).closeTop();

/** Whoever goes back by a key is still in the editor, which has not reported yet what was typed into it. */
const hearTyped = (): void => commitFocused(inject(DOCUMENT));

export const mayLose = (messages: Messages): Promise<boolean> =>
  messages.warn('Leave without saving?', 'What was typed will be lost.');

/** The answer of a save got lost, and with it whether anything is lost here. `next` tells how the person finds out. */
export const mayLeaveUnanswered = (messages: Messages, next: string): Promise<boolean> =>
  messages.warn('Leave without an answer?', `Nobody knows yet whether this was saved. ${next}`);

/** The records on the page. They stand inside the components that the router knows, so they say themselves what they hold. */
@Service()
export class OpenRecords {
  private readonly records = new Set<HoldsWork & { isUnsaved(): boolean }>();

  constructor() {
    const document = inject(DOCUMENT);
    document.defaultView!.addEventListener('beforeunload', (event) => {
      commitFocused(document);
      if ([...this.records].some((record) => record.isUnsaved())) event.preventDefault();
    });
  }

  /** Call it where `inject` may be called: the record counts as long as its component lives. */
  add(record: HoldsWork & { isUnsaved(): boolean }): void {
    this.records.add(record);
    inject(DestroyRef).onDestroy(() => this.records.delete(record));
  }

  async mayLeave(): Promise<boolean> {
    for (const record of this.records) if (!(await record.mayLeave())) return false;
    return true;
  }
}

/** For the routes of screens that are made of records. */
export const recordsAgree: CanDeactivateFn<unknown> = () => {
  if (closesDialog()) return false;
  hearTyped();
  return inject(OpenRecords).mayLeave();
};

/**
 * Guards a screen that holds work without being a record: as a page, as a dialog, and when the window is closed. Answers
 * what asks the person, for whatever else would take its place. Call it where `inject` may be called.
 */
export function guardWork(isUnsaved: () => boolean): () => Promise<boolean> {
  const messages = inject(Messages);
  const mayLeave = async () => !isUnsaved() || mayLose(messages);
  inject(OpenRecords).add({ isUnsaved, mayLeave });
  const dialog = inject(DIALOG, { optional: true });
  if (dialog) dialog.mayClose = mayLeave;
  return mayLeave;
}
