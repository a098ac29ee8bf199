import { inject } from '@angular/core';
import { Ask, quietly } from '../../core/ask.ts';
import { AuthService } from '../../core/calls/auth-service.ts';
import { idOf, type Screen } from '../../core/constants/screens.ts';
import { AppService } from '../../core/session/app-service.ts';
import { isOn } from '../../kit/data.ts';
import type { Messages } from '../../kit/dialog/messages.ts';

/**
 * Whether the person may add records on one of these screens. Without an answer the server says so when it is asked to keep
 * one. Call it where `inject` may be called.
 */
export async function mayMake(...screens: readonly Screen[]): Promise<boolean> {
  const [app, ask, auth] = [inject(AppService), inject(Ask), inject(AuthService)];
  if (app.isAdmin()) return true;
  const told = await Promise.all(screens.map((screen) => ask(auth.GetRoleScreenSettings(idOf(screen)), quietly)));
  return told.some((rights) => !rights || isOn(rights.CanAdd));
}

/**
 * Whether a record of this name is to be made, because nobody has found one. Where something was found, Enter was more
 * likely meant to take it: the question then says so, and a second Enter makes nothing.
 */
export function wantsNew(messages: Messages, name: string, found: number): Promise<boolean> {
  const title = 'Do you want to create new?';
  if (!found) return messages.confirm(title, name, ['Save', 'Cancel']);
  const already = found === 1 ? 'One that fits is there already.' : `${found} that fit are there already.`;
  return messages.warn(title, `${name}\n${already} The arrow keys or a tap lead to them.`, ['Save', 'Cancel']);
}
